#pragma once
#include "views/scene/contexts/menu/MenuScreen.h"

namespace dunmire {

class MailData;
class TextField;

namespace kit {
class List;
}

/// The player's letters. Their coins are credited at once; several opened letters are reported to the server
/// together.
class MailBoxContext : public MenuScreen {
public:
    MailBoxContext() : MenuScreen("ui_common", "mailBox") {}
    void onCreated() override;
    void close(const Value& args = {}) override;

private:
    kit::List* list() const;
    void button_onTriggered(Event& event);
    double openLetter(const MailData& mail); ///< returns the letter's coins
    double openDaily(const MailData& mail);
    void report();
    void showLetters(); ///< adds the letters that the list lacks
    void showEmpty(bool isEmpty);

    Value _opened = Value::list(); ///< opened letters that were not reported to the server yet
    Scope::Id _delay = 0;
    WeakRef<TextField> _empty; ///< says that there are no letters
};

}
