#pragma once

#include "host/script/bridge.h"

namespace velmora::Game {

// Interfaces that script classes implement: there is nothing native behind the script's methods.

struct ICloneable {
  virtual ~ICloneable() = default;
  virtual Value Clone() = 0;
};

struct ICloneableAdapter {
  using Native = ICloneable;

  class Adaptor final : public Tracked, public ICloneable, public host::HasInstance {
   public:
    Value Clone() override { return clone_.Demand<Value>(*instance); }

   private:
    host::Bridge clone_{"Clone"};
  };
};

struct IComparable {
  virtual ~IComparable() = default;
  virtual int CompareTo(const Value& other) = 0;
};

/// Not among the registered ones: scripts compare their objects by themselves.
struct IComparableAdapter {
  using Native = IComparable;

  class Adaptor final : public Tracked, public IComparable, public host::HasInstance {
   public:
    int CompareTo(const Value& other) override { return compare_.Demand<int>(*instance, other); }

   private:
    host::Bridge compare_{"CompareTo"};
  };
};

}  // namespace velmora::Game
