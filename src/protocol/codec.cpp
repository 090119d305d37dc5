#include "protocol/codec.h"

#include <cstring>
#include <limits>
#include <optional>
#include <string>

#include "protocol/nested.h"

namespace velmora::MsgUtils {

msg_base& HeldOrMade(AnyNested& nested, const MessageType& type) {
  if (!nested.held_) nested.held_ = type.make();
  return *nested.held_;
}

namespace {

constexpr int maxDepth = 100;  // records that hold records of their own class could go on without end

// ---- Reading ----

void Check(bool wellFormed) {
  if (!wellFormed) [[unlikely]]
    throw BadMessage("The body of a message is cut off or no message at all");
}

/// What is left of a body. Each function takes something from its front.
struct Input {
  const uint8_t* at;
  const uint8_t* end;

  explicit Input(std::span<const uint8_t> body) : at(body.data()), end(at + body.size()) {}

  bool Empty() const { return at == end; }

  uint64_t Varint() { return at != end && *at < 0x80 ? *at++ : LongVarint(); }

  /// A key or a length: these have 32 bits.
  uint64_t Short() {
    const uint8_t* const start = at;
    const uint64_t value = Varint();
    Check(at - start <= 5);
    return value;
  }

  std::span<const uint8_t> Raw(uint64_t size) {
    Check(size <= static_cast<size_t>(end - at));
    at += size;
    return {at - size, at};
  }
  std::span<const uint8_t> Delimited() { return Raw(Short()); }

  template <class T>
  T Fixed() {
    T value;
    std::memcpy(&value, Raw(sizeof(value)).data(), sizeof(value));
    return value;
  }

  /// Passes over the value behind `key`.
  void Skip(uint64_t key, int depth);

 private:
  uint64_t LongVarint();
};

uint64_t Input::LongVarint() {
  uint64_t value = 0;
  for (int shift = 0; at != end && shift < 64; shift += 7) {
    const uint64_t byte = *at++;
    value |= (byte & 0x7F) << shift;
    if (byte < 0x80) return value;
  }
  throw BadMessage("A number in a message has no end");
}

void Input::Skip(uint64_t key, int depth) {
  Check(key >> 3 != 0 && depth <= maxDepth);
  switch (static_cast<Wire>(key & 7)) {
    case Wire::Varint:
      Varint();
      return;
    case Wire::Fixed64:
      Raw(8);
      return;
    case Wire::Delimited:
      Delimited();
      return;
    case Wire::StartGroup: {
      const uint64_t groupEnd = key + 1;  // the same tag, and `Wire::EndGroup`
      for (uint64_t inner = Short(); inner != groupEnd; inner = Short()) Skip(inner, depth + 1);
      return;
    }
    case Wire::Fixed32:
      Raw(4);
      return;
    default:
      Check(false);
  }
}

/// How many fields with the same key follow each other, after the key of the first.
size_t CountRun(Input in, uint32_t key) {
  size_t count = 0;
  do {
    in.Delimited();
    ++count;
  } while (!in.Empty() && in.Short() == key);
  return count;
}

template <class T>
T& As(void* member) {
  return *static_cast<T*>(member);
}

template <class T>
void Put(const Field& field, void* member, T value) {
  if (field.rule == Rule::Repeated) {
    As<std::vector<T>>(member).push_back(std::move(value));
  } else {
    As<T>(member) = std::move(value);
  }
}

void ReadFields(Input in, const MessageType& type, msg_base& message, int depth);

/// Reads the value behind the key of `field`.
void ReadValue(Input& in, const Field& field, void* member, int depth) {
  switch (field.kind) {
    case Kind::Int32:
      return Put(field, member, static_cast<int32_t>(in.Varint()));
    case Kind::Int64:
      return Put(field, member, static_cast<int64_t>(in.Varint()));
    case Kind::Bool:
      return Put(field, member, in.Varint() != 0);
    case Kind::Float:
      return Put(field, member, in.Fixed<float>());
    case Kind::Double:
      return Put(field, member, in.Fixed<double>());
    case Kind::Enum: {
      const auto value = static_cast<int32_t>(in.Varint());
      CheckMember(value, *field.members);
      std::memcpy(member, &value, sizeof(value));
      return;
    }
    case Kind::Text: {
      const std::string_view text = AsText(in.Delimited());
      if (field.rule == Rule::Required) {
        As<std::optional<std::string>>(member) = text;
      } else {
        Put(field, member, std::string(text));
      }
      return;
    }
    case Kind::Bytes: {
      const std::span<const uint8_t> bytes = in.Delimited();
      As<std::optional<Bytes>>(member).emplace(bytes.begin(), bytes.end());
      return;
    }
    case Kind::Record: {
      if (field.rule != Rule::Repeated) {
        msg_base& record = HeldOrMade(As<AnyNested>(member), *field.record);
        return ReadFields(Input(in.Delimited()), *field.record, record, depth + 1);
      }
      for (size_t left = CountRun(in, field.key); left > 0; --left) {
        ReadFields(Input(in.Delimited()), *field.record, field.record->add(member, left), depth + 1);
        if (left > 1) in.Short();  // the key of the next one
      }
      return;
    }
    case Kind::None:
      return;
  }
}

void ReadFields(Input in, const MessageType& type, msg_base& message, int depth) {
  if (depth > maxDepth) throw BadMessage("Records stand in each other without end");
  while (!in.Empty()) {
    const uint8_t* const start = in.at;
    const uint64_t key = in.Short();
    const uint64_t place = (key >> 3) - 1;
    if (place < type.fields.size() && type.fields[place].key == key) {
      const Field& field = type.fields[place];
      ReadValue(in, field, reinterpret_cast<std::byte*>(&message) + field.offset, depth);
    } else {
      in.Skip(key, depth);
      Bytes& store = *message.GetExtensionObject(true);
      store.insert(store.end(), start, in.at);
    }
  }
}

}  // namespace

void ReadField(std::span<const uint8_t> body, const Field& field, void* member) {
  Input in(body);
  while (!in.Empty()) {
    if (const uint64_t key = in.Short(); key == field.key) {
      ReadValue(in, field, member, 0);
    } else {
      in.Skip(key, 0);
    }
  }
}

void Decode(std::span<const uint8_t> body, msg_base& message) {
  if (body.size() > std::numeric_limits<int>::max()) throw BadMessage("The body of a message is too long");
  ReadFields(Input(body), message._type(), message, 0);
}

void CheckMember(int32_t value, const Members& members) {
  if (!std::ranges::binary_search(members, value)) {
    throw BadMessage("No member of the enumeration has the value " + std::to_string(value));
  }
}

// ---- Writing ----

namespace {

constexpr size_t numbersRoom = 32;  // more than a key, a length and a number

uint8_t* PutVarint(uint8_t* at, uint64_t value) {
  if (value < 0x80) {  // most keys and lengths
    *--at = static_cast<uint8_t>(value);
    return at;
  }
  at = PutVarint(at, value >> 7);  // the lowest seven bits come first
  *--at = static_cast<uint8_t>(value | 0x80);
  return at;
}

uint8_t* PutRaw(uint8_t* at, const void* data, size_t size) {
  at -= size;
  if (size) std::memcpy(at, data, size);
  return at;
}

}  // namespace

uint8_t* Writer::Put(uint8_t* at, uint32_t key, int64_t value) {
  return PutVarint(PutVarint(Room(at), value), key);
}

uint8_t* Writer::Put(uint8_t* at, uint32_t key, float value) {
  return PutVarint(PutRaw(Room(at), &value, sizeof(value)), key);
}

uint8_t* Writer::Put(uint8_t* at, uint32_t key, double value) {
  return PutVarint(PutRaw(Room(at), &value, sizeof(value)), key);
}

uint8_t* Writer::Put(uint8_t* at, uint32_t key, std::string_view text) {
  at = PutRaw(Room(at, text.size()), text.data(), text.size());
  return PutVarint(PutVarint(at, text.size()), key);
}

uint8_t* Writer::PutBytes(uint8_t* at, const Bytes& bytes) {
  return PutRaw(Room(at, bytes.size()), bytes.data(), bytes.size());
}

uint8_t* Writer::PutLength(uint8_t* at, uint32_t key, size_t behind) {
  const size_t length = end_ - at - behind;  // `Room` may move it all
  return PutVarint(PutVarint(Room(at), length), key);
}

/// Makes room for `size` bytes and the numbers before them.
uint8_t* Writer::Room(uint8_t* at, size_t size) {
  if (static_cast<size_t>(at - begin_) < size + numbersRoom) [[unlikely]]
    return Grow(at, size + numbersRoom);
  return at;
}

[[gnu::noinline]] uint8_t* Writer::Grow(uint8_t* at, size_t more) {
  const size_t written = end_ - at;
  const size_t room = 4 * (written + more);
  auto larger = std::make_unique_for_overwrite<uint8_t[]>(room);
  begin_ = larger.get();
  end_ = begin_ + room;
  std::memcpy(end_ - written, at, written);
  large_ = std::move(larger);
  return end_ - written;
}

void Encode(const msg_base& message, Bytes& out) {
  Writer writer;
  const auto body = writer.From(message._write(writer, writer.PutUndeclared(writer.End(), message)));
  out.insert(out.end(), body.begin(), body.end());
}

Bytes Encode(const msg_base& message) {
  Bytes out;
  Encode(message, out);
  return out;
}

}  // namespace velmora::MsgUtils
