#pragma once

namespace velmora {

void DescribePlatform();

}  // namespace velmora
