#pragma once

namespace dunmire {

/// What a loading screen offers to whoever loads behind it.
class ILoadingContext {
public:
    virtual double progressValue() const = 0; ///< what is shown, 0 to 1
    virtual void setProgressValue(double value) = 0;
    /// Lets its decorations fade before it is closed.
    virtual void closeLoadingContext() = 0;

protected:
    ~ILoadingContext() = default;
};

}
