#include "platform/video_ctrl.h"

#include <utility>

#include "base/describe.h"
#include "core/debug_log.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/device/device.h"
#include "host/device/files.h"
#include "host/draw/texture.h"
#include "host/media/video.h"
#include "host/tree/node.h"

namespace velmora {

using host::VideoPlayer;

void VideoCtrl::Created() {
  if (singleton_) D::error("VideoCtrl Error: _singleton != null， 存在多个实例！");
  singleton_ = this;
}

bool VideoCtrl::PlayVideo(const std::string& filename, bool isEndAutoRelease, bool, int audiooutputmode, bool loop,
                          int rw, int rh, int depth) {
  if (!camera_) return false;
  Close();
  endsWithFilm_ = isEndAutoRelease;
  isStarted_ = isPausedByApp_ = false;

  player_ = camera_->Add<VideoPlayer>();
  audioSource_ = camera_->Add<host::AudioSource>();
  player_->playAtStart = false;
  player_->waitForFirst = true;
  player_->url = GetUrl(filename);
  player_->loop = loop;
  renderTexture_ = host::RenderTarget::Create(rw, rh, depth, "666");
  player_->target = renderTexture_;
  player_->aspect = host::VideoFit::Horizontally;
  if (audiooutputmode != 0) player_->source = audioSource_;
  player_->Ready = Bind<&VideoCtrl::OnPrepared>(this);
  player_->Started = Bind<&VideoCtrl::OnStarted>(this);
  player_->EndReached = Bind<&VideoCtrl::OnEndReached>(this);
  player_->Failed = Bind<&VideoCtrl::OnFailed>(this);

  D::log("VideoCtrl: Call Prepare! {0}", host::Time().Real());
  player_->Prepare();
  return true;
}

void VideoCtrl::OnPrepared(VideoPlayer& player) {
  D::log("VideoCtrl: OnPrepared() -> Call Play! {0}", host::Time().Real());
  player.Play();
}

void VideoCtrl::OnStarted(VideoPlayer&) {
  if (!std::exchange(isStarted_, true)) _OnStartedHandler();
}

void VideoCtrl::OnEndReached(VideoPlayer& player) {
  host::Safely(_OnEndHandler);
  if (endsWithFilm_ && player_ == &player) host::Destroy(this);  // unless the handler has begun another film
}

void VideoCtrl::OnFailed(VideoPlayer&, std::string) {
  Close();
}

void VideoCtrl::Update() {
  if (renderTexture_ && !player_) Close();  // the object that it played on is gone
}

void VideoCtrl::Close() {
  host::Destroy(std::exchange(player_, nullptr));
  host::Destroy(std::exchange(audioSource_, nullptr));
  host::Destroy(std::exchange(renderTexture_, nullptr));
}

void VideoCtrl::AppPaused(bool pause) {
  if (pause) {
    isPausedByApp_ = isStarted_ && IsPlaying();
    if (isPausedByApp_) Pause();
  } else if (std::exchange(isPausedByApp_, false)) {
    Play();
  }
}

bool VideoCtrl::IsPlaying() const {
  return player_ && player_->Playing();
}

bool VideoCtrl::IsPrepare() const {
  return player_ && player_->Prepared();
}

void VideoCtrl::Play() {
  if (player_ && !player_->Playing()) player_->Play();
}

void VideoCtrl::Pause() {
  if (IsPlaying()) player_->Pause();
}

void VideoCtrl::Stop() {
  if (player_) player_->Stop();
}

std::string VideoCtrl::GetUrl(const std::string& name) {
  const std::string own = host::Places().persistent + "/" + name;
  return host::FileSize(own) >= 0 ? own : host::Places().packaged + "/" + name;
}

std::string VideoCtrl::ToVideoURL(const std::string& filename) {
  const std::string path = host::Places().packaged + "/" + filename;
  return host::Device().system == host::System::Android ? path : "file://" + path;
}

void VideoCtrl::Describe() {
  velmora::Describe<VideoCtrl>("VideoCtrl").Base<host::Component>().Field("_camera", &VideoCtrl::camera_);
}

}  // namespace velmora
