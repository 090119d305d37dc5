#include "app/main.h"

#include "host/script/domain.h"
#include "ui_content/loading_ui_logic.h"

namespace velmora {

Main::Main() = default;
Main::~Main() = default;

void Main::PushMsg(int msgId) {
  if (UseMsgRecorder && Inst) Inst->_msgRecorder.Push(msgId);
}

}  // namespace velmora
