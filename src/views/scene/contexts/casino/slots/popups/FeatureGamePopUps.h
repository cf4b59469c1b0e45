#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

#include <initializer_list>
#include <string>

namespace dunmire {

class TextField;

/// The base of popups before and after a machine's feature. Its layout is the table `uiName`, if there is one,
/// else the row `uiName` of "ui_pop_common".
class FeatureGamePopUp : public PopUpCommand {
protected:
    FeatureGamePopUp(const std::string& uiName, int snsId);

    /// Plays the first sound that exists, of the names that join the machine's name and one of these endings.
    void playSound(std::initializer_list<const char*> endings) const;
    /// The first of these children that the layout has, or null.
    template <typename T>
    T* findAny(std::initializer_list<const char*> names) const {
        for (const char* name : names) {
            if (T* found = find<T>(name)) return found;
        }
        return nullptr;
    }
    void onOpen() override;

    int _snsId; ///< id of the share: 107 free spins, 104 lucky spins, 103 bonus game
};

/// Announces free spins, lucky spins or the stages of a bonus game, and waits until the player starts them.
class FeatureGameStartingPopUp : public FeatureGamePopUp {
public:
    FeatureGameStartingPopUp(const std::string& uiName, int count, int snsId);
    int count() const { return _count; }
    TextField* countText() const; ///< null when the layout has none
    DisplayObject* getChildByName(std::string_view name) const;
    void test(std::function<void()> onComplete = {}) override;

protected:
    void onOpen() override;

private:
    int _count;
};

/// Counts up what a feature has won in all, then offers to share it.
///
/// A theme with a counting of its own overrides playEffect(), and calls win_onComplete() when it is done.
class FeatureGameClearingPopUp : public FeatureGamePopUp {
public:
    FeatureGameClearingPopUp(const std::string& uiName, int snsId);
    void addWinCoin(double value) { _totalWin += value; }
    int count() const { return _count; }
    void setCount(int value) { _count = value; }
    double totalWin() const { return _totalWin; }
    double coin() const { return _coin; } ///< the number on the screen, which counts up to totalWin()
    void setCoin(double value);
    virtual void playEffect();
    void test(std::function<void()> onComplete = {}) override;

protected:
    void onOpen() override;
    void onClose() override;
    void win_onComplete();
    TextField* coinText() const;

private:
    DisplayObject* okButton() const;
    int _count = 0;
    double _totalWin = 0, _coin = 0;
};

/// The result of a bonus game whose machine has no popup of its own for it.
class BonusPopUp : public PopUpCommand {
public:
    BonusPopUp(const std::string& tableName, const std::string& key);
    struct Data {
        int score = 0;
        double bet = 0, win = 0;
        int index = 0, slotId = 0;
    };
    BonusPopUp& setData(const Data& data);
    double coin() const { return _coin; } ///< the number on the screen, which counts up to the win
    void setCoin(double value);
    DisplayObject* collectButton() const;
    void test(std::function<void()> onComplete = {}) override;

protected:
    void onOpen() override;
    void onClose() override;

private:
    void prepareShare();
    Data _data;
    double _coin = 0;
};

/// Shows a prize for five seconds, which it counts down.
class FeatureGameAutoClosePopUp : public FeatureGamePopUp {
public:
    FeatureGameAutoClosePopUp(const std::string& uiName, int closeTime, double infoValue);
    int closeTime() const { return _closeTime; }
    void setCloseTime(int value);
    double infoValue() const { return _infoValue; }
    void setInfoValue(double value);
    TextField* closeTimeText() const;
    TextField* infoText() const;
    /// Does nothing, because the popup closes by itself.
    void test(std::function<void()> onComplete = {}) override;

protected:
    void onOpen() override;

private:
    int _closeTime;
    double _infoValue;
};

}
