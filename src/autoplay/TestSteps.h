#pragma once
#include "base/Scope.h"
#include "base/Value.h"
#include "orvo/autoplay/TestCase.h"

namespace dunmire {

class PopUpManager;

/// Signs in, unless the game signs in by itself with a remembered session.
class TestLogin : public TestCase {
public:
    /// `login` is "fb" for the social network; any other value signs in a guest.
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

/// Leaves the open machine.
class TestExitSlot : public TestCase {
public:
    void test(std::function<void()> onComplete = {}) override;

protected:
    std::string profilerLabel() const override { return "autoplay::TestExitSlot"; }
};

/// Closes the windows that open after a login: gifts, the daily bonus, the wheel.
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
