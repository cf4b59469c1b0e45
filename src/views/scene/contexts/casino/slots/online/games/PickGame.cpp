/*
 * Runs a bonus game as a loop: wait for a touch on one of the offered things, take the next number
 * of the list, and let reveal() show it. begin() has to call offer(), or the loop finds nothing to
 * pick and goes straight to showOthers(). Won points can be in three places: in the score on the
 * screen, in a running count towards _countedTo, or in numbers still flying, summed in _flying.
 * total() adds them up, and settle() uses it to fix the final score at any moment.
 */
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

#include "Qel.h"
#include "datas/SlotSetting.h"
#include "net/SlotConnection.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "simulation/BonusDraw.h"
#include "views/scene/display/actions/scenery.h"

namespace dunmire {

void PickGame::onOpened() {
    _count = 0;
    _flying = 0;
    setScore(0);
    ScriptedGame::onOpened();
}

void PickGame::onClosed() {
    ScriptedGame::onClosed();
    _field = {};
}

void PickGame::test(std::function<void()> onComplete) {
    picks().playAlone(shown);
    // Called at once, not when the game has ended.
    if (onComplete) onComplete();
}

// --- the game

void PickGame::settle(bool isWhole) {
    // Read before the count is cancelled, because total() needs _count and _flying. With a count
    // running to 50 and 20 in flight, won is 70, whatever the screen shows.
    const int won = total();
    shown.cancel(std::exchange(_count, 0));
    _flying = 0;
    setScore(won);
    double rest = 0;
    if (!isWhole) {
        // If the show was not whole, the shown score is dropped and the full list is summed anew,
        // so no number counts twice. Otherwise only the numbers not yet taken are added.
        setScore(0);
        const Value all = result() ? result()->bonus() : Value();
        for (const Value& value : all.items()) rest += value.number();
    }
    while (isWhole && hasArgs()) rest += nextArg();
    // The sum is cut to a whole number once, at the end: 2.5 and 2.5 add 5, not 4.
    if (rest > 0) setScore(score() + int(rest));
}

Script PickGame::play() {
    co_await begin();
    // With hasSurprise(), a list of three numbers takes four picks: three go to reveal(), the
    // fourth to surprise(), which ends the game without showOthers(). The things are collected
    // anew for each pick, so reveal() must hide or remove its own, or it can be picked again.
    while (hasArgs() || hasSurprise()) {
        Ref<DisplayObject> picked = co_await picks().among(offered());
        if (!picked) break; // nothing is left to pick, because the list is longer than the field
        if (!hasArgs()) {
            co_await surprise(picked);
            co_return;
        }
        co_await reveal(picked, int(nextArg()));
    }
    co_await showOthers();
}

Script PickGame::reveal(Ref<DisplayObject> picked, int value) {
    picked->setVisible(false);
    setScore(score() + value);
    co_return;
}

Script PickGame::surprise(Ref<DisplayObject>) { co_return; }

void PickGame::offer(Ref<Sprite> field, std::string prefix) {
    _field = std::move(field);
    _prefix = std::move(prefix);
}

std::vector<Ref<DisplayObject>> PickGame::offered() const {
    std::vector<Ref<DisplayObject>> things;
    if (!_field) return things;
    for (const auto& child : _field->children()) {
        if (child->visible() && child->touchable() && child->name().starts_with(_prefix))
            things.push_back(child);
    }
    return things;
}

// --- the stage

Ref<DisplayObject> PickGame::put(const std::string& row, Sprite* into) {
    Ref<DisplayObject> object = Qel::uiManager()->createInstance("ui_bonus", row);
    (into ? into : root())->add(object);
    startActions(object.get());
    keep(object);
    return object;
}

Ref<Sprite> PickGame::putScene(const std::string& row) {
    Ref<Sprite> scene = put<Sprite>(row);
    // put() has added the scene on top; index 0 moves it below its siblings.
    root()->setIndex(scene.get(), 0);
    return scene;
}

Point PickGame::middle(const DisplayObject& thing) const {
    const Rect its = thing.ownBounds();
    return root()->globalToLocal(thing.localToGlobal({its.x + its.width / 2, its.y + its.height / 2}));
}

Ref<TextField> PickGame::putNumber(double value, Sprite* into) {
    Ref<TextField> text = put<TextField>("scoreText", into);
    text->setName("number"); // not "scoreText", by which setScore() finds the score itself
    text->setText(fmt::format("{:.0f}", value));
    // The pivot depends on the size of the text, so this must follow setText().
    text->alignPivot();
    text->setTouchable(false);
    return text;
}

Ref<TextField> PickGame::showNumber(double value, const DisplayObject& over) {
    Ref<TextField> text = putNumber(value, over.parent());
    // Measured in the parent's space, because the number is a child of that parent too.
    const Rect place = over.bounds(over.parent());
    text->setPosition(place.x + place.width / 2, place.y + place.height / 2);
    return text;
}

Script PickGame::run(Ref<Clip> clip, int lastFrame) {
    if (lastFrame < 0) lastFrame = clip->frameCount() - 1;
    const int first = clip->currentFrame();
    // The distance is absolute, so a clip can also run backwards: from frame 60 to 0 at 30 frames
    // per second takes 2 seconds. Without a frame rate it jumps.
    const double length = clip->fps() > 0 ? std::abs(lastFrame - first) / clip->fps() : 0;
    // Otherwise the clip's own playing would compete with the tween for the frame.
    clip->pause();
    co_await tween(first, lastFrame, [clip](double frame) { clip->setCurrentFrame(int(std::round(frame))); },
                   {.seconds = length});
}

Script PickGame::countTo(int score, double seconds) {
    co_await tween(this->score(), score, [this](double value) { setScore(int(value)); }, {.seconds = seconds});
    setScore(score);
}

// During a count score() lags behind, so the target stands in for it.
int PickGame::total() const { return (_count ? _countedTo : score()) + _flying; }

void PickGame::gain(int value, double seconds) {
    // Only a new count starts from the score. If 20 is gained at 10, the target is 30; if 5 more
    // come while the screen shows 18, the count restarts from 18 towards 35.
    if (!_count) _countedTo = score();
    shown.cancel(_count);
    _countedTo += value;
    _count = shown.tween(score(), _countedTo, [this](double value) { setScore(int(value)); },
                         {.seconds = seconds, .onComplete = [this] {
                              _count = 0;
                              setScore(_countedTo);
                          }});
}

Script PickGame::fly(int value, Point from, Way way) {
    // Counted from the start of the flight, so total() includes the number before it arrives.
    _flying += value;
    Ref<TextField> number = putNumber(value);
    number->setPosition(from);
    number->setScale(0.3f);
    if (way == Way::overMiddle) {
        co_await tween(number, {{"x", 480}, {"y", 300}, {"scale", 2}}, {.seconds = 0.35, .ease = ease::out});
        co_await seconds(0.6);
    } else {
        co_await tween(number, {{"scale", 1.2}}, {.seconds = 0.25, .ease = ease::out});
    }
    const Point score = middle(part("scoreText"));
    // x slows down while y speeds up, which bends the path. Both take 0.5 seconds, so waiting for
    // the second is enough.
    shown.tween(number.get(), {{"x", score.x}}, {.seconds = 0.5, .ease = ease::out});
    co_await tween(number, {{"y", score.y}, {"scale", 0.6}}, {.seconds = 0.5, .ease = ease::in});
    number->dispose();
    if (!_flying) co_return; // the game is over, and settle() has added this number
    // The value passes from _flying to the count, so total() stays the same.
    _flying -= value;
    gain(value);
}

// --- settings

int PickGame::bonusCount() const {
    const bool isTold = result() && !result()->bingos().empty();
    return isTold ? result()->bingos()[0]->count() : Qel::helperSetting().rows();
}

Value PickGame::payoutRow() const {
    // With 3 rows and 5 winning symbols this asks for 2; if the result names no count, it asks for
    // 0.
    return BonusDraw::lastRow(_payouts, bonusCount() - Qel::helperSetting().rows());
}

double PickGame::imagined() const {
    const auto list = Qel::conn().spinService().getBonusArgs(bonusCount());
    return list.empty() ? 0 : list[0];
}

double PickGame::between(double low, double high) {
    // between(5, 8) with a draw of 0.9 gives 5 + 2.7, cut to 7. A reversed range counts as empty.
    return std::trunc(low + Qel::random().next() * std::max(high - low, 0.0));
}

}
