#include "protocol/untyped_message.h"

#include "protocol/codec.h"

namespace velmora::MsgUtils {

namespace {

constexpr MessageType readerType{"MsgbaseReader", 0, {}, &Make<MsgbaseReader>, &AddTo<MsgbaseReader>};
constexpr MessageType writerType{"MsgbaseWriter", 0, {}, nullptr, nullptr};

/// How a C++ type stands in a field.
struct Form {
  Kind kind;
  Wire wire;
};
template <class T>
constexpr Form formOf{Kind::Record, Wire::Delimited};
template <>
constexpr Form formOf<std::string>{Kind::Text, Wire::Delimited};
template <>
constexpr Form formOf<int32_t>{Kind::Int32, Wire::Varint};
template <>
constexpr Form formOf<int64_t>{Kind::Int64, Wire::Varint};
template <>
constexpr Form formOf<bool>{Kind::Bool, Wire::Varint};
template <>
constexpr Form formOf<float>{Kind::Float, Wire::Fixed32};
template <>
constexpr Form formOf<double>{Kind::Double, Wire::Fixed64};

template <class T>
uint32_t KeyOf(int32_t tag) {
  if (tag <= 0 || tag >= 1 << 29) throw std::out_of_range("No field has the tag " + std::to_string(tag));
  return static_cast<uint32_t>(tag) << 3 | static_cast<uint32_t>(formOf<T>.wire);
}

template <class T, class Member>
Member Read(const msg_base& message, int32_t tag, Rule rule) {
  Member member;
  const Field field{.kind = formOf<T>.kind, .rule = rule, .key = KeyOf<T>(tag), .record = &readerType};
  if (const Bytes* fields = message.GetExtensionObject()) ReadField(*fields, field, &member);
  return member;
}
template <class T>
std::vector<T> All(const msg_base& message, int32_t tag) {
  return Read<T, std::vector<T>>(message, tag, Rule::Repeated);
}
template <class T>
T Last(const msg_base& message, int32_t tag) {
  const std::vector<T> values = All<T>(message, tag);
  return values.empty() ? T() : values.back();
}

/// `value` is a `T` or a list of them.
template <class T, class Value>
void Append(msg_base& message, int32_t tag, const Value& value) {
  Writer writer;
  const std::span<const uint8_t> fields = writer.From(writer.Put(writer.End(), KeyOf<T>(tag), value));
  Bytes& store = *message.GetExtensionObject(true);
  store.insert(store.end(), fields.begin(), fields.end());
}

}  // namespace

const MessageType& MsgbaseReader::_type() const {
  return readerType;
}
const MessageType& MsgbaseWriter::_type() const {
  return writerType;
}

std::optional<std::string> MsgbaseReader::ReadString(int32_t key) const {
  std::vector<std::string> values = ReadStringArray(key);
  if (values.empty()) return std::nullopt;
  return std::move(values.back());
}
int32_t MsgbaseReader::ReadInt(int32_t key) const {
  return Last<int32_t>(*this, key);
}
int64_t MsgbaseReader::ReadLong(int32_t key) const {
  return Last<int64_t>(*this, key);
}
float MsgbaseReader::ReadFloat(int32_t key) const {
  return Last<float>(*this, key);
}
double MsgbaseReader::ReadDouble(int32_t key) const {
  return Last<double>(*this, key);
}
bool MsgbaseReader::ReadBool(int32_t key) const {
  return Last<bool>(*this, key);
}
Nested<MsgbaseReader> MsgbaseReader::ReadObject(int32_t key) const {
  return Read<MsgbaseReader, Nested<MsgbaseReader>>(*this, key, Rule::Optional);
}

std::vector<std::string> MsgbaseReader::ReadStringArray(int32_t key) const {
  return All<std::string>(*this, key);
}
std::vector<int32_t> MsgbaseReader::ReadIntArray(int32_t key) const {
  return All<int32_t>(*this, key);
}
std::vector<int64_t> MsgbaseReader::ReadLongArray(int32_t key) const {
  return All<int64_t>(*this, key);
}
std::vector<float> MsgbaseReader::ReadFloatArray(int32_t key) const {
  return All<float>(*this, key);
}
std::vector<double> MsgbaseReader::ReadDoubleArray(int32_t key) const {
  return All<double>(*this, key);
}
std::vector<bool> MsgbaseReader::ReadBoolArray(int32_t key) const {
  return All<bool>(*this, key);
}
std::vector<MsgbaseReader> MsgbaseReader::ReadObjectArray(int32_t key) const {
  return All<MsgbaseReader>(*this, key);
}

void MsgbaseWriter::WriteString(int32_t key, const std::string& value) {
  Append<std::string>(*this, key, value);
}
void MsgbaseWriter::WriteInt(int32_t key, int32_t value) {
  Append<int32_t>(*this, key, value);
}
void MsgbaseWriter::WriteLong(int32_t key, int64_t value) {
  Append<int64_t>(*this, key, value);
}
void MsgbaseWriter::WriteFloat(int32_t key, float value) {
  Append<float>(*this, key, value);
}
void MsgbaseWriter::WriteDouble(int32_t key, double value) {
  Append<double>(*this, key, value);
}
void MsgbaseWriter::WriteBool(int32_t key, bool value) {
  Append<bool>(*this, key, value);
}
void MsgbaseWriter::WriteObject(int32_t key, const MsgbaseWriter& obj) {
  Append<MsgbaseWriter>(*this, key, obj);
}

void MsgbaseWriter::WriteStringArray(int32_t key, const std::vector<std::string>& values) {
  Append<std::string>(*this, key, values);
}
void MsgbaseWriter::WriteIntArray(int32_t key, const std::vector<int32_t>& values) {
  Append<int32_t>(*this, key, values);
}
void MsgbaseWriter::WriteLongArray(int32_t key, const std::vector<int64_t>& values) {
  Append<int64_t>(*this, key, values);
}
void MsgbaseWriter::WriteFloatArray(int32_t key, const std::vector<float>& values) {
  Append<float>(*this, key, values);
}
void MsgbaseWriter::WriteDoubleArray(int32_t key, const std::vector<double>& values) {
  Append<double>(*this, key, values);
}
void MsgbaseWriter::WriteBoolArray(int32_t key, const std::vector<bool>& values) {
  Append<bool>(*this, key, values);
}
void MsgbaseWriter::WriteObjectArray(int32_t key, const std::vector<MsgbaseWriter>& objs) {
  Append<MsgbaseWriter>(*this, key, objs);
}

}  // namespace velmora::MsgUtils
