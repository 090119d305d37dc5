// Damaged bodies of random classes: the decoder refuses only what the stock library refuses, and what it takes can be
// written and read again. Runs for FUZZ_SECONDS (2); FUZZ_SEED picks other bodies.
#include <google/protobuf/stubs/logging.h>
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>

#include "protocol/catalogue.h"
#include "protocol/stock.h"

namespace velmora::msg {
namespace {

int Setting(const char* name, int otherwise) {
  const char* text = std::getenv(name);
  return text ? std::atoi(text) : otherwise;
}

void Damage(std::string& body, std::mt19937& random) {
  const size_t at = random() % (body.size() + 1);
  const size_t size = std::min<size_t>(random() % 8, body.size() - at);
  switch (random() % 5) {
    case 0:
      body.resize(at);
      break;
    case 1:
      body.erase(at, size);
      break;
    case 2:
      body.insert(at, body.substr(random() % (body.size() + 1), random() % 32));
      break;
    case 3:
      body.insert(at, 1 + random() % 11, static_cast<char>(random()));
      break;
    default:
      if (at < body.size()) body[at] = static_cast<char>(random());
  }
}

TEST(FuzzTest, DamagedBodiesAreRefusedOrUnderstood) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(Setting("FUZZ_SECONDS", 2));
  std::mt19937 random(Setting("FUZZ_SEED", 1));
  const google::protobuf::LogSilencer silent;  // it remarks on texts that are no UTF-8
  Stock stock;
  while (std::chrono::steady_clock::now() < end) {
    const MsgUtils::MessageType& type = *typesByName[random() % typesByName.size()];
    const auto theirs = stock.Make(*stock.Pool().FindMessageTypeByName("msg." + std::string(type.name)));
    stock.Fill(*theirs, random);
    std::string body = theirs->SerializePartialAsString();
    for (int round = 0; round < 20; ++round) {
      Damage(body, random);
      SCOPED_TRACE(std::string(type.name) + " " + Hex(AsBytes(body)));
      const auto ours = type.make();
      try {
        Decode(AsBytes(body), *ours);
      } catch (const MsgUtils::BadMessage& refused) {
        const bool member = std::string_view(refused.what()).starts_with("No member");  // the stock library keeps these
        ASSERT_TRUE(member || !theirs->ParsePartialFromString(body));
        continue;
      }
      const Bytes written = Encode(*ours);
      const auto again = type.make();
      Decode(written, *again);
      ASSERT_EQ(Encode(*again), written);
    }
  }
}

}  // namespace
}  // namespace velmora::msg
