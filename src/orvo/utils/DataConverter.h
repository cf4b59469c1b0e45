#pragma once
#include "base/Value.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace dunmire {

/// Converters for the keys of a setting. Higher priorities run first, those of one priority in the order of
/// their registration; each sees what the earlier ones have made.
class DataConverter {
public:
    /// Changes the setting, which is a copy of its own, in place.
    using Converter = std::function<void(const std::string& field, Value& setting)>;

    /// A key has one converter at each priority; a second one is refused with an exception.
    void registerConverter(const std::string& field, Converter converter, int priority = 0);
    /// A converted deep copy. Engine objects inside stay the same ones.
    Value convert(const Value& setting) const;
    /// A copy of the top level only, with the converters of one key applied, whether it is there or not.
    Value convertData(const std::string& field, const Value& setting) const;

    /// Gives an object every setting that names one of its properties, the others are skipped: by name, then
    /// the place, the size, the scale and the rotation, so that a scale wins over a size.
    /// One that cannot be written throws.
    static void setProperties(Object& target, const Value& properties);

private:
    struct Entry {
        std::string field;
        Converter converter;
    };
    std::map<int, std::vector<Entry>, std::greater<>> _converters; ///< by priority
};

}
