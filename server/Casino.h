#pragma once
#include "base/Random.h"
#include "server/Database.h"
#include "server/Faults.h"
#include "server/Player.h"
#include "server/Seat.h"
#include "server/Tables.h"

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>

namespace dunmire::server {

/// All decisions of the server, without the network: it reads packets and writes answers.
///
/// Each packet is one transaction, which is committed before the answer is sent. A player's possessions are
/// stored only in the player's record. All other data in memory can be created again from the records.
class Casino {
public:
    struct Setup {
        std::filesystem::path pack, accounts;
        std::string password; ///< required from every client
        Random random = Random::unpredictable();
        NewPlayer newPlayer = {};
        std::function<double()> clock = {}; ///< seconds since 1970; default: the system's clock
        /// Part of every valid proof of the stand-ins for the social network and Google; see renewProofs().
        std::string standInSecret = {};
        Value standIns = {}; ///< the stand-ins' part of the settings
    };
    explicit Casino(Setup setup);

    struct Answer {
        std::string body;
        double delay = 0;       ///< delay of the answer in seconds
        bool lost = false;      ///< true: the connection is closed without an answer
        bool isPlayers = false; ///< the packet belongs to a session
    };
    Answer answer(std::string_view packet);

    /// The player id of a session; empty if token and session id do not match a session.
    std::string whose(const std::string& token, const std::string& sid);
    /// For the announcement board, whose clients send no session id.
    std::string whose(const std::string& token);

    /// Shows a message on all announcement tickers: [8, picture, colour, name, text, image, milliseconds].
    std::function<void(const Value& message)> announce = [](const Value&) {};
    void announceWin(const Player& player, const std::string& text);
    /// Announces a win of one of the invented players.
    void announceGuest();

    // --- functions for the commands
    double now() const { return _setup.clock(); }
    Seat& seat(const std::string& uid, int machine); ///< created if the player has no seat at this machine
    void leave(const std::string& uid) { _seats.erase(uid); }
    /// Changes the account of any player. `present` is the player whose command runs. If the uid is unknown,
    /// nothing happens.
    void change(Player& present, const std::string& uid, const std::function<void(Player&)>& change);
    /// Another player's record, or none.
    Value record(std::string_view uid) { return database.get("player", uid); }

    Tables tables;
    Random random;
    Rules rules;
    Database database;
    Faults faults;

private:
    Value answerAll(const Value& packet);
    Value answerOne(std::unique_ptr<Player>& player, const Value& command);
    Value signIn(std::unique_ptr<Player>& player, const Value& data);
    Value bindAccount(Player& player, const Value& data);
    Value startSession(const std::string& uid, std::string token = {});
    std::string identity(const Value& data, const char* proof) const;
    void renewProofs();
    std::string createPlayer(const std::string& inviter);
    std::unique_ptr<Player> load(const std::string& uid);

    Setup _setup;
    std::unordered_map<std::string, std::unique_ptr<Seat>> _seats;
    /// The last answer of each session, in case the client sends its packet again. Answers can contain tokens,
    /// so they are never written to the database.
    std::unordered_map<std::string, Value> _answers;
};

/// Exception of a command that refuses a request: the error code, and data for the client. The command's
/// changes are rolled back.
struct Refusal {
    int code;
    Value data = {};
};

/// A command of a signed-in player.
struct Call {
    Casino& casino;
    Player& player;
    const Value& data;

    Seat& seat() const; ///< throws a Refusal if the player is at no machine
};
using Command = Value (*)(const Call&);

// --- commands by subject; each has a line in the table of Casino.cpp
namespace commands {
// Spins.cpp
Value spin(const Call&);
// Machines.cpp
Value queryMachines(const Call&);
Value enterMachine(const Call&);
Value leaveMachine(const Call&);
Value queryJackpot(const Call&);
Value endBonus(const Call&);
Value enterLobby(const Call&);
// Quests.cpp
Value collectQuest(const Call&);
Value exchangeSymbols(const Call&);
Value consumeItem(const Call&);
Value weeklyMissions(const Call&);
Value dailyMissions(const Call&);
Value dailyJackpots(const Call&);
// Rewards.cpp
Value mail(const Call&);
Value systemReward(const Call&);
Value turnWheel(const Call&);
Value watchAdvert(const Call&);
Value purchase(const Call&);
// Guests.cpp
Value redeemFanGift(const Call&);
Value redeemShareGift(const Call&);
Value redeemNotificationGift(const Call&);
Value createShareGift(const Call&);
Value userData(const Call&);
Value userName(const Call&);
Value userPicture(const Call&);
Value friends(const Call&);
Value addFriends(const Call&);
Value sendGifts(const Call&);
Value removeFriends(const Call&);
Value ranking(const Call&);
Value tournament(const Call&);
}

}
