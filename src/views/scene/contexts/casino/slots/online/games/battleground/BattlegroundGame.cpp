/*
 * Stages a walk through a field of 3D sprites, with picks in between. begin lays the first section
 * and starts march, which adds a farther section, moves the sections and the ground toward the
 * viewer, disposes the one that was passed and offers the soldiers of the new front section. A
 * pick with a value marches on after its reward, while a bomb ends on the game-over picture
 * without another walk. _sections holds two entries during a walk and one between walks, and walk
 * relies on their order for its positions.
 */
#include "Qel.h"
#include "base/Random.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Engine.h"
#include "scene/Filter.h"
#include "scene/Shapes.h"
#include "scene/Sprite3D.h"
#include "scene/Stage.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// The player walks over a battlefield and searches one of three fallen soldiers at a time. Each has something
/// of value, until one has a bomb.
class BattlegroundGame : public PickGame {
public:
    using PickGame::PickGame;
    void test(std::function<void()>) override { picks().playAlone(shown, 3); }

private:
    static constexpr float BOTTOM = 360, MIDDLE = 480, LENGTH = 2048, FIRST = 1700, QUARTER = 1.5707963f;

    static Stage& stageOfAll() { return Engine::current().stage(); }
    static double random() { return Qel::random().next(); }
    static Ref<Sprite3D> solid() { return make<Sprite3D>(); }

    /// Builds the ground: it lies flat, and repeats one picture.
    void onCreated() override {
        PickGame::onCreated();
        constexpr int ROWS = 20;
        auto* ground = find<Sprite3D>("ground");
        if (!ground) return;
        for (int row = -1; row < ROWS; ++row) {
            Ref<DisplayObject> strip = Qel::uiManager()->createInstance("ui_bonus", "groundTexter");
            // Strips overlap by 2 units so that no gap shows between them. Row -1 lies on the
            // viewer's side of the start; the quarter turn below lays them all flat.
            strip->setPosition(-strip->width() / 2, -(strip->height() - 2) * float(row));
            ground->add(strip);
        }
        ground->setRotationX(-QUARTER);
    }

    void onClosed() override {
        // The offset belongs to the stage and not to this game, so it would outlast the game if it
        // were not undone here.
        stageOfAll().setProjectionOffset({0, 0});
        if (auto* ground = find<Sprite3D>("ground")) ground->setZ(0);
        _sections.clear();
        PickGame::onClosed();
    }

    Script begin() override {
        for (const auto& [row, length] : {std::pair("mask", 4.0), std::pair("full_slot_background", 2.0)}) {
            Ref<DisplayObject> veil = put(row);
            veil->setTouchable(false);
            shown.tween(veil.get(), {{"alpha", 0}},
                        {.seconds = length, .onComplete = [veil] { veil->dispose(); }});
        }
        picks().setGlow({.color = 0xFFFF00, .alpha = 2, .blur = 4});
        stageOfAll().setProjectionOffset({0, -120});
        addSection(FIRST);
        co_await march();
    }

    // --- what stands on the field

    void addSection(float z) {
        constexpr int ITEMS = 40;
        Ref<Sprite3D> section = solid();
        section->setX(MIDDLE);
        section->setZ(z);
        int slot = 0; ///< place of the soldier who was put down last
        for (int depth = 0; depth < 3; ++depth) slot = lay(*section, depth, slot);
        // later things are painted first, so none of them hides a soldier; grass keeps to the sides
        for (int i = 0; i < ITEMS; ++i) {
            const float away = float(i) * 100;
            stand(*section, fmt::format("grass_{}", 1 + Qel::random().index(2)), 300 + away / 2, away);
            if (i % 2 == 0)
                stand(*section, fmt::format("scenery_{}", 1 + Qel::random().index(4)), 100,
                      750 + float(i) * 30);
        }
        // Inserted at index 2, it pushes the earlier section up, so the nearer one is painted over
        // the new one.
        root()->insert(std::min<size_t>(2, root()->childCount()), section);
        keep(section);
        _sections.push_back(section);
    }
    /// Puts a thing to the left or right of the path.
    void stand(Sprite3D& section, const std::string& row, float aside, float depth) {
        Ref<Sprite3D> holder = solid();
        auto thing = Qel::uiManager()->createInstance<Sprite>("ui_bonus", row);
        // low things throw a shadow on the ground
        if (const bool isGrave = row == "scenery_1"; isGrave || row.starts_with("grass")) {
            auto shade = Qel::uiManager()->createInstance<Sprite>("ui_bonus", row);
            if (auto* picture = dynamic_cast<Image*>(shade->child(size_t(0)))) picture->setColor(0x000000);
            shade->setAlpha(0.4f);
            if (isGrave) {
                // Picture and shadow share one lean and one depth, so they match. This depth is
                // how far the grave sinks, and it hides the parameter of that name, which is a
                // distance.
                const float lean = float(0.5 - random()), depth = 10 + float(Qel::random().index(30));
                thing = sunk(thing, lean, depth);
                shade = sunk(shade, lean, depth);
            }
            Ref<Sprite3D> flat = solid();
            flat->setRotationX(QUARTER);
            flat->add(shade);
            holder->add(flat);
        }
        holder->add(thing);
        if (random() < 0.5) holder->setScaleX(-1);
        const float x = std::trunc(float(random() * 1500 - 750));
        // Keeps the path free: with an aside of 300, an x of -200 becomes -500 and 200 becomes
        // 500.
        holder->setPosition(x > 0 ? x + aside : x - aside, BOTTOM);
        holder->setZ(depth);
        holder->setTouchable(false);
        section.insert(0, holder);
    }
    /// Makes a grave lean, and hides the part of it that is below the ground.
    static Ref<Sprite> sunk(const Ref<Sprite>& grave, float lean, float depth) {
        /// REACH covers the picture at any angle; HALF is half the width of its foot.
        constexpr float REACH = 120, HALF = 45;
        grave->setRotation(lean);
        grave->setY(depth + HALF * std::abs(std::sin(lean))); // no corner of the foot hangs in the air
        Ref<Sprite> above = make<Sprite>();
        above->add(grave);
        // The mask covers y from -120 to 0, so whatever setY pushed below 0, the ground line, is
        // cut off.
        Ref<Quad> air = make<Quad>(2 * REACH, REACH);
        air->setPosition(-REACH, -REACH);
        above->setMask(air);
        return above;
    }
    int lay(Sprite3D& section, int depth, int before) {
        // Gives slots 0 to 4 at depth 0, up to 9 at depth 1 and up to 14 at depth 2, so the row
        // widens with the distance.
        const auto draw = [depth] { return int(random() * (depth + 1) * 5); };
        // After slot 2 at depth 0, which is x -40, depth 1 draws again on 4 and 5. Those are x -80
        // and 0, right behind that soldier.
        int slot = draw();
        while (depth > 0 && slot / 2 == before) slot = draw();
        const std::string row = fmt::format("corpse{}", 1 + Qel::random().index(3));
        auto corpse = Qel::uiManager()->createInstance<Sprite3D>("ui_bonus", row);
        if (!corpse) throw std::runtime_error(row + " needs a position in depth");
        // The name is also that of the sound which search plays.
        corpse->setName(row);
        corpse->setPosition(float(slot * 80 - 200 * (depth + 1)), BOTTOM);
        corpse->setZ(float(depth * 350));
        section.insert(0, corpse);
        return slot;
    }

    /// Walks to the next section, and removes the one behind the player.
    Script march() {
        // Withdraws the soldiers, so none can be picked during the walk.
        offer({});
        // This z holds only until walk sets the position, and the section is transparent
        // meanwhile.
        addSection(2000);
        _sections.back()->setAlpha(0);
        sound("forward");
        co_await tween(0, -LENGTH, [this](double z) { walk(float(z)); }, {.seconds = 1.5});
        _sections.front()->dispose();
        _sections.erase(_sections.begin());
        if (auto* ground = find<Sprite3D>("ground")) ground->setZ(0);
        offer(_sections.front(), "corpse");
        for (const auto& corpse : offered()) {
            auto glow = make<GlowFilter>(0xFFD24A, 1.f, 0.2f, 0.3f);
            if (DisplayObject* clip = static_cast<Sprite&>(*corpse).child("corpse")) clip->setFilter(glow);
            shown.tween(glow.get(), {{"blur", 3}}, {.seconds = 2, .repeat = 0, .reverse = true});
        }
    }
    void walk(float z) {
        constexpr double PI = 3.14159265;
        if (auto* ground = find<Sprite3D>("ground")) ground->setZ(z);
        // As z falls to -2048, the second section goes from 1700 to -348. That is where index 0
        // begins the next walk, so nothing jumps once the front section is erased.
        for (size_t i = 0; i < _sections.size(); ++i) _sections[i]->setZ(z + (float(i) - 1) * LENGTH + FIRST);
        _sections.back()->setAlpha(z / -LENGTH);
        // Over 2048 units the view sways sideways twice and bobs four times, and it ends at the
        // offset where the walk began.
        stageOfAll().setProjectionOffset(
            {float(std::cos(PI * z / -512) * 10), float(std::sin(PI * z / -256) * 5 - 120)});
    }

    // --- a pick

    Script search(const Ref<DisplayObject>& corpse) {
        for (const auto& other : offered()) {
            // The glow goes from all offered soldiers, the unpicked ones too, before the clip
            // plays.
            if (DisplayObject* clip = static_cast<Sprite&>(*other).child("corpse")) clip->setFilter({});
        }
        sound(corpse->name());
        if (auto* clip = static_cast<Sprite&>(*corpse).child<Clip>("corpse")) co_await run(Ref(clip));
    }
    Point seen(const DisplayObject& corpse) const {
        return root()->globalToLocal(corpse.localToGlobal({0, -40}));
    }

    Script reveal(Ref<DisplayObject> corpse, int value) override {
        co_await search(corpse);
        // The position has to be taken before march carries the soldier away.
        co_await fly(value, seen(*corpse), Way::overMiddle);
        co_await march();
    }

    Script surprise(Ref<DisplayObject> corpse) override {
        co_await search(corpse);
        sound("boom");
        Ref<Clip> boom = put<Clip>("boom");
        // width() includes the scale, but the pivot does not: 300 wide at scale 1.5 gives a pivot
        // of 100.
        boom->setPivot(boom->width() / boom->scaleX() / 2, boom->height() / boom->scaleY() / 2);
        boom->setPosition(seen(*corpse));
        // Not awaited, so the final picture can fade in over the explosion; the clip is disposed
        // once that fade is done.
        shown.run(run(boom));
        co_await seconds(0.5);
        Ref<DisplayObject> end = put("gameOver");
        end->setAlpha(0);
        co_await tween(end, {{"alpha", 1}}, {.seconds = 1});
        boom->dispose();
        co_await seconds(1);
    }

    std::vector<Ref<Sprite3D>> _sections; ///< from the nearest to the farthest
};

template Ref<Object> makeTheme<BattlegroundGame>(const Value&);

}
