#pragma once
#include "base/Value.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace dunmire {

/// Applies converters to the keys of a setting. Higher priorities run first; converters of equal priority run
/// in the order of registration. Each one gets the result of the earlier ones.
class DataConverter {
public:
    /// Changes the setting in place. The setting is a copy, so the original row is unchanged.
    using Converter = std::function<void(const std::string& field, Value& setting)>;

    /// Registers a converter. Throws if the key already has one with this priority.
    void registerConverter(const std::string& field, Converter converter, int priority = 0);
    /// A converted deep copy; handles refer to the same engine objects.
    Value convert(const Value& setting) const;
    /// A shallow copy with only the converters of one key applied, even if the setting lacks that key.
    Value convertData(const std::string& field, const Value& setting) const;

    /// Sets all properties of an object that the setting names; other keys are skipped. The order is
    /// alphabetical, then position, size, scale and rotation, so that a scale overrides a size. Throws if a
    /// property can't be written.
    static void setProperties(Object& target, const Value& properties);

private:
    struct Entry {
        std::string field;
        Converter converter;
    };
    std::map<int, std::vector<Entry>, std::greater<>> _converters; ///< key: the priority
};

}
