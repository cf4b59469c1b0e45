/*
 * Connects a real SlotConnection to a FakeHttp, so that the test plays the server. packet() turns
 * one frame, decodes what was sent and stores its number in sn, and answer() replies with that
 * number. Each answer therefore needs a packet() or sent() before it.
 */
#pragma once
#include "base/Json.h"
#include "datas/UserData.h"
#include "net/SlotConnection.h"
#include "orvo/engine/Runtime.h"
#include "tests/rules/TestServices.h"
#include "tests/support/FakeHttp.h"

namespace dunmire {

/// A client with a real connection. The test reads its packets and answers them.
struct Session : testing::Test {
    Session() {
        // Keeps requests open until the test answers them; set before the connection can send
        // anything.
        http->hold = true;
        connection->connect();
    }

    /// The packet that was sent since the last frame, or none.
    Value packet() {
        // Older requests are dropped first, so a frame that sends nothing gives an empty value.
        http->requests.clear();
        engine.turn(1 / 60.0);
        if (http->requests.empty()) return {};
        std::string_view body = http->requests.back().body;
        EXPECT_TRUE(body.starts_with("packet=")) << body;
        std::string text;
        // Starts behind "packet=" and undoes the form encoding: "%7B" becomes "{", and i skips
        // both digits.
        for (size_t i = 7; i < body.size(); ++i) {
            if (body[i] == '%') {
                text += char(std::stoi(std::string(body.substr(i + 1, 2)), nullptr, 16));
                i += 2;
            } else {
                text += body[i] == '+' ? ' ' : body[i];
            }
        }
        sn = parseJson(text)->get<int>("sn");
        return *parseJson(text);
    }
    /// The commands of that packet, one "number data" in each line.
    std::string sent() {
        std::string lines;
        Value envelope = packet();
        for (const Value& command : envelope["cmds"].items())
            lines += fmt::format("{} {}\n", command.get<int>("cid"), toJson(command["data"]));
        return lines;
    }
    void answer(int cmdId, int error, const char* data = "null") {
        http->answer({.status = 200,
                      .body = fmt::format(R"({{"sn":{},"cmds":[{{"cid":{},"error":{},"data":{}}}]}})", sn,
                                          cmdId, error, data)});
    }

    // The platform takes ownership below; this pointer only gives the tests access. It must be
    // declared before the platform, whose initializer uses it.
    FakeHttp* http = new FakeHttp;
    Platform platform = [this] {
        Platform silent = Platform::silent({.storage = testing::TempDir() + "session"});
        silent.http.reset(http);
        return silent;
    }();
    Engine engine{platform};
    Runtime runtime{engine};
    TestServices services{
        R"({"string": {"4": {"text": "code {0}"}, "100": {"text": "used"}, "103": {"text": "late"}}})"};
    UserData user{services};
    Ref<SlotConnection> connection =
        make<SlotConnection>(SlotConnection::Setup{.gateway = "game/gateway.php"},
                             ServiceSurroundings{services, user, "1.2", "client-password"});
    int sn = 0;
};

}
