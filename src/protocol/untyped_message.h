#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "protocol/nested.h"

// Messages without a class of their own: their fields go by tag.
namespace velmora::MsgUtils {

/// What a body becomes whose id names no server message. A field that comes with another wire type than the asked
/// one counts as absent. A text or record that is no good throws `BadMessage` when it is read, not before.
class MsgbaseReader : public msg_base {
 public:
  // The last value with that tag; zero or nothing when there is none.
  std::optional<std::string> ReadString(int32_t key) const;
  int32_t ReadInt(int32_t key) const;
  int64_t ReadLong(int32_t key) const;
  float ReadFloat(int32_t key) const;
  double ReadDouble(int32_t key) const;
  bool ReadBool(int32_t key) const;
  /// All records with that tag as one: the fields of the first, then those of the next.
  Nested<MsgbaseReader> ReadObject(int32_t key) const;

  // All values with that tag in their order of arrival.
  std::vector<std::string> ReadStringArray(int32_t key) const;
  std::vector<int32_t> ReadIntArray(int32_t key) const;
  std::vector<int64_t> ReadLongArray(int32_t key) const;
  std::vector<float> ReadFloatArray(int32_t key) const;
  std::vector<double> ReadDoubleArray(int32_t key) const;
  std::vector<bool> ReadBoolArray(int32_t key) const;
  std::vector<MsgbaseReader> ReadObjectArray(int32_t key) const;

  const MessageType& _type() const override;
};

/// A message to send whose id and fields are chosen at run time. Each call appends; nothing is left out for being
/// zero or empty.
class MsgbaseWriter : public msg_base {
 public:
  explicit MsgbaseWriter(int32_t msgid) : msgId_(msgid) {}

  int32_t MsgId() const { return msgId_; }
  void MsgId(int32_t value) { msgId_ = value; }
  int32_t _msgid() const override { return msgId_; }

  void WriteString(int32_t key, const std::string& value);
  void WriteInt(int32_t key, int32_t value);
  void WriteLong(int32_t key, int64_t value);
  void WriteFloat(int32_t key, float value);
  void WriteDouble(int32_t key, double value);
  void WriteBool(int32_t key, bool value);
  void WriteObject(int32_t key, const MsgbaseWriter& obj);

  void WriteStringArray(int32_t key, const std::vector<std::string>& values);
  void WriteIntArray(int32_t key, const std::vector<int32_t>& values);
  void WriteLongArray(int32_t key, const std::vector<int64_t>& values);
  void WriteFloatArray(int32_t key, const std::vector<float>& values);
  void WriteDoubleArray(int32_t key, const std::vector<double>& values);
  void WriteBoolArray(int32_t key, const std::vector<bool>& values);
  void WriteObjectArray(int32_t key, const std::vector<MsgbaseWriter>& objs);

  const MessageType& _type() const override;

 private:
  int32_t msgId_;
};

}  // namespace velmora::MsgUtils
