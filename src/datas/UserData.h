#pragma once
#include "base/Event.h"
#include "base/Scope.h"
#include "datas/DailyQuest.h"
#include "datas/MailData.h"
#include "datas/QuestData.h"
#include "datas/VipData.h"
#include "datas/WeeklyQuest.h"

#include <map>
#include <set>
#include <string>
#include <vector>

namespace dunmire {

class GameServices;
class ItemPack;

/// The player: account, coins, level, mail, possessions and countdowns. This is the client's copy of the
/// server's record; the server decides. Changes are dispatched as events, see UserDataEvent.
class UserData : public EventDispatcher {
public:
    explicit UserData(GameServices& services);

    /// Reads the server's whole record. It replaces the values of an earlier record.
    void initialize(const Value& reply);
    /// Reads what begins anew each day: offers, the free turn of the wheel, rewarded videos, gifts to friends.
    void beginDay(const Value& reply);
    /// Resets values of the former session or player that are not part of the server's record. Call it at every
    /// login, before initialize().
    void beginSession();

    // --- account
    const std::string& uid() const { return _uid; }
    void setUID(std::string uid) { _uid = std::move(uid); }
    const std::string& token() const { return _token; } ///< session token; never log it
    void setToken(std::string token) { _token = std::move(token); }
    bool isFirstLogin() const { return _isFirstLogin; } ///< true until the lobby has opened for the first time
    void setIsFirstLogin() { _isFirstLogin = false; }
    std::string name, icon;

    // --- coins and prices
    double coin = 0; ///< assigning it dispatches no event; use addToCoin()
    /// Adds coins; a bet is negative. `time` is the number of seconds in which displays count up.
    void addToCoin(double amount, double time = 0);
    double getCoinBase() const;
    double getStoreCoin(double units) const;
    double dailyPremium() const; ///< addition to the daily bonus, in whole millions
    /// Announces a purchased pack that the player will collect. The server has credited it already, and
    /// computes the next pack with the VIP level that this one brings.
    void expectItemPack(const ItemPack& pack);
    void addItemPack(const ItemPack& pack, double delay = 0);

    // --- experience, level, VIP
    double exp() const { return _exp; }
    void setExp(double value); ///< also raises the level if the experience suffices
    int level = 0;             ///< from 0; screens show the level plus 1
    int vip() const { return _vip; }
    int vipPoints() const { return _vipPoints; }
    void setVipPoints(int points); ///< dispatches no event
    void addVipPoints(int points);
    VipData vipData() const { return VipData(_services, _vip); } ///< advantages of the present VIP level

    // --- countdowns in seconds; NaN: not running
    double bonusTime() const { return _bonusTime; } ///< time until the hourly bonus
    void setBonusTime(double seconds);
    double onsaleTime() const { return _onsaleTime; }
    void setOnsaleTime(double seconds);
    double trial = 0; ///< time left of the server's trial event
    int activityId() const { return _activityId; }
    void setActivityId(int id);
    bool isTrial() const; ///< the trial event runs, so locked machines are open
    int weeklyQuestTime() const { return _weeklyQuestTime; }
    int dailyQuestTime() const { return _dailyQuestTime; }

    // --- offers, bonuses, the first machine
    int offer = 0;    ///< kind of the pending offer, 1 to 4; 0 for none
    std::string deal; ///< id of the day's deal; empty for none
    int adreward = 0; ///< number of rewarded videos that the player can still watch
    int dailyBonus = 0, day = 0, dailyPremiumCount = 0;
    double dailyPremiumValue = 0; ///< in units of the store, see ItemPack::StoreCoin
    int enterSlot = 0, firstSlot = 105;
    /// Machines with pending free spins or a pending bonus game; the lobby never locks them.
    std::set<int> unfinishedSlots;
    int extra = 0, promote = 0, level_time = 0, day_sp = 0, music = 0, newbie = 0;
    std::vector<double> lucky; ///< pending lucky spins: the bet of each
    int dailyRotaryTable() const { return _dailyRotaryTable; }
    void setDailyRotaryTable(int spins);
    int buyRotaryTable() const { return _buyRotaryTable; }
    void setBuyRotaryTable(int spins);

    // --- jackpot items, symbols, tickets
    Value jp_items() const { return _jpItems; }     ///< item -> {"count", "jp", "consumable"}
    Value jp_symbols() const { return _jpSymbols; } ///< machine -> count
    bool hasJackpotItem(int id) const;
    void addJackpotItem(int id, double jp = 0);
    void addJackpotSymbol(int slotId, int count);
    /// Lottery tickets: key -> [source, kind of ticket, daily mission]
    Value& jackpotTicket() { return _jackpotTicket; }
    bool hasJackpotTicket() const { return !_jackpotTicket.empty(); }
    Value spendJackpotTicket(const std::string& id);                      ///< returns its entry
    void returnJackpotTicket(const std::string& id, const Value& ticket); ///< the server has refused it
    std::string firstJackpotTicketId() const; ///< the first key in alphabetical order, or empty

    // --- mail and friends
    std::vector<Ref<MailData>> processSystemMail(const Value& mails);
    /// Mails that the mailbox contains already are skipped.
    void addMail(const std::vector<Ref<MailData>>& mails);
    void deleteMail(int index);
    const std::vector<Ref<MailData>>& getMail() const { return _mail; }
    int mailLength() const { return int(_mail.size()); }
    void addRecipients(const Value& ids);
    Value getRecipients() const { return _recipients; } ///< friends who have already received a gift
    Value friendList = Value::list();

    // --- missions
    WeeklyQuests& resetWeeklyQuest(const Value& missions, int seconds);
    DailyQuests& resetDailyQuest(const Value& missions, int seconds);
    WeeklyQuests& weeklyQuest() { return _weeklyQuest; }
    DailyQuests& dailyQuest() { return _dailyQuest; }
    bool hasWeeklyQuest() const { return !_weeklyQuest.empty(); }
    std::vector<Ref<WeeklyQuest>> sortedWeeklyQuest() const;
    /// Position of the mission, from 1; 0 if it is no longer there.
    int numberOf(const WeeklyQuest& mission) const;
    std::vector<Ref<DailyQuest>> sortedDailyQuest() const; ///< in the order of the panel

    // --- quests of the quest machines; the last four functions need an open machine
    void setQuest(const Value& quests);
    const std::map<int, Ref<QuestData>>& quest() const { return _quest; } ///< by machine id
    int questSlotId() const;
    QuestData* slotQuest() const;      ///< the open machine's quest, or null
    QuestData* completedQuest() const; ///< the quest that was completed last, or null
    void updateQuest(const Value& quest);

private:
    void tick();
    template <typename T>
    void countDown(T& seconds, int elapsed, const char* event);

    GameServices& _services;
    std::string _uid, _token;
    bool _isFirstLogin = true;
    double _exp = 0;
    int _vip = 0, _vipPoints = 0, _expectedVipPoints = 0;
    double _bonusTime = 0, _onsaleTime = 0;
    int _activityId = 0, _weeklyQuestTime = 0, _dailyQuestTime = 0;
    int _dailyRotaryTable = 0, _buyRotaryTable = 0;
    Value _jpItems = Value::object(), _jpSymbols = Value::object(), _jackpotTicket = Value::object();
    Value _recipients = Value::list();
    std::vector<Ref<MailData>> _mail;
    /// Ids of mails opened in this session, which the server may not know yet.
    std::set<std::string> _openedMail;
    WeeklyQuests _weeklyQuest;
    DailyQuests _dailyQuest;
    std::map<int, Ref<QuestData>> _quest, _completedQuest;
    /// Time up to which the countdowns have counted, in milliseconds since the program's start.
    double _ticked = 0;
    Scope _alive;
};

}
