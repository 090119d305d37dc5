#pragma once

#include <cstdint>
#include <string>

#include "engine/update/i_downloader.h"
#include "host/web/web.h"

namespace velmora {

/// Fetches one file with the engine's own web request, at full speed.
class WebRequestDownLoader final : public IDownLoader {
 public:
  /// Without a `url` the file comes from the resource server. `size` in bytes; -1: not known. `md5`: of the file, when
  /// it is known.
  WebRequestDownLoader(std::string name, std::string url, std::string savePath, int size, std::string md5 = {});

  float Progress() const override { return request_ ? request_.Progress() : 0; }
  bool IsDone() const override { return request_ && request_.Done(); }
  bool error() const override { return hasFailed_; }
  std::string errorMsg() const override { return errorMessage_; }
  void SetLimitSpeed(double /*kilobytesPerSecond*/) override {}
  void SendWebRequest() override;
  void Dispose() override { request_ = {}; }
  void CheckResult() override;

  int Size() const { return size_; }
  const std::string& Name() const { return name_; }
  const std::string& URL() const { return url_; }
  bool IsURL() const { return !url_.empty(); }
  const std::string& SavePath() const { return savePath_; }

 private:
  std::string Failure() const;

  host::WebRequest request_;
  bool hasFailed_ = false;
  std::string errorMessage_;
  int size_;
  std::string name_, url_, savePath_, md5_;
};

}  // namespace velmora
