#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"
#include "views/scene/popups/TicketCards.h"

namespace dunmire {

class WeeklyQuest;

/// By how many percent a prize is above what the first ticket pays for the same card.
int extraPercent(double prize, const Value& prizes, const Value& firstPrizes);

/// The ticket for a mission of the week, which is its argument. The server has drawn the prize already.
class LotteryTicket : public PopUpCommand {
public:
    LotteryTicket();

protected:
    void onCreate() override;
    void onOpen() override;
    void dispose() override;

private:
    Script slide();
    void pay();
    WeeklyQuest* mission() const;

    TicketCards _cards;
    bool _paid = false;
};

}
