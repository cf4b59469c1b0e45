/*
 * Shows the current quest or, if opened with the type COMPLETE, celebrates a finished one. open()
 * takes a copy of the quest, and onOpened() picks the path. The celebration is one chain of
 * coroutines: banner, choice of a card, payment by the server, then perhaps an unlocked machine,
 * and the next quest. _information holds the panel that carries the buttons, _cards exists only
 * while cards are on the table, and _isCollected makes sure that the reward is requested once,
 * even if the show breaks off.
 */
#include "views/scene/contexts/casino/slots/quest/QuestContext.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Log.h"
#include "datas/QuestData.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "events/SlotEvent.h"
#include "kit/controls/ImageLoader.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "scene/Particles.h"
#include "scene/PixelMask.h"
#include "scene/Text.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/casino/slots/quest/questTexts.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/display/actions/ParticleAction.h"

namespace dunmire {

using DisplayObjectUtil::setText;

namespace {

constexpr const char* QUEST_TABLE = "ui_slot_common";

/// Asks the server for the reward. The coins are credited even if this screen has closed, because the server
/// has paid them.
void creditReward(double reward) {
    auto& service = Qel::conn().permanentQuestRewardService();
    // The listener is set before the request is sent and answers one time only. It captures values
    // instead of the screen, so it can outlive it. The slot is noted now, to be compared with the
    // one that is current when the answer comes.
    service.once(ServiceEvent::PERMANENT_QUEST_REWARD,
                 [reward, slot = Qel::userData().questSlotId()](Event& event) {
                     Qel::userData().addToCoin(reward);
                     // in another machine this quest would be taken for that machine's
                     if (Qel::userData().questSlotId() == slot) Qel::userData().updateQuest(event.data());
                     Qel::eventBus().dispatch(SlotEvent::PERMANENT_QUEST_REWARD, reward);
                     // A running machine counts the reward as part of its win.
                     if (ISlotGame* machine = Qel::slotGame()) machine->setWin(machine->win() + reward);
                 });
    service.send();
}

}

// Chooses the factors for the two cards that the player did not pick, as indices into
// MULTIPLY_SETTING. One of the indices 5 and 6 is left out, 6 in about 70% of the cases. With
// seven factors, an own index of 2 and 6 left out, 0, 1, 3, 4 and 5 remain: 5 is the best, and the
// other card gets one of the rest.
std::array<int, 2> QuestContext::getOtherMultiply(int multiplyIndex, Random& random) {
    constexpr int HUNDRED = 5, THOUSAND = 6;
    const int missing = random.next() > 0.7 ? HUNDRED : THOUSAND;
    std::vector<int> left;
    for (int i = 0; i < int(MULTIPLY_SETTING.size()); ++i) {
        if (i != multiplyIndex && i != missing) left.push_back(i);
    }
    // The indices were added in rising order, so the last is the highest. It is taken out so that
    // the second draw cannot repeat it.
    const int best = left.back();
    left.pop_back();
    // Shuffles the two, so that the better card does not always lie on the same side.
    const bool isFirst = random.next() > 0.5;
    const int other = left[random.index(left.size())];
    return isFirst ? std::array{best, other} : std::array{other, best};
}

QuestContext::QuestContext() : MenuScreen(QUEST_TABLE, "quest") {}
QuestContext::~QuestContext() = default;

void QuestContext::open(const Value& args) {
    MenuScreen::open(args);
    _type = args["type"].text();
    _isCollected = false;
    const auto* quest = args["quest"].handle<QuestData>();
    if (!quest) quest = Qel::userData().slotQuest();
    // A copy, because the server's answer to the reward updates the user's quest while this screen
    // still needs the bet and factor of the old one. Without a quest in the arguments or in the
    // user's data it stays null, and onOpened() closes the screen.
    _quest = quest ? make<QuestData>(quest->_data) : Ref<QuestData>();
}

void QuestContext::onOpened() {
    if (!_quest) {
        // disposed at once, because the machine that has opened this screen waits for its end
        logWarning("the quest window was opened without a quest");
        shown.after(0, [] { Qel::contextManager().dispose(ContextName::QUEST); });
    } else if (_type == COMPLETE) {
        shown.run(celebrateToTheEnd());
    } else {
        _information = getQuestInformation();
        build("questLogo", _information.get());
        root()->add(_information);
    }
}

void QuestContext::onClosed() {
    for (Ref<Sprite>* part : {&_information, &_cards}) {
        // Each member is emptied before its panel is disposed of. _cards is still set here if the
        // screen closes in the middle of the choice.
        if (Ref<Sprite> built = std::exchange(*part, {})) Qel::uiManager()->disposeInstance(built);
    }
    _quest = {};
}

DisplayObject* QuestContext::closeButton() const {
    // The plain view uses the screen's own back button. The celebration hides that one and uses
    // the panel's, which counts only while press() has made it visible; until then the result is
    // null.
    if (_type != COMPLETE) return root() ? root()->child("backButton") : nullptr;
    DisplayObject* button = _information ? _information->child("backButton") : nullptr;
    return button && button->visible() ? button : nullptr;
}

// Lets the screen play itself: the cards are picked automatically, and once a second the visible
// button is pressed, "nextButton" before the back button. onComplete is called right away, not at
// the end of the celebration.
void QuestContext::test(std::function<void()> onComplete) {
    _picks->playAlone(shown);
    shown.every(1, [this] {
        DisplayObject* next = _information ? _information->child("nextButton") : nullptr;
        if (!next || !next->visible()) next = closeButton();
        if (next) next->dispatch(SceneEvent::TRIGGERED);
    });
    if (onComplete) onComplete();
}

// --- panels

Ref<Sprite> QuestContext::build(const std::string& row, Sprite* into) {
    auto object = Qel::uiManager()->createInstance<Sprite>(QUEST_TABLE, row);
    // During the celebration celebrateToTheEnd() catches this, so a faulty layout costs the show
    // but not the reward.
    if (!object) throw std::runtime_error(row + " must be a container");
    if (into) into->add(object);
    Qel::uiManager()->startActionBuilder(*object);
    return object;
}

Ref<Sprite> QuestContext::getQuestInformation() {
    Ref<Sprite> panel = build("quest_information", nullptr);
    if (auto* message = panel->child<TextField>("message")) {
        message->setText(questTexts::description(*_quest));
        message->setHtml(true);
    }
    auto* icon = panel->child<kit::ImageLoader>("questIcon");
    if (!icon) return panel;
    questTexts::showIcon(*icon, *_quest);
    if (questTexts::isOfSymbol(*_quest)) {
        Ref<Sprite> frame = build("questSymbolFrame", nullptr);
        // Inserted at the icon's own index, which moves the icon up by one, so the frame lies
        // behind it.
        panel->insert(size_t(panel->indexOf(icon)), frame);
    }
    return panel;
}

Ref<Sprite> QuestContext::getUnlockSlot() {
    SlotSetting& machine = Qel::helperSetting();
    const QuestData* done = Qel::userData().completedQuest();
    // Only the machine's last quest unlocks something. Indices count from 1 here: with five
    // quests, index 5 passes. In all other cases the result is null, and celebrate() goes straight
    // to the next quest.
    if (!done || done->index() != int(machine.quest().size())) return {};
    const int next = machine.nextSlot();
    // A next machine of 0, or one that the lobby does not know, leads to the "quest_commingSoon"
    // card without icon and message.
    const bool isThere = next != 0 && Qel::services().slots().hasSlotById(next);
    Ref<Sprite> card = build(isThere ? "quest_completed" : "quest_commingSoon", nullptr);
    build("questLogo_complete", card.get());
    if (!isThere) return card;
    if (auto* icon = card->child<kit::ImageLoader>("slotIcon"))
        Qel::loadImage(SlotSetting(Qel::services(), next).image(), Ref(icon));
    if (auto* message = card->child<TextField>("message")) {
        message->setText(Qel::getString(6000 + next));
        Qel::setTextFieldHtmlString(*message);
    }
    return card;
}

// --- a quest is done

/// Collects the reward and disposes of this screen even if the celebration fails, because the machine waits for
/// the end and the player for the coins.
Script QuestContext::celebrateToTheEnd() {
    try {
        co_await celebrate();
    } catch (const std::exception& error) {
        logError(std::string("the celebration of the quest failed: ") + error.what());
    }
    // Stands after the handler because C++ allows no co_await inside a catch block. If collect()
    // had already begun, the request is out and must not be sent again.
    if (!_isCollected) co_await collect();
    Qel::contextManager().dispose(ContextName::QUEST);
}

Script QuestContext::celebrate() {
    // The player cannot leave by the screen's own button during the celebration; the panel's back
    // button appears at its very end.
    root()->child("backButton")->setVisible(false);
    _information = build("quest_complete", root());
    for (const char* button : {"nextButton", "backButton"}) _information->child(button)->setVisible(false);

    Ref<Sprite> done = getQuestInformation();
    _information->add(done);
    build("questLogo", done.get());
    Ref<Sprite> banner = build("quest_completeText", done.get());
    // invisible at first, because letters of this size would fill the screen with yellow
    banner->setScale(100);
    banner->setAlpha(0);
    shown.tween(banner.get(), {{"alpha", 1}}, {.seconds = 1, .ease = ease::in});
    co_await tween(banner, {{"scale", 1}}, {.seconds = 1, .ease = ease::out});
    if (auto* beam = banner->child<PixelMaskSprite>("lightSprite")) {
        // The words serve as a mask, so the moving light is visible only within the letters.
        beam->setPixelMask(Qel::uiManager()->createInstance(QUEST_TABLE, "quest_completeWords"));
        if (auto* light = beam->child<BaseAction>("light")) light->start();
    }
    co_await seconds(1);
    co_await press("nextButton");

    // Not awaited, so the old panel fades while the cards appear. The lambda's reference keeps the
    // panel alive until it is disposed of.
    shown.tween(done.get(), {{"alpha", 0}}, {.seconds = 0.5, .onComplete = [done] { done->dispose(); }});
    co_await pickCard();

    // the quest that was paid gives way to the next one
    if (const QuestData* next = Qel::userData().slotQuest()) _quest = make<QuestData>(next->_data);
    Ref<Sprite> quest = getQuestInformation();
    build("questLogo", quest.get());
    if (Ref<Sprite> unlocked = getUnlockSlot()) {
        co_await exchange({}, unlocked);
        co_await press("nextButton");
        co_await exchange(unlocked, quest);
    } else {
        co_await exchange({}, quest);
    }
    co_await press("backButton");
}

// Shows a button of the panel, waits for a press and hides it again. The name is taken by value,
// because the coroutine still needs it after a temporary argument would be gone.
Script QuestContext::press(std::string name) {
    Ref<DisplayObject> button(_information->child(name));
    button->setVisible(true);
    button->setAlpha(0);
    shown.tween(button.get(), {{"alpha", 1}}, {.seconds = 0.5});
    co_await event(*button, SceneEvent::TRIGGERED);
    Qel::soundManager().play(SoundName::CLICK);
    button->setVisible(false);
}

// The next panel is added only after the old one has faded and been disposed of. An empty `old`
// skips that step.
Script QuestContext::exchange(Ref<Sprite> old, Ref<Sprite> next) {
    if (old) {
        co_await tween(old, {{"alpha", 0}}, {.seconds = 0.5});
        old->dispose();
    }
    next->setAlpha(0);
    _information->add(next);
    co_await tween(next, {{"alpha", 1}}, {.seconds = 0.5});
}

// --- the cards

std::vector<Ref<Sprite>> QuestContext::cards() const {
    // Reads the cards from the layout each time, so it may be called only while _cards is set,
    // which is within pickCard().
    std::vector<Ref<Sprite>> cards;
    for (const char* name : {"card_1", "card_2", "card_3"}) cards.emplace_back(_cards->child<Sprite>(name));
    return cards;
}

void QuestContext::setPermanentReward(double value) {
    _reward = value;
    setText(_cards.get(), "rewardText", questTexts::amount(value));
}

Script QuestContext::pickCard() {
    // a factor without a card of its own is shown as the next lower one, and paid in full
    const auto higher = std::ranges::upper_bound(MULTIPLY_SETTING, _quest->multiply());
    const int own = std::max(int(higher - MULTIPLY_SETTING.begin()) - 1, 0);
    const auto others = getOtherMultiply(own, Qel::random());
    const int top = MULTIPLY_SETTING[size_t(std::max({own, others[0], others[1]}))];

    _cards = build("permanentQuestReward", root());
    std::vector<Ref<DisplayObject>> choices;
    for (const Ref<Sprite>& card : cards()) {
        // The faces have no width until flip() opens them.
        card->child("positive")->setScaleX(0);
        // If the top score is among the three factors, all three cards get the special frame, so
        // it does not reveal which card has it.
        if (top == TOP_SCORE) {
            auto frame = Qel::uiManager()->createInstance<Clip>(QUEST_TABLE, "questRewardCardFrame2");
            frame->setName("cardFrame");
            card->insert(0, frame);
            shown.animate(*frame);
        }
        choices.push_back(card);
    }
    // The sum starts at the plain bet; showQuestPrize() counts it up by the factor.
    setPermanentReward(_quest->bet());
    _cards->setAlpha(0);
    co_await tween(_cards, {{"alpha", 1}}, {.seconds = 0.5});

    _picks->setGlow({.color = 0x8833CC, .alpha = 3});
    _picks->setAtOnce(true);
    const Ref<DisplayObject> picked = co_await _picks->among(choices);
    // The player's choice decides only where the result appears: the picked card always shows the
    // quest's own factor. The two cards left take the two entries of `others`, so the iterator
    // stays within the array.
    auto other = others.begin();
    for (const Ref<Sprite>& card : cards())
        card->child<Clip>("positive")->setCurrentFrame(card.get() == picked.get() ? own : *other++);
    co_await showQuestPrize(Ref(static_cast<Sprite*>(picked.get())));
    co_await collect();
    co_await tween(_cards, {{"alpha", 0}}, {.seconds = 0.5});
    // Empties the member as it disposes of the cards, so that onClosed() does not do it again.
    Qel::uiManager()->disposeInstance(std::exchange(_cards, {}));
}

/// Turns a card: first its back narrows, then its face widens.
void QuestContext::flip(Sprite& card, const Turn& turn) {
    DisplayObject &back = *card.child("negative"), &face = *card.child("positive");
    // The face opens to the width that the back had, since its own was set to 0 in pickCard().
    const float width = back.scaleX();
    face.setAlpha(float(turn.alpha));
    shown.tween(&back, {{"scaleX", 0}}, {.seconds = turn.close, .ease = ease::in, .delay = turn.delay});
    // Waits for the back to close: with a delay of 2 and a close of 0.25, the face begins at 2.25
    // seconds.
    shown.tween(&face, {{"scaleX", width}},
                {.seconds = turn.open, .ease = ease::out, .delay = turn.delay + turn.close});
}

// The flames start at the card's lower edge and climb to its middle within a quarter of a second.
// The lambdas hold the particle system until it is disposed of after three seconds.
void QuestContext::addFire(Sprite& card) {
    auto fire = Qel::uiManager()->createInstance<ParticleSystem>(QUEST_TABLE, "quest_fire_particle");
    const float height = card.child("negative")->height();
    fire->setEmitterY(height);
    fire->setEmitterYVariance(height / 2);
    card.add(fire);
    shown.animate(*fire);
    fire->start(0.25);
    shown.tween(height, height / 2, [fire](double y) { fire->setEmitterY(float(y)); }, {.seconds = 0.25});
    shown.after(3, [fire] { fire->dispose(); });
}

Script QuestContext::showQuestPrize(Ref<Sprite> picked) {
    const int multiply = _quest->multiply();
    const bool isTop = multiply == TOP_SCORE;
    flip(*picked, {.close = 0.4, .open = 0.7});
    if (DisplayObject* frame = picked->child("cardFrame")) {
        const float width = frame->scaleX();
        // The same times as in the flip above, so that frame and card turn as one.
        shown.tween(frame, {{"scaleX", 0}}, {.seconds = 0.4, .ease = ease::in});
        shown.tween(frame, {{"scaleX", width}}, {.seconds = 0.7, .ease = ease::out, .delay = 0.4});
        if (isTop) addFire(*picked);
    }
    for (const Ref<Sprite>& card : cards()) {
        const bool isPicked = card == picked;
        // Only a picked card with the top score keeps its frame. The others lose theirs after one
        // second, before the remaining cards turn.
        if (DisplayObject* frame = card->child("cardFrame"); frame && !(isPicked && isTop))
            shown.after(1, [frame = Ref(frame)] { frame->dispose(); });
        if (isPicked) continue;
        flip(*card, {.delay = 2, .close = 0.25, .open = 0.25, .alpha = 0.6});
        // At 2 + 0.25 seconds the card stands edge-on, so the change to grey is not seen.
        shown.after(2.25, [card] {
            auto grey = make<ColorMatrixFilter>();
            grey->adjustBrightness(-0.2f);
            grey->adjustSaturation(-1);
            card->setFilter(grey);
        });
    }

    // the factor flies from the card to the coins
    constexpr Point COINS{480, 540};
    const Point from{picked->x(), picked->y() + 230};
    auto badge = Qel::uiManager()->createInstance<Image>(QUEST_TABLE, "quest_multiplier");
    // Without a texture for this factor the badge keeps the picture from the layout.
    if (Ref<Texture> sign = Assets::findTexture(fmt::format("permanent_quest_ui::x{}", multiply)))
        badge->setTexture(sign);
    badge->setPosition(from);
    badge->setAlpha(0);
    auto flicker = make<ParticleAction>();
    flicker->baseType = "flicker";
    flicker->setAlpha(0);
    _cards->add(flicker);
    _cards->add(badge);
    flicker->start();
    // Taken after start(), and a plain reference into `flicker`: the tween on it ends at 4.1
    // seconds, long before `flicker` is closed at 8.
    ParticleSystem& sparks = *flicker->particle();
    sparks.setEmitterX(from.x);
    sparks.setEmitterY(from.y + 30);
    sparks.setEmitterXVariance(40);
    sparks.setEmitterYVariance(20);
    shown.tween(flicker.get(), {{"alpha", 1}}, {.seconds = 0.1, .delay = 2.95});
    shown.tween(badge.get(), {{"alpha", 1}}, {.seconds = 0.1, .delay = 3});
    // The badge appears at 3 seconds, flies from 3.1 to 4.1 and fades from 3.95. The count below
    // starts at 4, just as it reaches the coins.
    shown.tween(badge.get(), {{"x", COINS.x}, {"y", COINS.y}}, {.seconds = 1, .ease = ease::in, .delay = 3.1});
    shown.tween(&sparks, {{"emitterX", COINS.x}, {"emitterY", COINS.y}},
                {.seconds = 1, .ease = ease::in, .delay = 3.1});
    shown.tween(badge.get(), {{"alpha", 0}}, {.seconds = 0.3, .delay = 3.95});

    const double bet = _quest->bet();
    co_await seconds(4);
    shown.after(0.4, [flicker] { flicker->particleStop(); });
    // A bet of 200 with a factor of 10 counts from 200 to 2000. This is display only; collect()
    // pays afterwards.
    co_await tween(bet, bet * multiply, [this](double value) { setPermanentReward(value); }, {.seconds = 1.5});
    co_await seconds(2.5);
    flicker->close();
    flicker->removeFromParent();
}

Script QuestContext::collect() {
    // Set before the request, so that a failure while waiting does not make celebrateToTheEnd()
    // ask a second time.
    _isCollected = true;
    // Pays the quest's real factor, even where the card shows a lower one.
    creditReward(_quest->bet() * _quest->multiply());
    // Holds the celebration until the server has answered, because the next quest comes with that
    // answer.
    co_await event(Qel::conn().permanentQuestRewardService(), ServiceEvent::PERMANENT_QUEST_REWARD);
}

}
