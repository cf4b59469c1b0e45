#pragma once
#include "kit/core/ToggleGroup.h"
#include "views/scene/contexts/menu/MenuScreen.h"

namespace dunmire {

class ServiceEvent;

namespace kit {
class List;
class ListCollection;
}

/// Friends: one tab invites new friends into the game, the other sends coins to friends who play.
class GiftContext : public MenuScreen {
public:
    static constexpr int SUGGESTION_FRIENDS = 1, SLOT_FRIENDS = 2; ///< the tabs

    GiftContext();
    void open(const Value& args = {}) override; ///< `args` is the tab; the first one if it is missing
    void onOpened() override;
    void close(const Value& args = {}) override;

private:
    void showTab(int type);
    void showInvitation();
    void invite();
    void showFriends();
    void addPrompt(int text, double reward = 0);
    DisplayObject* part(std::string_view name) const; ///< a part of the tab that is shown
    void onPress(const char* name, std::function<void()> call);

    // --- the friends in UserData, and in the list of gifts
    void service_onFriends(ServiceEvent& event);
    void api_onSocialFriends(Event& event);
    void service_onAdded(ServiceEvent& event);
    void addFriends(const Value& people);
    void removeFriend(const Value& person);

    void selectAll(bool isSelected);
    void turnPage(int by);
    void updatePages();
    void send();

    int _openType = SUGGESTION_FRIENDS, _type = 0;
    Ref<kit::ToggleGroup> _tabs = make<kit::ToggleGroup>();
    Ref<Sprite> _sprite; ///< the tab that is shown
    Ref<kit::ListCollection> _people;
    bool _isSelectAll = true;
    Scope _tab;
};

}
