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

/// Everything that the server decides, without the network: packets in, answers out.
///
/// All of a packet is one transaction, which is finished before its answer leaves. What a player has is in his
/// record alone; whatever else is kept in memory can be made again from it.
class Casino {
public:
    struct Setup {
        std::filesystem::path pack, accounts;
        std::string password; ///< which every client sends along
        Random random = Random::unpredictable();
        NewPlayer newPlayer = {};
        std::function<double()> clock = {}; ///< seconds since 1970; the system's when there is none
        /// Carried by every proof of the stand-ins for the social network and Google; see renewProofs().
        std::string standInSecret = {};
        Value standIns = {}; ///< as in the settings
    };
    explicit Casino(Setup setup);

    struct Answer {
        std::string body;
        double delay = 0;  ///< seconds
        bool lost = false; ///< the connection ends instead
    };
    Answer answer(std::string_view packet);

    /// Whose session it is; empty when there is none of that token and session id.
    std::string whose(const std::string& token, const std::string& sid);
    std::string whose(const std::string& token); ///< for the announcement board, which is told no session id

    /// What the announcement board shows everybody: [8, picture, colour, name, text, image, milliseconds].
    std::function<void(const Value& message)> announce = [](const Value&) {};
    void announceWin(const Player& player, const std::string& text);
    /// Something that one of the house's own guests has won.
    void announceGuest();

    // --- for the commands
    double now() const { return _setup.clock(); }
    Seat& seat(const std::string& uid, int machine); ///< made when the player sat elsewhere, or nowhere
    void leave(const std::string& uid) { _seats.erase(uid); }
    /// Puts a letter into the mailbox of a player whose command this is not. An unknown uid gets none.
    void send(const std::string& uid, const Value& letter);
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
    /// The last one in each session, should its packet come again. They can hold tokens, which are stored
    /// nowhere.
    std::unordered_map<std::string, Value> _answers;
};

/// Thrown by a command that refuses: its error code, and what the client is told with it. What the command has
/// done until then is undone.
struct Refusal {
    int code;
    Value data = {};
};

/// One command of a player who is signed in.
struct Call {
    Casino& casino;
    Player& player;
    const Value& data;

    Seat& seat() const; ///< refuses when the player sits at no machine
};
using Command = Value (*)(const Call&);

// --- the commands by subject; each is one line of the table in Casino.cpp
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
