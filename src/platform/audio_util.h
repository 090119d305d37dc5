#pragma once

#include <span>
#include <vector>

#include "host/media/sound.h"

namespace velmora {

/// Recorded voices: samples as they come over the network.
struct AudioUtil {
  /// One channel of 44,100 samples a second.
  static Ref<host::AudioClip> CreateAudioFromBytes(std::span<const uint8_t> data);
  /// One sample for each whole group of four bytes.
  static std::vector<float> ConvertByteToFloat(std::span<const uint8_t> array);
};

}  // namespace velmora
