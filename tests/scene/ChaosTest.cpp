/*
 * Builds a random tree of display objects and changes it at random for 300 frames, while clips
 * play, tweens run and the engine draws. Listeners and finished tweens start further random
 * changes, so objects are also altered in the middle of a dispatch. Apart from the empty stage at
 * the end it compares no results: it passes if nothing crashes.
 */
#include "base/Random.h"
#include "base/Scope.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "scene/PixelMask.h"
#include "scene/RenderTexture.h"
#include "scene/Sprite3D.h"
#include "tests/scene/Drawn.h"

namespace dunmire {

/// Players leave at any moment, and screens dispose objects that are being touched, moved or notified. This
/// test does all of that at random, also nested; the sanitizers find the errors.
class Chaos : public Drawn {
protected:
    // A fixed seed repeats the same sequence of choices, so a failure can be reproduced.
    Random random{7};
    // Holds references, so a removed or disposed object stays valid here and can be chosen again.
    std::vector<Ref<DisplayObject>> known;
    std::vector<Ref<Texture>> textures;
    int depth = 0;

    DisplayObject* any() { return known.empty() ? nullptr : known[random.index(known.size())].get(); }
    Sprite& anySprite() {
        auto* sprite = dynamic_cast<Sprite*>(any());
        // With no object, one that isn't a sprite or a disposed one, the stage serves as the
        // parent, so there is always a place to add to.
        return sprite && !sprite->disposed() ? *sprite : stage();
    }

    // This name hides the free function, which is why the calls below spell out the namespace.
    void make() {
        Ref<DisplayObject> made;
        switch (random.index(6)) {
        case 0: made = dunmire::make<Quad>(30.f, 20.f, Color(random.index(0xFFFFFF))); break;
        case 1: made = dunmire::make<Image>(textures[random.index(textures.size())]); break;
        case 2: {
            auto clip = dunmire::make<Clip>(textures, 30);
            engine->scheduler().add(clip.get());
            made = clip;
            break;
        }
        case 3: made = dunmire::make<PixelMaskSprite>(); break;
        case 4: {
            auto solid = dunmire::make<Sprite3D>();
            solid->setRotationX(float(random.next() * 3));
            solid->setZ(float(random.next() * 2000 - 1000));
            made = solid;
            break;
        }
        default: made = dunmire::make<Sprite>();
        }
        made->setPosition(float(random.index(400)), float(random.index(300)));
        made->setRotation(random.chance(0.5) ? 0 : float(random.next()));
        // The listeners must be in place before the object is added, since adding it can already
        // send ADDED_TO_STAGE and start an action.
        for (const char* event : {SceneEvent::TOUCH, SceneEvent::ADDED_TO_STAGE, SceneEvent::REMOVED_FROM_STAGE,
                                  SceneEvent::COMPLETE})
            made->listen(event, [this](Event&) { act(); });
        anySprite().add(made);
        known.push_back(made);
    }

    Ref<DisplayObject> anyMask() {
        if (random.chance(0.2)) return {};
        auto shape = dunmire::make<Shape>();
        shape->circle({10, 10}, 20);
        // Half of the masks also get a parent of their own, so they can be removed or disposed
        // while in use.
        if (random.chance(0.5)) anySprite().add(shape);
        return shape;
    }

    void act() {
        // Actions can trigger actions, which this limits to three levels: depth 0, 1 and 2 go on,
        // 3 returns.
        if (depth > 2 || known.empty()) return;
        ++depth;
        // This reference keeps the object alive until the action ends, even if a nested one
        // disposes it or drops it from the list.
        Ref<DisplayObject> object(any());
        switch (random.index(15)) {
        case 0: object->dispose(); break;
        case 1: object->removeFromParent(); break;
        case 2: anySprite().insert(random.index(5), object); break;
        case 3: object->setMask(anyMask()); break;
        case 4: object->setMaskInverted(random.chance(0.5)); break;
        case 5:
            if (auto* masked = dynamic_cast<PixelMaskSprite*>(object.get())) masked->setPixelMask(anyMask());
            break;
        case 6: object->setFilter(random.chance(0.5) ? dunmire::make<GlowFilter>() : Ref<GlowFilter>()); break;
        case 7:
            engine->scheduler().tween(object.get(), {{"x", 100}, {"rotation", 3}},
                                      {.seconds = random.next(), .onComplete = [this] { act(); }});
            break;
        case 8: known.erase(known.begin() + ptrdiff_t(random.index(known.size()))); break;
        case 9: anySprite().disposeAll(2); break;
        case 10: anySprite().removeAll(3); break;
        case 11:
            stage().touch({TouchEvent::Phase(random.index(5)),
                           {float(random.index(WIDTH)), float(random.index(HEIGHT))},
                           int(random.index(2))});
            break;
        // The factor lies between -1 and 3, so objects also get mirrored or shrunk to almost
        // nothing.
        case 12: object->setScale(float(random.next() * 4 - 1)); break;
        case 13: object->setBlendMode(BlendMode(random.index(7))); break;
        case 14: object->setAlpha(float(random.next())); break;
        }
        --depth;
    }
};

TEST_F(Chaos, ObjectsCanBeDisposedAtAnyMoment) {
    for (int size : {8, 16, 33}) textures.push_back(Texture::create({size, size, {}}));
    while (known.size() < 30) make();
    for (int frame = 0; frame < 300; ++frame) {
        while (known.size() < 60) make();
        for (int i = 0; i < 5; ++i) act();
        // Disposed objects leave the list between actions, and the next frame fills it up to 60
        // again.
        std::erase_if(known, [](const auto& object) { return object->disposed(); });
        // Images and clips may still be using this texture when it goes.
        if (frame == 200) textures[1]->dispose();
        engine->turn(1.0 / 60);
    }
    // From here only the stage and the scheduler can keep objects alive; both are emptied, and one
    // more turn must cope with that.
    known.clear();
    stage().disposeAll();
    engine->scheduler().purge();
    engine->turn(0.1);
    EXPECT_EQ(stage().childCount(), 0u);
}

}
