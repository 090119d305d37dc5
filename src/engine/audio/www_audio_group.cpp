#include "engine/audio/www_audio_group.h"

#include "engine/assets/resource_mgr.h"
#include "engine/cache/loader_mgr.h"
#include "engine/root/engine_log.h"
#include "host/media/sound.h"

namespace velmora {

void WWWAudioGroup::GetAudioClip(const std::string& name, const AudioCallback& callback, LoadPriority priority) {
  if (name.empty()) return;
  if (HasLoaded(name)) {
    callback(name, GetAudio(name));
    return;
  }
  std::shared_ptr<Resource> file = GetDownloadResource(name);
  if (!file) {
    file = CreateResource(name, priority);
    file->Loader().Type = WWWType::Audio;
    file->LoadRes();
  }
  file->AddGotAudioCallback(callback);
  if (file->Loader().Priority < priority) ResourceMgr::Instance().LoaderMgr().SetLoaderPriority(*file, priority);
}

Ref<host::AudioClip> WWWAudioGroup::GetAudio(const std::string& name) {
  return GetAsset(name).As<host::AudioClip>();
}

std::shared_ptr<Resource> WWWAudioGroup::CreateResource(const std::string& name, LoadPriority priority) {
  std::shared_ptr<Resource> file = ResTypeGroup::CreateResource(name, priority);
  file->AddGotAudioCallback(Bind<&WWWAudioGroup::OnLoadAudio>(this));
  return file;
}

void WWWAudioGroup::OnLoadAudio(const std::string& name, Ref<host::AudioClip> clip) {
  if (HasLoaded(name)) Logger::GetFile(LogFile::Res).LogError(name + " already in mDicAudio");
  SetAsset(name, clip);
}

}  // namespace velmora
