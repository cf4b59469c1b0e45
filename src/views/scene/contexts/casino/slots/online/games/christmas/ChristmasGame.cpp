#include "Qel.h"
#include "base/Random.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"
#include "views/scene/display/actions/BaseAction.h"

namespace dunmire {

/// A street without an end. In one of four houses a time Santa has something to give, until he comes down a
/// chimney with the fire on.
class ChristmasGame : public PickGame {
public:
    using PickGame::PickGame;

private:
    static constexpr int HOUSES = 8, SHOWN = 4, WIDTH = 240, STREET = 2000;

    /// One of the things that pass, the slower the further away.
    struct Layer {
        Ref<Sprite> street;
        float share;
        std::function<std::string()> next; ///< the row of what comes in
        float gap;
    };

    void onOpened() override {
        constexpr size_t BEHIND = 1;
        _layers = {
            {make<Sprite>(), 0.125f, [] { return fmt::format("tree_{}", 1 + Qel::random().index(2)); }, 50},
            {make<Sprite>(), 0.25f, [] { return std::string("housebg_2"); }, 0},
            {make<Sprite>(), 0.5f, [] { return std::string("housebg_1"); }, 0}};
        for (size_t i = 0; i < _layers.size(); ++i) {
            _layers[i].street->setTouchable(false);
            root()->insert(BEHIND + i, _layers[i].street);
            keep(_layers[i].street);
            while (_layers[i].street->width() < STREET) extend(_layers[i]);
        }
        _houses = make<Sprite>();
        root()->insert(BEHIND + _layers.size(), _houses);
        keep(_houses);
        for (int i = 0; i <= SHOWN; ++i) addHouse();
        PickGame::onOpened();
    }
    void onClosed() override {
        PickGame::onClosed();
        _layers.clear();
        _houses = nullptr;
    }

    static void extend(Layer& layer) {
        const float gap = layer.gap * float(Qel::random().next());
        float end = 0;
        if (layer.street->childCount() > 0) {
            const DisplayObject* last = layer.street->child(layer.street->childCount() - 1);
            end = last->x() + last->width();
        }
        Ref<DisplayObject> thing = Qel::uiManager()->createInstance("ui_bonus", layer.next());
        thing->setX(end + gap);
        layer.street->add(thing);
    }

    /// Never two alike at a time.
    void addHouse() {
        int number = 1 + int(Qel::random().index(HOUSES));
        while (_houses->child(fmt::format("house_{}", number))) number = number % HOUSES + 1;
        auto house = Qel::uiManager()->createInstance<Sprite>("ui_bonus", fmt::format("house_{}", number));
        house->setName(fmt::format("house_{}", number));
        house->setX(float(WIDTH * int(_houses->childCount())));
        _houses->add(house);
        for (const char* name : {"santa", "santa_end"}) clipOf(*house, name).setVisible(false);
        if (DisplayObject* light = house->child("light"))
            shown.tween(light, {{"alpha", 0}},
                        {.seconds = 0.3 + 0.5 * Qel::random().next(), .repeat = 0, .reverse = true});
    }
    DisplayObject& clipOf(Sprite& house, const char* name) const {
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
    void offerHouses() {
        offer(_houses, "house_");
        for (size_t i = 0; i < _houses->childCount(); ++i) {
            auto& house = static_cast<Sprite&>(*_houses->child(i));
            house.setTouchable(i < SHOWN);
            showArrow(house, i < SHOWN);
        }
    }
    static void showArrow(Sprite& house, bool isShown) {
        auto* arrow = house.child<BaseAction>("arrow");
        if (!arrow) return;
        arrow->setVisible(isShown);
        isShown ? arrow->start() : arrow->stop();
    }

    /// Down the chimney.
    Script deliver(Sprite& house) {
        for (const auto& child : _houses->children()) {
            showArrow(static_cast<Sprite&>(*child), false);
            if (child.get() == &house) continue;
            auto dark = make<ColorMatrixFilter>();
            dark->adjustBrightness(-0.15f);
            child->setFilter(dark);
        }
        Ref<DisplayObject> santa(house.child("santa"));
        if (!santa) co_return;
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
        auto& house = static_cast<Sprite&>(*picked);
        co_await deliver(house);
        const DisplayObject* santa = house.child("santa");
        Ref<TextField> number = showNumber(value, santa ? *santa : *picked);
        shown.after(0.5, [this] { sound("add"); });
        number->setScale(0.3f);
        shown.tween(number.get(), {{"y", number->y() - 180}}, {.seconds = 2});
        shown.tween(number.get(), {{"scaleX", 2}, {"scaleY", 2}}, {.seconds = 1.3, .delay = 0.7});
        co_await tween(number, {{"alpha", 0}}, {.seconds = 0.3, .delay = 1.7});
        number->dispose();
        setScore(score() + value);
        co_await goOn();
    }

    /// To the next four houses.
    Script goOn() {
        constexpr int WAY = SHOWN * WIDTH;
        sound("right");
        while (_houses->childCount() < 2 * SHOWN) addHouse();
        std::vector<float> from;
        for (const Layer& layer : _layers) from.push_back(layer.street->x());
        co_await tween(0, WAY,
                       [this, from](double way) {
                           for (size_t i = 0; i < _layers.size(); ++i)
                               _layers[i].street->setX(from[i] - float(way) * _layers[i].share);
                           _houses->setX(-float(way));
                       },
                       {.seconds = 1});
        for (Layer& layer : _layers) recycle(layer);
        while (_houses->childCount() > SHOWN) _houses->child(size_t(0))->dispose();
        _houses->setX(0);
        for (size_t i = 0; i < _houses->childCount(); ++i) {
            _houses->child(i)->setX(float(WIDTH * int(i)));
            _houses->child(i)->setFilter({});
        }
        while (_houses->childCount() <= SHOWN) addHouse();
        offerHouses();
    }
    static void recycle(Layer& layer) {
        Sprite& street = *layer.street;
        while (street.childCount() > 1 && street.x() + street.child(size_t(1))->x() < -100) {
            const float left = street.child(size_t(1))->x();
            street.child(size_t(0))->dispose();
            for (const auto& child : street.children()) child->setX(child->x() - left);
            street.setX(street.x() + left);
        }
        while (street.x() + street.width() < STREET) extend(layer);
    }

    Script surprise(Ref<DisplayObject> picked) override {
        auto& house = static_cast<Sprite&>(*picked);
        co_await deliver(house);
        co_await seconds(1);
        clipOf(house, "santa").setVisible(false);
        auto& clip = static_cast<Clip&>(clipOf(house, "santa_end"));
        clip.pause();
        clip.setCurrentFrame(0);
        clip.setVisible(true);
        sound("boom");
        shown.after(0.5, [this] { sound("eyes"); });
        shown.run(run(Ref(&clip)));
        co_await seconds(2);
    }

    std::vector<Layer> _layers;
    Ref<Sprite> _houses;
};

template Ref<Object> makeTheme<ChristmasGame>(const Value&);

}
