#pragma once
#include "orvo/utils/DataConverter.h"

namespace dunmire {

/// Converts a setting before objects are created: adds inherited keys ("_extends"), and resolves the references
/// to children ("_child") and texts ("_text").
class UISettingConverter : public DataConverter {
public:
    /// Limits of nested references and of scanned objects, because a layout may refer to itself.
    static constexpr int DEEPEST = 32, LARGEST = 50000;

    UISettingConverter();

    /// The names of all resources that a layout of either format refers to, in the order of their occurrence.
    std::vector<std::string> findResource(const Value& setting) const;
};

}
