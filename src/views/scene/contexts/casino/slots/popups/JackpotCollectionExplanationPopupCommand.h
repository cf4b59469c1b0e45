#pragma once
#include "orvo/scene/ui/PopUpCommand.h"

#include <vector>

namespace dunmire {

/// How the collections work, told on one page or two.
class JackpotCollectionExplanationPopupCommand : public PopUpCommand {
public:
    explicit JackpotCollectionExplanationPopupCommand(const std::string& mode);

    void setPageIndex(int index);

protected:
    void onCreate() override;
    void dispose() override;

private:
    void showPage();

    std::vector<std::string> _pageNames;    ///< layouts
    std::vector<Ref<DisplayObject>> _pages; ///< those that were seen so far
    int _pageIndex = 0;
};

}
