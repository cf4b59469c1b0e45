#pragma once
#include "base/Json.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/resource/ResourceManager.h"

#include <fstream>
#include <sstream>

namespace dunmire {

/// Adds tables of the real content, such as layouts; their pictures are missing. A table can be
/// spread over several files, as "ui_common" and "ui_common.machine".
inline void useContent(std::string_view folder, std::initializer_list<const char*> tables) {
    for (const char* table : tables) {
        std::stringstream text;
        text << std::ifstream(fmt::format("content/tables/{}/{}.json", folder, table)).rdbuf();
        auto value = parseJson(text.str());
        ASSERT_TRUE(value) << table << ": " << value.error();
        const std::string file = table, name = file.substr(0, file.find('.'));
        Value rows = ORVO::resourceManager().getData(name);
        for (const auto& [row, content] : value->entries()) rows.set(row, content);
        ORVO::resourceManager().setData(name, rows);
    }
}

}
