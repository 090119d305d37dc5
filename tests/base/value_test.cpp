/*
 * Checks Value, the box in which values of different kinds travel. Numbers, enums, objects and
 * lists go in, and come out only as a type that fits their kind; otherwise BadValue is thrown. An
 * object is either held, which keeps it alive, or merely seen.
 */
#include "base/value.h"

#include <gtest/gtest.h>

namespace velmora {
namespace {

enum class Mood { Calm, Wild };
struct Face {
  virtual ~Face() = default;
};
struct Thing : Tracked, Face {};
struct Other : Tracked {};

TEST(ValueTest, UnboxesExactlyButWidensInt) {
  const Value one(1);
  EXPECT_EQ(one.To<int64_t>(), 1);
  EXPECT_EQ(one.To<float>(), 1.f);
  EXPECT_EQ(one.To<double>(), 1.);
  EXPECT_EQ(one.To<uint8_t>(), 1);
  // An int that doesn't fit throws instead of wrapping to 44. Other kinds don't convert at all,
  // not even an int64_t of 1 to int32_t.
  EXPECT_THROW(Value(300).To<uint8_t>(), BadValue);
  EXPECT_THROW(Value(int64_t{1}).To<int32_t>(), BadValue);
  EXPECT_THROW(Value(1.f).To<double>(), BadValue);
  EXPECT_THROW(Value("1").To<int>(), BadValue);
  EXPECT_EQ(Value::From(Mood::Wild).To<Mood>(), Mood::Wild);
  EXPECT_THROW(Value::From(Mood::Wild).To<int>(), BadValue);
}

TEST(ValueTest, ComparesByKindAndValue) {
  EXPECT_EQ(Value(1), Value(1));
  EXPECT_NE(Value(1), Value(int64_t{1}));
  EXPECT_EQ(Value::Box(Mood::Calm), Value::Box(Mood::Calm));
  EXPECT_NE(Value::Box(Mood::Calm), Value::Box(Mood::Wild));
  EXPECT_EQ(Value(std::shared_ptr<Thing>()), Value());
}

TEST(ValueTest, ObjectsAreSeenOrHeldThroughAnyOfTheirTypes) {
  auto thing = std::make_shared<Thing>();
  // One goes in as a Face, the other as a Thing. They must be equal although the addresses of the
  // two types need not agree.
  const Value held{std::shared_ptr<Face>(thing)};
  const Value seen{thing.get()};
  EXPECT_EQ(held, seen);
  EXPECT_EQ(held.As<Thing>(), thing.get());
  EXPECT_EQ(held.To<std::shared_ptr<Thing>>(), thing);
  // Who only sees an object can't hand out a share in it.
  EXPECT_EQ(seen.Shared<Thing>(), nullptr);
  EXPECT_THROW(held.To<Other*>(), BadValue);

  thing.reset();
  EXPECT_FALSE(seen.IsNone()) << "the other value holds it";
  const Value copy = seen;
  const_cast<Value&>(held) = Value();
  EXPECT_TRUE(copy.IsNone());
  // A dead object unboxes to an empty Ref and doesn't throw.
  EXPECT_EQ(copy.To<Ref<Thing>>(), nullptr);
}

TEST(ValueTest, AListKeepsItsIdentity) {
  const auto list = std::make_shared<ValueList>(ValueList{Value(1), Value("a")});
  const Value value(list);
  EXPECT_EQ(value.List(), list);
  EXPECT_EQ(value.Array(), nullptr);
}

}  // namespace
}  // namespace velmora
