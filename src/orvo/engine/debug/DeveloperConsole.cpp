/*
 * Keeps named commands and runs them from code, from typed lines or from buttons, and prints the
 * log on a panel. Commands can be added before the panel exists; initialize() creates it,
 * redirects the log to it and makes the buttons that are still due. A typed line goes from
 * stage_onKeyUp() through submit() to call(), which looks up the lower-case name and logs the
 * outcome. The static functions at the end forward to the console object of the current Runtime.
 */
#include "orvo/engine/debug/DeveloperConsole.h"

#include "base/Guard.h"
#include "base/Loose.h"
#include "base/Redact.h"
#include "base/Scope.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/Runtime.h"

namespace dunmire {

namespace {

// The panel takes this part of the height and the full width: a stage of 800 x 1000 gives a panel
// of 800 x 600.
constexpr float PANEL_SHARE = 0.6f;

std::string lower(std::string_view name) {
    std::string text(name);
    // The cast is needed because std::tolower() is undefined for negative values, which bytes
    // above 127 have where char is signed.
    for (char& c : text) c = char(std::tolower(static_cast<unsigned char>(c)));
    return text;
}

Color colorOf(std::string_view type) {
    if (type == LogType::INFO) return 0x0080C0;
    if (type == LogType::WARNING) return 0xFF8000;
    if (type == LogType::DEBUG) return 0x008000;
    if (type == LogType::ERROR) return 0xFF0000;
    if (type == LogType::TEST) return 0x3300FF;
    return 0x000000;
}

struct Size {
    float width, height;
};
/// The size for the panel. On an iPhone it is the screen's, because the stage isn't full-size yet at the start.
Size panelSize(const Stage& stage, const Device::Facts& device) {
    if (device.os.find("iPhone") != std::string::npos)
        return {float(device.screenWidth), float(device.screenHeight)};
    return {stage.stageWidth(), stage.stageHeight()};
}

/// Throws if the number of arguments is wrong, like a command that fails.
void runCommand(const ConsoleCommand& command, const Value& arguments) {
    const int count = int(arguments.size());
    // With 3 parameters, 1 of them optional, 2 or 3 arguments pass, while 1 or 4 throw. The
    // message names only the full number.
    if (count > command.parameters || count < command.parameters - command.optional)
        throw std::runtime_error(fmt::format("{} arguments, expected {}", count, command.parameters));
    // copied, because the command may replace itself
    const auto run = command.run;
    run(arguments);
}

}

DeveloperConsole::DeveloperConsole() = default;

DeveloperConsole::~DeveloperConsole() {
    if (!_panel) return;
    // The sink installed by initialize() captures this object, so the previous one must be back
    // before the panel goes. Without a panel no sink was installed, hence the return above.
    setLogSink(_previousSink);
    _panel->removeFromParent();
    if (_toggle) _toggle->removeFromParent();
}

void DeveloperConsole::initialize(Stage& stage, bool showButton) {
    if (_panel) return;
    _stage = Ref(&stage);
    const auto [width, height] = panelSize(stage, Runtime::current().engine.platform().device->facts());
    _panel = make<UIConsole>(width, height * PANEL_SHARE);
    _panel->onClick = [this](const std::string& name) { button_onClick(name); };
    stage.on(SceneEvent::KEY_UP, this, &DeveloperConsole::stage_onKeyUp);
    stage.on(SceneEvent::RESIZE, this, &DeveloperConsole::stage_onResize);
    // Installed only now, because print() uses _panel without a check. The lines of
    // describeDevice() and add() below already reach the panel this way.
    _previousSink = setLogSink([this](std::string_view type, std::string_view text) { print(type, text); });

    describeDevice(width, height);
    // commands of services that were made before the panel
    std::map<unsigned, std::string> early;
    // _commands is sorted by name, but the buttons should follow the order of registration. If
    // "zoom" has number 1 and "audio" number 2, this map yields "zoom" first.
    for (const auto& [name, command] : _commands) early.emplace(command.registration, name);
    for (const auto& [order, name] : early) _panel->addButton(name);
    // These come after the loop, because add() makes a button itself once the panel exists; before
    // the loop they would get two.
    add("hideLog", [this] { setVisible(false); });
    add("scrollDown", [this] { _panel->scrollDown(); });
    add("scrollUp", [this] { _panel->scrollUp(); });
    setShowButtonVisible(showButton, 1);
}

void DeveloperConsole::describeDevice(float width, float height) {
    const Device& device = *Runtime::current().engine.platform().device;
    const Device::Facts& facts = device.facts();
    // front() of an empty list is undefined, so a device that reports no language gets an empty
    // text.
    const std::string language = facts.languages.empty() ? "" : facts.languages.front();
    for (const std::string& line : {
             "date : " + device.dateText(),
             "OS : " + facts.os,
             "manufacturer : " + facts.manufacturer,
             "playerType : " + facts.runtime,
             "playerVersion : " + facts.runtimeVersion,
             fmt::format("isDebugger : {}", facts.debug),
             "language : " + language,
             fmt::format("displayState : {}",
                         int(width) == facts.screenWidth && int(height) == facts.screenHeight ? "fullScreen"
                                                                                              : "normal"),
             fmt::format("resolution(fullScreen) : {} x {}", width, height),
             fmt::format("stageSize : {} x {}", _stage->stageWidth(), _stage->stageHeight()),
             fmt::format("screenResolution : {} x {}", facts.screenWidth, facts.screenHeight),
             fmt::format("screenDPI : {}", facts.dpi),
             std::string("loaderURL : ") + ORVO::loaderUrl(),
         })
        Console::println(line, LogType::INFO);
}

void DeveloperConsole::print(std::string_view type, std::string_view text) {
    Engine& engine = Runtime::current().engine;
    // The time is rounded down first, because the format alone would round to the nearest number:
    // 1234.9 is printed as 1234, not 1235.
    _panel->print(fmt::format("[{} {:.0f}][{}] {}", engine.platform().device->timeOfDay(),
                              std::floor(engine.timers().now()), type, text),
                  colorOf(type));
}

// --- commands

unsigned DeveloperConsole::add(std::string_view name, ConsoleCommand command) {
    const std::string key = lower(name);
    auto known = _commands.find(key);
    if (known != _commands.end()) {
        // A replaced command keeps its button but gets a new number, so the earlier owner can't
        // remove its successor. Numbers start at 1, which leaves 0 to mean "no owner given" in
        // remove().
        known->second = {std::move(command), ++_lastRegistration};
        return _lastRegistration;
    }
    _commands.emplace(key, Registered{std::move(command), ++_lastRegistration});
    if (_panel) _panel->addButton(key);
    Console::println("register command : " + key, LogType::INFO);
    return _lastRegistration;
}

void DeveloperConsole::remove(std::string_view name, unsigned own) {
    const std::string key = lower(name);
    auto known = _commands.find(key);
    // If a command was registered as 5 and then replaced as 6, a removal with 5 ends here. With 0
    // the check is skipped and the name is removed whoever registered it.
    if (own && (known == _commands.end() || known->second.registration != own)) return;
    if (known != _commands.end()) _commands.erase(known);
    if (_panel) _panel->removeButton(key);
    Console::println("unregister command : " + key, LogType::INFO);
}

void DeveloperConsole::modify(std::string_view name, ConsoleCommand command) {
    // Goes through add(), so the number changes and a later removal with the old one has no
    // effect.
    if (has(name)) add(name, std::move(command));
}

bool DeveloperConsole::has(std::string_view name) const { return _commands.contains(lower(name)); }

void DeveloperConsole::call(std::string_view name, const Value& arguments) {
    const std::string key = lower(name);
    auto known = _commands.find(key);
    if (known == _commands.end()) return Console::println(key + " is unregistered ", LogType::ERROR);
    try {
        runCommand(known->second.command, arguments);
    } catch (const std::exception& error) {
        return Console::println(redactText(error.what()), LogType::ERROR);
    }
    // Uses key and not the iterator, because the command may have unregistered itself while it
    // ran. Arguments are redacted, since they can come from a typed line.
    Console::println("call command = " + key + " , args = " + redactText(toText(arguments)), LogType::INFO);
}

void DeveloperConsole::button_onClick(const std::string& name) {
    auto known = _commands.find(name);
    if (known == _commands.end()) return;
    if (known->second.command.parameters == 0) {
        if (guarded([&] { runCommand(known->second.command, Value::list()); }))
            Console::println("click command button = " + name, LogType::INFO);
        return;
    }
    // A command with parameters isn't run but prepared for typing. For "move" with 2 parameters
    // the line is "/move {1} {2}", and select() gets 6, the position of the first brace.
    std::string line = "/" + name;
    for (int i = 1; i <= known->second.command.parameters; ++i) line += fmt::format(" {{{}}}", i);
    ConsoleInput& input = _panel->inputText();
    input.setText(line);
    input.select(line.find('{'));
    input.setFocused(true);
}

// --- typing

void DeveloperConsole::stage_onKeyUp(KeyEvent& event) {
    // The listener is on the stage and hears keys meant for other things too, so it acts only
    // while the visible panel's input has the focus.
    if (!_visible || !_panel->inputText().focused()) return;
    event.preventDefault();
    switch (event.key) {
    case 13: return submit();
    case 38:
        // The index runs from 0, the oldest line, to _history.size(), which stands for an empty
        // input. With 2 lines it starts at 2; key 38 leads to 1, then 0, and stays there.
        if (_historyIndex > 0) --_historyIndex;
        return showHistory();
    case 40:
        if (_historyIndex < _history.size()) ++_historyIndex;
        return showHistory();
    }
}

void DeveloperConsole::showHistory() {
    _panel->inputText().setText(_historyIndex < _history.size() ? _history[_historyIndex] : std::string());
}

void DeveloperConsole::submit() {
    const std::string line = _panel->inputText().text();
    _panel->inputText().setText({});
    // Only the log gets the redacted text; the history and the command need the line as typed.
    Console::println(redactText(line));
    if (!line.starts_with("/")) return;
    _history.push_back(line);
    _historyIndex = _history.size();

    Value words = Value::list();
    // "/move 3 4" gives "move", "3" and "4". The condition is <= so that a lone "/" still yields
    // one empty word, which words[0] below relies on. Two spaces in a row produce an empty
    // argument, which counts as one.
    for (size_t start = 1; start <= line.size();) {
        const size_t end = std::min(line.find(' ', start), line.size());
        words.push(line.substr(start, end - start));
        start = end + 1;
    }
    const std::string name = words[0].text();
    words.removeAt(0);
    call(name, words);
}

// --- panel

void DeveloperConsole::setVisible(bool visible) {
    // onToggle is told only about real changes, and before the panel is added or removed. An empty
    // std::function would throw, hence the second test.
    if (std::exchange(_visible, visible) != visible && onToggle) onToggle(visible);
    if (!_panel) return;
    if (visible)
        _stage->add(_panel);
    else
        _panel->removeFromParent();
    if (!visible) _panel->inputText().setFocused(false);
}

void DeveloperConsole::setFontSize(int size) {
    if (_panel) _panel->setFontSize(float(size));
    Console::println(fmt::format("set console font size : {}", size), LogType::INFO);
}

void DeveloperConsole::setShowButtonVisible(bool value, float alpha) {
    if (!_stage) return;
    // The button is made once, at the first call after initialize(), even if it is to be hidden;
    // later calls only change its visibility and alpha.
    if (!_toggle) {
        auto text = make<TextField>(0.f, 0.f, "show", TextFormat{.size = 36});
        text->setWordWrap(false);
        text->setAutoSize(TextField::AutoSize::both);
        text->setTouchable(false);
        auto toggle = make<Sprite>();
        // The text is measured after its auto-size is set, so that the box fits it, and the box is
        // added first to lie behind it.
        toggle->add<ConsoleBox>(text->width(), text->height(), 0xFF80FF);
        toggle->add(text);
        toggle->setName("consoleBtn");
        toggle->setY(30);
        toggle->on(SceneEvent::TOUCH, this, &DeveloperConsole::toggle_onTouch);
        _toggle = toggle;
        _stage->add(_toggle);
    }
    _toggle->setVisible(value);
    _toggle->setAlpha(alpha);
}

void DeveloperConsole::toggle_onTouch(TouchEvent& event) {
    // Reacts to the end of a touch only; otherwise one tap could switch the panel more than once.
    if (event.phase() == TouchEvent::Phase::ended) setVisible(!_visible);
}

void DeveloperConsole::stage_onResize() {
    // Needs no null checks, because initialize() registers this listener after it has set _stage
    // and _panel.
    const auto [width, height] = panelSize(*_stage, Runtime::current().engine.platform().device->facts());
    _panel->resize(width, height * PANEL_SHARE);
}

// --- static functions of Console

namespace {
// The current Runtime must already have its console, because the pointer isn't checked.
DeveloperConsole& console() { return *Runtime::current().console; }
}

void Console::initialize(Stage& stage, bool showButton) { console().initialize(stage, showButton); }
Console::Registration Console::registerCommand(std::string_view command, ConsoleCommand callback) {
    return console().add(command, std::move(callback));
}
void Console::unregisterCommand(std::string_view command, Registration own) { console().remove(command, own); }
void Console::serve(Scope& scope, const std::string& command, ConsoleCommand callback) {
    const Registration own = registerCommand(command, std::move(callback));
    // Captures a copy of the name, because the caller's string may be gone when the scope ends.
    scope.defer([command, own] { unregisterCommand(command, own); });
}
void Console::modifyCommand(std::string_view command, ConsoleCommand callback) {
    console().modify(command, std::move(callback));
}
bool Console::hasCommand(std::string_view command) { return console().has(command); }
void Console::call(std::string_view command, const Value& arguments) { console().call(command, arguments); }
void Console::show() { console().setVisible(true); }
void Console::hide() { console().setVisible(false); }
bool Console::visible() { return console().visible(); }
void Console::setFontSize(int size) { console().setFontSize(size); }
void Console::setShowButtonVisible(bool value, float alpha) { console().setShowButtonVisible(value, alpha); }

}
