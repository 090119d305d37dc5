#include "action/types.h"

#include "action/acts/act_event.h"
#include "action/acts/act_text.h"

namespace velmora {

using namespace Engine::Implement;

void DescribeActs() {
  ActComponent::Describe();
  ActText::Describe();
  ActEvent::Describe();
}

}  // namespace velmora
