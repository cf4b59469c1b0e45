#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace dunmire::content {

/// Named texts of the code, for example constexpr const char* CLICK = "click".
using Constants = std::map<std::string, std::string, std::less<>>;
void addConstants(std::string_view code, Constants& constants);

/// A function call in the code whose arguments contain texts.
struct Call {
    /// The function's name; for make<Popup>(...) it is Popup.
    std::string function;
    /// The possible texts of each argument. * replaces parts that are known only at run time:
    /// "reelSymbol" + id + "_big" becomes "reelSymbol*_big". Empty for an argument without texts.
    std::vector<std::vector<std::string>> arguments;

    const std::vector<std::string>& texts(size_t argument) const;
};

std::vector<Call> callsIn(std::string_view code, const Constants& constants);

/// True if the name matches the pattern, in which * stands for any text.
bool fits(std::string_view name, std::string_view pattern);

}
