#include "engine/audio/audio_clip_loader.h"

#include <algorithm>

#include "host/app/log.h"

namespace velmora {

void AudioClipLoader::Created() {
  if (!audioSource_) audioSource_ = Self().Add<host::AudioSource>();
  AudioClipLoaderCache::RegistFast(*audioSource_, this);
}

void AudioClipLoader::Removed() {
  Reset();
  AudioClipLoaderCache::Clear(*this);
}

void AudioClipLoader::LoadSound() {
  if (ResName.empty() || !audioSource_) return;
  loan_.Request(ResName, Bind<&AudioClipLoader::OnLoadSound>(this), LoadPriority::PostLoad);
}

void AudioClipLoader::OnLoadSound(Ref<host::Object> asset) {
  if (!audioSource_) return host::DestroyNow(this);
  audioSource_->clip = asset.As<host::AudioClip>();
  if (audioSource_->playAtStart && Running()) audioSource_->Play();
}

void AudioClipLoader::Reset() {
  if (audioSource_) audioSource_->clip = nullptr;
  loan_.GiveBack();
}

Ref<AudioClipLoader> AudioClipLoaderCache::GetFree(Ref<host::Node> obj) {
  if (!obj) {
    host::LogError("GetFree:");
    return {};
  }
  const auto idle = idleLoaders_.find(obj->Id());
  if (idle != idleLoaders_.end() && !idle->second.empty()) {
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
  auto& idle = idleLoaders_[loader->Self().Id()];
  if (std::find(idle.begin(), idle.end(), loader) != idle.end()) return;
  loader->Reset();
  loader->Enabled(false);
  if (loader->AudioSource()) loader->AudioSource()->Enabled(false);
  idle.push_back(loader);
}

void AudioClipLoaderCache::Free(Ref<host::AudioSource> source) {
  if (!source) return;
  const auto known = loadersBySource_.find(source->Id());
  if (known == loadersBySource_.end()) {
    host::Destroy(source);
  } else {
    Free(known->second);
  }
}

void AudioClipLoaderCache::RegistFast(const host::AudioSource& source, Ref<AudioClipLoader> loader) {
  loadersBySource_.try_emplace(source.Id(), loader);
}

void AudioClipLoaderCache::Clear(AudioClipLoader& loader) {
  // References to the loader read as none by now, and so does its own to its source.
  std::erase_if(loadersBySource_, [](const auto& entry) { return !entry.second; });
  const auto idle = idleLoaders_.find(loader.Self().Id());
  if (idle == idleLoaders_.end()) return;
  std::erase_if(idle->second, [](const Ref<AudioClipLoader>& other) { return !other; });
  if (idle->second.empty()) idleLoaders_.erase(idle);
}

void AudioClipLoaderCache::ClearAll() {
  idleLoaders_.clear();
  loadersBySource_.clear();
}

}  // namespace velmora
