#pragma once

#include <google/protobuf/dynamic_message.h>

#include <memory>
#include <random>
#include <string>

#include "base/bytes.h"

namespace velmora {

/// The same schema in the hands of the stock library: an independent witness for our classes and codec.
class Stock {
 public:
  Stock();

  const google::protobuf::DescriptorPool& Pool() const { return pool_; }
  /// How many classes the schema declares.
  size_t ClassCount() const { return classCount_; }
  std::unique_ptr<google::protobuf::Message> Make(const google::protobuf::Descriptor& type);

  /// Random content of which every field is written by our rules too: no optional field at its default.
  void Fill(google::protobuf::Message& message, std::mt19937& random, int depth = 0) const;

 private:
  google::protobuf::DescriptorPool pool_;
  google::protobuf::DynamicMessageFactory factory_;
  size_t classCount_ = 0;
};

}  // namespace velmora
