/*
 * Lets objects be read, written and created by name. A Class lists its own properties and points
 * to its base, so lookups climb from the derived type upwards and remember what they find.
 * setProperty() and getProperty() go through that lookup, while ClassRegistry maps names to
 * factories.
 */
#include "base/Class.h"

#include "base/Loose.h"

#include <algorithm>
#include <cmath>

namespace dunmire {

namespace detail {
/// A data file may set a numeric property to any value, so the number is limited to what int64_t can hold.
double propertyNumber(const Value& value) {
    constexpr double largest = 9e18;
    const double number = toNumber(value);
    // NaN is handled first because clamp would return it unchanged. The limit of 9e18 lies just
    // below 2^63, about 9.22e18, so a conversion to int64_t cannot overflow.
    return std::isnan(number) ? 0 : std::clamp(number, -largest, largest);
}
bool propertyBoolean(const Value& value) { return truthy(value); }
std::string propertyText(const Value& value) { return value.isNone() ? std::string() : toText(value); }
}

Class& Class::property(Property property) {
    std::erase_if(_properties, [&](const auto& old) { return old->name == property.name; });
    _properties.push_back(std::make_shared<const Property>(std::move(property)));
    // Remembered pointers may refer to the property that was just replaced.
    _found.clear();
    return *this;
}

const Property* Class::find(std::string_view name) const {
    if (auto known = _found.find(name); known != _found.end()) return known->second;
    for (const Class* type = this; type; type = type->_base) {
        for (const auto& property : type->_properties) {
            // The nearest type wins, so a derived property hides one of the same name in a base.
            // Only hits are remembered; an unknown name is searched again each time.
            if (property->name == name) return _found[property->name] = property.get();
        }
    }
    return nullptr;
}

std::vector<const Property*> Class::properties() const {
    auto all = _base ? _base->properties() : std::vector<const Property*>();
    for (const auto& own : _properties) {
        // An overriding property moves to the end: base x, y with an own x gives y, x.
        std::erase_if(all, [&](const Property* inherited) { return inherited->name == own->name; });
        all.push_back(own.get());
    }
    return all;
}

bool setProperty(Object& object, std::string_view name, const Value& value) {
    const Property* property = object.type().find(name);
    // False means an unknown name or a property without a setter; the object stays unchanged.
    if (!property || !property->set) return false;
    property->set(object, value);
    return true;
}

Value getProperty(const Object& object, std::string_view name) {
    const Property* property = object.type().find(name);
    return property && property->get ? property->get(object) : Value();
}

const Class::Factory* ClassRegistry::find(std::string_view name) const {
    auto factory = _factories.find(std::string(name));
    return factory == _factories.end() ? nullptr : &factory->second;
}

std::vector<std::string> ClassRegistry::names() const {
    std::vector<std::string> names;
    for (const auto& [name, factory] : _factories) names.push_back(name);
    std::ranges::sort(names);
    return names;
}

Ref<Object> ClassRegistry::create(std::string_view name, const Value& arguments) const {
    const Class::Factory* factory = find(name);
    // An unknown name gives an empty Ref, which the caller has to check.
    return factory ? (*factory)(arguments) : Ref<Object>();
}

}
