#pragma once
#include <optional>
#include <string>

namespace dunmire {

/// Secrets in the device's protected storage. Without such a storage they last until the program ends.
class KeyStore {
public:
    virtual ~KeyStore() = default;
    virtual void put(const std::string& name, const std::string& secret) = 0;
    virtual std::optional<std::string> get(const std::string& name) = 0;
    virtual void remove(const std::string& name) = 0;
};

}
