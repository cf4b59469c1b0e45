#pragma once
#include "orvo/scene/contexts/Context.h"

#include <array>

namespace dunmire {

class DailyQuest;
class DisplayObject;
class ServiceEvent;
class TouchEvent;

/// The missions of the day with the stars that they have earned, the jackpots that grow for their tickets, and
/// a way to open a ticket.
class DailyQuestContext : public Context {
public:
    DailyQuestContext();
    DisplayObject* weeklyButton() const;
    DisplayObject* okButton() const;
    void onCreated() override;
    void onOpened() override;
    void onClosed() override;

private:
    using Jackpots = std::array<double, 3>;
    void showJackpots(const Jackpots& values);
    void raiseJackpots(const Jackpots& targets, double seconds);
    void service_onJackpots(ServiceEvent& event);

    void showMissions();
    void showRow(int row, const DailyQuest& mission);
    void showStars(int row, int count);
    void showTime();

    void showTicket();
    void openTicket();

    Jackpots _base{}, _jackpots{};
    Scope _meter, _ticket;
};

}
