/*
 * Checks both ways of keeping secrets out of logged data. redact() works on parsed values and
 * leaves out secret fields, while redactText() works on any text, even damaged JSON, and puts ***
 * in place of the secret. Each case pairs an input with the exact result, so the order of the
 * remaining keys counts too.
 */
#include "base/Redact.h"
#include "base/Json.h"

using namespace dunmire;

TEST(Redact, RemovesSecretsFromValues) {
    // Whether a field goes can depend on its neighbours: "id" is dropped beside type 2 when it is
    // "access" but stays when it is "friend". JSON inside a string is masked as text instead.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"sn":1,"token":"t","cmds":[{"cid":5,"data":{"password":"p","a":1}}]})",
         R"({"sn":1,"cmds":[{"cid":5,"data":{"a":1}}]})"},
        {R"({"cid":1,"data":{"type":2,"id":"access"}})", R"({"cid":1,"data":{"type":2}})"},
        {R"({"cid":1,"data":{"type":8,"id":"device"}})", R"({"cid":1,"data":{"type":8}})"},
        {R"([{"cid":21,"data":"gift"},{"cid":23,"data":102},{"cid":52,"data":"7"}])",
         R"([{"cid":21},{"cid":23,"data":102},{"cid":52,"data":"7"}])"},
        {R"({"share_gift":"g","idToken":"i","target_url":"https://x/?fan_gift=g","inviter":"7"})",
         R"({"inviter":"7"})"},
        {R"({"cid":56,"data":{"type":2,"id":"friend"}})", R"({"cid":56,"data":{"type":2,"id":"friend"}})"},
        {R"({"mail":"{\"purchaseToken\":\"p\",\"orderId\":1}"})",
         R"({"mail":"{\"purchaseToken\":***,\"orderId\":1}"})"},
        {R"({"productId":"coins","signature":"s","signedData":"{\"orderId\":1}"})", R"({"productId":"coins"})"},
    };
    for (auto [given, shown] : cases) {
        Value value = *parseJson(given);
        EXPECT_EQ(toJson(redact(value)), shown);
        // Objects are shared between Values, so a redact() that edited in place would show up
        // here.
        EXPECT_EQ(toJson(value), given) << "the original is unchanged";
    }
}

TEST(Redact, MasksSecretsInText) {
    // The mask replaces the quotes as well, at any depth of escaping shown here, and a string cut
    // off before its closing quote is masked to the end. The word "token" as a value is left
    // alone.
    const std::pair<const char*, const char*> cases[] = {
        {R"(bad {"token" : "a\"b", "x":1)", R"(bad {"token" : ***, "x":1)"},
        {R"(/call 1 {\"token\":\"a\\\"b\",\"y\":2})", R"(/call 1 {\"token\":***,\"y\":2})"},
        {R"({"type":2,"id":"access","password":"p"})", R"({"type":2,"id":***,"password":***})"},
        {R"({"token":"cut in the mid)", R"({"token":***)"},
        {R"({"id":7,"name":"token"})", R"({"id":7,"name":"token"})"},
        {R"([{"productId":"coins","receipt":"r"}])", R"([{"productId":"coins","receipt":***}])"},
        {"https://x/?share_gift=g&page=2&access_token=t", "https://x/?share_gift=***&page=2&access_token=***"},
    };
    for (auto [given, shown] : cases) EXPECT_EQ(redactText(given), shown);
}
