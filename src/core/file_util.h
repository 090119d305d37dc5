#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace velmora {

/// Lists, copies and clears folders; the endings of the files that the client knows. From any thread.
struct FileUtil {
  static constexpr const char* msIndexMapSpliter = ":";
  static constexpr const char* m_fbxExt = ".fbx";
  static constexpr const char* m_matExt = ".mat";
  static constexpr const char* m_maxExt = ".max";
  static constexpr const char* m_prefabExt = ".prefab";
  static constexpr const char* m_animExt = ".anim";
  static constexpr const char* m_animSrcFileContain = "@";
  static constexpr const char* m_txtExt = ".txt";
  static constexpr const char* m_md5Ext = ".md5.txt";
  static constexpr const char* m_packExt = ".pack.txt";
  static constexpr const char* m_curveAnimExt = ".ca.txt";
  static constexpr const char* m_sceneDataExt = ".scene.txt";
  static constexpr const char* m_sceneExt = ".level";
  static constexpr const char* m_bundleExt = ".bundle";
  static constexpr const char* m_bytesExt = ".bytes";
  static constexpr const char* m_reportExt = ".report.txt";
  static constexpr const char* m_oggExt = ".ogg";
  static constexpr const char* m_assetExt = ".asset";
  static constexpr const char* m_txtidxExt = ".txt_idx";
  static constexpr const char* m_idxExtPost = "_idx";

  /// The paths of the files whose name fits the pattern (with * and ?), sorted.
  static std::vector<std::string> GetFilesFunc(const std::string& path, std::string_view searchPattern,
                                               bool includeSubDir);
  /// -1 when there is no such file.
  static int64_t GetFileLength(const std::string& path);

  /// Copies the folder with all below it, over what is there. A missing source is made, and is empty.
  static void copyDirectory(const std::string& sourceDirectory, const std::string& destDirectory);
  /// Copies only the files that lie directly in the folder.
  static void copyFile(const std::string& sourceDirectory, const std::string& destDirectory);
  /// Deletes the files that lie directly in the folder, but for the settings, films and patches that have to stay.
  static void ClearFolder(const std::string& dst);
};

}  // namespace velmora
