#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace dunmire::content {

/// Named texts of the code: constexpr const char* CLICK = "click".
using Constants = std::map<std::string, std::string, std::less<>>;
void addConstants(std::string_view code, Constants& constants);

/// A call that stands in the code, with the texts among its arguments.
struct Call {
    /// Of make<Popup>(...), Popup.
    std::string function;
    /// One for each argument, with all texts that it can be, and * for what is only known when the game runs:
    /// "reelSymbol" + id + "_big" is "reelSymbol*_big". Empty where no text stands.
    std::vector<std::vector<std::string>> arguments;

    const std::vector<std::string>& texts(size_t argument) const;
};

std::vector<Call> callsIn(std::string_view code, const Constants& constants);

/// Whether a name fits one in which * stands for any text.
bool fits(std::string_view name, std::string_view pattern);

}
