#include "host/draw/drawing.h"

#include <algorithm>

#include "host/app/log.h"
#include "host/draw/camera.h"
#include "host/draw/renderers.h"
#include "host/draw/texture.h"
#include "host/tree/world.h"

namespace velmora::host {

DrawList::~DrawList() {
  for (const auto& [id, target] : targets_) Destroy(target);
}

void DrawList::Add(std::string text, std::function<void(RenderTarget&)> run) {
  steps_.emplace_back(std::move(text), std::move(run));
}

void DrawList::Borrow(Prop id, int width, int height) {
  Add("Borrow " + id.Name(), [this, id, width, height](const RenderTarget& picture) {
    const auto size = [](int wanted, int whole) { return wanted < 0 ? whole / -wanted : wanted; };
    Destroy(targets_[id]);
    targets_[id] = RenderTarget::Borrow(size(width, picture.Width()), size(height, picture.Height()));
  });
}

void DrawList::CopyCurrent(Prop to) {
  Add("CopyCurrent " + to.Name(), [this, to](const RenderTarget& picture) { targets_[to]->Fill(picture); });
}

void DrawList::Global(Prop name, Prop id) {
  Add("Global " + name.Name() + " " + id.Name(),
      [this, name, id](const RenderTarget&) { ShaderGlobals().Set(name, Ref<Texture>(targets_[id])); });
}

void DrawList::GiveBack(Prop id) {
  Add("GiveBack " + id.Name(), [](const RenderTarget&) {});
}

void DrawList::Run(RenderTarget& picture) {
  for (const auto& [text, run] : steps_) {
    Drawing().Record(DrawRecord::ListStep, text, &picture);
    run(picture);
  }
}

void DrawBoard::Copy(Ref<Texture> from, Ref<RenderTarget> to, Ref<Material> through, int pass) {
  RenderTarget& target = to ? *to : RenderTarget::OfScreen();
  Record(DrawRecord::Copy, from->Name(), &target, through, pass);
  target.Fill(*from);
}

void DrawBoard::Mesh(Ref<host::Mesh> mesh, const Mat4&, Ref<Material> material, int) {
  Record(DrawRecord::Mesh, mesh->Name(), nullptr, material);
}

void DrawBoard::Record(DrawRecord::What what, std::string subject, const RenderTarget* target, Ref<Material> through,
                       int pass) {
  if (!recording) return;
  const std::string size =
      target ? " " + std::to_string(target->Width()) + " x " + std::to_string(target->Height()) : "";
  records.push_back(
      {what, std::move(subject), target ? target->Name() + size : "", through ? through->Name() : "", pass});
}

// --- Cameras

void Camera::Replace(Ref<host::Shader> shader, std::string tag) {
  replacement_ = std::move(shader);
  replacedTag_ = std::move(tag);
}

void Camera::Add(std::shared_ptr<DrawList> list) {
  lists_.push_back(std::move(list));
}

void Camera::Remove(const DrawList& list) {
  std::erase_if(lists_, [&](const std::shared_ptr<DrawList>& own) { return own.get() == &list; });
}

void Camera::Draw() {
  for (const Ref<Component>& component : Self().GetAll<Component>()) {
    if (component && component->Running()) Safely([&] { component->BeforeView(*this); });
  }
  ShowToWatchers();

  RenderTarget& picture = Target() ? *Target() : RenderTarget::OfScreen();
  Drawing().Record(DrawRecord::View, Name(), &picture);
  if (Clear() == ClearMode::Sky || Clear() == ClearMode::Colour) picture.Clear(Background());
  for (const std::shared_ptr<DrawList>& list : std::vector(lists_)) Safely([&] { list->Run(picture); });
  RunPasses(picture);
  Safely(Drawing().Drawn, *this);
}

void Camera::ShowToWatchers() {
  std::vector<World::Watcher>& watchers = TheWorld().watchers;
  for (size_t i = 0; i < watchers.size(); ++i) {  // those that come in meanwhile are asked, too
    const Ref<Component> component = watchers[i].component;
    if (!component || !component->Running()) continue;
    const Ref<Renderer> renderer = component->Self().Get<Renderer>();
    if (!renderer || !Sees(*renderer)) continue;
    watchers[i].seenNow = true;
    Safely([&] { component->BeforeDraw(*this); });
  }
}

void Camera::RunPasses(RenderTarget& picture) const {
  std::vector<Ref<ScreenPass>> passes = Self().GetAll<ScreenPass>();
  std::erase_if(passes, [](const Ref<ScreenPass>& pass) { return !pass->Running(); });
  if (passes.empty()) return;

  Ref<RenderTarget> from = RenderTarget::Borrow(picture.Width(), picture.Height());
  from->Fill(picture);
  for (const Ref<ScreenPass>& pass : passes) {
    const bool last = &pass == &passes.back();
    const Ref<RenderTarget> to = last ? &picture : RenderTarget::Borrow(picture.Width(), picture.Height()).Get();
    if (pass && to) Safely([&] { pass->Draw(*from, *to); });  // who draws may destroy either
    from->GiveBack();
    from = to;
  }
}

void DrawCameras() {
  std::vector<Ref<Camera>> cameras = Camera::Working();
  const auto depth = [](const Ref<Camera>& camera) { return camera ? camera->Depth() : 0; };
  std::stable_sort(cameras.begin(), cameras.end(), [&](const auto& a, const auto& b) { return depth(a) < depth(b); });
  for (const Ref<Camera>& camera : cameras) {
    if (camera && camera->Running()) camera->Draw();
  }

  std::vector<World::Watcher>& watchers = TheWorld().watchers;
  std::erase_if(watchers, [](const World::Watcher& watcher) { return !watcher.component; });
  for (size_t i = 0; i < watchers.size(); ++i) {
    const Ref<Component> component = watchers[i].component;
    const bool now = std::exchange(watchers[i].seenNow, false);
    if (!component || !component->Running() || std::exchange(watchers[i].seen, now) == now) continue;
    Safely([&] { now ? component->Seen() : component->Unseen(); });
  }
}

DrawBoard& Drawing() {
  static DrawBoard board;
  return board;
}

}  // namespace velmora::host
