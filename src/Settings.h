#pragma once
#include "base/Result.h"
#include "base/Value.h"

#include <string>

namespace dunmire {

class Files;

/// What differs from one installation to the next: where the servers are, and what the device's services
/// answer on a machine that has none. settings.json lies beside the program; the command line and tests put
/// single values in its place.
class Settings {
public:
    explicit Settings(Value values = Value::object()) : _values(std::move(values)) {}
    static Result<Settings> read(Files& files);
    /// "--gateway=host/path" and the like; what is not of this form is an error.
    Status readArguments(int count, char** arguments);

    void set(std::string_view name, Value value) { _values.set(name, std::move(value)); }
    const Value& operator[](std::string_view name) const { return _values[name]; }

    const std::string& version() const { return text("version"); } ///< the program's version label
    const std::string& resourceUrl() const { return text("resourceUrl"); }
    const std::string& gateway() const { return text("gateway"); } ///< without "https://", as the next
    const std::string& developmentGateway() const { return text("developmentGateway"); }
    const std::string& appLink() const { return text("appLink"); }
    const std::string& storeUrl() const { return text("storeUrl"); }
    const std::string& imageUrl() const { return text("imageUrl"); }
    const std::string& boardUrl() const { return text("boardUrl"); }
    /// Of the feedback form; the player's id is appended.
    const std::string& feedbackUrl(bool isChinese) const {
        return text(isChinese ? "feedbackUrlChinese" : "feedbackUrl");
    }
    /// The public key of the device's store, with which it signs purchases.
    const std::string& googlePlayKey() const { return text("googlePlayKey"); }
    /// Names of the game at Google's sign-in: as an iOS app, and as the server that checks the tokens.
    const std::string& googleIosClient() const { return text("googleIosClient"); }
    const std::string& googleServerClient() const { return text("googleServerClient"); }
    const std::string& adUnit() const { return text("adUnit"); } ///< the place for rewarded videos
    const std::string& clientPassword() const { return text("clientPassword"); } ///< never for a log

private:
    const std::string& text(std::string_view name) const { return _values[name].text(); }
    Value _values;
};

}
