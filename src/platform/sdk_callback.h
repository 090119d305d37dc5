#pragma once

#include <string>

#include "host/tree/component.h"

namespace velmora {

/// Takes the messages of the publisher's SDK, which knows it by the name of its node and of its method, and raises one
/// event for each outcome.
class TaviroSdkCallback : public host::Component {
 public:
  static constexpr const char* nodeName = "TaviroSdkCallback";

  /// A JSON text. A damaged one throws BadValue and raises nothing.
  void onTaviroMessageCallback(std::string message);

  using Done = Delegate<void()>;
  using Failure = Delegate<void(int errorCode, std::string errorMsg)>;
  using Answer = Delegate<void(std::string text)>;
  Done initSucc;
  Failure initFailure;
  Delegate<void(std::string uid, std::string token, std::string uname)> loginSucc;
  Failure loginFailure;
  Done logoutSucc;
  Done paySucc;
  Failure payFailure;
  Done gameExit, channelExit;  // the game is to ask the player; the publisher has asked him
  Answer pushToken;
  Answer compatCallback;
  Done backButton;
  Answer uuid;

  static void Describe();
};

}  // namespace velmora
