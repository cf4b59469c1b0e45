#pragma once
#include "base/Result.h"
#include "base/Value.h"

#include <string>

namespace dunmire {

class Files;

/// Settings that differ between installations: addresses of the servers, and outcomes of the stand-ins. They
/// come from settings.json in the program's folder. The command line and tests replace single values.
class Settings {
public:
    explicit Settings(Value values = Value::object()) : _values(std::move(values)) {}
    static Result<Settings> read(Files& files);
    /// Reads "--gateway=host/path" and similar arguments. An argument of another form is an error.
    Status readArguments(int count, char** arguments);

    void set(std::string_view name, Value value) { _values.set(name, std::move(value)); }
    const Value& operator[](std::string_view name) const { return _values[name]; }

    const std::string& version() const { return text("version"); } ///< the program's version label
    const std::string& resourceUrl() const { return text("resourceUrl"); }
    const std::string& gateway() const { return text("gateway"); } ///< without "https://", like the next two
    const std::string& developmentGateway() const { return text("developmentGateway"); }
    const std::string& appLink() const { return text("appLink"); }
    const std::string& storeUrl() const { return text("storeUrl"); }
    const std::string& imageUrl() const { return text("imageUrl"); }
    const std::string& boardUrl() const { return text("boardUrl"); }
    /// Address of the feedback form; the player's id is appended.
    const std::string& feedbackUrl(bool isChinese) const {
        return text(isChinese ? "feedbackUrlChinese" : "feedbackUrl");
    }
    /// The store's public key, which verifies the signatures of purchases.
    const std::string& googlePlayKey() const { return text("googlePlayKey"); }
    /// The game's ids at Google's sign-in: for the iOS app, and for the server that verifies the tokens.
    const std::string& googleIosClient() const { return text("googleIosClient"); }
    const std::string& googleServerClient() const { return text("googleServerClient"); }
    const std::string& adUnit() const { return text("adUnit"); } ///< id of the advert space for rewarded videos
    const std::string& clientPassword() const { return text("clientPassword"); } ///< never for a log

private:
    const std::string& text(std::string_view name) const { return _values[name].text(); }
    Value _values;
};

}
