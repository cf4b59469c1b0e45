#pragma once
#include "base/Json.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/resource/ResourceManager.h"

#include <fstream>
#include <sstream>

namespace dunmire {

/// Puts tables of the real content in place: the layouts that players see, without their pictures.
inline void useContent(std::string_view folder, std::initializer_list<const char*> tables) {
    for (const char* table : tables) {
        std::stringstream text;
        text << std::ifstream(fmt::format("content/tables/{}/{}.json", folder, table)).rdbuf();
        auto value = parseJson(text.str());
        ASSERT_TRUE(value) << table << ": " << value.error();
        ORVO::resourceManager().setData(table, *value);
    }
}

}
