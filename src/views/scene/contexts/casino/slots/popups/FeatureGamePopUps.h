#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

#include <initializer_list>
#include <string>

namespace dunmire {

class TextField;

/// A window that frames a feature of a machine. Its layout is the table of the name given, if there is one,
/// else that row of "ui_pop_common".
class FeatureGamePopUp : public PopUpCommand {
protected:
    FeatureGamePopUp(const std::string& uiName, int snsId);

    /// Plays the first of the machine's own sounds with one of these endings that there is.
    void playSound(std::initializer_list<const char*> endings) const;
    /// The first child of one of these names that the layout has.
    template <typename T>
    T* findAny(std::initializer_list<const char*> names) const {
        for (const char* name : names) {
            if (T* found = find<T>(name)) return found;
        }
        return nullptr;
    }
    void onOpen() override;

    int _snsId; ///< of the share that goes with it: 107 free spins, 104 lucky spins, 103 bonus game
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
    double coin() const { return _coin; } ///< as shown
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

/// The result of a bonus game whose machine has no window of its own for it.
class BonusPopUp : public PopUpCommand {
public:
    BonusPopUp(const std::string& tableName, const std::string& key);
    struct Data {
        int score = 0;
        double bet = 0, win = 0;
        int index = 0, slotId = 0;
    };
    BonusPopUp& setData(const Data& data);
    double coin() const { return _coin; } ///< as shown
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
    void test(std::function<void()> onComplete = {}) override; ///< nothing: it closes by itself

protected:
    void onOpen() override;

private:
    int _closeTime;
    double _infoValue;
};

}
