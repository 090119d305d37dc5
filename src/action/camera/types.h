#pragma once

namespace velmora {

/// Describes what levels and assets hold of the camera's behaviour to the type registry.
void DescribeCamera();

}  // namespace velmora
