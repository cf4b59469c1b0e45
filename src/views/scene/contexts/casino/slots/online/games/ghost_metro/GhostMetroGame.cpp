/*
 * Lets the player pick a single ticket and shows what it has won. play is one straight sequence:
 * the introduction in begin, one choice, the score and a pause of five seconds. The picked ticket
 * stays lit with the score on it, while shades are laid over the others.
 */
#include "kit/controls/Button.h"
#include "scene/Shapes.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"
#include "views/scene/contexts/casino/slots/online/games/ghost_metro/shimmer.h"
#include "views/scene/display/actions/BaseAction.h"

namespace dunmire {

/// The player picks one of five tickets, and wins the number that is written on it.
class GhostMetroGame : public PickGame {
public:
    using PickGame::PickGame;
    void test(std::function<void()>) override { picks().playAlone(shown, 4); }

private:
    Script begin() override {
        picks().setAtOnce(true);
        picks().setGlow({.blur = 3});
        Ref<Sprite> board = put<Sprite>("board");
        sound("choice");
        // The tickets are offered after this wait, so none can be picked while the words are still
        // playing.
        co_await playAction(put<BaseAction>("choice_word"));
        offer(board, "reel");
    }

    /// Waits until an action that has already started is complete, then removes it.
    Script playAction(Ref<BaseAction> action) {
        co_await event(*action, SceneEvent::COMPLETE);
        action->close();
        action->dispose();
    }

    Script play() override {
        co_await begin();
        Ref<DisplayObject> ticket = co_await picks().among(offered());
        // Without a ticket the game ends here and sets no score.
        if (!ticket) co_return;
        keepLit(*ticket);
        sound("selected");
        sound("smoke");
        Ref<BaseAction> smoke = put<BaseAction>("end_smoke_mc");
        smoke->setPosition(ticket->x() - 10, ticket->y());
        shown.run(playAction(smoke));
        // The number comes from the arguments and not from the ticket, so the choice does not
        // change the win.
        setScore(int(nextArg()));
        showScore(*ticket);
        for (const auto& other : offered()) {
            if (other == ticket) continue;
            put("shade", field())->setPosition(other->x(), other->y());
        }
        co_await seconds(5);
    }

    static void keepLit(DisplayObject& ticket) {
        auto* button = dynamic_cast<kit::Button*>(&ticket);
        // This reference keeps the skin alive while it is on neither face. Afterwards the ticket
        // looks lit without the pointer over it.
        Ref<DisplayObject> lit(button ? button->skin(kit::Face::hover) : nullptr);
        if (!lit) return;
        button->setSkin(kit::Face::hover, {});
        button->setSkin(kit::Face::up, lit);
    }

    /// The score rises out of the ticket.
    void showScore(const DisplayObject& ticket) {
        Ref<Sprite> panel = put<Sprite>("verticalScore");
        auto* text = panel->child<TextField>("text");
        text->setText(std::to_string(score()));
        panel->setPosition(ticket.x() + (ticket.width() - panel->width()) / 2, ticket.y());
        auto window = make<Quad>(text->width(), text->height());
        // The text itself stands still. The window starts just below it and slides up over it, so
        // the lowest part of the number shows first: for a text at y 10 that is 40 high, the
        // window goes from 50 to 10.
        window->setPosition(text->x(), text->y() + text->height());
        panel->setMask(window);
        shown.tween(window.get(), {{"y", text->y()}}, {.seconds = 1});
        shimmer(*text, shown);
    }
};

template Ref<Object> makeTheme<GhostMetroGame>(const Value&);

}
