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
  if (_singleton) D::error("VideoCtrl Error: _singleton != null， 存在多个实例！");
  _singleton = this;
}

bool VideoCtrl::PlayVideo(const std::string& filename, bool isEndAutoRelease, bool, int audiooutputmode, bool loop,
                          int rw, int rh, int depth) {
  if (!_camera) return false;
  Close();
  _isEndAutoRelease = isEndAutoRelease;
  _isStarted = _isApplicationPause = false;

  _vp = _camera->Add<VideoPlayer>();
  _as = _camera->Add<host::AudioSource>();
  _vp->playAtStart = false;
  _vp->waitForFirst = true;
  _vp->url = GetUrl(filename);
  _vp->loop = loop;
  _renderTexture = host::RenderTarget::Create(rw, rh, depth, "666");
  _vp->target = _renderTexture;
  _vp->aspect = host::VideoFit::Horizontally;
  if (audiooutputmode != 0) _vp->source = _as;
  _vp->Ready = Bind<&VideoCtrl::OnPrepared>(this);
  _vp->Started = Bind<&VideoCtrl::OnStarted>(this);
  _vp->EndReached = Bind<&VideoCtrl::OnEndReached>(this);
  _vp->Failed = Bind<&VideoCtrl::OnFailed>(this);

  D::log("VideoCtrl: Call Prepare! {0}", host::Time().Real());
  _vp->Prepare();
  return true;
}

void VideoCtrl::OnPrepared(VideoPlayer& player) {
  D::log("VideoCtrl: OnPrepared() -> Call Play! {0}", host::Time().Real());
  player.Play();
}

void VideoCtrl::OnStarted(VideoPlayer&) {
  if (!std::exchange(_isStarted, true)) _OnStartedHandler();
}

void VideoCtrl::OnEndReached(VideoPlayer& player) {
  host::Safely(_OnEndHandler);
  if (_isEndAutoRelease && _vp == &player) host::Destroy(this);  // unless the handler has begun another film
}

void VideoCtrl::OnFailed(VideoPlayer&, std::string) {
  Close();
}

void VideoCtrl::Update() {
  if (_renderTexture && !_vp) Close();  // the object that it played on is gone
}

void VideoCtrl::Close() {
  host::Destroy(std::exchange(_vp, nullptr));
  host::Destroy(std::exchange(_as, nullptr));
  host::Destroy(std::exchange(_renderTexture, nullptr));
}

void VideoCtrl::AppPaused(bool pause) {
  if (pause) {
    _isApplicationPause = _isStarted && IsPlaying();
    if (_isApplicationPause) Pause();
  } else if (std::exchange(_isApplicationPause, false)) {
    Play();
  }
}

bool VideoCtrl::IsPlaying() const {
  return _vp && _vp->Playing();
}

bool VideoCtrl::IsPrepare() const {
  return _vp && _vp->Prepared();
}

void VideoCtrl::Play() {
  if (_vp && !_vp->Playing()) _vp->Play();
}

void VideoCtrl::Pause() {
  if (IsPlaying()) _vp->Pause();
}

void VideoCtrl::Stop() {
  if (_vp) _vp->Stop();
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
  velmora::Describe<VideoCtrl>("VideoCtrl").Base<host::Component>().Field("_camera", &VideoCtrl::_camera);
}

}  // namespace velmora
