/*
 * Tests a JSONConnection against a server that lives in the fixture. Services queue commands, the
 * connection packs them into a numbered packet on a later frame, and the server decodes it,
 * records it and echoes the data of each command. The answers come back to the services, which
 * write them to one string, while errors go to another. Tests can replace the answer through reply
 * or keep requests waiting with http.hold, and need turn() or advance() for anything to arrive.
 */
#include "base/Json.h"
#include "orvo/engine/EngineEvents.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/net/JSONConnection.h"
#include "orvo/engine/net/Service.h"
#include "orvo/utils/UploadPostHelper.h"
#include "tests/orvo/RuntimeTest.h"

using namespace dunmire;

namespace {

// Takes the value of the first field of a form. A "%" and two hexadecimal digits become one byte,
// so "%7B" gives "{". A "+" is kept as it is, not turned into a space, so the packet has to be
// encoded accordingly.
std::string decodedForm(const std::string& body) {
    std::string text;
    for (size_t i = body.find('=') + 1; i < body.size(); ++i) {
        if (body[i] == '%') {
            text += char(std::stoi(body.substr(i + 1, 2), nullptr, 16));
            i += 2;
        } else {
            text += body[i];
        }
    }
    return text;
}

// A service that writes each result as "id:error:data;" into the fixture's string and then runs a
// function, if one is set. The function runs inside the handling of the result, so it can change
// the connection at that moment.
struct Echo : Service {
    Echo(int id, std::string& heard) : Service(id), heard(heard) {}
    using Service::call;
    void onResult(int error, const Value& data) override {
        heard += fmt::format("{}:{}:{};", cmdId(), error, toJson(data));
        if (then) then();
    }
    // Wraps the data in a list, so an answer made in debug mode can be told from one echoed by the
    // server.
    Value getDebugData(const Value& data) override { return Value::object({{"data", Value::list({data})}}); }
    std::string& heard;
    std::function<void()> then;
};

class ConnectionTest : public RuntimeTest {
protected:
    void SetUp() override {
        RuntimeTest::SetUp();
        http.server = [this](const HttpRequest& request, int) {
            packets.push_back(decodedForm(request.body));
            const Value packet = *parseJson(packets.back());
            // A reply that is set is sent as it stands, whatever was asked. An empty one means
            // echo.
            if (!reply.empty()) return HttpAnswer{.status = 200, .body = reply};
            Value answers = Value::list();
            for (const Value& command : packet["cmds"].items())
                answers.push(Value::object({{"cid", command["cid"]}, {"error", 0}, {"data", command["data"]}}));
            return HttpAnswer{.status = 200,
                              .body = toJson(Value::object({{"sn", packet["sn"]}, {"cmds", answers}}))};
        };
        for (const char* type : {"error", "ioError", "securityError"}) {
            connection->listen(type, [this](Event& event) {
                errors += event.type() + ":" + static_cast<ErrorEvent&>(event).text + ";";
            });
        }
        connection->connect();
    }
    // Registers with the connection that is current at the call, so a test that replaces or
    // reconnects it has to call this afterwards.
    Ref<Echo> service(int id) {
        auto made = make<Echo>(id, heard);
        connection->registerService(made);
        return made;
    }
    Ref<JSONConnection> connection = make<JSONConnection>("https://game/gateway.php", false);
    std::vector<std::string> packets;
    std::string reply, heard, errors;
};

}

TEST_F(ConnectionTest, SendsTheCommandsOfAFrameInOnePacket) {
    auto five = service(5), six = service(6);
    five->call();
    six->call(Value::object({{"a+b", "x&y"}}));
    connection->call(7);
    // Only the timers move here, not the frames.
    engine.timers().advance(100);
    EXPECT_TRUE(packets.empty()) << "timers must not send the packet before the next frame";
    turn(3);
    ASSERT_EQ(packets.size(), 1u);
    // A service's call() without data sends 0, the connection's own call() sends null. The "+" and
    // "&" inside the data show that the form encoding keeps them apart from its own signs.
    EXPECT_EQ(packets[0], R"({"sn":1,"token":null,"sid":null,"cmds":[{"cid":5,"data":0},)"
                          R"({"cid":6,"data":{"a+b":"x&y"}},{"cid":7,"data":null}]})");
    EXPECT_EQ(heard, R"(5:0:0;6:0:{"a+b":"x&y"};)");
    EXPECT_GT(http.requests.back().idleMilliseconds, 30000) << "the timeout must be longer than that of a spin";
    EXPECT_EQ(log("warning"), std::vector<std::string>{"[warning] none service cmd = 7"});

    connection->initialize("the token", "s1");
    // The packet with the first command is now under way but unanswered. The server records a
    // packet only when it gets to answer, so the count stays at 1 until the hold ends.
    http.hold = true;
    five->call(1);
    turn();
    five->call(2);
    five->call(3);
    turn(5);
    EXPECT_EQ(packets.size(), 1u);
    http.hold = false;
    turn(3);
    ASSERT_EQ(packets.size(), 3u) << "one packet at a time; the next one contains all commands since then";
    EXPECT_EQ(packets[2],
              R"({"sn":3,"token":"the token","sid":"s1","cmds":[{"cid":5,"data":2},{"cid":5,"data":3}]})");
    // The token goes out in the packet but must not show up in any log line.
    for (const std::string& line : log()) EXPECT_EQ(line.find("the token"), std::string::npos) << line;
}

TEST_F(ConnectionTest, RejectsInvalidAnswers) {
    // Each answer also holds a valid command for service 5, apart from the one that is no packet.
    // Nothing is heard in the end, so an invalid packet is refused as a whole, even if its first
    // command is fine.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"sn":2,"cmds":[{"cid":5,"data":1}]})", "error:sn is error , must is = 1 , but = 2;"},
        {R"({"sn":1,"error":5,"cmds":[{"cid":5,"data":1}]})", "error:packet error = 5;"},
        {"[1]", "error:the answer is not a packet;"},
        {R"({"sn":1,"cmds":[{"cid":5,"data":1},7]})", "error:an entry of \"cmds\" is not a command;"},
    };
    for (auto [answer, error] : cases) {
        auto five = service(5);
        reply = answer;
        errors.clear();
        five->call();
        turn(3);
        EXPECT_EQ(errors, error);
        packets.clear();
        five->call();
        turn(3);
        EXPECT_TRUE(packets.empty()) << "after an error nothing is sent before the next connect()";
        // A new session counts from 1 again, which is why each answer in the table can rely on the
        // same expected number.
        connection->disconnect();
        connection->connect();
    }
    EXPECT_EQ(heard, "");
    auto five = service(5);
    // The number comes as text here and is still accepted. The command gets no result, and the
    // next packet goes out as usual.
    reply = R"({"sn":"1"})";
    errors.clear();
    five->call();
    turn(3);
    reply.clear();
    five->call(8);
    turn(3);
    EXPECT_EQ(errors + heard, "5:0:8;") << "an answer without commands is valid";
    // The answer breaks off in the middle. The error may be reported, but the text of the answer
    // must stay out of the log.
    reply = "{\"token\":\"secret\",";
    five->call();
    turn(3);
    EXPECT_TRUE(errors.starts_with("error:"));
    for (const std::string& line : log()) EXPECT_EQ(line.find("secret"), std::string::npos) << line;
}

TEST_F(ConnectionTest, DropsOldAnswersWhenAResultStartsANewSession) {
    auto five = service(5);
    int listened = 0;
    five->listen("x", [&](Event&) { ++listened; });
    // Runs while the answers of the first packet are being handed out; the one for service 9 is
    // still waiting.
    five->then = [&] {
        connection->disconnect();
        connection->connect();
        service(6)->call();
    };
    five->call(1);
    service(9)->call(2);
    turn(5);
    EXPECT_EQ(heard, "5:0:1;6:0:0;") << "the remaining answers of the old session must be dropped";
    EXPECT_EQ(errors, "");
    EXPECT_TRUE(packets.back().starts_with(R"({"sn":1,)"));
    // Disconnecting has also removed the listeners of the old session's service.
    five->dispatch("x");
    EXPECT_EQ(listened, 0);

    connection->disconnect();
    connection->call(5);
    turn(2);
    EXPECT_EQ(errors, "ioError:JSONConnection is disconnection.;");
}

TEST_F(ConnectionTest, InDebugModeServicesAnswerThemselves) {
    // This connection replaces the one from SetUp(), before any service is registered.
    connection = make<JSONConnection>("https://game/gateway.php", true);
    connection->connect();
    auto five = service(5);
    // An empty callback counts as none, so the command below ends in a warning.
    connection->registerCallback(6, {});
    connection->call(6, 1);
    five->call(2);
    // The answer comes after about half a second: not yet at 0.4, but by 0.6.
    engine.advance(0.4);
    EXPECT_EQ(heard, "");
    engine.advance(0.2);
    EXPECT_EQ(heard, "5:0:[2];");
    EXPECT_EQ(log("warning"), std::vector<std::string>{"[warning] none service , cmd = 6"});
    EXPECT_TRUE(packets.empty());
    five->call(3);
    engine.advance(0.6);
    EXPECT_EQ(heard, "5:0:[2];5:0:[3];");
}

TEST_F(ConnectionTest, SendsCommandsFromTheConsole) {
    service(5);
    Console::callCommand("call", "5", "{\"a\":1}");
    // This JSON is incomplete, so the command must not reach the service.
    Console::callCommand("call", "5", "{\"token\":\"secret\"");
    turn(2);
    EXPECT_EQ(heard, R"(5:0:{"a":1};)");
    http.hold = true;
    Console::callCommand("sendpackage", R"({"sn":1,"cmds":[{"cid":5,"data":2}]})");
    // The package before is still unanswered, so this one is refused with a warning and not kept
    // for later.
    Console::callCommand("sendpackage", "{}");
    EXPECT_EQ(log("warning"), std::vector<std::string>{"[warning] connection is busy, try it later."});
    http.hold = false;
    turn(2);
    EXPECT_EQ(heard, R"(5:0:{"a":1};5:0:2;)");
}

TEST_F(ConnectionTest, BuildsMultipartUploads) {
    const std::string boundary = UploadPostHelper::getBoundary();
    EXPECT_EQ(boundary.size(), 32u);
    EXPECT_EQ(boundary.find_first_not_of("abcdefghijklmnopqrstuvwxy"), boundary.npos);
    // The second name holds a quote and a line break, which would end the header early. They must
    // be written as %22, %0D and %0A.
    const Value fields = Value::object({{"ssid", "s"}, {"a\"\r\nb", "v"}});
    const std::string body = UploadPostHelper::getPostData({.fileName = "sch\xC3\xB6n\".jpg",
                                                            .bytes = "\xFF\xD8",
                                                            .uploadDataFieldName = "source",
                                                            .parameters = fields});
    std::string expected;
    // The file's name is escaped only inside the header; as the value of "Filename" it stays as it
    // is, and the UTF-8 bytes are kept in both places. The file's own part ends with one more line
    // break than the others.
    for (const char* part :
         {"\"ssid\"\r\n\r\ns", "\"a%22%0D%0Ab\"\r\n\r\nv", "\"Filename\"\r\n\r\nsch\xC3\xB6n\".jpg",
          "\"source\"; filename=\"sch\xC3\xB6n%22.jpg\"\r\nContent-Type: application/octet-stream"
          "\r\n\r\n\xFF\xD8\r\n",
          "\"Upload\"\r\n\r\nSubmit Query"})
        expected += "--" + boundary + "\r\nContent-Disposition: form-data; name=" + part + "\r\n";
    EXPECT_EQ(body, expected + "--" + boundary + "--");
    // The value is constant here, but its copy in the arguments shares the same object, so the
    // added entry shows up in it.
    EXPECT_TRUE(fields.has("Filename")) << "the file's name must be added to the caller's parameters";
}
