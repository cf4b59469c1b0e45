#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"
#include "views/scene/popups/TicketCards.h"

namespace dunmire {

/// The ticket that all missions of the day bring. Its argument is the ticket's key; it is opened with the
/// server, which draws the prize while the cards go round, and pays it at once.
class JackpotLotteryTicket : public PopUpCommand {
public:
    JackpotLotteryTicket();

protected:
    void onCreate() override;
    void onOpen() override;
    void onClose() override;
    void dispose() override;

private:
    Script slide();
    Script showJackpotPrize();
    void lendButton(Sprite& screen);
    void redeem(const Value& held);
    void receive(int error, const Value& entry);
    void raise(double target, double seconds);
    void setJackpot(double value);
    void collect();
    void pay();
    bool isJackpot() const { return _prize >= _base; }

    TicketCards _cards;
    std::string _key;
    int _jackpotId = 0; ///< 1 minor, 2 major, 3 grand
    double _base = 0, _jackpot = 0;
    double _prize = NAN; ///< until the server has answered
    int _slidesLeft = 0;
    bool _isDrawing = false; ///< the ticket is with the server
    bool _paid = false;
    Scope _meter;
};

}
