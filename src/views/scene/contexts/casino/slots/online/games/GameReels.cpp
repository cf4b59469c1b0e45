/*
 * Finds the reels among a layout's children, turns them together and stops them on a given window.
 * build() comes first, and the order of the children gives the column numbers. listen() must
 * follow at each opening, because spin() waits for a counter that falls with each reel's
 * "complete" event. The reels are plain pointers into _root, so dispose() forgets them before it
 * gives up the layout.
 */
#include "views/scene/contexts/casino/slots/online/games/GameReels.h"

#include "Qel.h"
#include "orvo/scene/ui/UIManager.h"

namespace dunmire {

void GameReels::build(const std::string& table, const std::string& row, Sprite& into) {
    _root = Qel::uiManager()->createInstance<Sprite>(table, row);
    for (const auto& child : _root->children()) {
        if (auto* reel = dynamic_cast<Reel*>(child.get())) _reels.push_back(reel);
    }
    into.add(_root);
}

void GameReels::dispose() {
    _reels.clear();
    if (_root) Qel::uiManager()->disposeInstance(std::exchange(_root, {}));
}

void GameReels::listen(Scope& scope) {
    _turning = 0;
    for (int column = 0; column < count(); ++column) {
        scope.on(reel(column), "change", [this](Event& event) {
            const Value& step = event.data();
            auto* symbol = dynamic_cast<Sprite*>(step["symbol"].handle<DisplayObject>());
            if (symbol && dress) dress(*symbol, step.get<int>("symbolId"), step);
        });
        scope.on(reel(column), "stop", [this, column](Event&) {
            if (onStop) onStop(column);
        });
        scope.on(reel(column), "complete", [this](Event&) { --_turning; });
    }
}

Sprite* GameReels::symbol(int cell) const {
    // With 5 columns, cell 7 is column 2 in row 1, hence instance 2: the rows in sight are
    // instances 1 to 3.
    return dynamic_cast<Sprite*>(reel(cell % count()).getSymbolInstance(cell / count() + 1));
}

void GameReels::redress(const std::function<int()>& id) const {
    constexpr int ROWS = 3;
    for (int cell = 0; cell < ROWS * count(); ++cell) {
        if (Sprite* its = symbol(cell); its && dress) dress(*its, id(), {});
    }
}

Script GameReels::spin(std::vector<int> window, Halt halt) {
    _turning = count();
    for (int column = 0; column < count(); ++column) reel(column).play();
    co_await seconds(halt.after);
    for (int column = 0; column < count(); ++column) {
        if (column > 0 && halt.step > 0) co_await seconds(halt.step);
        // The window is listed row by row: with 5 columns, column 1 takes entries 1, 6 and 11.
        const size_t top = size_t(column), width = size_t(count());
        reel(column).stop(std::array{window[top], window[top + width], window[top + 2 * width]}, halt.how);
    }
    while (_turning > 0) co_await nextFrame();
}

}
