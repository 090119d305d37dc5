#pragma once

#include <memory>
#include <mutex>
#include <span>
#include <unordered_map>

#include "base/delegate.h"
#include "base/value.h"
#include "protocol/msg_base.h"

namespace velmora::MsgUtils {

using MsgAction = Delegate<void(const msg_base& msg)>;
using ScriptMsgAction = Delegate<void(const Value& msg)>;

/// Who hears which received message. Native handlers get the message's own class, script handlers the object that the
/// scripts' parser makes of the same body. Handlers are registered and called on the main thread; the socket thread
/// decodes, and only what somebody has registered for.
class MsgHandler {
 public:
  // An id holds a handler once; registered again, it moves to the end.
  static void Reg(int msgid, const MsgAction& func) { natives_.Add(msgid, func); }
  static void UnReg(int msgid, const MsgAction& func) { natives_.Remove(msgid, func); }
  static void RegIL(int msgid, const ScriptMsgAction& func) { scripts_.Add(msgid, func); }
  static void UnRegIL(int msgid, const ScriptMsgAction& func) { scripts_.Remove(msgid, func); }

  // None for an id that nobody has registered for. What cannot be decoded throws.
  static std::unique_ptr<msg_base> ParseMessage(int msgid, std::span<const uint8_t> body);
  static Value ParseILMesage(int msgid, std::span<const uint8_t> body);

  static void Call(int msgid, const msg_base& msg) { natives_.Of(msgid)(msg); }
  static void CallIL(int msgid, const Value& msg) { scripts_.Of(msgid)(msg); }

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
      if (const auto known = handlers_.find(msgid); known != handlers_.end()) known->second -= func;
    }
    /// Also when all its handlers are gone.
    bool Knows(int msgid) const {
      std::lock_guard lock(mutex_);
      return handlers_.contains(msgid);
    }
    Action Of(int msgid) const {
      std::lock_guard lock(mutex_);
      const auto known = handlers_.find(msgid);
      return known == handlers_.end() ? Action() : known->second;
    }

   private:
    mutable std::mutex mutex_;
    std::unordered_map<int, Action> handlers_;
  };

  static inline Table<MsgAction> natives_;
  static inline Table<ScriptMsgAction> scripts_;
};

}  // namespace velmora::MsgUtils
