#pragma once
#include "base/Scope.h"
#include "datas/SlotSetting.h"
#include "scene/Sprite.h"
#include "views/scene/effects/IEffect.h"

#include <map>

namespace dunmire {

class IconFramesContext;
class ISlotGame;
class LinesContext;
class PopUpCommand;

/// Shows the wins of a spin on the reels, one after the other, again and again: frames, payline, and a clip in
/// the place of each winning symbol. It calls back when every win was shown once, and goes on until stop().
///
/// Derived effects extend playEffect(), which begins a play, and complete(), which is called when every win was
/// shown once.
class ReelEffect : public IEffect {
public:
    /// How a machine's pay table lets a winning symbol be shown; any other value hides the symbol and shows
    /// nothing for it.
    enum SymbolEffect {
        DEFAULT_EFFECT = 0, ///< the symbol's clip is shown at rest
        ONLY_FRAME = 1,     ///< like DEFAULT_EFFECT
        FRAME_AND_ROTATION = 2,
        /// The clip plays, without a frame; the win is visible as long as the clip takes.
        LINE_AND_PLAY_CLIP = 7,
        /// Like LINE_AND_PLAY_CLIP; if the win's own symbol has it, there is no frame and no line.
        ONLY_PLAY_CLIP = 8,
        FRAME_AND_PLAY_CLIP = 9
    };

    /// If `slotGame` is null, the machine on the screen is used, and events are dispatched on the bus.
    explicit ReelEffect(SlotSetting& setting, ISlotGame* slotGame = nullptr);
    ~ReelEffect() override;

    void initialize(Ref<SpinResult> result, int type, std::function<void()> onComplete) override;
    void play() override;
    void stop() override;
    void dispose() override;
    bool isPlaying() const override { return _isPlay; }
    /// Shows all wins at once, a single time.
    void showAllFrameAndSymbol();
    double reelPlayTime() const { return _reelPlayTime; } ///< seconds that the last win was visible

protected:
    virtual void playEffect() { playReels(); }
    virtual void complete();
    virtual void showAllFrameAndSymbol_onComplete() { complete(); }
    void playReels();
    /// Number of wins that were shown in this play; the last one calls complete().
    size_t step() const { return _step; }
    void setStep(size_t step);
    size_t completeStep() const { return _complete_step; }

    LinesContext* lineContext() const;
    IconFramesContext* frameContext() const;
    Sprite* root() const;      ///< where clips are shown: the layer of the frames
    std::string music() const; ///< the machine's present music
    void hideFramesAndLines();
    /// Shows a popup, which is removed when this play ends, even if it still waits in the queue. Calls onGone
    /// if the popup is disposed earlier, for whatever reason.
    void push(Ref<PopUpCommand> popup, std::function<void()> onGone = {});
    void ending() override { dispose(); }

    Ref<SlotSetting> _slotSetting;
    ISlotGame* _slotGame;
    Ref<SpinResult> _result;
    SpinResult::Wins _bingos; ///< wins that are to be shown
    bool _isComplete = false; ///< the end was reported
    Scope _showing;           ///< ends at stop()
    Scope _ending;            ///< popups and timers that outlast stop(); ends when the next play begins

private:
    struct Cell {
        int symbol, index;
    };
    Script cycle();
    Script showAll();
    double show(Ref<BingoData> win);
    double placeClips(const BingoData& win);
    Cell rootOf(int cell) const;
    void playSymbolSound(const BingoData& win, bool hasWild) const;
    Ref<DisplayObject> createReelClip(int symbol, bool play);
    Ref<DisplayObject> buildClip(const std::string& key) const;
    void takeBack(Ref<DisplayObject> clip);
    void clear();
    void dispatch(const char* event, const Value& data = {});

    const bool _isDispatchFromSlot;
    std::function<void()> _onComplete;
    size_t _step = 0, _complete_step = 0;
    unsigned _plays = 0; ///< number of starts and stops, by which a script sees that it must end
    bool _isPlay = false, _firstOpen = true;
    double _reelPlayTime = 2;
    std::map<int, Ref<Sprite>> _containers; ///< clips in the place of a cell's symbol, by cell
    std::map<std::string, std::vector<Ref<DisplayObject>>> _clips; ///< clips that are not in use, by name
};

}
