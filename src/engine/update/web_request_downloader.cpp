#include "engine/update/web_request_downloader.h"

#include <utility>

#include "engine/assets/www_util.h"
#include "host/threads.h"

namespace velmora {

WebRequestDownLoader::WebRequestDownLoader(std::string name, std::string url, std::string savePath, int size,
                                           std::string md5)
    : mSize(size), mName(std::move(name)), mURL(std::move(url)), mSavePath(std::move(savePath)), md5_(std::move(md5)) {}

void WebRequestDownLoader::SendWebRequest() {
  m_error = true;
  m_errorMsg = "Unknow error, Not Finish";
  web = host::Web().Download(IsURL() ? mURL : WWWUtil::GetPath(mName, false, true), mSavePath, mSize, md5_,
                             &host::Workers::Downloads());
}

void WebRequestDownLoader::CheckResult() {
  m_errorMsg = Failure();
  m_error = !m_errorMsg.empty();
}

std::string WebRequestDownLoader::Failure() const {
  std::string code = "responseCode:" + std::to_string(web.Status());
  if (!web.Error().empty()) return web.Error() + " " + code;
  if (web.Status() == 404) return "res not found! " + code;
  if (web.Status() != 200) return code;
  if (mSize < 0 || web.Received() == mSize) return "";
  return "web.downloadedBytes error!" + std::to_string(web.Received()) + "/" + std::to_string(mSize) + " " + code;
}

}  // namespace velmora
