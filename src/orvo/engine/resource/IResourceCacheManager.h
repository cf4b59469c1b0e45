#pragma once
#include "base/Object.h"

#include <optional>
#include <string>
#include <string_view>

namespace dunmire {

/// Stores downloaded files by their URL.
class IResourceCacheManager : public Object {
public:
    virtual bool writeResource(const std::string& name, std::string_view bytes) = 0;
    virtual std::optional<std::string> readResource(const std::string& name) = 0;
    virtual bool hasResource(const std::string& name) = 0;
    virtual void deleteResource(const std::string& name) = 0;
    /// The entry's "file:" URL, or none if there is no entry.
    virtual std::optional<std::string> getResourcePath(const std::string& name) = 0;
    virtual void clearAll() = 0;
};

}
