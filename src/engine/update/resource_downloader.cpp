/*
 * Takes one file through its download attempts as a small state machine. From Wait, Update starts
 * a transport and moves to Loading; once that is done it settles the result and stands at Over.
 * Telling the callbacks and trying again are separate calls, OnLoadRes and ReLoadRes, left to the
 * owner. A new object stands at None, where Update does nothing until the owner sets Wait.
 */
#include "engine/update/resource_downloader.h"

#include <utility>

#include "engine/assets/www_util.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/update/http_download.h"
#include "engine/update/web_request_downloader.h"
#include "host/app/log.h"
#include "host/app/time.h"

namespace velmora {

ResourceDownLoader::ResourceDownLoader(std::string name, int size, std::string savePath, float speed, std::string md5)
    : speedLimit_(speed), size_(size), name_(std::move(name)), savePath_(std::move(savePath)), md5_(std::move(md5)) {}

ResourceDownLoader::ResourceDownLoader(std::string name, int size, std::string url, std::string savePath, float speed)
    : ResourceDownLoader(std::move(name), size, std::move(savePath), speed) {
  url_ = std::move(url);
  // An empty address makes this an ordinary bundle, whose address BeginLoad works out from the
  // name.
  isUrl_ = !url_.empty();
}

void ResourceDownLoader::AddGotWebCallback(const GotWeb& callback) {
  // Removing it first keeps a callback that is added twice from being called twice.
  onFinished_ -= callback;
  onFinished_ += callback;
}

void ResourceDownLoader::Update() {
  if (state_ == DownLoaderState::Wait) {
    BeginLoad();
    beginLoadTime_ = 0;
    state_ = DownLoaderState::Loading;
  } else if (state_ == DownLoaderState::Loading) {
    // A missing transport counts as ended, and CheckResult then makes it a failure.
    if (download_ && !download_->IsDone()) {
      beginLoadTime_ += host::Time().Delta();
    } else {
      CheckResult();
      state_ = DownLoaderState::Over;
    }
  }
}

void ResourceDownLoader::BeginLoad() {
  // A transfer sent ahead while still in Wait is kept when Update comes to start it.
  if (download_) return;
  // Only a file with its own address may have an unknown size: its 0 becomes -1, while 500 stays
  // 500 and a bundle's 0 stays 0.
  const int size = isUrl_ && size_ == 0 ? -1 : size_;
  if (!isUrl_) url_ = WWWUtil::GetPath(name_, false, true);
  if (EngineDelegateCore::UseWebRequestForDownLoad) {
    download_ = std::make_unique<WebRequestDownLoader>(name_, url_, savePath_, size, md5_);
  } else {
    auto http = std::make_unique<HttpDownload>(url_, savePath_);
    http->size = size;
    http->sizeMayDiffer = isUrl_;
    http->md5 = md5_;
    http->workers = &host::Workers::Downloads();
    download_ = std::move(http);
  }
  download_->SetLimitSpeed(speedLimit_);
  download_->SendWebRequest();
}

void ResourceDownLoader::CheckResult() {
  if (download_) download_->CheckResult();
  if (download_ && !download_->error()) {
    result_ = FinishedResult::Succed;
    return;
  }
  result_ = FinishedResult::Failed;
  const std::string detail = download_ ? "True responseCode:" + download_->errorMsg() : "web == null";
  const std::string failure = "CDNError：" + name_ + " " + detail + " " + url_;
  host::Safely(EngineDelegateCore::CDNError, failure);
  host::LogError(failure);
}

void ResourceDownLoader::OnLoadRes() {
  // Without callbacks a failure isn't counted either.
  if (!onFinished_) return;
  const bool succeeded = result_ == FinishedResult::Succed;
  if (!succeeded) {
    ++errorCount_;
    host::LogError("bundle 下载失败：{0}__{1}  失败次数：{2}", name_, size_, errorCount_);
  }
  // The size is the one given at construction, not a count of the bytes received.
  onFinished_(name_, succeeded, size_);
}

void ResourceDownLoader::ReLoadRes() {
  // BeginLoad returns early while a transport exists, so the old one has to go before a new
  // attempt can start.
  download_ = nullptr;
  result_ = FinishedResult::None;
  isDestroyed_ = false;
  state_ = DownLoaderState::Wait;
}

void ResourceDownLoader::Destroy() {
  download_ = nullptr;
  isDestroyed_ = true;
  onFinished_ = {};
}

float ResourceDownLoader::Progress() const {
  if (IsDone()) return IsFinished() ? 1 : 0;
  return download_ ? download_->Progress() : 0;
}

}  // namespace velmora
