#pragma once

#include <string>

#include "base/delegate.h"
#include "host/tree/component.h"

namespace velmora {

namespace host {
class AudioSource;
class RenderTarget;
class VideoPlayer;
}  // namespace host

/// Plays a film into a texture that some picture on the screen shows. There is one at a time. Player, sound and texture
/// of a film live until the next one begins, it fails, or this or its object is destroyed.
class VideoCtrl : public host::Component {
 public:
  using StartedHandler = Delegate<void()>;
  using EndHandler = Delegate<void()>;

  static const Ref<VideoCtrl>& Singleton() { return singleton_; }
  /// Destroys it. None is fine.
  static void Release() { host::Destroy(singleton_); }

  /// Once for each film, with its first picture. A film that cannot be opened raises neither.
  StartedHandler _OnStartedHandler;
  /// At the end of a film, and of every round of one that loops.
  EndHandler _OnEndHandler;

  /// Prepares the film, which then starts by itself; false without an object to play on. `isEndAutoRelease`: destroys
  /// this at the first end. `audiooutputmode`: 0 plays the sound directly, else through a sound source. The texture has
  /// `rw` x `rh` pixels and `depth` bits of depth.
  bool PlayVideo(const std::string& filename, bool isEndAutoRelease = false, bool playOnAwaked = false,
                 int audiooutputmode = 0, bool loop = true, int rw = 1560, int rh = 720, int depth = 16);
  const Ref<host::RenderTarget>& GetRenderTexture() const { return renderTexture_; }

  bool IsPlaying() const;
  bool IsPrepare() const;
  void Play();
  void Pause();
  void Stop();

  /// The downloaded file of that name, else the packaged one.
  static std::string GetUrl(const std::string& name);
  /// The address of a packaged file.
  static std::string ToVideoURL(const std::string& filename);

  void Created() override;
  void Removed() override { Close(); }
  void AppPaused(bool pause) override;
  static void Describe();

 private:
  void Update() override;
  void OnPrepared(host::VideoPlayer& player);
  void OnStarted(host::VideoPlayer& player);
  void OnEndReached(host::VideoPlayer& player);
  void OnFailed(host::VideoPlayer& player, std::string reason);
  void Close();

  Ref<host::Node> camera_;
  Ref<host::VideoPlayer> player_;
  Ref<host::AudioSource> audioSource_;
  bool endsWithFilm_ = false;
  bool isStarted_ = false;
  bool isPausedByApp_ = false;  // the pause of the application has stopped the film
  static inline Ref<VideoCtrl> singleton_;
  Ref<host::RenderTarget> renderTexture_;
};

}  // namespace velmora
