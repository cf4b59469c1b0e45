#pragma once
#include "orvo/scene/ui/PopUpCommand.h"

#include <string>

namespace dunmire {

class TextField;

/// Announces free spins or the stages of a bonus game, and waits until the player starts them.
class FeatureGameStartingPopUp : public PopUpCommand {
public:
    FeatureGameStartingPopUp(const std::string& uiName, int count, int snsId);
    int count() const { return _count; }
    TextField* countText() const;

protected:
    void onOpen() override;

private:
    int _count;
    [[maybe_unused]] int _snsId;
};

/// What a feature has won in all.
class FeatureGameClearingPopUp : public PopUpCommand {
public:
    FeatureGameClearingPopUp(const std::string& uiName, int snsId);
    void addWinCoin(double value) { _totalWin += value; }
    void setCount(int value) { _count = value; }
    double totalWin() const { return _totalWin; }

protected:
    void onOpen() override;

private:
    [[maybe_unused]] int _snsId;
    int _count = 0;
    double _totalWin = 0;
};

/// The result of a bonus game whose machine has no window of its own for it.
class BonusPopUp : public PopUpCommand {
public:
    using PopUpCommand::PopUpCommand;
    struct Data {
        int score = 0;
        double bet = 0, win = 0;
        int index = 0, slotId = 0;
    };
    BonusPopUp& setData(const Data& data);

protected:
    void onOpen() override;

private:
    Data _data;
};

}
