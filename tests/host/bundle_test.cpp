/*
 * Exercises the container format and the bundles that load assets from it. A test adds entries to
 * the writer, then Write or Opened turns them into a bundle on disk or in memory, and the test
 * loads assets by name, at once or over frames. Holder and Note are described to the host by name
 * so that JSON entries can create them, and their static counters and hook list show what was
 * built, when it woke and when it went. Damaged input has to end in an exception, an empty result
 * or a logged line.
 */
#include "host/assets/bundle.h"

#include <gmock/gmock.h>

#include "base/describe.h"
#include "host/assets/build.h"
#include "host/device/files.h"
#include "host/draw/renderers.h"
#include "support/host_test.h"

namespace velmora::host {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr std::string_view pixel =
    "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR4nGP4z8DwHwAFAAH/iZk9HQAAAABJRU5ErkJggg==";

Bytes OneText() {
  ContainerWriter writer;
  writer.Add(AssetKind::Text, "a.txt", "hi");
  return writer.Take();
}

TEST(ContainerTest, HasItsExactForm) {
  EXPECT_EQ(Hex(OneText()),
            "564c42310100000054"
            "05612e747874"
            "1700000002000000"
            "6869");
  const Bytes file = OneText();
  const std::vector<StoredAsset> assets = ReadContainer(file);
  ASSERT_EQ(assets.size(), 1u);
  EXPECT_EQ(assets[0].name, "a.txt");
  EXPECT_EQ(AsText(assets[0].content), "hi");
}

TEST(ContainerTest, RefusesDamagedFiles) {
  const Bytes good = OneText();
  // Tries every length below the full 25 bytes, 0 included; a file cut off anywhere must be
  // refused.
  for (size_t length = 0; length < good.size(); ++length) {
    EXPECT_THROW(ReadContainer(std::span(good).first(length)), BadBundle) << length;
  }
  struct {
    size_t at;
    uint8_t value;
  } const damages[] = {{0, 'X'}, {4, 2}, {7, 0xff}, {8, '?'}, {9, 200}, {15, 0x18}, {18, 0xff}, {22, 0xff}};
  for (const auto& [at, value] : damages) {
    Bytes bad = good;
    // Each round changes a single byte of a fresh copy, so a refusal can be put down to that byte.
    bad[at] = value;
    EXPECT_THROW(ReadContainer(bad), BadBundle) << at;
  }
  ContainerWriter twice;
  twice.Add(AssetKind::Text, "a", "");
  // A name may occur once in a container, even when the kinds differ.
  twice.Add(AssetKind::Data, "a", "{}");
  EXPECT_THROW(ReadContainer(twice.Take()), BadBundle);

  // A small file mustn't grow to a large one in memory.
  ContainerWriter two;
  two.Add(AssetKind::Text, "a", std::string(100, 'a'));
  two.Add(AssetKind::Text, "b", std::string(100, 'b'));
  Bytes overlapping = two.Take();
  EXPECT_EQ(ReadContainer(overlapping).size(), 2u);
  // Both contents have 100 bytes, so a length of 200 makes the first cover the second too while
  // still ending inside the file. A check against the file's end alone would let it pass.
  overlapping.at(15) = 200;  // the first one reaches to the end of the file
  EXPECT_THROW(ReadContainer(overlapping), BadBundle);
}

/// Stands for a component of the client.
class Holder : public Component {
 public:
  Holder() { ++living; }
  ~Holder() override { --living; }
  // Counts holders in templates as well as those in copies.
  static inline int living = 0;
  static inline std::vector<std::string> hooks;
  // Records which references are set at the moment the hook runs, which shows whether they were
  // filled in before it.
  void Created() override { hooks.push_back(Name() + (icon ? " with icon" : "") + (top ? " with top" : "")); }

  Ref<Node> top;
  Ref<Sprite> icon;
  std::vector<Ref<Renderer>> renderers;
  int number = 0;
};

// A plain object that needs no node. Through next, notes can form chains and circles.
class Note : public Object {
 public:
  Note() { ++living; }
  ~Note() override { --living; }
  static inline int living = 0;

  std::string text;
  Ref<Note> next;
};

class BundleTest : public HostTest {
 protected:
  BundleTest() {
    // The static runs the lambda once, however many tests build this fixture. The hook list is
    // cleared for each test but the living counters are not, so tests that check them rely on
    // earlier tests having left no objects behind.
    static const bool described = [] {
      Describe<Holder>("Test.Holder")
          .Base<Component>()
          .Field("Top", &Holder::top)
          .Field("Icon", &Holder::icon)
          .Field("Renderers", &Holder::renderers)
          .Field("Number", &Holder::number);
      Describe<Note>("Test.Note").Field("Text", &Note::text).Field("Next", &Note::next);
      return true;
    }();
    EXPECT_TRUE(described);
    Holder::hooks.clear();
  }

  // Writes what was added so far to a file and starts the writer afresh, so one test can make
  // several bundles in turn.
  std::string Write(const std::string& name) {
    WriteFile(folder / name, writer.Take());
    writer = {};
    return folder / name;
  }
  Ref<Bundle> Opened() {
    const Ref<Bundle> bundle = Bundle::FromBytes(writer.Take());
    writer = {};
    return bundle;
  }
  void AddPicture(std::string name) { writer.Add(AssetKind::Picture, std::move(name), *FromBase64(pixel)); }

  ContainerWriter writer;
};

TEST_F(BundleTest, OpensInTheBackground) {
  // The first three bytes are the UTF-8 byte order mark, which must not show up in the text.
  writer.Add(AssetKind::Text, "a.txt", "\xEF\xBB\xBFhi");
  const std::string path = Write("a.bundle"), md5 = Md5(*ReadFile(path));

  const BundleOpening opening = Bundle::Open(path, md5);
  // Open returns before the work is finished; it takes frames to complete it.
  EXPECT_FALSE(opening.Done());
  ASSERT_TRUE(StepUntil([&] { return opening.Done(); }));
  EXPECT_EQ(opening.Progress(), 1);
  const Ref<Bundle> bundle = opening.Result();
  ASSERT_TRUE(bundle);

  const AssetRequest request = bundle->Load("a.txt"), missing = bundle->Load("b.txt");
  EXPECT_FALSE(request.Done());
  // One frame ends both requests. The one for a name that isn't there also becomes done, just
  // without a result.
  Step();
  ASSERT_TRUE(request.Done() && missing.Done());
  EXPECT_FALSE(missing.Result());
  EXPECT_EQ(request.Result()->Name(), "a");
  EXPECT_EQ(request.Result().As<TextAsset>()->Text(), "hi");
  EXPECT_EQ(bundle->LoadNow("a.txt"), request.Result());

  // A path can be open only once at a time. Close(false) frees the path and leaves the loaded
  // assets alive.
  EXPECT_FALSE(Bundle::OpenNow(path));
  EXPECT_THAT(TakeLog(LogKind::Error), ElementsAre(HasSubstr("open already")));
  bundle->Close(false);
  EXPECT_TRUE(request.Result());
  EXPECT_TRUE(Bundle::OpenNow(path));
}

TEST_F(BundleTest, RefusesWhatIsMissingOrDamaged) {
  const std::string path = Write("empty.bundle");
  // Md5({}) is the digest of no bytes and doesn't match the file, which counts as damage. A file
  // that isn't there fails too, but not as damaged.
  const BundleOpening wrong = Bundle::Open(path, Md5({})), missing = Bundle::Open(folder / "none.bundle");
  ASSERT_TRUE(StepUntil([&] { return wrong.Done() && missing.Done(); }));
  EXPECT_TRUE(wrong.Damaged());
  EXPECT_FALSE(missing.Damaged());
  EXPECT_EQ(wrong.Progress() + missing.Progress(), 0);
  EXPECT_FALSE(Bundle::FromBytes({1, 2, 3}));
  EXPECT_EQ(TakeLog(LogKind::Error).size(), 3u);

  // Digests are compared without regard to case.
  std::string md5 = Md5(*ReadFile(path));
  std::transform(md5.begin(), md5.end(), md5.begin(), ::toupper);
  EXPECT_TRUE(Bundle::OpenNow(path, md5));
}

TEST_F(BundleTest, RequestsOfAClosedBundleEnd) {
  writer.Add(AssetKind::Text, "a.txt", "hi");
  const Ref<Bundle> bundle = Opened();
  const Ref<Object> text = bundle->LoadNow("a.txt");
  const AssetRequest request = bundle->Load("a.txt");
  // Close(true) takes the loaded assets along, so the reference to the text is empty at once. The
  // pending request still ends in the next frame, so whoever waits for it isn't left waiting.
  bundle->Close(true);
  EXPECT_FALSE(text);
  Step();
  EXPECT_TRUE(request.Done());
  EXPECT_FALSE(request.Result());
}

TEST_F(BundleTest, PicturesAreSpritesToo) {
  AddPicture("icon");
  AddPicture("part.png");
  writer.Add(AssetKind::Sprite, "part",
             R"({"Image": {"$asset": "part.png"}, "Area": [0, 0, 1, 0.5], "Pivot": [0, 1]})");
  const Ref<Bundle> bundle = Opened();
  // No sprite called icon was added. The picture of that name is wrapped in a sprite that covers
  // all of it.
  const Ref<Sprite> icon = bundle->LoadNow("icon", AssetKind::Sprite).As<Sprite>();
  ASSERT_TRUE(icon);
  EXPECT_EQ(icon->Area(), (Rect{0, 0, 1, 1}));
  EXPECT_EQ(icon->Image(), bundle->LoadNow("icon"));
  EXPECT_EQ(icon->Name(), "icon");
  const Ref<Sprite> part = bundle->LoadNow("part", AssetKind::Sprite).As<Sprite>();
  EXPECT_EQ(part->Image(), bundle->LoadNow("part.png"));
  EXPECT_EQ(part->Pivot(), Vec2(0, 1));

  const Ref<Object> old = icon->Image();
  // Unloading removes the object but not the entry, so the picture can be loaded again by name.
  Unload(old);
  EXPECT_TRUE(bundle->LoadNow("icon"));
  EXPECT_EQ(bundle->All(AssetKind::Picture).size(), 2u);
}

TEST_F(BundleTest, PicturesOutliveTheirFile) {
  AddPicture("icon");
  const std::string path = Write("a.bundle");
  const Ref<Bundle> bundle = Bundle::OpenNow(path);
  const Ref<Picture> icon = bundle->LoadNow("icon").As<Picture>(), same = Picture::Create(1, 1);
  // The file is emptied and the bundle closed before the pixels are first asked for, so from here
  // on they can't come from the file.
  WriteFile(path, {});
  bundle->Close(false);
  ASSERT_TRUE(same->Load(*FromBase64(pixel)));
  EXPECT_EQ(icon->Pixels(), same->Pixels());
  EXPECT_THAT(TakeLog(LogKind::Error), IsEmpty());
}

TEST_F(BundleTest, TemplatesAreCompleteBeforeTheyLive) {
  writer.Add(AssetKind::Material, "glow.mat",
             R"({"Shader": "Particles/Additive", "Values": {"_MainTex": {"$asset": "icon"}, "_Power": 2}})");
  AddPicture("icon");
  // Stays open beside the second bundle, whose template finds icon and glow.mat in here by name.
  const Ref<Bundle> common = Opened();
  writer.Add(AssetKind::Template, "UI-Bag.prefab", R"({"layer": 15, "position": [1, 2, 3], "components": [
      {"$type": "Test.Holder", "Top": {"$node": "Top"}, "Icon": {"$asset": "icon"},
       "Renderers": [{"$node": "Top"}, {"$node": "Nowhere"}, null], "Unknown": 1},
      {"$type": "Test.NoSuch"}],
    "children": [{"name": "Top", "active": false, "components": [
      {"$type": "MeshRenderer", "enabled": false, "Materials": [{"$asset": "glow.mat"}]}]}]})");
  const Ref<Node> root = Opened()->LoadNow("UI-Bag.prefab").As<Node>();
  ASSERT_TRUE(root);
  // The unknown component type, the node path that leads nowhere and the unknown member cost one
  // warning each; the rest of the template is still built.
  EXPECT_THAT(TakeLog(LogKind::Warning),
              ElementsAre(HasSubstr("component Test.NoSuch"), HasSubstr("node \"Nowhere\""),
                          "UI-Bag.prefab of a bundle from memory: Holder has no member Unknown"));
  EXPECT_EQ(root->Name(), "UI-Bag");
  // Even a whole frame doesn't wake the components of a template. Copying it does.
  Step();
  EXPECT_THAT(Holder::hooks, IsEmpty());

  const Ref<Node> copy = root->Copy();
  EXPECT_THAT(Holder::hooks, ElementsAre("UI-Bag copy with icon with top"));
  EXPECT_EQ(copy->Layer(), 15);
  const Ref<Holder> holder = copy->Get<Holder>();
  const Ref<Node> top = copy->Child(0);
  // References inside the template are carried over to the copy's own nodes.
  EXPECT_EQ(holder->top, top);
  // The path that leads nowhere and the null keep their places, so the list is as long as it was
  // written.
  ASSERT_EQ(holder->renderers.size(), 3u);
  // The JSON names a node, but the field holds renderers, so the renderer on that node is taken.
  EXPECT_EQ(holder->renderers[0], top->Get<Renderer>());
  EXPECT_FALSE(holder->renderers[0]->Enabled() || top->Active());

  const Ref<Material> material = holder->renderers[0]->Shared().at(0);
  EXPECT_EQ(material, common->LoadNow("glow.mat"));
  EXPECT_EQ(material->Float("_Power"), 2);
  EXPECT_EQ(material->MainTexture(), common->LoadNow("icon"));
}

TEST_F(BundleTest, DamagedAssetsGiveNoneAndAnError) {
  std::string deep, endless(100000, '[');
  for (int i = 0; i < 66; ++i) deep += R"({"children": [)";
  // Closes every bracket again, so that the depth is the one thing wrong with this tree.
  for (int i = 0; i < 66; ++i) deep += "]}";
  const std::string_view trees[] = {
      "", "{", "7", deep, endless, R"({"children": 3})", R"({"position": [1]})", R"({"components": [3]})"};
  int number = 0;
  for (const std::string_view tree : trees) writer.Add(AssetKind::Template, std::to_string(number++), tree);
  writer.Add(AssetKind::Picture, "bad.png", "no picture");
  writer.Add(AssetKind::Data, "component", R"({"$type": "Light"})");
  writer.Add(AssetKind::Data, "unknown", R"({"$type": "Test.NoSuch"})");
  writer.Add(AssetKind::Material, "bad.mat", R"({"Queue": "late"})");
  const Ref<Bundle> bundle = Opened();
  EXPECT_THAT(bundle->All(AssetKind::Any), IsEmpty());
  // Eight trees and the four entries after them make 12 assets, with one error for each.
  EXPECT_EQ(TakeLog(LogKind::Error).size(), std::size(trees) + 4);
  EXPECT_THROW(Build(deep), BadValue);
  EXPECT_FALSE(FindNode(""));
}

TEST_F(BundleTest, AssetsThatNeedEachOtherEnd) {
  writer.Add(AssetKind::Data, "a", R"({"$type": "Test.Note", "Text": "first", "Next": {"$asset": "b"}})");
  writer.Add(AssetKind::Data, "b", R"({"$type": "Test.Note", "Next": {"$asset": "a"}})");
  // Loading a needs b, and b needs a, which isn't finished yet. That last reference stays empty
  // with one warning, so the chain is a, b, nothing.
  const Ref<Note> first = Opened()->LoadNow("a").As<Note>();
  EXPECT_EQ(first->text, "first");
  EXPECT_FALSE(first->next->next);
  EXPECT_EQ(TakeLog(LogKind::Warning).size(), 1u);
}

TEST_F(BundleTest, HoldsLevels) {
  // The second node has a number where its position should be. It is left out and logged as an
  // exception, while ground and tree are still built, which makes two roots.
  writer.Add(AssetKind::Level, "Meadow.level", R"({"nodes": [
      {"name": "ground", "components": [{"$type": "Test.Holder", "Top": {"$node": ""}}]}, {"position": 3},
      {"name": "tree", "active": false}]})");
  const Ref<Bundle> bundle = Opened();
  EXPECT_FALSE(Scenes().Load("Desert", LoadMode::Single));
  const LevelLoad load = Scenes().Load("Meadow", LoadMode::Single);
  ASSERT_TRUE(load);
  // Closing the bundle straight after the start doesn't stop the load.
  bundle->Close(false);
  ASSERT_TRUE(StepUntil([&] { return load.Done(); }));
  EXPECT_EQ(Scenes().Active()->Name(), "Meadow");
  EXPECT_EQ(Scenes().Active()->Roots().size(), 2u);
  EXPECT_TRUE(FindNode("ground"));
  // The node is among the roots, but it is inactive and FindNode passes it over.
  EXPECT_FALSE(FindNode("tree"));
  EXPECT_THAT(Holder::hooks, ElementsAre("ground with top"));
  EXPECT_EQ(TakeLog(LogKind::Exception).size(), 1u);
}

TEST_F(BundleTest, DropsWhatNobodyRefersTo) {
  writer.Add(AssetKind::Data, "a", R"({"$type": "Test.Note", "Next": {"$asset": "b"}})");
  writer.Add(AssetKind::Data, "b", R"({"$type": "Test.Note"})");
  writer.Add(AssetKind::Template, "lamp", R"({"components": [{"$type": "Test.Holder"}]})");
  const Ref<Bundle> bundle = Opened();
  EXPECT_EQ(bundle->All(AssetKind::Any).size(), 3u);
  // While the bundle is open it keeps what it has loaded, so both notes survive this.
  DropUnused();
  EXPECT_EQ(Note::living, 2);

  Ref<Node> copy = bundle->LoadNow("lamp").As<Node>()->Copy();
  bundle->Close(false);
  Step();
  EXPECT_EQ(Note::living, 2);
  // One holder belongs to the template and one to the copy.
  EXPECT_EQ(Holder::living, 2);
  // With the bundle closed, nothing refers to a, and b is held by a alone, so both go, and the
  // template with them. The copy keeps its holder.
  DropUnused();
  Step();
  EXPECT_EQ(Note::living, 0);
  EXPECT_EQ(Holder::living, 1);
}

TEST_F(BundleTest, ShipsWithTheProgram) {
  const Ref<Sprite> empty = BuiltIn("EmptySprite").As<Sprite>();
  ASSERT_TRUE(empty);
  EXPECT_EQ(BuiltIn("EmptySprite"), empty);
  EXPECT_TRUE(BuiltIn("FakeShadow/FakeShadow").As<Node>());
  EXPECT_FALSE(BuiltIn("No/Such"));
}

}  // namespace
}  // namespace velmora::host
