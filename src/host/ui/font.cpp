#include "host/ui/font.h"

#include "base/describe.h"
#include "host/tree/node.h"
#include "host/ui/text.h"

namespace velmora::host {

void Font::Rebuilt() {
  for (const Ref<Text>& text : FindAll<Text>()) {
    if (!text || text->Font() != this || text->deafToFont) continue;
    text->Generator().Invalidate();
    text->MarkVertices();
  }
}

void Font::Describe() {
  velmora::Describe<Font>("Font");
}

}  // namespace velmora::host
