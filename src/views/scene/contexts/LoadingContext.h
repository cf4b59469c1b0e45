#pragma once
#include "orvo/scene/ILoadingContext.h"
#include "orvo/scene/contexts/Context.h"

#include <string>

namespace dunmire {

class TextField;

/// The screen between the lobby and the machines, while their bundles load: a picture of where the player goes,
/// a hint that changes, and how far it is. One object serves all of these moves.
class LoadingContext : public Context, public ILoadingContext {
public:
    LoadingContext();

    /// A picture by its address; also before the screen is built.
    void setBackground(const std::string& path);
    double progressValue() const override { return _progress; }
    void setProgressValue(double value) override;
    void closeLoadingContext() override;

    void onCreated() override;
    void onOpened() override;
    void dispose(const Value& args = {}) override;

private:
    void showBackground();
    void releaseBackground();
    void nextHint();
    void stepLogo();
    Sprite& logo() const;
    TextField& hintText() const;

    std::string _background;
    int _hint = 0; ///< the one shown, from 1; it goes on where it was when the screen opens again
    int _logoStep = 0;
    double _progress = 0;
    Scope::Id _hintTimer = 0, _logoTimer = 0;
};

}
