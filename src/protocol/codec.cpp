#include "protocol/codec.h"

#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/wire_format_lite.h>

#include <cstring>
#include <limits>
#include <optional>
#include <string>

#include "protocol/nested.h"

namespace velmora::MsgUtils {

using google::protobuf::internal::WireFormatLite;
using google::protobuf::io::CodedInputStream;
using google::protobuf::io::CodedOutputStream;

namespace {

using Body = std::span<const uint8_t>;

constexpr int maxDepth = 100;  // records that hold records of their own class could go on without end

WireFormatLite::WireType WireTypeOf(Kind kind) {
  switch (kind) {
    case Kind::Float:
      return WireFormatLite::WIRETYPE_FIXED32;
    case Kind::Double:
      return WireFormatLite::WIRETYPE_FIXED64;
    case Kind::Text:
    case Kind::Bytes:
    case Kind::Record:
      return WireFormatLite::WIRETYPE_LENGTH_DELIMITED;
    default:
      return WireFormatLite::WIRETYPE_VARINT;
  }
}

void CheckMember(const Field& field, int32_t value) {
  if (!std::ranges::binary_search(*field.members, value)) {
    throw BadMessage(std::string(field.name) + " has no member " + std::to_string(value));
  }
}

template <class T>
T& As(void* member) {
  return *static_cast<T*>(member);
}
template <class T>
const T& As(const void* member) {
  return *static_cast<const T*>(member);
}

}  // namespace

/// Reads and writes records of all classes by their fields. The only one who reaches into `Nested`.
class Codec {
 public:
  static void Read(Body body, msg_base& message, int depth);
  static void ReadField(CodedInputStream& in, const Field& field, uint32_t key, void* member, int depth);
  static const msg_base* Held(const AnyNested& nested) { return nested.held_.get(); }
};

namespace {

// ---- Reading ----

void Check(bool wellFormed) {
  if (!wellFormed) throw BadMessage("The body of a message is cut off or no message at all");
}

Body Left(CodedInputStream& in) {
  const void* data = nullptr;
  int size = 0;
  in.GetDirectBufferPointerInline(&data, &size);
  return {static_cast<const uint8_t*>(data), static_cast<size_t>(size)};
}

Body Value(CodedInputStream& in) {
  uint32_t size = 0;
  Check(in.ReadVarint32(&size));
  const Body left = Left(in);
  Check(size <= left.size() && in.Skip(static_cast<int>(size)));
  return left.first(size);
}

uint64_t Varint(CodedInputStream& in) {
  uint64_t value = 0;
  Check(in.ReadVarint64(&value));
  return value;
}

template <class T>
void Put(const Field& field, void* member, T value) {
  if (field.rule == Rule::Repeated) {
    As<std::vector<T>>(member).push_back(std::move(value));
  } else {
    As<T>(member) = std::move(value);
  }
}

/// How many elements of a list follow each other, after the key of the first.
size_t CountRun(Body left, uint32_t key) {
  CodedInputStream ahead(left.data(), static_cast<int>(left.size()));
  size_t count = 0;
  do {
    Value(ahead);
    ++count;
  } while (ahead.ExpectTag(key));
  return count;
}

}  // namespace

void Codec::ReadField(CodedInputStream& in, const Field& field, uint32_t key, void* member, int depth) {
  switch (field.kind) {
    case Kind::Int32:
      return Put(field, member, static_cast<int32_t>(Varint(in)));
    case Kind::Int64:
      return Put(field, member, static_cast<int64_t>(Varint(in)));
    case Kind::Bool:
      return Put(field, member, Varint(in) != 0);
    case Kind::Enum: {
      const auto value = static_cast<int32_t>(Varint(in));
      CheckMember(field, value);
      std::memcpy(member, &value, sizeof(value));
      return;
    }
    case Kind::Float: {
      uint32_t bits = 0;
      Check(in.ReadLittleEndian32(&bits));
      return Put(field, member, std::bit_cast<float>(bits));
    }
    case Kind::Double: {
      uint64_t bits = 0;
      Check(in.ReadLittleEndian64(&bits));
      return Put(field, member, std::bit_cast<double>(bits));
    }
    case Kind::Text: {
      const std::string_view text = AsText(Value(in));
      if (field.rule == Rule::Required) {
        As<std::optional<std::string>>(member) = text;
      } else {
        Put(field, member, std::string(text));
      }
      return;
    }
    case Kind::Bytes: {
      const Body bytes = Value(in);
      As<std::optional<Bytes>>(member).emplace(bytes.begin(), bytes.end());
      return;
    }
    case Kind::Record: {
      if (field.rule == Rule::Repeated) {
        size_t count = CountRun(Left(in), key);
        while (true) {
          Read(Value(in), field.record->list->add(member, count), depth + 1);
          if (--count == 0) return;
          in.ExpectTag(key);
        }
      }
      std::unique_ptr<msg_base>& held = As<AnyNested>(member).held_;
      if (!held) held = field.record->make();
      return Read(Value(in), *held, depth + 1);
    }
    case Kind::None:
      break;
  }
}

namespace {

bool Fits(const Field& field, uint32_t key) {
  return field.kind != Kind::None && WireFormatLite::GetTagWireType(key) == WireTypeOf(field.kind);
}

}  // namespace

void Codec::Read(Body body, msg_base& message, int depth) {
  if (depth > maxDepth) throw BadMessage("Records stand in each other without end");
  const std::span<const Field> fields = message._type().fields;
  CodedInputStream in(body.data(), static_cast<int>(body.size()));
  for (Body left = body; !left.empty(); left = Left(in)) {
    const uint32_t key = in.ReadTag();
    const uint32_t tag = key >> 3;
    Check(tag != 0);
    if (tag <= fields.size()) {
      const Field& field = fields[tag - 1];
      if (Fits(field, key)) {
        ReadField(in, field, key, reinterpret_cast<std::byte*>(&message) + field.offset, depth);
        continue;
      }
    }
    Check(WireFormatLite::SkipField(&in, key));
    Bytes& undeclared = *message.GetExtensionObject(true);
    undeclared.insert(undeclared.end(), left.data(), left.data() + left.size() - Left(in).size());
  }
}

void ReadField(Body body, int32_t tag, const Field& field, void* member) {
  CodedInputStream in(body.data(), static_cast<int>(body.size()));
  while (!Left(in).empty()) {
    const uint32_t key = in.ReadTag();
    if (WireFormatLite::GetTagFieldNumber(key) == tag && Fits(field, key)) {
      Codec::ReadField(in, field, key, member, 0);
    } else {
      Check(WireFormatLite::SkipField(&in, key));
    }
  }
}

void Decode(Body body, msg_base& message) {
  if (body.size() > std::numeric_limits<int>::max()) throw BadMessage("The body of a message is too long");
  Codec::Read(body, message, 0);
}

// ---- Writing ----

namespace {

/// Writes from the last byte to the first, so that the length of a record is known when its turn comes.
class Writer {
 public:
  void Message(const msg_base& message);
  void Member(const Field& field, size_t tag, const void* member);
  Body Written() const { return {at_, end_}; }

 private:
  /// `write` puts the bytes of one value.
  template <class T, class Write>
  void Numbers(const Field& field, size_t tag, const void* member, Write write);
  void Record(const msg_base& record);

  void Varint(uint64_t value) {
    uint8_t* const at = Take(CodedOutputStream::VarintSize64(value));
    CodedOutputStream::WriteVarint64ToArray(value, at);
  }
  void Raw(const void* data, size_t size) {
    if (size) std::memcpy(Take(size), data, size);
  }
  void Delimited(const void* data, size_t size) {
    Raw(data, size);
    Varint(size);
  }
  void Key(const Field& field, size_t tag) { Varint(tag << 3 | WireTypeOf(field.kind)); }

  uint8_t* Take(size_t size) {
    if (static_cast<size_t>(at_ - begin_) < size) Grow(size);
    return at_ -= size;
  }
  void Grow(size_t more);

  uint8_t small_[1024];
  std::unique_ptr<uint8_t[]> large_;
  uint8_t* begin_ = small_;
  uint8_t* end_ = small_ + sizeof(small_);
  uint8_t* at_ = end_;
};

void Writer::Grow(size_t more) {
  const Body written = Written();
  const size_t room = 4 * (written.size() + more);
  auto larger = std::make_unique_for_overwrite<uint8_t[]>(room);
  begin_ = larger.get();
  end_ = begin_ + room;
  at_ = end_ - written.size();
  std::memcpy(at_, written.data(), written.size());
  large_ = std::move(larger);
}

template <class T, class Write>
void Writer::Numbers(const Field& field, size_t tag, const void* member, Write write) {
  if (field.rule == Rule::Repeated) {
    const auto& list = As<std::vector<T>>(member);
    for (size_t i = list.size(); i-- > 0;) {
      write(list[i]);
      Key(field, tag);
    }
  } else if (const T value = As<T>(member); value != T() || field.rule == Rule::Required) {
    write(value);
    Key(field, tag);
  }
}

void Writer::Record(const msg_base& record) {
  const size_t behind = Written().size();
  Message(record);
  Varint(Written().size() - behind);
}

void Writer::Member(const Field& field, size_t tag, const void* member) {
  switch (field.kind) {
    case Kind::None:
      return;
    case Kind::Int32:
      return Numbers<int32_t>(field, tag, member, [this](int64_t value) { Varint(value); });
    case Kind::Int64:
      return Numbers<int64_t>(field, tag, member, [this](int64_t value) { Varint(value); });
    case Kind::Bool:
      return Numbers<bool>(field, tag, member, [this](bool value) { Varint(value); });
    case Kind::Float:
      return Numbers<float>(field, tag, member, [this](float value) { Raw(&value, sizeof(value)); });
    case Kind::Double:
      return Numbers<double>(field, tag, member, [this](double value) { Raw(&value, sizeof(value)); });
    case Kind::Enum: {
      int32_t value = 0;
      std::memcpy(&value, member, sizeof(value));
      if (value == field.initial && field.rule != Rule::Required) return;
      CheckMember(field, value);
      Varint(static_cast<int64_t>(value));
      return Key(field, tag);
    }
    case Kind::Text: {
      if (field.rule == Rule::Repeated) {
        const auto& list = As<std::vector<std::string>>(member);
        for (size_t i = list.size(); i-- > 0;) {
          Delimited(list[i].data(), list[i].size());
          Key(field, tag);
        }
        return;
      }
      const std::string* text = nullptr;
      if (field.rule == Rule::Required) {
        const auto& held = As<std::optional<std::string>>(member);
        text = held ? &*held : nullptr;
      } else if (!As<std::string>(member).empty()) {
        text = &As<std::string>(member);
      }
      if (!text) return;
      Delimited(text->data(), text->size());
      return Key(field, tag);
    }
    case Kind::Bytes: {
      const auto& bytes = As<std::optional<Bytes>>(member);
      if (!bytes) return;
      Delimited(bytes->data(), bytes->size());
      return Key(field, tag);
    }
    case Kind::Record: {
      if (field.rule == Rule::Repeated) {
        const RecordList& list = *field.record->list;
        for (size_t i = list.size(member); i-- > 0;) {
          Record(list.at(member, i));
          Key(field, tag);
        }
      } else if (const msg_base* record = Codec::Held(As<AnyNested>(member))) {
        Record(*record);
        Key(field, tag);
      }
    }
  }
}

void Writer::Message(const msg_base& message) {
  if (const Bytes* undeclared = message.GetExtensionObject()) Raw(undeclared->data(), undeclared->size());
  const std::span<const Field> fields = message._type().fields;
  const auto* start = reinterpret_cast<const std::byte*>(&message);
  for (size_t tag = fields.size(); tag > 0; --tag) {
    const Field& field = fields[tag - 1];
    Member(field, tag, start + field.offset);
  }
}

}  // namespace

void Encode(const msg_base& message, Bytes& out) {
  Writer writer;
  writer.Message(message);
  out.insert(out.end(), writer.Written().begin(), writer.Written().end());
}

void WriteField(int32_t tag, const Field& field, const void* member, Bytes& out) {
  Writer writer;
  writer.Member(field, tag, member);
  out.insert(out.end(), writer.Written().begin(), writer.Written().end());
}

Bytes Encode(const msg_base& message) {
  Bytes out;
  Encode(message, out);
  return out;
}

}  // namespace velmora::MsgUtils
