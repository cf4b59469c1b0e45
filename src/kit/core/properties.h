#pragma once
#include "kit/textures/ScaleTextures.h"
#include "scene/Text.h"

namespace dunmire::kit {

/// A named property for a text format; accepts the same values as a text field's "format".
template <typename Control>
Property formatProperty(std::string name) {
    return {.name = std::move(name), .set = [](Object& object, const Value& value) {
                TextField reader(0, 0);
                if (setProperty(reader, "format", value))
                    static_cast<Control&>(object).setFormat(reader.format());
            }};
}

/// A named property for a skin; accepts all values that skinFrom() can convert.
template <typename Control, auto GETTER, auto SETTER>
Property skinProperty(std::string name) {
    return {
        .name = std::move(name),
        .get = [](const Object& object) -> Value { return (static_cast<const Control&>(object).*GETTER)(); },
        .set = [](Object& object,
                  const Value& value) { (static_cast<Control&>(object).*SETTER)(skinFrom(value)); }};
}

}
