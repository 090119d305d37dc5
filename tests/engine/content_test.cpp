/*
 * Checks what ResourceMgr hands out besides plain assets: levels, dressed bodies, files, server
 * downloads and texts. Many tests repeat one request while moving the moment at which the scene is
 * left or another level is asked for, so that each stage of loading is interrupted once. Others
 * roll seeded dice and check what must hold after any sequence. Callbacks note their arrival in
 * answers, and extra frames at the end give late results a chance to show up wrongly.
 */
#include "app/types.h"
#include "engine/assets/locale_resource.h"
#include "engine/assets/scene_bundle_group.h"
#include "engine/assets/string_delegate.h"
#include "engine/assets/www_file_group.h"
#include "engine/bundles_test.h"
#include "engine/root/root_core.h"
#include "engine/root/sys_conf.h"
#include "host/draw/picture.h"
#include "host/draw/renderers.h"
#include "host/tree/node.h"
#include "world/web_host.h"

// Scenes, files and texts.
namespace velmora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

class ScenesTest : public BundlesTest {
 protected:
  ScenesTest() {
    RootCore::Start(host::Node::Create("context"), {});
    for (const char* name : {"Town", "Meadow", "Meadow_LOD_1", "Cave"}) {
      Package(name + std::string(".bundle"), {name + std::string(".level")});
    }
  }
  // Hides the Note of BundlesTest within the scene tests; Get still uses that one, as it is called
  // in the base class.
  Delegate<void()> Note(std::string text) {
    return [this, text] { answers.push_back(text); };
  }
  std::vector<std::string> Levels() const {
    std::vector<std::string> names;
    for (int i = 0; i < host::Scenes().Count(); ++i) names.push_back(host::Scenes().At(i)->Name());
    return names;
  }
  // The names alone aren't enough, as the right levels may be there while another load is still
  // under way. The order of the levels counts too.
  bool Settled(const std::vector<std::string>& levels) {
    return UpdateUntil(
        [&] { return Levels() == levels && !manager.IsLoadingAddtiveScene && !manager.IsLoadingScene(); });
  }

  SceneBundleGroup& scenes = manager.SceneBundleGroup();
};

TEST_F(ScenesTest, ReplaceTheLevel) {
  scenes.GetScene("Town", Note("town"));
  ASSERT_TRUE(Settled({"Town"}));
  EXPECT_THAT(answers, ElementsAre("town"));
  scenes.GetScene("Meadow", Note("meadow"), true);
  ASSERT_TRUE(Settled({"Meadow"}));
  EXPECT_EQ(host::Scenes().Active()->Name(), "Meadow");

  scenes.GetScene("town", Note("town again"));  // its bundle is there, but it's known by its exact name only
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::Contains("can not find scene: town"));
  scenes.GetScene("Town", Note("town again"));
  // No frame has run since the request: with the bundle still at hand, the callback comes within
  // GetScene, while the level itself takes until Settled.
  EXPECT_THAT(answers, ElementsAre("town", "meadow", "town again"));
  ASSERT_TRUE(Settled({"Town"}));
}

TEST_F(ScenesTest, LieOnTopOfTheLevelForAsLongAsItStays) {
  scenes.GetScene("Meadow", {}, true);
  ASSERT_TRUE(Settled({"Meadow"}));
  scenes.GetAdditiveScene("Meadow_LOD_1", Note("lod"));
  scenes.GetAdditiveScene("Cave", Note("cave"));
  // Asked for twice before it has arrived and once more afterwards, Cave answers each request but
  // is loaded once, which makes three levels with Meadow and its LOD.
  scenes.GetAdditiveScene("Cave", Note("cave too"));
  ASSERT_TRUE(Answered(3));
  scenes.GetAdditiveScene("Cave", Note("cave again"));
  ASSERT_TRUE(Answered(4));
  EXPECT_THAT(Levels(), SizeIs(3));
  EXPECT_EQ(host::Scenes().Active()->Name(), "Meadow");

  manager.OnLeaveScene();
  scenes.GetScene("Town", {}, true);
  while (host::Scenes().Active()->Name() == "Meadow") {  // whose parts work until the end
    // Keeps an additive request in flight during the whole change, so that one of them is pending
    // at the very moment Town takes over. None may end up on top of Town.
    scenes.UnLoadAdditiveScene("Cave");
    scenes.GetAdditiveScene("Cave");
    app.Wait(1);
    Update();
  }
  ASSERT_TRUE(Settled({"Town"}));
  Update(5);
  EXPECT_THAT(Levels(), ElementsAre("Town"));
}

TEST_F(ScenesTest, AreDroppedWhenTheLevelIsLeftMeanwhile) {
  scenes.GetScene("Meadow", {}, true);
  ASSERT_TRUE(Settled({"Meadow"}));
  // The stage is the number of frames the additive level gets before the scene is left, from none
  // to seven.
  for (int stage = 0; stage < 8; ++stage) {
    scenes.GetAdditiveScene("Cave", Note("cave"));
    for (int i = 0; i < stage; ++i) {
      app.Wait(2);
      Update();
    }
    // What arrived before leaving is fine; from here on a "cave" would be an answer to a scene
    // that is gone.
    answers.clear();
    manager.OnLeaveScene();
    // Even stages go to Town and odd ones to Meadow, so the target is never the level already
    // there and Settled can't succeed before the change.
    scenes.GetScene(stage % 2 == 0 ? "Town" : "Meadow", {}, true);
    ASSERT_TRUE(Settled({stage % 2 == 0 ? "Town" : "Meadow"})) << stage;
    EXPECT_THAT(answers, IsEmpty()) << stage;
  }
}

TEST_F(ScenesTest, GiveWayToOnesThatAreAskedForMeanwhile) {
  // One number sets three things: half of it is the frames Town gets, every third stage leaves the
  // scene in between, and even ones pass true to the second request. Stage 9 gives 4 frames,
  // leaves and passes false.
  for (int stage = 0; stage < 24; ++stage) {
    scenes.GetScene("Town", Note("town"), true);
    for (int i = 0; i < stage / 2; ++i) {
      app.Wait(2);
      Update();
    }
    if (stage % 3 == 0) manager.OnLeaveScene();
    answers.clear();
    scenes.GetScene("Meadow", Note("meadow"), stage % 2 == 0);
    ASSERT_TRUE(Settled({"Meadow"})) << stage << testing::PrintToString(Levels());
    EXPECT_THAT(answers, ElementsAre("meadow")) << stage;
    EXPECT_EQ(host::Scenes().Active()->Name(), "Meadow") << stage;
    Update(5);
    EXPECT_THAT(Levels(), ElementsAre("Meadow")) << stage;
  }
}

TEST_F(ScenesTest, EndAsTheLastOneIsAskedFor) {
  // The fixed seed makes a failing round come back in the next run.
  host::Dice dice(7);
  const char* names[] = {"Town", "Meadow", "Meadow_LOD_1", "Cave"};
  bundles.Cache().SceneGCFactor = 0;
  for (int round = 0; round < 20; ++round) {
    for (int i = dice.Below(0, 12); i > 0; --i) {
      const char* name = names[dice.Below(0, 4)];
      // Below excludes its upper end, so this is 0 to 7: two values replace the level, one leaves,
      // two add a level, and 5 to 7 just let time pass.
      const int action = dice.Below(0, 8);
      if (action < 2) scenes.GetScene(name, {}, action == 0);
      if (action == 2) manager.OnLeaveScene();
      if (action == 3 || action == 4) scenes.GetAdditiveScene(name);
      app.Wait(dice.Below(0, 3));
      Update(dice.Below(0, 4));
    }
    manager.OnLeaveScene();
    const char* last = names[dice.Below(0, 4)];
    scenes.GetScene(last, {}, dice.Below(0, 2) == 0);
    ASSERT_TRUE(Settled({last})) << round << last << testing::PrintToString(Levels());
    Update(5);
    EXPECT_THAT(Levels(), ElementsAre(last));
  }
}

/// Levels 0 to 2 and people 3 to 6. Each one wears a material of some bundle, whose texture lies in another one.
class WardrobeTest : public ScenesTest, public testing::WithParamInterface<int> {
 protected:
  static constexpr int levels = 3, all = 7;

  WardrobeTest() {
    DescribeAll();
    const Bytes pixel = host::Picture::Create(1, 1)->Png();
    for (int i = 0; i < all; ++i) {
      // With an even parameter cloth and dye come from any of the seven, so bundles may need each
      // other in a circle. With an odd one, number 5 can pick 5 or 6 only.
      const int first = GetParam() % 2 == 0 ? 0 : i;  // every other time nobody needs who needs him
      const std::string name = std::to_string(i), cloth = std::to_string(dice.Below(first, all)),
                        dye = std::to_string(dice.Below(first, all));
      const std::string body = R"({"name": "body )" + name +
                               R"(", "components": [{"$type": "MeshRenderer", "Materials": [{"$asset": ")" + cloth +
                               R"(.mat"}]}]})";
      // Registers the names, the sizes and the needs. The file it writes holds mere text for the
      // picture and the material, so the real content has to be written over it afterwards.
      Package(name + ".bundle", {name + ".png", name + ".mat", name + ".prefab", name + ".level"},
              {cloth + ".bundle", dye + ".bundle"});
      host::ContainerWriter file;
      file.Add(host::AssetKind::Picture, name + ".png", pixel);
      file.Add(host::AssetKind::Material, name + ".mat",
               R"({"Values": {"_MainTex": {"$asset": ")" + dye + R"(.png"}}})");
      file.Add(host::AssetKind::Template, name + ".prefab", body);
      file.Add(host::AssetKind::Level, name + ".level", R"({"nodes": [{"name": "terrain"}, )" + body + "]}");
      host::WriteFile(host::Places().packaged + "/" + name + ".bundle", file.Take());
    }
    // Gives room for none to seven of the bundles, so that some runs drop them early and others
    // keep them all.
    bundles.Cache().PreferedCacheSize = dice.Below(0, 8000);  // each takes 1000
    bundles.Cache().SceneGCFactor = dice.Below(0, 2) == 0 ? 0 : 0.75f;
    EngineDelegateCore::ReleaseBundleOnLoadLevel = GetParam() % 3 == 0;
  }

  static bool IsDressed(const Ref<host::Object>& who) {
    const Ref<host::Material> material = who.As<host::Node>()->Get<host::Renderer>()->SharedMaterial();
    // Either part is lost when its bundle is released too early, even if the body itself is still
    // there.
    return material && material->MainTexture();
  }
  void Meet() {
    const std::string name = std::to_string(dice.Below(levels, all)) + ".prefab";
    // Counted before the request, since the callback may already run within GetAsset.
    ++invited;
    bundles.GetAsset(name, [this](const std::string& name, const Ref<host::Object>& who) {
      --invited;
      host::Keep(who);
      people.emplace_back(name, who);
    });
  }
  void Part() {
    // Also lets the dice choose this when nobody is there.
    if (people.empty()) return;
    manager.ReleaseAsset(people.back().first, people.back().second);
    people.pop_back();
  }
  void GoOn() {
    // Remembered because the next level may have the same number, and the old body would then be
    // taken for the new one.
    left = host::Scenes().Active();
    level = std::to_string(dice.Below(0, levels));
    manager.OnLeaveScene();
    // Requests that are pending when the scene is left get no answer, so their count would never
    // go down again.
    invited = 0;
    if (EngineDelegateCore::ReleaseBundleOnLoadLevel) {  // nobody comes along, then
      // The list is emptied before anybody is destroyed, and the frame check then finds nobody
      // undressed.
      for (const auto& [name, who] : std::exchange(people, {})) host::Destroy(who);
    }
    scenes.GetScene(level, {}, dice.Below(0, 2) == 0);
  }

  host::Dice dice{static_cast<uint64_t>(GetParam())};
  int invited = 0;  // who haven't come yet
  std::vector<std::pair<std::string, Ref<host::Object>>> people;
  std::string level;
  Ref<host::Level> left;
};

TEST_P(WardrobeTest, EverybodyIsDressedWhereverHeGoes) {
  for (int frame = 0; frame < 300; ++frame) {
    // Out of 16 values five invite, four send away and one changes the level. Two clear the cache,
    // one waits, one makes a long step, and the last two are plain frames.
    const int action = dice.Below(0, 16);
    if (action < 5) Meet();
    if (action >= 5 && action < 9) Part();
    if (action == 9) GoOn();
    if (action == 10) bundles.TryGCCache();
    if (action == 11) bundles.ForceGCCache();
    if (action == 12) app.Wait(5);  // for files
    Step(1, action == 13 ? 16 : 0.05f);
    manager.Update();
    for (const auto& [name, who] : people) ASSERT_TRUE(IsDressed(who)) << name << " in frame " << frame;
    const Ref<host::Node> body = host::FindNode("body " + level);
    // Until the active level differs from the one left behind, the body may be the old one or none
    // at all, and its clothes say nothing.
    const bool isThere = body && host::Scenes().Active() != left;
    ASSERT_TRUE(!isThere || IsDressed(body)) << "level " << level << " in frame " << frame;
  }

  EXPECT_TRUE(UpdateUntil([&] { return invited == 0; })) << invited << " never come";

  // And nobody's clothes stay for ever.
  while (!people.empty()) Part();
  // Town needs none of the seven bundles, so nothing holds them any longer once everybody has been
  // released.
  manager.OnLeaveScene();
  scenes.GetScene("Town");
  ASSERT_TRUE(Settled({"Town"}));
  // Fourteen long frames for seven bundles leave time for those that can go only after the one
  // that needs them.
  for (int i = 0; i < 2 * all; ++i) {
    Step(1, 16);
    manager.Update();
    bundles.TryGCCache();
  }
  // The one left is the bundle of Town.
  EXPECT_EQ(bundles.Cache().CachedBundleCount(), 1);
}

// The parameters 0 to 5 combine both kinds of needs with both ways of releasing: 0 and 3 release
// on loading a level, once with possible circles and once without.
INSTANTIATE_TEST_SUITE_P(Seeds, WardrobeTest, testing::Range(0, 6));

TEST_F(ScenesTest, ThatCannotBeLoadedDoNotStopTheRequests) {
  Package("Empty.bundle", {"a.txt"});
  // Claims a level that the packaged file doesn't hold, so the bundle loads but the scene can't.
  // The callback comes even so, and a.txt is still served.
  manager.RegisterBundleIdx("Empty.level", "Empty.bundle", 0);
  scenes.GetScene("Empty", Note("empty"));
  Get("a.txt");
  ASSERT_TRUE(Answered(2));
  EXPECT_FALSE(scenes.IsLoading());
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::Contains("can not load scene: Empty"));
}

class FilesTest : public BundlesTest {
 protected:
  TextCallback NoteText() {
    return [this](const std::string& name, const std::string& text) { answers.push_back(name + "=" + text); };
  }
};

TEST_F(FilesTest, AreAnsweredEachTime) {
  WWWFileGroup& files = manager.WWWFileGroup();
  host::WriteFile(host::Places().packaged + "/a.txt", AsBytes("one"));
  files.GetTextFile("a.txt", NoteText());
  // An empty name gets no answer, which is why three requests make two answers; a missing file is
  // answered with an empty text.
  files.GetTextFile("", NoteText());
  files.GetTextFile("no.txt", NoteText());
  ASSERT_TRUE(Answered(2));
  EXPECT_THAT(answers, testing::UnorderedElementsAre("a.txt=one", "no.txt="));

  // The bytes read next are those of "two", so the earlier content wasn't kept.
  host::WriteFile(host::Places().packaged + "/a.txt", AsBytes("two"));
  files.GetByteFile("a.txt", [this](const std::string&, const Bytes& bytes) { answers.push_back(Hex(bytes)); });
  ASSERT_TRUE(Answered(3));
  EXPECT_EQ(answers[2], "74776f");

  files.GetTextFile("a.txt", NoteText());
  Update();
  manager.OnLeaveScene();
  // The same file was pending when the scene was left; the new request must not be lost with the
  // old one.
  files.GetTextFile("a.txt", NoteText());
  EXPECT_TRUE(Answered(4));
}

TEST_F(FilesTest, ComeFromTheServerAsRequests) {
  WebHost server;
  server.Answer("/a.txt", [](const host::HttpCall&) { return "from afar"; });
  SysConf::GAME_RES_URL = server.Url();
  host::WebRequest request;
  manager.WWWFileGroup().getWWWFileFromServer(
      "a.txt", [&](const std::string&, const host::WebRequest& answer) { request = answer; });
  Update(2);
  manager.OnLeaveScene();  // these go on
  ASSERT_TRUE(UpdateUntil([&] { return static_cast<bool>(request); }));
  EXPECT_EQ(request.Text(), "from afar");
}

TEST_F(FilesTest, MayTakeLongWhileBytesArrive) {
  WebHost server;
  server.Answer("/a.txt", [](const host::HttpCall&) { return std::string(60, 'a'); });
  // Without a length nobody can tell how much is still to come; only the bytes that arrive show
  // progress.
  server.Break("/a.txt", {.noLength = true, .bytesPerSecond = 500});
  SysConf::GAME_RES_URL = server.Url();
  ResourceLoader::MaxLoadTime = 1;
  bool came = false;
  WWWFileGroup& files = manager.WWWFileGroup();
  files.getWWWFileFromServer("a.txt", [&](const std::string&, const host::WebRequest&) { came = true; });
  const std::shared_ptr<Resource> fetch = files.GetDownloadResource("a.txt");
  int64_t last = 0;
  const auto goOn = [&] {
    const int64_t now = fetch->Loader().WWW().Received();
    // Time passes only when new bytes have come. Two such steps make 1.2 and exceed the limit of 1
    // in sum, but no wait without bytes does, so the download must go on.
    Step(1, now > std::exchange(last, now) ? 0.6f : 0);
    manager.Update();
    return came;
  };
  ASSERT_TRUE(StepUntil(goOn, 0));
  // A second request would mean that the first was given up and started again.
  EXPECT_THAT(server.Requests(), SizeIs(1));
}

TEST_F(FilesTest, TextAssetsAreKeptUntilTheSceneIsLeft) {
  Package("acts.bundle", {"jump.txt", "run.prefab"});
  StringDelegate& texts = manager.StringDelegate();
  texts.GetString("jump.txt", NoteText());
  texts.GetString("jump.txt", NoteText());
  ASSERT_TRUE(Answered(2));
  EXPECT_THAT(answers, ElementsAre("jump.txt=jump.txt", "jump.txt=jump.txt"));
  Update(3);
  // The asset is no longer referenced although its text is still at hand, so the next request is
  // answered at once, without a frame.
  EXPECT_EQ(bundles.GetAssetDirect("jump.txt")->Reference(), 0);
  texts.GetString("jump.txt", NoteText());
  EXPECT_THAT(answers, SizeIs(3));

  manager.OnLeaveScene();
  texts.GetString("jump.txt", NoteText());
  ASSERT_TRUE(Answered(4));
  texts.GetString("run.prefab", NoteText());
  ASSERT_TRUE(Answered(5));
  // A template has no text, yet the callback comes, with an empty one.
  EXPECT_EQ(answers[4], "run.prefab=");
}

TEST_F(FilesTest, LocaleTextsFollowTheirFormat) {
  LocaleResource& locale = manager.LocaleResource();
  locale.AddLanguageResource(
      "hello=Hi {1}, {0}, {1}\\n!\r\nhello=again\n\n# a=b\nc=d=e\nnothing\nlink=http://x\n f = g ");
  const std::string names[] = {"Ann", "Bob"};
  // The placeholders go by index, in any order and repeatedly, and a written backslash with n
  // becomes a line break.
  EXPECT_EQ(locale.GetStringByKey("hello", names), "Hi Bob, Ann, Bob\n!");
  EXPECT_EQ(locale.GetStringByKey(" f "), " g ");
  for (const char* none : {"# a", "c", "nothing", "link", "f"}) EXPECT_EQ(locale.GetStringByKey(none), "") << none;
  EXPECT_THAT(TakeLog(host::LogKind::Warning), ElementsAre("Duplicate locale text for:hello"));
}

}  // namespace
}  // namespace velmora
