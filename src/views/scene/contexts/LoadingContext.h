#pragma once
#include "orvo/scene/ILoadingContext.h"
#include "orvo/scene/contexts/Context.h"

#include <string>

namespace dunmire {

class TextField;

/// The screen between the lobby and the machines, while their bundles load: a picture of the destination, hints
/// that change, and the progress. One object serves all of these moves.
class LoadingContext : public Context, public ILoadingContext {
public:
    LoadingContext();

    /// Sets a picture by its address; may be called before the screen is built.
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
    int _hint = 0; ///< number of the present hint, from 1; goes on from there when the screen opens again
    int _logoStep = 0;
    double _progress = 0;
    Scope::Id _hintTimer = 0, _logoTimer = 0;
};

}
