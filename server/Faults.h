#pragma once
#include "base/Result.h"
#include "base/Value.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace dunmire::server {

/// Errors that a developer orders for certain commands, to see how the client handles them.
class Faults {
public:
    enum class Kind { error, late, garbage, drop };
    struct Fault {
        int command = 0; ///< command number; 0: any command
        Kind kind = Kind::error;
        double number = 0; ///< error code or seconds, depending on the kind
        Value data = {};   ///< data that is sent with an error
        bool once = false;
        std::string text;
    };

    static constexpr const char* HELP =
        "  COMMAND error CODE [JSON]   refuses the command with this error code and data\n"
        "  COMMAND late SECONDS        carries it out, and answers late\n"
        "  COMMAND garbage             carries it out, and answers with a text that is no JSON\n"
        "  COMMAND drop                carries it out, and closes the connection without an answer\n"
        "  COMMAND off                 removes the fault\n"
        "COMMAND is the command's number, or * for all commands. With \"once\" at the end, the fault occurs "
        "once.\n"
        "  2 error 2001 5400           maintenance for another hour and a half\n"
        "  201 late 35 once            the client gives up waiting for the next spin\n";

    /// Adds the fault that the line describes.
    Status add(std::string_view line);
    /// Error codes replace the command; all other faults change its answer.
    enum class Stage { command, answer };
    /// Returns the next fault for the command, if there is one, and counts it.
    std::optional<Fault> take(int command, Stage stage);
    std::string list() const; ///< all faults, as lines for add()

private:
    std::vector<Fault> _faults;
};

}
