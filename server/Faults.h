#pragma once
#include "base/Result.h"
#include "base/Value.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace dunmire::server {

/// Troubles made on purpose, so that a developer sees what the client does about them.
class Faults {
public:
    enum class Kind { error, late, garbage, drop };
    struct Fault {
        int command = 0; ///< 0: any
        Kind kind = Kind::error;
        double number = 0; ///< the error code, or the seconds
        Value data = {};   ///< what comes with an error
        bool once = false;
        std::string text;
    };

    static constexpr const char* HELP =
        "  COMMAND error CODE [JSON]   refuse it, with that code and data\n"
        "  COMMAND late SECONDS        carry it out and answer late\n"
        "  COMMAND garbage             carry it out and answer what is no JSON\n"
        "  COMMAND drop                carry it out and hang up\n"
        "  COMMAND off                 no trouble with it any more\n"
        "COMMAND is its number, or * for all of them; \"once\" at the end: only the next time.\n"
        "  2 error 2001 5400           maintenance for another hour and a half\n"
        "  201 late 35 once            the spin that the client gives up\n";

    /// One line of the above.
    Status add(std::string_view line);
    /// Errors come instead of a command, everything else is about its answer.
    enum class Stage { command, answer };
    /// The trouble that a command is in for, if any.
    std::optional<Fault> take(int command, Stage stage);
    std::string list() const; ///< as lines that add() takes

private:
    std::vector<Fault> _faults;
};

}
