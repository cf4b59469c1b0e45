#pragma once
#include "orvo/scene/contexts/Context.h"
#include "scene/Sprite.h"

namespace dunmire {

class BingoData;
class ISlotGame;
class Texture;

/// The frames around winning cells, over the reels, and a mask of the same cells for the paylines, which are
/// cut away where a symbol has won.
///
/// The layout of a 20-line machine contains its frames; all other machines get square frames in their colour.
/// Frames and masks are named from "frame1" and "mask1", row by row.
class IconFramesContext : public Context {
public:
    static constexpr int ROWS = 3, COLUMNS = 5, CELLS = ROWS * COLUMNS;

    /// If `slotContext`, a machine of a room, is given, its lines count instead of `lines`, and it places the
    /// layer.
    explicit IconFramesContext(int lines, ISlotGame* slotContext = nullptr);

    Color frameColor() const { return _frameColor; }
    /// Draws hidden frames in this colour, which replace the present ones.
    void setFrameColor(Color color);

    void showFrame(int cell);   ///< `cell` counts from 0; its mask stays hidden
    void hideFrame(int number); ///< `number` counts from 1; hides the frame and its mask
    void showAllFrame();
    void hideAllFrame();
    /// Shows the frames and masks of a win's cells, in addition to those that are shown already.
    void showFrameByBingoData(const BingoData& bingo);
    void showBingoFrame(const BingoData& bingo); ///< shows only the frames and masks of this win

    /// The mask for the paylines: white squares over the winning cells. It is never drawn itself.
    Sprite* frameMask() const { return _maskContainer.get(); }

    void onCreated() override;
    void onOpened() override;
    void close(const Value& args = {}) override;
    void dispose(const Value& args = {}) override;

private:
    void createFrames();
    void createMaskContainer();

    int _max_lines;
    bool _isInRoom;
    Color _frameColor = 0;
    Ref<Texture> _framesTexture;
    Ref<Sprite> _maskContainer;
    bool _dirty = false; ///< a frame was shown since hideAllFrame()
};

}
