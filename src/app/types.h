#pragma once

namespace velmora {

/// Describes the client's classes to the type registry, room by room. Once, before anything is made by name.
void DescribeAll();

}  // namespace velmora
