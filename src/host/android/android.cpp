/*
 * Plays the phone's classes from a table of functions under "type.method": Play fills it, and
 * static calls and calls on an object are both looked up in it.
 */
#include "host/android/android.h"

#include "host/app/on_main.h"

namespace velmora::host {

Value AndroidObject::Call(const std::string& method, const ValueList& arguments) const {
  // Only the type's name and the arguments go along, so the function that answers is not told
  // which object was called.
  return Bridge().CallStatic(type_, method, arguments);
}

Value AndroidObject::Get(const std::string& field) const {
  const auto found = fields_.find(field);
  return found == fields_.end() ? Value() : found->second;
}

Value Android::CallStatic(const std::string& type, const std::string& method, const ValueList& arguments) const {
  const auto found = methods_.find(type + "." + method);
  if (found == methods_.end()) throw AndroidFailure("The phone has no method " + type + "." + method);
  return found->second(arguments);
}

void Android::OnUIThread(std::function<void()> call) const {
  OnMain(std::move(call));
}

void Android::Play(const std::string& type, const std::string& method, Method answer) {
  methods_.insert_or_assign(type + "." + method, std::move(answer));
}

Android& Bridge() {
  static Android android;
  return android;
}

}  // namespace velmora::host
