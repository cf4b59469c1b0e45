#pragma once
#include "base/Scope.h"
#include "kit/controls/DefaultListItemRenderer.h"

namespace dunmire {

/// A friend who can have a gift: a tap chooses him or leaves him out, the close button asks whether he is to
/// go.
class GiftItemRenderer : public kit::DefaultListItemRenderer {
public:
    /// Data: the friend. On the application's bus.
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
    std::string _id; ///< whose name and picture are shown
    Scope _alive;
};

}
