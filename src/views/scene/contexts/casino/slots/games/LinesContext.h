#pragma once
#include "orvo/scene/contexts/Context.h"
#include "scene/Sprite.h"
#include "views/scene/contexts/casino/slots/games/PaylineShapes.h"

#include <vector>

namespace dunmire {

class TextureAtlas;

/// The paylines of a machine, over its reels: all for a moment when it opens, then each with its win.
///
/// The twenty lines of a 20-line machine are pictures of its layout; all others are drawn here, once. A window
/// that is not three by five has no lines, nor has a machine that pays on all ways: everything below does
/// nothing there. Lines count from 0.
class LinesContext : public Context {
public:
    LinesContext(int rows, int cols, int lines);

    void showLine(int index);
    void hideLine(int index);
    void showAllLine();
    void hideAllLine();
    /// That line alone. A mask takes it away, or inverted shows it, where the winning symbols are.
    void showBingoLine(int line, Ref<DisplayObject> mask = {}, bool maskInverted = false);
    /// Without a mask an earlier one stays.
    void setMask(Ref<DisplayObject> mask = {}, bool maskInverted = false);

    /// So many lines are played: lights their buttons.
    void slot_onLineInit(int count);
    void enableLineSign(int index) { setLineSign(index, true); }
    void disabledLineSign(int index) { setLineSign(index, false); }
    void disabledAllLineSign();

    /// The four corners of a line segment; drawn lines are made anew.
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
    bool _isDirty = false; ///< a line was shown since all were hidden
    std::vector<Ref<DisplayObject>> _lines;
    std::vector<Color> _lineVertexColor;
    Ref<TextureAtlas> _segments;
    Scope::Id _lineRemoveCall = 0;
};

}
