#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "host/tree/component.h"

namespace velmora {

class PCLoginUILogic;

/// The login at a PC, where there is no SDK: the publisher's web services take its place. The player logs in to the
/// publisher's channel, and with its answer to the channel that all publishers share ("fusion"), which gives
/// `PlatformSDK` its account and token.
///
/// Hosts, application ids and keys of both are settings of the build: PC_FUSION_HOST, PC_FUSION_APP_ID,
/// PC_FUSION_APP_KEY, the same with PC_PUBLISHER_, and PC_TEST_ACCOUNT and PC_TEST_PASSWORD for the time before
/// `SetForLogin`. No password, token or key is logged, and none leaves this machine unencrypted.
class WinLogin : public host::Component {
 public:
  Ref<host::Node> PCLoginObj;  // the form; the scene sets it

  /// Shows the form.
  void Init();
  /// Who is going to log in.
  void SetForLogin(const std::string& name, const std::string& password);
  /// The whole login; for `Run`. What goes wrong is logged, a refused login shows on the form.
  Routine DoM();
  /// Hides the form.
  void Finish();
  /// Tells the publisher about a character; for `Run`, after a login.
  Routine Do_Report(std::string type, std::string roleid, std::string rolename, std::string level, std::string sex,
                    std::string server_id);

  using Parameters = std::map<std::string, std::string>;
  /// "a=1&b=2", by the order of the names; without "sign".
  static std::string GetSortedStr(Parameters dic);
  static std::string GetStrMd5(const std::string& text);
  /// Milliseconds since 1970 by the local clock.
  static std::string GetTimeStamp();

  static void Describe();

 private:
  /// What a service answers, as texts; none when it refuses or cannot be reached.
  using Payload = std::optional<Parameters>;

  void InitDataDic();
  Routine Do_Init(std::string channel, std::string path, Payload* payload);
  Routine Do_Login(std::string channel, std::string path, Parameters parameters, Payload* payload);
  /// Signs and sends the parameters. `failure` is what a refusal says.
  Routine Ask(std::string channel, std::string path, Parameters parameters, Payload* payload, std::string* failure);

  std::shared_ptr<PCLoginUILogic> pcLoginLogic_;
  std::string userName_, password_;
  Parameters initParameters_;
  Payload fusionInit_;  // of the fusion channel
};

}  // namespace velmora
