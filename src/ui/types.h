#pragma once

namespace velmora {

/// Describes the components that layouts of the user interface hold.
void DescribeLayoutComponents();

}  // namespace velmora
