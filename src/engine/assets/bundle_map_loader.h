#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/assets/i_project_resource.h"
#include "host/web/web.h"

namespace velmora {

/// A text that a routine waits for: give `Taker()` to the fetch. Copies are the same one.
class ComingText {
 public:
  TextCallback Taker() const {
    return [text = text_](const std::string&, const std::string& came) { *text = came; };
  }
  bool Done() const { return text_->has_value(); }
  /// Empty when it could not be had.
  const std::string& Get() const { return text_->value(); }

 private:
  std::shared_ptr<std::optional<std::string>> text_ = std::make_shared<std::optional<std::string>>();
};

/// Fetches the small texts that everything else waits for: version files and bundle maps. Each call answers its
/// callback once, in the frame in which the text is there; with an empty text when it could not be had. A `delay` in
/// seconds of real time holds the request back.
class BundleMapLoaderMgr {
 public:
  // From the device: the copy in the persistent folder when there is one, else the packaged one. The two differ only in
  // what the caller expects to find.
  void GetTextFromStream(const std::string& name, float delay, TextCallback callback);
  void GetTextFormFile(const std::string& name, float delay, TextCallback callback);
  /// From the resource server.
  void GetTextFormServer(const std::string& name, float delay, TextCallback callback);

  void Update();
  /// Drops all; no callback follows.
  void Destroy() { loaders_.clear(); }

 private:
  struct Loader {
    std::string name;
    TextCallback callback;
    double start;  // of the request, in real time
    bool fromWeb;
    host::WebRequest request;  // none until `start`
  };
  void Add(Loader loader, float delay);
  static void Start(Loader& loader);

  std::vector<Loader> loaders_;
};

}  // namespace velmora
