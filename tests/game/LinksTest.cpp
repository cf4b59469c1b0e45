/*
 * Feeds start links to the parameter parser and follows gift tokens from the link to the request
 * that redeems them. Parameters gather in Qel::parameters(), while gift tokens are moved out into
 * lists in Qel::snsData(). Both outlive a single call, so a test clears them or counts on what
 * came before. The last test runs a whole client against a simulated casino.
 */
#include "InvokeParameterProcess.h"
#include "SNSData.h"
#include "base/Log.h"
#include "datas/UserData.h"
#include "orvo/engine/debug/Console.h"
#include "tests/support/Casino.h"
#include "tests/support/Content.h"

using namespace dunmire;

namespace {

struct Links : Game {
    std::string parameters() { return toJson(Qel::parameters()); }
};

}

TEST_F(Links, AddStartParameters) {
    struct Case {
        const char *url, *parameters;
    };
    // Plain values stay encoded and end at a second "=", so c=2=3 gives "2"; a name without "="
    // gives null. Nested links are decoded and replaced by their own parameters: %2541 becomes %41
    // and then "A". Broken JSON, escapes or UTF-8 cost only the parameter concerned, and the
    // others remain.
    for (auto [url, parameters] : {
             Case{"https://x/?a=1&b=%20&c=2=3&d", R"({"a":"1","b":"%20","c":"2","d":null})"},
             {"a=1", R"({"a":"1"})"},
             {"?al_applink_data=%7B%22a%22%3A1%2C%22target_url%22%3A%22https%253A%2F%2Fx%3Fb%3D2%26c%3D%2541%"
              "22%7D",
              R"({"a":1,"b":"2","c":"A"})"},
             {"?target_url=app%3A%2F%2F%3Fb%3D2&c=3", R"({"c":"3","b":"2"})"},
             {"?al_applink_data=%7B&target_url=%zz&a=1", R"({"a":"1"})"},
             {"?al_applink_data=%", "{}"},
             {"?share_gift=\xFF&a=1&target_url=%3Fb%3D%FF%26c%3D3&al_applink_data=%7B%22b%22%3A%22%C3%22%7D",
              R"({"a":"1","c":"3"})"},
         }) {
        // Parameters add up from call to call, so each case starts empty.
        Qel::parameters() = Value::object();
        InvokeParameterProcess().setParameters(url);
        EXPECT_EQ(parameters, this->parameters()) << url;
    }
}

TEST_F(Links, AGiftTokenIsTakenOnce) {
    std::string log;
    LogSink before = setLogSink([&](std::string_view, std::string_view text) { log += text; });
    InvokeParameterProcess().setParameters(
        "?share_gift=secret1&a=1&x_token=secret2&target_url=%3Ffan_gift%3Dsecret3");
    // The sink refers to the local log, so it must be replaced before the test ends.
    setLogSink(before);
    EXPECT_EQ(log.find("secret"), log.npos) << log;
    using Tokens = SNSData::Tokens;
    // Emptying the list plays the part of redeeming. The same token must not enter it again
    // afterwards.
    EXPECT_EQ(std::exchange(Qel::snsData().shareGift, {}), Tokens{"secret1"});
    EXPECT_FALSE(Qel::parameters().has("share_gift"));

    InvokeParameterProcess().setParameterPayload(*parseJson(R"({"share_gift": "secret1", "fan_gift": 77})"));
    EXPECT_EQ(Qel::snsData().shareGift, Tokens());
    EXPECT_EQ(Qel::parameters()["share_gift"].text(), "secret1") << "left where it is";
    EXPECT_EQ(Qel::snsData().fanGift, (Tokens{"secret3", "77"})) << "a second link takes nothing away";
    InvokeParameterProcess::takeGifts();
    EXPECT_EQ(Qel::snsData().shareGift, Tokens()) << "nor does the lobby take it a second time";
}

TEST(LinksOfPlayers, AreRedeemedAtOnceDuringASession) {
    Casino casino;
    Handset handset;
    Client client(casino, handset);
    casino.reply(2, "0", 1); // refuse the user data, so that the client stays at this step
    client.alert();
    client.press(0);
    casino.took();
    for (const char* link : {"https://x/?fan_gift=early", "https://x/?fan_gift=second"})
        Console::callCommand("appLink", link);
    client.wait(0.1);
    EXPECT_EQ(casino.took(), "") << "nobody is there yet";
    Qel::userData().setUID("u1");
    useContent("main", {"ui_common", "ui_pop_common"});
    Console::callCommand("appLink", "https://x/?notification_gift=late");
    client.wait(0.1);
    // Gifts of one kind go out one at a time: one 21 is sent now, together with 29, and the other
    // 21 only later.
    EXPECT_EQ(casino.took(), "21 29 ");
    client.wait(12);
    EXPECT_EQ(casino.took(), "21 ") << "the second gift follows the first";
    EXPECT_TRUE(Qel::snsData().fanGift.empty());
}
