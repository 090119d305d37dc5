#pragma once

namespace velmora {

/// The components that scenes, cameras and effects carry for the picture of the world.
void DescribeRender();

}  // namespace velmora
