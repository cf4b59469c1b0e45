/*
 * Receives messages from the board server and shows announcements one at a time in a strip on the
 * top layer. socket_onMessage() puts them in a queue; play() takes the first, display() fills the
 * strip and sets a timer, and complete() clears the strip and plays the next. The timers and
 * listeners of one announcement live in _shown, so that complete() can end them together. Pauses,
 * opened screens and finished missions cut in through setPause() and makeWay(), which also lead to
 * complete(). The constructor listens to the context and popup managers, so Application::startup()
 * must have run before.
 */
#include "Board.h"

#include "ExternalAPI.h"
#include "GameManager.h"
#include "Qel.h"
#include "Settings.h"
#include "base/Guard.h"
#include "base/Loose.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "events/SlotEvent.h"
#include "kit/controls/ImageLoader.h"
#include "net/SocketIoClient.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/contexts/Context.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Engine.h"
#include "views/scene/contexts/menu/MenuScreen.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

namespace {

// The kinds of message that socket_onMessage() acts on; others are dropped.
enum Kind { NOTICE = 2, ANNOUNCEMENT = 8 };
// Counted from the end of the delay: an announcement with a wait of 5 seconds is over after 8.
constexpr double SHOWN_SECONDS = 3;
constexpr float PICTURE = 50, BIG_PICTURE = 150;
constexpr size_t OWN_PARTS = 2; ///< children of the strip that the layout has built
constexpr const char* TEST_COMMAND = "testBoard";

/// Escapes markup in a player's name, because players choose their names freely.
std::string escaped(std::string_view text) {
    std::string result;
    // One pass over the original characters, so the "&" of an inserted entity is not escaped
    // again: "<b>" becomes "&lt;b&gt;".
    for (char c : text)
        result += c == '&' ? "&amp;" : c == '<' ? "&lt;" : c == '>' ? "&gt;" : std::string(1, c);
    return result;
}

std::string colorOrWhite(const std::string& color) {
    // The color ends up inside an attribute of the markup, so nothing but "#" and six hexadecimal
    // digits may pass: "#F8C0BF" is kept, while "red" gives white.
    const bool valid = color.size() == 7 && color[0] == '#' &&
                       color.find_first_not_of("0123456789abcdefABCDEF", 1) == color.npos;
    return valid ? color : "#FFFFFF";
}

}

Board::Board() : _bigImage(make<kit::ImageLoader>()), _shown(Qel::scheduler()) {
    _bigImage->setSize(BIG_PICTURE, BIG_PICTURE);
    _bigImage->setPivot(BIG_PICTURE / 2, BIG_PICTURE / 2);
    // The big picture can cover the small one; untouchable, it lets the next touch reach the small
    // one, which closes it again.
    _bigImage->setTouchable(false);
    Qel::eventBus().on(SlotEvent::ENTER_BONUS_GAME, this, &Board::bus_onEnterBonus);
    Qel::eventBus().on(SlotEvent::BONUS_COMPLETE, this, &Board::bus_onBonusWin);
    Qel::eventBus().on(ServiceEvent::FINISH_DAILY_QUEST, this, &Board::bus_onMissionFinished);
    Qel::contextManager().on(UIEvent::OPEN_COMPLETED, this, &Board::screen_onOpened);
    Qel::popupManager().on(UIEvent::CREATE_COMPLETED, this, &Board::screen_onOpened);
}

Board::~Board() {
    if (_socket) Console::unregisterCommand(TEST_COMMAND);
    if (_banner) Qel::uiManager()->disposeInstance(_banner);
    // The big picture is put on the top layer and not in the banner, so it needs its own disposal.
    _bigImage->dispose();
}

// --- the connection

void Board::connect() {
    // after a refusal by the server the client does not reconnect by itself; the player's switch does it here
    if (_socket) return _socket->connect();
    Engine& engine = Engine::current();
    _socket = make<SocketIoClient>(
        *engine.platform().sockets, engine.timers(),
        SocketIoClient::Setup{.url = Qel::settings().boardUrl(),
                              .onConnect =
                                  [this] {
                                      // The login uses the uid and token that the player has at
                                      // the moment of connecting, not those at the call of
                                      // connect().
                                      const UserData& player = Qel::userData();
                                      _socket->emit("login",
                                                    Value::list({Value::object(
                                                        {{"uid", player.uid()}, {"token", player.token()}})}));
                                      _isConnected = true;
                                  },
                              .onEvent =
                                  [this](const std::string& name, const Value& arguments) {
                                      if (name == "msg") socket_onMessage(arguments[0]);
                                  },
                              .onDisconnect = [this] { _isConnected = false; }});
    _socket->connect();
    // the game goes on without the ticker if its layout can't be built
    if (!_banner)
        guarded([this] {
            _banner = Qel::uiManager()->createInstance<Sprite>("ui_announcment");
            Qel::uiManager()->topLayer().add(_banner);
        });
    Console::registerCommand(TEST_COMMAND, [this] { test(); });
}

// Drops what waits, but an announcement on show runs to its end; its timer then finds an empty
// queue.
void Board::disconnect() {
    _messageList.clear();
    if (!_socket) return;
    _socket->close();
    _socket = nullptr;
    _isConnected = false;
    Console::unregisterCommand(TEST_COMMAND);
}

// An announcement is a list of kind, picture, color, name, text, image and delay. A notice has its
// text in second place and does not enter the queue.
void Board::socket_onMessage(const Value& message) {
    const int kind = toInt32(message[0]);
    if (kind == NOTICE) Qel::showMessage(message[1].text());
    if (kind != ANNOUNCEMENT) return;
    // in the background nothing is shown, and on return this would be old news, as would be what waits already
    if (!Engine::current().running()) return _messageList.clear();
    // The delay comes in milliseconds, so 5000 means 5 seconds. A value that is not finite counts
    // as no delay.
    const double delay = toNumber(message[6]) / 1000;
    _messageList.push_back({.picture = message[1].text(),
                            .color = message[2].text(),
                            .name = message[3].text(),
                            .text = message[4].text(),
                            .image = message[5].text(),
                            .seconds = std::isfinite(delay) ? delay : 0});
    if (!_isPlaying) play();
}

// --- one announcement after the other

void Board::setPause(bool pause) {
    // Without a change nothing happens. Otherwise the end of a bonus game that had caused no pause
    // would cut off the announcement on show.
    if (std::exchange(_pause, pause) == pause) return;
    // complete() doubles as the restart: it plays the next waiting announcement, or marks the
    // ticker as idle if there is none.
    if (!pause) complete();
}

// Needs a queue that is not empty, unless paused. socket_onMessage() has just added an entry, and
// complete() tests for one.
void Board::play() {
    if (_pause) return;
    _isPlaying = true;
    Announcement next = std::move(_messageList.front());
    _messageList.pop_front();
    display(next);
}

void Board::display(const Announcement& announcement) {
    // Only the time by which a delay exceeds the one before it is waited, since _delayOffset holds
    // the previous delay as a negative number. Delays of 5, 5 and 7 seconds in a row give waits of
    // 5, 0 and 2.
    const double wait = std::max(0.0, announcement.seconds + _delayOffset);
    if (auto* strip = _banner ? _banner->child<Sprite>("announcemnet") : nullptr) {
        strip->add(Qel::externalAPI().queryUserPictureByUrl(announcement.picture, int(PICTURE)));
        if (!announcement.image.empty()) addImage(*strip, announcement.image);
        auto& text = *strip->child<TextField>("text");
        text.setHtml(true);
        text.setText(fmt::format("<font color='{}'><B>{}</B>{}", colorOrWhite(announcement.color),
                                 escaped(announcement.name), announcement.text));
        auto move = [this] {
            // Tested when the strip is about to move, because a screen may have opened during the
            // wait. If the place is taken, the announcement stays unseen but still uses up its
            // time.
            if (!isPlaceTaken()) Qel::uiManager()->startActionBuilder(*_banner);
        };
        if (wait > 0)
            _shown.after(wait, move);
        else
            move();
    }
    // Set even if there is no banner, so the queue keeps moving without a display.
    _shown.after(wait + SHOWN_SECONDS, [this] { complete(); });
    _delayOffset = -announcement.seconds;
}

/// True if the ticker's place is in use: all machines but those of quests show their jackpots there, the
/// loading screen has the game's title, menu screens and popups have theirs, and a finished mission is
/// announced.
bool Board::isPlaceTaken() const {
    const auto isOpen = [](const char* name) {
        const auto* screen = Qel::contextManager().getContext<Context>(name);
        // A screen that the manager doesn't return counts as closed.
        return screen && screen->isOpened();
    };
    const std::string& place = Qel::gameManager().schedule();
    const bool hasJackpot = place == "online" || place == "classic" || place == "vip";
    // the loading screen stays for a second after the move
    return hasJackpot || Qel::gameManager().isMoving() || isOpen(ContextName::LOADING_BAR) ||
           isOpen(ContextName::DAILY_QUEST_COMPLETED_TIP) || isOpen(ContextName::JACKPOT_COLLECTIONS) ||
           MenuScreens::isAnyOpen() || Qel::popupManager().current();
}

void Board::screen_onOpened() {
    if (isPlaceTaken()) makeWay();
}

void Board::makeWay() {
    // If another announcement waits, complete() starts it at once, and its own move checks the
    // place again.
    if (_isPlaying) complete();
}

void Board::complete() {
    // Comes first, because setPause() and makeWay() can call this before the time is up. A timer
    // left over would move or end the next announcement.
    _shown.end();
    _bigImage->removeFromParent();
    if (_banner) Qel::uiManager()->stopActionBuilder(*_banner); // hides the strip, if it is still there
    // Removes the pictures that display() has added and keeps the layout's own parts for the next
    // announcement.
    if (auto* strip = _banner ? _banner->child<Sprite>("announcemnet") : nullptr) strip->disposeAll(OWN_PARTS);
    // During a pause play() returns at once and _isPlaying stays true, so new messages only join
    // the queue until setPause(false) comes here again.
    if (!_messageList.empty()) return play();
    _isPlaying = false;
    _delayOffset = 0;
}

// --- a touch enlarges the announcement's picture

void Board::addImage(Sprite& strip, const std::string& address) {
    auto image = make<kit::ImageLoader>();
    image->setSize(PICTURE, PICTURE);
    image->setPivot(PICTURE / 2, PICTURE / 2);
    // The pivot is the middle of the picture. With bounds 600 wide, x is 575 and the picture spans
    // 550 to 600, flush with the right edge.
    image->setPosition(strip.ownBounds().width - PICTURE / 2, PICTURE / 2); // without the strip's own scale
    Qel::loadForeignImage(address, image);
    strip.add(image);
    // The bare pointer is good for as long as the listener lives: complete() ends _shown before it
    // disposes of the strip's added children.
    _shown.on(*image, SceneEvent::TOUCH, [this, view = image.get()](Event& event) {
        if (static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::began) image_onTouched(*view);
    });
}

void Board::image_onTouched(kit::ImageLoader& image) {
    // The picture works as a switch: if the enlarged one was on show, this touch has just removed
    // it and nothing more is to do.
    if (_bigImage->removeFromParent()) return;
    _bigImage->setSource(Ref<Texture>(image.texture()));
    Sprite& layer = Qel::uiManager()->topLayer();
    // The bounds are taken in the top layer's coordinates, because the big picture is placed there
    // and not in the strip.
    const Rect place = image.bounds(&layer);
    _bigImage->setPosition(place.x, place.y);
    layer.add(_bigImage);
}

/// For developers: shows one announcement of each kind.
void Board::test() {
    struct Sample {
        const char *color, *text, *image = "";
    };
    for (const auto& [color, text, image] :
         {Sample{"#F8C0BF", " just completed a quest!"},
          Sample{"#F5DC2B", " just hit a jackpot and found a treasure!", "image/slot/symbol/jackpot_105.png"},
          Sample{"#F5DC2B", ": the Graveyard Shift jackpot is ready to be won!"},
          Sample{"#C78AE8", " just won 125,000 coins with lucky spins!"},
          Sample{"#C78AE8", " just won 98,000 coins with free spins!"},
          Sample{"#B7E8C1", " just hit a super win in Graveyard Shift!"},
          Sample{"#B7E8C1", " just hit a big win in Dragon's Hoard!"}})
        socket_onMessage(
            Value::list({int(ANNOUNCEMENT), "guest.png", color, "Tester (Lv. 25)", text, image, 5000}));
}

}
