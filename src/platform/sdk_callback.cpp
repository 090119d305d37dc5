#include "platform/sdk_callback.h"

#include <limits>
#include <nlohmann/json.hpp>

#include "base/describe.h"
#include "base/json.h"

namespace velmora {

namespace {

enum class Action {
  INIT = 1,
  LOGIN = 2,
  LOGOUT = 3,
  PAY = 4,
  EXIT = 5,
  PUSH = 6,
  COMPAT_CALLBACK = 7,
  BACK = 8,
  UUID = 16,
};
constexpr int CODE_SUCC = 0;
constexpr int EXIT_TYPE_GAME = 1, EXIT_TYPE_CHANNEL = 2;

/// One record. Members that are missing read as 0 or empty; one of another kind throws BadValue. The texts of its
/// errors quote nothing: there are tokens in it.
class Record {
 public:
  explicit Record(const std::string& text) : json_(json::ParseOrNull(text)) {
    if (!json_.is_object()) throw BadValue("A message of the publisher's SDK is damaged");
  }
  int Number(const char* name) const {
    const Json* found = Find(name);
    using Limits = std::numeric_limits<int>;
    return found ? static_cast<int>(json::Whole(*found, Limits::min(), Limits::max())) : 0;
  }
  std::string Text(const char* name) const {
    const Json* found = Find(name);
    return found ? json::Text(*found) : std::string();
  }
  /// Tells a failure, whatever the record says of its reason.
  void Fail(const TaviroSdkCallback::Failure& event) const {
    const auto readable = [](auto read) {
      try {
        return read();
      } catch (const BadValue&) {
        return decltype(read())();
      }
    };
    event(readable([this] { return Number("error_code"); }), readable([this] { return Text("error_msg"); }));
  }

 private:
  const Json* Find(const char* name) const {
    const auto found = json_.find(name);
    return found == json_.end() || found->is_null() ? nullptr : &*found;
  }
  const Json json_;
};

}  // namespace

void TaviroSdkCallback::onTaviroMessageCallback(std::string message) {
  const Record record(message);
  const auto action = static_cast<Action>(record.Number("action_code"));
  if (record.Number("result_code") != CODE_SUCC) {
    if (action == Action::INIT) record.Fail(initFailure);
    if (action == Action::LOGIN) record.Fail(loginFailure);
    if (action == Action::PAY) record.Fail(payFailure);
    return;
  }
  switch (action) {
    case Action::INIT:
      return initSucc();
    case Action::LOGIN:
      return loginSucc(record.Text("union_id"), record.Text("token"), record.Text("account"));
    case Action::LOGOUT:
      return logoutSucc();
    case Action::PAY:
      return paySucc();
    case Action::EXIT:
      if (record.Number("exit_type") == EXIT_TYPE_GAME) gameExit();
      if (record.Number("exit_type") == EXIT_TYPE_CHANNEL) channelExit();
      return;
    case Action::PUSH:
      return pushToken(record.Text("push_token"));
    case Action::COMPAT_CALLBACK:
      return compatCallback(record.Text("campat_callback_key"));  // spelled so
    case Action::BACK:
      return backButton();
    case Action::UUID:
      return uuid(record.Text("uuid"));
  }
}

void TaviroSdkCallback::Describe() {
  velmora::Describe<TaviroSdkCallback>("TaviroSdkCallback")
      .Method("onTaviroMessageCallback", &TaviroSdkCallback::onTaviroMessageCallback);
}

}  // namespace velmora
