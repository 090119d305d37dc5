#include "protocol/msg_base.h"

#include "protocol/message_type.h"
#include "protocol/nested.h"

namespace velmora::MsgUtils {

msg_base::msg_base(const msg_base& other)
    : Tracked(other), undeclared_(other.undeclared_ ? std::make_unique<Bytes>(*other.undeclared_) : nullptr) {}

msg_base& msg_base::operator=(const msg_base& other) {
  undeclared_ = other.undeclared_ ? std::make_unique<Bytes>(*other.undeclared_) : nullptr;
  return *this;
}

Bytes* msg_base::GetExtensionObject(bool createIfMissing) {
  if (!undeclared_ && createIfMissing) undeclared_ = std::make_unique<Bytes>();
  return undeclared_.get();
}

int32_t msg_base::_msgid() const {
  return _type().id;
}

msg_base& AnyNested::Held() const {
  if (!held_) throw Missing("The message came without this record");
  return *held_;
}

}  // namespace velmora::MsgUtils
