#pragma once
#include "orvo/utils/DataConverter.h"

namespace dunmire {

/// What happens to a setting before anything is made from it: it inherits ("_extends"), its children are
/// looked up ("_child"), its texts too ("_text").
class UISettingConverter : public DataConverter {
public:
    /// Where a layout that names itself, or many times what is in it, comes to an end.
    static constexpr int DEEPEST = 32, LARGEST = 50000;

    UISettingConverter();

    /// The names of all resources that a layout of either format refers to, in the order found.
    std::vector<std::string> findResource(const Value& setting) const;
};

}
