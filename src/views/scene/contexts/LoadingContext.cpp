/*
 * Runs the screen shown during loading: a picture set by its address, hints and logo pictures that
 * change on timers, and the progress text and bar. A picture may be set before the layout exists,
 * so its path is kept and onCreated asks for it again. Opening starts two chains of timers in
 * which each step orders the next; closeLoadingContext stops the logo's chain and fades out logo
 * and hint.
 */
#include "views/scene/contexts/LoadingContext.h"

#include "Qel.h"
#include "kit/controls/ImageLoader.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/loading/ProgressBar.h"
#include "scene/Stage.h"
#include "scene/Text.h"

namespace dunmire {

namespace {
constexpr int HINTS = 1000, HINT_COUNT = 10; ///< HINTS is the text before every hint, HINTS + 1 the first hint
constexpr double HINT_SECONDS = 5, LOGO_SECONDS = 0.5, FADE_SECONDS = 0.3;
}

LoadingContext::LoadingContext() : Context("ui_load", "loading_ui") {}

Sprite& LoadingContext::logo() const { return *root()->child<Sprite>("logo"); }
TextField& LoadingContext::hintText() const { return *root()->child<TextField>("hintText"); }

// --- the picture

void LoadingContext::setBackground(const std::string& path) {
    releaseBackground();
    _background = path;
    showBackground();
}

void LoadingContext::showBackground() {
    if (!root() || isDisposed() || _background.empty()) return;
    // The load may end after this object is gone or has moved on, so the callback holds a weak
    // reference and its own copy of the path to compare with the present one.
    Qel::pureloadImage(_background, [weak = WeakRef(this), path = _background] {
        // another picture may have been asked for since
        if (!weak || !weak->root() || weak->_background != path) return;
        auto* view =
            dynamic_cast<kit::ImageLoader*>(weak->root()->child<Sprite>("background")->child(size_t(0)));
        view->setSource(Assets::findTexture(path));
    });
}

/// Releases the picture at once, not in the resource manager's own time, because the same picture may be asked
/// for again right away.
void LoadingContext::releaseBackground() {
    if (_background.empty() || !ORVO::resourceManager().hasData(_background)) return;
    Assets::dispose(_background);
    ORVO::resourceManager().setData(_background, {});
}

void LoadingContext::onCreated() { showBackground(); }

void LoadingContext::dispose(const Value& args) {
    releaseBackground();
    Context::dispose(args);
}

// --- hints and logo

void LoadingContext::onOpened() {
    // closeLoadingContext leaves the logo and the hint at alpha 0, perhaps with a fade still
    // running, and the same object opens again later.
    for (DisplayObject* part : std::initializer_list<DisplayObject*>{root(), &logo(), &hintText()}) {
        Qel::scheduler().removeTweens(part);
        part->setAlpha(1);
    }
    nextHint();
    shown.on(*root()->stage(), SceneEvent::TOUCH, [this](Event& event) {
        if (static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::began) nextHint();
    });
    _logoStep = 0;
    for (int frame = 0; DisplayObject* bug = logo().child(fmt::format("bug_{}", frame)); ++frame)
        bug->setVisible(false);
    _logoTimer = shown.after(LOGO_SECONDS, [this] { stepLogo(); });
}

void LoadingContext::nextHint() {
    // A touch also calls this, so the pending timer must go first; otherwise each touch would add
    // another chain of hints.
    shown.cancel(_hintTimer);
    // Runs from 1 to 10 and round again: 0 gives 1, 9 gives 10, 10 gives 1. The texts are thus
    // 1001 to 1010.
    _hint = _hint % HINT_COUNT + 1;
    hintText().setText(Qel::getString(HINTS) + Qel::getString(HINTS + _hint));
    Qel::setTextFieldHtmlString(hintText());
    _hintTimer = shown.after(HINT_SECONDS, [this] { nextHint(); });
}

/// Shows the logo's pictures one after the other, then a step without any.
void LoadingContext::stepLogo() {
    auto bug = [this](int frame) { return logo().child(fmt::format("bug_{}", frame)); };
    // Step 0 has no picture before it to hide. With three pictures, steps 0 to 2 show one each,
    // and step 3 hides the last and returns to 0.
    if (DisplayObject* last = bug(_logoStep - 1)) last->setVisible(false);
    if (DisplayObject* next = bug(_logoStep)) {
        next->setVisible(true);
        ++_logoStep;
    } else {
        _logoStep = 0;
    }
    _logoTimer = shown.after(LOGO_SECONDS, [this] { stepLogo(); });
}

void LoadingContext::setProgressValue(double value) {
    _progress = value;
    if (!root()) return;
    // The cast cuts off the fraction: 0.567 is shown as 56%.
    logo().child<TextField>("textField")->setText(fmt::format("{}%", int(value * 100)));
    if (auto* bar = logo().child<ProgressBar>("bar")) bar->setValue(value);
}

void LoadingContext::closeLoadingContext() {
    if (!root()) return;
    shown.cancel(_logoTimer);
    for (DisplayObject* part : std::initializer_list<DisplayObject*>{&logo(), &hintText()})
        shown.tween(part, {{"alpha", 0}}, {.seconds = FADE_SECONDS});
}

}
