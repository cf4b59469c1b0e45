#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"
#include "views/scene/popups/TicketCards.h"

namespace dunmire {

/// The ticket for all missions of the day. Its argument is the ticket's key. The server draws the prize while
/// the cards turn, and pays it at once.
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
    void redeem();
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
    double _prize = NAN; ///< NAN until the server has answered
    int _slidesLeft = 0;
    bool _isDrawing = false; ///< the server has not answered yet
    bool _paid = false;
    Scope _meter;
};

}
