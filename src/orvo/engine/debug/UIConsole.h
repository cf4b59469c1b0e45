#pragma once
#include "scene/SceneEvents.h"
#include "scene/Shapes.h"
#include "scene/Sprite.h"
#include "scene/Text.h"

#include <deque>
#include <functional>
#include <string>
#include <vector>

namespace dunmire {

/// A rectangle with a thin dark border.
class ConsoleBox : public Sprite {
public:
    ConsoleBox(float width, float height, Color color);
    void resize(float width, float height);
    void setColor(Color color) { _inside->setColor(color); }

private:
    Ref<Quad> _edge, _inside;
};

/// The latest log lines in colours. Only visible lines have a text field.
class ConsoleLog : public Sprite {
public:
    static constexpr size_t MOST_LINES = 20000; ///< a spin writes about 6 KB
    ConsoleLog(float width, float height);
    struct Line {
        std::string text;
        Color color;
    };
    const std::deque<Line>& lines() const { return _lines; }
    void print(std::string text, Color color);
    void setFontSize(float size);
    void resize(float width, float height);
    void scrollDown(); ///< scrolls to the last line and follows new lines
    void scrollUp();   ///< scrolls to the first line
    bool atEnd() const { return _atEnd; }

private:
    void arrange();
    float addLine(size_t line, float y, bool upward);
    void scroll(int lines);
    void onWheel(Event& event);
    void onTouch(TouchEvent& event);

    std::deque<Line> _lines;
    size_t _first = 0; ///< index of the topmost visible line; not used while _atEnd is set
    bool _atEnd = true, _changed = true;
    float _width, _height, _fontSize = 12, _drag = 0;
    Ref<ConsoleBox> _box;
    Ref<Sprite> _texts;
    Ref<Quad> _window;
};

/// The input line of the console.
class ConsoleInput : public Sprite {
public:
    ConsoleInput(float width, float height);
    const std::string& text() const { return _text; }
    void setText(std::string text);
    /// Selects the text from a position to the end, so that typing replaces it.
    void select(size_t from);
    bool focused() const { return _focused; }
    void setFocused(bool focused);
    void setFontSize(float size);
    void resize(float width, float height);

private:
    void replaceSelection(std::string_view text);
    void arrange();
    float widthOf(std::string_view text) const;
    void stage_onKeyDown(KeyEvent& event);
    void stage_onText(Event& event);
    void stage_onTouch(TouchEvent& event);

    std::string _text;
    size_t _caret = 0, _anchor = 0; ///< byte positions; the text between them is selected
    bool _focused = false;
    float _width, _height, _fontSize = 12;
    Ref<ConsoleBox> _box;
    Ref<Quad> _selection, _bar, _window;
    Ref<TextField> _field;
};

/// The panel of the developer console: log, input line, and a button for each command.
class UIConsole : public Sprite {
public:
    UIConsole(float width, float height);

    ConsoleInput& inputText() { return *_input; }
    ConsoleLog& log() { return *_log; }
    std::function<void(const std::string& label)> onClick;

    DisplayObject& addButton(const std::string& label);
    DisplayObject* searchButton(std::string_view label) const;
    Ref<DisplayObject> removeButton(std::string_view label);
    void print(std::string text, Color color) { _log->print(std::move(text), color); }
    void scrollDown() { _log->scrollDown(); }
    void scrollUp() { _log->scrollUp(); }
    void setFontSize(float size);
    void resize(float width, float height);

private:
    void button_onTriggered(Event& event);
    void place(DisplayObject& button, const DisplayObject* last) const;
    void placeAll();

    float _width;
    Ref<ConsoleLog> _log;
    Ref<ConsoleInput> _input;
    std::vector<Ref<DisplayObject>> _buttons;
};

}
