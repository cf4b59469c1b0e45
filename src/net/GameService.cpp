#include "net/GameService.h"

#include "base/Json.h"
#include "base/Log.h"
#include "base/Redact.h"
#include "datas/GameServices.h"
#include "definition/CommandId.h"
#include "events/ServiceEvent.h"

namespace dunmire {

namespace {

enum class To { service, bus };
enum class Life { kept, once }; ///< once: each request gets a new service, without the listeners of the last
enum class Failure {
    passed,      ///< the event is dispatched with the error
    endsGame,    ///< no event; the player sees a message and must leave the game
    logged,      ///< no event; the error is logged
    emptyRecord, ///< the event is dispatched with an empty record, because its listeners ignore the error
    emptyList,
    result, ///< the event's data is a ServiceResult with error and data
    code    ///< the event's data is the error code
};

struct Answer {
    int cmdId;
    const char* event;
    To to = To::service;
    Failure failure = Failure::passed;
    Life life = Life::kept;
    double patience = 0; ///< seconds until the service dispatches a time-out; 0: never
};

/// Time-outs in seconds. STEP, for steps into the game, is longer than the connection's own time-out.
constexpr double STEP = 75, SPIN = 30;

/// How each command's answer is dispatched. Answers to commands that are not listed are ignored.
constexpr Answer ANSWERS[] = {
    {CommandId::LOGIN, ServiceEvent::LOGIN, To::bus, Failure::passed, Life::once, STEP},
    {CommandId::CHECK_SERVER_STATUS, ServiceEvent::SERVER_STATUS, To::service, Failure::passed, Life::kept,
     STEP},
    {CommandId::LOGIN_AGAIN, ServiceEvent::CONNECT_TO_ACCOUNT, To::service, Failure::passed, Life::once, STEP},
    {CommandId::QUERY_JACKPOT_COLLECTIONS, ServiceEvent::QUERY_JACKPOT_COLLECTIONS, To::service,
     Failure::endsGame},
    {CommandId::QUERY_MAIL_TO, ServiceEvent::QUERY_MAIL_TO, To::service, Failure::logged},
    {CommandId::UPDATE_MAIL_TO, nullptr, To::service, Failure::logged},
    {CommandId::SYSTEM_MAIL, ServiceEvent::SYSTEM_MAIL},
    {CommandId::CONSUME_JACKPOT_COLLECTION, ServiceEvent::CONSUME_JACKPOT_COLLECTION},
    {CommandId::ROTARY_TABLE, ServiceEvent::QUERY_RATARY_TABLE, To::service, Failure::endsGame, Life::once,
     STEP},
    {CommandId::EXCHANG_JACKPOT, ServiceEvent::EXCHANGE_JACKPOT_COMPLETE, To::service, Failure::code},
    {CommandId::QUERY_WEEKLY_QUEST, ServiceEvent::WEEKLY_QUEST},
    {CommandId::QUERY_DAILY_QUEST, ServiceEvent::DAILY_QUEST},
    {CommandId::QUERY_DAILY_JACKPOT, ServiceEvent::DAILY_QUEST_JACKPOT},
    {CommandId::AD_REWARD, ServiceEvent::AD_REWARD},
    {CommandId::QUERY_USER_DATA, ServiceEvent::QUERY_USER_DATA, To::bus, Failure::passed, Life::once, STEP},
    {CommandId::QUERY_USER_NAME, ServiceEvent::QUERY_USER_NAME, To::bus, Failure::emptyRecord},
    {CommandId::QUERY_USER_ICON, ServiceEvent::QUERY_USER_ICON, To::bus, Failure::emptyRecord},
    {CommandId::QUERY_USER_FRIENDS, ServiceEvent::QUERY_USER_FRIENDS, To::service, Failure::emptyList},
    {CommandId::ADD_AS_USER_FRIENDS, ServiceEvent::ADD_USER_FRIENDS, To::service, Failure::emptyList},
    {CommandId::QUERY_SLOT, ServiceEvent::QUERY_SLOT_RESULT, To::service, Failure::endsGame},
    {CommandId::ENTER_SLOT, ServiceEvent::ENTER_SLOT_RESULT, To::service, Failure::passed, Life::kept, STEP},
    {CommandId::QUERY_RANK, ServiceEvent::QUERY_RANK, To::service, Failure::result},
    {CommandId::TOURNAMET, ServiceEvent::QUERY_TOURNAMENT, To::service, Failure::result},
    {CommandId::ENTER_LOBBY, ServiceEvent::ENTER_LOBBY_RESULT, To::service, Failure::passed, Life::kept, STEP},
    {CommandId::SPIN, ServiceEvent::SPIN_SLOT_RESULT, To::service, Failure::passed, Life::kept, SPIN},
    {CommandId::QUERY_JACKPOT, ServiceEvent::QUERY_JACKPOT_RESULT, To::service, Failure::endsGame},
    {CommandId::EXIT_BONUS_GAME, "exit_bonus_game", To::service, Failure::endsGame},
    {CommandId::PERMANENT_QUEST_REWARD, ServiceEvent::PERMANENT_QUEST_REWARD, To::service, Failure::endsGame},
    {CommandId::GOOGLE_PLAY_PURCHASE, nullptr, To::service, Failure::passed, Life::kept, STEP},
};

}

GameService::GameService(int cmdId, ServiceSurroundings& surroundings)
    : Service(cmdId), _around(surroundings), _patience(surroundings.services.scheduler()) {}

void GameService::call(const Value& data) {
    Service::call(data);
    const auto answer = std::ranges::find(ANSWERS, cmdId(), &Answer::cmdId);
    if (answer == std::end(ANSWERS) || answer->patience == 0) return;
    _patience.end();
    onAnswer([this](int, const Value&) { _patience.end(); });
    _patience.after(answer->patience, [self = WeakRef<GameService>(this)] {
        // keeps the service alive during the call, because its result may unregister it
        if (const Ref<GameService> kept{self.get()}) kept->onResult(kept->cmdId() * 1000 + TIMED_OUT, {});
    });
}

void GameService::onResult(int error, const Value& data) {
    auto answer = std::ranges::find(ANSWERS, cmdId(), &Answer::cmdId);
    if (answer == std::end(ANSWERS)) return;

    Value content = data;
    bool heard = answer->event != nullptr;
    switch (answer->failure) {
    case Failure::passed: break;
    case Failure::endsGame:
        if (error != 0) showError(error), heard = false;
        break;
    case Failure::logged:
        if (error != 0) logFailure("mail service", error, data), heard = false;
        break;
    case Failure::emptyRecord:
        if (!data.isObject()) content = Value::object();
        break;
    case Failure::emptyList:
        if (!data.isList()) content = Value::list();
        break;
    case Failure::result: content = make<ServiceResult>(error, data); break;
    case Failure::code: content = error; break;
    }
    if (heard) {
        ServiceEvent event(answer->event, answer->failure == Failure::code, error, content);
        (answer->to == To::bus ? _around.services.eventBus() : *this).dispatch(event);
    }
    if (answer->life == Life::once) deleteSelf();
}

Value GameService::getDebugData(const Value& data) {
    return Value::object({{"error", 0}, {"data", _around.offline.answer(cmdId(), data, _around)}});
}

void GameService::showError(int error) {
    _around.services.showRefreshMessage(_around.services.getStringAndCombine(4, {error}));
}

void GameService::logFailure(std::string_view what, int error, const Value& data) {
    logLine(LogType::DEBUG, fmt::format("{} error = {}, data = {}", what, error, toJson(redact(data))));
}

}
