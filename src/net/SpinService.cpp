/*
 * Builds the requests of the spin command and produces its answers offline. send() and
 * sendVipSpin() share one command id and differ in their fields; both add the player's coins and
 * experience as they stand at the time of the call.
 */
#include "net/SpinService.h"

#include "datas/GameServices.h"
#include "datas/UserData.h"

namespace dunmire {

SpinService::SpinService(ServiceSurroundings& surroundings) : GameService(CMD_ID, surroundings) {}

Service& SpinService::send(double bet, int line, int slot) {
    return request(Value::object({{"bet", bet},
                                  {"line", line},
                                  {"slot", slot},
                                  {"coin", _around.user.coin},
                                  {"exp", _around.user.exp()}}));
}

Service& SpinService::sendVipSpin(int slotCount, int betLevel) {
    return request(Value::object({{"slotCount", slotCount},
                                  {"betLevel", betLevel},
                                  {"coin", _around.user.coin},
                                  {"exp", _around.user.exp()}}));
}

Value SpinService::getDebugData(const Value& data) {
    Value answer = OfflineSpins::getDebugData(data);
    // The offline state takes over the result before the answer is returned. The time is passed in
    // seconds, so 5000 ms become 5.
    _around.offline.take(answer["data"], _around.services.milliseconds() / 1000);
    return answer;
}

}
