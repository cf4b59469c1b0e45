#include "datas/GameServices.h"

#include "base/Log.h"

namespace dunmire {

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

}
