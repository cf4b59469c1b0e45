#pragma once
#include "base/Scope.h"
#include "base/Value.h"
#include "orvo/autoplay/TestCase.h"

namespace dunmire {

class PopUpManager;

/// Signs in, unless the game remembers somebody and does it by itself.
class TestLogin : public TestCase {
public:
    /// "login": "fb" for the social network, else a guest.
    explicit TestLogin(const Value& args);
    void test(std::function<void()> onComplete = {}) override;
    void complete() override;

protected:
    std::string profilerLabel() const override { return "autoplay::TestLogin"; }

private:
    void tryLogin();
    bool _isSocial;
    Scope _waiting;
};

/// Leaves the machine that is open.
class TestExitSlot : public TestCase {
public:
    void test(std::function<void()> onComplete = {}) override;

protected:
    std::string profilerLabel() const override { return "autoplay::TestExitSlot"; }
};

/// Works through the windows that greet a player: gifts, the daily bonus, the wheel.
class TestDailyBonus : public TestCase {
public:
    TestDailyBonus();
    void test(std::function<void()> onComplete = {}) override;
    void complete() override;

protected:
    std::string profilerLabel() const override { return "autoplay::TestDailyBonus"; }

private:
    void lobby_onCreated();
    void playPopup(PopUpManager& popups);
    Scope _waiting;
};

}
