#include "scene/Sprite3D.h"
#include "tests/scene/Drawn.h"

namespace dunmire {

using Painting = Drawn;

TEST_F(Painting, First) {
    stage().add<Quad>(100.f, 50.f, 0xFF0000u).setPosition(10, 20);
    auto& turned = stage().add<Quad>(100.f, 50.f, 0x00FF00u);
    turned.setPosition(200, 100);
    turned.setRotation(0.5f);
    turned.setAlpha(0.5f);
    draw();
    EXPECT_EQ(at(15, 25), 0xFF0000u);
}

}
