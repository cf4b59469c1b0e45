/*
 * Runs a bonus game as one coroutine and gives its script tools for waiting, for timed steps and
 * for the layout. Opening starts playToTheEnd(), which awaits play(), then calls settle() and
 * onComplete(), in this order, so that the score is final when the end is reported. Layouts that
 * the script builds are kept in _stage and disposed of when the game closes.
 */
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Log.h"
#include "definition/SNSId.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"
#include "views/scene/display/actions/scenery.h"

#include <numeric>

namespace dunmire {

void ScriptedGame::onOpened() {
    BonusGame::onOpened();
    shown.run(playToTheEnd());
}

void ScriptedGame::onClosed() {
    BonusGame::onClosed();
    for (const auto& object : std::exchange(_stage, {})) Qel::uiManager()->disposeInstance(object);
}

void ScriptedGame::test(std::function<void()> onComplete) {
    if (onComplete) onComplete();
}

Script ScriptedGame::playToTheEnd() {
    bool isWhole = false;
    // Only errors derived from std::exception are caught, among them the one that stage() throws.
    // isWhole then stays false, and settle() can tell a broken show from a full one.
    try {
        co_await play();
        isWhole = true;
    } catch (const std::exception& error) {
        // an error in a theme ends its show, but the player still gets the coins
        logError(_name + ": " + error.what());
    }
    settle(isWhole);
    onComplete();
}

Script ScriptedGame::announceStart(int count, std::string window) {
    co_await announce(make<FeatureGameStartingPopUp>(window, count, SNSId::BONUS));
}

Script ScriptedGame::turn(std::vector<double> steps, std::function<void(double)> show) {
    const double length = std::accumulate(steps.begin(), steps.end(), 0.0);
    auto at = [steps, show](double time) {
        // With steps of 1, 2 and 1 seconds, a time of 2 passes the first step, leaves 1 second of
        // the second and shows 1.5. A step of zero seconds is passed over at once, so it never
        // becomes the divisor.
        size_t step = 0;
        while (step < steps.size() && time >= steps[step]) time -= steps[step++];
        show(double(step) + (step < steps.size() ? time / steps[step] : 0));
    };
    co_await tween(0, length, at, {.seconds = length});
    // The last frame may fall a little short through rounding; this call makes sure that `show`
    // gets the whole number of steps.
    show(double(steps.size()));
}

// --- the stage

DisplayObject* ScriptedGame::find(std::string_view way) const {
    // Each round takes one name off the path: "info/countText" looks up "info", then "countText"
    // inside it. An empty path gives the root. A name that is missing, or that lies under
    // something other than a container, gives null.
    DisplayObject* found = root();
    while (found && !way.empty()) {
        const size_t slash = std::min(way.find('/'), way.size());
        auto* container = dynamic_cast<Sprite*>(found);
        found = container ? container->child(way.substr(0, slash)) : nullptr;
        way.remove_prefix(std::min(slash + 1, way.size()));
    }
    return found;
}

DisplayObject& ScriptedGame::part(std::string_view way) const {
    // All missing parts share one sprite outside the scene, so scripts can change them without a
    // check. Use find() to learn whether a part exists.
    if (DisplayObject* found = find(way)) return *found;
    if (!_missing) _missing = make<Sprite>();
    return *_missing;
}

void ScriptedGame::show(std::initializer_list<const char*> ways, bool visible) const {
    for (const char* way : ways) part(way).setVisible(visible);
}

void ScriptedGame::write(std::string_view way, const std::string& text) const {
    if (auto* field = find<TextField>(way)) field->setText(text);
}

void ScriptedGame::fade(std::string_view way, double alpha, double seconds, double delay) {
    shown.tween(&part(way), {{"alpha", alpha}}, {.seconds = seconds, .delay = delay});
}

void ScriptedGame::keep(Ref<DisplayObject> object) {
    // Objects that the script has disposed of itself are dropped here, so the list doesn't grow
    // during a long game and onClosed() doesn't dispose of them again. The check dereferences each
    // entry, so null must not be kept.
    std::erase_if(_stage, [](const auto& earlier) { return earlier->disposed(); });
    _stage.push_back(std::move(object));
}

Ref<DisplayObject> ScriptedGame::build(const std::string& table, const std::string& row) {
    Ref<DisplayObject> object = Qel::uiManager()->createInstance(table, row);
    root()->add(object);
    Qel::uiManager()->startActionBuilder(*object, {UIBaseManager::TWEEN, UIBaseManager::CLIP});
    startActions(object.get());
    keep(object);
    return object;
}

Ref<Sprite> ScriptedGame::stage(const std::string& table, const std::string& row) {
    // build() has already kept the object, so a layout of the wrong kind is still removed when the
    // game closes.
    Ref<Sprite> object(dynamic_cast<Sprite*>(build(table, row).get()));
    if (!object) throw std::runtime_error(table + "::" + row + " must be a container");
    return object;
}

void ScriptedGame::sound(const std::string& name) const { Qel::soundManager().play(_name + "_" + name); }
void ScriptedGame::stopSound(const std::string& name) const { Qel::soundManager().stop(_name + "_" + name); }

}
