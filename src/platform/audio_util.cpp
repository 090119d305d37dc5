#include "platform/audio_util.h"

#include <bit>

namespace velmora {

Ref<host::AudioClip> AudioUtil::CreateAudioFromBytes(std::span<const uint8_t> data) {
  std::vector<float> samples = ConvertByteToFloat(data);
  const Ref<host::AudioClip> clip = host::AudioClip::Create("Sound", static_cast<float>(samples.size()) / 44100);
  clip->samples = std::move(samples);
  return clip;
}

std::vector<float> AudioUtil::ConvertByteToFloat(std::span<const uint8_t> array) {
  std::vector<float> samples;
  samples.reserve(array.size() / 4);
  for (; array.size() >= 4; array = array.subspan(4)) {
    const uint32_t bits = uint32_t{array[0]} << 24 | uint32_t{array[1]} << 16 | uint32_t{array[2]} << 8 | array[3];
    samples.push_back(std::bit_cast<float>(bits) * 4.656613e-10f);  // 1 / 2^31
  }
  return samples;
}

}  // namespace velmora
