#pragma once
#include <string>
#include <utility>
#include <variant>

namespace dunmire {

/// The reason of a failure that the caller must expect: disk, network, damaged file.
struct Error {
    std::string message;
};

/// A value, or the reason why there is none.
template <typename T>
class [[nodiscard]] Result {
public:
    Result(T value) : _content(std::in_place_index<0>, std::move(value)) {}
    Result(Error error) : _content(std::in_place_index<1>, std::move(error)) {}

    explicit operator bool() const { return _content.index() == 0; }
    T& operator*() & { return std::get<0>(_content); }
    const T& operator*() const& { return std::get<0>(_content); }
    T&& operator*() && { return std::get<0>(std::move(_content)); }
    T* operator->() { return &std::get<0>(_content); }
    const T* operator->() const { return &std::get<0>(_content); }
    /// Empty on success.
    std::string error() const { return *this ? std::string() : std::get<1>(_content).message; }

private:
    std::variant<T, Error> _content;
};

/// The result of a function that returns nothing but may fail.
class [[nodiscard]] Status {
public:
    Status() = default;
    Status(Error error) : _failed(true), _message(std::move(error.message)) {}
    explicit operator bool() const { return !_failed; }
    const std::string& error() const { return _message; }

private:
    bool _failed = false;
    std::string _message;
};

}
