#pragma once

namespace velmora {

/// The components that the layouts of these screens carry.
void DescribeUiContent();

}  // namespace velmora
