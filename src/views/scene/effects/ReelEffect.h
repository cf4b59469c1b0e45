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
/// the place of each winning symbol. Every win has been seen once when it calls back; it goes on until stop().
///
/// Members of the family add to playEffect(), which begins a play, and to complete(), which ends its first
/// round.
class ReelEffect : public IEffect {
public:
    /// What a machine's paytable says of a symbol; any other value hides the symbol and shows nothing for it.
    enum SymbolEffect {
        DEFAULT_EFFECT = 0, ///< its clip rests
        ONLY_FRAME = 1,     ///< the same
        FRAME_AND_ROTATION = 2,
        LINE_AND_PLAY_CLIP = 7, ///< its clip plays, without a frame; the win is shown as long as that takes
        ONLY_PLAY_CLIP = 8,     ///< the same; for the symbol that has won: without any frame and line
        FRAME_AND_PLAY_CLIP = 9
    };

    /// Without a machine it is the one on the screen, and the effect's events go over the bus.
    explicit ReelEffect(SlotSetting& setting, ISlotGame* slotGame = nullptr);
    ~ReelEffect() override;

    void initialize(Ref<SpinResult> result, int type, std::function<void()> onComplete) override;
    void play() override;
    void stop() override;
    void dispose() override;
    bool isPlaying() const override { return _isPlay; }
    /// All wins at once, a single time.
    void showAllFrameAndSymbol();
    double reelPlayTime() const { return _reelPlayTime; } ///< of the last win that was shown, in seconds

protected:
    virtual void playEffect() { playReels(); }
    virtual void complete();
    virtual void showAllFrameAndSymbol_onComplete() { complete(); }
    void playReels();
    /// Wins that were shown in this play; with the last one it completes.
    size_t step() const { return _step; }
    void setStep(size_t step);
    size_t completeStep() const { return _complete_step; }

    LinesContext* lineContext() const;
    IconFramesContext* frameContext() const;
    Sprite* root() const; ///< where clips are shown: the layer of the frames
    std::string music() const; ///< the machine's, at the moment
    void hideFramesAndLines();
    /// Shows a popup that goes with the end of this play at the latest, also when it still waits for its turn.
    /// Calls back when it has gone before that, for whatever reason.
    void push(Ref<PopUpCommand> popup, std::function<void()> onGone = {});
    void ending() override { dispose(); }

    Ref<SlotSetting> _slotSetting;
    ISlotGame* _slotGame;
    Ref<SpinResult> _result;
    SpinResult::Wins _bingos; ///< those to be shown
    bool _isComplete = false; ///< the end was reported
    Scope _showing;           ///< until stop()
    Scope _ending;            ///< what ends a play also when it was stopped; until the next one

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
    unsigned _plays = 0; ///< raised by every start and stop, by which a script sees that its time is over
    bool _isPlay = false, _firstOpen = true;
    double _reelPlayTime = 2;
    std::map<int, Ref<Sprite>> _containers; ///< what is shown in the place of a cell's symbol
    std::map<std::string, std::vector<Ref<DisplayObject>>> _clips; ///< not in use, by name
};

}
