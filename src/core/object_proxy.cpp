#include "core/object_proxy.h"

#include <cstdint>
#include <unordered_map>

#include "base/type.h"
#include "core/debug_log.h"
#include "core/hub.h"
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
  Watchers() { Events::Common::OnPropertyChange += Bind<&onProChange>(); }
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

/// One member of one object: what its class describes, or a field of a protocol record.
struct Place {
  const Member* member = nullptr;
  void* self = nullptr;  // the object as `member` wants it
  const MsgUtils::Field* field = nullptr;
  MsgUtils::msg_base* record = nullptr;

  explicit operator bool() const { return member || field; }
  Value Get() const { return member ? member->Get(self) : MsgUtils::Get(*record, *field); }
  void Set(const Value& value) const { member ? member->Set(self, value) : MsgUtils::Set(*record, *field, value); }
};

bool IsInReach(const MsgUtils::Field& field) {
  return field.rule != MsgUtils::Rule::Repeated || field.kind != MsgUtils::Kind::Record;
}

/// None, and a line in the log, when `obj` has no such member or it is out of reach.
Place Find(Tracked* obj, std::string_view key) {
  if (!obj) return {};
  std::string_view name = "an object that is not described";
  if (const Type* type = Types::Of(*obj)) {
    if (const Member* member = type->Find(key)) return {.member = member, .self = type->self(*obj)};
    name = type->name;
  }
  if (auto* record = dynamic_cast<MsgUtils::msg_base*>(obj)) {
    const MsgUtils::Field* field = MsgUtils::FindField(record->_type(), key);
    if (field && IsInReach(*field)) return {.field = field, .record = record};
    name = record->_type().name;
  }
  D::warn("ObjectProxy cannot reach {0} of {1}", std::string(key), std::string(name));
  return {};
}

}  // namespace

void ObjectProxy::SetValue(Tracked* obj, const std::string& key, const Value& value) {
  const Place place = Find(obj, key);
  if (!place) return;
  const Value changed(obj), old = place.Get();
  place.Set(value);
  if (!(value == old)) Events::Common::OnPropertyChange.SafeInvoke(changed, key, old, value);
}

Value ObjectProxy::GetValue(Tracked* obj, std::string_view key) {
  const Place place = Find(obj, key);
  return place ? place.Get() : Value();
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
