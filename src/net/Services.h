#pragma once
#include "base/Scope.h"
#include "definition/CommandId.h"
#include "net/GameService.h"

#include <vector>

namespace dunmire {

// One class for each command; it builds the command's data. Every sending function returns the service, so that
// listeners can be added at once, because the answer arrives in a later frame.

template <int ID>
class NumberedService : public GameService {
public:
    static constexpr int CMD_ID = ID;
    explicit NumberedService(ServiceSurroundings& surroundings) : GameService(ID, surroundings) {}
};

/// A command whose data is a single value or none.
template <int ID, typename... Data>
class PlainService : public NumberedService<ID> {
public:
    using NumberedService<ID>::NumberedService;
    Service& send(const Data&... data) { return this->request(Value(data)...); }
};

using QueryJackpotCollections = PlainService<CommandId::QUERY_JACKPOT_COLLECTIONS>;
using QueryMailTo = PlainService<CommandId::QUERY_MAIL_TO>;
using UpdateMailTo = PlainService<CommandId::UPDATE_MAIL_TO, Value>;                ///< a list of friends
using RotaryTableBonusService = PlainService<CommandId::ROTARY_TABLE, std::string>; ///< "daily" or "buy"
using AdRewardService = PlainService<CommandId::AD_REWARD>;
using QueryUserDataService = PlainService<CommandId::QUERY_USER_DATA>;
using QueryUserNameService = PlainService<CommandId::QUERY_USER_NAME, std::string>;
using QueryUserIconService = PlainService<CommandId::QUERY_USER_ICON, std::string>;
using QueryUserFriendService = PlainService<CommandId::QUERY_USER_FRIENDS>;
using AddAsFriendService = PlainService<CommandId::ADD_AS_USER_FRIENDS, Value>;          ///< social network ids
using SendUserFriendGiftService = PlainService<CommandId::SEND_USER_FRIEND_GIFT, Value>; ///< friends' ids
using ExitSlotService = PlainService<CommandId::EXIT_SLOT>;
using QueryRankService = PlainService<CommandId::QUERY_RANK, int>; ///< 1 today, 2 yesterday
using TournamentService = PlainService<CommandId::TOURNAMET>;
using EnterLobbyService = PlainService<CommandId::ENTER_LOBBY>;
using QueryJackpotService = PlainService<CommandId::QUERY_JACKPOT>;
using PermanentQuestRewardService = PlainService<CommandId::PERMANENT_QUEST_REWARD>;

/// Signs in. Modes: 2 social network, 3 Google, 8 device guest.
struct Identity {
    int type = 0;
    std::string id; ///< the device's id, or the token that proves the account
    std::string inviter = {}, email = {}, name = {}, picture = {};
};

class LoginService : public NumberedService<CommandId::LOGIN> {
public:
    using NumberedService::NumberedService;
    Service& login(const Identity& identity);
    Service& loginUID(const std::string& uid, const std::string& token); ///< continues an earlier session
};

/// Binds the signed-in account to another identity.
class ConnectToFacebookService : public NumberedService<CommandId::LOGIN_AGAIN> {
public:
    using NumberedService::NumberedService;
    Service& send(const Identity& identity);
};

class CheckServerStatusService : public NumberedService<CommandId::CHECK_SERVER_STATUS> {
public:
    using NumberedService::NumberedService;
    Service& send(const std::string& version = {}) { return request(version); }
};

class SystemMailService : public NumberedService<CommandId::SYSTEM_MAIL> {
public:
    using NumberedService::NumberedService;
    void fetch(); ///< asks for the player's letters and puts the new ones into the mailbox
    Service& send(const Value& mailIds) { return request(mailIds.clone()); } ///< collects the mails' gifts
};

class ConsumeJackpotCollectionService : public NumberedService<CommandId::CONSUME_JACKPOT_COLLECTION> {
public:
    using NumberedService::NumberedService;
    Service& send(int slotId) { return request(Value::object({{"slotId", slotId}})); }
};

/// Rewards of the system. Each kind dispatches an event of its own: "system_reward" followed by the kind.
class SystemRewardService : public NumberedService<CommandId::SYSTEM_REWARD> {
public:
    using NumberedService::NumberedService;
    Service& sendDailyMail() { return request(1); }
    Service& sendHours() { return request(2); }
    Service& sendExtra() { return request(3); }
    Service& sendPromote1() { return request(4); }
    Service& sendPromote2() { return request(5); }
    Service& sendPromote3() { return request(6); }
    Service& sendDailyBonus() { return request(8); }
    Service& sendBeta() { return request(9); }
    void onResult(int error, const Value& data) override;

protected:
    void call(const Value& kind) override;

private:
    std::vector<int>
        _queue; ///< kinds of the requests under way; answers do not contain the kind, but arrive in order
};

/// Redeems a gift by its token, or creates one. Errors that concern the player are shown as messages.
class GiftService : public GameService {
public:
    using GameService::GameService;
    void onResult(int error, const Value& data) override;
};

template <int ID, typename Data = std::string>
class NumberedGiftService : public GiftService {
public:
    static constexpr int CMD_ID = ID;
    explicit NumberedGiftService(ServiceSurroundings& surroundings) : GiftService(ID, surroundings) {}
    Service& send(const Data& data) { return request(data); }
};

using FanGiftService = NumberedGiftService<CommandId::FAN_GIFT>;
using ShareGiftService = NumberedGiftService<CommandId::SHARE_GIFT>;
using NotificationGiftService = NumberedGiftService<CommandId::NOTIFICATION_GIFT>;
using CreateShareGiftService = NumberedGiftService<CommandId::CREATE_SHARE_GIFT, int>; ///< by type of share

class ExchangJackpotService : public NumberedService<CommandId::EXCHANG_JACKPOT> {
public:
    using NumberedService::NumberedService;
    Service& send(int slotId, int jpId) { return request(Value::object({{"slotId", slotId}, {"jpId", jpId}})); }
};

class FcmTokenService : public NumberedService<CommandId::UPDATE_FCM_TOKEN> {
public:
    using NumberedService::NumberedService;
    Service& send(const std::string& token) { return request(Value::object({{"token", token}})); }
};

class MusicService : public NumberedService<CommandId::MUSIC> {
public:
    using NumberedService::NumberedService;
    Service& send(int value) { return request(Value::object({{"music", value}})); }
};

class WeeklyQuestService : public NumberedService<CommandId::QUERY_WEEKLY_QUEST> {
public:
    using NumberedService::NumberedService;
    Service& query() { return request(); }
    Service& collect(int questId) { return request(Value::object({{"questId", questId}})); }
    Service& update(int aimId, double value) {
        return request(Value::object({{"aimId", aimId}, {"update", value}}));
    }
};

class DailyQuestService : public NumberedService<CommandId::QUERY_DAILY_QUEST> {
public:
    using NumberedService::NumberedService;
    Service& query() { return request(); }
};

class DailyQuestJackpotService : public NumberedService<CommandId::QUERY_DAILY_JACKPOT> {
public:
    using NumberedService::NumberedService;
    Service& query() { return request(); }
};

/// Removes friends. Removals are collected and sent in one command, 3 seconds after the last.
class DeleteFriendService : public NumberedService<CommandId::DELETE_USER_FRIENDS> {
public:
    explicit DeleteFriendService(ServiceSurroundings& surroundings);
    Service& send(const std::string& friendId);
    void flush(); ///< sends the collected removals now, because the session ends

private:
    Value _friendList = Value::list();
    Scope _delay;
};

class QuerySlotService : public NumberedService<CommandId::QUERY_SLOT> {
public:
    using NumberedService::NumberedService;
    Service& send(int id) { return request(id); }
    Service& sendMulti(const Value& ids) { return request(ids); }
};

class EnterSlotService : public NumberedService<CommandId::ENTER_SLOT> {
public:
    using NumberedService::NumberedService;
    Service& send(int id, int mode) { return request(Value::object({{"slot", id}, {"mode", mode}})); }
};

class ExitBonusGameService : public NumberedService<CommandId::EXIT_BONUS_GAME> {
public:
    using NumberedService::NumberedService;
    Service& send(double score); ///< the sum of the multipliers, not coins
};

class GooglePlayPurchaseService : public NumberedService<CommandId::GOOGLE_PLAY_PURCHASE> {
public:
    using NumberedService::NumberedService;
    Service& send(const std::string& productId, const std::string& signature, const std::string& signedData);
    void onResult(int error, const Value& data) override;
    Value getDebugData(const Value& data) override;
};

}
