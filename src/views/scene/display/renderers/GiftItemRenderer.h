#pragma once
#include "base/Scope.h"
#include "kit/controls/DefaultListItemRenderer.h"

namespace dunmire {

/// A friend in the list of gifts: a tap selects the friend or takes the selection back, the close button asks
/// whether to delete the friend.
class GiftItemRenderer : public kit::DefaultListItemRenderer {
public:
    /// Dispatched on the application's bus; its data is the friend.
    static constexpr const char* DELETE_FRIEND = "delete_user_friends";

    GiftItemRenderer();
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void commitData() override;
    void triggered() override;

private:
    void showFriend();
    void askToDelete();

    Ref<Sprite> _sprite;
    std::string _id; ///< id of the friend who is shown
    Scope _alive;
};

}
