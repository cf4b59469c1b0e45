#pragma once
#include <functional>

namespace dunmire {

/// A screen or step that can play itself: test() does the player's next action and calls back when it is done.
class ITest {
public:
    virtual void test(std::function<void()> onComplete = {}) = 0;

protected:
    ~ITest() = default;
};

}
