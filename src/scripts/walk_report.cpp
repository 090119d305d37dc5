#include "scripts/walk_report.h"

#include <memory>
#include <optional>

#include "core/hub.h"
#include "core/services/vector_util.h"
#include "host/app/time.h"
#include "protocol/msg/stage.h"
#include "scene/actor/i_actor_entity.h"

namespace velmora::Game::Stage {

namespace {

constexpr float pause = 0.25f;  // seconds between two messages

/// What the server still has to hear: the way since it was told last, or where he stands now.
struct News {
  std::optional<Vec3> goal;  // of his walk; none while he stands
  std::shared_ptr<msg::CSStageMove> way;
  std::shared_ptr<msg::CSStageMoveStop> stop;
  float next = 0;  // when it may hear more

  void Walks(Vec3 from, Vec3 to) {
    goal = to;
    stop = nullptr;
    if (way) {
      way->posEnd.back() = VectorUtil::V3toV2(from);  // so far he has come
    } else {
      way = std::make_shared<msg::CSStageMove>();
      way->posBegin = VectorUtil::V3toV2(from);
    }
    way->posEnd.push_back(VectorUtil::V3toV2(to));
  }
  void Stands(int64_t id, Vec3 place) {
    goal = std::nullopt;
    way = nullptr;
    stop = std::make_shared<msg::CSStageMoveStop>();
    stop->sendId = id;
    stop->posEnd = VectorUtil::V3toV2(place);
  }
  void Tell() {
    const float now = host::Time().Real();
    if ((!way && !stop) || now < next) return;
    if (Functions::Scene::IsWaitingEnterResult.SafeInvoke()) return;  // for the server he is on the next stage already
    next = now + pause;
    if (way) Functions::Net::Send.SafeInvoke(std::exchange(way, nullptr));
    if (stop) Functions::Net::Send.SafeInvoke(std::exchange(stop, nullptr));
  }
};

}  // namespace

Delegate<void()> ReportWalk(const Ref<IActorEntity>& hero, int64_t id) {
  const auto news = std::make_shared<News>();
  const auto stands = [news, hero, id] { news->Stands(id, hero->Position()); };
  hero->OnUserMoveTo([news](Vec3 from, Vec3 to) { news->Walks(from, to); });
  hero->OnUserStopMove(stands);
  hero->OnUpdate([news] { news->Tell(); });
  return [news, hero, stands] { news->goal ? news->Walks(hero->Position(), *news->goal) : stands(); };
}

}  // namespace velmora::Game::Stage
