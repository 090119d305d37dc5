#pragma once

#include <string>
#include <string_view>

#include "base/delegate.h"
#include "base/value.h"

namespace velmora::Game::ObjectUtil {

/// Sets, reads and watches members of any object by name, for the scripts: what its class describes, and the fields of
/// protocol records (protocol/reflection.h) but for lists of records. Only changes that are made here, or announced on
/// `Events::Common::OnPropertyChange`, are seen. Watchers don't keep the object alive and are never dropped. No object:
/// nothing happens. Main thread only.
struct ObjectProxy {
  using Watcher = Delegate<void()>;
  using Watcher1 = Delegate<void(Value obj, Value oldValue)>;

  /// Announces a value that differs from the present one. A name that the object doesn't have is logged; a value that
  /// doesn't fit throws BadValue.
  static void SetValue(Tracked* obj, const std::string& key, const Value& value);
  /// None when the object has no such member.
  static Value GetValue(Tracked* obj, std::string_view key);

  /// A watcher that is bound twice is called twice.
  static void BindProperty(const Tracked* obj, const std::string& key, const Watcher& act);
  static void UnBindProperty(const Tracked* obj, const std::string& key, const Watcher& act);
  static void BindProperty(const Tracked* obj, const std::string& key, const Watcher1& act);
  static void UnBindProperty(const Tracked* obj, const std::string& key, const Watcher1& act);
};

}  // namespace velmora::Game::ObjectUtil
