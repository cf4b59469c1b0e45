#pragma once
#include "orvo/scene/contexts/Context.h"
#include "views/scene/contexts/casino/BarEnds.h"

#include <cstdint>
#include <vector>

namespace dunmire {

class SlotGame;
class SlotSetting;
class TextField;
class TouchEvent;

namespace kit {
class Button;
}

/// The bar below the reels: the bet and its steps, the lines, the buttons, and the count of free spins. It
/// decides nothing about a round: a press asks the machine to spin, or to stop when it is busy.
class SlotGameController : public Context {
public:
    explicit SlotGameController(SlotSetting& setting);

    void onCreated() override;
    void onOpened() override;
    void close(const Value& args = {}) override;

    // --- bet and lines, never above the machine's own limits
    int64_t minBet() const { return _minBet; }
    void setMinBet(int64_t value) { _minBet = value; }
    int64_t maxBet() const { return _maxBet; }
    void setMaxBet(int64_t value);       ///< makes the bet steps anew and keeps the position among them
    int64_t bet() const { return _bet; } ///< per line
    void setBet(int64_t value);
    int line() const { return _line; }
    void setLine(int value);
    int maxLines() const { return _maxLines; }
    int64_t totalBet() const { return _totalBet; } ///< what a spin costs
    void setTotalBet(int64_t value);               ///< shows it at once; a change of bet or lines counts up
    int betIndex() const { return _betIndex; }
    void setBetIndex(int value); ///< goes round at both ends
    const std::vector<int64_t>& betArray() const { return _betArray; }

    // --- how it looks
    int lucky() const { return _lucky; } ///< free spins left
    void setLucky(int value);
    bool isAutoSpin() const { return _isAutoSpin; }
    void setAutoSpin(bool value);
    void setBetEnabed(bool value);
    void startBonus();
    void endBonus();
    void startLucky();
    void luckySpin() {}
    void endLucky();
    void startFreespin();
    void freeSpin() {}
    void endFreespin();
    void hideUI();
    void showUI();

    kit::Button* button(const char* name) const;
    TextField* text(const char* name) const; ///< "lineText", "betText", "totalBetText", "freespinText"

private:
    SlotGame* machine() const;
    void refreshSpinButtons() { setAutoSpin(_isAutoSpin); }
    void show(std::initializer_list<const char*> names, bool visible);
    void showFree(const char* name, bool visible);
    void showUI(bool visible);
    void updateTotalBet();
    void playMachineSpin();

    void spinButton_onTouch(TouchEvent& touch);
    void startAutoSpin();
    void pressSpin();
    void stopButton_onTriggered();
    void maxbetButton_onTriggered();

    SlotSetting& _setting;
    /// Parts that move to the edges of a wide screen, where the right thumb finds SPIN.
    BarEnds _ends{{"paytableButton"},
                  {"spinButton", "stopButton", "luckyButton", "freespinButton", "freespinText"}};
    int64_t _minBet = 0, _maxBet = 0, _bet = 1, _totalBet = 1;
    int _maxLines, _line, _betIndex = 0, _lucky = 0;
    std::vector<int64_t> _betArray;
    bool _isAutoSpin = false;
    double _shownTotal = 0; ///< the number on the screen, which counts to _totalBet
    Scope::Id _countUp = 0, _hold = 0;
};

}
