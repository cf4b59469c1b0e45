/*
 * Fills the player's panel when it first comes onto the stage, and then keeps it up to date from
 * the events of the user data. Coins and experience run through setCoins() and setExp(), which
 * store the number on the screen, so a new gain starts counting from there. showLevel() has to
 * come before setExp(), because it sets the range of the bar and empties it. The listeners on the
 * user data and the coin tween live in _alive, the experience script in _raising, and dispose()
 * ends both.
 */
#include "views/scene/display/topbanner/UserInformation.h"

#include "ExternalAPI.h"
#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "datas/DailyQuest.h"
#include "datas/GameServices.h"
#include "datas/LevelSetting.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "events/ServiceEvent.h"
#include "events/UserDataEvent.h"
#include "kit/controls/ImageLoader.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/UIManager.h"
#include "orvo/scene/ui/loading/ProgressBar.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/menu/MenuScreen.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/display/ToolTipId.h"
#include "views/scene/display/actions/BaseAction.h"
#include "views/scene/display/topbanner/ExperienceSteps.h"

namespace dunmire {

namespace {

constexpr const char* MISSIONS = "questButton"; ///< layout and name of the button for the missions

// A level that does not exist counts as infinitely far away, so the last level needs infinite
// experience and its bar stays at 0.
double threshold(int level) {
    return LevelSetting::exists(Qel::services(), level) ? LevelSetting(Qel::services(), level).exp()
                                                        : std::numeric_limits<double>::infinity();
}

std::string missionTime(double seconds) {
    constexpr double HOUR = 3600, DAY = 24 * HOUR;
    // Both limits are exclusive: 90000 seconds are shown in days, but exactly 86400 still in
    // hours, and exactly 3600 in minutes.
    if (seconds > DAY) return NumberUtil::toDays(int64_t(seconds), "  DAY", " DAYS");
    return seconds > HOUR ? NumberUtil::secondsToHoursTime(seconds, false)
                          : NumberUtil::secondsToMinutesTime(seconds);
}

}

UserInformation::UserInformation() : _alive(Qel::scheduler()), _raising(Qel::scheduler()) {
    on(SceneEvent::ADDED_TO_STAGE, this, &UserInformation::onAdded);
}

/// Builds the panel only once, because a celebration may lift it out of its bar and put it back.
void UserInformation::onAdded() {
    if (_level >= 0) return;
    UserData& player = Qel::userData();
    showLevel(player.level);
    // The start of the level is taken off the player's total: with 1200 in all and a level that
    // starts at 1000, the bar gets 200.
    setExp(player.exp() - threshold(player.level));
    setCoins(player.coin);
    updatePlayerHead();
    updateVipFrame();

    on(SceneEvent::TOUCH, this, &UserInformation::onTouch);
    _alive.on(player, UserDataEvent::UPDATE_COIN, [this](Event& event) { userData_onCoin(event); });
    _alive.on(player, UserDataEvent::UPDATE_EXP, [this](Event&) { userData_onExp(); });
    _alive.on(player, UserDataEvent::UPDATE_VIP_LEVEL_UP, [this](Event&) { updateVipFrame(); });
    _alive.on(Qel::eventBus(), ServiceEvent::FINISH_DAILY_QUEST, [this](Event& event) {
        const auto* mission = event.data().handle<DailyQuest>();
        if (mission && mission->reward_ticketId() > 0) setMissionBadge(true);
    });
    Console::serve(_alive, CommandName::SHOW_VIP_INFORMATION,
                   [] { MenuScreens::open(ContextName::VIP_INFORMATION); });
    Console::registerCommand(CommandName::SHOW_WEEKLY_QUEST,
                             [] { MenuScreens::open(ContextName::QUEST_CONTEXT); });

    // Goes through a copy, so that the loop stays valid if start() changes the list of children.
    for (const auto& child : std::vector(children().begin(), children().end())) {
        auto* action = dynamic_cast<BaseAction*>(child.get());
        if (!action) continue;
        action->start();
        _alive.defer([weak = WeakRef<BaseAction>(action)] {
            if (weak) weak->close();
        });
    }
    if (player.hasWeeklyQuest()) addMissionButton();
}

void UserInformation::dispose() {
    if (disposed()) return;
    // Keeps the panel alive to the end of this function, even if ending the scopes releases the
    // last other reference.
    Ref<UserInformation> kept(this);
    Qel::closeToolTip();
    _raising.end();
    _alive.end();
    Sprite::dispose();
}

// --- picture and frame

void UserInformation::updatePlayerHead() {
    auto* frame = child<Sprite>("player_head");
    if (!frame) return;
    // the size that the layout gives the picture
    const float width = frame->width(), height = frame->height();
    frame->disposeAll();
    Ref<DisplayObject> picture = Qel::externalAPI().queryUserPicture(Qel::userData().uid());
    picture->setWidth(width);
    picture->setHeight(height);
    DisplayObjectUtil::setCircleMaskTo(*picture);
    frame->add(picture);
}

void UserInformation::updateVipFrame() {
    if (auto* frame = child<kit::ImageLoader>("vip_frame")) {
        const int id = Qel::vipData().getVipFrameId(Qel::userData().vip());
        frame->setSource(Assets::getTexture(fmt::format("head_portrait::headframe_0{}", id)));
    }
}

// --- coins

void UserInformation::setCoins(double value) {
    _coins = value;
    if (auto* text = child<TextField>("creditText")) text->setText(NumberUtil::toCurrency(value));
}

void UserInformation::userData_onCoin(Event& event) {
    constexpr double MUCH = 1'000'000;
    // Two tweens would both write _coins; the new one starts from the number that the old one had
    // reached.
    _alive.cancel(_coinTween);
    const double target = toNumber(event.data()["value"]), distance = std::abs(_coins - target);
    double seconds = event.data().get<double>("time");
    // Without a time in the event, a change from 200000 to 900000 takes 0.5 seconds, while one of
    // 1000000 or more gets its time from getAddTime().
    if (seconds == 0) seconds = distance < MUCH ? 0.5 : NumberUtil::getAddTime(distance);
    _coinTween = _alive.tween(_coins, target, [this](double value) { setCoins(value); }, {.seconds = seconds});
}

// --- experience

void UserInformation::setExp(double value) {
    _exp = value;
    if (auto* bar = child<ProgressBar>("expBar")) bar->setValue(_needExp > 0 ? _exp / _needExp : 0);
}

/// Shows the level, with an empty experience bar.
void UserInformation::showLevel(int level) {
    _level = level;
    _needExp = threshold(level + 1) - threshold(level);
    // Levels count from 0 in the data and from 1 on the screen.
    if (auto* text = child<TextField>("levelText")) text->setText(std::to_string(level + 1));
    setExp(0);
}

/// At this event UserData::level is still the level before the gain.
void UserInformation::userData_onExp() {
    const int level = Qel::userData().level;
    _raising.end();
    if (_level != level) showLevel(level); // the bar was still counting an earlier gain
    _raising.run(raiseExp(experienceSteps(Qel::userData().exp(), level, threshold), level));
}

// Fills the bar once per step. For level 4 with 450 of 500 and the steps 500 and 120, the bar
// first runs to 500; then showLevel(5) empties it and it runs to 120. The steps come by value
// because they must outlive the waits.
Script UserInformation::raiseExp(std::vector<double> steps, int level) {
    constexpr double SECONDS = 0.5;
    // One step takes 0.5 seconds and two take 0.25 each; from three on, each takes a third of 0.5,
    // so five last about 0.83 in all.
    const double time = SECONDS / double(std::min<size_t>(steps.size(), 3));
    for (double step : steps) {
        // A full bar changes to the next level only when another step follows, so a gain that ends
        // exactly at the limit leaves it full.
        if (_exp >= _needExp) showLevel(level);
        co_await tween(_exp, step, [this](double value) { setExp(value); }, {.seconds = time});
        ++level;
    }
}

// --- missions

void UserInformation::addMissionButton() {
    if (!Qel::hasData(MISSIONS)) return;
    Ref<DisplayObject> button = Qel::uiManager()->createInstance(MISSIONS);
    button->setPosition(104, 70);
    _alive.on(*button, SceneEvent::TOUCH, [this](Event& event) {
        if (static_cast<TouchEvent&>(event).phase() != TouchEvent::Phase::began) return;
        setMissionBadge(false);
        Console::callCommand(CommandName::SHOW_WEEKLY_QUEST);
    });
    add(button);
    _alive.on(Qel::userData(), UserDataEvent::WEEKLY_QUEST_TIME,
              [this](Event&) { userData_onWeeklyQuestTime(); });
    // Comes after add(), because setMissionBadge() looks for the button among the children.
    setMissionBadge(Qel::userData().hasJackpotTicket());
}

void UserInformation::userData_onWeeklyQuestTime() {
    auto* button = child<Sprite>(MISSIONS);
    if (auto* text = button ? button->child<TextField>("msgText") : nullptr)
        text->setText(Qel::getStringAndCombine(718, {missionTime(Qel::userData().weeklyQuestTime())}));
}

// Does nothing without the button, which is normal: the listener for finished daily quests is
// there even if the player has no weekly quest.
void UserInformation::setMissionBadge(bool value) {
    auto* button = child<Sprite>(MISSIONS);
    if (DisplayObject* badge = button ? button->child("remind") : nullptr) badge->setVisible(value);
}

// --- the VIP frame

void UserInformation::onTouch(TouchEvent& touch) {
    DisplayObject* frame = child("vip_frame");
    if (!frame) return;
    const bool isOver = frame->contains(touch.object());
    // Any other touch, also one beside the frame, falls through and closes the tooltip.
    if (touch.phase() == TouchEvent::Phase::hover && isOver) return Qel::showToolTip(ToolTipId::LEVEL, frame);
    Qel::closeToolTip();
    if (touch.phase() != TouchEvent::Phase::began || !isOver) return;
    Qel::soundManager().play(SoundName::CLICK);
    Console::callCommand(CommandName::SHOW_VIP_INFORMATION);
}

const Class& UserInformation::staticType() {
    static const Class type("views.scene.display.topbanner.UserInformation", &Sprite::staticType());
    return type;
}

}
