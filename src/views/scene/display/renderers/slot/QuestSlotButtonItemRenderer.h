#pragma once
#include "views/scene/display/renderers/slot/SlotButtonItemRenderer.h"

namespace dunmire {

class Clip;
class GlowFilter;
class ParticleAction;

/// A stage of the quest hall's road: a machine, behind a lock at first, and the steps of its quest, which lead
/// to the next machine. The hall, not this tile, enters the machine.
class QuestSlotButtonItemRenderer : public SlotButtonItemRenderer {
public:
    QuestSlotButtonItemRenderer();
    ~QuestSlotButtonItemRenderer() override;
    void dispose() override;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void initSlotIcon() override;
    void load() override;
    void picture_onLoaded() override;
    void touchHandler(TouchEvent& touch) override;
    void unlock() override;

private:
    DisplayObject* part(std::string_view name) const;
    void hide(std::initializer_list<const char*> parts);
    /// Calls `call` for each marker of a quest step, from 1, until a marker is missing or `call` returns false.
    void eachMarker(const std::function<bool(int step, DisplayObject& marker)>& call);
    void showCondition();
    void showSteps();
    void showQuestRate();
    void showNewEffect();
    void showNewSign();
    void loadEmblem();
    void showEmblem(const std::string& atlas);
    void appear();

    Ref<Sprite> _slotSprite; ///< the layout "slotButton"
    Ref<Clip> _actionIcon;   ///< the machine's moving emblem
    Ref<GlowFilter> _glow;
    std::string _emblem;
};

}
