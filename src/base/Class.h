#pragma once
#include "base/Value.h"

#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace dunmire {

/// A named property of a class. Tweens use getNumber and setNumber, which need no Value.
struct Property {
    std::string name;
    Value (*get)(const Object&) = nullptr;        ///< null for a write-only property
    void (*set)(Object&, const Value&) = nullptr; ///< null for a read-only property
    double (*getNumber)(const Object&) = nullptr;
    void (*setNumber)(Object&, double) = nullptr; ///< integer properties cut the fraction off
};

/// Describes a class for data files: its name and its properties.
///
/// Every class that layouts, tweens or tables may name has one static Class, made from its setters:
///
///     const Class& Quad::type() const {
///         static const Class type = Class("scene.display.Quad", &DisplayObject::staticType())
///                                       .property<&Quad::color, &Quad::setColor>("color");
///         return type;
///     }
///
/// C++ code calls the setters directly; property names are for layouts, tweens and tables.
class Class {
public:
    using Factory = std::function<Ref<Object>(const Value& arguments)>;

    Class(std::string name, const Class* base) : _name(std::move(name)), _base(base) {}

    template <auto GETTER, auto SETTER>
    Class& property(std::string name);
    /// A write-only property.
    template <auto SETTER>
    Class& writable(std::string name);
    template <auto GETTER>
    Class& readable(std::string name);
    /// A public data member as a property.
    template <auto FIELD>
    Class& field(std::string name);
    Class& property(Property property);

    const std::string& name() const { return _name; }
    const Class* base() const { return _base; }
    /// The class's own or inherited property, or null.
    const Property* find(std::string_view name) const;
    /// All properties, inherited ones first; an overridden property is listed once.
    std::vector<const Property*> properties() const;

private:
    std::string _name;
    const Class* _base;
    std::vector<std::shared_ptr<const Property>> _properties;
    mutable std::unordered_map<std::string_view, const Property*> _found;

    template <typename T>
    static Value wrap(T&& value);
    template <typename T>
    static T unwrap(const Value& value);
    template <auto GETTER>
    static void addGetter(Property& property);
    template <auto SETTER>
    static void addSetter(Property& property);
};

/// Sets a property by name. False if the class has no such property, or a read-only one.
bool setProperty(Object& object, std::string_view name, const Value& value);
/// Reads a property by name. An empty value if the class has no such property, or a write-only one.
Value getProperty(const Object& object, std::string_view name);

/// The classes that data files can create, by their full dotted name.
class ClassRegistry {
public:
    /// Registering a name again replaces its factory.
    void add(std::string name, Class::Factory factory) { _factories[std::move(name)] = std::move(factory); }
    /// Registers a class that is created without arguments.
    template <typename T>
    void add(std::string name) {
        add(std::move(name), [](const Value&) -> Ref<Object> { return make<T>(); });
    }
    bool has(std::string_view name) const { return find(name); }
    const Class::Factory* find(std::string_view name) const; ///< null if the name is unknown
    std::vector<std::string> names() const;                  ///< in alphabetical order
    /// Creates an object. Arguments are a list or none. Null if the name is unknown or the arguments are
    /// invalid.
    Ref<Object> create(std::string_view name, const Value& arguments = {}) const;

private:
    std::unordered_map<std::string, Class::Factory> _factories;
};

// --- building a Property from a getter and a setter

namespace detail {
template <typename T>
struct Member;
template <typename C, typename R>
struct Member<R (C::*)() const> {
    using Owner = C;
    using Type = std::remove_cvref_t<R>;
};
template <typename C, typename R, typename A>
struct Member<R (C::*)(A)> {
    using Owner = C;
    using Type = std::remove_cvref_t<A>;
};
template <typename T>
struct Field;
template <typename C, typename T>
struct Field<T C::*> {
    using Owner = C;
    using Type = T;
};
template <typename T>
struct IsRef : std::false_type {};
template <typename T>
struct IsRef<Ref<T>> : std::true_type {
    using Target = T;
};
template <typename T>
inline constexpr bool isNumeric = std::is_arithmetic_v<T> && !std::is_same_v<T, bool>;
double propertyNumber(const Value& value);
bool propertyBoolean(const Value& value);
std::string propertyText(const Value& value);
}

template <typename T>
T Class::unwrap(const Value& value) {
    if constexpr (std::is_same_v<T, Value>)
        return value;
    else if constexpr (std::is_same_v<T, bool>)
        return detail::propertyBoolean(value);
    else if constexpr (std::is_floating_point_v<T>)
        return T(detail::propertyNumber(value));
    else if constexpr (std::is_unsigned_v<T>)
        return T(int64_t(detail::propertyNumber(value)));
    else if constexpr (std::is_integral_v<T>)
        return T(Value(detail::propertyNumber(value)).wide());
    else if constexpr (std::is_same_v<T, std::string> || std::is_same_v<T, std::string_view>)
        return T(detail::propertyText(value));
    else if constexpr (detail::IsRef<T>::value)
        return T(value.handle<typename detail::IsRef<T>::Target>());
    else if constexpr (std::is_pointer_v<T>)
        return value.handle<std::remove_pointer_t<T>>();
    else
        static_assert(!sizeof(T), "no way to make this type of property from a value");
}

template <typename T>
Value Class::wrap(T&& value) {
    using Type = std::remove_cvref_t<T>;
    if constexpr (std::is_pointer_v<Type>)
        return Value(static_cast<Object*>(value));
    else
        return Value(std::forward<T>(value));
}

template <auto GETTER>
void Class::addGetter(Property& property) {
    using Getter = detail::Member<decltype(GETTER)>;
    using Owner = typename Getter::Owner;
    property.get = [](const Object& object) { return wrap((static_cast<const Owner&>(object).*GETTER)()); };
    if constexpr (detail::isNumeric<typename Getter::Type>) {
        property.getNumber = [](const Object& object) {
            return double((static_cast<const Owner&>(object).*GETTER)());
        };
    }
}

template <auto SETTER>
void Class::addSetter(Property& property) {
    using Setter = detail::Member<decltype(SETTER)>;
    using Owner = typename Setter::Owner;
    using Type = typename Setter::Type;
    static_assert(!std::is_same_v<Type, std::string_view>, "take a std::string, a view would dangle");
    property.set = [](Object& object, const Value& value) {
        (static_cast<Owner&>(object).*SETTER)(unwrap<Type>(value));
    };
    if constexpr (detail::isNumeric<Type>) {
        property.setNumber = [](Object& object, double number) {
            if constexpr (std::is_floating_point_v<Type>)
                (static_cast<Owner&>(object).*SETTER)(Type(number));
            else
                (static_cast<Owner&>(object).*SETTER)(Type(int64_t(number)));
        };
    }
}

template <auto GETTER, auto SETTER>
Class& Class::property(std::string name) {
    Property property{.name = std::move(name)};
    addGetter<GETTER>(property);
    addSetter<SETTER>(property);
    return this->property(std::move(property));
}

template <auto SETTER>
Class& Class::writable(std::string name) {
    Property property{.name = std::move(name)};
    addSetter<SETTER>(property);
    return this->property(std::move(property));
}

template <auto GETTER>
Class& Class::readable(std::string name) {
    Property property{.name = std::move(name)};
    addGetter<GETTER>(property);
    return this->property(std::move(property));
}

template <auto FIELD>
Class& Class::field(std::string name) {
    using Owner = typename detail::Field<decltype(FIELD)>::Owner;
    using Type = typename detail::Field<decltype(FIELD)>::Type;
    Property property{.name = std::move(name)};
    property.get = [](const Object& object) { return wrap(static_cast<const Owner&>(object).*FIELD); };
    property.set = [](Object& object, const Value& value) {
        static_cast<Owner&>(object).*FIELD = unwrap<Type>(value);
    };
    return this->property(std::move(property));
}

}
