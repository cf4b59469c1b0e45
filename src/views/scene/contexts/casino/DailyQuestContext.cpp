/*
 * Fills the panel of daily missions with their aims and stars, three jackpot counters and the
 * button that opens a ticket. onCreated draws everything once; onOpened then listens for changes
 * and queries the service for the jackpots' rise, while the counters already climb. Two scopes
 * separate the work: _meter holds the present climb and _ticket the listener on the button, and
 * each is ended before it is filled anew. The star clips are added to the shared scheduler by
 * hand, so onClosed has to take them out again.
 */
#include "views/scene/contexts/casino/DailyQuestContext.h"

#include "Qel.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "events/UserDataEvent.h"
#include "net/SlotConnection.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/menu/MenuScreen.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/popups/JackpotLotteryTicket.h"

namespace dunmire {

namespace {

/// Shows or hides a clip. It plays only while it is visible.
void setPlaying(Clip& clip, bool isPlaying) {
    clip.setVisible(isPlaying);
    if (isPlaying) {
        clip.setCurrentFrame(0);
        clip.play();
        Qel::scheduler().add(&clip);
    } else {
        clip.stop();
        Qel::scheduler().remove(&clip);
    }
}

}

DailyQuestContext::DailyQuestContext()
    : Context("ui_dailyquest"), _meter(Qel::scheduler()), _ticket(Qel::scheduler()) {}

DisplayObject* DailyQuestContext::weeklyButton() const {
    return root() ? root()->child("weeklyButton") : nullptr;
}
DisplayObject* DailyQuestContext::okButton() const { return root() ? root()->child("okButton") : nullptr; }

void DailyQuestContext::onCreated() {
    constexpr const char* TICKETS[] = {"21", "22", "23"};
    Jackpots first{};
    for (size_t i = 0; i < first.size(); ++i) {
        const Value prizes = Qel::getDataRow("lottery_ticket", TICKETS[i])["reward"];
        // The base is the last entry in the list of rewards, or 0 if the list is empty.
        _base[i] = prizes.empty() ? 0 : prizes[prizes.size() - 1].number();
        // Starts a little lower, to leave something to climb on opening: a base of 1000 begins at
        // 950 and is reached after 10 seconds.
        first[i] = _base[i] * 0.95;
    }
    showJackpots(first);
    showMissions();
    showTicket();
}

void DailyQuestContext::onOpened() {
    shown.on(Qel::userData(), UserDataEvent::UPDATE_DAILY_QUEST, [this](Event&) { showMissions(); });
    shown.on(Qel::userData(), UserDataEvent::DAILY_QUEST_TIME, [this](Event&) { showTime(); });
    Qel::conn().dailyQuestJackpotService().query().on(ServiceEvent::DAILY_QUEST_JACKPOT, this,
                                                      &DailyQuestContext::service_onJackpots);
    raiseJackpots(_base, 10);
}

void DailyQuestContext::onClosed() {
    Qel::conn().dailyQuestJackpotService().off(ServiceEvent::DAILY_QUEST_JACKPOT, this,
                                               &DailyQuestContext::service_onJackpots);
    _meter.end();
    _ticket.end();
    for (int row = 1; row <= 3; ++row) showStars(row, 0);
}

// --- jackpots

void DailyQuestContext::showJackpots(const Jackpots& values) {
    _jackpots = values;
    // Only the text is rounded down; _jackpots keeps the fractions, from which the next climb goes
    // on.
    for (size_t i = 0; i < values.size(); ++i)
        DisplayObjectUtil::setText(root(), fmt::format("jackpotText{}", i + 1),
                                   NumberUtil::toCurrency(std::floor(values[i])));
}

void DailyQuestContext::raiseJackpots(const Jackpots& targets, double seconds) {
    static constexpr Jackpots STEP = {11, 111, 333};
    // Ends an earlier climb or ticking, so that two of them do not write the counters at once. The
    // new one starts from the values now shown.
    _meter.end();
    auto goOn = [this] {
        // Once the targets are reached, the counters tick on until _meter ends, 20 times a second:
        // the first gains 11 each time, or 220 a second.
        _meter.every(0.05, [this] {
            Jackpots next = _jackpots;
            for (size_t i = 0; i < next.size(); ++i) next[i] += STEP[i];
            showJackpots(next);
        });
    };
    auto move = [this, from = _jackpots, targets](double part) {
        Jackpots now{};
        for (size_t i = 0; i < now.size(); ++i) now[i] = std::lerp(from[i], targets[i], part);
        showJackpots(now);
    };
    _meter.tween(0, 1, move, {.seconds = seconds, .onComplete = goOn});
}

void DailyQuestContext::service_onJackpots(ServiceEvent& event) {
    // One answer is enough for an opening; onClosed removes the listener as well, in case no
    // answer has come.
    event.current()->off(event.type(), this, &DailyQuestContext::service_onJackpots);
    const Value risen = event.data()["dailyQuestJackpot"];
    if (!risen.isList()) return;
    Jackpots targets = _base;
    // The answer holds the rise above the base: a base of 1000 and a rise of 500 make a target of
    // 1500.
    for (size_t i = 0; i < targets.size(); ++i) targets[i] += risen[i].number();
    raiseJackpots(targets, 30);
}

// --- missions

void DailyQuestContext::showMissions() {
    int row = 0;
    for (const auto& mission : Qel::userData().sortedDailyQuest()) showRow(++row, *mission);
    showTime();
}

void DailyQuestContext::showRow(int row, const DailyQuest& mission) {
    DisplayObjectUtil::setHtmlText(root(), fmt::format("aimText{}", row), mission.aimHtmlString());
    showStars(row, mission.level());
}

void DailyQuestContext::showStars(int row, int count) {
    auto* stars = root() ? root()->child<Sprite>(fmt::format("star{}", row)) : nullptr;
    // A count of 2 plays the clips at 0 and 1 and stops the rest; a count of 0 stops them all.
    for (size_t i = 0; stars && i < stars->childCount(); ++i) {
        if (auto* star = dynamic_cast<Clip*>(stars->child(i))) setPlaying(*star, int(i) < count);
    }
}

void DailyQuestContext::showTime() {
    DisplayObjectUtil::setText(root(), "timeText",
                               NumberUtil::secondsToHoursTime(Qel::userData().dailyQuestTime()));
}

// --- the ticket

void DailyQuestContext::showTicket() {
    // This runs again after a ticket is finished, so the old listener has to go first.
    _ticket.end();
    UserData& player = Qel::userData();
    const bool hasTicket = player.hasJackpotTicket();
    if (auto* button = root() ? root()->child<Clip>("collectButton") : nullptr) {
        setPlaying(*button, hasTicket);
        if (hasTicket)
            _ticket.on(*button, SceneEvent::TOUCH, [this](Event& event) {
                if (static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::ended) openTicket();
            });
    }
    // a player with a ticket sees the mission that has brought it
    if (hasTicket) {
        const int id = player.jackpotTicket()[player.firstJackpotTicketId()][2].integer();
        if (!Qel::hasDataRow("daily_quest", std::to_string(id))) return;
        // A mission made only for display: its progress is set to its aim, so that the row shows
        // it as fulfilled.
        auto mission = make<DailyQuest>(Qel::services(), id);
        mission->progress = mission->aimValue();
        showRow(1, *mission);
    } else if (const auto missions = player.sortedDailyQuest(); !missions.empty()) {
        showRow(1, *missions.front());
    }
}

void DailyQuestContext::openTicket() {
    if (MenuScreens::areRefused()) return;
    // A further tap can't open a second ticket meanwhile; showTicket puts the listener back on
    // completion if a ticket is left.
    _ticket.end();
    auto ticket = make<JackpotLotteryTicket>();
    ticket->setArgs(Qel::userData().firstJackpotTicketId());
    ticket->setOnComplete([self = WeakRef<DailyQuestContext>(this)] {
        if (self && self->isOpened()) self->showTicket();
    });
    Qel::popupManager().push(ticket);
}

}
