#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace dunmire {

/// Sorts texts without regard to letter case.
void sortIgnoringCase(std::vector<std::string>& texts);

/// Appends the keys with the prefix to `output`, and sorts the whole list without regard to letter case. `map`
/// can be any map with texts as keys.
template <typename Map>
std::vector<std::string> getDictionaryKeys(const Map& map, std::string_view prefix = {},
                                           std::vector<std::string> output = {}) {
    for (const auto& [key, value] : map) {
        if (std::string_view(key).starts_with(prefix)) output.push_back(key);
    }
    sortIgnoringCase(output);
    return output;
}

}
