#pragma once
#include "views/scene/contexts/menu/MenuScreen.h"

namespace dunmire {

class MailData;

namespace kit {
class List;
}

/// The player's letters. What they bring is credited at once; the server hears of several together.
class MailBoxContext : public MenuScreen {
public:
    MailBoxContext() : MenuScreen("ui_common", "mailBox") {}
    void onCreated() override;
    void close(const Value& args = {}) override;

private:
    kit::List* list() const;
    void button_onTriggered(Event& event);
    double openLetter(const MailData& mail); ///< the coins in it
    double openDaily(const MailData& mail);
    void report();
    void showEmpty();

    Value _opened = Value::list(); ///< letters of which the server has not heard
    Scope::Id _delay = 0;
};

}
