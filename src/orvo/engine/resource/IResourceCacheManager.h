#pragma once
#include "base/Object.h"

#include <optional>
#include <string>
#include <string_view>

namespace dunmire {

/// Where downloads are kept, each under the address it came from.
class IResourceCacheManager : public Object {
public:
    virtual bool writeResource(const std::string& name, std::string_view bytes) = 0;
    virtual std::optional<std::string> readResource(const std::string& name) = 0;
    virtual bool hasResource(const std::string& name) = 0;
    virtual void deleteResource(const std::string& name) = 0;
    /// A "file:" address, or none without an entry.
    virtual std::optional<std::string> getResourcePath(const std::string& name) = 0;
    virtual void clearAll() = 0;
};

}
