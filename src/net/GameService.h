#pragma once
#include "base/Scope.h"
#include "net/OfflineCasino.h"
#include "orvo/engine/net/Service.h"

#include <string>

namespace dunmire {

class GameServices;
class UserData;

/// Values that the commands need from the program.
struct ServiceSurroundings {
    GameServices& services;
    UserData& user;
    std::string version = {};   ///< the program's version label
    std::string password = {};  ///< the server requires it from every client; never log it
    OfflineCasino offline = {}; ///< answers in place of the game server in offline mode
};

/// Error code and data of an answer, for listeners that need both.
class ServiceResult : public Object {
public:
    ServiceResult(int error, Value data) : error(error), data(std::move(data)) {}
    const int error;
    const Value data;
};

/// A command of the game. A table in GameService.cpp says how each answer is dispatched. A command that needs
/// more than that overrides onResult().
class GameService : public Service {
public:
    GameService(int cmdId, ServiceSurroundings& surroundings);
    /// The last three digits of the error code of a time-out; the first are the command's number.
    static constexpr int TIMED_OUT = 200;
    void onResult(int error, const Value& data) override;
    /// Answers without a game server: spins by SpinService, all other commands by OfflineCasino.
    Value getDebugData(const Value& data) override;

protected:
    /// Starts the time-out. When it ends without an answer, onResult() gets an error, for example 201200.
    void call(const Value& data) override;
    /// Sends the command with its data, default 0. Returns the service, so that listeners can be added.
    Service& request(const Value& data = 0) {
        call(data);
        return *this;
    }
    void showError(int error); ///< shows a message after which the player must leave the game
    void logFailure(std::string_view what, int error, const Value& data);

    ServiceSurroundings& _around;

private:
    Scope _patience;
};

}
