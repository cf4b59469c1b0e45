#pragma once
#include "orvo/scene/contexts/Context.h"
#include "scene/Sprite.h"
#include "views/scene/contexts/casino/slots/games/PaylineShapes.h"

#include <vector>

namespace dunmire {

class TextureAtlas;

/// The paylines of a machine, over its reels: all when the machine opens, later each one with its win.
///
/// The lines of a 20-line machine are pictures in its layout; all other lines are drawn here, once. A machine
/// that pays on all ways, or whose window is not three by five, has no lines, and the functions below do
/// nothing. Lines count from 0.
class LinesContext : public Context {
public:
    LinesContext(int rows, int cols, int lines);

    void showLine(int index);
    void hideLine(int index);
    void showAllLine();
    void hideAllLine();
    /// Shows only this line. With a mask it is drawn only where the mask is opaque, with `maskInverted` only
    /// where the mask is not.
    void showBingoLine(int line, Ref<DisplayObject> mask = {}, bool maskInverted = false);
    /// If `mask` is null, the present mask stays.
    void setMask(Ref<DisplayObject> mask = {}, bool maskInverted = false);

    /// Lights the buttons of the first `count` lines, on which the machine is played.
    void slot_onLineInit(int count);
    void enableLineSign(int index) { setLineSign(index, true); }
    void disabledLineSign(int index) { setLineSign(index, false); }
    void disabledAllLineSign();

    /// Sets the colours of a line segment's four corners, and draws the lines anew.
    void setLineVertexColor(std::vector<Color> colors);
    const std::vector<Color>& getLineVertexColor() const { return _lineVertexColor; }

    void onCreated() override;
    void onOpened() override;
    void close(const Value& args = {}) override;
    void dispose(const Value& args = {}) override;

private:
    void setLineSign(int index, bool enabled);
    void bus_onLineChange(int count);
    void cancelHiding();
    void drawLines();
    void drawSegments(const std::vector<Payline::Segment>& segments);
    Ref<DisplayObject> assemble(const std::vector<Payline::Piece>& pieces) const;
    void disposeLines();

    int _max_lines;
    bool _hasLines;
    bool _isDirty = false; ///< a line was shown since hideAllLine()
    std::vector<Ref<DisplayObject>> _lines;
    std::vector<Color> _lineVertexColor;
    Ref<TextureAtlas> _segments;
    Scope::Id _lineRemoveCall = 0;
};

}
