#pragma once
#include "datas/GameServices.h"

#include <string>
#include <vector>

namespace dunmire {

/// A row of the table "sns": texts and reward for sharing a win (see SNSId). Row "201" belongs to gifts between
/// friends.
class SnsSetting {
public:
    SnsSetting(GameServices& services, const std::string& id)
        : _services(services), _row(services.getDataRow("sns", id)) {}

    std::string id() const { return std::to_string(_row.get<int>("id")); }
    const std::string& name() const { return _row["name"].text(); }
    std::string title() const { return _services.getString(_row.get<int>("title")); }
    std::string description() const { return _services.getString(_row.get<int>("description")); }
    int reward() const { return _row.get<int>("reward"); } ///< coins for sharing
    /// The description, with "{0}", "{1}" ... replaced by the values.
    std::string getDesriptionCombine(const std::vector<Value>& values) const {
        return _services.getStringAndCombine(_row.get<int>("description"), values);
    }

private:
    GameServices& _services;
    Value _row;
};

}
