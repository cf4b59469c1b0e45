#include "datas/GameServices.h"

#include "base/Log.h"
#include "base/Loose.h"
#include "datas/SlotSetting.h"

namespace dunmire {

GameServices::GameServices() : _slots(std::make_unique<SlotCatalogue>(*this)) {}
GameServices::~GameServices() = default;

Value GameServices::getDataRow(std::string_view table, std::string_view row) {
    Value data = getData(table);
    if (!data.has(row)) logWarning(fmt::format("no data: {}::{}", table, row));
    return data[row];
}

std::string GameServices::getString(int id) {
    Value row = getData("string")[std::to_string(id)];
    std::string text = row["text"].text();
    if (text.empty()) logWarning(fmt::format("not found string id = {}", id));
    for (size_t at = 0; (at = text.find("\\n", at)) != text.npos;) text.replace(at, 2, "\n");
    return text;
}

std::string GameServices::getStringAndCombine(int id, const std::vector<Value>& values) {
    std::string text = getString(id);
    for (size_t i = 0; i < values.size(); ++i) {
        std::string place = fmt::format("{{{}}}", i), value = toText(values[i]);
        for (size_t at = 0; (at = text.find(place, at)) != text.npos; at += value.size())
            text.replace(at, place.size(), value);
    }
    return text;
}

}
