/*
 * Prepares a script domain: `VettoInitScriptRuntime` is the way in, and the helpers in the unnamed
 * namespace do the parts. JSON reading and the generic native calls become redirects, native base
 * classes get factories for their adaptors, and callback signatures are registered form by form.
 * The aliases just shorten those signature lists; a form is identified by the type behind the
 * alias. The JSON handlers keep a reference to the domain, so it must stay at its address for as
 * long as they can be called.
 */
#include <istream>
#include <iterator>
#include <nlohmann/json.hpp>

#include "app/main.h"
#include "app/script/adapters/interface_adapters.h"
#include "app/script/adapters/module_adapter.h"
#include "app/script/adapters/scene_adapters.h"
#include "app/script/adapters/ui_adapters.h"
#include "app/script/clr_redirections.h"
#include "base/clock.h"
#include "base/json.h"
#include "core/hub.h"
#include "engine/assets/i_project_resource.h"
#include "host/script/domain.h"

namespace velmora {

namespace host {
// Names are enough here: the callback types use these inside `Ref` or as parameters.
class Sprite;
struct Gesture;
struct PointerEvent;
}  // namespace host
class PolygonClick;
class UITweener;

namespace Game {

namespace {

// What the lists below call things.
using host::Gesture;
using host::PointerEvent;
using Text = std::string;
using Object = Value;
using Node = Ref<host::Node>;
using Camera = Ref<host::Camera>;
using Picture = Ref<host::Picture>;
using Sprite = Ref<host::Sprite>;
using Asset = Ref<host::Object>;
using Bundle = Ref<host::Bundle>;
using Sound = Ref<host::AudioSource>;
using Logic = std::shared_ptr<UI::UILogicBase>;
using Widget = std::shared_ptr<UI::GameUIComponent>;
using HeadUI = std::shared_ptr<UI::HeadUIComponent>;
using Polygon = Ref<PolygonClick>;
using Tweener = Ref<UITweener>;
using Trigger = std::shared_ptr<TriggerParam>;
using Entity = Ref<IEntity>;
using Controller = std::shared_ptr<Engine::EntityController>;
using Cloneable = std::shared_ptr<ICloneable>;
using Download = std::shared_ptr<BundleDlInfo>;
using Texts = std::vector<std::string>;
using TextSet = std::shared_ptr<OrderedSet<std::string>>;
using Ints = std::shared_ptr<std::vector<int>>;
using IntSet = std::shared_ptr<std::set<int>>;
using Script = std::shared_ptr<host::Instance>;
using Scripts = std::vector<Script>;
using Keyed = std::pair<int, Script>;
using Group = std::pair<int, Scripts>;  // script objects with a common key
using Call = Delegate<void()>;
using TimeCall = Delegate<void(TimeSpan, bool)>;

template <class A>
void Adapter(host::Domain& domain) {
  // The type entry is looked up by the native base class, while the factory makes the adaptor
  // derived from it. The entry is dereferenced at once, so `Native` has to be a registered type.
  domain.Adapter(*Types::Of(typeid(typename A::Native)), [] { return std::make_shared<typename A::Adaptor>(); });
}

// Wraps each function form in `Delegate` and registers it, from left to right: `void(int)` becomes
// `Delegate<void(int)>`.
template <class... F>
void Callbacks(host::Domain& domain) {
  (domain.Signature<Delegate<F>>(), ...);
}

/// What a text reader has left.
std::string Rest(const Value& reader) {
  // The value boxes a pointer to a stream and `Boxed` answers a pointer to that, hence the two
  // dereferences below.
  auto* const* stream = reader.Boxed<std::istream*>();
  if (!stream) throw BadValue("No text reader");
  // Reads from the current position to the end and leaves the stream there: if `[1]` was already
  // consumed from `[1]{"a":2}`, the result is `{"a":2}`.
  return {std::istreambuf_iterator<char>(**stream), {}};
}

/// Scripts read JSON texts into objects of their own classes.
void RegisterJson(host::Domain& domain) {
  // The forms differ just in how the popped source becomes `Json`; the rest of the handler is
  // common to them.
  constexpr std::pair<const char*, Json (*)(const Value& source)> forms[] = {
      {"Json.ToObject<T>(string)", [](const Value& source) { return json::Parse(source.To<std::string>()); }},
      {"Json.ToObject<T>(JsonReader)", [](const Value& source) { return source.To<Json>(); }},
      {"Json.ToObject<T>(TextReader)", [](const Value& source) { return json::Parse(Rest(source)); }},
  };
  for (const auto& [method, read] : forms) {
    // `read` is copied, so the handler doesn't depend on this local table; the domain is held by
    // reference.
    domain.Redirect(method, [&domain, read = read](host::CallFrame& call) {
      const Type& type = CLRRedirections::TypeArgument(call);
      // Read before the object is made, so a text that fails to parse leaves no half-filled object
      // and nothing pushed.
      const Json text = read(call.Pop());
      const Value object = host::ToScript(domain.Create(type));
      Reader reader;
      // Fills the object in place: `As` gives its tracked base, `type.self` what `Fill` writes to.
      // The value pushed next is the same object.
      type.Fill(type.self(*object.As<Tracked>()), text, reader);
      call.stack.push_back(object);
    });
  }
}

/// What scripts derive from, in a fixed order.
void RegisterAdapters(host::Domain& domain) {
  // Defining an adapter struct registers nothing by itself; it needs its line in this list as
  // well.
  Adapter<ModuleAdapter>(domain);
  Adapter<UILogicBaseAdapter>(domain);
  Adapter<GameUIComponentAdapter>(domain);
  Adapter<GameButtonAdapter>(domain);
  Adapter<GameCheckBoxAdapter>(domain);
  Adapter<GameLabelComponentAdapter>(domain);
  Adapter<GameTextureComponentAdapter>(domain);
  Adapter<GameImageComponentAdapter>(domain);
  Adapter<GameTileAdapter>(domain);
  Adapter<GameTileLoopComponentAdapter>(domain);
  Adapter<GameTileItemComponentAdapter>(domain);
  Adapter<GameProgressBarComponentAdapter>(domain);
  Adapter<EntityControllerAdapter>(domain);
  Adapter<ClientGmObjectAdapter>(domain);
  Adapter<ICloneableAdapter>(domain);
  Adapter<HeadUIComponentAdapter>(domain);
  Adapter<IPostEffectAdapter>(domain);
}

void RegisterActions(host::Domain& domain) {
  // These forms return nothing. A parameter can itself be a delegate: `void(Call)` takes a
  // `Delegate<void()>` and isn't the same form as `void()`, which is registered with the own
  // callbacks below.
  Callbacks<void(float), void(bool), void(int), void(int64_t), void(Text), void(Object), void(Logic),
            void(LoadingData*), void(Node), void(Gesture), void(Camera), void(Call), void(int, Text), void(int, int),
            void(int, Call), void(int, Trigger), void(int, Bytes, int), void(int, int, Delegate<void(Object)>, Object),
            void(int, Text, Text), void(int, Text, Text, Text), void(Text, Text, Text), void(bool, bool),
            void(float, float), void(float, Text), void(float, int, int), void(Vec3, Vec3), void(Text, Text),
            void(Text, Text, Texts), void(Text, bool), void(Text, int), void(Text, Call), void(Text, Asset),
            void(Text, Bundle), void(int64_t, HeadUI), void(Picture, Text, int, int), void(Node, PointerEvent),
            void(Entity, Text, Text, bool), void(Vec2), void(Trigger), void(Text, Vec2), void(Polygon),
            void(int, Tweener), void(Call, float, bool, bool), void(TimeCall, float, float), void(Sprite, int, int),
            void(TimeSpan, bool), void(Node, int), void(Node, bool), void(Ints, Ints, Ints), void(Ints, Ints),
            void(Ints), void(float, int64_t, int64_t)>(domain);
}

void RegisterFunctions(host::Domain& domain) {
  // These forms return a value. `Group` holds a list of scripts behind its key and `Keyed` a
  // single one, so `int(Group)` and `int(Keyed)` are separate entries.
  Callbacks<bool(), int(), float(), Text(), HeadUI(int), Vec3(), Camera(), Download(), TextSet(), bool(Text),
            Sound(Text, Node), int(int, int), bool(Script), int(Script, Script), int(Controller, Controller),
            int64_t(Vec3, float), Group(Group), Scripts(Group), int(Group), int(Keyed), bool(TimeCall, bool),
            int(Keyed, Keyed), int(Cloneable, Cloneable), int(Script), Ints(), IntSet(), bool(int),
            Text(std::pair<Text, Text>)>(domain);
}

/// Callback types that native classes have of their own are delegates here. These are the forms that aren't above.
void RegisterOwnCallbacks(host::Domain& domain) {
  Callbacks<void(), void(Sprite), void(Object, Object), bool(Widget)>(domain);
}

}  // namespace
}  // namespace Game

// Works on the given domain alone, so a newly created one needs a call of its own.
void Main::VettoInitScriptRuntime(host::Domain& domain) {
  Game::RegisterJson(domain);
  Game::RegisterAdapters(domain);
  Game::RegisterActions(domain);
  Game::RegisterFunctions(domain);
  Game::RegisterOwnCallbacks(domain);
  Game::CLRRedirections::Register(domain);
}

}  // namespace velmora
