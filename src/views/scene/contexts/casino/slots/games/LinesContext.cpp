/*
 * Shows and hides the paylines as children of the layout's root. onCreated() fills _lines once,
 * with pictures from the layout or with lines drawn from a shared texture of segments. Showing a
 * line inserts it into the root, and hiding it only takes it out again, so the objects live until
 * they are redrawn or disposed of. showLine() sets _isDirty and hideAllLine() clears it. A change
 * of the line count shows one line for a short time, and _lineRemoveCall holds the call that hides
 * it. Without lines, _lines stays empty and the public functions have no effect.
 */
#include "views/scene/contexts/casino/slots/games/LinesContext.h"

#include "Qel.h"
#include "base/Loose.h"
#include "events/SlotEvent.h"
#include "kit/core/Control.h"
#include "scene/Filter.h"
#include "scene/RenderTexture.h"
#include "scene/Shapes.h"
#include "views/scene/contexts/casino/slots/games/SlotLayout.h"

namespace dunmire {

namespace {

constexpr int PICTURED_LINES = 20;

std::string layoutRow(int lines) { return lines == PICTURED_LINES ? "lines_20" : "lines_default"; }

Payline::Grid commonGrid() {
    Value data = Qel::getDataRow("ui_slot_common", "line_data");
    return {toInt32(data["symbol_size"]), toInt32(data["spacing"])};
}

}

// The base class gets its layout in any case; only the lines depend on the window. For example, 3
// rows, 5 columns and 243 lines give a context without lines.
LinesContext::LinesContext(int rows, int cols, int lines)
    : Context(slotTable(layoutRow(lines)), layoutRow(lines)), _max_lines(lines),
      _hasLines(rows == 3 && cols == 5 && lines != Payline::WAYS) {
    if (!_hasLines) return;
    Value colors = Qel::getDataRow("ui_slot", "lines_color");
    // One colour for each corner of a segment. If the data has fewer than four, the other corners
    // keep the white of Payline::Segment.
    for (size_t i = 0; i < std::min<size_t>(colors.size(), 4); ++i)
        _lineVertexColor.push_back(toUint32(colors[i]));
}

void LinesContext::onCreated() {
    if (!_hasLines || !root()) return;
    if (_max_lines == PICTURED_LINES) {
        // The pictures' names count from 1, the indices from 0: "line1" becomes _lines[0]. A
        // missing picture leaves a null entry, so that the later lines keep their indices;
        // showLine(), hideLine() and disposeLines() skip it.
        for (int i = 1; i <= PICTURED_LINES; ++i)
            _lines.emplace_back(root()->child("line" + std::to_string(i)));
    } else {
        drawLines();
    }
}

void LinesContext::onOpened() {
    if (!_hasLines || !root()) return;
    shown.on(Qel::eventBus(), SlotEvent::LINE_CHANGE,
             [this](Event& event) { bus_onLineChange(event.data().integer()); });
    // A spin hides the lines only while a hiding is pending, that is, after a change of the line
    // count. Lines shown in other ways stay.
    shown.on(Qel::eventBus(), SlotEvent::SPIN, [this](Event&) {
        if (_lineRemoveCall) hideAllLine();
    });
    Value glow = Qel::getDataRow("ui_slot", "lines_glowColor");
    // Without a row in the data the glow is white. A colour of 0 turns it off.
    if (Color color = glow.isNone() ? 0xFFFFFF : toUint32(glow))
        root()->setFilter(make<GlowFilter>(color, 2.f));
}

void LinesContext::close(const Value& args) {
    if (_hasLines) {
        if (root()) root()->setFilter({});
        hideAllLine();
    }
    Context::close(args);
}

void LinesContext::dispose(const Value& args) {
    // A hidden line has no parent, so disposing of the layout does not reach it. disposeLines()
    // frees it through _lines.
    Context::dispose(args);
    disposeLines();
}

// --- showing

void LinesContext::showLine(int index) {
    if (!root() || index < 0 || size_t(index) >= _lines.size() || !_lines[size_t(index)]) return;
    // the line goes below the layout's buttons and below the lines that are shown already
    root()->insert(0, _lines[size_t(index)]);
    _isDirty = true;
}

void LinesContext::hideLine(int index) {
    if (index < 0 || size_t(index) >= _lines.size() || !_lines[size_t(index)]) return;
    // _lines still holds the line, so it can be shown again. _isDirty stays set, as other lines
    // may still be on the screen.
    _lines[size_t(index)]->removeFromParent();
}

void LinesContext::showAllLine() {
    for (int i = 0; i < int(_lines.size()); ++i) showLine(i);
}

void LinesContext::hideAllLine() {
    // Must come before the early return, so that no pending call outlives this one and hides lines
    // that are shown later.
    cancelHiding();
    if (!std::exchange(_isDirty, false)) return;
    for (int i = 0; i < int(_lines.size()); ++i) hideLine(i);
}

void LinesContext::showBingoLine(int line, Ref<DisplayObject> mask, bool maskInverted) {
    hideAllLine();
    showLine(line);
    setMask(std::move(mask), maskInverted);
}

void LinesContext::setMask(Ref<DisplayObject> mask, bool maskInverted) {
    if (!mask || !root() || !_hasLines) return;
    const Payline::Grid grid = commonGrid();
    // The lines' origin is level with the middle of the top row, so the mask moves up by half a
    // cell, and left by half a gap. A cell of 100 and a gap of 5 give (-2.5, -50).
    mask->setPosition(-float(grid.gap) / 2, -float(grid.cell) / 2);
    root()->setMask(std::move(mask));
    root()->setMaskInverted(maskInverted);
}

void LinesContext::bus_onLineChange(int count) {
    slot_onLineInit(count);
    showLine(count - 1);
    _lineRemoveCall = shown.after(2, [this] { hideAllLine(); });
}

// Sets the id back to 0, because the handler of SPIN takes any other value for a pending hiding.
void LinesContext::cancelHiding() { shown.cancel(std::exchange(_lineRemoveCall, 0)); }

// --- the buttons beside the reels

void LinesContext::slot_onLineInit(int count) {
    if (!_hasLines) return;
    hideAllLine();
    // The new count may be lower than the last one, so all buttons go off first.
    disabledAllLineSign();
    for (int i = 0; i < count; ++i) enableLineSign(i);
}

void LinesContext::disabledAllLineSign() {
    for (int i = 0; i < _max_lines; ++i) disabledLineSign(i);
}

void LinesContext::setLineSign(int index, bool enabled) {
    // Machines with more than 20 lines have their buttons left alone. The names count from 1:
    // index 0 is "lineN1".
    if (!_hasLines || _max_lines > PICTURED_LINES || !root()) return;
    if (auto* sign = root()->child<kit::Control>("lineN" + std::to_string(index + 1)))
        sign->setEnabled(enabled);
}

// --- drawing

void LinesContext::setLineVertexColor(std::vector<Color> colors) {
    _lineVertexColor = std::move(colors);
    // Pictures from the layout cannot take new colours. If nothing is drawn yet, the colours wait
    // for onCreated().
    if (_lines.empty() || _max_lines == PICTURED_LINES) return;
    // drawLines() disposes of the present lines, shown or not. The pending call and _isDirty refer
    // to them, so both are reset first.
    cancelHiding();
    _isDirty = false;
    drawLines();
}

void LinesContext::drawLines() {
    disposeLines();
    // The machine's own lines bring their own points and one colour each; _lineVertexColor has no
    // effect on them.
    if (Value own = Qel::getDataRow("ui_slot", "lines_setting"); !own.isNone()) {
        const Payline::Drawn drawn = Payline::throughPoints(own["color"], own["lines"]);
        drawSegments(drawn.segments);
        for (const auto& line : drawn.lines) _lines.push_back(assemble(line));
        return;
    }
    const Payline::Grid grid = commonGrid();
    // One set of segments serves all lines, which differ only in how they place them.
    drawSegments(Payline::bends(grid, _lineVertexColor));
    // a row's name joins the numbers of lines, columns and rows
    Value table = Qel::getDataRow("bingo_lines", std::to_string(_max_lines) + "53")["bingo_lines"];
    for (int line = 0; line < _max_lines; ++line) {
        std::vector<int> cells;
        for (const Value& cell : table[line].items()) cells.push_back(cell.integer());
        _lines.push_back(assemble(Payline::throughCells(grid, cells)));
    }
}

void LinesContext::drawSegments(const std::vector<Payline::Segment>& segments) {
    // Grows to enclose all areas. They start at (0, 0), so its right and bottom edges give the
    // texture's size.
    Rect size;
    auto sheet = make<Sprite>();
    for (const Payline::Segment& segment : segments) {
        size = size.united(segment.area);
        auto& piece = sheet->add<Sprite>();
        piece.setPosition(segment.area.x, segment.area.y);
        auto& quad = piece.add<Quad>(segment.area.width, segment.area.height);
        for (int corner = 0; corner < 4; ++corner) quad.setVertexColor(corner, segment.colors[size_t(corner)]);
        // Erases the mitre's corner from the coloured quad. A straight end has nothing to cut.
        if (auto cut = Payline::mitre(segment); !cut.empty()) {
            auto& knife = piece.add<Shape>();
            knife.polygon(std::move(cut));
            knife.setBlendMode(BlendMode::erase);
        }
    }
    // twice as fine as the layout, so that lines stay sharp on large screens
    auto texture = make<RenderTexture>(size.right(), size.bottom(), 2.f);
    texture->keep(sheet);
    _segments = make<TextureAtlas>(texture);
    for (const Payline::Segment& segment : segments) _segments->add(segment.name, {.area = segment.area});
}

Ref<DisplayObject> LinesContext::assemble(const std::vector<Payline::Piece>& pieces) const {
    auto line = make<Sprite>();
    line->setTouchable(false);
    for (const Payline::Piece& piece : pieces) {
        auto& image = line->add<Image>(_segments->get(piece.segment));
        image.setSmoothing(Smoothing::trilinear);
        // Puts the point `hold` on the middle of the line at `at`. Rotation and mirroring both
        // turn about this point, so a mirrored picture leads away from the joint on its other
        // side.
        image.setPivot(piece.hold, Payline::WIDTH / 2.f);
        image.setPosition(piece.at);
        image.setRotation(piece.rotation);
        if (piece.mirrored) image.setScaleX(-1);
    }
    return line;
}

void LinesContext::disposeLines() {
    // The lines go before the texture that their images show. Both members are emptied first, so a
    // second call finds nothing to do.
    for (const auto& line : std::exchange(_lines, {})) {
        if (line) line->dispose();
    }
    if (auto segments = std::exchange(_segments, {})) segments->dispose();
}

}
