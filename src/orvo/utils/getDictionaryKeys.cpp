/*
 * Sorts texts by their lower-case characters; texts that differ only in case keep their order.
 */
#include "orvo/utils/getDictionaryKeys.h"

#include <algorithm>
#include <cctype>

namespace dunmire {

void sortIgnoringCase(std::vector<std::string>& texts) {
    // tolower() is undefined for negative characters.
    auto lower = [](char c) { return std::tolower(static_cast<unsigned char>(c)); };
    std::ranges::stable_sort(texts, [&](const std::string& a, const std::string& b) {
        return std::ranges::lexicographical_compare(a, b, {}, lower, lower);
    });
}

}
