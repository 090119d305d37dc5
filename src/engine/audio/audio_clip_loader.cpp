#include "engine/audio/audio_clip_loader.h"

#include <algorithm>

#include "engine/root/root_core.h"
#include "host/app/log.h"

namespace velmora {

void AudioClipLoader::Created() {
  if (!mAudioSource) mAudioSource = Self().Add<host::AudioSource>();
  AudioClipLoaderCache::RegistFast(*mAudioSource, this);
}

void AudioClipLoader::Removed() {
  Reset();
  AudioClipLoaderCache::Clear(*this);
}

void AudioClipLoader::LoadSound() {
  IProjectResource* service = RootCore::ResMgr();
  if (ResName.empty() || !mAudioSource || !service) return;
  service->GetAsset(ResName, Bind<&AudioClipLoader::OnLoadSound>(this), LoadPriority::PostLoad);
}

void AudioClipLoader::OnLoadSound(const std::string& name, Ref<host::Object> asset) {
  // The loader may have been given back, or another sound, while this clip was on its way.
  if (!mAudioSource || name != ResName || !Enabled() || clip) {
    if (asset) RootCore::ResMgr()->ReleaseAsset(name, asset);
    if (!mAudioSource) host::DestroyNow(this);
    return;
  }
  clip = asset;
  clipName = name;
  mAudioSource->clip = asset.As<host::AudioClip>();
  if (mAudioSource->playAtStart && Running()) mAudioSource->Play();
}

void AudioClipLoader::Reset() {
  if (mAudioSource) mAudioSource->clip = nullptr;
  if (IProjectResource* service = RootCore::ResMgr()) {
    service->ReleaseAssetCallback(ResName, Bind<&AudioClipLoader::OnLoadSound>(this));
    if (clip) service->ReleaseAsset(clipName, clip);
  }
  clip = nullptr;
}

Ref<AudioClipLoader> AudioClipLoaderCache::GetFree(Ref<host::Node> obj) {
  if (!obj) {
    host::LogError("GetFree:");
    return {};
  }
  const auto idle = glCache.find(obj->Id());
  if (idle != glCache.end() && !idle->second.empty()) {
    const Ref<AudioClipLoader> loader = idle->second.back();
    idle->second.pop_back();
    if (loader && loader->AudioSource()) {
      loader->Enabled(true);
      loader->AudioSource()->Enabled(true);
      return loader;
    }
  }
  return obj->Add<AudioClipLoader>();
}

void AudioClipLoaderCache::Free(Ref<AudioClipLoader> loader) {
  if (!loader) return;
  auto& idle = glCache[loader->Self().Id()];
  if (std::find(idle.begin(), idle.end(), loader) != idle.end()) return;
  loader->Reset();
  loader->Enabled(false);
  if (loader->AudioSource()) loader->AudioSource()->Enabled(false);
  idle.push_back(loader);
}

void AudioClipLoaderCache::Free(Ref<host::AudioSource> source) {
  if (!source) return;
  const auto known = glFast.find(source->Id());
  if (known == glFast.end()) {
    host::Destroy(source);
  } else {
    Free(known->second);
  }
}

void AudioClipLoaderCache::RegistFast(const host::AudioSource& source, Ref<AudioClipLoader> loader) {
  glFast.try_emplace(source.Id(), loader);
}

void AudioClipLoaderCache::Clear(AudioClipLoader& loader) {
  // References to the loader read as none by now, and so does its own to its source.
  std::erase_if(glFast, [](const auto& entry) { return !entry.second; });
  const auto idle = glCache.find(loader.Self().Id());
  if (idle == glCache.end()) return;
  std::erase_if(idle->second, [](const Ref<AudioClipLoader>& other) { return !other; });
  if (idle->second.empty()) glCache.erase(idle);
}

void AudioClipLoaderCache::ClearAll() {
  glCache.clear();
  glFast.clear();
}

}  // namespace velmora
