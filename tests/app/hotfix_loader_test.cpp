#include "app/script/hotfix_loader.h"

#include "app/main.h"
#include "base/describe.h"
#include "core/hub.h"
#include "host/script/domain.h"
#include "host/tree/node.h"
#include "support/host_test.h"
#include "support/quiet_main.h"

namespace velmora::Game {
namespace {

class ScriptsStart : public QuietMain {
 public:
  void VettoOnFinishLoadDynamicDLL() override { handedOver = true; }
  bool handedOver = false;
};
class Logic : public host::Instance {};

class HotfixLoaderTest : public HostTest {
 protected:
  HotfixLoaderTest() {
    Describe<Logic>("Script.Logic").Script();
    Step();
  }
  void Load(std::string_view assembly) {
    loader->dll = Bytes(assembly.begin(), assembly.end());
    loader->VettoFinishLoadDynamicDLL();
  }

  const Ref<host::Node> node = host::Node::Create("start");
  const Ref<ScriptsStart> main = node->Add<ScriptsStart>();
  const Ref<InitHotfixCLass> loader = node->Add<InitHotfixCLass>();
};

TEST_F(HotfixLoaderTest, TheDomainRunsInTheModeOfTheRun) {
  for (const int mode : {0, 1, 2, 4, 8, 3, -1, 16}) {
    main->useJIT = mode;
    Load("script-assembly 1\nScript.Logic");
    const bool valid = mode == 0 || mode == 1 || mode == 2 || mode == 4 || mode == 8;
    EXPECT_EQ(static_cast<int>(main->AppDomain()->Mode()), valid ? mode : 0);
    EXPECT_EQ(TakeLog(host::LogKind::Error).size(), valid ? 0u : 1u) << mode;
    EXPECT_TRUE(loader->dll.empty());
  }
  EXPECT_TRUE(main->AppDomain()->Named("Script.Logic"));
}

TEST_F(HotfixLoaderTest, WithoutAnAssemblyTheStartUpEndsWithAnAlert) {
  int alerts = 0;
  Functions::Loading::ShowCDNAlert += [&alerts](int) { ++alerts; };
  EXPECT_THROW(Load("\x7f"
                    "ELF"),
               BadValue);
  loader->VettoOnGetDLL("Hotfix.bytes", {});
  EXPECT_EQ(alerts, 2);
  EXPECT_FALSE(main->AppDomain());
  EXPECT_FALSE(main->handedOver);
}

}  // namespace
}  // namespace velmora::Game
