#pragma once
#include "orvo/scene/ui/PopUpCommand.h"

#include <vector>

namespace dunmire {

/// Explains the jackpot collections on one page or two.
class JackpotCollectionExplanationPopupCommand : public PopUpCommand {
public:
    explicit JackpotCollectionExplanationPopupCommand(const std::string& mode);

    void setPageIndex(int index);

protected:
    void onCreate() override;
    void dispose() override;

private:
    void showPage();

    std::vector<std::string> _pageNames;    ///< names of the pages' layouts
    std::vector<Ref<DisplayObject>> _pages; ///< pages that were shown already; null for the others
    int _pageIndex = 0;
};

}
