#pragma once
#include "base/Result.h"

#include <memory>
#include <string>

struct x509_store_st;

namespace dunmire {

/// The trusted certificate authorities: the system's, and those of add(). All connections share this store,
/// because curl alone would load the system's authorities for most connections again, which takes as long as
/// three frames.
class Trust {
public:
    Trust();
    Status add(const std::string& certificateFile);
    /// Sets the store for a curl handle, which must not outlive this object.
    void applyTo(void* curl) const;

private:
    std::shared_ptr<x509_store_st> _store;
};

}
