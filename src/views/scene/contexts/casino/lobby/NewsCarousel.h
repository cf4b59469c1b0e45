#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"

#include <functional>
#include <vector>

namespace dunmire {

namespace kit {
class Button;
}

/// The news at the head of a hall: pages that fade into one another, each with a marker below. A page with a
/// deadline counts down and disappears at its end; there is always at least one page.
class NewsCarousel : public Object {
public:
    struct Featured {
        int id = 0;      ///< the machine; 0 takes UserData::firstSlot
        int type = 3;    ///< 3 is the machine of the day, everything else a new one
        int seconds = 0; ///< seconds until the page disappears; 0 if it stays
    };
    /// Fills the tile, and works until end() or until the tile is disposed.
    NewsCarousel(kit::Button& tile, Featured featured);
    ~NewsCarousel() override;
    void end();

    int newsIndex() const { return _newsIndex; } ///< index of the page that is shown
    void setNewsIndex(int index);
    size_t pageCount() const { return _pages.size(); }

private:
    struct Page {
        Ref<Sprite> view;
        std::function<void()> onTap;
    };
    bool createFeatureSlotPage(const Featured& featured);
    void checkFreeCoins();
    Sprite* addPage(const char* table, std::function<void()> onTap);
    void removePage(Sprite* view);
    static void showTime(Sprite& page, int64_t left);
    Script countDown(Ref<Sprite> view, int64_t left);
    void updateNewsPage();
    void updateMarkers();
    void nextPage();
    void tile_onTriggered();

    WeakRef<kit::Button> _tile;
    Ref<Sprite> _markers;
    std::vector<Page> _pages;
    int _newsIndex = 0;
    Scope _alive, _turning;
};

}
