#pragma once
#include "net/Services.h"
#include "net/SpinService.h"

#include <functional>
#include <string>

namespace dunmire {

class JSONConnection;
struct ErrorEvent;

/// The game's connection to its server. Each command has a service, which is created on first use and kept
/// until the connection ends; a few services are created anew for each request. Every failure ends the
/// connection and calls onError.
class SlotConnection : public Object {
public:
    struct Setup {
        std::string protocol = "https://";
        std::string gateway;
        bool debugMode = false; ///< offline mode: nothing is sent, and the services generate the answers
    };
    SlotConnection(const Setup& setup, ServiceSurroundings surroundings);
    ~SlotConnection() override;

    void connect();
    void disconnect();
    /// Ends the connection like a lost one, for an answer without which the game can't go on.
    void fail(const std::string& text);
    bool isConnected() const { return _isConnected; }
    bool isBusy() const; ///< true while commands wait to be sent or answered
    /// Sets the session of all later packets. Empty texts end the session.
    void initialize(const std::string& token, const std::string& ssid);
    Value getAuthParam() const; ///< {"ssid", "token"}, as fields of an upload
    bool debugMode() const;
    const std::string& protocol() const { return _protocol; }
    std::function<void(const std::string& text)> onError;
    /// Called instead of onError if the player has signed in on another device, which ends this session.
    std::function<void()> onReplaced;

    LoginService& loginService() { return service<LoginService>(); }
    CheckServerStatusService& checkServerStatusService() { return service<CheckServerStatusService>(); }
    ConnectToFacebookService& connectToFacebookService() { return service<ConnectToFacebookService>(); }
    QueryJackpotCollections& queryJackpotCollections() { return service<QueryJackpotCollections>(); }
    QueryMailTo& queryMailTo() { return service<QueryMailTo>(); }
    UpdateMailTo& updateMailTo() { return service<UpdateMailTo>(); }
    SystemMailService& systemMailService() { return service<SystemMailService>(); }
    ConsumeJackpotCollectionService& consumeJackpotCollectionService() {
        return service<ConsumeJackpotCollectionService>();
    }
    SystemRewardService& systemRewardService() { return service<SystemRewardService>(); }
    FanGiftService& fanGiftService() { return service<FanGiftService>(); }
    ShareGiftService& shareGiftService() { return service<ShareGiftService>(); }
    CreateShareGiftService& createShareGiftService() { return service<CreateShareGiftService>(); }
    RotaryTableBonusService& rotaryTableBonusService() { return service<RotaryTableBonusService>(); }
    ExchangJackpotService& exchangJackpotService() { return service<ExchangJackpotService>(); }
    NotificationGiftService& notificationGiftService() { return service<NotificationGiftService>(); }
    FcmTokenService& fcmTokenService() { return service<FcmTokenService>(); }
    MusicService& musicService() { return service<MusicService>(); }
    WeeklyQuestService& weeklyQuestService() { return service<WeeklyQuestService>(); }
    DailyQuestService& dailyQuestService() { return service<DailyQuestService>(); }
    DailyQuestJackpotService& dailyQuestJackpotService() { return service<DailyQuestJackpotService>(); }
    AdRewardService& adRewardService() { return service<AdRewardService>(); }
    QueryUserDataService& queryUserDataService() { return service<QueryUserDataService>(); }
    QueryUserNameService& queryUserNameService() { return service<QueryUserNameService>(); }
    QueryUserIconService& queryUserIconService() { return service<QueryUserIconService>(); }
    QueryUserFriendService& queryUserFriendService() { return service<QueryUserFriendService>(); }
    AddAsFriendService& addAsFriendService() { return service<AddAsFriendService>(); }
    SendUserFriendGiftService& sendUserFriendGiftService() { return service<SendUserFriendGiftService>(); }
    DeleteFriendService& deleteFriendService() { return service<DeleteFriendService>(); }
    QuerySlotService& querySlotService() { return service<QuerySlotService>(); }
    EnterSlotService& enterSlotService() { return service<EnterSlotService>(); }
    ExitSlotService& exitSlotService() { return service<ExitSlotService>(); }
    QueryRankService& queryRankService() { return service<QueryRankService>(); }
    TournamentService& tournamentService() { return service<TournamentService>(); }
    EnterLobbyService& enterLobbyService() { return service<EnterLobbyService>(); }
    SpinService& spinService() { return service<SpinService>(); }
    QueryJackpotService& queryJackpotService() { return service<QueryJackpotService>(); }
    ExitBonusGameService& exitBonusGameService() { return service<ExitBonusGameService>(); }
    PermanentQuestRewardService& permanentQuestRewardService() {
        return service<PermanentQuestRewardService>();
    }
    GooglePlayPurchaseService& googlePlayPurchaseService() { return service<GooglePlayPurchaseService>(); }

private:
    template <typename T>
    T& service() {
        if (Service* known = registered(T::CMD_ID)) return static_cast<T&>(*known);
        auto service = make<T>(_surroundings);
        add(service);
        return *service;
    }
    Service* registered(int cmdId) const;
    void add(Ref<Service> service);
    void connection_onError(ErrorEvent& event);

    std::string _protocol;
    ServiceSurroundings _surroundings;
    Ref<JSONConnection> _jsonConnection;
    bool _isConnected = false;
};

}
