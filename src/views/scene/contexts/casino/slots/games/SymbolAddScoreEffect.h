#pragma once
#include "base/Event.h"
#include "base/Scope.h"
#include "scene/Geometry.h"

#include <deque>
#include <functional>

namespace dunmire {

class Clip;
class Sprite;
class TextField;

/// A symbol that the beam visits, and its prize.
class SymbolPointAndScoreData : public Object {
public:
    SymbolPointAndScoreData(Point point, double score) : point(point), score(score) {}
    const Point point; ///< the symbol's middle, in the coordinates of the beam's parent
    const double score;
};

/// Adds up the prizes on the reels: a beam reaches from the total to one symbol after the other, and each adds
/// its coins. The beam's clip sets the pace.
class SymbolAddScoreEffect : public EventDispatcher {
public:
    /// Dispatched at each symbol, with its SymbolPointAndScoreData.
    static constexpr const char* PLAY_EFFECT = "playEffect";

    struct Setup {
        double initScore = 0;
        Ref<Sprite> effectObject; ///< the beam, whose first child is its clip; on the screen already
        Ref<TextField> scoreText; ///< shows the total
        Point totalPoint;         ///< where the beam begins
        std::deque<Ref<SymbolPointAndScoreData>> scoreDataList;
        std::function<void()> onComplete = {}; ///< may still read effectObject()
        std::string sound = {};                ///< played at each symbol; if empty, four sounds take turns
    };
    explicit SymbolAddScoreEffect(Setup setup);

    void play();
    bool pause() const { return _pause; }
    /// Pauses before the next symbol; meanwhile the total on the screen does not change.
    void setPause(bool value);
    Sprite* effectObject() const { return _its.effectObject.get(); }

private:
    void step();
    void visit(const SymbolPointAndScoreData& symbol);
    void finish();
    void showScore();

    Setup _its;
    double _score;
    float _width = 0; ///< the beam's width in its layout, before it is stretched
    int _sound = 0;
    bool _pause = false;
    Ref<Clip> _beam;
    Scope _playing;
};

}
