#include "core/object_proxy.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <unordered_map>

#include "base/type.h"
#include "core/hub.h"
#include "core/logger.h"
#include "protocol/msg_base.h"
#include "protocol/reflection.h"

namespace velmora::Game::ObjectUtil {

namespace {

/// Watchers by the object's id and the member's name.
template <class Act>
class Binds {
 public:
  /// Empty when there are none.
  Act Find(uint64_t obj, const std::string& key) const {
    const auto members = byObject_.find(obj);
    if (members == byObject_.end()) return {};
    const auto acts = members->second.find(key);
    return acts == members->second.end() ? Act() : acts->second;
  }
  Act& At(const Tracked& obj, const std::string& key) { return byObject_[obj.Id()][key]; }

 private:
  std::unordered_map<uint64_t, std::unordered_map<std::string, Act>> byObject_;
};

struct Watchers {
  Watchers() {
    Events::Common::OnPropertyChange += Delegate<void(Value, std::string, Value, Value)>::To<&onProChange>();
  }
  static Watchers& All() {
    static Watchers all;
    return all;
  }
  static void onProChange(Value obj, std::string key, Value oldValue, Value value);

  Binds<ObjectProxy::Watcher> bindsAction;
  Binds<ObjectProxy::Watcher1> bindsAction1;
};

void Watchers::onProChange(Value obj, std::string key, Value oldValue, Value) {
  const auto* changed = obj.As<Tracked>();
  if (!changed) return;
  const uint64_t id = changed->Id();  // a watcher may end the object
  All().bindsAction.Find(id, key)();
  All().bindsAction1.Find(id, key)(obj, oldValue);
}

/// One member of one object. None when it has no such member, which is logged.
struct Place {
  static std::optional<Place> Find(Tracked* obj, std::string_view key) {
    if (!obj) return {};
    const Type* type = Types::Of(*obj);
    if (const Member* member = type ? type->Find(key) : nullptr) {
      void* self = type->self(*obj);
      return Place{[=] { return member->Get(self); }, [=](const Value& value) { member->Set(self, value); }};
    }
    auto* message = dynamic_cast<MsgUtils::msg_base*>(obj);
    if (const MsgUtils::Field* field = message ? MsgUtils::FindField(message->_type(), key) : nullptr) {
      return Place{[=] { return MsgUtils::Get(*message, *field); },
                   [=](const Value& value) { MsgUtils::Set(*message, *field, value); }};
    }
    D::warn("{0} has no member {1}", Value(obj), std::string(key));
    return {};
  }

  std::function<Value()> get;
  std::function<void(const Value&)> set;
};

}  // namespace

void ObjectProxy::SetValue(Tracked* obj, const std::string& key, const Value& value) {
  const std::optional<Place> place = Place::Find(obj, key);
  if (!place) return;
  const Value changed(obj), old = place->get();
  place->set(value);
  if (!(value == old)) Events::Common::OnPropertyChange.SafeInvoke(changed, key, old, value);
}

Value ObjectProxy::GetValue(Tracked* obj, std::string_view key) {
  const std::optional<Place> place = Place::Find(obj, key);
  return place ? place->get() : Value();
}

void ObjectProxy::BindProperty(const Tracked* obj, const std::string& key, const Watcher& act) {
  if (obj) Watchers::All().bindsAction.At(*obj, key) += act;
}

void ObjectProxy::UnBindProperty(const Tracked* obj, const std::string& key, const Watcher& act) {
  if (obj) Watchers::All().bindsAction.At(*obj, key) -= act;
}

void ObjectProxy::BindProperty(const Tracked* obj, const std::string& key, const Watcher1& act) {
  if (obj) Watchers::All().bindsAction1.At(*obj, key) += act;
}

void ObjectProxy::UnBindProperty(const Tracked* obj, const std::string& key, const Watcher1& act) {
  if (obj) Watchers::All().bindsAction1.At(*obj, key) -= act;
}

}  // namespace velmora::Game::ObjectUtil
