/*
 * Finds the first run of letters and digits behind the last point; "a.tar.gz?1" gives "gz".
 */
#include "orvo/utils/getFilenameExtension.h"

namespace dunmire {

std::string getFilenameExtension(std::string_view filename) {
    constexpr std::string_view letters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    size_t point = filename.rfind('.');
    if (point == filename.npos) return {};
    size_t start = filename.find_first_of(letters, point);
    if (start == filename.npos) return {};
    // If the run reaches the end, substr() shortens the huge count.
    return std::string(filename.substr(start, filename.find_first_not_of(letters, start) - start));
}

}
