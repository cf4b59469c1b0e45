#pragma once
#include "base/Result.h"

#include <memory>
#include <string>

struct x509_store_st;

namespace dunmire {

/// Whose certificates count: the system's authorities, and those that are added.
/// Every connection uses the one store; curl by itself reads all authorities anew for most of them, which
/// takes as long as three frames.
class Trust {
public:
    Trust();
    Status add(const std::string& certificateFile);
    /// For one curl handle, which must not outlive this.
    void applyTo(void* curl) const;

private:
    std::shared_ptr<x509_store_st> _store;
};

}
