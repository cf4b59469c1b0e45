#pragma once
#include "AndroidMain.h"
#include "base/Json.h"
#include "base/Loose.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/contexts/Context.h"
#include "tests/support/FakeHttp.h"
#include "tests/support/GameFixture.h"

#include <filesystem>
#include <fstream>
#include <sstream>

namespace dunmire {

/// Game server and content server in one. They answer between frames, as the test has set.
struct Casino {
    struct Reply {
        int error = 0;
        Value data = Value::object();
    };
    /// Answers by the command's number. The default answer is an empty object.
    std::map<int, std::function<Reply(const Value& data)>> commands;
    std::map<std::string, std::string> files; ///< by path below the content root
    bool away = false;                        ///< true: no request is answered
    int latency = 0;                          ///< calls of poll() before an answer arrives
    int unanswered = 0;                       ///< number of the command that is left out of the answers
    std::vector<Value> received;              ///< all commands so far: {"cid", "data"}
    std::vector<std::string> fetched;         ///< paths of all requested files
    Value envelope;                           ///< last packet without its commands

    void reply(int command, std::string_view json, int error = 0) {
        Value data = *parseJson(json);
        commands[command] = [=](const Value&) { return Reply{error, data.clone()}; };
    }
    /// Numbers of the commands that have arrived since the last call.
    std::string took() {
        std::string numbers;
        for (const Value& command : std::exchange(received, {})) numbers += toText(command["cid"]) + " ";
        return numbers;
    }
    /// Adds a bundle with the tables of a content folder, and with further tables.
    void bundle(const std::string& path, const std::string& folder, Value tables = {}) {
        Value manifest = Value::object();
        auto add = [&](const std::string& name, const std::string& json) {
            std::string file = path + "." + name + ".json";
            files[file] = json;
            manifest.set(name, file);
        };
        std::map<std::string, Value> found;
        // merge, because a table can be in several files
        auto merge = [&found](const std::string& name, const Value& rows) {
            for (const auto& [row, content] : rows.entries()) found[name].set(row, content);
        };
        if (!folder.empty()) {
            std::error_code missing; // a hall has a folder only if it has tables of its own
            for (const auto& file : std::filesystem::directory_iterator("content/tables/" + folder, missing)) {
                std::stringstream text;
                text << std::ifstream(file.path()).rdbuf();
                if (file.path().extension() != ".json") continue;
                const std::string name = file.path().stem();
                merge(name.substr(0, name.find('.')), *parseJson(text.str()));
            }
        }
        for (const auto& [name, table] : tables.entries()) merge(name, table);
        for (const auto& [name, table] : found) add(name, toJson(table));
        files[path] = toJson(manifest);
    }

    HttpAnswer answer(const HttpRequest& request) {
        if (away) return {.error = "nobody answers"};
        if (request.method == "POST") return {.status = 200, .body = game(request.body)};
        std::string path = request.url.substr(request.url.find("/", 8) + 1);
        path = path.substr(0, path.find('?'));
        fetched.push_back(path);
        auto file = files.find(path);
        if (file == files.end()) return {.status = 404, .error = "not found"};
        return {.status = 200, .body = file->second};
    }

private:
    std::string game(std::string_view body) {
        std::string text;
        for (size_t i = body.find('=') + 1; i < body.size(); ++i) {
            if (body[i] != '%') {
                text += body[i];
                continue;
            }
            text += char(std::stoi(std::string(body.substr(i + 1, 2)), nullptr, 16));
            i += 2;
        }
        envelope = *parseJson(text);
        Value answers = Value::list();
        for (const Value& command : envelope["cmds"].items()) {
            received.push_back(command);
            if (command["cid"] == Value(unanswered)) continue;
            auto known = commands.find(command["cid"].integer());
            Reply reply = known == commands.end() ? Reply() : known->second(command["data"]);
            answers.push(
                Value::object({{"cid", command["cid"]}, {"error", reply.error}, {"data", reply.data}}));
        }
        return toJson(Value::object({{"sn", envelope["sn"]}, {"error", 0}, {"cmds", answers}}));
    }
};

/// An HTTP client for a Casino; files on the device are read as usual.
inline std::unique_ptr<Http> wayTo(Casino& casino, std::unique_ptr<Http> device) {
    auto http = std::make_unique<FakeHttp>(std::move(device));
    http->server = [&casino](const HttpRequest& request, int turns) -> std::optional<HttpAnswer> {
        if (turns < casino.latency) return {};
        return casino.answer(request);
    };
    return http;
}

/// Everything that a device stores while the game is closed.
struct Handset {
    std::string storage = [] {
        static int count = 0;
        std::string folder = fmt::format("{}handset{}-{}", testing::TempDir(), getpid(), ++count);
        std::filesystem::remove_all(folder);
        return folder;
    }();
    std::map<std::string, std::string> secrets;
    ~Handset() { std::filesystem::remove_all(storage); }
};

class HandsetKeys : public KeyStore {
public:
    explicit HandsetKeys(Handset& handset) : _secrets(handset.secrets) {}
    void put(const std::string& name, const std::string& secret) override { _secrets[name] = secret; }
    std::optional<std::string> get(const std::string& name) override {
        auto known = _secrets.find(name);
        return known == _secrets.end() ? std::nullopt : std::optional(known->second);
    }
    void remove(const std::string& name) override { _secrets.erase(name); }

private:
    std::map<std::string, std::string>& _secrets;
};

/// The game on a player's device, from its first frame on. The test advances its clock.
struct Client {
    Client(Casino& casino, Handset& handset, std::function<void(Application&)> prepare = {})
        : Client(casino, handset, Platform::silent({.storage = handset.storage}), std::move(prepare)) {}
    /// Starts the game on a given platform, for example on one with a window, which can show pictures.
    Client(Casino& casino, Handset& handset, Platform device, std::function<void(Application&)> prepare = {})
        : platform(std::move(device)) {
        platform.http = wayTo(casino, std::move(platform.http));
        platform.keys = std::make_unique<HandsetKeys>(handset);
        engine = std::make_unique<Engine>(platform, AndroidMain::WIDTH, AndroidMain::HEIGHT);
        Settings settings(Value::object({{"version", "7.26.0"},
                                         {"resourceUrl", "https://content/"},
                                         {"gateway", "game/gateway.php"},
                                         {"consoleTaps", Value::list({2, 0, 3, 3, 1, 0, 2, 2})}}));
        app = std::make_unique<Application>(*engine, settings);
        if (prepare) prepare(*app);
        main = make<AndroidMain>(*app);
    }
    ~Client() {
        main = nullptr;
        app = nullptr;
        engine = nullptr;
    }

    void wait(double seconds) { engine->advance(seconds); }
    /// Advances the clock until the condition is true, for a minute of game time at most.
    bool until(const std::function<bool()>& reached) {
        for (int i = 0; i < 3600 && !reached(); ++i) engine->turn(1.0 / 60);
        return reached();
    }
    bool opened(const char* screen) {
        return until([&] {
            auto* context =
                Qel::hasContextManager() ? Qel::contextManager().getContext<Context>(screen) : nullptr;
            return context && context->isOpened();
        });
    }
    /// The text of the open alert, or the empty text.
    std::string alert() {
        until([&] { return platform.alerts->current() != nullptr; });
        return platform.alerts->current() ? platform.alerts->current()->text : "";
    }
    void press(int button) {
        platform.alerts->press(button);
        wait(0.1);
    }
    bool exited() const { return platform.device->exiting(); }

    Platform platform;
    std::unique_ptr<Engine> engine;
    std::unique_ptr<Application> app;
    Ref<AndroidMain> main;
};

}
