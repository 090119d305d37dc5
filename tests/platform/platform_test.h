#pragma once

#include <gmock/gmock.h>

#include "app/common/game_config.h"
#include "core/hub.h"
#include "platform/platform_sdk.h"
#include "platform/stand_ins/phone.h"
#include "platform/stand_ins/publisher_stand_in.h"
#include "platform/types.h"
#include "platform/zorvik_sdk_agent.h"
#include "support/host_test.h"
#include "support/quiet_main.h"

namespace velmora {

/// A client on a phone with the publisher's SDK.
class PlatformTest : public HostTest {
 protected:
  PlatformTest() {
    DescribePlatform();
    host::Node::Create("Main")->Add<QuietMain>();
    host::Node::Create(ZorvikSdkAgent::nodeName)->Add<ZorvikSdkAgent>();
    Step();
  }

  PlatformSDK& sdk = PlatformSDK::Instance();
  Phone phone;
  PublisherStandIn publisher;
};

}  // namespace velmora
