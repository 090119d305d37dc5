/*
 * Hands the name and parameter of an event to the game through `EngineDelegate::OnActEvent` when
 * it is due, and on request at its end.
 */
#include "action/acts/act_event.h"

#include "action/acts/engine_delegate.h"
#include "base/describe.h"
#include "scene/entity/entity.h"

namespace velmora::Engine::Implement {

void ActEvent::OnTrigger() {
  Enable(false);
  EngineDelegate::OnActEvent(Entity(), EventName, EventParam, true);
}

void ActEvent::TellEnd() {
  // `End` clears `hasTriggered` only after this call, so an event that has fired is silent the
  // first time.
  if (DestoryRun && !hasTriggered) EngineDelegate::OnActEvent(Entity(), EventName, EventParam, false);
}

void ActEvent::Describe() {
  velmora::Describe<ActEvent>("Engine.Implement.ActEvent")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::Event))
      .Field("EventName", &ActEvent::EventName)
      .Field("EventParam", &ActEvent::EventParam)
      .Field("DestoryRun", &ActEvent::DestoryRun);
}

}  // namespace velmora::Engine::Implement
