/*
 * Shows the best winners of today or yesterday, with the player's own standing and the prizes.
 * Each day has its own board, and _type picks the one that board() returns. query() shows the
 * stored board while it is fresh and asks the server otherwise; receive() stores the answer, and
 * countDown() plans the next query(), which keeps the list up to date while the screen is open.
 * Each query() ends the timers of the last one, so only one countdown runs at a time.
 */
#include "views/scene/contexts/menu/RankContext.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "base/Loose.h"
#include "datas/UserData.h"
#include "kit/controls/Label.h"
#include "kit/controls/ToggleButton.h"
#include "net/SlotConnection.h"
#include "utils/NumberUtil.h"
#include "utils/textLength.h"
#include "views/scene/contexts/casino/slots/popups/UploadPhotoPopUp.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

/// The prize in coins. The pool is in hundredths of a coin, the table's shares are in percent.
static double prizeOf(const RankData& board, const Value& prizes, int place) {
    // The factor 0.0001 joins the two hundredths: a pool of 5,000,000 is 50,000 coins, and a share
    // of 20 percent gives 5,000,000 * 20 * 0.0001 = 10,000 coins.
    return board.prize() * toInt32(prizes[std::to_string(place)]["prize"]) * 0.0001;
}

OwnStanding OwnStanding::of(const RankData& board, const Value& prizes) {
    constexpr int FAR = 99;
    const Value &win = board.me()["win"], &rank = board.me()["rank"];
    OwnStanding own{win.isNumber() ? NumberUtil::toCurrency(win.number()) : "-", "-", "0"};
    if (!rank.isNumber()) return own;
    // Ranks count from 0, so rank 0 is place 1. Rank 98 is still shown as "99", while rank 99
    // gives place 100 and so "99+", with the prize left at "0".
    const int place = rank.integer() + 1;
    if (place > FAR) {
        own.place = "99+";
        return own;
    }
    own.place = std::to_string(place);
    if (prizes.has(own.place)) own.prize = NumberUtil::toCurrency(prizeOf(board, prizes, place));
    return own;
}

RankContext::RankContext() : MenuScreen("ui_common", "rank_ui"), _timers(Qel::scheduler()) {}

void RankContext::onCreated() {
    const TextFormat names{.font = "Microsoft JhengHei", .size = 24, .color = 0xFFFFFF};
    for (int i = 0; i <= RANK_COUNT; ++i) {
        const std::string name = i == 0 ? "nameTextMe" : fmt::format("nameText{}", i);
        auto* label = root()->child<kit::Label>(name);
        if (!label) continue;
        label->setFormat(names);
        label->setWordWrap(false);
        label->field().setAutoScale(true);
    }
    showPicture("iconMe", "nameTextMe", Qel::userData().uid());
    for (const char* name : {"todayButton", "yesterdayButton"}) {
        if (auto* button = root()->child<kit::ToggleButton>(name)) _days->add(button);
    }
    DisplayObjectUtil::setVisible(root(), "wonImage", false);
}

void RankContext::onOpened() {
    // The index follows the order in which onCreated() added the buttons: 0 is today's and becomes
    // type 1, 1 is yesterday's and becomes type 2.
    shown.on(*_days, SceneEvent::CHANGE, [this](Event&) { setType(_days->selectedIndex() + 1); });
    shown.on(Qel::eventBus(), UploadPhotoPopUp::COMPLETE, [this](Event&) { offerShare(); });
    offerShare();
    query();
}

void RankContext::close(const Value& args) {
    _timers.end();
    if (root()) Qel::removeNativeMouseEvent(root()->child("shareButton"));
    MenuScreen::close(args);
}

void RankContext::setType(int type) {
    _type = type;
    DisplayObjectUtil::setVisible(root(), "winningImage", type == TYPE_TODAY);
    DisplayObjectUtil::setVisible(root(), "wonImage", type == TYPE_YESTERDAY);
    query();
}

// --- the server's boards

void RankContext::setQuerying(bool isQuerying) {
    const bool isToday = _type == TYPE_TODAY;
    // While an answer is awaited, the button of the chosen day shows, otherwise that of the other
    // day. For today this means todayButton during the query and yesterdayButton after it. Hiding
    // the other day's button keeps _type unchanged until receive(), which fills the board of
    // _type.
    DisplayObjectUtil::setVisible(root(), "todayButton", isToday == isQuerying);
    DisplayObjectUtil::setVisible(root(), "yesterdayButton", isToday != isQuerying);
}

void RankContext::query() {
    _timers.end();
    const double now = Qel::services().milliseconds();
    const int age = int((now - board().updateTime) / 1000);
    board().elapsedTime = age; // also if the other day was shown in the meantime
    if (age >= UPDATE_SECOND || board().isExpiration()) {
        setQuerying(true);
        // The age counts from the sending of the query, so a player who switches days and soon
        // comes back sees the stored board instead of causing another query.
        board().updateTime = now;
        // the service's event would also bring the answer to a ranking that has closed, perhaps for another day
        Qel::conn().queryRankService().send(_type).onAnswer(
            [self = WeakRef<RankContext>(this)](int error, const Value& data) {
                if (self && self->isOpened()) self->receive(error, data);
            });
        return;
    }
    setQuerying(false);
    if (board().isEmpty()) return fail();
    showBoard();
    countDown();
}

void RankContext::receive(int error, const Value& data) {
    setQuerying(false);
    if (error != 0) {
        board().setData({});
        board().resetTime = UPDATE_SECOND; // no new query before that
        return fail();
    }
    board().setData(data);
    showBoard();
    countDown();
}

void RankContext::fail() {
    clear();
    Qel::showMessage(Qel::getString(1502));
}

// The extra 0.1 seconds matter because query() cuts the age to whole seconds: a timer that fired
// at 9.99 seconds would give age 9 and show the old board again.
void RankContext::countDown() {
    showTime();
    // a new query follows after ten seconds, and when the day is over
    _timers.after(UPDATE_SECOND + 0.1, [this] { query(); });
    if (board().lastTime() <= 0) return;
    _timers.every(1, [this] {
        // This only counts between two queries. query() sets elapsedTime anew from the clock, so
        // late ticks don't add up.
        ++board().elapsedTime;
        showTime();
        if (board().lastTime() <= 0) query();
    });
}

void RankContext::showTime() {
    DisplayObjectUtil::setText(root(), "timeText",
                               NumberUtil::secondsToHoursTime(std::max(board().lastTime(), 0)));
}

// --- what is shown

void RankContext::showBoard() {
    // Places count from 1 and the list from 0. A board with four winners fills places 1 to 4 and
    // clears 5 and 6.
    const auto& list = board().list();
    for (int place = 1; place <= RANK_COUNT; ++place)
        showPlace(place, place <= int(list.size()) ? &list[size_t(place - 1)] : nullptr);
    showOwn(OwnStanding::of(board(), Qel::getData("rank")));
    // a game without a server has no prizes
    for (const char* name : {"timeLabel", "timeText", "prizeLabel", "prizeText1", "prizeText2", "prizeText3",
                             "prizeText4", "prizeText5", "prizeText6", "prizeTextMe"})
        DisplayObjectUtil::setVisible(root(), name, board().hasPrize());
}

void RankContext::showPlace(int place, const RankData::Entry* entry) {
    auto show = [&](const char* name, const std::string& text) {
        DisplayObjectUtil::setText(root(), fmt::format("{}{}", name, place), entry ? text : "");
    };
    show("rankText", std::to_string(place));
    show("winText", entry ? NumberUtil::toCurrency(entry->win) : "");
    show("prizeText", NumberUtil::toCurrency(prizeOf(board(), Qel::getData("rank"), place)));
    showPicture(fmt::format("icon{}", place), fmt::format("nameText{}", place), entry ? entry->uid : "");
}

/// Shows the player's picture and name at this place. A player who keeps the place keeps the picture.
void RankContext::showPicture(const std::string& place, const std::string& label, const std::string& uid) {
    constexpr int SIZE = 50;
    auto* icon = root() ? root()->child<Sprite>(place) : nullptr;
    auto* name = root() ? root()->child<kit::Label>(label) : nullptr;
    // The view added below carries the uid as its name, so finding such a child means that the
    // picture is already there. An empty uid goes on and clears the place.
    if (!icon || !name || (!uid.empty() && icon->child(uid))) return;
    icon->disposeAll();
    name->setText("");
    if (uid.empty()) return;
    // the name may come when another player has the place, so it is set only while this view exists
    Ref<Sprite> view = make<Sprite>();
    view->setName(uid);
    view->add(Qel::externalAPI().getPictureAndSetName(
        uid, view.get(),
        [name = WeakRef<kit::Label>(name)](const std::string& text) {
            if (name) name->setText(shortened(text, 18));
        },
        SIZE));
    icon->add(view);
}

void RankContext::showOwn(const OwnStanding& own) {
    DisplayObjectUtil::setText(root(), "winTextMe", own.win);
    DisplayObjectUtil::setText(root(), "rankTextMe", own.place);
    DisplayObjectUtil::setText(root(), "prizeTextMe", own.prize);
}

void RankContext::clear() {
    for (int place = 1; place <= RANK_COUNT; ++place) showPlace(place, nullptr);
    // An empty standing gives empty texts, unlike the "-" that OwnStanding::of() puts in for a
    // missing value.
    showOwn({});
    DisplayObjectUtil::setText(root(), "timeText", "");
}

// --- sharing

void RankContext::offerShare() {
    DisplayObject* button = root()->child("shareButton");
    if (!button) return;
    button->setVisible(true);
    UploadPhotoPopUp::offer(*button);
}

}
