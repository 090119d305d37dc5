#include <gmock/gmock.h>

#include "host/draw/sprite.h"
#include "host/tree/node.h"
#include "support/host_test.h"
#include "ui/frames/flip_books.h"

namespace velmora::Game::UI {
namespace {

class FlipBookTest : public HostTest {
 protected:
  FlipBookTest() {
    for (int i = 0; i < 4; ++i) sprites.push_back(host::Sprite::Create(host::Picture::Create(1, 1)));
  }
  /// The numbers of the sprites that show in the next frames; -1 for none.
  std::vector<int> Frames(const host::Image& image, int frames, float seconds = 1 / 32.f) {
    std::vector<int> shown;
    for (int i = 0; i < frames; ++i) {
      Step(1, seconds);
      const auto sprite = std::find(sprites.begin(), sprites.end(), image.Sprite());
      shown.push_back(image.Sprite() ? static_cast<int>(sprite - sprites.begin()) : -1);
    }
    return shown;
  }

  std::vector<Ref<host::Sprite>> sprites;
};

TEST_F(FlipBookTest, PlaysByTime) {
  struct Case {
    int fps;
    float delay, seconds;
    std::vector<int> shown;
  };
  for (const Case& c : {Case{32, 0, 1 / 32.f, {1, 2, 3, 0, 1, 2, 3, 0, 1}},
                        {16, 0, 1 / 32.f, {0, 1, 1, 2, 2, 3, 3, 0, 0}},
                        {32, 0, 5 / 64.f, {2, 1, 3, 2, 0, 3, 1, 0, 2}},         // half a sprite is carried on
                        {32, 3 / 32.f, 1 / 32.f, {1, 2, 3, 3, 3, 3, 0, 1, 2}},  // the last one stays
                        {32, 3 / 32.f, 5 / 32.f, {3, 0, 0, 3, 0, 0, 0, 3, 0}},  // also when a slow frame leaps over it
                        {0, 0, 1 / 32.f, {0, 0, 0, 0, 0, 0, 0, 0, 0}}}) {
    const Ref<host::Node> node = host::Node::Create("Icon");
    node->Active(false);
    const Ref<AnimatedImage> image = node->Add<AnimatedImage>();
    image->Sprites = sprites;
    image->FPS = c.fps;
    image->Delay = c.delay;
    node->Active(true);
    EXPECT_EQ(Frames(*image, 9, c.seconds), c.shown) << c.fps << " " << c.delay << " " << c.seconds;
    host::DestroyNow(node);
  }
}

TEST_F(FlipBookTest, AnEmptyPlaceShowsTheSpriteBeforeIt) {
  const Ref<AnimatedImage> image = host::Node::Create("Icon")->Add<AnimatedImage>();
  image->FPS = 32;
  image->Enabled(false);
  image->Enabled(true);  // takes the new speed
  EXPECT_EQ(Frames(*image, 2), std::vector({-1, -1}));
  image->Sprites = {sprites[0], nullptr};
  image->AddSprite(sprites[2]);
  EXPECT_EQ(Frames(*image, 5), std::vector({-1, 2, 0, 0, 2}));
}

TEST_F(FlipBookTest, ASequenceNeedsItsDataAgain) {
  const Ref<SequenceImage> image = host::Node::Create("Icon")->Add<SequenceImage>();
  image->SetSequenceData(32, 5, sprites);
  EXPECT_EQ(Frames(*image, 6), std::vector({1, 2, 3, -1, 0, 1})) << "a sprite is missing";
  image->Enabled(false);
  image->Enabled(true);
  EXPECT_EQ(Frames(*image, 2), std::vector({1, 1}));
  image->SetSequenceData(32, 4);
  EXPECT_EQ(Frames(*image, 5), std::vector({1, 2, 3, 0, 1}));
}

}  // namespace
}  // namespace velmora::Game::UI
