#pragma once

#include <memory>

#include "host/tree/component.h"
#include "net/msg_recorder.h"

namespace velmora {

namespace host {
class Domain;
}
class LoadingUILogic;

/// The start-up component: brings the client up step by step, and holds what the steps hand on.
class Main : public host::Component {
 public:
  static inline Ref<Main> Inst;
  Main();
  ~Main() override;
  void Start() override { Inst = this; }

  /// The scripts of this run; none before they are loaded.
  host::Domain* AppDomain() const { return appdomain.get(); }
  /// Tells the domain what scripts may derive from, pass as callbacks and call. Before any script runs.
  static void VettoInitScriptRuntime(host::Domain& domain);

  /// The entry configuration is applied: the engine may start.
  virtual void VettoinitEngine() {}
  /// The scripts are loaded: they may take over.
  virtual void VettoOnFinishLoadDynamicDLL() {}

  /// Counts a delivered message of the game server.
  static void PushMsg(int msgId);
  static inline bool UseMsgRecorder = true;

  int useJIT = 0;  // how the scripts are translated: a `host::Jit`
  std::unique_ptr<host::Domain> appdomain;
  std::shared_ptr<LoadingUILogic> loadingLogic;  // the start-up loading screen; none once the login has loaded

 private:
  MsgRecorder _msgRecorder;
};

}  // namespace velmora
