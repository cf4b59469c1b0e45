#pragma once
#include "base/Result.h"

#include <memory>
#include <string>
#include <vector>

struct x509_st;

namespace dunmire {

/// Certificate authorities that are trusted besides the system's.
class Trust {
public:
    Status add(const std::string& certificateFile);
    /// For one curl handle, which must not outlive this.
    void applyTo(void* curl) const;

private:
    std::vector<std::shared_ptr<x509_st>> _certificates;
};

}
