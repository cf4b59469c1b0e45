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

/// The player: account, coins, level, mail, what is owned and what counts down. The server has the last word;
/// this is the client's copy, and it tells its listeners what changes (UserDataEvent).
class UserData : public EventDispatcher {
public:
    explicit UserData(GameServices& services);

    /// Takes the server's whole record; a second one replaces what the first brought.
    void initialize(const Value& reply);
    /// For every login, before initialize(): forgets what belongs to the former session or player and is not
    /// part of the record.
    void beginSession();

    // --- who it is
    const std::string& uid() const { return _uid; }
    void setUID(std::string uid) { _uid = std::move(uid); }
    const std::string& token() const { return _token; } ///< of the session; never for a log
    void setToken(std::string token) { _token = std::move(token); }
    bool isFirstLogin() const { return _isFirstLogin; } ///< until the lobby has opened once
    void setIsFirstLogin() { _isFirstLogin = false; }
    std::string name, icon;

    // --- coins and prices
    double coin = 0; ///< setting it tells nobody
    /// Negative for a bet. The time is for whoever shows the coins count up.
    void addToCoin(double amount, double time = 0);
    double getCoinBase() const;
    double getStoreCoin(double units) const;
    double dailyPremium() const; ///< what the daily bonus brings more, in whole millions
    /// Of a pack that is bought, and waits to be collected. The server has credited it already, and reckons the
    /// next one at the VIP level that it brings.
    void expectItemPack(const ItemPack& pack);
    void addItemPack(const ItemPack& pack, double delay = 0);

    // --- experience, level, VIP
    double exp() const { return _exp; }
    void setExp(double value); ///< raises the level as far as it reaches
    int level = 0;             ///< from 0; screens show one more
    int vip() const { return _vip; }
    int vipPoints() const { return _vipPoints; }
    void setVipPoints(int points); ///< without events
    void addVipPoints(int points);
    VipData vipData() const { return VipData(_services, _vip); } ///< of the present VIP level

    // --- what counts down, in seconds; NaN stands still
    double bonusTime() const { return _bonusTime; } ///< until the hourly bonus is due
    void setBonusTime(double seconds);
    double onsaleTime() const { return _onsaleTime; }
    void setOnsaleTime(double seconds);
    double trial = 0; ///< of the server's event
    int activityId() const { return _activityId; }
    void setActivityId(int id);
    bool isTrial() const; ///< locked machines are open
    int weeklyQuestTime() const { return _weeklyQuestTime; }
    int dailyQuestTime() const { return _dailyQuestTime; }

    // --- offers, bonuses, the machine to begin with
    int offer = 0;    ///< 0 to 4: one is pending
    std::string deal; ///< empty for none
    int adreward = 0; ///< rewarded adverts left
    int dailyBonus = 0, day = 0, dailyPremiumCount = 0;
    double dailyPremiumValue = 0; ///< in units of the store
    int enterSlot = 0, firstSlot = 105;
    std::set<int> unfinishedSlots; ///< machines in which free spins or a bonus game wait; they are never locked
    int extra = 0, promote = 0, level_time = 0, day_sp = 0, music = 0, newbie = 0;
    std::vector<double> lucky; ///< a bet for each lucky spin that waits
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
    /// Ticket -> [source, kind of ticket, daily mission]. Removing an entry spends the ticket.
    Value& jackpotTicket() { return _jackpotTicket; }
    bool hasJackpotTicket() const { return !_jackpotTicket.empty(); }
    std::string firstJackpotTicketId() const; ///< the first in text order, or empty

    // --- mail and friends
    std::vector<Ref<MailData>> processSystemMail(const Value& mails);
    void addMail(const std::vector<Ref<MailData>>& mails); ///< those that are not in the box yet
    void deleteMail(int index);
    const std::vector<Ref<MailData>>& getMail() const { return _mail; }
    int mailLength() const { return int(_mail.size()); }
    void addRecipients(const Value& ids);
    Value getRecipients() const { return _recipients; } ///< who already had a gift
    Value friendList = Value::list();

    // --- missions
    WeeklyQuests& resetWeeklyQuest(const Value& missions, int seconds);
    DailyQuests& resetDailyQuest(const Value& missions, int seconds);
    WeeklyQuests& weeklyQuest() { return _weeklyQuest; }
    DailyQuests& dailyQuest() { return _dailyQuest; }
    bool hasWeeklyQuest() const { return !_weeklyQuest.empty(); }
    std::vector<Ref<WeeklyQuest>> sortedWeeklyQuest() const;
    int numberOf(const WeeklyQuest& mission) const;        ///< among them, from 1; 0 when it has gone
    std::vector<Ref<DailyQuest>> sortedDailyQuest() const; ///< by their place in the panel

    // --- quests of the quest machines; the last four only while a machine is open
    void setQuest(const Value& quests);
    const std::map<int, Ref<QuestData>>& quest() const { return _quest; } ///< by machine
    int questSlotId() const;
    QuestData* slotQuest() const;      ///< null when there is none
    QuestData* completedQuest() const; ///< the last one that was done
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
    std::set<std::string> _openedMail; ///< ids of this session; the server may not have been told yet
    WeeklyQuests _weeklyQuest;
    DailyQuests _dailyQuest;
    std::map<int, Ref<QuestData>> _quest, _completedQuest;
    double _ticked = 0; ///< milliseconds since the start up to which the countdowns have counted
    Scope _alive;
};

}
