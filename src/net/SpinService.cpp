#include "net/SpinService.h"

#include "datas/GameServices.h"
#include "datas/UserData.h"

namespace dunmire {

SpinService::SpinService(ServiceSurroundings& surroundings)
    : GameService(CMD_ID, surroundings), _timeout(surroundings.services.scheduler()) {}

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

void SpinService::call(const Value& data) {
    GameService::call(data);
    _timeout.end();
    _timeout.after(30, [this] { onResult(TIMEOUT, {}); });
}

void SpinService::onResult(int error, const Value& data) {
    _timeout.end();
    GameService::onResult(error, data);
}

}
