/*
 * Shows one of two tabs, an invitation or a list of friends to send coins to, and builds the tab's
 * sprite anew on each switch. UserData holds the full friend list, while _people holds the part
 * that can still get a gift and exists only as long as the friends tab is shown. An empty friend
 * list is filled in a chain: the server's friends first, then those of the social network, of whom
 * the unknown ones are sent to the server and added from its answer. These answers may come after
 * a switch of tabs or a close, so the handlers allow for a missing list.
 */
#include "views/scene/contexts/menu/GiftContext.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "SNSData.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "datas/UserData.h"
#include "definition/SNSId.h"
#include "events/ServiceEvent.h"
#include "kit/controls/Button.h"
#include "kit/controls/List.h"
#include "net/SlotConnection.h"
#include "orvo/scene/ui/UIManager.h"
#include "resource/PreferencesSetting.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/display/renderers/GiftItemRenderer.h"

namespace dunmire {

namespace {

bool contains(const Value& list, const Value& item) {
    const auto items = list.items();
    return std::ranges::find(items, item) != items.end();
}

// Returns the index of the person with this id, or -1 if nobody has it.
int placeOf(const Value& people, const std::string& id) {
    for (size_t i = 0; i < people.size(); ++i) {
        if (people[i]["id"].text() == id) return int(i);
    }
    return -1;
}

}

GiftContext::GiftContext() : MenuScreen("ui_common", "gift_ui"), _tab(Qel::scheduler()) {}

void GiftContext::open(const Value& args) {
    const int tab = args.integer();
    // A number that isn't a tab also leads to the invitation. The tab is stored before the base
    // class opens the screen, because onOpened reads it.
    _openType = tab == SLOT_FRIENDS ? SLOT_FRIENDS : SUGGESTION_FRIENDS;
    MenuScreen::open(args);
}

void GiftContext::onOpened() {
    for (const auto& [name, type] :
         {std::pair{"suggestionFriendButton", SUGGESTION_FRIENDS}, {"sendGiftsButton", SLOT_FRIENDS}}) {
        auto* button = root()->child<kit::ToggleButton>(name);
        if (!button) continue;
        _tabs->add(button);
        shown.on(*button, SceneEvent::TRIGGERED, [this, type](Event&) {
            Qel::soundManager().play(SoundName::CLICK);
            showTab(type);
        });
    }
    // Tabs count from 1 and the group from 0; the loop above adds the buttons in the order of the
    // tabs.
    _tabs->setSelectedIndex(_openType - 1);
    showTab(_openType);
    shown.on(Qel::eventBus(), GiftItemRenderer::DELETE_FRIEND,
             [this](Event& event) { removeFriend(event.data()); });
}

void GiftContext::close(const Value& args) {
    // The listeners on the tab's parts go first, before the sprite that holds those parts is
    // disposed.
    _tab.end();
    // 0 stands for no tab, so showTab builds one at the next opening even if it is the same tab as
    // before.
    _type = 0;
    // The member is emptied before the disposal runs, so part() can't return a piece of a sprite
    // that is going away.
    if (_sprite) Qel::uiManager()->disposeInstance(std::exchange(_sprite, {}));
    // Tells addFriends and removeFriend that there is no list to update.
    _people = nullptr;
    MenuScreen::close(args);
}

// --- tabs

DisplayObject* GiftContext::part(std::string_view name) const {
    return _sprite ? _sprite->child(name) : nullptr;
}

void GiftContext::onPress(const char* name, std::function<void()> call) {
    DisplayObject* button = part(name);
    if (!button) return;
    // Bound to _tab, which showTab and close end, so the handler doesn't outlive the button's tab.
    _tab.on(*button, SceneEvent::TRIGGERED, [call = std::move(call)](Event&) {
        Qel::soundManager().play(SoundName::CLICK);
        call();
    });
}

void GiftContext::showTab(int type) {
    // Pressing the button of the current tab keeps its list, page and selection.
    if (_type == type) return;
    _type = type;
    _tab.end();
    if (_sprite) Qel::uiManager()->disposeInstance(std::exchange(_sprite, {}));
    _people = nullptr;
    _sprite = Qel::uiManager()->createInstance<Sprite>(
        "ui_common", type == SLOT_FRIENDS ? "slotFriendsSprite" : "inviteFriendsSprite");
    root()->add(_sprite);
    if (type == SLOT_FRIENDS)
        showFriends();
    else
        showInvitation();
}

/// Adds a line of text in the middle, with the coins of the reward.
void GiftContext::addPrompt(int text, double reward) {
    constexpr float MIDDLE = 480, GAP = 3, HEIGHT = 40;
    const Value setting = Qel::getDataRow("ui_common", "gift_promptText");
    const TextFormat format{.font = "Verdana",
                            .size = 20,
                            .color = setting.has("color") ? Color(toNumber(setting["color"])) : 0xFFFFFF};
    Ref<Sprite> line = make<Sprite>();
    auto addText = [&](const std::string& words) {
        // Measured before the new field is added, since the field would count towards the width.
        // The first one starts at 0 without a gap.
        const float x = line->childCount() ? line->width() + GAP : 0;
        auto& field = line->add<TextField>(10.f, HEIGHT, words, format);
        field.setWordWrap(false);
        // Together with the missing word wrap this lets the field grow from its nominal width of
        // 10 to the width of its words.
        field.setAutoSize(TextField::AutoSize::horizontal);
        field.setX(x);
    };
    addText(Qel::getString(text));
    if (reward > 0) {
        Ref<DisplayObject> coin = Qel::uiManager()->createInstance("ui_common", "giftCoin");
        // Centres the coin in the height of the line: a coin 24 high is placed at (40 - 24) / 2 =
        // 8.
        coin->setPosition(line->width() + GAP, (HEIGHT - coin->height()) / 2);
        line->add(coin);
        addText(Qel::getStringAndCombine(19, {NumberUtil::toCurrency(reward)}));
    }
    line->setTouchable(false);
    line->setPosition(MIDDLE - line->width() / 2, float(setting.get<double>("y")));
    _sprite->add(line);
}

void GiftContext::showInvitation() {
    addPrompt(20);
    const double gift = Qel::getDataRow("sns", std::to_string(SNSId::INVITE)).get<double>("reward");
    DisplayObjectUtil::setText(_sprite.get(), "giftText",
                               Qel::getStringAndCombine(1806, {NumberUtil::toCurrency(gift)}));
    auto post = [] {
        SNSData& share = Qel::snsData();
        share.setSNS(SNSId::INVITE);
        // the readers of a post are unknown, so it counts as one invitation
        auto onShared = [] { Qel::eventBus().dispatch(ServiceEvent::SEND_INVITATION, Value::list({""})); };
        Qel::externalAPI().postDialog({.title = share.getTitleString(),
                                       .picture = share.picture(),
                                       .description = share.getDescriptionString({}),
                                       .onShared = onShared});
    };
    onPress("postlinkButton", post);
    // Players without Facebook can't get the invitation dialog, so this button makes a post for
    // them, as the other one does.
    onPress("inviteButton", [post] {
        if (Qel::isFacebookUser())
            Qel::externalAPI().showInvite();
        else
            post();
    });
}

void GiftContext::showFriends() {
    auto* list = dynamic_cast<kit::List*>(part("itemList"));
    if (!list) return;
    const UserData& player = Qel::userData();
    const Value gifted = player.getRecipients();
    _people = make<kit::ListCollection>();
    for (const Value& person : player.friendList.items()) {
        // Friends who already have a gift are left out of the list but stay in UserData.
        if (!contains(gifted, person["id"])) _people->add(person);
    }
    list->setRendererType<GiftItemRenderer>();
    list->setDataProvider(_people);
    _tab.on(*list, SceneEvent::SCROLL, [this](Event&) { updatePages(); });
    onPress("pageLButton", [this] { turnPage(-1); });
    onPress("pageRButton", [this] { turnPage(1); });
    // Reads the flag at the time of the press, so the button switches between all and none.
    onPress("selectAllButton", [this] { selectAll(!_isSelectAll); });
    onPress("sendButton", [this] { send(); });
    addPrompt(18, Qel::getDataRow("sns", "201").get<double>("reward"));
    DisplayObjectUtil::setText(_sprite.get(), "emptyText", Qel::getString(1805));
    // Needs _people, so it follows the filling of the list. A tab that has just been built starts
    // with everyone selected.
    selectAll(true);
    updatePages();
    // The server is asked only while no friends are known; later visits to the tab use the list in
    // UserData.
    if (!player.friendList.empty()) return;
    DisplayObjectUtil::setVisible(_sprite.get(), "emptyText", false); // the friends are not known yet
    Qel::conn().deleteFriendService().flush(); // else friends who were just removed would come back
    Qel::conn().queryUserFriendService().send().on(ServiceEvent::QUERY_USER_FRIENDS, this,
                                                   &GiftContext::service_onFriends);
}

// --- the friends

/// Adds the friends that the server knows, and then asks the social network for more.
void GiftContext::service_onFriends(ServiceEvent& event) {
    // Taken off after one answer, otherwise the next query would run this handler twice.
    event.current()->off(event.type(), this, &GiftContext::service_onFriends);
    if (isDisposed()) return;
    addFriends(event.data());
    Qel::externalAPI().on(ServiceEvent::QUERY_FACEBOOK_FRIENDS, this, &GiftContext::api_onSocialFriends);
    Qel::externalAPI().queryFriends();
}

void GiftContext::api_onSocialFriends(Event& event) {
    event.current()->off(event.type(), this, &GiftContext::api_onSocialFriends);
    if (isDisposed()) return;
    Value missing = Value::list();
    for (const Value& person : event.data().items()) {
        const std::string id = toText(person["id"]);
        // The friend list stores social ids with a prefix, so "42" is looked up as "user:42",
        // while the bare "42" goes to the server.
        if (placeOf(Qel::userData().friendList, "user:" + id) < 0) missing.push(id);
    }
    if (missing.empty()) return;
    Qel::conn().addAsFriendService().send(missing).on(ServiceEvent::ADD_USER_FRIENDS, this,
                                                      &GiftContext::service_onAdded);
}

void GiftContext::service_onAdded(ServiceEvent& event) {
    event.current()->off(event.type(), this, &GiftContext::service_onAdded);
    if (!isDisposed()) addFriends(event.data());
}

void GiftContext::addFriends(const Value& people) {
    UserData& player = Qel::userData();
    const Value gifted = player.getRecipients();
    for (Value person : people.items()) {
        const std::string& id = person["id"].text();
        // Lets the answers overlap: a friend who is known already is skipped and not listed twice.
        if (id.empty() || placeOf(player.friendList, id) >= 0) continue;
        // People who arrive late follow the present state of the select-all button, so its tick
        // stays true for them.
        person.set("isSelected", _isSelectAll);
        player.friendList.push(person);
        // UserData gets the friend in either case; the list gets one only while the tab is there
        // and no gift has been sent to that friend.
        if (_people && !contains(gifted, id)) _people->add(person);
    }
    updatePages();
}

void GiftContext::removeFriend(const Value& person) {
    const std::string& id = person["id"].text();
    Qel::conn().deleteFriendService().send(id);
    if (_people) _people->remove(person);
    Value& friends = Qel::userData().friendList;
    // Also taken out of UserData, otherwise showFriends would list the friend again when the tab
    // is next built.
    if (const int place = placeOf(friends, id); place >= 0) friends.removeAt(size_t(place));
    updatePages();
}

// --- gifts

void GiftContext::selectAll(bool isSelected) {
    _isSelectAll = isSelected;
    DisplayObjectUtil::setVisible(_sprite.get(), "selectAllTick", isSelected);
    for (int i = 0; i < _people->size(); ++i) {
        Value person = _people->at(i);
        // The mark is kept with the person, where send() looks for it.
        person.set("isSelected", isSelected);
        _people->updateAt(i);
    }
}

void GiftContext::send() {
    Value ids = Value::list();
    // Goes backwards because removeAt shifts the people behind the removed one. Inserting at the
    // front restores the order: with A, B and C listed and A and C selected, C is taken first,
    // then A is put before it, which gives A, C.
    for (int i = _people->size() - 1; i >= 0; --i) {
        if (!_people->at(i).get<bool>("isSelected")) continue;
        ids.insert(0, _people->at(i)["id"]);
        _people->removeAt(i);
    }
    if (ids.empty()) return;
    Qel::soundManager().play(SoundName::COIN);
    // showFriends and addFriends check these recipients, so the people just removed from the list
    // don't return to it.
    Qel::userData().addRecipients(ids);
    Qel::conn().sendUserFriendGiftService().send(ids);
    updatePages();
}

void GiftContext::turnPage(int by) {
    auto* list = dynamic_cast<kit::List*>(part("itemList"));
    // Stops at page 0 on the left; on the right, updatePages disables the button on the last page.
    if (list) list->scrollToPage(std::max(list->horizontalPageIndex() + by, 0), 0);
    updatePages();
}

void GiftContext::updatePages() {
    auto* list = dynamic_cast<kit::List*>(part("itemList"));
    // Without a tab or its list there is nothing to update, so late answers may call this at any
    // time.
    if (!list) return;
    // Comes before the page numbers are read, so that they take in people who have just been added
    // or removed.
    list->validate();
    DisplayObjectUtil::setVisible(_sprite.get(), "emptyText", _people->size() == 0);
    // With 3 pages the last is 2: on page 0 just the right button is enabled, on page 1 both, on
    // page 2 just the left one. With a single page neither is.
    const int page = list->horizontalPageIndex(), last = list->horizontalPageCount() - 1;
    for (const auto& [name, isEnabled] : {std::pair{"pageLButton", page > 0}, {"pageRButton", page < last}}) {
        if (auto* button = dynamic_cast<kit::Button*>(part(name))) button->setEnabled(isEnabled);
    }
}

}
