#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"
#include "views/scene/display/slot/Reel.h"

#include <functional>
#include <vector>

namespace dunmire {

/// Reels of three rows that a bonus game has besides the machine's. They are the children of a layout's row:
///
///     _reels.build("ui_slot", "bonus_reels", *root());   // once for a visit
///     _reels.listen(shown);                              // at each opening
///     co_await _reels.spin(window, {.after = 1, .step = 0.5});
class GameReels {
public:
    void build(const std::string& table, const std::string& row, Sprite& into);
    void dispose();
    void listen(Scope& scope);

    /// Called for each symbol that comes in at the top, with the data of the reel's "change" event.
    std::function<void(Sprite& symbol, int id, const Value& step)> dress;
    /// Called when a column's result is in place.
    std::function<void(int column)> onStop;

    Sprite* root() const { return _root.get(); }
    int count() const { return int(_reels.size()); }
    Reel& reel(int column) const { return *_reels[size_t(column)]; }
    /// The symbol that a cell shows; cells are counted row by row from 0.
    Sprite* symbol(int cell) const;
    /// Dresses every symbol in sight as if its id were the one that `id` returns.
    void redress(const std::function<int()>& id) const;

    struct Halt {
        double after = 0, step = 0; ///< seconds until the first reel's stop, and between two stops
        Reel::Stop how = {};
    };
    /// Turns all reels, stops them on this window, and ends when they rest.
    Script spin(std::vector<int> window, Halt halt);

private:
    Ref<Sprite> _root;
    std::vector<Reel*> _reels;
    int _turning = 0;
};

}
