#pragma once

#include "core/sys_util.h"

namespace velmora::Engine::Implement {

using velmora::SysUtil;

}  // namespace velmora::Engine::Implement
