#pragma once

namespace velmora {

/// The components that the layouts of these screens carry, and the native classes that drive some.
void DescribeUiContent();

}  // namespace velmora
