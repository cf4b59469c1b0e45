/*
 * Shows quest progress and collected quest symbols, both counted up by tweens to the numbers in
 * the user data. A spin's result is first written into the user data, and the handlers of the user
 * data's events then refresh the screen, so changes from elsewhere take the same path. The quest
 * half ends in setCurrent() and setReward(), the collection half in setJpProgress() or, with a
 * full set, in exchange(). The targets _complete and _jpComplete have to be set before these
 * setters run, because the shares are worked out from them.
 */
#include "views/scene/contexts/casino/slots/quest/SlotQuestContext.h"

#include "GameManager.h"
#include "Qel.h"
#include "base/Loose.h"
#include "datas/PayTableData.h"
#include "datas/QuestSetting.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "events/ServiceEvent.h"
#include "events/SlotEvent.h"
#include "events/UserDataEvent.h"
#include "kit/controls/ImageLoader.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "orvo/scene/ui/loading/ProgressBar.h"
#include "scene/Particles.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/quest/JackpotExchangeInfoPopup.h"
#include "views/scene/contexts/casino/slots/quest/questTexts.h"
#include "views/scene/contexts/menu/MenuScreen.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/display/actions/ParticleAction.h"

namespace dunmire {

using DisplayObjectUtil::setText;

namespace {

constexpr const char *COMMON_TABLE = "ui_slot_common", *LAYOUT = "slotQuestInformation";
// Without this row the constructor passes empty names to Context, and setInfo() does nothing.
bool hasLayout() { return Qel::hasDataRow(COMMON_TABLE, LAYOUT); }

SlotSetting& questMachine() { return Qel::helperSetting(); }

}

SlotQuestContext::SlotQuestContext() : Context(hasLayout() ? COMMON_TABLE : "", hasLayout() ? LAYOUT : "") {}
SlotQuestContext::~SlotQuestContext() = default;

void SlotQuestContext::onCreated() {
    const Value color = Qel::getDataRow("ui_slot", "questBar_color");
    for (const char* name : {"progressBar", "jackpotProgressBar"}) {
        auto tint = make<ColorMatrixFilter>();
        tint->tint(toUint32(color));
        // A missing colour leaves the bar as the layout has drawn it. Each bar gets a filter of
        // its own.
        if (DisplayObject* bar = root()->child(name); bar && !color.isNone()) bar->setFilter(tint);
    }
}

void SlotQuestContext::onOpened() {
    if (auto* effect = root()->child<ParticleAction>("progressBarEffect")) {
        effect->start();
        effect->particleStop(true);
    }
    // The present numbers are set directly, so the panel opens with the true state; later changes
    // are counted up by updateUI().
    if (QuestData* quest = Qel::userData().slotQuest()) {
        _questIndex = quest->index();
        _complete = quest->complete();
        setCurrent(quest->current());
        setReward(quest->bet());
    }
    setInfo();
    shown.on(Qel::eventBus(), SlotEvent::ALL_SLOT_REEL_COMPLETE, [this](Event& event) {
        // The Ref holds the result while it is being worked through. An event without a result is
        // ignored.
        if (const Ref<SpinResult> result(event.data().handle<SpinResult>()); result) updateQuestData(*result);
    });
    shown.on(Qel::userData(), UserDataEvent::QUEST_UPDATE, [this](Event&) { updateUI(); });
    shown.on(Qel::userData(), UserDataEvent::UPDATE_JACKPOT_SYMBOL,
             [this](Event&) { onUpdateJackpotSymbol(); });
    shown.on(*root(), SceneEvent::TOUCH, [this](Event& event) { info_onTouch(event); });
    // Called once by hand, because a set that was completed before the panel opened would
    // otherwise wait for the next symbol.
    onUpdateJackpotSymbol();
}

void SlotQuestContext::onClosed() {
    if (auto* effect = root()->child<ParticleAction>("progressBarEffect")) effect->close();
}

void SlotQuestContext::info_onTouch(Event& event) {
    if (static_cast<TouchEvent&>(event).phase() != TouchEvent::Phase::began) return;
    const auto* touched = dynamic_cast<DisplayObject*>(event.target());
    // The part's name decides: one such as "jackpotProgressBar" opens the collection, and a touch
    // on anything else in the panel opens the quest screen, provided that there is a quest and
    // menu screens are not refused.
    if (touched && touched->name().find("jackpot") != std::string::npos)
        Console::callCommand(CommandName::SHOW_JACKPOT_COLLECTION);
    else if (QuestData* quest = Qel::userData().slotQuest();
             !MenuScreens::areRefused() && quest && Console::hasCommand(CommandName::SHOW_QUEST))
        Console::callCommand(CommandName::SHOW_QUEST, "information", Value(quest));
}

// --- the quest

void SlotQuestContext::setInfo() {
    if (!hasLayout()) return;
    // The Ref keeps the old part alive while it is disposed of. It goes before the new one is
    // added, so that two of them never stand in the panel together.
    if (Ref<DisplayObject> old(root()->child("info")); old) Qel::uiManager()->disposeInstance(old);
    Ref<Sprite> info = Qel::uiManager()->createInstance<Sprite>(COMMON_TABLE, "slotQuest_100");
    root()->add(info);
    QuestData* quest = Qel::userData().slotQuest();
    auto* icon = info->child<kit::ImageLoader>("questIcon");
    if (quest && icon) questTexts::showIcon(*icon, *quest);
    // The new part knows nothing of the numbers yet, so the present ones are written into it
    // again.
    setCurrent(_current);
    setReward(_reward);
}

/// Adds the quest symbols first, so that a treasure does not wait for the end of a quest.
void SlotQuestContext::updateQuestData(SpinResult& result) {
    const int symbol = questMachine().payTable().questId();
    for (const auto& win : result.bingos()) {
        // A symbol id of 0 stands for no quest symbol and must not match a win. A matching win
        // adds its whole count, so a win with three symbols adds 3.
        if (symbol && win->winId == symbol) Qel::userData().addJackpotSymbol(questMachine().id(), win->count());
    }
    // an answer without a quest leaves the player's quest as it is
    if (const Value quest = result.quest(); quest.isObject()) Qel::userData().updateQuest(quest);
}

ParticleSystem* SlotQuestContext::sparks() const {
    auto* effect = root() ? root()->child<ParticleAction>("progressBarEffect") : nullptr;
    return effect ? effect->particle() : nullptr;
}

void SlotQuestContext::updateUI() {
    const Ref<QuestData> quest(Qel::userData().slotQuest());
    if (!quest) return;
    // Only the target jumps to the new quest; the shown progress still comes from the old one and
    // is counted to the new value below. With 50 of 50 done and a new quest at 0 of 80, the bar
    // goes to 50 / 80 = 0.625 and then runs down to 0.
    if (quest->index() != _questIndex) {
        _questIndex = quest->index();
        _complete = quest->complete();
        setInfo();
    }
    if (ParticleSystem* system = sparks(); system && _current != quest->current()) system->start();
    // This also cancels a waiting pause from the last update, which would otherwise stop the
    // sparks in the middle of the new count.
    shown.cancel(_counting);
    const double from = _current, fromReward = _reward, to = quest->current(), toReward = quest->bet();
    // One share from 0 to 1 drives both numbers, so they arrive together. At 0.5, a progress from
    // 10 to 20 shows 15 and a reward from 400 to 600 shows 500.
    auto move = [=, this](double share) {
        setCurrent(from + (to - from) * share);
        setReward(fromReward + (toReward - fromReward) * share);
    };
    _counting = shown.tween(0, 1, move, {.seconds = 1, .onComplete = [this] {
                                             _counting = shown.after(1, [this] {
                                                 if (ParticleSystem* system = sparks()) system->stop();
                                             });
                                         }});
}

void SlotQuestContext::setCurrent(double value) {
    _current = value;
    // A target of 0 gives an empty bar instead of a division by zero. 30 of 120 gives 0.25.
    const double share = _complete > 0 ? value / _complete : 0;
    setText(root()->child("info"), "progressText", NumberUtil::convertPercent(share, 2));
    setText(root(), "progressText", questTexts::amount(value) + " / " + questTexts::amount(_complete));
    auto* bar = root()->child<ProgressBar>("progressBar");
    if (!bar) return;
    bar->setValue(share);
    // Keeps the sparks at the end of the filled part: a bar of width 200 at scale 1 and share 0.25
    // puts them at 200 * 0.25 + 4 = 54.
    if (ParticleSystem* system = sparks())
        system->setEmitterX(float(bar->maxWidth() * bar->scaleX() * share + 4));
}

void SlotQuestContext::setReward(double value) {
    _reward = value;
    setText(root()->child("info"), "rewardText",
            NumberUtil::toFixedLenghtString(std::trunc(value), {.useRound = false}));
}

// --- the collection

/// The next treasure is the first one that the player doesn't own, or else the last one.
void SlotQuestContext::updateTargetJackpotCollection() {
    const Value items = questMachine().jp_items(), prices = questMachine().jp_count();
    int target = 0;
    // The target is set before the test, so it stays at the last item if the loop finds none to
    // stop at. With items 11, 12 and 13 and only 11 owned, the loop stops at position 1; with all
    // three owned it ends at 2.
    for (size_t i = 0; i < items.size(); ++i) {
        target = int(i);
        if (!Qel::userData().hasJackpotItem(items[i].integer())) break;
    }
    _jpComplete = prices[target].integer();
    // The id is swapped in before the comparison, so the picture is loaded only when the treasure
    // has changed. The price above is refreshed in either case.
    const int shown = std::exchange(_jpId, items[target].integer());
    if (_jpId == shown) return;
    if (auto* icon = root()->child<kit::ImageLoader>("jackpotCollectionIcon"); icon && _jpId)
        Qel::loadImage(questMachine().getJackpotCollectionImage(_jpId), Ref(icon));
}

void SlotQuestContext::onUpdateJackpotSymbol() {
    updateTargetJackpotCollection();
    const int count = toInt32(Qel::userData().jp_symbols()[std::to_string(questMachine().id())]);
    // The last condition matters once the collection is full: the target is then a treasure that
    // the player already has, and further symbols must not buy it again.
    if (_jpComplete > 0 && count >= _jpComplete && !Qel::userData().hasJackpotItem(_jpId)) {
        Console::println(fmt::format("{} jp symbols count = {}", questMachine().id(), count));
        exchange();
    }
    shown.cancel(_collecting);
    // Starts from the number on the screen, so an update during a running count continues from
    // there without a jump.
    _collecting = shown.tween(_symbols, count, [this](double value) { setJpProgress(value); }, {.seconds = 1});
}

void SlotQuestContext::setJpProgress(double value) {
    _symbols = value;
    setText(root(), "jackpotCountText", fmt::format("{}/{}", int64_t(value), _jpComplete));
    if (auto* bar = root()->child<ProgressBar>("jackpotProgressBar"))
        bar->setValue(_jpComplete > 0 ? value / _jpComplete : 0);
}

/// Exchanges quest symbols for the treasure. The answer counts even if the player has left the machine by then,
/// because the server has given the treasure.
void SlotQuestContext::exchange() {
    // The flag blocks a second request for the same symbols, since they are taken off only when
    // pay() runs, and symbol updates may call this method again before that.
    if (std::exchange(_isExchanging, true)) return;
    Qel::contextManager().showMask();
    // Machine, treasure and price are copied at the time of the request, because the panel may
    // show another treasure or be gone when the answer comes. The weak reference does not keep the
    // panel alive.
    auto answered = [bar = WeakRef(this), slot = questMachine().id(), item = _jpId,
                     price = _jpComplete](int error, const Value&) {
        Qel::contextManager().hideMask();
        // After an error nothing is booked, and the next symbol update may try again.
        if (error != 0) {
            if (bar) bar->_isExchanging = false;
            return;
        }
        // The treasure is recorded before the symbols are taken off, so that the next look for a
        // target already passes over it.
        Qel::userData().addJackpotItem(item, 1);
        auto pay = [bar, slot, price] {
            // The flag is cleared before the symbols change, so that an update handled at once can
            // start the next exchange. With 25 symbols and a price of 10, 15 are left, which may
            // be enough for another treasure.
            if (bar) bar->_isExchanging = false;
            Qel::userData().addJackpotSymbol(slot, -price);
        };
        // Without a living panel there is no popup whose end could call pay(), so the symbols are
        // taken off at once.
        if (!bar || bar->isDisposed()) return pay();
        auto popup = make<JackpotExchangeInfoPopup>(questMachine().getJackpotCollectionImage(item));
        popup->setOnEnd(pay);
        Qel::popupManager().push(popup);
    };
    Qel::conn().exchangJackpotService().send(questMachine().id(), _jpId).onAnswer(answered);
}

}
