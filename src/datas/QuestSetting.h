#pragma once
#include "datas/GameServices.h"

namespace dunmire {

/// Texts and picture of a kind of quest, a row of the table "quest_type".
class QuestSetting {
public:
    QuestSetting(GameServices& services, int type)
        : _row(services.getDataRow("quest_type", std::to_string(type))) {}

    std::string path() const { return _row["path"].text(); } ///< address of the picture
    int messageId() const { return _row.get<int>("message_id"); }
    Value type() const { return _row["type"]; }
    Value bar_toolTip() const { return _row["bar_toolTip"]; }

private:
    Value _row;
};

}
