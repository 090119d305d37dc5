#include "ui/frames/lazy_load_text.h"

#include "base/describe.h"

namespace velmora::Game::UI {

LazyLoadText::LazyLoadText()
    : font_(While(this, [this] {
        if (const Ref<host::Font> arrived = font_.Get<host::Font>()) Font(arrived);
      })) {}

void LazyLoadText::FontName(const std::string& value) {
  if (value == FontName()) return;
  if (Font() == font_.Get<host::Font>()) Font(nullptr);
  font_.Name(value);
}

void LazyLoadText::SwitchedOn() {
  Text::SwitchedOn();
  if (std::exchange(isInitialized_, true)) return;
  CheckResources();
  LazyReload::Add(*this, While(this, [this] {
    font_.Forget();
    CheckResources();
  }));
}

void LazyLoadText::CheckResources() {
  if (!Font()) font_.Load(LoadPriority::Prior);
}

void LazyLoadText::Removed() {
  LazyReload::Remove(*this);
  FontName("");
}

void LazyLoadText::Describe() {
  velmora::Describe<LazyLoadText>("Game.UI.LazyLoadText")
      .Base<host::Text>()
      .Property<std::string>("FontName", &LazyLoadText::FontName, &LazyLoadText::FontName);
}

}  // namespace velmora::Game::UI
