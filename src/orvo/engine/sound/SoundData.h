#pragma once
#include "base/Loose.h"

namespace dunmire {

/// A row of the sound table.
class SoundData {
public:
    explicit SoundData(Value row) : _row(std::move(row)) {}
    std::string track() const { return _row["track"].text(); }
    /// The row's volume; 1 if it is missing or 0.
    double volume() const { return truthy(_row["volume"]) ? toNumber(_row["volume"]) : 1; }
    std::string path() const { return _row["path"].text(); } ///< relative to the sound manager's root path
    bool loop() const { return truthy(_row["loop"]); }

private:
    Value _row;
};

}
