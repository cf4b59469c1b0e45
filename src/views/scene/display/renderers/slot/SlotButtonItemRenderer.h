#pragma once
#include "base/Scope.h"
#include "kit/controls/DefaultListItemRenderer.h"
#include "views/scene/contexts/casino/lobby/LobbyRules.h"

namespace dunmire {

class SlotSetting;
class TextField;

/// A machine in a hall of the lobby: its picture, and whether it can be played. Its item is the machine, or the
/// text "news" for the place at the head of a hall, which others fill.
///
/// A tile is built once and belongs to its machine for good. All of it is there from the start but the picture,
/// which is loaded when the tile comes near to where it can be seen.
class SlotButtonItemRenderer : public kit::DefaultListItemRenderer {
public:
    SlotButtonItemRenderer();
    void dispose() override;

    SlotSetting* slotSetting() const; ///< null for the news
    void approach();                  ///< to be called when it comes near, as often as it does
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    virtual void setImage();       ///< makes the machine's picture, or a place for one that must be loaded
    virtual void initSlotIcon() {} ///< builds the tile around it
    virtual void load();           ///< what only those need who see the tile
    virtual void picture_onLoaded() {}
    virtual void onTap() {} ///< however often it is tapped
    virtual void touchHandler(TouchEvent&) {}
    void triggered() override;

    /// A row of "ui_lobby" above everything else; taps go through it to the tile.
    Ref<DisplayObject> decorate(const char* row);
    void tintPicture(Color color);
    /// As long as the mouse is over the tile, the object glows and the machine's name stands beside it.
    void hover(const TouchEvent& touch, DisplayObject& object);
    void showTitle(Point global) const;

    // --- locks
    /// Puts a row of "ui_lobby" over the picture, whose text "unlockLevel" says what is missing.
    TextField* lock(const char* row, int level, Color glow);
    /// It opens while the player looks at it: with his progress, or with a trial.
    void unlockWith(const char* event, std::function<bool()> isReached);
    void unlockWithTrial();
    virtual void unlock();

    Ref<DisplayObject> _slotIcon; ///< the machine's picture
    Ref<DisplayObject> _lockSprite;
    bool _isLock = false; ///< as it looks
    Scope _alive;

private:
    void build();
    std::string _address; ///< of the picture, when it is loaded for this tile
    bool _isNear = false;
};

}
