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
    : limitSpeed(speed), mSize(size), mName(std::move(name)), mSavePath(std::move(savePath)), md5_(std::move(md5)) {}

ResourceDownLoader::ResourceDownLoader(std::string name, int size, std::string url, std::string savePath, float speed)
    : ResourceDownLoader(std::move(name), size, std::move(savePath), speed) {
  mURL = std::move(url);
  mIsURL = !mURL.empty();
}

void ResourceDownLoader::AddGotWebCallback(const GotWeb& callback) {
  mWebLoadCalback -= callback;
  mWebLoadCalback += callback;
}

void ResourceDownLoader::Update() {
  if (mState == DownLoaderState::Wait) {
    BeginLoad();
    mBeginLoadTime = 0;
    mState = DownLoaderState::Loading;
  } else if (mState == DownLoaderState::Loading) {
    if (web && !web->IsDone()) {
      mBeginLoadTime += host::Time().Delta();
    } else {
      CheckResult();
      mState = DownLoaderState::Over;
    }
  }
}

void ResourceDownLoader::BeginLoad() {
  if (web) return;
  const int size = mIsURL && mSize == 0 ? -1 : mSize;
  if (!mIsURL) mURL = WWWUtil::GetPath(mName, false, true);
  if (EngineDelegateCore::UseWebRequestForDownLoad) {
    web = std::make_unique<WebRequestDownLoader>(mName, mURL, mSavePath, size, md5_);
  } else {
    auto http = std::make_unique<HttpDownload>(mURL, mSavePath);
    http->size = size;
    http->sizeMayDiffer = mIsURL;
    http->md5 = md5_;
    http->workers = &host::Workers::Downloads();
    web = std::move(http);
  }
  web->SetLimitSpeed(limitSpeed);
  web->SendWebRequest();
}

void ResourceDownLoader::CheckResult() {
  if (web) web->CheckResult();
  if (web && !web->error()) {
    mFinishedResult = FinishedResult::Succed;
    return;
  }
  mFinishedResult = FinishedResult::Failed;
  const std::string detail = web ? "True responseCode:" + web->errorMsg() : "web == null";
  const std::string failure = "CDNError：" + mName + " " + detail + " " + mURL;
  host::Safely(EngineDelegateCore::CDNError, failure);
  host::LogError(failure);
}

void ResourceDownLoader::OnLoadRes() {
  if (!mWebLoadCalback) return;
  const bool succeeded = mFinishedResult == FinishedResult::Succed;
  if (!succeeded) {
    ++mErrorNum;
    host::LogError("bundle 下载失败：{0}__{1}  失败次数：{2}", mName, mSize, mErrorNum);
  }
  mWebLoadCalback(mName, succeeded, mSize);
}

void ResourceDownLoader::ReLoadRes() {
  web = nullptr;
  mFinishedResult = FinishedResult::None;
  isDestroyed_ = false;
  mState = DownLoaderState::Wait;
}

void ResourceDownLoader::Destroy() {
  web = nullptr;
  isDestroyed_ = true;
  mWebLoadCalback = {};
}

float ResourceDownLoader::Progress() const {
  if (IsDone()) return IsFinished() ? 1 : 0;
  return web ? web->Progress() : 0;
}

}  // namespace velmora
