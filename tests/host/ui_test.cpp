/*
 * Lays out, hits and draws interface elements on a canvas that covers a screen of 1000 by 600
 * pixels. Most tests build their nodes from JSON below the fixture's root, change a property or
 * play input, and let Step carry out the waiting work. Rectangles follow their parents at once,
 * whereas layout groups and meshes are queued and renewed in the frame. Expected numbers follow
 * from the screen's centre at (500, 300), where an element without anchors of its own comes to
 * lie.
 */
#include <gmock/gmock.h>

#include "base/text/utf16.h"
#include "host/assets/build.h"
#include "host/device/device.h"
#include "host/draw/camera.h"
#include "host/draw/sprite.h"
#include "host/input/input.h"
#include "host/ui/canvas.h"
#include "host/ui/controls.h"
#include "host/ui/text.h"
#include "support/host_test.h"

namespace velmora::host {
namespace {

using testing::ElementsAre;

/// A canvas without a camera: its units are the screen's pixels.
class UITest : public HostTest {
 protected:
  UITest() {
    Screen().Resolution(1000, 600, true);
    root = Build(R"({"name": "UI", "components": [{"$type": "Canvas"}, {"$type": "Raycaster"}]})");
  }
  // A tree without a given parent hangs below the canvas.
  Ref<Node> Put(std::string_view tree, Ref<Node> parent = {}) { return Build(tree, parent ? parent : root); }
  static UIRect& RectOf(const Ref<Node>& node) { return UIRect::Of(*node); }

  Ref<Node> root;
};

TEST_F(UITest, RectanglesHangOnTheirParents) {
  const Ref<Node> panel = Put(R"({"name": "Panel", "components": [{"$type": "UIRect", "SizeDelta": [400, 200],
      "At": [100, 50]}], "children": [{"name": "Bar", "components": [{"$type": "UIRect", "AnchorMin": [0, 1],
      "AnchorMax": [1, 1], "Pivot": [0.5, 1], "SizeDelta": [-20, 30], "At": [0, -5]}]}]})");
  const Ref<Node> bar = panel->Child(0);
  // The canvas's centre (500, 300) plus At.
  EXPECT_EQ(panel->Position(), Vec3(600, 350, 0));
  // The anchors span the parent's width, so SizeDelta adds to it: 400 - 20 = 380. Vertically they
  // coincide, and 30 is the height itself.
  EXPECT_EQ(RectOf(bar).Size(), Vec2(380, 30));
  // The parent's top edge is 100 above its centre, and At takes off 5.
  EXPECT_EQ(bar->LocalPosition(), Vec3(0, 95, 0));

  RectOf(panel).SizeDelta({600, 300});
  EXPECT_EQ(RectOf(bar).Size(), Vec2(580, 30)) << "at once, without a layout";
  EXPECT_EQ(bar->Position(), Vec3(600, 350 + 145, 0));
  bar->Position({600, 400, 0});
  // 400 lies 50 above the panel's centre at 350, and the top edge is now at 150, which leaves
  // -100.
  EXPECT_EQ(RectOf(bar).At(), Vec2(0, -100));

  // Offsets run from the anchors to the corners. In x the pivot halves the SizeDelta of -20,
  // giving 10; in y the whole height of 30 lies below the pivot at -100.
  EXPECT_EQ(RectOf(bar).OffsetMin(), Vec2(10, -130));
  RectOf(bar).OffsetMin({0, -40});
  EXPECT_EQ(RectOf(bar).OffsetMax(), Vec2(-10, -100)) << "the other corner stays";
  // The corners are now (0, -40) and (-10, -100), so the differences are -10 and -60: 600 - 10
  // gives the width, and a negative height is kept rather than clipped.
  EXPECT_EQ(RectOf(bar).Size(), Vec2(590, -60));

  const Box bounds = RectOf(panel).BoundsIn(*root);
  // The box holds centre and size, measured from the root's pivot.
  EXPECT_EQ(bounds, (Box{{100, 50, 0}, {600, 300, 0}}));
  const Ref<Node> copy = panel->Copy(root);
  EXPECT_EQ(copy->Position(), panel->Position());
}

TEST_F(UITest, ACanvasFillsTheViewOfItsCamera) {
  const Ref<Node> eye = Node::Create("Eye");
  const Ref<Camera> camera = eye->Add<Camera>();
  eye->Position({3, 4, 5});
  eye->Angles({10, 30, 0});
  root->Add<CanvasScaler>();
  root->Get<Canvas>()->Camera(camera);
  const Ref<Node> corner = Put(R"({"components": [{"$type": "UIRect", "AnchorMin": [1, 1], "AnchorMax": [1, 1]}]})");
  // Once with and once without the flat view, as both must fill the same screen.
  for (const bool flat : {false, true}) {
    camera->Flat(flat);
    Step();
    EXPECT_EQ(RectOf(root).Size(), Vec2(1280, 768));
    // The top right corner of the canvas must fall on the top right corner of the screen, however
    // the camera is placed and turned.
    EXPECT_LT(glm::distance(Vec2(camera->ToScreen(corner->Position())), Vec2(1000, 600)), 0.01f);
    const auto point = RectOf(corner).ToLocal({950, 600}, camera);
    ASSERT_TRUE(point);
    // A pixel is 1280 / 1000 = 1.28 units, so 50 pixels to the left of the corner are 64 units.
    EXPECT_LT(glm::distance(*point, Vec2(-64, 0)), 0.02f);
  }
}

TEST_F(UITest, GroupsArrangeTheirItems) {
  const auto items = [](int count) {
    std::string list;
    for (int i = 0; i < count; ++i) {
      list += std::string(i > 0 ? "," : "") + R"({"components": [{"$type": "UIRect", "SizeDelta": [100, 50]}]})";
    }
    return list;
  };
  // The type text also carries the closing quote of the class name and further fields, since it is
  // pasted in the middle of the JSON.
  const auto group = [&](const std::string& type, int count) {
    const Ref<Node> node =
        Put(R"({"components": [{"$type": "UIRect", "SizeDelta": [400, 300]}, {"$type": ")" + type +
            R"(, "Padding": {"left": 10, "top": 20, "bottom": 5}}], "children": [)" + items(count) + "]}");
    Step();
    return node;
  };
  const auto places = [](const Ref<Node>& node) {
    std::vector<std::pair<float, float>> at;
    for (const Ref<Node>& child : node->Children()) {
      // The top left corner, measured from the anchors: the lower left one raised by the height.
      // Inactive children are left out below.
      const Vec2 place = RectOf(child).OffsetMin() + Vec2(0, RectOf(child).Size().y);
      if (child->Active()) at.emplace_back(place.x, place.y);
    }
    return at;
  };
  using P = std::pair<float, float>;
  // Each item begins one width and one gap after the last: 10, then 10 + 100 + 5 = 115, then 220.
  // The top padding of 20 gives the -20.
  EXPECT_THAT(places(group(R"(RowGroup", "spacing": 5)", 3)), ElementsAre(P(10, -20), P(115, -20), P(220, -20)));
  const Ref<Node> column = group(R"(ColumnGroup", "spacing": 5)", 3);
  EXPECT_THAT(places(column), ElementsAre(P(10, -20), P(10, -75), P(10, -130)));
  // Axis 1 is the vertical one. The sum is top padding, three items, two gaps and bottom padding.
  EXPECT_EQ(PreferredSize(RectOf(column), 1), 20 + 50 * 3 + 5 * 2 + 5);
  // Two cells end at 10 + 150 + 5 + 150 = 315; a third would end at 470, past the width of 400,
  // and so begins a new row at -20 - 60 - 5.
  EXPECT_THAT(places(group(R"(GridGroup", "cell": [150, 60], "spacing": [5, 5])", 3)),
              ElementsAre(P(10, -20), P(165, -20), P(10, -85)));
  // The paddings leave 275 of the height. Two cells with their gap take 170, three would take 280,
  // so the third begins a second column.
  EXPECT_THAT(places(group(R"(GridGroup", "byColumns": true, "cell": [150, 60], "spacing": [5, 50])", 3)),
              ElementsAre(P(10, -20), P(10, -130), P(165, -20)));
  // The numbers are beyond what a float can hold, and cell and gap would cancel each other.
  // Counting the cells that fit must still come to an end, so only the number of places is
  // checked.
  EXPECT_THAT(places(group(R"(GridGroup", "cell": [1e300, 60], "spacing": [-1e300, 5])", 3)), testing::SizeIs(3));

  // Whatever changes the row moves the items behind it.
  column->Child(0)->Active(false);
  Step();
  EXPECT_THAT(places(column), ElementsAre(P(10, -20), P(10, -75)));
  column->Child(0)->Active(true);
  column->Child(2)->First();
  RectOf(column->Child(0)).SizeDelta({100, 10});
  Step();
  // The item moved to the front is 10 high, so the next begins at -20 - 10 - 5 = -35 and the last
  // at -35 - 50 - 5 = -90.
  EXPECT_THAT(places(column), ElementsAre(P(10, -20), P(10, -35), P(10, -90)));
  Step();
  EXPECT_THAT(WaitingLayouts(), testing::IsEmpty()) << "it comes to rest";
}

TEST_F(UITest, ItemsShareTheRoomByWhatTheyAskFor) {
  const Ref<Node> row = Put(R"({"components": [{"$type": "UIRect", "SizeDelta": [400, 100]},
      {"$type": "RowGroup", "sizesItems": true}, {"$type": "SizeFitter", "vertical": 2}], "children": [
      {"components": [{"$type": "LayoutElement", "Min": [50, 20], "Preferred": [100, 40]}]},
      {"components": [{"$type": "LayoutElement", "Min": [50, 20], "Preferred": [200, 60], "Flexible": [1, 1]}]},
      {"components": [{"$type": "LayoutElement", "ignored": true}]}]})");
  const auto widths = [&] { return Vec2(RectOf(row->Child(0)).Size().x, RectOf(row->Child(1)).Size().x); };
  Step();
  // Both get what they prefer, 100 and 200. The 100 left over go to the second, the only flexible
  // one, and the ignored item takes no share.
  EXPECT_EQ(widths(), Vec2(100, 300));
  // The fitter gives the row the greatest preferred height of its items.
  EXPECT_EQ(RectOf(row).Size().y, 60);
  RectOf(row).SizeDelta({200, 0});
  Step();
  // 200 lies halfway between the minimum of 100 and the preferred 300, so each item gets its
  // minimum plus half of what it wants beyond it: 50 + 25 and 50 + 75.
  EXPECT_EQ(widths(), Vec2(75, 125));
  row->Child(0)->Get<LayoutElement>()->Preferred({100, 90});
  Step();
  EXPECT_EQ(RectOf(row).Size().y, 90);
  EXPECT_EQ(RectOf(row->Child(0)).Size().y, 90);
}

/// Writes down what it hears.
class Ear : public Component, public PointerReceiver, public DragReceiver {
 public:
  void OnPointerEnter(PointerEvent&) override { Note("enter"); }
  void OnPointerExit(PointerEvent&) override { Note("exit"); }
  void OnPointerDown(PointerEvent&) override { Note("down"); }
  void OnPointerUp(PointerEvent&) override { Note("up"); }
  void OnPointerClick(PointerEvent&) override { Note("click"); }
  void OnBeginDrag(PointerEvent&) override { Note("begin"); }
  void OnDrag(PointerEvent& event) override { Note("drag " + std::to_string(static_cast<int>(event.delta.x))); }
  void OnEndDrag(PointerEvent&) override { Note("end"); }
  static std::string Take() { return std::exchange(heard_, {}); }

 private:
  void Note(const std::string& what) { heard_ += Name() + " " + what + ", "; }
  // Shared by all ears, so that the order of events across different nodes can be seen.
  static inline std::string heard_;
};

TEST_F(UITest, PointersReachWhatLiesOnTop) {
  const char* tree = R"({"name": "Panel", "components": [{"$type": "UIRect", "SizeDelta": [400, 400]},
      {"$type": "Image"}], "children": [{"name": "Button", "components": [{"$type": "Image"}]},
      {"name": "Deaf", "components": [{"$type": "Image", "Catches": false}]}]})";
  const Ref<Node> panel = Put(tree);
  panel->Add<Ear>();
  panel->Child(0)->Add<Ear>();
  Tap({500, 300});
  // The element named Deaf comes after the button but lets pointers through. Entering and leaving
  // are also told to the parent, while pressing and clicking stop at the first node that takes
  // them.
  EXPECT_EQ(Ear::Take(), "Button enter, Panel enter, Button down, Button up, Button click, Button exit, Panel exit, ");
  // The panel reaches from 300 to 700, so this point hits it beside the button.
  Tap({320, 300});
  EXPECT_EQ(Ear::Take(), "Panel enter, Panel down, Panel up, Panel click, Panel exit, ");
  Tap({20, 300});
  EXPECT_EQ(Ear::Take(), "");

  Drag({500, 300}, {600, 300}, 2);
  // The 100 pixels are split into two moves of 50. The pressed button keeps getting the drag after
  // the pointer has left it, and there is no click at the end.
  EXPECT_EQ(Ear::Take(),
            "Button enter, Panel enter, Button down, Button exit, Button begin, Button drag 50, Button drag 50, "
            "Button up, Button end, Panel exit, ");
  Drag({500, 300}, {508, 300}, 1);
  EXPECT_THAT(Ear::Take(), testing::HasSubstr("Button up, Button click,")) << "not yet a drag";

  // A canvas with a higher order, then one that takes no pointers.
  const Ref<Node> top = Build(R"({"name": "Top", "components": [{"$type": "Canvas", "Order": 1},
      {"$type": "Raycaster"}, {"$type": "Image"}]})");
  EXPECT_EQ(NodeUnder({500, 300}), top);
  top->Get<Raycaster>()->Enabled(false);
  // Switching off the raycaster opens the way to the canvas below, although the upper image is
  // still there.
  EXPECT_EQ(NodeUnder({500, 300}), panel->Child(0));
}

TEST_F(UITest, AControlMayGoWhileItIsPressed) {
  const Ref<Node> button = Put(R"({"name": "Button", "components": [{"$type": "Image"}, {"$type": "Button"}]})");
  int clicks = 0;
  const Ref<Button> control = button->Get<Button>();
  control->Clicked += [&] { ++clicks; };
  Tap({500, 300});
  // A tap on a control that isn't interactable must not count.
  control->Interactable(false);
  Tap({500, 300});
  control->Interactable(true);
  Input().Press({500, 300});
  Step();
  // The button vanishes between press and release, and the release must not reach it. Only the
  // first tap remains in the count.
  Destroy(button);
  Input().Release();
  Step(2);
  EXPECT_EQ(clicks, 1);
}

TEST_F(UITest, ScrollViewsMoveTheirContentInItsRange) {
  const Ref<Node> node = Put(R"({"name": "View", "components": [{"$type": "UIRect", "SizeDelta": [200, 100]},
      {"$type": "Image"}, {"$type": "ScrollView", "content": {"$node": "Content"}, "horizontal": false}],
      "children": [{"name": "Content", "components": [{"$type": "UIRect", "AnchorMin": [0, 1], "AnchorMax": [1, 1],
      "Pivot": [0.5, 1], "SizeDelta": [0, 500]}]}]})");
  const Ref<ScrollView> view = node->Get<ScrollView>();
  UIRect& content = *view->content;
  std::vector<float> seen;
  // Place runs from 1 at the top to 0 at the bottom, over the 400 by which the content is higher
  // than the view.
  view->Changed += [&](Vec2 place) { seen.push_back(place.y); };
  Step();
  EXPECT_EQ(view->Place(), Vec2(0, 1));
  Drag({500, 280}, {500, 340}, 3);
  // Of the three moves of 20 the first only starts the drag, and the other two move the content.
  EXPECT_EQ(content.At(), Vec2(0, 40)) << "from where the drag began";
  // 20 and 40 of 400 are scrolled, so 0.95 and 0.9 remain.
  EXPECT_THAT(seen, ElementsAre(0.95f, 0.9f));
  view->Place({0, 0});
  // Place 0 is the bottom end: 500 of content less 100 of view.
  EXPECT_EQ(content.At(), Vec2(0, 400));
  Drag({500, 280}, {500, 330}, 2);
  EXPECT_EQ(content.At(), Vec2(0, 400)) << "it may be pulled too far, but comes back";

  // It follows the first finger, whatever a second one does.
  for (const int id : {0, 1}) Input().Press({500, 320}, id);
  Step();
  for (const int id : {0, 1}) Input().Move({500, 300}, id);
  Step();
  Input().Move({500, 340}, 1);
  Step();
  Input().Release(1);
  Step();
  Input().Move({500, 280});
  Step();
  // The first finger's move from 320 to 300 began the drag, so only its way from 300 to 280
  // counts: 400 - 20. The second finger's moves and release change nothing.
  EXPECT_EQ(content.At(), Vec2(0, 380));
  Input().Release();
  Step();

  // Set from outside to a place beyond the top; the next frame brings it back.
  content.At({0, -70});
  Step();
  EXPECT_EQ(content.At(), Vec2(0, 0));
  // Content lower than the view leaves nothing to scroll, so it rests at the top.
  content.SizeDelta({0, 60});
  Step();
  EXPECT_EQ(view->Place(), Vec2(0, 1)) << "it fits";
  EXPECT_EQ(content.At(), Vec2(0, 0));
}

TEST_F(UITest, ControlsKeepTheirRules) {
  // In the JSON a $node gives a path from the top of the tree being built, and an empty path means
  // that top itself, here the node with the ToggleGroup.
  const Ref<Node> panel = Put(R"({"components": [{"$type": "ToggleGroup"}], "children": [
      {"name": "A", "components": [{"$type": "Toggle", "On": true, "Group": {"$node": ""}, "check": {"$node": "A/Mark"}}],
       "children": [{"name": "Mark", "components": [{"$type": "Image"}]}]},
      {"name": "B", "components": [{"$type": "Toggle", "Group": {"$node": ""}}]},
      {"name": "Slider", "components": [{"$type": "Slider", "Max": 10, "Value": 4, "fill": {"$node": "Slider/Fill"}}],
       "children": [{"name": "Fill", "components": [{"$type": "UIRect", "AnchorMin": [0, 0]}]}]},
      {"name": "Input", "components": [{"$type": "InputField"}]}]})");
  const Ref<Toggle> a = panel->Child(0)->Get<Toggle>(), b = panel->Child(1)->Get<Toggle>();
  std::string heard;
  a->Changed += [&](bool on) { heard += on ? "A on " : "A off "; };
  b->Changed += [&](bool on) { heard += on ? "B on " : "B off "; };
  PointerEvent click;
  // A is the one that is on, and the group doesn't let it be clicked off, so nothing is heard. The
  // click on B then switches A off before B reports.
  a->OnPointerClick(click);
  b->OnPointerClick(click);
  EXPECT_EQ(heard, "A off B on ");
  EXPECT_EQ(a->check->Element().alpha, 0);

  const Ref<Slider> slider = panel->Child(2)->Get<Slider>();
  std::vector<float> values;
  slider->Changed += [&](float v) { values.push_back(v); };
  // 20 is cut to the maximum of 10. Setting 10 again changes nothing and isn't reported, while
  // lowering the maximum to 5 takes the value along and is.
  slider->Value(20);
  slider->Value(10);
  slider->Max(5);
  EXPECT_THAT(values, ElementsAre(10, 5));
  slider->Value(1);
  // A value of 1 out of 5 fills a fifth of the width.
  EXPECT_EQ(slider->fill->AnchorMax().x, 0.2f);

  const Ref<InputField> input = panel->Child(3)->Get<InputField>();
  // Handlers are called in the order in which they were added: the first replaces the text, and
  // the second must already see the replacement.
  input->Ended += [&](const std::string&) { input->Content("ab"); };
  input->Ended += [&](const std::string&) { heard = input->Content(); };
  input->Type("abc");
  // The line break ends the input; the text before it in the earlier call did not.
  input->Type("d\nefg");
  EXPECT_EQ(heard, "ab");
}

TEST_F(UITest, TextsHaveFourCornersForEveryUnit) {
  // No font data is given, so the expected widths are simple: half the size for narrow letters,
  // the full size for wide ones.
  const Ref<Font> font = Held(std::make_shared<Font>());
  TextSettings settings;
  settings.font = font;
  settings.size = 20;
  settings.extents = {100, 100};
  settings.pivot = {0, 1};
  TextGenerator generator;
  const auto generate = [&](std::string_view text) {
    generator.Generate(ToUtf16(text), settings);
    return generator.Vertices();
  };
  // Ten narrow letters, or five wide ones, fill a line.
  for (const auto& [text, lines, width] : {std::tuple("abcdefghij", 1, 100.f),
                                           {"abcdefghijk", 2, 100.f},
                                           {"abcdef ghijk", 2, 60.f},
                                           {"中文中文中文", 2, 100.f},
                                           {"a\nb", 2, 10.f},
                                           {"<size=40>a</size><color=#ff0000>b</color>", 1, 30.f},
                                           {"a < b", 1, 50.f},
                                           {"<quad<b>a", 1, 60.f},
                                           {"<quadrat>", 1, 90.f},
                                           {"<quad size=30 width=2/>", 1, 60.f}}) {
    // Tags and spaces count too, so that the vertices of a character are found at four times its
    // position in the text.
    EXPECT_EQ(generate(text).size(), 4 * Utf16Length(text)) << text;
    EXPECT_EQ(generator.Lines(), lines) << text;
    // The width is that of the widest line. "abcdef ghijk" breaks at its space and leaves 60 and
    // 50. In the tagged text one letter is 20 wide and the other 10. What isn't a complete known
    // tag is drawn as letters, so "<quadrat>" takes 9 times 10, and a quad takes size times width,
    // 30 * 2.
    EXPECT_FLOAT_EQ(generator.Size().x, width) << text;
  }
  const std::vector<UIVertex> red = generate("x<color=red>ab");
  EXPECT_EQ(red[4].position, red[6].position) << "a tag has no shape";
  // The letter x and the 11 characters of the tag come first, so "a" is the unit at index 12.
  EXPECT_EQ(red[4 * 12].colour, (Rgba8{255, 0, 0, 255}));
  EXPECT_EQ(red[4 * 12].position.x, 10);
  EXPECT_EQ(red[4 * 12 + 2].position.x, 20);
  // The line is 24 high for letters of size 20, and half the difference lies above them.
  EXPECT_FLOAT_EQ(red[0].position.y, -2) << "a letter stands in the middle of its line";

  const Ref<Node> label = Put(R"({"components": [{"$type": "Text", "text": "abc", "FontSize": 20}]})");
  const Ref<Text> text = label->Get<Text>();
  text->Font(font);
  Step();
  // Three letters with four corners each.
  EXPECT_EQ(text->Element().mesh.Count(), 12);
  EXPECT_EQ(PreferredSize(RectOf(label), 0), 30);
  EXPECT_FLOAT_EQ(PreferredSize(RectOf(label), 1), 24);
}

TEST_F(UITest, GraphicsAreBuiltAnewOnceAFrame) {
  const Ref<Node> node = Put(R"({"components": [{"$type": "Image"}, {"$type": "Shadow"}, {"$type": "Outline"}]})");
  const Ref<Image> image = node->Get<Image>();
  Step();
  // The image has two triangles and so 6 vertices. The shadow doubles them, and the outline makes
  // five of each: 60 in all.
  EXPECT_EQ(image->Element().mesh.Triangles().size(), 6u * 2 * 5);
  EXPECT_THAT(WaitingGraphics(), testing::IsEmpty());
  node->Get<Outline>()->Enabled(false);
  node->Get<Shadow>()->Enabled(false);
  image->Filled(0.5f);
  image->Colour({1, 0, 0, 1});
  // Four changes to the same image put it in the queue just once.
  EXPECT_EQ(WaitingGraphics().size(), 1u);
  Step();
  const std::vector<UIVertex> half = image->Element().mesh.Triangles();
  for (const UIVertex& vertex : half) EXPECT_GE(vertex.position.x, -0.001f) << "the right half";
  EXPECT_EQ(half[0].colour, (Rgba8{255, 0, 0, 255}));

  const Ref<Picture> picture = Picture::Create(2, 1);
  // The left one of the two pixels is transparent, the right one opaque.
  picture->Set(0, 0, {1, 1, 1, 0});
  picture->Set(1, 0, {1, 1, 1, 1});
  image->Sprite(Sprite::Create(picture));
  // Points where the picture's alpha is below this no longer count as hits. The image's middle is
  // at 500, so 540 meets the opaque pixel and 460 the transparent one.
  image->alphaHit = 0.5f;
  EXPECT_TRUE(NodeUnder({540, 300}));
  EXPECT_FALSE(NodeUnder({460, 300}));
}

}  // namespace
}  // namespace velmora::host
