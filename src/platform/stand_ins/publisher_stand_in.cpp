#include "platform/stand_ins/publisher_stand_in.h"

#include <nlohmann/json.hpp>

#include "host/android/android.h"
#include "host/device/device.h"
#include "host/tree/node.h"
#include "platform/platform_sdk.h"

namespace velmora {

PublisherStandIn::PublisherStandIn() {
  for (const char* method :
       {"init", "login", "logout", "pay", "exit", "getPushToken", "taviroInvokeMethod", "setRoleData"}) {
    host::Bridge().Play(PlatformSDK::bridgeClass, method,
                        [self = Ref<PublisherStandIn>(this), method](std::span<const Value> texts) {
                          Call call{method, {}};
                          for (const Value& text : texts) {
                            call.texts.push_back(text.IsNone() ? "none" : text.To<std::string>());
                          }
                          const Json answer = self->AnswerTo(call);
                          if (!answer.is_null()) Tell(answer.dump());
                          self->calls.push_back(std::move(call));
                          return Value();
                        });
  }
  host::Bridge().Play(PlatformSDK::bridgeClass, "getUuid", [](auto) { return Value(host::Device().id); });
  host::Bridge().Play(PlatformSDK::bridgeClass, "isEmulator", [](auto) { return Value(false); });
}

Json PublisherStandIn::AnswerTo(const Call& call) const {
  const auto refusable = [this](Json answer) {
    if (refuses) answer.update({{"result_code", 1}, {"error_code", 7}, {"error_msg", "refused"}});
    return answer;
  };
  if (call.method == "init") return refusable({{"action_code", 1}});
  if (call.method == "login") {
    return refusable({{"action_code", 2}, {"union_id", account}, {"token", "of " + account}, {"account", account}});
  }
  if (call.method == "logout") return {{"action_code", 3}};
  if (call.method == "pay") return refusable({{"action_code", 4}});
  if (call.method == "exit") return {{"action_code", 5}, {"exit_type", 2}};
  if (call.method == "getPushToken") return {{"action_code", 6}, {"push_token", "push"}};
  if (call.method == "taviroInvokeMethod") return {{"action_code", 7}, {"campat_callback_key", call.texts[0]}};
  return nullptr;
}

std::string PublisherStandIn::Last(const std::string& method) const {
  for (size_t i = calls.size(); i-- > 0;) {
    if (calls[i].method == method && !calls[i].texts.empty()) return calls[i].texts.back();
  }
  return {};
}

void PublisherStandIn::Tell(const std::string& message) {
  host::Send("TaviroSdkCallback", "onTaviroMessageCallback", message);
}

}  // namespace velmora
