#include <gtest/gtest.h>

#include "base/describe.h"
#include "host/assets/bundle.h"
#include "host/scene/levels.h"
#include "host/tree/node.h"
#include "host/web/web.h"
#include "support/host_test.h"
#include "world/web_host.h"

// Everything together: a level whose component fetches a bundle and brings a template of it to life.
namespace velmora::host {
namespace {

struct Lamp : Component {
  Ref<Node> flame;
};

class Fetcher : public Component {
 public:
  void Start() override { Run(Fetch(url)); }
  Routine Fetch(std::string address) {
    const WebRequest answer = co_await Web().Get(address);
    const AssetRequest stored = co_await answer.Bundle()->Load("lamp");
    lamp = stored.Result().As<Node>()->Copy(&Self())->Get<Lamp>();
  }
  static inline std::string url;
  Ref<Lamp> lamp;
};

TEST_F(HostTest, ALevelBringsATemplateOfAFetchedBundleToLife) {
  Describe<Lamp>("Test.Lamp").Field("Flame", &Lamp::flame);
  ContainerWriter writer;
  writer.Add(AssetKind::Template, "lamp", R"({"name": "lamp", "children": [{"name": "flame"}],
      "components": [{"$type": "Test.Lamp", "Flame": {"$node": "flame"}}]})");
  WebHost web;
  web.Answer("/street.bundle",
             [bytes = writer.Take()](const HttpCall&) { return std::string(bytes.begin(), bytes.end()); });
  Fetcher::url = web.Url() + "/street.bundle";
  AddLevel("street", [] { Node::Create("post")->Add<Fetcher>(); });

  Scenes().Load("street", LoadMode::Single);
  ASSERT_TRUE(StepUntil([] {
    const Ref<Fetcher> fetcher = FindOne<Fetcher>();
    return fetcher && fetcher->lamp;
  }));
  EXPECT_EQ(FindOne<Lamp>()->flame, FindNode("post/lamp copy/flame"));
}

}  // namespace
}  // namespace velmora::host
