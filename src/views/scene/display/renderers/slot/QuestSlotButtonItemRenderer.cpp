/*
 * Builds a quest tile from the layout "slotButton" and keeps its look in step with lock and quest.
 * initSlotIcon creates the layout in which part() looks things up; until then part() finds nothing
 * and its callers skip their work. The base class's _slotIcon is not shown here: it only loads the
 * picture, whose texture picture_onLoaded hands to the layout's "slotImage". load() also fetches
 * the emblem of an open machine, and appear() starts the animations again when the tile returns to
 * the stage.
 */
#include "views/scene/display/renderers/slot/QuestSlotButtonItemRenderer.h"

#include "Qel.h"
#include "datas/QuestData.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "kit/controls/ImageLoader.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "scene/Text.h"
#include "views/scene/display/actions/ParticleAction.h"

namespace dunmire {

QuestSlotButtonItemRenderer::QuestSlotButtonItemRenderer()
    : SlotButtonItemRenderer("quest"), _glow(make<GlowFilter>(0xFFFF00, 1.f, 10.f)) {
    on(SceneEvent::ADDED_TO_STAGE, this, &QuestSlotButtonItemRenderer::appear);
}

QuestSlotButtonItemRenderer::~QuestSlotButtonItemRenderer() = default;

void QuestSlotButtonItemRenderer::dispose() {
    if (disposed()) return;
    // Keeps the tile alive to the end of this method, as the base class may give up the last
    // reference and _emblem is still needed.
    Ref<QuestSlotButtonItemRenderer> kept(this);
    Qel::slotToolTipClose();
    SlotButtonItemRenderer::dispose();
    // The atlas is released after the base class has taken the tile down, and the emptied name
    // prevents a second release.
    if (!_emblem.empty()) Qel::unload(std::exchange(_emblem, {}));
}

DisplayObject* QuestSlotButtonItemRenderer::part(std::string_view name) const {
    return _slotSprite ? _slotSprite->child(name) : nullptr;
}

void QuestSlotButtonItemRenderer::hide(std::initializer_list<const char*> parts) {
    for (const char* name : parts) {
        if (DisplayObject* object = part(name)) object->setVisible(false);
    }
}

// --- how it looks

void QuestSlotButtonItemRenderer::initSlotIcon() {
    SlotSetting* machine = slotSetting();
    if (!machine || !Qel::hasData("ui_lobby")) return;
    _slotSprite = Qel::uiManager()->createInstance<Sprite>("ui_lobby", "slotButton");
    if (!_slotSprite) return;
    auto* picture = _slotSprite->child<kit::ImageLoader>("slotImage");
    add(_slotSprite);

    // Compares by order: a lobby type from COMMING_SOON upwards counts as not yet released,
    // whatever the player's state.
    const bool isSoon = machine->lobbyType() >= SlotSetting::COMMING_SOON;
    if (isSoon || !isOpen(state())) {
        _isLock = true;
        if (picture) picture->setColor(0xA0C0A0);
        showCondition();
    } else {
        hide({"slotImage_lock", "lock", "chain"});
        showQuestRate();
    }
    showSteps();
    // Such a tile stays locked and tinted, but shows the sign "comingsoon" instead of lock and
    // chain.
    if (isSoon) hide({"slotImage_lock", "lock", "chain"});
    if (DisplayObject* sign = part("comingsoon")) sign->setVisible(isSoon);
    setWidth(_slotSprite->width());
    if (machine->lobbyType() == SlotSetting::HIDDEN) {
        if (Ref<Texture> closed = Assets::findTexture("quest_ui::slot_close")) {
            auto& image = add<Image>(closed);
            image.setTouchable(false);
            if (picture) {
                image.setScale(picture->width() / image.width());
                image.setY((picture->height() - image.height()) / 2);
            }
        }
    }
    // Comes after showSteps(), which moves a new machine's layout aside; the sign is placed from
    // the layout's x.
    if (machine->lobbyType() == SlotSetting::NEW_OPEN) showNewSign();
}

/// Tells what opens a locked machine: the quests of the machine before it, or the player's first new level.
void QuestSlotButtonItemRenderer::showCondition() {
    constexpr int FINISH_QUESTS = 5931, REACH_LEVEL = 5932, FIRST_LEVEL = 2;
    auto* chain = dynamic_cast<Sprite*>(part("chain"));
    auto* text = chain ? chain->child<TextField>("unlockText") : nullptr;
    if (!text) return;
    // 0 stands for no machine before this one. For 3, the text 5931 gets the string 5003, by the
    // same 5000 + id that showTitle() uses.
    const int before = slotSetting()->parentSlot();
    text->setText(before ? Qel::getStringAndCombine(FINISH_QUESTS, {Qel::getString(5000 + before)})
                         : Qel::getStringAndCombine(REACH_LEVEL, {FIRST_LEVEL}));
}

void QuestSlotButtonItemRenderer::eachMarker(const std::function<bool(int step, DisplayObject& marker)>& call) {
    for (int step = 1;; ++step) {
        // Held by a reference, as the call may dispose of the marker. The next one is sought by
        // its name, so removals don't upset the count.
        Ref<DisplayObject> marker(part(fmt::format("rate_{}", step)));
        if (!marker || !call(step, *marker)) return;
    }
}

/// Shows the markers on the way to the next machine; a new machine has none yet.
void QuestSlotButtonItemRenderer::showSteps() {
    SlotSetting* machine = slotSetting();
    if (machine->lobbyType() == SlotSetting::NEW_OPEN) {
        eachMarker([](int, DisplayObject& marker) {
            marker.setAlpha(0);
            marker.setTouchable(false);
            return true;
        });
        showNewEffect();
    } else if (machine->quest().empty()) {
        eachMarker([](int, DisplayObject& marker) {
            marker.dispose();
            return true;
        });
    }
}

void QuestSlotButtonItemRenderer::showQuestRate() {
    const auto& quests = Qel::userData().quest();
    auto quest = slotSetting() ? quests.find(slotSetting()->id()) : quests.end();
    if (quest == quests.end()) return;
    // The step of the current quest is not done yet: index 3 marks steps 1 and 2 and ends at 3,
    // index 1 marks none.
    eachMarker([done = quest->second->index() - 1](int step, DisplayObject& marker) {
        auto* clip = dynamic_cast<Clip*>(&marker);
        if (!clip || step > done) return false;
        clip->setCurrentFrame(1);
        return true;
    });
}

void QuestSlotButtonItemRenderer::showNewEffect() {
    constexpr float ASIDE = 80; ///< so that a new machine stands in the middle of its way
    _slotSprite->setX(ASIDE);
    auto effect = make<ParticleAction>();
    effect->setName("newEffect");
    effect->setTouchable(false);
    if (DisplayObject* picture = part("slotImage"))
        effect->setPosition(ASIDE + picture->width() / 2, picture->height() / 2);
    effect->baseType = "flicker";
    auto number = [](int value) { return Value::object({{"value", value}}); };
    effect->configObject = Value::object({{"sourcePositionVariance", Value::object({{"x", 50}, {"y", 100}})},
                                          {"speed", number(50)},
                                          {"speedVariance", number(5)},
                                          // the particles live until they come out behind the machine
                                          {"particleLifeSpan", number(2)},
                                          {"maxParticles", number(1000)}});
    // Index 0 puts the effect behind the layout.
    insert(0, effect);
    effect->start();
}

void QuestSlotButtonItemRenderer::showNewSign() {
    auto* sign = dynamic_cast<Clip*>(decorate("newSlot").get());
    DisplayObject* picture = part("slotImage");
    if (!sign || !picture) return;
    // appear() looks for the sign under this name.
    sign->setName("type");
    // Centred over the picture and 5 above it: with the layout at 80, a picture 200 wide and a
    // sign of 100 by 40, it stands at 130, -45.
    sign->setPosition(_slotSprite->x() + (picture->width() - sign->width()) / 2, -5 - sign->height());
    _alive.animate(*sign);
    sign->play();
}

// --- its emblem

void QuestSlotButtonItemRenderer::load() {
    SlotButtonItemRenderer::load();
    if (slotSetting() && _slotSprite && !_isLock) loadEmblem();
}

// The base class calls this when _slotIcon has loaded. setImage() is not overridden here, so
// _slotIcon is a loader and the cast holds.
void QuestSlotButtonItemRenderer::picture_onLoaded() {
    auto* picture = dynamic_cast<kit::ImageLoader*>(part("slotImage"));
    if (picture) picture->setSource(Ref<Texture>(static_cast<kit::ImageLoader&>(*_slotIcon).texture()));
}

void QuestSlotButtonItemRenderer::loadEmblem() {
    _emblem = slotSetting()->actionImage();
    if (_emblem.empty()) return;
    // The atlas may arrive after the tile is gone, hence the weak reference; the name is copied,
    // as dispose() empties _emblem.
    Qel::pureloadImage(_emblem, [tile = WeakRef<QuestSlotButtonItemRenderer>(this), atlas = _emblem] {
        if (tile) tile->showEmblem(atlas);
    });
}

void QuestSlotButtonItemRenderer::showEmblem(const std::string& atlas) {
    std::vector<Ref<Texture>> frames = Assets::getAllTextures(atlas + "::");
    if (frames.empty()) return;
    _actionIcon = make<Clip>(std::move(frames));
    _actionIcon->setTouchable(false);
    // The negative height lets the emblem stand on the tile's upper edge.
    _actionIcon->setPosition(_slotSprite->x(), -_actionIcon->height());
    add(_actionIcon);
    _alive.animate(*_actionIcon);
    _actionIcon->play();
}

/// Starts the tile's animations again, which have stopped when the hall closed.
void QuestSlotButtonItemRenderer::appear() {
    for (Clip* clip : {_actionIcon.get(), child<Clip>("type")}) {
        if (!clip) continue;
        Qel::scheduler().add(clip);
        clip->play();
    }
    if (auto* effect = child<ParticleAction>("newEffect")) effect->start();
    // The quest may have moved on while the tile was off the stage.
    if (!_isLock && _slotSprite) showQuestRate();
}

// --- the lock opens

void QuestSlotButtonItemRenderer::unlock() {
    // Replaces the base class's version: the lock is part of the layout here, so there is no
    // _lockSprite to remove.
    _isLock = false;
    if (auto* picture = dynamic_cast<kit::ImageLoader*>(part("slotImage"))) picture->setColor(0xFFFFFF);
    if (auto* lock = dynamic_cast<Clip*>(part("lock"))) {
        // Played once, so that COMPLETE marks the end of the opening; lock, cover and chain go
        // only then.
        lock->setLoop(false);
        _alive.animate(*lock);
        lock->play();
        _alive.on(*lock, SceneEvent::COMPLETE, [this](Event&) {
            hide({"lock"});
            if (DisplayObject* cover = part("slotImage_lock"))
                _alive.tween(cover, {{"alpha", 0}}, {.seconds = 0.5});
            if (DisplayObject* chain = part("chain"))
                _alive.tween(chain, {{"x", -20}, {"y", -20}, {"alpha", 0}}, {.seconds = 0.5});
        });
    }
}

void QuestSlotButtonItemRenderer::touchHandler(TouchEvent& touch) {
    DisplayObject* picture = part("slotImage");
    const bool isOver = picture && picture->hitTest(touch.in(*picture));
    // Another phase, or a pointer off the picture, takes glow and title away. A locked machine
    // still gets its title, but no glow.
    if (touch.phase() != TouchEvent::Phase::hover || !isOver) {
        if (picture) picture->setFilter({});
        return Qel::slotToolTipClose();
    }
    if (!_isLock) picture->setFilter(_glow);
    showTitle(touch.global());
}

const Class& QuestSlotButtonItemRenderer::staticType() {
    static const Class type("views.scene.display.renderers.slot.QuestSlotButtonItemRenderer",
                            &SlotButtonItemRenderer::staticType());
    return type;
}

}
