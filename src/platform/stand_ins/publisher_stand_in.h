#pragma once

#include <string>
#include <vector>

#include "base/type.h"

namespace velmora {

/// Plays the publisher's SDK: takes the client's calls, for as long as it lives, and answers in the next frame.
class PublisherStandIn : public Tracked {
 public:
  PublisherStandIn();

  std::string account = "player";  // who logs in
  bool refuses = false;            // to start, to log in, and to take payments

  struct Call {
    std::string method;
    std::vector<std::string> texts;  // a missing one reads "none"
  };
  std::vector<Call> calls;
  /// The last text that the client sent with that call; empty when it sent none.
  std::string Last(const std::string& method) const;

  /// A message of the SDK that nobody asked for.
  static void Tell(const std::string& message);

 private:
  Json AnswerTo(const Call& call) const;
};

}  // namespace velmora
