#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"

#include <functional>
#include <vector>

namespace dunmire {

namespace kit {
class Button;
}

/// What is new, at the head of a hall: pages that fade into one another, each with a marker below. A page with
/// a deadline counts down and goes when it has passed; there is always at least one.
class NewsCarousel : public Object {
public:
    struct Featured {
        int id = 0;      ///< a machine; 0: the one to begin with
        int type = 3;    ///< 3 is the machine of the day, everything else a new one
        int seconds = 0; ///< until it goes; 0: it stays
    };
    /// Fills the tile, and works until end() or until the tile has gone.
    NewsCarousel(kit::Button& tile, Featured featured);
    ~NewsCarousel() override;
    void end();

    int newsIndex() const { return _newsIndex; } ///< of the page that is shown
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
