#include <gmock/gmock.h>

#include "app/common/game_config.h"
#include "app/types.h"
#include "config/world/main_mod.h"
#include "engine/assets/resource_mgr.h"
#include "engine/cache/asset.h"
#include "engine/root/root_core.h"
#include "host/assets/build.h"
#include "host/device/files.h"
#include "host/draw/picture.h"
#include "host/draw/renderers.h"
#include "host/scene/levels.h"
#include "support/host_test.h"
#include "support/screens.h"
#include "ui/frames/flip_books.h"
#include "ui/frames/lazy_load_image.h"
#include "ui/frames/lazy_load_text.h"
#include "ui/frames/lazy_res_loader.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_tools.h"
#include "ui/widgets/game_image.h"
#include "ui_content/graphics/advanced_text.h"

namespace velmora::Game::UI {
namespace {

using testing::AnyOf;
using testing::ElementsAre;

class LazyTest : public HostTest {
 protected:
  LazyTest() {
    DescribeAll();
    for (const auto& [name, width] : {std::pair("a.png", 1), {"b.png", 2}, {"c.png", 3}}) {
      Screens::Package(name, host::AssetKind::Picture, host::Picture::Create(width, 1)->Png());
    }
    Screens::Package("font.ttf", host::AssetKind::Font, Bytes{'{', '}'});
    const std::span<const uint8_t> smileys = AsBytes(R"({"components": [{"$type": "ImageFont"}]})");
    Screens::Package("smileys.prefab", host::AssetKind::Template, {smileys.begin(), smileys.end()});
  }

  static int References(const char* name) {
    const Asset* asset = RootCore::ResMgr()->GetAssetDirect(name);
    return asset ? asset->Reference() : 0;
  }
  static float WidthOf(const host::Image& image) { return image.Sprite() ? image.Sprite()->Area().width : 0; }
  bool Shows(const host::Image& image, float width) {
    return StepUntil([&] { return WidthOf(image) == width; });
  }

  const Screens screens;
};

TEST_F(LazyTest, ImagesLoadTheirSpritesWhenTheyAreFirstSeen) {
  const Ref<host::Node> root = host::Build(R"({"active": false, "components": [{"$type": "Game.UI.LazyLoadImage",
      "SpriteName": "a.png"}]})");
  LazyLoadImage& image = *root->Get<LazyLoadImage>();
  std::vector<std::string> loaded;
  image.OnLoaded += [&](const std::string& name) { loaded.push_back(name); };
  EXPECT_FALSE(image.Sprite());
  root->Active(true);
  EXPECT_EQ(image.Sprite(), LazyAsset::EmptySprite());

  // Another name before the first one has come, and one that nobody has. When the first one comes last, the other is
  // asked for once more.
  image.SpriteName("b.png");
  image.LoadSprite();
  ASSERT_TRUE(Shows(image, 2));
  EXPECT_EQ(image.Sprite()->Name(), "&Created%");
  ASSERT_TRUE(StepUntil([] { return RootCore::ResMgr()->IsAssetCached("a.png"); }));
  Step(10);
  EXPECT_THAT(loaded, AnyOf(ElementsAre("b.png"), ElementsAre("b.png", "b.png")));
  loaded.clear();
  EXPECT_EQ(References("a.png"), 0);
  EXPECT_EQ(References("b.png"), 1);
  image.SpriteName("no.png");
  EXPECT_EQ(References("b.png"), 0);
  image.LoadSprite();
  EXPECT_EQ(image.Sprite(), LazyAsset::EmptySprite());
  EXPECT_THAT(loaded, ElementsAre("no.png")) << "there is nothing to wait for";
  image.SpriteName("c.png");
  image.LoadSprite();
  ASSERT_TRUE(Shows(image, 3));

  // What goes before its picture comes gives it back.
  image.SpriteName("a.png");
  image.LoadSprite();
  host::Destroy(root);
  Step(20);
  EXPECT_EQ(References("a.png"), 0);
  EXPECT_EQ(References("c.png"), 0);
}

TEST_F(LazyTest, WhatALevelTookIsAskedForAgain) {
  const Ref<host::Node> root = host::Build(R"({"components": [{"$type": "Game.UI.LazyLoadImage",
      "SpriteName": "a.png"}]})");
  LazyLoadImage& image = *root->Get<LazyLoadImage>();
  host::Keep(root);
  ASSERT_TRUE(Shows(image, 1));
  const Ref<host::Sprite> before = image.Sprite();
  host::AddLevel("next", [] {});
  host::Scenes().Load("next", host::LoadMode::Single);
  Step(3);
  EXPECT_EQ(image.Sprite(), before);
  host::Destroy(before->Image());
  host::Scenes().Load("next", host::LoadMode::Single);
  EXPECT_TRUE(StepUntil([&] { return image.Sprite() != before && WidthOf(image) == 1; }));
  EXPECT_TRUE(image.Sprite()->Image());

  // A level also takes what is still on its way.
  const Ref<host::Node> late = host::Build(R"({"components": [{"$type": "Image"}, {"$type": "RawImage"},
      {"$type": "Game.UI.LazyResLoader", "SpriteName": "b.png", "Image": {"$node": ""}, "RawImageName": "c.png",
       "RawImage": {"$node": ""}}]})");
  host::Keep(late);
  ResourceMgr::Instance().OnLeaveScene();
  host::Scenes().Load("next", host::LoadMode::Single);
  EXPECT_TRUE(Shows(*late->Get<host::Image>(), 2));
  EXPECT_TRUE(StepUntil([&] { return late->Get<host::RawImage>()->Texture()->Width() == 3; }));
}

TEST_F(LazyTest, OneLoaderServesManyComponents) {
  const Ref<host::Node> root = host::Build(R"({"components": [{"$type": "Game.UI.LazyResLoader", "SpriteName": "a.png",
      "Image": {"$node": "Icon"}, "SpriteRenderer": {"$node": "Icon"}, "RawImageName": "b.png", "RawImage":
      {"$node": "Photo"}, "FontName": "font.ttf", "Text": {"$node": "Label"}, "ButtonPressedName": "c.png", "Button":
      {"$node": "Icon"}, "ImageFontName": "smileys.prefab", "AdvancedText": {"$node": "Label"}}], "children": [{"name": "Icon", "components": [{"$type": "Image"}, {"$type": "Button"},
      {"$type": "SpriteRenderer"}]}, {"name": "Photo", "components": [{"$type": "RawImage"}]},
      {"name": "Label", "components": [{"$type": "AdvancedText"}]}]})");
  LazyResLoader& loader = *root->Get<LazyResLoader>();
  ASSERT_TRUE(Shows(*loader.Image, 1));
  ASSERT_TRUE(StepUntil([&] {
    return loader.IsResOk() && loader.Text->Font() && loader.Button->PressedSprite() &&
           loader.AdvancedText->ImageFont();
  }));
  EXPECT_EQ(loader.SpriteRenderer->Sprite(), loader.Image->Sprite());
  EXPECT_EQ(References("a.png"), 1) << "for both";
  EXPECT_EQ(loader.RawImage->Texture()->Width(), 2);
  EXPECT_EQ(loader.Button->PressedSprite()->Area().width, 3);

  loader.SpriteName("");
  EXPECT_EQ(References("a.png"), 0);
  EXPECT_FALSE(loader.Image->Sprite());
  host::Destroy(&loader);
  Step();
  for (const char* name : {"b.png", "c.png", "font.ttf", "smileys.prefab"}) EXPECT_EQ(References(name), 0) << name;
  const Ref<AdvancedText> label = root->Find("Label")->Get<AdvancedText>();
  EXPECT_FALSE(label->Font());
  EXPECT_FALSE(label->ImageFont());
}

TEST_F(LazyTest, FlipBooksGetTheirSpritesByTheirPlaces) {
  const Ref<host::Node> root = host::Build(R"({"components": [{"$type": "Game.UI.AnimatedImage", "FPS": 1},
      {"$type": "Game.UI.LazyResLoader", "AnimatedImage": {"$node": ""},
       "AnimatedImageNames": ["a.png", "b.png", "no.png", "a.png"]}]})");
  const Ref<AnimatedImage> book = root->Get<AnimatedImage>();
  EXPECT_EQ(book->Sprite(), LazyAsset::EmptySprite());
  ASSERT_TRUE(StepUntil([&] { return book->Sprites[0] && book->Sprites[1] && book->Sprites[3]; }));
  std::vector<float> widths;
  for (const Ref<host::Sprite>& sprite : book->Sprites) widths.push_back(sprite ? sprite->Area().width : 0);
  EXPECT_THAT(widths, ElementsAre(1, 2, 0, 1));
  EXPECT_EQ(References("a.png"), 2);
  host::Destroy(root->Get<LazyResLoader>());
  Step();
  EXPECT_EQ(References("a.png") + References("b.png"), 0);
  EXPECT_FALSE(book->Sprites[0]);
}

TEST_F(LazyTest, SequencesPlayWhatHasComeInTheOrderOfItsNames) {
  const auto logic = std::make_shared<UILogicBase>();
  logic->Init(host::Build(R"({"name": "UI-A", "children": [{"name": "Icon", "components": [
      {"$type": "Game.UI.SequenceImage"}]}]})"));
  auto widget = logic->Make<GameSequenceImage>("Icon");
  SequenceImage& image = *widget->gameObject->Get<SequenceImage>();
  widget->SetSequenceData({"a.png", "b.png"}, 32);
  widget->SetSequenceData({"c.png", "no.png", "b.png"}, 32);  // before the first ones have come
  ASSERT_TRUE(StepUntil([&] { return image.totalFrames > 0; }));
  Step(10);
  std::vector<float> widths;
  for (const Ref<host::Sprite>& sprite : image.Sprites) widths.push_back(sprite->Area().width);
  EXPECT_THAT(widths, ElementsAre(2, 3));
  EXPECT_EQ(References("a.png"), 0);
  EXPECT_EQ(References("b.png"), 1);
  widget->SetSequenceData({}, 32);
  EXPECT_EQ(image.totalFrames, 0);
  EXPECT_EQ(References("b.png") + References("c.png"), 0);
}

TEST_F(LazyTest, RawImagesMayComeFromFilesBesideTheBundles) {
  host::WriteFile(host::Places().persistent + "/ExtraRes/news.png", host::Picture::Create(5, 1)->Png());
  host::WriteFile(host::Places().persistent + "/secret.png", host::Picture::Create(6, 1)->Png());
  UITools::GetRawResByKey = [](const std::string& key) { return key; };
  for (const auto& [name, width] : {std::pair("../secret.png", 0), {"news.png", 5}}) {
    const Ref<host::Node> root = host::Build(R"({"components": [{"$type": "RawImage"}, {"$type":
        "Game.UI.LazyResLoader", "RawImage": {"$node": ""}, "IsRawImageInStream": true, "RawImageKey": ")" +
                                             std::string(name) + "\"}]}");
    const Ref<host::RawImage> image = root->Get<host::RawImage>();
    StepUntil([&, frames = 0]() mutable { return image->Texture() || ++frames > 50; });
    EXPECT_EQ(image->Texture() ? image->Texture()->Width() : 0, width) << name;
  }
}

TEST_F(LazyTest, ALatePictureNeverTakesThePlaceOfANewOne) {
  host::WriteFile(host::Places().persistent + "/ExtraRes/news.png", host::Picture::Create(5, 1)->Png());
  UITools::GetRawResByKey = [](const std::string& key) { return key; };
  const auto logic = std::make_shared<UILogicBase>();
  logic->Init(host::Build(R"({"name": "UI-A", "children": [{"name": "Photo", "components": [{"$type": "RawImage"},
      {"$type": "Game.UI.LazyResLoader", "RawImage": {"$node": "Photo"}}]}]})"));
  const auto photo = logic->Make<GameTexture>("Photo");
  const auto name = [&](const std::string& asset) {
    photo->ResInStream = false;
    photo->TextureName(asset);
  };
  const auto key = [&](const std::string& file) {
    photo->ResInStream = true;
    photo->RawResKey(file);
  };
  const auto showsAtLast = [&](int width) {
    const auto shown = [&] { return photo->Texture() && photo->Texture()->Width() == width; };
    const bool came = StepUntil(shown);
    Step(40);
    return came && shown();
  };
  key("news.png");
  name("b.png");
  EXPECT_TRUE(showsAtLast(2));
  name("c.png");
  key("news.png");
  EXPECT_TRUE(showsAtLast(5));
  EXPECT_EQ(References("b.png") + References("c.png"), 0);
}

TEST_F(LazyTest, PicturesFadeInWhenThePlayerWantsIt) {
  const Ref<GameConfig> settings = host::Node::Create("Config")->Add<GameConfig>();
  settings->appearSpeed = 2.5f;
  const Ref<host::Node> root = host::Build(R"({"components": [{"$type": "Game.UI.LazyLoadImage", "isAppear": true,
      "SpriteName": "a.png"}]})");
  LazyLoadImage& image = *root->Get<LazyLoadImage>();
  EXPECT_EQ(image.Element().Shown(), 0);
  ASSERT_TRUE(Shows(image, 1));
  std::vector<float> alphas;
  for (int i = 0; i < 6; ++i) {
    alphas.push_back(image.Element().Shown());
    Step();
  }
  EXPECT_THAT(alphas, ElementsAre(0, 0.25f, 0.5f, 0.75f, 1, 1));
  root->Active(false);
  root->Active(true);
  EXPECT_EQ(image.Element().Shown(), 0);
  Step(4);
  EXPECT_EQ(image.Element().Shown(), 1);

  // What came while nobody saw it, a copy of a picture, and what is only a colour.
  const Ref<host::Node> tab = host::Build(R"({"active": false, "children": [
      {"name": "Icon", "components": [{"$type": "Game.UI.LazyLoadImage", "isAppear": true, "SpriteName": "a.png"}]},
      {"name": "Photo", "components": [{"$type": "RawImage"}, {"$type": "Game.UI.LazyResLoader", "isAppear": true,
       "RawImageName": "b.png", "RawImage": {"$node": "Photo"}}]},
      {"name": "Shade", "components": [{"$type": "Game.UI.LazyLoadImage", "isAppear": true}]}]})");
  tab->Find("Icon")->Get<LazyLoadImage>()->LoadSprite();
  tab->Find("Photo")->Get<LazyResLoader>()->LoadRawImage();
  ASSERT_TRUE(StepUntil([&] { return References("a.png") == 2 && References("b.png") == 1; }));
  const Ref<host::Node> copy = tab->Find("Icon")->Copy(tab);
  for (int opening = 0; opening < 2; ++opening) {
    tab->Active(true);
    Step(5);
    for (const Ref<host::Graphic>& graphic : tab->GetAllBelow<host::Graphic>()) {
      EXPECT_EQ(graphic->Element().Shown(), 1) << graphic->Self().Name() << opening;
    }
    tab->Active(false);
  }
  tab->Find("Icon")->Get<LazyLoadImage>()->SpriteName("");
  EXPECT_EQ(WidthOf(*copy->Get<LazyLoadImage>()), 1) << "it doesn't hang on its original";

  // A table tells which pictures do it.
  const auto table = std::make_shared<MainMod>();
  MainMod::Instance = table.get();
  table->UIFadeoutDic["UI-Bag"] = {"Top"};
  const Ref<host::Node> bag = host::Build(R"({"name": "UI-Bag", "children": [
      {"name": "Top", "components": [{"$type": "Game.UI.LazyLoadImage"}]},
      {"name": "Low", "components": [{"$type": "Game.UI.LazyLoadImage"}]}]})");
  UILogicBase logic;
  logic.Init(bag);
  for (const auto& [name, appears] : {std::pair("Top", true), {"Low", false}}) {
    const auto widget = logic.Make<GameUIComponent>(name);
    EXPECT_EQ(widget->GetComponent<LazyLoadImage>()->isAppear, appears) << name;
  }
}

}  // namespace
}  // namespace velmora::Game::UI
