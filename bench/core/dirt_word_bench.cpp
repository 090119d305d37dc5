/*
 * Fills a word list from a generator with a fixed seed, then times the replacement in one line of
 * 50 characters, so each run sees the same data.
 */
#include <benchmark/benchmark.h>

#include <random>

#include "core/dirt_word.h"

// What it costs to look through a chat line for 20,000 words.
namespace velmora {
namespace {

std::string RandomText(std::mt19937& chance, size_t length) {
  std::u16string text;
  // Gives 0x4E00 to 0x59B7, all CJK ideographs of one UTF-16 unit, so `length` is also the number
  // of characters.
  for (size_t i = 0; i < length; ++i) text += static_cast<char16_t>(0x4E00 + chance() % 3000);
  return ToUtf8(text);
}

void FilterChatLine(benchmark::State& state) {
  std::mt19937 chance(7);
  DirtWordNode root;
  for (int i = 0; i < 20'000; ++i) DirtWordService::AddDirtWord(RandomText(chance, 2 + chance() % 4), root);
  const std::string line = RandomText(chance, 50);
  std::vector<DirtWordNode> match;
  for (auto _ : state) benchmark::DoNotOptimize(DirtWordService::ReplaceDirtWord(line, root, match));
}
BENCHMARK(FilterChatLine);

}  // namespace
}  // namespace velmora
