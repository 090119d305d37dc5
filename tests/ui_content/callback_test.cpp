#include "support/callback_test.h"

#include "action/acts/engine_delegate.h"
#include "config/conf.h"
#include "core/hub.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "support/scene_test.h"
#include "ui/types.h"
#include "ui/widgets/game_text.h"
#include "ui_content/game_actor_avatar.h"
#include "ui_content/graphics/game_ui_effect.h"
#include "ui_content/types.h"
#include "world/config_pack.h"

namespace velmora::Game::UI {
namespace {

class ContentCallbackTest : public CallbackTest<SceneTest> {
 protected:
  ContentCallbackTest() {
    DescribeUi();
    DescribeUiContent();
    const auto table = [&](const std::string& name, std::string_view rows) {
      host::WriteFile(folder / ("tables/" + name + ".json"), AsBytes(rows));
    };
    table("ConfCharacterModel", R"([{"sn": "wolf", "modelSn": "wolf.prefab", "modelSizeUI": 1, "stand_act": "jingjie",
        "modelBgEffect": "flame.prefab"}])");
    table("ConfEffectMusic", R"([{"sn": "flame.prefab", "soundname": "song.ogg"}])");
    SQLiteLoad::OnLoadFile("ConfData.bytes", host::TextAsset::Create("ConfData", PackConfig(folder / "tables")));
    Stand(R"({"name": "Model", "components": [{"$type": "UIRect"}]}, {"name": "Light"},
        {"name": "Chat", "components": [{"$type": "UIRect"}, {"$type": "AdvancedText", "RayCastTarget": true}]})");
  }

  /// Of a sound that is asked for.
  void HearSounds() {
    const auto call = [](const std::string&, const auto&) {
      Act();
      return Ref<host::AudioSource>();
    };
    Hear(Functions::Scene::AddSound, call);
  }
};

TEST_F(ContentCallbackTest, OfEffects) {
  using Effect = GameUIEffect;
  const auto play = [](Effect& effect) {
    effect.loadPlaySound = true;
    effect.PrefabName("flame.prefab");
  };
  Try<Effect>("Light", "arrival", [&](Effect& effect) {
    effect.OnLoadAction(calls);
    play(effect);
  });
  Try<Effect>("Light", "sound group", [&](Effect& effect) {
    Hear(Functions::Scene::AddSoundEffectGroup);
    play(effect);
  });
  Try<Effect>("Light", "sound at its arrival", [&](Effect& effect) {
    HearSounds();
    play(effect);
  });
  Try<Effect>("Light", "sound when it is shown", [&](Effect& effect) {
    effect.PrefabName("flame.prefab");
    EXPECT_TRUE(StepUntil([&] { return static_cast<bool>(effect.Actor()->GameObject()); }));
    HearSounds();
    effect.SetVisible(false);
    effect.PrefabNameSpecialSound("flame.prefab");
  });
  Try<Effect>("Light", "shown", [&](Effect& effect) {
    Hear(Functions::Guide::OnGameUIVisibleChange);
    effect.SetVisible(false);
    effect.PrefabNameSpecialSound("flame.prefab");
  });
}

TEST_F(ContentCallbackTest, OfPreviews) {
  const auto previews = [&]<class Preview>(Preview*) {
    const auto load = [](Preview& preview) {
      auto weapon = std::make_shared<HangObjInfo>();
      weapon->Name = "weapon";
      weapon->ModelName = "arrow.prefab";
      weapon->HangPoint = "mouth";
      preview.AddHangObj(weapon);
      preview.CrossFadeFBXAnim("attack1");
      preview.ModelSn("wolf");
      preview.LoadWithPreAct("bite.txt");
    };
    Try<Preview>("Model", "arrival", [&](Preview& preview) {
      preview.OnLoadAction(calls);
      load(preview);
    });
    for (const int time : {1, 2}) {  // the second one is the effect behind it
      Try<Preview>("Model", "sound group " + std::to_string(time), [&](Preview& preview) {
        const auto call = [left = time](const auto&) mutable {
          if (--left == 0) Act();
        };
        Hear(Functions::Scene::AddSoundEffectGroup, call);
        load(preview);
      });
    }
    Try<Preview>("Model", "event of an act", [&](Preview& preview) {
      Engine::EngineDelegate::OnActEvent = calls;
      load(preview);
    });
    Engine::EngineDelegate::OnActEvent = {};
    Try<Preview>("Model", "shown by its load", [&](Preview& preview) {
      Hear(Functions::Guide::OnGameUIVisibleChange);
      preview.SetActive(false);
      load(preview);
    });
  };
  previews(static_cast<GameActorAvatar*>(nullptr));
  previews(static_cast<PlayerActorAvatar*>(nullptr));
}

TEST_F(ContentCallbackTest, OfLinks) {
  const Ref<ImageFont> pictures = host::Node::Create("Smileys")->Add<ImageFont>();
  Try<GameRichText>("Chat", "click", [&](GameRichText& chat) {
    chat.GetComponent<AdvancedText>()->Font(host::Held(std::make_shared<host::Font>()));
    chat.GetComponent<AdvancedText>()->ImageFont(pictures);
    chat.Text("<CL info=a>wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww</CL>");
    chat.OnClickAction(calls);
    Step();
    Tap({960, 550});
  });
}

}  // namespace
}  // namespace velmora::Game::UI
