#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"
#include "views/scene/display/slot/Reel.h"

#include <functional>
#include <vector>

namespace dunmire {

/// Reels of three rows that a bonus game has besides those of the machine. They are the children of a layout:
///
///     _reels.build("ui_slot", "bonus_reels", *root());   // once for a visit
///     _reels.listen(shown);                              // at each opening
///     co_await _reels.spin(window, {.after = 1, .step = 0.5});
class GameReels {
public:
    void build(const std::string& table, const std::string& row, Sprite& into);
    void dispose();
    void listen(Scope& scope);

    /// A symbol that comes in at the top, with the data of the reel's "change".
    std::function<void(Sprite& symbol, int id, const Value& step)> dress;
    /// The result is in its place.
    std::function<void(int column)> onStop;

    Sprite* root() const { return _root.get(); }
    int count() const { return int(_reels.size()); }
    Reel& reel(int column) const { return *_reels[size_t(column)]; }
    /// Cells are counted row by row.
    Sprite* symbol(int cell) const;
    /// Gives all that can be seen the look of such symbols.
    void redress(const std::function<int()>& id) const;

    struct Halt {
        double after = 0, step = 0; ///< seconds until the first is told to stop, and from one to the next
        Reel::Stop how = {};
    };
    /// Turns all, and stops them on that window. Ends when they have come to rest.
    Script spin(std::vector<int> window, Halt halt);

private:
    Ref<Sprite> _root;
    std::vector<Reel*> _reels;
    int _turning = 0;
};

}
