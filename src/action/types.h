#pragma once

namespace velmora {

/// Describes what acts are made of; that comes before the camera's acts.
void DescribeActs();

}  // namespace velmora
