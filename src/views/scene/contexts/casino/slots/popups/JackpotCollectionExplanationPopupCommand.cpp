/*
 * Shows pages of explanation one at a time, with a button to leave and, if there are two pages,
 * arrows between them. The mode given to the constructor fixes the list of page layouts.
 * showPage() builds a page when it is first needed, keeps it in _pages and adds it under the
 * shared name PAGE, by which the next call finds and removes it.
 */
#include "views/scene/contexts/casino/slots/popups/JackpotCollectionExplanationPopupCommand.h"

#include "Qel.h"
#include "SoundManager.h"
#include "kit/controls/Button.h"
#include "orvo/scene/ui/UIManager.h"

namespace dunmire {

namespace {
constexpr const char* PAGE = "pageInstance";
}

JackpotCollectionExplanationPopupCommand::JackpotCollectionExplanationPopupCommand(const std::string& mode)
    : PopUpCommand("jp_collection_explanation_ui") {
    useMask = true;
    if (mode == "online" || mode == "classic")
        _pageNames = {"jp_collection_explanation_page1", "jp_collection_explanation_page2"};
    else
        _pageNames = {"jp_collection_explanation_quest_page1"};
    _pages.resize(_pageNames.size());
}

void JackpotCollectionExplanationPopupCommand::onCreate() {
    shown.on(part("backButton"), SceneEvent::TRIGGERED, [this](Event&) {
        Qel::soundManager().play(SoundName::CLICK);
        complete();
    });
    struct Arrow {
        const char *name, *other;
        int page;
    };
    for (const auto& [name, other, page] :
         {Arrow{"leftButton", "rightButton", 0}, Arrow{"rightButton", "leftButton", 1}}) {
        // With a single page both arrows are hidden, so index 1 can't be reached through them.
        part(name).setVisible(_pages.size() > 1);
        shown.on(part(name), SceneEvent::TRIGGERED, [this, name, other, page](Event&) {
            Qel::soundManager().play(SoundName::CLICK);
            setPageIndex(page);
            if (auto* button = find<kit::Button>(name)) button->setEnabled(false);
            if (auto* button = find<kit::Button>(other)) button->setEnabled(true);
        });
    }
    showPage();
}

// The index must lie within _pages: 0 or 1 with two pages, 0 with one.
void JackpotCollectionExplanationPopupCommand::setPageIndex(int index) {
    if (index == _pageIndex) return;
    _pageIndex = index;
    showPage();
}

void JackpotCollectionExplanationPopupCommand::showPage() {
    // This only takes the page off the screen; its reference in _pages keeps it for a later
    // return.
    if (DisplayObject* last = find<DisplayObject>(PAGE)) last->removeFromParent();
    Ref<DisplayObject>& page = _pages[size_t(_pageIndex)];
    if (!page) {
        page = Qel::uiManager()->createInstance(_pageNames[size_t(_pageIndex)]);
        page->setName(PAGE);
    }
    root()->add(page);
}

void JackpotCollectionExplanationPopupCommand::dispose() {
    for (Ref<DisplayObject>& page : _pages) {
        // Each slot is emptied before its page is given back, so a second dispose() finds nothing
        // to do.
        if (auto built = std::exchange(page, {})) Qel::uiManager()->disposeInstance(built);
    }
    PopUpCommand::dispose();
}

}
