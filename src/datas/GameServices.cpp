/*
 * Looks up rows and texts in the tables that the implementing program supplies, and fills values
 * into the texts. Missing entries are logged and not thrown, so callers must cope with an empty
 * result.
 */
#include "datas/GameServices.h"

#include "base/Log.h"
#include "base/Loose.h"
#include "datas/SlotSetting.h"

namespace dunmire {

// The catalogue receives this object before the derived class is constructed, so its constructor
// must not call the pure virtual methods.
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
    // The table writes a line break as a backslash and an "n".
    for (size_t at = 0; (at = text.find("\\n", at)) != text.npos;) text.replace(at, 2, "\n");
    return text;
}

std::string GameServices::getStringAndCombine(int id, const std::vector<Value>& given) {
    std::span<const Value> values = given.size() == 1 && given[0].isList() ? given[0].items() : given;
    std::string text = getString(id), combined;
    // replace all placeholders in one pass, because a value such as a player's name may contain "{0}" itself
    for (size_t at = 0; at < text.size();) {
        size_t index = 0, end = at + 1;
        // At most seven digits are read, so the index cannot overflow.
        while (end < text.size() && std::isdigit(static_cast<unsigned char>(text[end])) && end < at + 8)
            index = index * 10 + size_t(text[end++] - '0');
        // A leading zero is accepted only in "{0}" itself; "{01}" stays as text.
        bool isPlace = text[at] == '{' && end > at + 1 && end < text.size() && text[end] == '}' &&
                       (text[at + 1] != '0' || end == at + 2);
        // A placeholder without a value stays visible in the text.
        if (isPlace && index < values.size()) {
            combined += toText(values[index]);
            at = end + 1;
        } else {
            combined += text[at++];
        }
    }
    return combined;
}

}
