#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "app/game_state.h"
#include "app/local_folders.h"
#include "app/main.h"
#include "app/startup_scene.h"
#include "app/types.h"
#include "base/text/format.h"
#include "config/conf.h"
#include "config/sqlite_helper.h"
#include "core/hub.h"
#include "engine/root/sys_conf.h"
#include "engine/service/resource_mgr.h"
#include "host/app/app.h"
#include "host/device/device.h"
#include "host/draw/camera.h"
#include "host/draw/renderers.h"
#include "host/input/input.h"
#include "host/script/domain.h"
#include "host/ui/controls.h"
#include "host/ui/rect.h"
#include "host/ui/text.h"
#include "platform/platform_sdk.h"
#include "protocol/msg/item.h"
#include "protocol/msg/login.h"
#include "protocol/msg/stage.h"
#include "scene/actor/actor_entity.h"
#include "scene/level/game_scene.h"
#include "scene/level/scene_entity_container.h"
#include "scene/root.h"
#include "scripts/types.h"
#include "ui/frames/frame.h"
#include "ui/frames/frame_mgr.h"
#include "ui/frames/ui_def.h"
#include "ui/widgets/event_trigger_listener.h"
#include "ui_content/cached_components.h"
#include "ui_content/camera_bg_control.h"
#include "world/sample_world.h"

// Plays the sample world: the whole client against servers of its own, from the first frame to a clean end.
namespace velmora {
namespace {

constexpr const char* usage =
    "Plays the sample world: starts local servers and the client, and tells what happens.\n\n"
    "  --seconds N    time in the world after the hero's walk, 3 by default\n"
    "  --data FOLDER  where the client keeps its files; what is there already isn't downloaded again\n"
    "  --help         this text\n\n"
    "The client's log goes to client.log in the data folder. The exit code is 0 when every step was reached.\n"
    "Another game is played by ./run.sh --game FOLDER; ./run.sh --game --help tells more.\n";

constexpr const char* gmScreen = "UI-GMTips.prefab";
constexpr const char* screenLock = "UI-ScreenLock.prefab";

struct Options {
  float seconds = 3;
  std::string data = (std::filesystem::read_symlink("/proc/self/exe").parent_path() / "sample").string();
  bool help = false;
};

Options Parse(const std::vector<std::string>& words) {
  Options options;
  for (size_t i = 0; i < words.size(); ++i) {
    const std::string& word = words[i];
    if (word == "--help") {
      options.help = true;
      continue;
    }
    if ((word != "--seconds" && word != "--data") || i + 1 == words.size()) {
      throw std::runtime_error("Unknown or incomplete option " + word);
    }
    const std::string& value = words[++i];
    if (word == "--data") {
      options.data = value;
      continue;
    }
    const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), options.seconds);
    if (error != std::errc() || *end != 0 || !(options.seconds >= 0)) throw std::runtime_error("No time: " + value);
  }
  return options;
}

const std::shared_ptr<Game::UI::FrameMgr>& Screens() {
  return Game::UI::FrameMgr::Instance();
}

bool IsOpen(const char* screen) {
  const auto frame = Screens()->GetFrame(screen);
  return frame && frame->LogicHandler && Screens()->IsVisible(screen);
}

void Touch() {
  host::Input().Press({host::Screen().Width() / 2.f, host::Screen().Height() / 2.f});
  host::Input().Release();
}

/// How long nobody touches the screen before it locks itself.
int SecondsToLock() {
  const auto param = Game::Config::ConfParam::Get("AutoFrequencyDrop");
  return param ? ParseInt(param->value).value_or(0) : 0;
}

/// Watches the client, frame by frame: tells each step as it is reached and ends the run after the last, or when one
/// takes too long. Unlocks the screen whenever it has locked itself.
class Timeline : public host::Component {
 public:
  struct Step {
    const char* text;
    std::function<bool()> reached;
    std::function<void()> then = [] {};
  };
  void Play(std::vector<Step> steps) { steps_ = std::move(steps); }
  bool Completed() const { return next_ == steps_.size(); }
  const char* Waiting() const { return steps_[next_].text; }
  /// The screen was locked, and isn't any more.
  bool HasUnlocked() const { return lastTouch_ > 0 && !IsOpen(screenLock); }

  void Update() override {
    ++frames_;
    const double now = Now();
    const double frame = now - std::exchange(lastFrame_, now);
    longest_ = std::max(longest_, frame);
    lastStep_ += std::max(0.0, frame - 1);  // who stops it in a debugger may take his time
    const double waited = now - lastStep_;  // first: a step may throw while it has to wait
    if (waited > patience && waited > patience + SecondsToLock()) host::App::Current().Quit();
    if (IsOpen(screenLock)) return Unlock();
    while (!Completed() && steps_[next_].reached()) {
      std::printf("%7.2f s  %s\n", now, steps_[next_].text);
      std::fflush(stdout);
      steps_[next_++].then();
      lastStep_ = now;
    }
    if (Completed()) host::App::Current().Quit();
  }
  void Summary() const {
    std::printf("%d frames in %.1f s, the longest took %.0f ms\n", frames_, Now(), longest_ * 1000);
  }

 private:
  static constexpr double patience = 60;
  double Now() const { return std::chrono::duration<double>(std::chrono::steady_clock::now() - start_).count(); }
  void Unlock() {
    if (Now() - lastTouch_ < 0.5) return;  // it takes some frames
    lastTouch_ = Now();
    Touch();
  }

  std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
  std::vector<Step> steps_;
  size_t next_ = 0;
  int frames_ = 0;
  double lastFrame_ = 0, lastStep_ = 0, lastTouch_ = 0, longest_ = 0;
};

/// Forwards and to the right.
void PushJoystick() {
  host::Input().Press({300, 300});
  host::Input().Move({360, 380});
}

/// How many people have their names on the screen.
ptrdiff_t NamesInSight() {
  const auto panel = Screens()->GetFrame(UIDef::UI_HEAD_UI_PANEL);
  if (!panel || !panel->GameObject()) return 0;
  const std::vector<Ref<CachedComponents>> names = panel->GameObject()->GetAllBelow<CachedComponents>(false);
  return std::count_if(names.begin(), names.end(),
                       [](const Ref<CachedComponents>& name) { return name->Self().Get<host::UIRect>()->At().x > 0; });
}

void ShowGmScreen(bool on) {
  Main::Inst->cameraBG->OnShowBG(on, on);
  if (!on) return Game::Functions::UI::HideUI(gmScreen);
  Game::Functions::UI::ShowUI(gmScreen);
}

void Click(const Ref<host::Node>& node) {
  Game::UI::EventTriggerListener::Get(node).onClick(node);
}

/// What a developer does on the GM screen: chooses a request, fills it in and sends it.
void AskForAnItem() {
  const Ref<host::Node> box = Screens()->GetFrame(gmScreen)->GameObject()->Find("GMBox");
  for (const Ref<host::Text>& label : box->GetAllBelow<host::Text>(false)) {
    if (label->text() == "CSGmAddItem") Click(&label->Self());
  }
  for (const Ref<host::InputField>& value : box->GetAllBelow<host::InputField>(false)) value->Type("7");
  Click(box->Find("Bottom-Box/btnZhixing"));
}

/// What keeps the player from playing, on the notice whose button leads to a new login; empty while there is none.
std::string Notice() {
  for (const char* panel : {"UI-KickPanel.prefab", "UI-Reconnect.prefab"}) {
    const Ref<host::Node> notice = IsOpen(panel) ? Screens()->GetFrame(panel)->GameObject() : nullptr;
    if (notice && notice->Find("Login")->Active()) return notice->Find("Text")->Get<host::Text>()->text();
  }
  return {};
}

void LogInAgain() {
  for (const char* panel : {"UI-KickPanel.prefab", "UI-Reconnect.prefab"}) {
    if (IsOpen(panel)) return Click(Screens()->GetFrame(panel)->GameObject()->Find("Login"));
  }
}

void RefuseLogin(GameServer& server) {
  server.On<msg::CSLogin>([&server](const auto&) {
    msg::SCLoginResult refusal;
    refusal.resultCode = -1;
    refusal.resultReason = "Come back at noon";
    server.Send(refusal);
  });
}

int PeopleOnStage() {
  int people = 0;
  const SceneEntityContainer& all = Root::SceneImp()->EntityContainer();
  for (int i = 0; i < all.GetEntityCount(); ++i)
    people += dynamic_cast<ActorEntity*>(all.GetEntityByIndex(i)) != nullptr;
  return people;
}

std::vector<Timeline::Step> Steps(SampleWorld& world, const Timeline& timeline, float seconds) {
  using Game::GameState, Game::States;
  GameServer& server = world.game;
  const auto connected = [] { return Game::Functions::Net::IsConnected.SafeInvoke(); };
  const auto moving = [] { return Game::Functions::Common::IsHeroMoving.SafeInvoke(); };
  const auto played = [seconds, since = -1.f]() mutable {
    if (since < 0) since = host::Time().Real();
    return host::Time().Real() - since >= seconds;
  };
  return {
      {"the entry service has answered", [] { return !SysConf::GAME_RES_URL.empty(); }},
      {"the resources are up to date", [] { return ResourceMgr::Instance().HasInitialized; }},
      {"the scripts are loaded", [] { return Main::Inst->AppDomain() != nullptr; }},
      {"the configuration database is open", [] { return SQLiteHelper::Instance().Loaded(); }},
      {"the publisher has logged the player in", [] { return !PlatformSDK::Instance().Token().empty(); }},
      {"connected to the game server", connected},
      {"the login screen shows the characters", [] { return IsOpen("UI-Login.prefab"); }, Touch},
      {"the loading screen has gone", [] { return !Main::Inst->loadingLogic; }},
      {"the first of them stands there in person",
       [] { return Screens()->GetFrame("UI-Login.prefab")->GetCtrl("Model")->ChildCount() > 0; }},
      {"in the world", [] { return GameState::CurrentState == States::NORMAL; }},
      {"the hero stands in the village", [] { return Root::SceneImp() && Root::SceneImp()->Hero; }},
      {"names and bars show over him and two villagers", [] { return NamesInSight() == 3; }},
      {"flowers show around him, and the pond mirrors him",
       [] {
         const Ref<host::Node> flowers = host::FindNode("TerrainX/meadow/LOD_3"), pond = host::FindNode("pond");
         return flowers && pond && pond->Get<host::Renderer>()->SharedMaterial()->Image("_ReflectionTex");
       }},
      {"he walks", moving},
      {"he has walked around the house", [moving] { return !moving(); }},
      {"he greets, and sparks fly", [] { return Root::Scene()->EffectCount() > 0; }},
      {"a guide lights the joystick", [] { return host::FindNode("Screen/Guide") != nullptr; }, PushJoystick},
      {"a finger on the joystick steers him away",
       [] { return Game::Functions::Scene::GetHeroPos.SafeInvoke().z > 36; }, [] { host::Input().Release(); }},
      {"he stands when it is lifted, and the server knows where",
       [moving, &server] { return !moving() && server.Last<msg::CSStageMoveStop>(); }, [] { ShowGmScreen(true); }},
      {"the GM screen is open before a still of the scene",
       [] { return IsOpen(gmScreen) && host::Camera::Main()->Layers() == 0; }, AskForAnItem},
      {"the server has got a GM request", [&server] { return server.Last<msg::CSGmAddItem>().has_value(); },
       [] { ShowGmScreen(false); }},
      {"nobody touched the screen: it was dark and locked until somebody did",
       [&timeline] { return timeline.HasUnlocked(); }},
      {"played; now the connection breaks", played, [&server] { server.Reset(); }},
      {"connected again", [&server, connected] { return server.Last<msg::CSAccountReconnect>() && connected(); },
       [&server] {
         server.Maintain(true);
         server.Kick("Maintenance");
       }},
      {"the server ends the game, and a notice says why", [] { return Notice() == "Maintenance"; }, LogInAgain},
      {"a new login comes too early, and a notice says so",
       [] { return !Notice().empty() && Notice() != "Maintenance"; },
       [&server] {
         server.Maintain(false);
         RefuseLogin(server);
         LogInAgain();
       }},
      {"the server is there again, but refuses the login", [] { return Notice() == "Come back at noon"; },
       [&server] {
         server.Play();
         LogInAgain();
       }},
      {"in the world again", [] { return GameState::CurrentState == States::NORMAL; }},
      {"three people stand there, and no one else", [] { return NamesInSight() == 3 && PeopleOnStage() == 3; }},
      {"no screen is open but the one with their names",
       [] {
         const auto open = Screens()->GetVisibleFrames();
         return open->Size() == 1 && open->Has(UIDef::UI_HEAD_UI_PANEL);
       }},
  };
}

int Play(const Options& options) {
  const host::Setup setup = LocalFolders(options.data + "/packaged", options.data);
  SampleWorld world(options.data);
  host::App app(setup);
  DescribeAll();
  DescribeScripts();
  const Ref<host::Node> watcher = host::Node::Create("Timeline");
  host::Keep(watcher);
  const Ref<Timeline> timeline = watcher->Add<Timeline>();
  timeline->Play(Steps(world, *timeline, options.seconds));
  BuildStartupScene();
  app.Run();

  timeline->Summary();
  if (timeline->Completed()) return EXIT_SUCCESS;
  std::printf("The run ended before this: %s. See %s/client.log\n", timeline->Waiting(), options.data.c_str());
  return EXIT_FAILURE;
}

}  // namespace
}  // namespace velmora

int main(int count, char** words) {
  try {
    const velmora::Options options = velmora::Parse({words + 1, words + count});
    if (!options.help) return velmora::Play(options);
    std::fputs(velmora::usage, stdout);
    return EXIT_SUCCESS;
  } catch (const std::exception& error) {
    std::printf("%s\n", error.what());
    return EXIT_FAILURE;
  }
}
