#pragma once
#include "views/scene/contexts/menu/MenuScreen.h"

#include <optional>
#include <vector>

namespace dunmire {

/// Where the wheel of fortune stops, and what it pays. A wheel is a row of the table "rotary_table"; place 0
/// pays all other places.
struct WheelStop {
    struct Payment {
        int place;
        double coins;
        bool operator==(const Payment&) const = default;
    };
    int place = 0;
    std::vector<Payment> payments = {};
    /// `bonus` is the number of the prize, from 0, as the server sends it.
    static WheelStop of(const Value& wheel, int bonus);
};

/// The wheel of fortune: a free turn every day, and bought turns on a wheel of their own. The server decides
/// where the wheel stops, the player decides when.
class RotaryTableBonusContext : public WheelScreen {
public:
    explicit RotaryTableBonusContext(bool isOnline = false);
    DisplayObject* closeButton2() const override;
    bool isRunning() const override { return _isRunning; }
    void onOpened() override;
    void close(const Value& args = {}) override;

private:
    Sprite* sprite() const; ///< the layout's part with the wheel and its buttons
    DisplayObject* part(std::string_view name) const;
    void showWheel(bool isBought);
    void setTexture(const char* part, const std::string& texture);

    // each of these shows its button and waits for a press
    void offerSpin();
    void offerStop();
    void offerPurchase();
    void offerTurn(bool isBought);
    bool offerOwnTurn();
    void offer(const char* button, const char* event, std::function<void()> onPress);
    void buy();
    void showShare(bool isShown);

    void spin();
    Script turn();
    void askServer();
    void receive(const WheelStop& result);
    void stop();
    Script slowDown(double from);
    Script pay();
    void payNext();
    void reset();

    const bool _isOnline;
    bool _isRunning = false, _isBought = false;
    Value _wheel;
    WheelStop _result;
    size_t _paid = 0;              ///< number of the result's payments that are credited
    std::optional<double> _volume; ///< volume of the music before the screen opened
    Scope _button, _turning;
};

}
