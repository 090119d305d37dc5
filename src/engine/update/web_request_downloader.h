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

  float Progress() const override { return web ? web.Progress() : 0; }
  bool IsDone() const override { return web && web.Done(); }
  bool error() const override { return m_error; }
  std::string errorMsg() const override { return m_errorMsg; }
  void SetLimitSpeed(double /*kilobytesPerSecond*/) override {}
  void SendWebRequest() override;
  void Dispose() override { web = {}; }
  void CheckResult() override;

  int Size() const { return mSize; }
  const std::string& Name() const { return mName; }
  const std::string& URL() const { return mURL; }
  bool IsURL() const { return !mURL.empty(); }
  const std::string& SavePath() const { return mSavePath; }

 private:
  std::string Failure() const;

  host::WebRequest web;
  bool m_error = false;
  std::string m_errorMsg;
  int mSize;
  std::string mName, mURL, mSavePath, md5_;
};

}  // namespace velmora
