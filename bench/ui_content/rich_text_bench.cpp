/*
 * Measures rich text lines that mix colour tags, links and small pictures: at rest, with a new
 * text, with a new colour and with very many pictures. `Chat` builds the lines with shared fonts
 * and takes a first step, so that the loops begin with texts that have been through a frame. Each
 * pass then makes its change, if any, and steps once.
 */
#include <benchmark/benchmark.h>

#include "app/types.h"
#include "host/app/app.h"
#include "host/assets/build.h"
#include "host/draw/sprite.h"
#include "ui_content/graphics/advanced_text.h"

namespace velmora {
namespace {

constexpr const char* line =
    "<color=#ffcc00>Arwen</color>: look /hi at <CL info=item_1207>[Sword of Dawn]</CL>, /hi/hi";

/// A chat of so many lines.
class Chat {
 public:
  explicit Chat(int64_t lines) : app_(host::Setup{}) {
    DescribeAll();
    const Ref<ImageFont> font = host::Node::Create("Smileys")->Add<ImageFont>();
    // Ties the text `/hi` to a picture; `line` contains it three times, twice in a row at the end.
    font->SymbolData({{host::Sprite::Create(host::Picture::Create(32, 32)), "/hi"}});
    const Ref<host::Node> root = host::Build(R"({"components": [{"$type": "Canvas"}]})");
    const Ref<host::Font> letters = host::Held(std::make_shared<host::Font>());
    for (int64_t i = 0; i < lines; ++i) {
      const Ref<AdvancedText> text =
          host::Build(R"({"components": [{"$type": "AdvancedText"}]})", root)->Get<AdvancedText>();
      text->Font(letters);
      text->ImageFont(font);
      text->text(line);
      texts.push_back(text);
    }
    Step();
  }
  void Step() { app_.Step(0.01f); }

 private:
  // Stands above `texts` because members are destroyed in reverse order: the texts go before the
  // app.
  host::App app_;

 public:
  std::vector<Ref<AdvancedText>> texts;
};

void IdleChat(benchmark::State& state) {
  Chat chat(state.range(0));
  for (auto _ : state) chat.Step();
}
BENCHMARK(IdleChat)->Arg(0)->Arg(1000)->Unit(benchmark::kMicrosecond);

void NewLine(benchmark::State& state) {
  Chat chat(1);
  bool odd = false;
  for (auto _ : state) {
    // The chat begins with `line`, so the first pass empties it and the next one puts it back. No
    // pass sets the text that is already there.
    chat.texts[0]->text((odd = !odd) ? "" : line);
    chat.Step();
  }
}
BENCHMARK(NewLine)->Unit(benchmark::kMicrosecond);

void FadingLine(benchmark::State& state) {
  Chat chat(1);
  float alpha = 0;
  for (auto _ : state) {
    // The alpha changes in every pass, by 0.01 or back to 0, while the text stays the same.
    alpha = alpha < 1 ? alpha + 0.01f : 0;
    chat.texts[0]->Colour({1, 1, 1, alpha});
    chat.Step();
  }
}
BENCHMARK(FadingLine)->Unit(benchmark::kMicrosecond);

void HostileLine(benchmark::State& state) {
  Chat chat(1);
  std::string pictures;
  // 15,000 characters that are nothing but pictures. They are set in every other pass, with an
  // empty text between, so the time is a mean of both.
  for (int i = 0; i < 5000; ++i) pictures += "/hi";
  bool odd = false;
  for (auto _ : state) {
    chat.texts[0]->text((odd = !odd) ? pictures : "");
    chat.Step();
  }
}
BENCHMARK(HostileLine)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace velmora
