#pragma once

#include "host/tree/node.h"

namespace velmora {

/// The one component of its class for the whole run: made on first use, on a node of its own that outlives all levels.
template <class T>
class BehaviourSingleton : public host::Component {
 public:
  static T& Instance() {
    if (!instance) instance = host::Node::Create(T::nodeName)->template Add<T>();
    return *instance;
  }

  void Created() override {
    instance = static_cast<T*>(this);
    host::Keep(&Self());
  }

 private:
  static inline Ref<T> instance;
};

}  // namespace velmora
