#pragma once

#include "host/tree/node.h"

namespace velmora {

/// The one component of its class for the whole run: made on first use, on a node of its own that outlives all levels.
template <class T>
class BehaviourSingleton : public host::Component {
 public:
  static T& Instance() {
    if (!instance_) instance_ = host::Node::Create(T::nodeName)->template Add<T>();
    return *instance_;
  }

  void Created() override {
    instance_ = static_cast<T*>(this);
    host::Keep(&Self());
  }

 private:
  static inline Ref<T> instance_;
};

}  // namespace velmora
