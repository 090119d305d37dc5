#include "engine/index/www_util.h"

#include <stdexcept>

#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "engine/root/sys_conf.h"
#include "host/device/device.h"
#include "host/device/files.h"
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

/// Downloaded bundles open with their digest only.
std::string BundlePath(const std::string& name, const std::string& md5, bool inStream) {
  return md5.empty() ? PackagedPath(name, inStream, "") : WWWUtil::GetPath(name, inStream, false, false);
}

}  // namespace

std::string WWWUtil::GetPath(const std::string& name, bool inStream, bool fromWeb, bool isWWW) {
  if (fromWeb) return host::JoinUrl(SysConf::GAME_RES_URL, name);
  const std::string scheme = isWWW ? "file://" : "";
  if (EngineDelegateCore::DynamicResource) {
    const std::string downloaded = host::Places().persistent + "/" + name;
    if (host::FileSize(downloaded) >= 0) return scheme + downloaded;
  }
  return PackagedPath(name, inStream, scheme);
}

host::WebRequest WWWUtil::CreateWWW(const std::string& name, bool, bool inStream, bool fromWeb) {
  return host::Web().Get(GetPath(name, inStream, fromWeb));
}

host::WebRequest WWWUtil::CreateWWWForDynamic(const std::string& name) {
  return host::Web().Get(host::JoinUrl(SysConf::GAME_RES_URL, name));
}

host::BundleOpening WWWUtil::CreateAssetbundleAsync(const std::string& name, const std::string& md5, bool inStream,
                                                    bool fromWeb) {
  if (fromWeb) throw std::logic_error("A bundle on the server cannot be opened as a file: " + name);
  return host::Bundle::Open(BundlePath(name, md5, inStream), md5);
}

Ref<host::Bundle> WWWUtil::CreateAssetbundle(const std::string& name, const std::string& md5, bool inStream) {
  return host::Bundle::OpenNow(BundlePath(name, md5, inStream), md5);
}

host::WebRequest WWWUtil::CreateURL(const std::string& url, bool isSaveToFile, const std::string& savePath) {
  return isSaveToFile ? host::Web().Download(url, savePath) : host::Web().Get(url);
}

host::WebRequest WWWUtil::CreateWeb(const std::string& name, bool isSaveToFile, const std::string& savePath) {
  return CreateURL(GetPath(name, false, true), isSaveToFile, savePath);
}

}  // namespace velmora
