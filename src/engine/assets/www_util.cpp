#include "engine/assets/www_util.h"

#include <stdexcept>

#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "engine/root/sys_conf.h"
#include "host/device/device.h"
#include "host/device/files.h"
#include "host/threads.h"
#include "host/web/url.h"

namespace velmora {

namespace {

std::string PackagedFolder() {
  const host::DeviceState& device = host::Device();
  if (device.system == host::System::WindowsPlayer || RootCore::IsResEditor())
    return "/../../ExportRes/Release/Windows/";
  if (EngineDelegateCore::TestFirstBundle) return "/../../ExportRes/Release/StandaloneWindowsStreamAsset/";
  return EngineDelegateCore::TestMobile ? "/StreamingAssets/" : "/../../ExportRes/Release/Windows/";
}

/// The copy that was packaged with the program.
std::string PackagedPath(const std::string& name, bool inStream, const std::string& scheme) {
  const host::Folders& places = host::Places();
  const host::System system = host::Device().system;
  if (system == host::System::Android) return places.packaged + "/" + name;
  if (inStream || system == host::System::IPhone) return scheme + places.packaged + "/" + name;
  return scheme + places.data + PackagedFolder() + name;
}

/// Empty when there is none, or when none is in use.
std::string DownloadedPath(const std::string& name) {
  const std::string path = host::Places().persistent + "/" + name;
  return EngineDelegateCore::DynamicResource && host::FileSize(path) >= 0 ? path : "";
}

struct BundleCopy {
  std::string path, md5;
};

BundleCopy FindBundle(const std::string& name, const BundleDigests& digests, bool inStream) {
  const std::string downloaded = digests.downloaded.empty() ? "" : DownloadedPath(name);
  if (!downloaded.empty()) return {downloaded, digests.downloaded};
  return {PackagedPath(name, inStream, ""), digests.packaged};
}

}  // namespace

std::string WWWUtil::GetPath(const std::string& name, bool inStream, bool fromWeb, bool isWWW) {
  if (fromWeb) return host::JoinUrl(SysConf::GAME_RES_URL, name);
  const std::string scheme = isWWW ? "file://" : "";
  const std::string downloaded = DownloadedPath(name);
  return downloaded.empty() ? PackagedPath(name, inStream, scheme) : scheme + downloaded;
}

host::WebRequest WWWUtil::CreateWWW(const std::string& name, bool, bool inStream, bool fromWeb) {
  host::Workers& workers = fromWeb ? host::Workers::Background() : host::Workers::Loading();
  return host::Web().Get(GetPath(name, inStream, fromWeb), &workers);
}

host::WebRequest WWWUtil::CreateWWWForDynamic(const std::string& name) {
  return host::Web().Get(host::JoinUrl(SysConf::GAME_RES_URL, name), &host::Workers::Loading());
}

host::BundleOpening WWWUtil::CreateAssetbundleAsync(const std::string& name, const BundleDigests& digests,
                                                    bool inStream, bool fromWeb) {
  if (fromWeb) throw std::logic_error("A bundle on the server cannot be opened as a file: " + name);
  const auto [path, md5] = FindBundle(name, digests, inStream);
  return host::Bundle::Open(path, md5);
}

Ref<host::Bundle> WWWUtil::CreateAssetbundle(const std::string& name, const BundleDigests& digests, bool inStream) {
  const auto [path, md5] = FindBundle(name, digests, inStream);
  return host::Bundle::OpenNow(path, md5);
}

host::WebRequest WWWUtil::CreateURL(const std::string& url, bool isSaveToFile, const std::string& savePath) {
  return isSaveToFile ? host::Web().Download(url, savePath) : host::Web().Get(url);
}

host::WebRequest WWWUtil::CreateWeb(const std::string& name, bool isSaveToFile, const std::string& savePath) {
  return CreateURL(GetPath(name, false, true), isSaveToFile, savePath);
}

}  // namespace velmora
