#pragma once

#include <memory>
#include <string>

#include "base/tracked.h"

namespace velmora::host {

/// Whatever the engine holds: nodes, components, assets, levels. Main thread only.
class Object : public Tracked {
 public:
  /// A component answers its node's name.
  virtual const std::string& Name() const { return name_; }
  virtual void Name(std::string name) { name_ = std::move(name); }

 private:
  friend class Node;
  friend class World;

  std::string name_;

 protected:
  bool gone_ = false;  // destroyed; its memory lasts until the end of the frame
};

/// References to the object and to all below it read as none from here on. Its last hooks and its removal from the
/// tree end the frame. Without an object nothing happens.
void Destroy(Ref<Object> object);
/// The same, but hooks and removal happen inside the call.
void DestroyNow(Ref<Object> object);
/// Lets a root node with its tree (also given by one of its components) outlive the levels. Assets do anyway.
void Keep(Ref<Object> object);

/// Gives the host an asset that was made by code. It lives until it is destroyed, or dropped as unused.
void Hold(std::shared_ptr<Object> asset);
template <class T>
Ref<T> Held(std::shared_ptr<T> asset) {
  Ref<T> result(asset.get());
  Hold(std::move(asset));
  return result;
}

}  // namespace velmora::host
