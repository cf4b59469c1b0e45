/*
 * Draws the console panel: a log, an input line under it and rows of command buttons below both.
 * The log only marks itself as changed when lines arrive or it scrolls, and builds its text fields
 * later, when the engine renders. The input line edits a string with two byte positions, caret and
 * anchor, and lays itself out again after each edit. It listens on the native stage, so its
 * handlers first check whether it has the focus and is on a stage. Pressing a button passes its
 * label to onClick.
 */
#include "orvo/engine/debug/UIConsole.h"

#include "base/Utf8.h"
#include "scene/Engine.h"

namespace dunmire {

namespace {

constexpr float INPUT_HEIGHT = 20, EDGE = 1, GAP = 4, BUTTON_FONT = 28;

TextFormat textFormat(float size, Color color = 0) {
    return {.size = size, .color = color, .horizontal = Align::start, .vertical = Align::start};
}

/// The button of a command. Dispatches "triggered" when it was pressed and released.
class ConsoleButton : public Sprite {
public:
    explicit ConsoleButton(const std::string& label) {
        setName(label);
        auto text = make<TextField>(0.f, 0.f, label, TextFormat{.font = "verdana", .size = BUTTON_FONT});
        text->setWordWrap(false);
        text->setAutoSize(TextField::AutoSize::both);
        text->setTouchable(false);
        // The box takes its size from the text, so the text must have its format and auto-size
        // before this line.
        _box = &add<ConsoleBox>(text->width() + 2 * EDGE, text->height() + 2 * EDGE, UP);
        text->setPosition(EDGE, EDGE);
        add(text);
        setUseHandCursor(true);
        on(SceneEvent::TOUCH, this, &ConsoleButton::onTouch);
    }

private:
    static constexpr Color UP = 0x80FF80, OVER = 0xBFFFBF, DOWN = 0x0BFF0B;
    // The box is DOWN while pressed inside, OVER when the pointer is inside without pressing, and
    // UP otherwise. Releasing outside the button doesn't trigger it, so a press can be cancelled
    // by moving away.
    void onTouch(TouchEvent& event) {
        using Phase = TouchEvent::Phase;
        const bool inside = ownBounds().contains(event.in(*this));
        const bool down = event.phase() == Phase::began || event.phase() == Phase::moved;
        const bool left = event.phase() == Phase::left;
        _box->setColor(!inside || left ? UP : down ? DOWN : OVER);
        if (event.phase() == Phase::ended && inside) dispatch(SceneEvent::TRIGGERED);
    }
    ConsoleBox* _box;
};
}

// The inner quad starts as 1 x 1 and gets its real size from resize().
ConsoleBox::ConsoleBox(float width, float height, Color color)
    : _edge(make<Quad>(width, height, 0x000000)), _inside(make<Quad>(1.f, 1.f, color)) {
    add(_edge);
    add(_inside);
    _inside->setPosition(EDGE, EDGE);
    resize(width, height);
}

void ConsoleBox::resize(float width, float height) {
    _edge->resize(width, height);
    // Each side loses one EDGE. A box of width 1 would get -1 here, so the size stops at 0.
    _inside->resize(std::max(0.f, width - 2 * EDGE), std::max(0.f, height - 2 * EDGE));
}

// --- log

ConsoleLog::ConsoleLog(float width, float height)
    : _width(width), _height(height), _box(make<ConsoleBox>(width, height, 0x99CCCC)), _texts(make<Sprite>()),
      _window(make<Quad>(width, height)) {
    add(_box);
    add(_texts);
    _texts->setTouchable(false);
    _texts->setMask(_window);
    on(SceneEvent::WHEEL, this, &ConsoleLog::onWheel);
    on(SceneEvent::TOUCH, this, &ConsoleLog::onTouch);
    // Laying out at RENDER means that a hundred prints between two frames cost one layout, not a
    // hundred.
    Engine::current().on(SceneEvent::RENDER, this, &ConsoleLog::arrange);
}

void ConsoleLog::print(std::string text, Color color) {
    // a packet can be a megabyte long; split it, so that only the visible pieces need a layout
    constexpr size_t piece = 1000;
    // The cut is at least 997 bytes in, so each pass shortens the text and the loop ends.
    while (text.size() > piece) {
        // invalid UTF-8 may have no beginning of a character nearby, so split it at a fixed position
        const size_t end = std::max(characterBefore(text, piece), piece - 3);
        _lines.push_back({text.substr(0, end), color});
        text.erase(0, end);
    }
    _lines.push_back({std::move(text), color});
    // One long text may have added several lines, so more than one may have to go.
    while (_lines.size() > MOST_LINES) {
        _lines.pop_front();
        if (_first > 0) --_first; // keep the same lines in sight
    }
    _changed = true;
}

void ConsoleLog::setFontSize(float size) {
    _fontSize = size;
    _changed = true;
}

void ConsoleLog::resize(float width, float height) {
    _width = width;
    _height = height;
    _box->resize(width, height);
    _window->resize(width, height);
    _changed = true;
}

void ConsoleLog::scrollDown() { _atEnd = _changed = true; }

// Clearing _atEnd also stops following new lines, until scrollDown() is called or a layout reaches
// the last line.
void ConsoleLog::scrollUp() {
    _first = 0;
    _atEnd = false;
    _changed = true;
}

// Positive numbers move towards older lines. With _first at 90, scroll(3) makes it 87 and
// scroll(-3) makes it 93. Scrolling too far down needs no check here, because arrange() returns to
// the end by itself.
void ConsoleLog::scroll(int lines) {
    // While the log follows new lines, _first is only brought up to date by a layout, so a pending
    // one must run before counting from it.
    arrange();
    if (lines < 0 && _atEnd) return;
    // Calculated with signed numbers, because 2 - 5 would wrap to a huge index as size_t.
    _first = size_t(std::max<int64_t>(0, int64_t(_first) - lines));
    _atEnd = false;
    _changed = true;
}

void ConsoleLog::onWheel(Event& event) { scroll(int(event.data().number() * 3)); }

void ConsoleLog::onTouch(TouchEvent& event) {
    const float y = event.in(*this).y;
    if (event.phase() == TouchEvent::Phase::began) _drag = y;
    if (event.phase() != TouchEvent::Phase::moved) return;
    // At font size 12 a line counts as 15.6 pixels, so a drag of 40 pixels down scrolls 2 lines
    // back. Shorter moves return below without changing _drag, so that a slow drag adds up until
    // it reaches a line.
    const int lines = int((y - _drag) / (_fontSize * 1.3f));
    if (lines == 0) return;
    _drag = y;
    scroll(lines);
}

// Adds the text field of one line and returns where the next one goes. y is the top edge of the
// line, or its bottom edge if upward is set. The height is known only after the text has been
// wrapped, so lines can't be placed by their index.
float ConsoleLog::addLine(size_t line, float y, bool upward) {
    auto text =
        make<TextField>(_width - 4 * EDGE, 0.f, _lines[line].text, textFormat(_fontSize, _lines[line].color));
    text->setAutoSize(TextField::AutoSize::vertical);
    const float height = text->height();
    text->setPosition(2 * EDGE, upward ? y - height : y);
    _texts->add(text);
    return upward ? y - height : y + height;
}

void ConsoleLog::arrange() {
    // Without a stage _changed stays set, so the layout is made up for once the log is shown.
    if (!_changed || !stage()) return;
    _changed = false;
    const float bottom = _height - EDGE;
    _texts->disposeAll();
    _texts->setY(0);
    // Fills the panel from _first downwards. If the lines end before the bottom, the view is at
    // the end of the log: these fields are thrown away and the panel is filled from the bottom
    // instead, which also makes it follow new lines.
    if (!_atEnd) {
        float y = EDGE;
        for (size_t line = _first; y < bottom && line < _lines.size(); ++line) y = addLine(line, y, false);
        if (y >= bottom) return;
        _atEnd = true;
        _texts->disposeAll();
    }
    float y = bottom;
    // Afterwards _first is the topmost line, possibly cut off by the mask. If the lines are used
    // up with y at 69, the sprite moves by 1 - 69 = -68, so that the first line begins at the
    // edge.
    for (_first = _lines.size(); y > EDGE && _first > 0;) y = addLine(--_first, y, true);
    // too few lines to fill the panel: align them to the top
    if (y > EDGE) _texts->setY(EDGE - y);
}

// --- input line

ConsoleInput::ConsoleInput(float width, float height)
    : _width(width), _height(height), _box(make<ConsoleBox>(width, height, 0xEFFFB9)),
      _selection(make<Quad>(1.f, 1.f, 0x80B0FF)), _bar(make<Quad>(1.f, 1.f, 0x000000)),
      _window(make<Quad>(width, height)), _field(make<TextField>(0.f, 0.f)) {
    add(_box);
    auto& line = add<Sprite>();
    // Added in this order so that the selection lies behind the letters and the caret bar in front
    // of them.
    line.add(_selection);
    line.add(_field);
    line.add(_bar);
    line.setTouchable(false);
    line.setMask(_window);
    _field->setWordWrap(false);
    _field->setAutoSize(TextField::AutoSize::both);
    Stage& stage = Engine::current().nativeStage();
    stage.on(SceneEvent::KEY_DOWN, this, &ConsoleInput::stage_onKeyDown);
    stage.on(SceneEvent::TEXT, this, &ConsoleInput::stage_onText);
    stage.on(SceneEvent::TOUCH, this, &ConsoleInput::stage_onTouch);
    resize(width, height);
}

void ConsoleInput::setText(std::string text) {
    _text = std::move(text);
    _caret = _anchor = _text.size();
    arrange();
}

// For "call 5", select(5) marks the "5". A position behind the end marks nothing and just puts the
// caret there.
void ConsoleInput::select(size_t from) {
    _anchor = std::min(from, _text.size());
    _caret = _text.size();
    arrange();
}

void ConsoleInput::setFocused(bool focused) {
    // Returns if nothing changes, so that repeated touches don't switch the text input again.
    if (std::exchange(_focused, focused) == focused) return;
    // opens the keyboard on a phone
    Engine::current().platform().window->setTextInput(focused);
    arrange();
}

void ConsoleInput::setFontSize(float size) {
    // The size used also depends on the height, so resize() sets the format.
    _fontSize = size;
    resize(_width, _height);
}

// A height of 20 allows letters of at most 15, so a font size of 28 is shown as 15 while _fontSize
// keeps 28.
void ConsoleInput::resize(float width, float height) {
    _width = width;
    _height = height;
    _box->resize(width, height);
    _window->resize(width, height);
    // smaller if needed, so that the line doesn't cut letters off
    _field->setFormat(textFormat(std::min(_fontSize, height * 0.75f)));
    arrange();
}

// Each call builds two temporary text fields in the format of _field, so the format must be set
// before measuring.
float ConsoleInput::widthOf(std::string_view text) const {
    // the text is measured with a "|" behind it, because blanks at the end don't count
    auto measured = [&](std::string part) {
        auto field = make<TextField>(0.f, 0.f, std::move(part), _field->format());
        field->setWordWrap(false);
        field->setAutoSize(TextField::AutoSize::both);
        return field->width();
    };
    return measured(std::string(text) + "|") - measured("|");
}

void ConsoleInput::arrange() {
    _field->setText(_text);
    const float caret = widthOf(std::string_view(_text).substr(0, _caret));
    const float anchor = _anchor == _caret ? caret : widthOf(std::string_view(_text).substr(0, _anchor));
    // scroll the line so that the caret is visible
    const float start = std::min(3.f, _width - 6 - caret);
    // At a width of 200, a caret 50 pixels into the text leaves start at 3. A caret at 300 gives
    // start = -106, which puts the bar at 194, just inside the right edge.
    _field->setPosition(start, (_height - _field->height()) / 2);
    // The caret may be before or behind the anchor, so the smaller one is the left edge and the
    // distance is the width.
    _selection->setPosition(start + std::min(caret, anchor), 2);
    _selection->resize(std::abs(caret - anchor), _height - 4);
    _bar->setPosition(start + caret, 3);
    _bar->resize(1, _height - 6);
    _bar->setVisible(_focused);
}

// Typing and deleting both end here. With "abcd", caret 3 and anchor 1, the text "x" gives "axd"
// and the caret 2. If caret and anchor are equal nothing is removed, and an empty text only
// deletes.
void ConsoleInput::replaceSelection(std::string_view text) {
    const size_t from = std::min(_caret, _anchor);
    _text.replace(from, std::max(_caret, _anchor) - from, text);
    _caret = _anchor = from + text.size();
    arrange();
}

void ConsoleInput::stage_onKeyDown(KeyEvent& event) {
    if (!_focused || !stage()) return;
    // the game must not react to keys typed here
    event.preventDefault();
    // With shift the anchor stays behind, so the selection grows or shrinks with the caret.
    auto move = [&](size_t to) {
        _caret = to;
        if (!event.shift) _anchor = to;
        arrange();
    };
    switch (event.key) {
    case 8:
        // Without a selection, the neighbouring character is selected first, so that one call
        // deletes either.
        if (_caret == _anchor) _anchor = characterBefore(_text, _caret);
        return replaceSelection({});
    case 46:
        if (_caret == _anchor) _anchor = characterAfter(_text, _caret);
        return replaceSelection({});
    case 35: return move(_text.size());
    case 36: return move(0);
    case 37: return move(characterBefore(_text, _caret));
    case 39: return move(characterAfter(_text, _caret));
    }
}

void ConsoleInput::stage_onText(Event& event) {
    if (_focused && stage()) replaceSelection(event.data().text());
}

void ConsoleInput::stage_onTouch(TouchEvent& event) {
    // Hears touches on the whole stage, so a touch outside the input line takes the focus away.
    if (event.phase() == TouchEvent::Phase::began) setFocused(contains(event.object()));
}

// --- panel

UIConsole::UIConsole(float width, float height)
    : _width(width), _log(make<ConsoleLog>(width, height - INPUT_HEIGHT)),
      _input(make<ConsoleInput>(width, INPUT_HEIGHT)) {
    add(_log);
    add(_input);
    resize(width, height);
}

void UIConsole::resize(float width, float height) {
    _width = width;
    _log->resize(width, height - INPUT_HEIGHT);
    _input->resize(width, INPUT_HEIGHT);
    // Must come before placeAll(), because the buttons are placed relative to the input line.
    _input->setY(height - INPUT_HEIGHT);
    placeAll();
}

DisplayObject& UIConsole::addButton(const std::string& label) {
    auto button = make<ConsoleButton>(label);
    // Placed before it joins _buttons, as back() must still be the previous button.
    place(*button, _buttons.empty() ? nullptr : _buttons.back().get());
    _buttons.push_back(button);
    add(button);
    button->on(SceneEvent::TRIGGERED, this, &UIConsole::button_onTriggered);
    return *button;
}

void UIConsole::button_onTriggered(Event& event) {
    if (onClick) onClick(static_cast<DisplayObject*>(event.target())->name());
}

void UIConsole::place(DisplayObject& button, const DisplayObject* last) const {
    // The first button goes directly under the input line, so the buttons lie below the height
    // given to resize().
    float x = 0, y = _input->y() + INPUT_HEIGHT;
    if (last) {
        const float right = last->x() + last->width();
        // In a panel of width 300, after a button at 0 with width 100, one of width 80 goes to x =
        // 104. One of width 250 would end at 350, so it starts a new row.
        const bool fits = right + button.width() <= _width;
        x = fits ? right + GAP : 0;
        y = fits ? last->y() : last->y() + last->height() + GAP;
    }
    button.setPosition(x, y);
}

void UIConsole::placeAll() {
    const DisplayObject* last = nullptr;
    for (const auto& button : _buttons) {
        place(*button, last);
        last = button.get();
    }
}

DisplayObject* UIConsole::searchButton(std::string_view label) const {
    auto button =
        std::ranges::find(_buttons, label, [](const auto& each) { return std::string_view(each->name()); });
    return button == _buttons.end() ? nullptr : button->get();
}

Ref<DisplayObject> UIConsole::removeButton(std::string_view label) {
    // This reference keeps the button alive when the one in _buttons is erased.
    Ref<DisplayObject> button(searchButton(label));
    if (!button) return {};
    std::erase(_buttons, button);
    return button->removeFromParent();
}

void UIConsole::setFontSize(float size) {
    _log->setFontSize(size);
    _input->setFontSize(size);
    placeAll();
}

}
