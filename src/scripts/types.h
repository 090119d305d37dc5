#pragma once

namespace velmora {

/// Describes the script classes of this program; "Hotfix.bytes" selects those of a run.
void DescribeScripts();

}  // namespace velmora
