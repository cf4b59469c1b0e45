/*
 * Declares the console's state, in which _panel, _stage and _previousSink stay unset until
 * initialize(), while commands can be registered from the start.
 */
#pragma once
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/debug/UIConsole.h"
#include "scene/SceneEvents.h"

#include <map>

namespace dunmire {

/// The object behind Console: commands, and the panel with the log. After initialize() it receives all log
/// lines of the program, and stderr gets none.
class DeveloperConsole : public Object {
public:
    DeveloperConsole();
    ~DeveloperConsole() override;

    void initialize(Stage& stage, bool showButton);
    // The panel doubles as the flag, so there is no separate state to keep in step.
    bool initialized() const { return bool(_panel); }
    void print(std::string_view type, std::string_view text);

    unsigned add(std::string_view name, ConsoleCommand command);
    void remove(std::string_view name, unsigned own);
    void modify(std::string_view name, ConsoleCommand command);
    bool has(std::string_view name) const;
    void call(std::string_view name, const Value& arguments);

    void setVisible(bool visible);
    std::function<void(bool visible)> onToggle; ///< called when the panel appears and disappears
    bool visible() const { return _visible; }
    void setFontSize(int size);
    void setShowButtonVisible(bool value, float alpha);
    // Call only after initialize(); before that there is no panel to refer to.
    UIConsole& panel() { return *_panel; }

private:
    struct Registered {
        ConsoleCommand command;
        // Taken from _lastRegistration at each add(), so a replacement can be told from the
        // command it replaced.
        unsigned registration;
    };
    void describeDevice(float width, float height);
    void button_onClick(const std::string& name);
    void submit();
    void showHistory();
    void stage_onKeyUp(KeyEvent& event);
    void stage_onResize();
    void toggle_onTouch(TouchEvent& event);

    // Keys are lower-case, so every lookup must convert the name first or use a key taken from
    // here.
    std::map<std::string, Registered> _commands;
    unsigned _lastRegistration = 0;
    std::vector<std::string> _history;
    // Never greater than _history.size().
    size_t _historyIndex = 0;
    Ref<Stage> _stage;
    Ref<UIConsole> _panel;
    Ref<DisplayObject> _toggle;
    bool _visible = false;
    LogSink _previousSink;
};

}
