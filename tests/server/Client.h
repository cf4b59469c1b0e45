#pragma once
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "events/UserDataEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/Runtime.h"
#include "server/LocalServer.h"
#include "tests/rules/TestServices.h"
#include "tests/server/TestPack.h"

#include <chrono>
#include <thread>

namespace dunmire {

/// A temporary folder with a pack and accounts. The destructor removes it.
struct ServerFolder {
    ~ServerFolder() { std::filesystem::remove_all(path); }
    static Value settings() {
        return *parseJson(R"({"gateway": "localhost:1/gateway.php", "developmentGateway": "localhost:1/dev.php",
            "resourceUrl": "https://localhost:1/patch/", "imageUrl": "https://localhost:1/image.php",
            "boardUrl": "wss://localhost:1/", "clientPassword": "secret"})");
    }

    std::string path = [] {
        std::string path = std::filesystem::temp_directory_path() / "dunmire-server.XXXXXX";
        if (!mkdtemp(path.data())) std::abort();
        return path;
    }();
    TestPack pack{path + "/pack"};
};

/// A client without screens. It has the game's connection to the server, and credits the player by the rules
/// that the screens use.
class Client {
public:
    /// `settings` come from the server. The server runs in this process, and is polled between frames.
    Client(
        const ServerFolder& folder, Value settings, std::function<void()> others = [] {})
        : _others(std::move(others)), _settings(std::move(settings)) {
        services.tables = folder.pack.tables.clone();
        EXPECT_TRUE(platform.http->trust(_settings["certificate"].text()));
        connection = make<SlotConnection>(
            SlotConnection::Setup{.gateway = _settings["gateway"].text()},
            ServiceSurroundings{services, user, "7.26.0", _settings["clientPassword"].text()});
        connection->onError = [this](const std::string& text) { failure = text; };
        connection->connect();
        user.on(UserDataEvent::UPDATE_LEVEL, &_ears, &Ears::user_onLevel);
    }

    /// One frame. It uses the system's clock, because the server does.
    void turn() {
        const auto now = std::chrono::steady_clock::now();
        engine.turn(std::chrono::duration<double>(now - std::exchange(_turned, now)).count());
        _others();
    }
    bool until(const std::function<bool()>& reached) {
        for (const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
             std::chrono::steady_clock::now() < end;) {
            if (reached()) return true;
            turn();
        }
        return false;
    }

    struct Answer {
        int error = -1; // -1: no answer
        Value data;
        const Value& operator[](const char* key) const { return data[key]; }
    };
    /// Waits for the event that answers the last command, and returns its data.
    Answer answer(EventDispatcher& dispatcher, std::string_view event) {
        Answer answer;
        Scope scope(services.clock);
        scope.on(dispatcher, event, [&answer](Event& event) {
            const auto* service = dynamic_cast<ServiceEvent*>(&event);
            const auto* result = event.data().handle<ServiceResult>();
            answer = result ? Answer{result->error, result->data}
                            : Answer{service ? service->error() : 0, event.data()};
        });
        until([&] { return answer.error != -1 || !failure.empty(); });
        return answer;
    }

    // --- a session
    Answer signIn(const Identity& identity = {.type = 8, .id = "device"}) {
        connection->loginService().login(identity);
        return begin(answer(services.bus, ServiceEvent::LOGIN));
    }
    Answer resume(const std::string& uid, const std::string& token) {
        connection->loginService().loginUID(uid, token);
        return begin(answer(services.bus, ServiceEvent::LOGIN));
    }
    Value readPlayer() {
        connection->queryUserDataService().send();
        const Answer data = answer(services.bus, ServiceEvent::QUERY_USER_DATA);
        EXPECT_EQ(data.error, 0);
        user.initialize(data.data);
        return data.data;
    }

    Platform platform = Platform::silent();
    Engine engine{platform};
    Runtime runtime{engine};
    TestServices services;
    UserData user{services};
    Ref<SlotConnection> connection;
    std::string failure; ///< error of the connection

private:
    /// Credits a level's reward, which the game credits when the level-up popup closes.
    struct Ears : Object {
        explicit Ears(Client& client) : client(client) {}
        void user_onLevel(Event& event) {
            for (int level = event.data().get<int>("origin"); level < event.data().get<int>("current");)
                client.user.addToCoin(double(LevelSetting(client.services, ++level).reward()));
        }
        Client& client;
    };
    Answer begin(Answer answer) {
        if (answer.error != 0) return answer;
        connection->initialize(answer["token"].text(), answer["ssid"].text());
        user.setUID(answer["uid"].text());
        user.setToken(answer["token"].text());
        return answer;
    }

    std::chrono::steady_clock::time_point _turned = std::chrono::steady_clock::now();
    std::function<void()> _others;
    Value _settings;
    Ears _ears{*this};
};

/// A client and a server that is polled between the client's frames.
class OnlineTest : public testing::Test {
protected:
    ServerFolder folder;
    server::LocalServer server{{.pack = folder.path + "/pack",
                                .data = folder.path + "/data",
                                .settings = ServerFolder::settings(),
                                .port = 0,
                                .boardPort = 0,
                                .hasControl = true}};
    Client client{folder, server.settings(), [this] { server.poll(); }};
};

}
