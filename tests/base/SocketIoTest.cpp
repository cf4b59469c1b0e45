/*
 * Checks that Socket.IO packets are read from text and written back. Reading yields a kind, an
 * event's name and its data; packets the game has no use for become Kind::other, and damaged ones
 * are errors.
 */
#include "base/SocketIo.h"
#include "base/Json.h"

namespace dunmire {

using Kind = SocketIo::Kind;

TEST(SocketIo, ReadsAllKindsOfPackets) {
    struct Case {
        std::string_view text;
        Kind kind;
        std::string_view name, data;
    };
    // An event's data is the list of arguments without the name, so one argument that is a list
    // gives a list in a list. The 17 in "4217" is an acknowledgement id and appears in neither
    // name nor data. Namespaces and binary events count as other.
    for (const Case& c : std::initializer_list<Case>{
             {R"(0{"sid":"x","pingInterval":25000})", Kind::open, "", R"({"sid":"x","pingInterval":25000})"},
             {"2", Kind::ping, "", "null"},
             {"2probe", Kind::ping, "", "null"},
             {"40", Kind::connect, "", "null"},
             {R"(40{"sid":"y"})", Kind::connect, "", R"({"sid":"y"})"},
             {R"(42["msg",[2,"hi"]])", Kind::event, "msg", R"([[2,"hi"]])"},
             {R"(4217["login",{"uid":"1"},2])", Kind::event, "login", R"([{"uid":"1"},2])"},
             {R"(44{"message":"no"})", Kind::refused, "", R"({"message":"no"})"},
             {R"(42/admin,["msg"])", Kind::other, "", "null"},
             {R"(451-["file",{"_placeholder":true,"num":0}])", Kind::other, "", "null"},
             {"", Kind::other, "", "null"},
         }) {
        auto packet = SocketIo::read(c.text);
        ASSERT_TRUE(packet) << c.text << ": " << packet.error();
        EXPECT_EQ(packet->kind, c.kind) << c.text;
        EXPECT_EQ(packet->name, c.name) << c.text;
        EXPECT_EQ(toJson(packet->data), c.data) << c.text;
    }
    // An event needs an array that starts with a string, so "42[1]" and a bare "42" both fail.
    for (const char* damaged : {"42[\"msg\"", "42{}", "42[1]", "40{", "42"})
        EXPECT_FALSE(SocketIo::read(damaged)) << damaged;
}

TEST(SocketIo, WritesWhatItReads) {
    for (const char* text : {"2", "3", "40", "41", "1", R"(42["login",{"uid":"1","token":"t"}])",
                             R"(42["bye"])", R"(0{"sid":"x"})"})
        EXPECT_EQ(SocketIo::read(text)->write(), text);
    // The outer list holds the arguments, the inner one is the single argument.
    EXPECT_EQ(SocketIo::event("msg", Value::list({Value::list({2, "hi"})})).write(), R"(42["msg",[2,"hi"]])");
}

}
