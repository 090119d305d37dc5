#pragma once

namespace velmora {

/// Describes the scene's classes to the type registry.
void DescribeScene();

}  // namespace velmora
