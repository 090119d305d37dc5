#pragma once

namespace velmora {

/// Describes what layouts of the user interface hold, and the widgets that wrap it.
void DescribeUi();

}  // namespace velmora
