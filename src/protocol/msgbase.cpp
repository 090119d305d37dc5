#include "protocol/msgbase.h"

#include "protocol/codec.h"

namespace velmora::MsgUtils {

namespace {

constexpr MessageType readerType{"MsgbaseReader", 0, {}, &Make<MsgbaseReader>, &listOf<MsgbaseReader>};
constexpr MessageType writerType{"MsgbaseWriter", 0, {}, nullptr, nullptr};

template <class T>
std::vector<T> All(const msg_base& message, int32_t key, Kind kind) {
  std::vector<T> values;
  if (const Bytes* fields = message.GetExtensionObject()) {
    ReadField(*fields, key, {.kind = kind, .rule = Rule::Repeated, .record = &readerType}, &values);
  }
  return values;
}

template <class T>
T Last(const std::vector<T>& values) {
  return values.empty() ? T() : values.back();
}

template <class T>
void Append(msg_base& message, int32_t key, Kind kind, const std::vector<T>& values) {
  WriteField(key, {.kind = kind, .rule = Rule::Repeated}, &values, *message.GetExtensionObject(true));
}

// On the wire a record is a text: its length, then its bytes.
std::string AsField(const MsgbaseWriter& obj) {
  return std::string(AsText(Encode(obj)));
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
  return Last(ReadIntArray(key));
}
int64_t MsgbaseReader::ReadLong(int32_t key) const {
  return Last(ReadLongArray(key));
}
float MsgbaseReader::ReadFloat(int32_t key) const {
  return Last(ReadFloatArray(key));
}
double MsgbaseReader::ReadDouble(int32_t key) const {
  return Last(ReadDoubleArray(key));
}
bool MsgbaseReader::ReadBool(int32_t key) const {
  return Last(ReadBoolArray(key));
}
Nested<MsgbaseReader> MsgbaseReader::ReadObject(int32_t key) const {
  Nested<MsgbaseReader> object;
  if (const Bytes* fields = GetExtensionObject()) {
    ReadField(*fields, key, {.kind = Kind::Record, .record = &readerType}, &object);
  }
  return object;
}

std::vector<std::string> MsgbaseReader::ReadStringArray(int32_t key) const {
  return All<std::string>(*this, key, Kind::Text);
}
std::vector<int32_t> MsgbaseReader::ReadIntArray(int32_t key) const {
  return All<int32_t>(*this, key, Kind::Int32);
}
std::vector<int64_t> MsgbaseReader::ReadLongArray(int32_t key) const {
  return All<int64_t>(*this, key, Kind::Int64);
}
std::vector<float> MsgbaseReader::ReadFloatArray(int32_t key) const {
  return All<float>(*this, key, Kind::Float);
}
std::vector<double> MsgbaseReader::ReadDoubleArray(int32_t key) const {
  return All<double>(*this, key, Kind::Double);
}
std::vector<bool> MsgbaseReader::ReadBoolArray(int32_t key) const {
  return All<bool>(*this, key, Kind::Bool);
}
std::vector<MsgbaseReader> MsgbaseReader::ReadObjectArray(int32_t key) const {
  return All<MsgbaseReader>(*this, key, Kind::Record);
}

void MsgbaseWriter::WriteString(int32_t key, std::string value) {
  WriteStringArray(key, {std::move(value)});
}
void MsgbaseWriter::WriteInt(int32_t key, int32_t value) {
  WriteIntArray(key, {value});
}
void MsgbaseWriter::WriteLong(int32_t key, int64_t value) {
  WriteLongArray(key, {value});
}
void MsgbaseWriter::WriteFloat(int32_t key, float value) {
  WriteFloatArray(key, {value});
}
void MsgbaseWriter::WriteDouble(int32_t key, double value) {
  WriteDoubleArray(key, {value});
}
void MsgbaseWriter::WriteBool(int32_t key, bool value) {
  WriteBoolArray(key, {value});
}
void MsgbaseWriter::WriteObject(int32_t key, const MsgbaseWriter& obj) {
  WriteString(key, AsField(obj));
}

void MsgbaseWriter::WriteStringArray(int32_t key, const std::vector<std::string>& values) {
  Append(*this, key, Kind::Text, values);
}
void MsgbaseWriter::WriteIntArray(int32_t key, const std::vector<int32_t>& values) {
  Append(*this, key, Kind::Int32, values);
}
void MsgbaseWriter::WriteLongArray(int32_t key, const std::vector<int64_t>& values) {
  Append(*this, key, Kind::Int64, values);
}
void MsgbaseWriter::WriteFloatArray(int32_t key, const std::vector<float>& values) {
  Append(*this, key, Kind::Float, values);
}
void MsgbaseWriter::WriteDoubleArray(int32_t key, const std::vector<double>& values) {
  Append(*this, key, Kind::Double, values);
}
void MsgbaseWriter::WriteBoolArray(int32_t key, const std::vector<bool>& values) {
  Append(*this, key, Kind::Bool, values);
}
void MsgbaseWriter::WriteObjectArray(int32_t key, const std::vector<MsgbaseWriter>& objs) {
  for (const MsgbaseWriter& obj : objs) WriteObject(key, obj);
}

}  // namespace velmora::MsgUtils
