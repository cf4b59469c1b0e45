#pragma once

namespace dunmire {

/// A loading screen, as seen by the code that loads behind it.
class ILoadingContext {
public:
    virtual double progressValue() const = 0; ///< the displayed progress, 0 to 1
    virtual void setProgressValue(double value) = 0;
    /// Fades the decorations out before the screen is closed.
    virtual void closeLoadingContext() = 0;

protected:
    ~ILoadingContext() = default;
};

}
