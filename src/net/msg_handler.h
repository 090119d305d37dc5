#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <span>
#include <unordered_map>

#include "base/delegate.h"
#include "base/value.h"
#include "protocol/msg_base.h"

namespace velmora {

namespace host {
class Domain;
}

namespace MsgUtils {

using MsgAction = Delegate<void(std::shared_ptr<msg_base> msg)>;
using ScriptMsgAction = Delegate<void(Value msg)>;

/// Who hears which received message: native handlers get the decoded message, script handlers the object that the
/// scripts' own parser makes of it. Handlers are registered and called on the main thread; the parse operations run on
/// the socket thread, and only for ids that somebody has registered.
class MsgHandler {
 public:
  /// A handler is held once for each id; registered again, it moves to the end.
  static void Reg(int msgid, const MsgAction& func);
  static void UnReg(int msgid, const MsgAction& func);
  static void RegIL(int msgid, const ScriptMsgAction& func);
  static void UnRegIL(int msgid, const ScriptMsgAction& func);

  /// None when nobody has registered for the id. Throws for a damaged body.
  static std::shared_ptr<msg_base> ParseMessage(int msgid, std::span<const uint8_t> body);
  static Value ParseILMesage(int msgid, std::span<const uint8_t> body);

  static void Call(int msgid, const std::shared_ptr<msg_base>& msg);
  static void CallIL(int msgid, const Value& msg);

  /// The loaded scripts, whose class "Game.Message.MsgParser" parses for them; none before they are loaded.
  static inline std::atomic<const host::Domain*> Scripts = nullptr;

 private:
  template <class Action>
  class Table {
   public:
    void Add(int msgid, const Action& func) {
      std::lock_guard lock(mutex_);
      Action& handlers = handlers_[msgid];
      handlers -= func;
      handlers += func;
    }
    void Remove(int msgid, const Action& func) {
      std::lock_guard lock(mutex_);
      if (const auto found = handlers_.find(msgid); found != handlers_.end()) found->second -= func;
    }
    bool Has(int msgid) {
      std::lock_guard lock(mutex_);
      return handlers_.contains(msgid);
    }
    Action Get(int msgid) {
      std::lock_guard lock(mutex_);
      const auto found = handlers_.find(msgid);
      return found == handlers_.end() ? Action() : found->second;
    }

   private:
    std::mutex mutex_;
    std::unordered_map<int, Action> handlers_;  // an id without handlers left still counts as known
  };
  static inline Table<MsgAction> _dict;
  static inline Table<ScriptMsgAction> ilDict;
};

}  // namespace MsgUtils
}  // namespace velmora
