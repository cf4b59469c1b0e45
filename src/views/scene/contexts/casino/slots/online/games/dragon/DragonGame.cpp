/*
 * Plays a round in which buttons turn into rubies or sapphires and pay their values one by one.
 * begin takes the extra off the end of the argument list, derives the factor from it and lets
 * hideSapphires fix the kinds of stone before the first pick. reveal then finds the kind by the
 * number of values still left, and turnOver shows the stone and pays it. After the last stone,
 * showOthers pays the extra, with the dragon, the badge or neither. So the factor set in begin
 * decides both the number of sapphires and the ending.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "utils/ArrayUtil.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// Rubies and sapphires lie under stones. Three sapphires wake the dragon; the more sapphires are found, the
/// more the total is multiplied.
class DragonGame : public PickGame {
public:
    using PickGame::PickGame;

private:
    // hideSapphires places at most this many sapphires, so the count in turnOver never runs past
    // the last marker.
    static constexpr int MARKERS = 3;

    bool hasSurprise() const override { return false; }
    void setScore(int value) override {
        PickGame::setScore(value);
        write("scoreSprite/scoreText", std::to_string(value));
    }
    // Null when there is no background, no root or no such clip in it; both callers test for that.
    Clip* smoke() const {
        Sprite* scenery = backgroundContext() ? backgroundContext()->root() : nullptr;
        return scenery ? scenery->child<Clip>("smoke") : nullptr;
    }

    Script begin() override {
        part("background_2").setAlpha(0);
        if (Clip* clip = smoke()) {
            clip->pause();
            clip->setVisible(false);
        }
        for (int i = 1; i <= MARKERS; ++i) show({fmt::format("sapphire{}", i).c_str()}, false);
        // Undoes what turnOver does to a button, which ends up untouchable and at alpha 0.
        for (const auto& child : root()->children()) {
            if (!child->name().starts_with("button")) continue;
            child->setTouchable(true);
            child->setAlpha(1);
        }
        // the list's last number is what the sapphires add to the total
        Value list = args();
        const double stones = ArrayUtil::sum(list) - list[int(list.size()) - 1].number();
        _extra = hasArgs() ? int(list[int(list.size()) - 1].integer()) : 0;
        // The extra leaves the list before the stones are counted: 30, 20, 50, 100 means three
        // stones worth 100 and an extra of 100.
        if (hasArgs()) list.removeAt(list.size() - 1);
        // An extra of 100 on stones worth 100 makes 100 / 100 + 1 = 2, and an extra of 300 makes
        // 4. Fractions are cut off. Stones worth nothing give 0, which avoids the division and
        // leads to no badge.
        _times = stones > 0 ? int(_extra / stones + 1) : 0;
        _found = 0;
        hideSapphires(list.size());
        write("countText", std::to_string(list.size()));
        offer(Ref(root()), "button");
        co_return;
    }

    /// Decides which stones hide sapphires. The third one, which wakes the dragon, comes last.
    void hideSapphires(size_t count) {
        // Factor 1 allows none or one sapphire, factor 2 has two and factor 4 has three; with
        // another factor there are none.
        size_t sapphires = _times == 1 ? Qel::random().index(2) : _times == 2 ? 2 : _times == 4 ? 3 : 0;
        _isSapphire.assign(count, false);
        if (_times == 4 && count > 0) {
            // The list is in turning order, so its last entry is the last stone, whichever button
            // the player leaves for the end. The other two sapphires are drawn from the places
            // before it.
            _isSapphire.back() = true;
            --sapphires;
        }
        std::vector<size_t> places;
        for (size_t i = 0; i < count; ++i) {
            if (!_isSapphire[i]) places.push_back(i);
        }
        places = ArrayUtil::shuffle(std::move(places), Qel::random());
        // The min keeps resize from growing the list when there are fewer free places than
        // sapphires; the added entries would be 0 and mark the first stone.
        places.resize(std::min(places.size(), sapphires));
        for (size_t place : places) _isSapphire[place] = true;
    }

    /// The player can turn over the next stone while this one still shows its value.
    Script reveal(Ref<DisplayObject> button, int value) override {
        sound("bonus_click");
        // The value in hand has already left the arguments: with 8 stones and 7 values left, the
        // index is 8 - 7 - 1 = 0, the first stone.
        const bool isSapphire = _isSapphire[_isSapphire.size() - args().size() - 1];
        button->setTouchable(false);
        write("countText", std::to_string(args().size()));
        // turnOver pays at its very end, two seconds after the touch. The last stone is awaited,
        // so that reveal does not finish before its value is in.
        if (hasArgs())
            shown.run(turnOver(button, value, isSapphire));
        else
            co_await turnOver(button, value, isSapphire);
    }

    Script turnOver(Ref<DisplayObject> button, int value, bool isSapphire) {
        Ref<DisplayObject> stone = put(isSapphire ? "sapphire" : "ruby");
        stone->setTouchable(false);
        const Rect place = button->bounds(root());
        stone->setPosition(place.x + place.width / 2, place.y + place.height / 2);
        stone->setAlpha(0);
        shown.tween(button.get(), {{"alpha", 0}}, {.seconds = 0.5});
        shown.tween(stone.get(), {{"alpha", 1}}, {.seconds = 0.5});
        co_await seconds(1);
        if (isSapphire) {
            sound("bonus_bluestone");
            DisplayObject& marker = part(fmt::format("sapphire{}", ++_found));
            marker.setVisible(true);
            marker.setAlpha(0);
            shown.tween(&marker, {{"alpha", 1}}, {.seconds = 1});
        }
        Ref<TextField> number = showNumber(value, *stone);
        number->setAlpha(0);
        shown.tween(number.get(), {{"alpha", 1}}, {.seconds = 1});
        co_await tween(stone, {{"alpha", 0.5}}, {.seconds = 1});
        gain(value);
    }

    Script showOthers() override {
        co_await seconds(_times == 4 ? 0.5 : 1);
        if (_times == 4) co_await wakeDragon();
        if (_times == 2 || _times == 4) co_await multiply();
        // the extra must be paid, even if the show has no factor for it
        else if (_extra > 0)
            gain(_extra);
        co_await seconds(1);
    }

    Script wakeDragon() {
        sound("bonus_smoke");
        if (Clip* clip = smoke()) {
            clip->setVisible(true);
            clip->setAlpha(1);
            shown.tween(clip, {{"alpha", 0}}, {.seconds = 1});
            shown.run(run(Ref(clip)));
        }
        fade("background_2", 1, 2, 0.5);
        co_await seconds(1);
        sound("bonus_wakeup");
        co_await seconds(1.5);
    }

    /// The score moves to the middle of the screen, and a badge with the factor falls onto it.
    Script multiply() {
        Ref<DisplayObject> panel(&part("scoreSprite"));
        // Position and size are read before the tween changes them: the size centres the panel,
        // and home brings it back.
        const Point home{panel->x(), panel->y()};
        const float width = panel->width(), height = panel->height();
        sound("bonus_scorefly");
        root()->setIndex(panel.get(), int(root()->childCount()) - 1);
        // At scale 2 the panel is twice as wide, so 480 - width centres it on 480: a width of 200
        // makes it reach from 280 to 680.
        co_await tween(panel, {{"scaleX", 2}, {"scaleY", 2}, {"x", 480 - width}, {"y", 320 - height}},
                       {.seconds = 1});
        Ref<DisplayObject> badge = put(fmt::format("x{}", _times));
        badge->setPosition(480, 60);
        sound("bonus_multiple");
        co_await tween(badge, {{"y", 320}}, {.seconds = 0.7});
        // The badge shows the factor, but the extra itself is paid, so a cut-off fraction does not
        // change the total. Stones worth 100 with an extra of 150 show x2 and pay 150 more.
        gain(_extra);
        co_await tween(badge, {{"alpha", 0}}, {.seconds = 0.3, .delay = 0.3});
        co_await seconds(0.7);
        panel->setScale(1);
        panel->setPosition(home);
    }

    std::vector<bool> _isSapphire; ///< in the order in which stones are turned
    int _times = 0, _extra = 0, _found = 0;
};

template Ref<Object> makeTheme<DragonGame>(const Value&);

}
