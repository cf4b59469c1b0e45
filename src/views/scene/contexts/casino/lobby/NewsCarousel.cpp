/*
 * Runs the news on a tile of the lobby: pages that lie on top of each other and fade in turn, a
 * row of markers, and a link behind each page. The constructor adds the first pages; later the
 * bonus event adds or removes one, and countdowns remove those whose time is up. addPage() only
 * stores a page, so its callers see to it that updateNewsPage() follows, which restarts the timer
 * and corrects markers and index. `_alive` holds listeners and countdowns, `_turning` just the
 * timer.
 */
#include "views/scene/contexts/casino/lobby/NewsCarousel.h"

#include "GameManager.h"
#include "Qel.h"
#include "datas/GameServices.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "events/UserDataEvent.h"
#include "kit/controls/Button.h"
#include "kit/controls/ImageLoader.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/lobby/LobbyRules.h"

namespace dunmire {

namespace {
constexpr const char* FREE_COINS = "ui_free_coin_page";
}

NewsCarousel::NewsCarousel(kit::Button& tile, Featured featured)
    : _tile(&tile), _markers(make<Sprite>()), _alive(Qel::scheduler()), _turning(Qel::scheduler()) {
    tile.setY(-5);
    _markers->setY(340);
    _markers->setTouchable(false);
    tile.add(_markers);
    _alive.on(tile, SceneEvent::TRIGGERED, [this](Event&) { tile_onTriggered(); });

    // An id of 0 stands for no featured machine; the player's first slot then takes the place.
    if (featured.id == 0) featured = {.id = Qel::userData().firstSlot};
    createFeatureSlotPage(featured);
    _alive.on(Qel::userData(), UserDataEvent::BONUS_TIME_CHANGE, [this](Event&) { checkFreeCoins(); });
    // The event reports only later changes, so the present state is checked once here.
    checkFreeCoins();
    if (const int seconds = Qel::userData().weeklyQuestTime(); seconds > 0) {
        if (Sprite* page =
                addPage("ui_weeklyquest_page", [] { Console::callCommand(CommandName::SHOW_WEEKLY_QUEST); }))
            _alive.run(countDown(page, seconds));
    }
    updateNewsPage();
}

NewsCarousel::~NewsCarousel() = default;

void NewsCarousel::end() {
    // Timer, countdowns and listeners stop first, so that none of them reaches a page that is
    // already disposed of.
    _turning.end();
    _alive.end();
    for (const Page& page : std::exchange(_pages, {})) page.view->dispose();
    _markers->dispose();
}

// --- pages

Sprite* NewsCarousel::addPage(const char* table, std::function<void()> onTap) {
    Ref<kit::Button> tile(_tile.get());
    // The tile is not owned and may be gone. Null also comes back when the page's table isn't
    // loaded, and then nothing has been added.
    if (!tile || !Qel::hasData(table)) return nullptr;
    Ref<Sprite> page = Qel::uiManager()->createInstance<Sprite>(table);
    if (!page) return nullptr;
    // the tile is as wide as its widest page
    if (page->width() > tile->width()) tile->setWidth(page->width());
    // Goes behind the tile's other children, so the markers stay on top.
    tile->insert(0, page);
    _pages.push_back({page, std::move(onTap)});
    return page.get();
}

void NewsCarousel::removePage(Sprite* view) {
    auto page = std::ranges::find(_pages, view, [](const Page& each) { return each.view.get(); });
    if (page == _pages.end()) return;
    // Keeps the page alive past the erase, which may drop the last other reference to it.
    Ref<Sprite> removed = page->view;
    _pages.erase(page);
    removed->dispose();
    updateNewsPage();
}

bool NewsCarousel::createFeatureSlotPage(const Featured& featured) {
    const int id = featured.id;
    if (!Qel::services().slots().hasSlotById(id)) return false;
    Sprite* page = addPage(featured.type == SlotSetting::FEATURED ? "ui_feature_page" : "ui_new_slot_page",
                           [id] { Qel::gameManager().loadSlot(id); });
    if (!page) return false;
    if (auto* picture = page->child<kit::ImageLoader>("slotImage"))
        Qel::loadImage(SlotSetting(Qel::services(), id).image(), picture);
    for (const char* name : {"timeText", "clock"}) {
        if (DisplayObject* part = page->child(name)) part->setVisible(featured.seconds > 0);
    }
    // Without a time there must be no countdown: it would find nothing left and remove the page at
    // once.
    if (featured.seconds > 0) _alive.run(countDown(page, featured.seconds));
    return true;
}

/// Adds the page for the hourly bonus when the bonus is due, and removes it when it was collected.
void NewsCarousel::checkFreeCoins() {
    auto page = std::ranges::find(_pages, FREE_COINS, [](const Page& each) { return each.view->name(); });
    const bool isShown = page != _pages.end(), isDue = Qel::userData().bonusTime() == 0;
    // Acts only on a change: a bonus time of 0 without a page adds it, a time of 120 with a page
    // removes it, and the other two cases are already right.
    if (isDue == isShown) return;
    if (isShown) return removePage(page->view.get());
    addPage(FREE_COINS, [] { Console::callCommand(CommandName::SHOW_BUY); });
    updateNewsPage();
}

void NewsCarousel::showTime(Sprite& page, int64_t left) {
    constexpr float GAP = 4;
    auto* text = page.child<TextField>("timeText");
    if (!text) return;
    const std::string time = newsTime(left);
    // Has to be compared before the new text is set. "10:00" to "09:59" moves nothing, but
    // "01:00:01" to "60:00" does.
    const bool isAsLong = text->text().size() == time.size();
    text->setText(time);
    DisplayObject* clock = page.child("clock");
    // clock and text move only if the text's length changes, so that they don't tremble every second
    if (!clock || isAsLong) return;
    const Rect letters = text->textBounds();
    // Centres clock, gap and letters as one group. On a page 300 wide, with a clock of 20 and
    // letters of 76, the clock is at 100 and the letters begin at 124; `letters.x` takes out their
    // offset within the text field.
    clock->setX((page.width() - clock->width() - GAP - letters.width) / 2);
    text->setX(clock->x() + clock->width() + GAP - letters.x);
}

/// Counts by the clock, because the game may sleep meanwhile.
Script NewsCarousel::countDown(Ref<Sprite> view, int64_t left) {
    const double end = Qel::services().milliseconds() + double(left) * 1000;
    while (left > 0) {
        showTime(*view, left);
        co_await seconds(1);
        // Computed from the end, not by subtracting 1: if 100 seconds were left and the wait took
        // 30, the next value is 70. Rounding keeps a wait of 1.02 seconds from skipping a number,
        // as 98.98 becomes 99.
        left = std::lround((end - Qel::services().milliseconds()) / 1000);
    }
    removePage(view.get());
}

// --- turning the pages

void NewsCarousel::updateNewsPage() {
    _turning.end();
    // When the last page has gone, the player's first slot fills the tile. Should that fail too,
    // the list stays empty, which the code after this and tile_onTriggered() can handle.
    if (_pages.empty()) createFeatureSlotPage({.id = Qel::userData().firstSlot, .type = 0});
    updateMarkers();
    if (_pages.size() > 1)
        _turning.every(3, [this] { nextPage(); });
    else
        _newsIndex = 0;
    // The index may now be past the end: after the third of three pages is removed, 2 is out of
    // range and becomes 0.
    setNewsIndex(_newsIndex);
}

void NewsCarousel::updateMarkers() {
    constexpr float GAP = 13;
    // A single page needs no markers. Otherwise surplus ones are disposed of and missing ones
    // added, one for each page.
    const size_t wanted = _pages.size() > 1 ? _pages.size() : 0;
    _markers->disposeAll(wanted);
    while (_markers->childCount() < wanted && Qel::hasDataRow("ui_lobby", "online_news_page")) {
        Ref<DisplayObject> marker = Qel::uiManager()->createInstance("ui_lobby", "online_news_page");
        marker->setX(float(_markers->childCount()) * (marker->width() + GAP));
        _markers->add(marker);
    }
    if (_tile) _markers->setX((_tile->width() - _markers->width()) / 2);
}

void NewsCarousel::nextPage() { setNewsIndex(_newsIndex + 1 < int(_pages.size()) ? _newsIndex + 1 : 0); }

void NewsCarousel::setNewsIndex(int index) {
    constexpr double FADE = 0.5;
    _newsIndex = index < int(_pages.size()) ? index : 0;
    for (size_t i = 0; i < _pages.size(); ++i) {
        Sprite& view = *_pages[i].view;
        // An unfinished fade-out would otherwise still hide the page at its end, even if that page
        // is now the current one.
        Qel::scheduler().removeTweens(&view);
        const bool isCurrent = int(i) == _newsIndex;
        if (isCurrent && (!view.visible() || view.alpha() < 1)) {
            view.setVisible(true);
            // While it fades, the page isn't touchable, and tile_onTriggered() reads this flag to
            // ignore taps.
            view.setTouchable(false);
            Qel::scheduler().tween(&view, {{"alpha", 1}},
                                   {.seconds = FADE, .onComplete = [&view] { view.setTouchable(true); }});
        } else if (!isCurrent && view.visible()) {
            view.setTouchable(false);
            Qel::scheduler().tween(&view, {{"alpha", 0}},
                                   {.seconds = FADE, .onComplete = [&view] { view.setVisible(false); }});
        }
    }
    for (size_t i = 0; i < _markers->childCount(); ++i) {
        if (auto* marker = dynamic_cast<Clip*>(_markers->child(i)))
            marker->setCurrentFrame(int(i) == _newsIndex);
    }
}

/// Opens the page's link. It listens to taps, not touches, because a finger on the news may only scroll the
/// hall.
void NewsCarousel::tile_onTriggered() {
    if (_pages.empty() || Qel::gameManager().isMoving()) return;
    // A copy, because the link may lead to a change of `_pages` while its function is still
    // running.
    const Page page = _pages[size_t(_newsIndex)];
    if (page.view->touchable() && page.onTap) page.onTap();
}

}
