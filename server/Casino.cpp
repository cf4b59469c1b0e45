#include "server/Casino.h"

#include "base/Json.h"
#include "base/Log.h"
#include "definition/CommandId.h"
#include "definition/LetterKind.h"
#include "definition/PacketError.h"
#include "server/Secrets.h"

#include <chrono>
#include <stdexcept>

namespace dunmire::server {

namespace {

constexpr double SESSION_LASTS = 90 * DAY;

enum LoginError { WRONG_PASSWORD = 1001, SESSION_OVER = 1002, NOBODY = 1003, SIGN_IN_FIRST = 1004 };

Value ignore(const Call&) { return Value::object(); }

struct Entry {
    int id;
    Command run;
};
/// Commands that need a session. `ignore` answers a command without doing anything.
constexpr Entry COMMANDS[] = {
    {CommandId::SYSTEM_MAIL, commands::mail},
    {CommandId::CONSUME_JACKPOT_COLLECTION, commands::consumeItem},
    {CommandId::SYSTEM_REWARD, commands::systemReward},
    {CommandId::FAN_GIFT, commands::redeemFanGift},
    {CommandId::SHARE_GIFT, commands::redeemShareGift},
    {CommandId::CREATE_SHARE_GIFT, commands::createShareGift},
    {CommandId::ROTARY_TABLE, commands::turnWheel},
    {CommandId::EXCHANG_JACKPOT, commands::exchangeSymbols},
    {CommandId::NOTIFICATION_GIFT, commands::redeemNotificationGift},
    {CommandId::QUERY_WEEKLY_QUEST, commands::weeklyMissions},
    {CommandId::QUERY_DAILY_QUEST, commands::dailyMissions},
    {CommandId::QUERY_DAILY_JACKPOT, commands::dailyJackpots},
    {CommandId::AD_REWARD, commands::watchAdvert},
    {CommandId::QUERY_USER_DATA, commands::userData},
    {CommandId::QUERY_USER_NAME, commands::userName},
    {CommandId::QUERY_USER_ICON, commands::userPicture},
    {CommandId::QUERY_USER_FRIENDS, commands::friends},
    {CommandId::ADD_AS_USER_FRIENDS, commands::addFriends},
    {CommandId::SEND_USER_FRIEND_GIFT, commands::sendGifts},
    {CommandId::DELETE_USER_FRIENDS, commands::removeFriends},
    {CommandId::QUERY_SLOT, commands::queryMachines},
    {CommandId::ENTER_SLOT, commands::enterMachine},
    {CommandId::EXIT_SLOT, commands::leaveMachine},
    {CommandId::QUERY_RANK, commands::ranking},
    {CommandId::TOURNAMET, commands::tournament},
    {CommandId::ENTER_LOBBY, commands::enterLobby},
    {CommandId::SPIN, commands::spin},
    {CommandId::QUERY_JACKPOT, commands::queryJackpot},
    {CommandId::EXIT_BONUS_GAME, commands::endBonus},
    {CommandId::PERMANENT_QUEST_REWARD, commands::collectQuest},
    {CommandId::GOOGLE_PLAY_PURCHASE, commands::purchase},
};

Command commandOf(int id) {
    const auto found = std::ranges::find(COMMANDS, id, &Entry::id);
    return found == std::end(COMMANDS) ? ignore : found->run;
}

double systemClock() {
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

}

Casino::Casino(Setup setup)
    : tables(setup.pack), random(setup.random), rules(tables, random), database(setup.accounts),
      _setup(std::move(setup)) {
    if (!_setup.clock) _setup.clock = systemClock;
    database.transaction([this] {
        const Value sessions = database.all("session");
        for (const auto& [key, session] : sessions.entries())
            if (session.get<double>("used") + SESSION_LASTS < now()) database.remove("session", key);
        renewProofs();
    });
}

Seat& Casino::seat(const std::string& uid, int machine) {
    auto& seat = _seats[uid];
    if (!seat || seat->machine->id() != machine) seat = std::make_unique<Seat>(tables, random, machine);
    return *seat;
}

Seat& Call::seat() const {
    constexpr int AT_NO_MACHINE = 201001;
    const int machine = player.part("visit").get<int>("slot");
    if (machine == 0) throw Refusal{AT_NO_MACHINE};
    return casino.seat(player.uid, machine);
}

std::unique_ptr<Player> Casino::load(const std::string& uid) {
    Value record = this->record(uid);
    if (record.isNone()) return nullptr;
    auto player = std::make_unique<Player>(rules, uid, std::move(record), now());
    player->keepLevel();
    player->forgetFuture();
    return player;
}

void Casino::change(Player& present, const std::string& uid, const std::function<void(Player&)>& change) {
    if (uid == present.uid) return change(present);
    const auto player = load(uid);
    if (!player) return;
    change(*player);
    database.put("player", uid, player->record);
}

std::string Casino::whose(const std::string& token) {
    return database.get("session", fingerprint(token))["uid"].text();
}

std::string Casino::whose(const std::string& token, const std::string& sid) {
    const Value session = database.get("session", fingerprint(token));
    return session["sid"].text() == fingerprint(sid) ? session["uid"].text() : std::string();
}

void Casino::announceWin(const Player& player, const std::string& text) {
    // delay in milliseconds, because the winner's reels still turn, and the board must not reveal the result
    constexpr int MILLISECONDS = 15000;
    announce(Value::list({8, player.record["icon"], "#F5DC2B", player.name(), text + "!", "", MILLISECONDS}));
}

// --- packets

Casino::Answer Casino::answer(std::string_view text) {
    Answer answer;
    auto packet = parseJson(text);
    Value reply;
    try {
        reply = packet ? answerAll(*packet) : Value::object({{"error", DAMAGED_PACKET}});
    } catch (const std::exception& error) {
        // the transaction was rolled back, so no command of the packet has had an effect
        logError(fmt::format("a packet failed and was rolled back: {}", error.what()));
        reply = Value::object({{"error", OUR_FAULT}});
    }
    reply.set("sn", packet ? (*packet)["sn"] : Value());
    answer.body = toJson(reply);
    if (!packet) return answer;
    answer.isPlayers = !whose((*packet)["token"].text(), (*packet)["sid"].text()).empty();

    for (const Value& command : (*packet)["cmds"].items()) {
        const auto fault = faults.take(command.get<int>("cid"), Faults::Stage::answer);
        if (!fault) continue;
        if (fault->kind == Faults::Kind::late) answer.delay = fault->number;
        if (fault->kind == Faults::Kind::garbage) answer.body = "<html><body>Bad gateway</body></html>";
        if (fault->kind == Faults::Kind::drop) answer.lost = true;
    }
    return answer;
}

Value Casino::answerAll(const Value& packet) {
    Value reply;
    std::string answered; // the session whose answer is stored
    std::unique_ptr<Player> player;
    database.transaction([&] {
        const int number = packet.get<int>("sn");
        const std::string key = packet["token"].isText() ? fingerprint(packet["token"].text()) : "";
        Value session;
        if (!key.empty()) {
            session = database.get("session", key);
            const bool isOwn = session["sid"].text() == fingerprint(packet["sid"].text());
            if (!isOwn) {
                reply = Value::object({{"error", session.isNone() ? NO_SUCH_SESSION : SESSION_REPLACED}});
                return;
            }
            // If a connection breaks before the answer arrives, the client's network library can send the
            // packet again. The commands are carried out once; the second packet gets the stored answer.
            if (session.get<int>("sn") >= number) {
                const auto last = _answers.find(key);
                const bool isLast = session.get<int>("sn") == number && last != _answers.end();
                reply = isLast ? last->second : Value::object({{"error", OLD_PACKET}});
                return;
            }
            if (session.get<bool>("replaced")) {
                reply = Value::object({{"error", SESSION_REPLACED}});
                return;
            }
            player = load(session["uid"].text());
        }

        Value answers = Value::list();
        for (const Value& command : packet["cmds"].items()) answers.push(answerOne(player, command));
        reply = Value::object({{"error", 0}, {"cmds", answers}});

        if (player) database.put("player", player->uid, player->record);
        if (session.isNone()) return;
        // read the session again, because a login in this packet may have replaced it
        session = database.get("session", key);
        session.set("sn", number);
        session.set("used", now());
        database.put("session", key, session);
        answered = key;
    });
    if (!answered.empty()) _answers[answered] = reply;
    return reply;
}

Value Casino::answerOne(std::unique_ptr<Player>& player, const Value& command) {
    const int id = command.get<int>("cid");
    Value reply = Value::object({{"cid", id}, {"error", 0}});
    if (const auto fault = faults.take(id, Faults::Stage::command)) {
        reply.set("error", fault->number);
        reply.set("data", fault->data);
        return reply;
    }
    const Value before = player ? player->record.clone() : Value();
    try {
        database.transaction([&] {
            const Value& data = command["data"];
            if (id == CommandId::CHECK_SERVER_STATUS)
                reply.set("data", Value::object());
            else if (id == CommandId::LOGIN)
                reply.set("data", signIn(player, data));
            else if (!player)
                throw Refusal{SIGN_IN_FIRST};
            else if (id == CommandId::LOGIN_AGAIN)
                reply.set("data", bindAccount(*player, data));
            else
                reply.set("data", commandOf(id)({.casino = *this, .player = *player, .data = data}));
        });
    } catch (const Refusal& refusal) {
        if (player && !before.isNone()) player->record = before;
        reply.set("error", refusal.code);
        reply.set("data", refusal.data);
    }
    return reply;
}

// --- accounts and sessions

static constexpr std::string_view STAND_IN = "stand-in-";

static std::string keyOf(int type, std::string_view proof) {
    return fingerprint(fmt::format("{}:{}", type, proof));
}

/// The key by which an account is found again: a device id, or a profile of the social network or of Google.
/// All users of this computer know the profiles of the stand-ins, so a stand-in's proof is valid only with this
/// installation's secret.
std::string Casino::identity(const Value& data, const char* proof) const {
    const std::string& id = data[proof].text();
    const std::string& secret = _setup.standInSecret;
    if (id.empty() || (!secret.empty() && id.starts_with(STAND_IN) && !id.ends_with("-" + secret)))
        throw Refusal{NOBODY};
    return keyOf(data.get<int>("type"), id);
}

/// Binds accounts that were bound by a proof without the secret to the proof with the secret.
void Casino::renewProofs() {
    if (_setup.standInSecret.empty()) return;
    for (const auto& [type, profile] : {std::pair(2, "socialProfile"), {3, "googleProfile"}}) {
        const std::string old = std::string(STAND_IN) + _setup.standIns[profile]["id"].text();
        const Value account = database.get("identity", keyOf(type, old));
        if (account.isNone()) continue;
        database.remove("identity", keyOf(type, old));
        database.put("identity", keyOf(type, old + "-" + _setup.standInSecret), account);
    }
}

static std::string guestName(const std::string& uid) { return "Guest " + uid; }

/// Takes over name and picture of the profile.
static void introduce(Player& player, const Value& data) {
    for (const char* fact : {"name", "icon"})
        if (!data[fact].text().empty()) player.record.set(fact, data[fact]);
}

/// Starts the player's only session, because two clients would share one visit to a machine. The old session's
/// token can still sign in, because the answer that contains the new token may get lost.
Value Casino::startSession(const std::string& uid, std::string token) {
    const Value sessions = database.all("session");
    for (const auto& [key, other] : sessions.entries()) {
        if (other["uid"].text() != uid || other.get<bool>("replaced")) continue;
        Value replaced = other;
        replaced.set("replaced", true);
        database.put("session", key, replaced);
    }
    if (token.empty()) token = newSecret();
    const std::string sid = newSecret();
    database.put("session", fingerprint(token),
                 Value::object({{"uid", uid}, {"sid", fingerprint(sid)}, {"sn", 0}, {"used", now()}}));
    return Value::object({{"uid", uid}, {"ssid", sid}, {"token", token}});
}

/// Signs a player in. The commands that follow in the packet are this player's, unless the packet belongs to
/// another player's session: then they are still that player's.
Value Casino::signIn(std::unique_ptr<Player>& player, const Value& data) {
    constexpr int STORED_SESSION = 1;
    if (player) database.put("player", player->uid, player->record);
    const auto goOn = [&](const std::string& uid) { player = load(player ? player->uid : uid); };
    if (data.get<int>("type") == STORED_SESSION) {
        // the old token stays valid, in case this answer gets lost
        const std::string uid = whose(data["token"].text());
        if (uid.empty() || uid != data["uid"].text()) throw Refusal{SESSION_OVER};
        goOn(uid);
        return startSession(uid, data["token"].text());
    }

    if (data["password"] != Value(_setup.password)) throw Refusal{WRONG_PASSWORD};
    const std::string key = identity(data, "id");
    std::string uid = database.get("identity", key)["uid"].text();
    const bool isNew = uid.empty();
    if (isNew) {
        uid = createPlayer(data["inviter"].text());
        database.put("identity", key, Value::object({{"uid", uid}}));
    }
    // profiles of the social network and of Google have names, so the player is no guest any more
    if (const auto known = load(uid); known->name() == guestName(uid)) {
        introduce(*known, data);
        database.put("player", uid, known->record);
    }
    goOn(uid);
    Value session = startSession(uid);
    if (isNew) session.set("new", true);
    return session;
}

std::string Casino::createPlayer(const std::string& inviter) {
    constexpr int FIRST = 1001, INVITATION = 106;
    const int number = database.get("counter", "players").get<int>("last", FIRST - 1) + 1;
    database.put("counter", "players", Value::object({{"last", number}}));
    const std::string uid = std::to_string(number);
    NewPlayer start = _setup.newPlayer;
    start.name = guestName(uid);
    start.icon = "guest.png"; // the game contains this picture
    Player guest(rules, uid, Player::create(rules, start, now()), now());
    if (!record(inviter).isNone()) {
        const double coins = rules.getData("sns")[std::to_string(INVITATION)].get<double>("reward");
        change(guest, inviter,
               [&](Player& host) { host.addMail(Value::list({LetterKind::INVITED, uid, coins})); });
        guest.addMail(Value::list({LetterKind::WELCOME, inviter, coins}));
    }
    database.put("player", uid, guest.record);
    return uid;
}

/// Binds the account to a profile, by which the player can sign in from then on. If the profile belongs to
/// another account already, the client is told that account's id, and signs in to it.
Value Casino::bindAccount(Player& player, const Value& data) {
    const std::string key = identity(data, "token");
    const std::string known = database.get("identity", key)["uid"].text();
    if (!known.empty()) return startSession(known);
    database.put("identity", key, Value::object({{"uid", player.uid}}));
    introduce(player, data);
    return startSession(player.uid);
}

}
