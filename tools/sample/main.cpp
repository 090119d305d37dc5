#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <exception>
#include <filesystem>
#include <functional>
#include <set>
#include <string>
#include <vector>

#include "app/common/game_state.h"
#include "app/local_folders.h"
#include "app/main.h"
#include "app/startup_scene.h"
#include "app/types.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "config/conf.h"
#include "config/sqlite_helper.h"
#include "core/hub.h"
#include "engine/assets/resource_mgr.h"
#include "engine/root/sys_conf.h"
#include "host/app/app.h"
#include "host/device/device.h"
#include "host/draw/camera.h"
#include "host/draw/renderers.h"
#include "host/input/input.h"
#include "host/scene/levels.h"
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
    "  --data FOLDER  where the client keeps its files; what is there already isn't downloaded again;\n"
    "                 \"sample\" beside this program by default: build/release/sample\n"
    "  --help         this text\n\n"
    "The client's log goes to client.log in the data folder. The exit code is 0 when every step was reached.\n"
    "Another game is played by ./run.sh --game FOLDER; ./run.sh --game --help tells more.\n";

constexpr const char* gmScreen = "UI-GMTips.prefab";
constexpr const char* screenLock = "UI-ScreenLock.prefab";
constexpr const char* board = "UI-Board.prefab";
constexpr const char* panels[] = {"UI-KickPanel.prefab", "UI-Reconnect.prefab"};
constexpr const char* refusal = "Come back at noon";
const std::string notices =
    "Boat for sale\nHerbs wanted\nWolves at the bridge\nDance on Sunday\nLost: one goat\nFound: one goat\n"
    "Roof needs mending\nFresh bread at dawn\nQuiet after ten\nThe well is deep";

struct Options {
  float seconds = 3;
  std::string data;  // empty: `FreeFolder`
  bool help = false;
};

/// "sample" beside this program, or "sample 2" and so on while other runs are using those before.
std::string FreeFolder() {
  const std::string first = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "sample";
  std::string folder = first;
  for (int next = 2;; folder = first + " " + std::to_string(next++)) {
    std::filesystem::create_directories(folder);
    const int handle = open(folder.c_str(), O_RDONLY | O_CLOEXEC);
    if (flock(handle, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return folder;  // locked until the program ends
    close(handle);
  }
}

Options Parse(const std::vector<std::string>& words) {
  Options options;
  for (size_t i = 0; i < words.size(); ++i) {
    const std::string& word = words[i];
    if (word == "--help") {
      options.help = true;
      continue;
    }
    if ((word != "--seconds" && word != "--data") || i + 1 == words.size()) {
      throw std::runtime_error("Unknown or incomplete option " + word + ". --help tells the options.");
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

/// Tells in the terminal what the log says of mistakes: at once, and each only once.
class Complaints : public Tracked {
 public:
  Complaints() {
    host::Log().Written +=
        Delegate<void(const std::string&, const std::string&, host::LogKind)>::Bind<&Complaints::Hear>(this);
  }
  void Summary() const {
    if (!all_.empty()) std::printf("%zu warning%s on the way\n", all_.size(), all_.size() == 1 ? "" : "s");
  }

 private:
  static constexpr size_t most_ = 20;

  void Hear(const std::string& text, const std::string&, host::LogKind kind) {
    if (kind == host::LogKind::Info || IsOrdinary(text) || !all_.insert(text).second || all_.size() > most_) return;
    for (const std::string_view line : Split(Trim(text), "\n"))
      std::printf("%12s%s\n", "! ", std::string(line).c_str());
    if (all_.size() == most_) std::printf("%12sMore stand in the log\n", "! ");
  }
  /// The client tells its ordinary course at error level, too.
  static bool IsOrdinary(const std::string& text) {
    static constexpr std::string_view course =
        "====|----|tryConnectEntryURL|关键日志|[versionlog]|bundlemap|bundleServerUrl|CompareWithLevel|cdn:|下载信息|"
        "强制下载开启|专供静默下载使用|设置当前下载等级|Task_FillMap|download done|TrySetResConfig|loadingLogic.Show|"
        "scenelog|AddBackgroundMusic:|PlayBlend:|MsgLog|GetAssetInCache asset is null";
    const auto isIn = [&text](std::string_view words) { return text.find(words) != text.npos; };
    return isIn(refusal) || std::ranges::any_of(Split(course, "|"), isIn);
  }

  std::set<std::string> all_;
};

/// The seconds that this thread was at work, without those that it has waited.
double Worked() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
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
    const double now = Now(), worked = Worked();
    mostWork_ = std::max(mostWork_, worked - std::exchange(lastWorked_, worked));
    lastStep_ += std::max(0.0, now - std::exchange(lastFrame_, now) - 1);  // a debugger may have stopped it
    const double waited = now - lastStep_;  // first: a step may throw while it has to wait
    if (waited > patience_ && waited > patience_ + SecondsToLock()) host::App::Current().Quit();
    if (IsOpen(screenLock)) return Unlock();
    while (!Completed() && steps_[next_].reached()) {
      std::printf("%7.2f s  %s\n", now, steps_[next_].text);
      steps_[next_++].then();
      lastStep_ = now;
    }
    if (Completed()) host::App::Current().Quit();
  }
  void Summary() const {
    std::printf("%d frames in %.1f s, with %.0f ms of work at most\n", frames_, Now(), mostWork_ * 1000);
  }

 private:
  static constexpr double patience_ = 60;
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
  double lastFrame_ = 0, lastStep_ = 0, lastTouch_ = 0, lastWorked_ = Worked(), mostWork_ = 0;
};

void PushJoystick(Vec2 way) {
  host::Input().Press({300, 300});
  host::Input().Move(Vec2(300) + way);
}

/// Of those whose names are on the screen.
std::vector<std::string> NamesInSight() {
  std::vector<std::string> names;
  const auto panel = Screens()->GetFrame(UIDef::UI_HEAD_UI_PANEL);
  if (!panel || !panel->GameObject()) return names;
  for (const Ref<CachedComponents>& plate : panel->GameObject()->GetAllBelow<CachedComponents>(false)) {
    if (plate->Self().Get<host::UIRect>()->At().x <= 0) continue;
    names.push_back(plate->Self().Find("Name")->Get<host::Text>()->text());
  }
  return names;
}

void TellNames() {
  std::string names;
  for (const std::string& name : NamesInSight()) names += (names.empty() ? "" : ", ") + name;
  std::printf("%12s%s\n", "", names.c_str());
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
  for (const char* panel : panels) {
    const Ref<host::Node> notice = IsOpen(panel) ? Screens()->GetFrame(panel)->GameObject() : nullptr;
    if (notice && notice->Find("Login")->Active()) return notice->Find("Text")->Get<host::Text>()->text();
  }
  return {};
}

void LogInAgain() {
  for (const char* panel : panels) {
    if (IsOpen(panel)) return Click(Screens()->GetFrame(panel)->GameObject()->Find("Login"));
  }
}

void RefuseLogin(GameServer& server) {
  server.On<msg::CSLogin>([&server](const auto&) {
    msg::SCLoginResult result;
    result.resultCode = -1;
    result.resultReason = refusal;
    server.Send(result);
  });
}

size_t PeopleOnStage() {
  size_t people = 0;
  const SceneEntityContainer& all = Root::SceneImp()->EntityContainer();
  for (int i = 0; i < all.GetEntityCount(); ++i)
    people += dynamic_cast<ActorEntity*>(all.GetEntityByIndex(i)) != nullptr;
  return people;
}

/// All who are there, and each once.
bool AllWearTheirNames() {
  const std::vector<std::string> names = NamesInSight();
  return names.size() == PeopleOnStage() && std::set(names.begin(), names.end()).size() == names.size();
}

bool StandsIn(const char* level) {
  const GameScene* scene = Root::SceneImp();
  return scene && scene->Hero && host::Scenes().Active()->Name() == level;
}

/// Draws the finger upwards, frame by frame.
bool ScrollsBoard() {
  const auto& fingers = host::Input().Touches();
  if (fingers.empty()) return false;  // it comes in the next frame
  host::Input().Move(fingers[0].position + Vec2(0, 20));
  return Screens()->GetFrame(board)->GameObject()->Find("Scroll/List")->Get<host::UIRect>()->At().y > 150;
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
      {"the hero stands in the village", [] { return StandsIn("village"); }},
      {"names and bars show over him and the villagers",
       [] { return NamesInSight().size() > 1 && AllWearTheirNames(); }, TellNames},
      {"flowers show around him, and the pond mirrors him",
       [] {
         const Ref<host::Node> flowers = host::FindNode("TerrainX/meadow/LOD_3"), pond = host::FindNode("pond");
         return flowers && pond && pond->Get<host::Renderer>()->SharedMaterial()->Image("_ReflectionTex");
       }},
      {"he walks", moving},
      {"he has walked around the house", [moving] { return !moving(); }},
      {"he greets, and sparks fly", [] { return host::FindOne<host::ParticleSystem>() != nullptr; }},
      {"a guide lights the joystick", [] { return host::FindNode("Screen/Guide") != nullptr; },
       [] {
         PushJoystick({60, 80});
       }},
      {"a finger on the joystick steers him away",
       [] { return Game::Functions::Scene::GetHeroPos.SafeInvoke().z > 36; }, [] { host::Input().Release(); }},
      {"he stands when it is lifted, and the server knows where",
       [moving, &server] { return !moving() && server.Last<msg::CSStageMoveStop>(); }, [] { ShowGmScreen(true); }},
      {"the GM screen is open before a still of the scene",
       [] { return IsOpen(gmScreen) && host::Camera::Main()->Layers() == 0; }, AskForAnItem},
      {"the server has got a GM request", [&server] { return server.Last<msg::CSGmAddItem>().has_value(); },
       [] { ShowGmScreen(false); }},
      {"nobody touched the screen: it was dark and locked until somebody did",
       [&timeline] { return timeline.HasUnlocked(); }, [] { Game::Functions::UI::ShowUI(board, notices); }},
      {"a notice board is open", [] { return IsOpen(board); },
       [] {
         host::Input().Press({960, 540});
       }},
      {"a finger scrolls its ten lines", ScrollsBoard,
       [] {
         host::Input().Release();
         Click(Screens()->GetFrame(board)->GameObject()->Find("Close"));
         PushJoystick({0, 80});
       }},
      {"a way leads him into the meadow, where music plays",
       [] { return StandsIn("meadow") && Root::Scene()->IsPlayingBackgroundMusic(); }, [] { host::Input().Release(); }},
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
      {"the server is there again, but refuses the login", [] { return Notice() == refusal; },
       [&server] {
         server.Play();
         LogInAgain();
       }},
      {"in the world again, in the village", [] { return StandsIn("village"); }},
      {"everybody stands there once", [] { return NamesInSight().size() > 1 && AllWearTheirNames(); }, TellNames},
      {"no login and no notice covers them",
       [] { return !IsOpen("UI-Login.prefab") && std::ranges::none_of(panels, IsOpen); }},
  };
}

int Play(const Options& options) {
  std::setvbuf(stdout, nullptr, _IOLBF, 0);
  const std::string data = options.data.empty() ? FreeFolder() : options.data;
  const host::Setup setup = LocalFolders(data + "/packaged", data);
  SampleWorld world(data);
  Complaints complaints;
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
  complaints.Summary();
  const bool completed = timeline->Completed();
  if (!completed) {
    std::printf("The run ended before this: %s\nThe log is %s/client.log\n", timeline->Waiting(), data.c_str());
  }
  return completed ? EXIT_SUCCESS : EXIT_FAILURE;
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
