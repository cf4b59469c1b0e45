/*
 * Gives the quest machines' bonus games their score and the shared looks of their objects. The
 * score comes from the server's result and not from the pick, and without a result it is 0.
 */
#include "views/scene/contexts/casino/slots/quest/games/PrizeGame.h"

#include "Qel.h"
#include "datas/SpinResult.h"
#include "net/SlotConnection.h"
#include "scene/Clip.h"
#include "scene/Filter.h"

namespace dunmire {

void PrizeGame::settle(bool) { setScore(prize()); }

int PrizeGame::prize() const { return result() ? result()->bonus()[0].integer() : 0; }

std::vector<double> PrizeGame::otherPrizes(int count) const {
    auto values = Qel::conn().spinService().getBonusOtherArgs(bonusCount(), prize(), count);
    // Callers get exactly `count` numbers: missing ones are filled with 0, surplus ones are cut,
    // and a negative count gives an empty list.
    values.resize(size_t(std::max(count, 0)));
    return values;
}

Ref<DisplayObject> PrizeGame::putMoving(const std::string& row) {
    Ref<DisplayObject> object = put(row);
    auto start = [this](DisplayObject& part) {
        if (auto* clip = dynamic_cast<Clip*>(&part)) {
            clip->play();
            shown.animate(*clip);
        }
    };
    // Reaches the object itself and its direct children, but no deeper level.
    start(*object);
    if (auto* group = dynamic_cast<Sprite*>(object.get()))
        for (const auto& child : group->children()) start(*child);
    return object;
}

void PrizeGame::pulse(Ref<DisplayObject> thing, Color color, double from, double to, double seconds) {
    auto glow = make<GlowFilter>(color, 1.f, float(from));
    thing->setFilter(glow);
    // The tween moves the filter and not the object, so a filter set later is not disturbed by it.
    shown.tween(glow.get(), {{"blur", to}}, {.seconds = seconds, .repeat = 0, .reverse = true});
}

void PrizeGame::tint(DisplayObject& picture, Color color) {
    auto filter = make<ColorMatrixFilter>();
    filter->tint(color);
    filter->adjustBrightness(0.1f);
    picture.setFilter(filter);
}

}
