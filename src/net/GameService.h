#pragma once
#include "base/Scope.h"
#include "orvo/engine/net/Service.h"

#include <string>

namespace dunmire {

class GameServices;
class UserData;

/// What the commands take from the program around them.
struct ServiceSurroundings {
    GameServices& services;
    UserData& user;
    std::string version = {};  ///< the program's version label
    std::string password = {}; ///< which the server expects of every client
};

/// The error code and the data of an answer, for events whose listeners need both.
class ServiceResult : public Object {
public:
    ServiceResult(int error, Value data) : error(error), data(std::move(data)) {}
    const int error;
    const Value data;
};

/// A command of the game. What becomes of its answer is a line of one table (GameService.cpp); commands with
/// more to it than that override onResult.
class GameService : public Service {
public:
    GameService(int cmdId, ServiceSurroundings& surroundings);
    void onResult(int error, const Value& data) override;
    /// Without a game server, a command gets its row of the table "offline"; spins are played (see
    /// SpinService).
    Value getDebugData(const Value& data) override;

protected:
    /// If the player waits for the answer and none comes, the service answers itself, with the command's number
    /// and 200 as the error, as 201200.
    void call(const Value& data) override;
    /// Sends the data, 0 without any, and returns the service, for its listeners.
    Service& request(const Value& data = 0) {
        call(data);
        return *this;
    }
    void showError(int error); ///< a message after which the player can only leave the game
    void logFailure(std::string_view what, int error, const Value& data);

    ServiceSurroundings& _around;

private:
    Scope _patience;
};

}
