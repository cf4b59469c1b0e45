/*
 * Keeps converters in a map from priority to a list, and applies them to a copy of a setting.
 * convert() runs the converters whose key the copy has, while convertData() runs those of one key.
 * setProperties() is independent of them: it collects the writable properties first, sorts them
 * and then calls their setters.
 */
#include "orvo/utils/DataConverter.h"

#include "base/Class.h"

namespace dunmire {

void DataConverter::registerConverter(const std::string& field, Converter converter, int priority) {
    auto& entries = _converters[priority];
    for (const Entry& known : entries) {
        if (known.field == field)
            throw std::runtime_error("field name = " + field + " , parser already exist.");
    }
    entries.push_back({field, std::move(converter)});
}

Value DataConverter::convert(const Value& setting) const {
    Value copy = setting.clone();
    for (const auto& [priority, entries] : _converters) {
        for (const Entry& entry : entries) {
            // The key is looked up when its turn comes, so a key that an earlier converter added
            // is converted too, and a removed one is skipped.
            if (copy.has(entry.field)) entry.converter(entry.field, copy);
        }
    }
    return copy;
}

Value DataConverter::convertData(const std::string& field, const Value& setting) const {
    Value copy = Value::object();
    for (const auto& [key, value] : setting.entries()) copy.set(key, value);
    for (const auto& [priority, entries] : _converters) {
        for (const Entry& entry : entries) {
            if (entry.field == field) entry.converter(field, copy);
        }
    }
    return copy;
}

void DataConverter::setProperties(Object& target, const Value& properties) {
    static constexpr std::string_view LAST[] = {"x", "y", "height", "width", "scaleX", "scaleY", "rotation"};
    struct Step {
        size_t rank;
        const Value::Entry* entry;
        const Property* property;
    };
    std::vector<Step> steps;
    const Class& type = target.type();
    for (const Value::Entry& entry : properties.entries()) {
        const Property* property = type.find(entry.key);
        if (!property) continue;
        // Thrown before the first setter runs, so the target is still unchanged.
        if (!property->set) throw std::runtime_error(entry.key + " of " + type.name() + " can only be read");
        auto last = std::find(std::begin(LAST), std::end(LAST), entry.key);
        // Rank 0 goes first: "scaleX", "width" and "alpha" get 5, 4 and 0, and are set as alpha,
        // width, scaleX.
        steps.push_back({last == std::end(LAST) ? 0 : size_t(last - LAST) + 1, &entry, property});
    }
    std::sort(steps.begin(), steps.end(), [](const Step& a, const Step& b) {
        return a.rank != b.rank ? a.rank < b.rank : a.entry->key < b.entry->key;
    });
    for (const Step& step : steps) step.property->set(target, step.entry->value);
}

}
