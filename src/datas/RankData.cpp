/*
 * Turns a ranking reply into lists sorted by win, highest first. setData replaces lists, rank,
 * prize and times together; addWinToUser and shiftFirstUser then alter only these copies, not the
 * stored reply.
 */
#include "datas/RankData.h"

#include "base/Loose.h"

namespace dunmire {

static void sortByWin(std::vector<RankData::Entry>& list) {
    // Stable, so players with equal wins keep their previous order.
    std::ranges::stable_sort(list, std::greater(), &RankData::Entry::win);
}

static std::vector<RankData::Entry> listOf(const Value& wins) {
    std::vector<RankData::Entry> list;
    for (const auto& [uid, win] : wins.entries()) {
        double number = toNumber(win);
        // NaN would break the strict ordering that the sort requires, so it counts as 0.
        list.push_back({uid, std::isnan(number) ? 0 : number});
    }
    sortByWin(list);
    return list;
}

void RankData::setData(const Value& reply) {
    _data = reply;
    _list = listOf(reply["list"]);
    _topList = listOf(reply["top"]);
    _hasList = truthy(reply["list"]);
    _rank = reply.get<int>("rank");
    _prize = reply.get<double>("prize");
    elapsedTime = 0;
    resetTime = reply.get<int>("time");
}

int RankData::getUserRankIndex(std::string_view uid) const {
    auto found = std::ranges::find(_list, uid, &Entry::uid);
    return found == _list.end() ? -1 : int(found - _list.begin());
}

// The pointer leads into _list; setData, addWinToUser and shiftFirstUser can invalidate it or
// leave another entry there.
const RankData::Entry* RankData::getUser(std::string_view uid) const {
    int index = getUserRankIndex(uid);
    return index < 0 ? nullptr : &_list[index];
}

void RankData::addWinToUser(const std::string& uid, double win) {
    int index = getUserRankIndex(uid);
    if (index < 0)
        _list.push_back({uid, win});
    else
        _list[index].win += win;
    _hasList = true;
    sortByWin(_list);
}

void RankData::shiftFirstUser() {
    if (!_list.empty()) _list.erase(_list.begin());
    ++_rank;
}

}
