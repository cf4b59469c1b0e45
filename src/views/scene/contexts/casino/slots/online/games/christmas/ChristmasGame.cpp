/*
 * Scrolls a street of four layers past the player and lets Santa visit the house picked. goTo()
 * does all the moving: it shifts each layer, drops what has passed and builds what comes into
 * sight. After a number, reveal() adds it to the score, moves the street on by four houses and
 * offers the new ones. surprise() plays the fire and offers nothing more. The houses are both a
 * layer and the list of choices, so their names and positions matter to both parts.
 */
#include "Qel.h"
#include "base/Random.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"
#include "views/scene/display/actions/BaseAction.h"

namespace dunmire {

/// An endless street. The player picks one of four houses at a time, where Santa brings a number, until he
/// comes down a chimney over a burning fire.
class ChristmasGame : public PickGame {
public:
    using PickGame::PickGame;

private:
    static constexpr int HOUSES = 8, SHOWN = 4, WIDTH = 240;
    static constexpr float LEFT = -WIDTH, RIGHT = 1300; ///< edges of what the longest screens show

    /// One of the rows of things that pass; the farther it is, the slower it passes.
    struct Layer {
        Ref<Sprite> street;
        // Part of the way that the layer moves: at 0.125, a walk of 960 shifts it by 120.
        float share;
        std::function<Ref<DisplayObject>()> next; ///< builds the next thing
        float gap = 0;
        float width = 0; ///< width of each thing; 0 for that of its picture
    };

    void onOpened() override {
        // The layers go in from index 1 upwards, the farthest first, so the layout's first child
        // stays beneath them.
        constexpr size_t BEHIND = 1;
        auto row = [](std::string name) { return Qel::uiManager()->createInstance("ui_bonus", name); };
        _houses = make<Sprite>();
        _layers = {{make<Sprite>(), 0.125f,
                    [row] { return row(fmt::format("tree_{}", 1 + Qel::random().index(2))); }, 50},
                   {make<Sprite>(), 0.25f, [row] { return row("housebg_2"); }},
                   {make<Sprite>(), 0.5f, [row] { return row("housebg_1"); }},
                   {_houses, 1, [this] { return newHouse(); }, 0, WIDTH}};
        for (size_t i = 0; i < _layers.size(); ++i) {
            // Only the houses take touches.
            _layers[i].street->setTouchable(_layers[i].street == _houses);
            root()->insert(BEHIND + i, _layers[i].street);
            keep(_layers[i].street);
        }
        // The street must be filled before the base opens the game, because offerHouses() works on
        // the houses that stand there.
        goTo(0);
        PickGame::onOpened();
    }
    void onClosed() override {
        PickGame::onClosed();
        _layers.clear();
        _houses = nullptr;
    }

    /// Moves the street. Things that have left the screen are replaced on the other side.
    void goTo(double way) {
        _way = way;
        for (const Layer& layer : _layers) {
            Sprite& street = *layer.street;
            // Things keep their x within the street and only the street moves, so this is the
            // coordinate at the screen's left edge. At a way of 960 and a share of 0.5 it is 480:
            // things that end at or before 240 go, and new ones are added up to 1780.
            const float passed = float(way) * layer.share;
            street.setX(-passed);
            auto end = [&](size_t i) {
                const DisplayObject* thing = street.child(i);
                // With a fixed width the houses stand exactly 240 apart, whatever their pictures
                // measure.
                return thing->x() + (layer.width > 0 ? layer.width : thing->width());
            };
            while (street.childCount() > 0 && end(0) <= passed + LEFT) street.child(size_t(0))->dispose();
            for (;;) {
                // A new thing joins the end of the last one. An empty street starts one house to
                // the left of the screen. Things need a width above 0, or this loop would not get
                // on.
                const float x = street.childCount() > 0 ? end(street.childCount() - 1) : passed + LEFT;
                if (x >= passed + RIGHT) break;
                Ref<DisplayObject> thing = layer.next();
                thing->setX(x + layer.gap * float(Qel::random().next()));
                street.add(thing);
            }
        }
    }

    /// A house that differs from all that are in sight.
    Ref<DisplayObject> newHouse() {
        // Starts at a random number and takes the next free one, with 1 after 8. The search ends
        // because one of the eight is always free: the houses standing at this moment end between
        // -240 and 1300 and are 240 apart, so there are at most seven.
        int number = 1 + int(Qel::random().index(HOUSES));
        while (_houses->child(fmt::format("house_{}", number))) number = number % HOUSES + 1;
        auto house = Qel::uiManager()->createInstance<Sprite>("ui_bonus", fmt::format("house_{}", number));
        // The search above and the offer of the houses both go by this name.
        house->setName(fmt::format("house_{}", number));
        for (const char* name : {"santa", "santa_end"}) clipOf(*house, name).setVisible(false);
        if (DisplayObject* light = house->child("light"))
            shown.tween(light, {{"alpha", 0}},
                        {.seconds = 0.3 + 0.5 * Qel::random().next(), .repeat = 0, .reverse = true});
        return house;
    }
    DisplayObject& clipOf(Sprite& house, const char* name) const {
        // Both clips lie inside a child that is itself called santa, as is one of the clips.
        auto* santa = house.child<Sprite>("santa");
        DisplayObject* clip = santa ? santa->child(name) : nullptr;
        return clip ? *clip : part("nobody");
    }

    Script begin() override {
        picks().setAtOnce(true);
        picks().setGlow({.color = 0xFF0000, .alpha = 2, .blur = 4});
        offerHouses();
        co_return;
    }
    // Must run again after each move, because goTo() has replaced houses. It also takes away the
    // darkening that deliver() left.
    void offerHouses() {
        offer(_houses, "house_");
        for (const auto& child : _houses->children()) {
            // Position on the screen. At a way of 960 the house at 1680 is at 720 and can be
            // picked; the one at 1920 is at 960 and can't.
            const float x = _houses->x() + child->x();
            const bool isNear = x >= 0 && x < SHOWN * WIDTH;
            child->setFilter({});
            child->setTouchable(isNear);
            showArrow(static_cast<Sprite&>(*child), isNear);
        }
    }
    static void showArrow(Sprite& house, bool isShown) {
        auto* arrow = house.child<BaseAction>("arrow");
        if (!arrow) return;
        arrow->setVisible(isShown);
        // A hidden arrow is stopped as well, so it doesn't run on unseen.
        isShown ? arrow->start() : arrow->stop();
    }

    /// Santa goes down the chimney.
    Script deliver(Sprite& house) {
        for (const auto& child : _houses->children()) {
            showArrow(static_cast<Sprite&>(*child), false);
            // The picked house keeps its brightness and stands out from the others.
            if (child.get() == &house) continue;
            auto dark = make<ColorMatrixFilter>();
            dark->adjustBrightness(-0.15f);
            child->setFilter(dark);
        }
        Ref<DisplayObject> santa(house.child("santa"));
        if (!santa) co_return;
        // The layout's position is where Santa ends up. He is set to 0 and slides from there to
        // it.
        const float y = santa->y();
        auto& clip = static_cast<Clip&>(clipOf(house, "santa"));
        clip.pause();
        clip.setCurrentFrame(0);
        clip.setVisible(true);
        santa->setY(0);
        sound("show");
        co_await tween(santa, {{"y", y}}, {.seconds = 0.5, .ease = ease::in, .delay = 0.2});
        shown.after(0.6, [this] { sound("get"); });
        co_await seconds(0.2);
        co_await run(Ref(&clip), 7);
    }

    Script reveal(Ref<DisplayObject> picked, int value) override {
        // The reference stays valid because the script holds the picked house in its parameter,
        // even after goTo() has dropped it from the street.
        auto& house = static_cast<Sprite&>(*picked);
        co_await deliver(house);
        const DisplayObject* santa = house.child("santa");
        Ref<TextField> number = showNumber(value, santa ? *santa : *picked);
        shown.after(0.5, [this] { sound("add"); });
        number->setScale(0.3f);
        shown.tween(number.get(), {{"y", number->y() - 180}}, {.seconds = 2});
        // The rise, the growth and the fade all end two seconds after the number appears, so it
        // can be disposed right after the awaited one.
        shown.tween(number.get(), {{"scaleX", 2}, {"scaleY", 2}}, {.seconds = 1.3, .delay = 0.7});
        co_await tween(number, {{"alpha", 0}}, {.seconds = 0.3, .delay = 1.7});
        number->dispose();
        setScore(score() + value);

        sound("right");
        // Start and end are worked out before goTo() changes _way. Each update sets the whole
        // distance, so no rounding adds up, and the street stops exactly four houses on.
        co_await tween(_way, _way + SHOWN * WIDTH, [this](double way) { goTo(way); }, {.seconds = 1});
        offerHouses();
    }

    Script surprise(Ref<DisplayObject> picked) override {
        auto& house = static_cast<Sprite&>(*picked);
        co_await deliver(house);
        co_await seconds(1);
        // The clip of the descent gives way to the one for the fire, in the same place.
        clipOf(house, "santa").setVisible(false);
        auto& clip = static_cast<Clip&>(clipOf(house, "santa_end"));
        clip.pause();
        clip.setCurrentFrame(0);
        clip.setVisible(true);
        sound("boom");
        shown.after(0.5, [this] { sound("eyes"); });
        // Not awaited: the game goes on after two seconds, however long the clip is.
        shown.run(run(Ref(&clip)));
        co_await seconds(2);
    }

    std::vector<Layer> _layers; ///< from the farthest to the nearest
    Ref<Sprite> _houses;        ///< the street with the houses
    double _way = 0;            ///< distance that the player has gone
};

template Ref<Object> makeTheme<ChristmasGame>(const Value&);

}
