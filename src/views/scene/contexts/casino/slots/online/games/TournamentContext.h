#pragma once
#include "views/scene/contexts/casino/slots/games/TournamentPanel.h"

namespace dunmire {

class DisplayObject;

/// The tournament beside the reels of a single machine: a panel at the left edge. Each touch changes its state,
/// from hidden to a digest, to all details, and back.
class TournamentContext : public TournamentPanel {
public:
    static constexpr int RANK_COUNT = 5, TYPE_HIDE = 1, TYPE_DIGEST = 2, TYPE_DETAIL = 3;
    TournamentContext();

    int state() const { return _state; }
    void onCreated() override;
    void onOpened() override;
    void close(const Value& args = {}) override;

protected:
    void refresh() override;
    void showPrize() override;
    void countDown() override;
    void poll() override;
    void onStanding() override;
    void onResult() override;

private:
    void stayAtTheEdge();
    void moveTo(int state);
    void appear();
    void unfold();
    void fold();
    void hide();
    void showInfo(const char* row);
    void showPlace(size_t place);
    void showTime();
    void tick();

    /// Parts that move to a new x, and what is called when they have arrived.
    struct Slide {
        std::vector<std::pair<DisplayObject*, float>> parts;
        std::function<void()> onArrived;
    };
    void slide(Slide slide);
    void arrive();

    DisplayObject& part(std::string_view name) const;

    Sprite* _base = nullptr; ///< the part that slides; null if the layout has no panel
    Ref<DisplayObject> _info;
    float _fold = 0; ///< the difference of the two backgrounds' widths, negative
    int _state = TYPE_HIDE, _direction = 1;
    bool _isFirstOpening = true;
    std::optional<Slide> _slide;
};

}
