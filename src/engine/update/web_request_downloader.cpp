/*
 * Fetches one file through a web request: SendWebRequest starts it on the download workers, and
 * CheckResult, meant for when the request has ended, turns its outcome into the flag and text that
 * callers read.
 */
#include "engine/update/web_request_downloader.h"

#include <utility>

#include "engine/assets/www_util.h"
#include "host/threads.h"

namespace velmora {

WebRequestDownLoader::WebRequestDownLoader(std::string name, std::string url, std::string savePath, int size,
                                           std::string md5)
    : size_(size), name_(std::move(name)), url_(std::move(url)), savePath_(std::move(savePath)), md5_(std::move(md5)) {}

void WebRequestDownLoader::SendWebRequest() {
  // From here until CheckResult runs the download counts as failed, so an unfinished file is not
  // taken for a good one.
  hasFailed_ = true;
  errorMessage_ = "Unknow error, Not Finish";
  request_ = host::Web().Download(IsURL() ? url_ : WWWUtil::GetPath(name_, false, true), savePath_, size_, md5_,
                                  &host::Workers::Downloads());
}

void WebRequestDownLoader::CheckResult() {
  errorMessage_ = Failure();
  hasFailed_ = !errorMessage_.empty();
}

std::string WebRequestDownLoader::Failure() const {
  std::string code = "responseCode:" + std::to_string(request_.Status());
  if (!request_.Error().empty()) return request_.Error() + " " + code;
  if (request_.Status() == 404) return "res not found! " + code;
  if (request_.Status() != 200) return code;
  // A size of -1 lets any length pass; 480 bytes of an expected 500 fail with "480/500" in the
  // text.
  if (size_ < 0 || request_.Received() == size_) return "";
  return "web.downloadedBytes error!" + std::to_string(request_.Received()) + "/" + std::to_string(size_) + " " + code;
}

}  // namespace velmora
