#include "host/ui/font.h"

#include "base/describe.h"

namespace velmora::host {

void Font::Describe() {
  velmora::Describe<Font>("Font");
}

}  // namespace velmora::host
