#pragma once
#include <functional>

namespace dunmire {

/// Something that can play itself: does the player's next action and reports when that is done.
class ITest {
public:
    virtual void test(std::function<void()> onComplete = {}) = 0;

protected:
    ~ITest() = default;
};

}
