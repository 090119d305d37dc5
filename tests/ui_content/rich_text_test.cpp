/*
 * Lays rich texts out on a simulated screen and checks what becomes of them: links cut out of the
 * markup, words turned into quad tags, and the letters, pictures and clicks that follow. The first
 * test needs no screen; the others share a fixture that builds one text with an image font and
 * gathers clicked links in a string. The usual course is to set a text, let a Step draw it, and
 * then read meshes or send taps. Positions count from the middle of the text, x to the right and y
 * upwards.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>

#include "app/types.h"
#include "base/text/format.h"
#include "host/assets/build.h"
#include "host/device/device.h"
#include "support/host_test.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/widgets/game_text.h"
#include "ui_content/graphics/advanced_text.h"

namespace velmora {
namespace {

using namespace std::string_literals;
using testing::ElementsAre;
using testing::IsEmpty;

/// A screen of 1000 x 600 units without a camera, so that units are pixels. In its middle a text of 100 x 60 in letters
/// of 10 x 20, ten in a line of 24, and with the pictures "/hi", 40 x 20, and "/h", 20 x 20.
class RichTextTest : public HostTest {
 protected:
  RichTextTest() {
    DescribeAll();
    host::Screen().Resolution(1000, 600, true);
    const Ref<host::Picture> atlas = host::Picture::Create(80, 40);
    const auto sprite = [&](Rect area) { return host::Sprite::Create(atlas, area); };
    font = host::Node::Create("Smileys")->Add<ImageFont>();
    // "/hi" stands here twice and the later sprite counts: the tests expect a width of 40 / 20 =
    // 2.00, where the 8 x 8 sprite would give 1.00.
    font->SymbolData(
        {{sprite({0, 0, 8, 8}), "/hi"}, {sprite({0, 0, 40, 20}), "/hi"}, {sprite({40, 20, 20, 20}), "/h"}});
    root = host::Build(R"({"components": [{"$type": "Canvas"}, {"$type": "Raycaster"}], "children": [{"name": "Chat",
        "components": [{"$type": "UIRect", "SizeDelta": [100, 60]}, {"$type": "AdvancedText", "FontSize": 20,
        "RayCastTarget": true}]}]})");
    text = root->GetBelow<AdvancedText>();
    text->Font(host::Held(std::make_shared<host::Font>()));
    text->ImageFont(font);
    // Appends instead of assigning, so that a second link or a second call for one tap shows up in
    // the string.
    text->HrefClickEvent += [this](const std::string& link, Vec2) { clicked += link; };
  }

  /// Each shape that is drawn: "x,y width x height colour", from its lower left corner.
  static std::vector<std::string> Shapes(host::Graphic& graphic) {
    std::vector<std::string> shapes;
    const std::vector<host::UIVertex> corners = graphic.Element().mesh.Triangles();
    for (size_t i = 0; i < corners.size(); i += 6) {
      // A rectangle comes as two triangles of six corners in all; the fifth is its lower left one
      // and the second its upper right one. The colour is that of the first corner alone.
      const Vec3 low = corners[i + 4].position, high = corners[i + 1].position;
      const Rgba8 c = corners[i].colour;
      shapes.push_back(Format("{0:0.##},{1:0.##} {2:0.##}x{3:0.##} {4:x2}{5:x2}{6:x2}{7:x2}", low.x, low.y,
                              high.x - low.x, high.y - low.y, int{c.r}, int{c.g}, int{c.b}, int{c.a}));
    }
    return shapes;
  }
  // Needs the child named Images to exist, as the result is dereferenced; the tests ask for it
  // after a Step.
  AdvancedTextImage& Images() { return *text->Self().Find("Images")->Get<AdvancedTextImage>(); }
  /// The links that take a click there, seen from the middle of the text.
  std::string Click(Vec2 at) {
    Tap(Vec2(500, 300) + at);
    // Taking the links also empties the string, so they cannot turn up again in the result of the
    // next click.
    return std::exchange(clicked, {});
  }

  Ref<ImageFont> font;
  Ref<host::Node> root;
  Ref<AdvancedText> text;
  std::string clicked;
};

// The indices count mesh corners, four to a UTF-16 unit of the resolved text: a link over units 1
// and 2 runs from 1 * 4 = 4 to 2 * 4 + 3 = 11. The emoji takes two units, hence 0-7, and an empty
// link ends before it starts, at -1. Names with a plain or ideographic space and tags without an
// end stay in the text; of two nested openings the inner one counts.
TEST(HrefTextTest, LinksAreTakenOutOfTheText) {
  for (const auto& [text, resolved, links] : {std::tuple("a<CL info=7>bc</CL>d", "abcd", "7:4-11 "),
                                              {"<CL info=a>😀</CL>中<CL info=b>c\nd</CL>", "😀中c\nd", "a:0-7 b:12-23 "},
                                              {"<CL info=a b>c</CL>", "<CL info=a b>c</CL>", ""},
                                              {"<CL info=>c</CL>", "<CL info=>c</CL>", ""},
                                              {"<CL info=a　>c</CL>", "<CL info=a　>c</CL>", ""},
                                              {"<CL info=<CL info=a>b</CL></CL>", "<CL info=b</CL>", "a:36-39 "},
                                              {"<CL info=a>b<CL info=c>d", "<CL info=a>b<CL info=c>d", ""},
                                              {"<CL info=a></CL>", "", "a:0--1 "}}) {
    HrefText href;
    EXPECT_EQ(href.getResolveText(text), resolved);
    std::string found;
    for (const HrefInfo& link : href.getHrefList()) {
      found += Format("{0}:{1}-{2} ", link.name, link.startIndex, link.endIndex);
    }
    EXPECT_EQ(found, links) << text;
  }
}

// A tag's width is that of the sprite over its height, and Index counts the characters before the
// picture, with a quad tag as one. At size 2.5 the first picture follows the ten characters of
// "<size=2.5>"; the second is at 10 + 1 + 7 + 10 = 28, past the first quad, "</size>" and the next
// opening. A size of 0 adds no size tags.
TEST_F(RichTextTest, WordsBecomePictures) {
  const std::string wide = "<quad width=2.00>", square = "<quad width=1.00>";
  for (const auto& [words, size, replaced, places] :
       {std::tuple("/hi", 0.f, wide, "0 "),
        {"/hi", 20.f, "<size=20>" + wide + "</size>", "9 "},
        {"ab/hicd/hi", 0.f, "ab" + wide + "cd" + wide, "2 5 "},
        {"/hi/hi", 2.5f, "<size=2.5>" + wide + "</size><size=2.5>" + wide + "</size>", "10 28 "},
        {"中/ho/", 0.f, "中" + square + "o/", "1 "},
        {"none", 20.f, "none", ""}}) {
    const ReplacementInfo info = font->ReplaceText(words, size);
    EXPECT_EQ(info.ReplacedText, replaced);
    // 17 is the length of "<quad width=2.00>"; without a replacement it is 0.
    EXPECT_EQ(info.ReplacedSpriteLength, info.Symbols.empty() ? 0 : 17);
    std::string found;
    for (const SymbolSpriteInfo& symbol : info.Symbols) found += Format("{0} ", symbol.Index);
    EXPECT_EQ(found, places) << words;
  }
  // The corners run clockwise from the upper left one, as parts of the 80 x 40 atlas: from 40 / 80
  // = 0.5 to 60 / 80 = 0.75 across and from 20 / 40 = 0.5 to 1 upwards.
  EXPECT_THAT(font->ReplaceText("/h", 0).Symbols[0].UV,
              ElementsAre(Vec2(0.5f, 1), Vec2(0.75f, 1), Vec2(0.75f, 0.5f), Vec2(0.5f, 0.5f)));

  font->SymbolData({{nullptr, "lost"}});
  EXPECT_EQ(font->ReplaceText("a lost one", 0).ReplacedText, "a lost one");
  EXPECT_THAT(TakeLog(host::LogKind::Error), ElementsAre(testing::HasSubstr("sp null for:lost")));
}

TEST_F(RichTextTest, EveryLetterAndPictureHasItsPlace) {
  text->text("<color=red>A</color>:/hi<CL info=7>[/h]</CL>");
  Step();
  // From the left edge at -50, two letters take 10 each, the wide picture 40, a bracket 10, the
  // small picture 20 and the last bracket 10. That makes 100, the preferred width below. Pictures
  // stand a quarter of the font size, here 5, lower than letters.
  const std::vector<std::string> letters = {"-50,8 10x20 ff0000ff", "-40,8 10x20 ffffffff", "10,8 10x20 ffffffff",
                                            "40,8 10x20 ffffffff"};
  EXPECT_EQ(Shapes(*text), letters);
  EXPECT_THAT(Shapes(Images()), ElementsAre("-30,3 40x20 ffffffff", "20,3 20x20 ffffffff"));
  EXPECT_EQ(Images().mainTexture()->Width(), 80);
  EXPECT_EQ(host::PreferredSize(text->Area(), 0), 100);

  // What has a colour of its own keeps it; pictures only fade.
  text->Colour({0, 1, 0, 0.2f});
  Step();
  // An alpha of 0.2 is 0.2 * 255 = 51, or 33 in hexadecimal.
  EXPECT_THAT(Shapes(*text), ElementsAre("-50,8 10x20 ff0000ff", "-40,8 10x20 00ff0033", "10,8 10x20 00ff0033",
                                         "40,8 10x20 00ff0033"));
  EXPECT_THAT(Shapes(Images()), ElementsAre("-30,3 40x20 ffffff33", "20,3 20x20 ffffff33"));

  Step();
  text->text(text->text());
  EXPECT_THAT(host::WaitingGraphics(), IsEmpty()) << "an unchanged text costs nothing";

  text->FontSize(10);
  // At half the size the text is 5 + 10 = 15 wide and now ends at the right edge, so it starts at
  // 50 - 15 = 35.
  text->Align({1, 0});
  text->text("a/h");
  Step();
  EXPECT_THAT(Shapes(*text), ElementsAre("35,-29 5x10 00ff0033"));
  EXPECT_THAT(Shapes(Images()), ElementsAre("40,-31.5 10x10 ffffff33"));
  // Without an image font not even the plain letter is drawn.
  text->ImageFont(nullptr);
  Step();
  EXPECT_THAT(Shapes(*text), IsEmpty());
}

TEST_F(RichTextTest, PicturesOfAllProportionsStandTogether) {
  const Ref<host::Picture> atlas = host::Picture::Create(400, 10);
  // The first sprite is the whole atlas, 40 times as wide as high, and so 80 wide at size 2. The
  // dot behind it ends at 31, where the star begins.
  font->SymbolData({{host::Sprite::Create(atlas), "banner"}, {host::Sprite::Create(atlas, {0, 0, 10, 10}), "*"}});
  text->FontSize(2);
  text->text("banner.*.");
  Step();
  EXPECT_EQ(Shapes(*text).size(), 2u);
  EXPECT_THAT(Shapes(Images()), ElementsAre("-50,27.3 80x2 ffffffff", "31,27.3 2x2 ffffffff"));
}

TEST_F(RichTextTest, ClicksMeetTheLinkUnderThem) {
  // Ten letters fit into a line, so "cc" wraps and shares the second line with "dd". Heights of
  // 20, -5 and -25 meet the first, second and third line.
  text->text("<CL info=a>aaaa bbbb cc</CL><CL info=b>dd</CL>\n/hi<CL info=c>c</CL>");
  Step();
  EXPECT_EQ(Click({-45, 20}), "a");
  EXPECT_EQ(Click({35, 20}), "a");
  EXPECT_EQ(Click({-45, -5}), "a");
  EXPECT_EQ(Click({-25, -5}), "b") << "on the line on which the other link ends";
  EXPECT_EQ(Click({5, -5}), "");
  EXPECT_EQ(Click({-45, -25}), "");
  EXPECT_EQ(Click({-5, -25}), "c") << "behind a picture";

  text->Align({0.5f, 1});
  // Ten letters fill the first line and "bb" stands centred below it, from -10 to 10. One box
  // around the whole link would also take the clicks beside "bb", so the areas have to go line by
  // line.
  text->text("..<CL info=a>aaaaaaaa bb</CL>");
  Step();
  EXPECT_EQ(Click({-45, -5}) + Click({45, -5}) + Click({-45, 20}), "") << "beside the end of the link";
  EXPECT_EQ(Click({0, -5}), "a");

  text->RayCastTarget(false);
  EXPECT_EQ(Click({0, -5}), "");
}

TEST_F(RichTextTest, TheWidgetHandsOnToTheText) {
  const auto logic = std::make_shared<Game::UI::UILogicBase>();
  logic->Init(root);
  const auto chat = logic->Make<Game::UI::GameRichText>("Chat");
  // Takes the place of the fixture's handler; if both were called, the result below would be
  // "shopshop at 455". The pixel is one of the screen: 500 - 45 = 455.
  chat->OnClickAction([this](const std::string& link, Vec2 pixel) { clicked += Format("{0} at {1}", link, pixel.x); });
  chat->Text("<CL info=shop>shop</CL>");
  EXPECT_EQ(chat->Text(), "<CL info=shop>shop</CL>");
  Step();
  EXPECT_EQ(Click({-45, 20}), "shop at 455") << "the handler before is gone";
  chat->IgnoreVertexCache(true);
  EXPECT_TRUE(text->IgnoreVertexCache());

  // The widget outlives its text here. Its calls must still go through, and its getters give an
  // empty action and false, although true has just been set.
  host::Destroy(text);
  chat->OnClickAction({});
  chat->IgnoreVertexCache(true);
  EXPECT_FALSE(chat->OnClickAction() || chat->IgnoreVertexCache());
}

TEST_F(RichTextTest, ACopyDrawsItsOwnPictures) {
  text->text("a/hi");
  Step();
  // The Step before has made the Images child, so it is copied along. The copy must take it over
  // instead of adding a second one, and must leave the original's picture alone.
  const Ref<AdvancedText> copy = text->Self().Copy(root)->Get<AdvancedText>();
  copy->text("/h/h");
  Step();
  EXPECT_EQ(copy->Self().ChildCount(), 1u);
  EXPECT_EQ(Shapes(*copy->Self().Find("Images")->Get<AdvancedTextImage>()).size(), 2u);
  EXPECT_EQ(Shapes(Images()).size(), 1u);
}

TEST_F(RichTextTest, TextsOfPicturesOnlyShowWhenTheyIgnoreTheCache) {
  text->isPureEmoji = true;
  text->text("/h");
  Step();
  EXPECT_THAT(Shapes(Images()), IsEmpty());
  text->IgnoreVertexCache(true);
  Step();
  EXPECT_EQ(Shapes(Images()).size(), 1u);
}

// The texts are very long, deeply nested, never closed, out of range or broken in their encoding.
// No layout is prescribed beyond finite positions; that drawing and clicking come to an end is the
// other half of the test.
TEST_F(RichTextTest, HostileTextsDoNoHarm) {
  const auto many = [](int count, std::string_view part) {
    std::string all;
    for (int i = 0; i < count; ++i) all += part;
    return all;
  };
  // The last text contains a zero byte; the suffix s keeps its full length, where a plain literal
  // would be cut off.
  for (const std::string& hostile :
       {many(300'000, "<") + ">", many(10'000, "<color=red>") + "a", many(10'000, "</size></color>") + "a",
        many(10'000, "<CL info=a>") + "a", many(10'000, "<CL info=") + ">a</CL>", many(10'000, "<CL info=a>a</CL>"),
        many(5'000, "/hi"), many(1'000, "<quad size=1e9 width=1e30>"), many(1'000, "<size=1e9>中 "),
        "<size=-5>a</size><size=nan>b<quad width=-1/><quad"s, "<quad/hi><color=/hi/hi"s,
        "\xF0\x9F\x98/hi\xED\xA0\xBD<CL info=\xED\xB0\x80>\xED\xB0\x80</CL>\0/hi"s}) {
    text->text(hostile);
    Step();
    for (const Ref<host::Graphic>& graphic : {Ref<host::Graphic>(text), Ref<host::Graphic>(&Images())}) {
      const std::vector<host::UIVertex> corners = graphic->Element().mesh.Triangles();
      // The length is finite only if x, y and z are, so one check finds both infinity and NaN. It
      // also fails for coordinates too large to be squared.
      const auto isSound = [](const host::UIVertex& corner) { return std::isfinite(glm::length(corner.position)); };
      EXPECT_TRUE(std::all_of(corners.begin(), corners.end(), isSound)) << hostile.substr(0, 50);
    }
    Click({0, 0});
  }
}

}  // namespace
}  // namespace velmora
