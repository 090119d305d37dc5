#include "render/effect/flash.h"

#include "base/describe.h"
#include "host/app/app.h"
#include "host/draw/shader.h"

namespace velmora {

Routine Flash::Flicker() {
  static const host::Prop lightFaceScale("_LightFaceScale");
  constexpr float step = 0.05f;
  co_await Seconds{3.5f};
  while (true) {
    for (float burst = host::Random().Between(0.5f, 1); burst > 0; burst -= step) {
      host::ShaderGlobals().Set(lightFaceScale, host::Random().Between(mLight, mLight + 1));
      co_await Seconds{step};
    }
    host::ShaderGlobals().Set(lightFaceScale, mLight);
    const float quiet = host::Random().Between(5, 10);
    co_await Seconds{quiet};
  }
}

void Flash::Describe() {
  velmora::Describe<Flash>("Flash").Base<host::Component>().Field("mLight", &Flash::mLight);
}

}  // namespace velmora
