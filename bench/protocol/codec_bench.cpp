// Our codec beside the stock generated classes of the same schema, on the same bodies.
#include <benchmark/benchmark.h>

#include "item.pb.h"
#include "protocol/msg/item.h"
#include "protocol/msg/stage.h"
#include "stage.pb.h"

namespace velmora::msg {
namespace {

SCStageMove Move() {
  SCStageMove move;
  move.objId = 5'000'001'234'567;
  // `posBegin` has to hold a vector before its fields can be set through `->`.
  move.posBegin = DVector2();
  move.posBegin->x = 103.25f;
  move.posBegin->y = 88.5f;
  move.posEnd.emplace_back().x = 110;
  move.posEnd.back().y = 91.75f;
  return move;
}

/// Everything that stands around a player who enters a crowded place.
SCStageEnterResult Crowd() {
  SCStageEnterResult crowd;
  for (int i = 0; i < 300; ++i) {
    DStageObject& object = crowd.obj.emplace_back();
    object.objId = 5'000'001'000'000 + i;
    object.pos = DVector2();
    object.pos->x = 100 + 0.5f * i;
    object.pos->y = 80 - 0.25f * i;
    object.dir = DVector2();
    object.dir->x = 1;
    object.modelSn = "1000" + std::to_string(i % 50);
    object.name = "Wanderer of the North " + std::to_string(i);
    // From 0 to 3 buffs in turn, which makes 450 for the 300 objects.
    for (int k = 0; k < i % 4; ++k) {
      DBuff& buff = object.buffs.emplace_back();
      buff.id = 7'000'000 + k;
      buff.sn = 3000 + k;
      buff.totalTime = 30'000;
      buff.timeLeft = 12'345;
    }
    // Odd objects are monsters and even ones humans, 150 of each, and just the part that fits the
    // kind is filled in.
    if (i % 2) {
      object.type = EWorldObjectType::MONSTER;
      object.monster = DStageMonster();
      object.monster->level = 80;
      object.monster->hpCur = 1'234'567;
      object.monster->hpMax = 2'000'000;
      object.monster->speed = 3.5;
      object.monster->sn = 20'000 + i;
    } else {
      object.human = DStageHuman();
      object.human->level = 120;
      object.human->profession = 2;
      object.human->hpCur = 9'876'543;
      object.human->hpMax = 10'000'000;
      object.human->speed = 4.25;
      object.human->unionId = 6'000'000'000'123;
    }
  }
  return crowd;
}

void AddProps(std::vector<DItemProp>& props, int count) {
  for (int i = 0; i < count; ++i) {
    DItemProp& prop = props.emplace_back();
    // Long and short names take turns: a count of 3 gives `speDmgAddBoss`, `atk`, `speDmgAddBoss`,
    // with the values 100, 101 and 102.
    prop.propId = i % 2 ? "atk" : "speDmgAddBoss";
    prop.value = 100.f + i;
    prop.quality = i;
  }
}

/// A full bag: mostly equipment with its properties.
SCItemChange Bag() {
  SCItemChange bag;
  for (int i = 0; i < 500; ++i) {
    DItem& item = bag.add.emplace_back();
    item.sn = 40'000'000 + i;
    item.num = 1 + i % 3;
    item.itemId = 8'000'000'000'000 + i;
    item.position = i;
    item.bind = i % 2;
    // Every fifth item stays plain, 100 of the 500. The other 400 get seven properties each, 2800
    // in all.
    if (i % 5 == 0) continue;
    item.strthLevel = 12;
    item.combat = 45'678;
    item.combatBase = 30'000;
    item.star = 5;
    item.where = 3;
    AddProps(item.baseProp, 2);
    AddProps(item.strthProp, 2);
    AddProps(item.randomProps, 3);
  }
  return bag;
}

template <auto Make>
void Encode(benchmark::State& state) {
  // Built once before the loop, so that only the encoding is timed.
  const auto message = Make();
  Bytes out;
  for (auto _ : state) {
    // Emptied at the start of a pass and not at its end: after the loop `out` still holds one
    // encoded message, and its size gives the bytes per pass.
    out.clear();
    MsgUtils::Encode(message, out);
    benchmark::DoNotOptimize(out.data());
  }
  state.SetBytesProcessed(state.iterations() * out.size());
}

template <auto Make, class Stock>
void StockEncode(benchmark::State& state) {
  Stock message;
  // The stock message is filled from our own encoded bytes, so both codecs write the same content
  // without a second function that builds it.
  const Bytes body = MsgUtils::Encode(Make());
  message.ParseFromArray(body.data(), static_cast<int>(body.size()));
  std::string out;
  for (auto _ : state) {
    out.clear();
    message.SerializeToString(&out);
    benchmark::DoNotOptimize(out.data());
  }
  state.SetBytesProcessed(state.iterations() * out.size());
}

template <auto Make>
void Decode(benchmark::State& state) {
  const Bytes body = MsgUtils::Encode(Make());
  for (auto _ : state) {
    // `decltype(Make())` names the message type to decode into, so the builder is the only
    // template argument needed. The result is a temporary, and its construction and destruction
    // are part of the time.
    benchmark::DoNotOptimize(MsgUtils::Decode<decltype(Make())>(body));
  }
  state.SetBytesProcessed(state.iterations() * body.size());
}

template <auto Make, class Stock>
void StockDecode(benchmark::State& state) {
  const Bytes body = MsgUtils::Encode(Make());
  for (auto _ : state) {
    // Declared inside the loop so that each pass pays for a new message, as `Decode` does; one
    // that is reused could keep its memory from pass to pass.
    Stock message;
    message.ParseFromArray(body.data(), static_cast<int>(body.size()));
    benchmark::DoNotOptimize(message);
  }
  state.SetBytesProcessed(state.iterations() * body.size());
}

BENCHMARK(Encode<Move>);
// The leading `::` picks the generated classes. Without it `msg` would be found as `velmora::msg`,
// and our own type would be measured against itself.
BENCHMARK(StockEncode<Move, ::msg::SCStageMove>);
BENCHMARK(Decode<Move>);
BENCHMARK(StockDecode<Move, ::msg::SCStageMove>);
BENCHMARK(Encode<Crowd>);
BENCHMARK(StockEncode<Crowd, ::msg::SCStageEnterResult>);
BENCHMARK(Decode<Crowd>);
BENCHMARK(StockDecode<Crowd, ::msg::SCStageEnterResult>);
BENCHMARK(Encode<Bag>);
BENCHMARK(StockEncode<Bag, ::msg::SCItemChange>);
BENCHMARK(Decode<Bag>);
BENCHMARK(StockDecode<Bag, ::msg::SCItemChange>);

}  // namespace
}  // namespace velmora::msg
