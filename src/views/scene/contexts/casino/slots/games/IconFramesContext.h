#pragma once
#include "orvo/scene/contexts/Context.h"
#include "scene/Sprite.h"

namespace dunmire {

class BingoData;
class ISlotGame;
class Texture;

/// The frames around winning cells, over the reels, and a mask of the same cells, with which the paylines are
/// cut away where a symbol has won.
///
/// A 20-line machine has its frames in its layout, all others get square ones in their colour. Frames and masks
/// are named from 1, row by row.
class IconFramesContext : public Context {
public:
    static constexpr int ROWS = 3, COLUMNS = 5, CELLS = ROWS * COLUMNS;

    /// With a machine of a room, its lines count, and it places the layer itself.
    explicit IconFramesContext(int lines, ISlotGame* slotContext = nullptr);

    Color frameColor() const { return _frameColor; }
    /// Draws the frames anew, hidden; those of a layout are replaced.
    void setFrameColor(Color color);

    void showFrame(int cell);   ///< from 0, without its mask
    void hideFrame(int number); ///< from 1, and its mask
    void showAllFrame();
    void hideAllFrame();
    /// Adds the cells of a win, with their masks, to what is shown.
    void showFrameByBingoData(const BingoData& bingo);
    void showBingoFrame(const BingoData& bingo); ///< and nothing else

    /// White squares over the cells of the win; never on the screen itself.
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
    bool _dirty = false; ///< something was shown since all were hidden
};

}
