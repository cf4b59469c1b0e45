/*
 * Plays the celebration of a new level as one timed sequence. LevelUp::between() works out the
 * gain beforehand; onOpen() then starts the title's tweens and the celebrate() script, which
 * counts up the rewards, shows newly opened machines if there are some, and adds the buttons last.
 * The popup ends through complete(), either from the share dialogue's callback or after the player
 * has agreed to enter a machine. Touch listeners on the icons live in a scope of their own, and
 * onClose() gives back the fonts and stops the scenery that onOpen() started.
 */
#include "views/scene/contexts/casino/slots/popups/LevelUpPopUp.h"

#include "ExternalAPI.h"
#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/GameServices.h"
#include "datas/LevelSetting.h"
#include "definition/SNSId.h"
#include "kit/controls/ImageLoader.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Filter.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/display/actions/ParticleAction.h"
#include "views/scene/display/actions/scenery.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

namespace {

// Kept in one place so that onClose() unregisters exactly the fonts that onOpen() registered.
Value levelUpFonts() { return Value::list({"font_cambriaz0-9", "font_charlemagnestd-bold"}); }

/// The child with this name; if there is none, `part` itself.
DisplayObject& inside(DisplayObject& part, std::string_view name) {
    // A part that is not a container has no children to search, so it comes back itself. Callers
    // therefore get a usable reference every time, but must compare addresses if they need to know
    // whether the child exists.
    auto* group = dynamic_cast<Sprite*>(&part);
    DisplayObject* found = group ? group->child(name) : nullptr;
    return found ? *found : part;
}

}

LevelUp LevelUp::between(GameServices& services, int from, int to, const Value& lobbyData) {
    LevelUp gain{.from = from,
                 .to = to,
                 .oldMaxbet = LevelSetting(services, from).maxbet(),
                 .newMaxbet = LevelSetting(services, to).maxbet()};
    // The level left behind does not count, the one reached does: from 3 to 5 adds up the rows 4
    // and 5. With `to` not above `from` the rewards stay 0.
    for (int level = from + 1; level <= to; ++level) {
        LevelSetting row(services, level);
        gain.reward += row.reward();
        gain.vpReward += row.vp_reward();
    }
    const Value& offered = lobbyData["online"];
    for (const Ref<SlotSetting>& machine : services.slots().getAllByType("online")) {
        // The server's type decides whether a machine is offered, and the range check relies on
        // the order of the constants from OPEN to FEATURED.
        int type = offered[std::to_string(machine->id())].get<int>("type");
        bool open = type >= SlotSetting::OPEN && type <= SlotSetting::FEATURED;
        // The lower bound is exclusive, because a machine of level `from` was within reach before.
        // From 3 to 5, machines of level 4 and 5 are listed.
        if (open && machine->level() > from && machine->level() <= to) gain.machines.push_back(machine);
    }
    return gain;
}

LevelUpPopUp::LevelUpPopUp(LevelUp levelUp)
    : PopUpCommand("ui_levelup"), _levelUp(std::move(levelUp)), _icons(Qel::scheduler()) {
    useMask = true;
    maskAlpha = 0.8f;
}

void LevelUpPopUp::fade(DisplayObject& object, float alpha, double seconds, double delay) {
    shown.tween(&object, {{"alpha", alpha}}, {.seconds = seconds, .delay = delay});
}

// --- the party

void LevelUpPopUp::onOpen() {
    PopUpCommand::onOpen();
    Qel::uiManager()->registerBitmapFontByNames(levelUpFonts());
    startScenery(root());
    showTitle();
    shown.run(celebrate());
}

void LevelUpPopUp::showTitle() {
    root()->setAlpha(0);
    fade(*root(), 1, 0.5);
    // Levels count from 0 in the data and from 1 on the screen, so level 4 is shown as 5. The
    // share text in showButtons() adds the same 1.
    if (auto* text = find<TextField>("levelText")) text->setText(std::to_string(_levelUp.to + 1));
    fade(part("levelText"), 1, 0.3, 0.5);
    if (Qel::hasDataRow("ui_pop_common", "light_particle")) {
        Ref<DisplayObject> light = Qel::uiManager()->createInstance("ui_pop_common", "light_particle");
        light->setName("light");
        light->setAlpha(0);
        light->setTouchable(false);
        root()->add(light);
        if (auto* particles = dynamic_cast<ParticleAction*>(light.get())) particles->start();
        fade(*light, 1, 0.3, 0.5);
    }
    part("line").setScaleX(0);
    shown.tween(&part("line"), {{"scaleX", 1}}, {.seconds = 0.3, .ease = ease::in, .delay = 0.5});
    shown.tween(&inside(part("levelUp"), "levelup"), {{"y", 0}},
                {.seconds = 0.3, .ease = ease::out, .delay = 0.8});
    part("rewardSprite").setAlpha(0);
    fade(part("rewardSprite"), 1, 1, 1.1);
    shown.tween(&part("levelbg"), {{"alpha", 0.5}}, {.seconds = 1, .repeat = 0, .reverse = true});
    Qel::soundManager().play(SoundName::LEVELUP);
    // Puts the counters at zero before the rewards fade in at 1.1 seconds; celebrate() begins to
    // count at 1.3.
    showRewards(0);
}

// The buttons come after 1.3 + 1 + 2 = 4.3 seconds, or after 1.3 + 1 + 3 + 4 = 9.3 if there are
// machines to show. These pauses are matched by hand to the delays in showTitle() and
// showNewSlots().
Script LevelUpPopUp::celebrate() {
    co_await seconds(1.3);
    co_await tween(0, 1, [this](double part) { showRewards(part); }, {.seconds = 1});
    if (!_levelUp.machines.empty()) {
        co_await seconds(3);
        showNewSlots();
        co_await seconds(4);
    } else {
        co_await seconds(2);
    }
    showButtons();
}

/// Shows this part, 0 to 1, of every reward, so that they count up together.
void LevelUpPopUp::showRewards(double part) {
    // `this->` is needed, because the parameter hides the method of the same name.
    DisplayObject& rewards = this->part("rewardSprite");
    auto show = [&](const char* name, const std::string& text) {
        if (auto* field = dynamic_cast<TextField*>(&inside(rewards, name))) field->setText(text);
    };
    // Rounding keeps the numbers whole on the way: a reward of 1000 shows 250 at a part of 0.25,
    // and the full sum at 1.
    show("rewardText", NumberUtil::toCurrency(std::round(part * double(_levelUp.reward))));
    show("maxBetText", NumberUtil::toCurrency(std::round(part * double(_levelUp.newMaxbet)), ""));
    show("vpText", fmt::format("+{}", std::lround(part * _levelUp.vpReward)));
    // Without an "up" child, inside() returns the whole reward panel. The comparison keeps that
    // panel from being hidden when the maximum bet has not grown.
    if (DisplayObject& arrow = inside(rewards, "up"); &arrow != &rewards)
        arrow.setVisible(_levelUp.newMaxbet > _levelUp.oldMaxbet);
}

// --- new machines

void LevelUpPopUp::showNewSlots() {
    fade(part("rewardSprite"), 0, 0.5);
    DisplayObject& labels = part("newSlotLabelContainer");
    DisplayObject &news = inside(labels, "newslot"), &hint = inside(labels, "clicktoplay");
    shown.tween(&news, {{"y", 0}, {"alpha", 1}}, {.seconds = 0.5, .delay = 0.5});
    // Starts when the first tween of the label is long over (at 1 second), so the two do not
    // compete for its alpha. The hint comes in at the same moment.
    fade(news, 0, 0.5, 2.5);
    shown.tween(&hint, {{"y", 0}, {"alpha", 1}}, {.seconds = 1, .delay = 2.5});

    const Value sizes = Qel::getData("ui_pop_common")["levelup_slotIconSetting"];
    const auto gap = float(sizes.get<double>("gap"));
    // Returns references into `sizes`, which must therefore outlive every use of them. The first
    // matching kind wins, and a machine of none of these kinds gets the size for "online".
    auto sizeOf = [&](const SlotSetting& machine) -> const Value& {
        for (const char* kind : {"online", "quest", "vip"}) {
            if (Qel::services().slots().isType(machine.id(), kind)) return sizes[kind];
        }
        return sizes["online"];
    };
    // Starts one gap below zero, because the loop adds a gap after the last icon too. Three icons
    // of 100 with a gap of 10 give -10 + 3 * 110 = 320.
    float all = -gap;
    for (const auto& machine : _levelUp.machines) all += float(sizeOf(*machine).get<double>("width")) + gap;
    DisplayObject& container = part("newSlotIconContainer");
    const float room = container.width();
    // Centres the row: 320 in a room of 500 starts at 90. A row that is too wide starts at 0, so
    // that the scale below fits it exactly.
    float x = std::max(0.f, std::trunc((room - all) / 2));
    for (const auto& machine : _levelUp.machines) {
        const Value& size = sizeOf(*machine);
        const Rect place{x, 0, float(size.get<double>("width")), float(size.get<double>("height"))};
        addIcon(machine, place);
        x += place.width + gap;
    }
    if (all > room) container.setScale(room / all); // several levels at once may open more machines than fit
    // The icons cannot be touched until showButtons() allows it, four seconds later.
    container.setTouchable(false);
    fade(container, 1, 1, 0.6);
}

void LevelUpPopUp::addIcon(const Ref<SlotSetting>& machine, const Rect& place) {
    auto* container = dynamic_cast<Sprite*>(&part("newSlotIconContainer"));
    if (!container) return;
    Ref<kit::ImageLoader> icon = Qel::loadImage(machine->image());
    icon->setName(std::to_string(machine->id()));
    icon->setSize(place.width, place.height);
    icon->setPosition(place.x, place.y);
    icon->setUseHandCursor(true);
    container->add(icon);
    // The listener keeps the machine alive but holds the icon as a plain pointer. Both complete()
    // and onClose() end the scope and with it the listener.
    _icons.on(*icon, SceneEvent::TOUCH, [this, machine, view = icon.get()](Event& event) {
        icon_onTouched(static_cast<TouchEvent&>(event), *view, machine);
    });
}

void LevelUpPopUp::icon_onTouched(const TouchEvent& touch, DisplayObject& icon,
                                  const Ref<SlotSetting>& machine) {
    const bool isOver = touch.phase() == TouchEvent::Phase::hover;
    // The filter is changed only when hovering begins or ends, not with each touch event. A press
    // that ends also takes the glow away.
    if (isOver != bool(icon.filter())) icon.setFilter(isOver ? make<GlowFilter>(0xFFFF00) : Ref<GlowFilter>());
    if (touch.phase() != TouchEvent::Phase::ended) return;
    // Blocks the icons while the question is open, so that a second touch cannot ask again. Only
    // the answer no unblocks them, since yes closes the popup.
    part("newSlotIconContainer").setTouchable(false);
    // Both answers hold the popup weakly, because it may be gone by the time the player replies.
    Qel::showQuestionMessage(
        Qel::getStringAndCombine(31, {Qel::getString(5000 + machine->id())}),
        [self = WeakRef<LevelUpPopUp>(this), machine] {
            if (self) self->enter(*machine);
        },
        [self = WeakRef<LevelUpPopUp>(this)] {
            if (self) self->part("newSlotIconContainer").setTouchable(true);
        });
}

void LevelUpPopUp::enter(const SlotSetting& machine) {
    // A running machine has to leave first: it is told which machine to open next and then asked
    // to exit. Outside a machine the new one is loaded directly.
    if (ISlotGame* present = Qel::slotGame()) {
        present->setAutoSpin(false);
        present->setOpenNewSlot({.id = machine.id(), .mode = machine.mode()});
        present->exitSlot();
    } else {
        Qel::gameManager().loadSlot(machine.id(), machine.mode());
    }
    complete();
}

// --- its end

void LevelUpPopUp::showButtons() {
    part("newSlotIconContainer").setTouchable(true);
    auto add = [this](const char* name, float x) {
        // If the layout has no such row, an empty sprite takes the button's place, so that the
        // share call below receives two objects in any case.
        Ref<DisplayObject> button = Qel::hasDataRow("ui_common", name)
                                        ? Qel::uiManager()->createInstance("ui_common", name)
                                        : Ref<DisplayObject>(make<Sprite>());
        button->setName(name);
        button->setPosition(x, 560);
        button->setAlpha(0);
        root()->add(button);
        return button;
    };
    Ref<DisplayObject> share = add("shareButton", 493), okay = add("okButton", 308);
    Qel::externalAPI().createSnsShare({.snsId = SNSId::LEVEL_UP,
                                       .winString = std::to_string(_levelUp.to + 1),
                                       .shareButton = share.get(),
                                       .collectButton = okay.get(),
                                       .onComplete = [self = WeakRef<LevelUpPopUp>(this)] {
                                           if (self) self->complete();
                                       }});
}

void LevelUpPopUp::complete() {
    // Ends the touches first, so that no icon can start another choice while the popup goes.
    // Before showButtons() has run, find() yields no buttons and the loop does nothing.
    _icons.end();
    for (const char* name : {"shareButton", "okButton"}) {
        if (Ref<DisplayObject> button{find<DisplayObject>(name)}) Qel::uiManager()->disposeInstance(button);
    }
    PopUpCommand::complete();
}

void LevelUpPopUp::onClose() {
    // Ends the scope here as well, for a popup that closes without complete().
    _icons.end();
    Qel::uiManager()->unregisterBitmapFontByNames(levelUpFonts());
    stopScenery(root());
}

}
