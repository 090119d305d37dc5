#pragma once

namespace velmora {

/// Describes the classes of host and client to the type registry, room by room, before anything is made by name. Later
/// calls do nothing.
void DescribeAll();

}  // namespace velmora
