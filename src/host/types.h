#pragma once

namespace velmora::host {

/// Describes the host's classes to the type registry. Done by the first App.
void DescribeTypes();

}  // namespace velmora::host
