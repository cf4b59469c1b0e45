/*
 * Keeps a hidden frame and a hidden mask square for each of the 15 cells, and shows those of the
 * winning ones. The frames are children of the layer, either from its layout or drawn by
 * createFrames(); the masks live in a separate sprite that this class must dispose of itself.
 * Showing a frame sets _dirty, without which hiding does nothing.
 */
#include "views/scene/contexts/casino/slots/games/IconFramesContext.h"
#include "views/scene/contexts/ISlotGame.h"

#include "Qel.h"
#include "base/Loose.h"
#include "datas/BingoData.h"
#include "scene/Filter.h"
#include "scene/RenderTexture.h"
#include "scene/Shapes.h"
#include "views/scene/contexts/casino/slots/games/SlotLayout.h"

namespace dunmire {

namespace {

constexpr int PICTURED_FRAMES = 20, RIM = 4;

// A free function, because the constructor needs the row for its base class before any member
// exists.
std::string layoutRow(int lines, ISlotGame* slotContext) {
    if (slotContext) lines = slotContext->maxLines();
    return lines == PICTURED_FRAMES ? "frames_20" : "frames_default";
}

/// Where the cells of the window lie in the layer.
struct Cells {
    int size, gapX, gapY;
    // A gap precedes each cell, the first too: with size 100 and gap 10, column 2 starts at 10 +
    // 110 * 2 = 230.
    Point at(int row, int column) const {
        return {float(gapX + (size + gapX) * column), float(gapY + (size + gapY) * row)};
    }
};

Cells cells() {
    Value data = Qel::getDataRow(slotTable("line_data"), "line_data");
    // A spacing of 0 for one direction means that the common spacing applies, not that the cells
    // touch.
    int gap = toInt32(data["spacing"]), x = toInt32(data["spacingX"]), y = toInt32(data["spacingY"]);
    return {toInt32(data["symbol_size"]), x ? x : gap, y ? y : gap};
}

/// Shows or hides the "frame" or "mask" with this number, which counts from 1.
void show(Sprite* from, const char* kind, int number, bool visible) {
    if (DisplayObject* found = from ? from->child(kind + std::to_string(number)) : nullptr)
        found->setVisible(visible);
}

}

IconFramesContext::IconFramesContext(int lines, ISlotGame* slotContext)
    : Context(slotTable(layoutRow(lines, slotContext)), layoutRow(lines, slotContext)),
      _max_lines(slotContext ? slotContext->maxLines() : lines), _isInRoom(slotContext) {}

void IconFramesContext::onCreated() {
    if (!root()) return;
    if (_isInRoom) root()->setPosition(0, 0);
    // Drawing the frames disposes of everything in the layer, so it is skipped where the layout
    // brings its own.
    if (_max_lines != PICTURED_FRAMES) setFrameColor(toUint32(Qel::getDataRow("ui_slot", "frames_color")));
    createMaskContainer();
}

void IconFramesContext::onOpened() {
    Value glow = Qel::getDataRow("ui_slot", "lines_glowColor");
    if (root() && !glow.isNone()) root()->setFilter(make<GlowFilter>(toUint32(glow), 2.f));
}

void IconFramesContext::close(const Value& args) {
    if (root()) root()->setFilter({});
    Context::close(args);
    // The masks lie outside the layer, so closing it does not hide them; they would still be cut
    // out of the paylines at the next opening.
    hideAllFrame();
}

void IconFramesContext::dispose(const Value& args) {
    Context::dispose(args);
    if (auto texture = std::exchange(_framesTexture, {})) texture->dispose();
    if (auto mask = std::exchange(_maskContainer, {})) mask->dispose();
}

// --- showing

void IconFramesContext::showFrame(int cell) {
    show(root(), "frame", cell + 1, true);
    _dirty = true;
}

void IconFramesContext::hideFrame(int number) {
    // Saves looking up children by name when nothing is shown. The flag covers the masks too,
    // since a mask is shown only together with its frame.
    if (!_dirty) return;
    show(root(), "frame", number, false);
    show(frameMask(), "mask", number, false);
}

void IconFramesContext::showAllFrame() {
    for (int cell = 0; cell < CELLS; ++cell) showFrame(cell);
}

void IconFramesContext::hideAllFrame() {
    for (int number = 1; number <= CELLS; ++number) hideFrame(number);
    // Reset only after the loop, because hideFrame() returns early once the flag is false.
    _dirty = false;
}

void IconFramesContext::showFrameByBingoData(const BingoData& bingo) {
    for (int cell : bingo.winLine) {
        showFrame(cell);
        show(frameMask(), "mask", cell + 1, true);
    }
}

void IconFramesContext::showBingoFrame(const BingoData& bingo) {
    hideAllFrame();
    showFrameByBingoData(bingo);
}

// --- drawing

void IconFramesContext::setFrameColor(Color color) {
    _frameColor = color;
    if (!root()) return;
    // The old images go before the texture that they share.
    root()->disposeAll();
    if (auto texture = std::exchange(_framesTexture, {})) texture->dispose();
    createFrames();
}

void IconFramesContext::createFrames() {
    const Cells grid = cells();
    // A square with a smaller one erased from its middle leaves a rim of 4 on every side: for size
    // 100, a hole of 96 at (4, 4) in a square of 104.
    const float outside = float(grid.size + RIM), inside = float(grid.size - RIM);
    auto ring = make<Sprite>();
    ring->add<Quad>(outside, outside, _frameColor);
    auto& hole = ring->add<Quad>(inside, inside);
    hole.setPosition(RIM, RIM);
    hole.setBlendMode(BlendMode::erase);
    auto texture = make<RenderTexture>(outside, outside);
    texture->keep(ring);
    _framesTexture = texture;

    for (int cell = 0; cell < CELLS; ++cell) {
        auto& frame = root()->add<Image>(_framesTexture);
        frame.setName("frame" + std::to_string(cell + 1));
        // Cells run row by row: cell 7 is row 1, column 2, and its frame is "frame8".
        frame.setPosition(grid.at(cell / COLUMNS, cell % COLUMNS));
        frame.setVisible(false);
    }
}

void IconFramesContext::createMaskContainer() {
    const Cells grid = cells();
    // paylines from a layout have another origin than drawn ones
    const Point origin = _max_lines == PICTURED_FRAMES ? Point{3, 50} : Point{};
    if (_maskContainer) _maskContainer->dispose();
    _maskContainer = make<Sprite>();
    for (int cell = 0; cell < CELLS; ++cell) {
        // As large as a frame including its rim, so that a payline is cut off at the frame's outer
        // edge.
        auto& square = _maskContainer->add<Quad>(float(grid.size + RIM), float(grid.size + RIM));
        const Point at = grid.at(cell / COLUMNS, cell % COLUMNS);
        square.setName("mask" + std::to_string(cell + 1));
        square.setPosition(at.x + origin.x, at.y + origin.y);
        square.setVisible(false);
    }
}

}
