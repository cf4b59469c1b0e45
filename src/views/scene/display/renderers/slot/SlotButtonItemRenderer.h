#pragma once
#include "base/Scope.h"
#include "kit/controls/DefaultListItemRenderer.h"
#include "views/scene/contexts/casino/lobby/LobbyRules.h"

namespace dunmire {

class SlotSetting;
class TextField;

/// A machine in a hall of the lobby: its picture, and whether it can be played. Its item is the machine, or the
/// text "news" for the place of the news at the head of a hall.
///
/// A tile is built once and always belongs to its machine. Only the picture is loaded later, when the tile
/// comes near the visible part of the hall.
class SlotButtonItemRenderer : public kit::DefaultListItemRenderer {
public:
    /// `hall` names the rules for the tile's lock, see tileState().
    explicit SlotButtonItemRenderer(std::string hall = "online");
    void dispose() override;

    SlotSetting* slotSetting() const; ///< null for the news
    void approach();                  ///< to be called whenever the tile comes near the visible part
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    virtual void setImage();       ///< makes the machine's picture, or a place for one that must be loaded
    virtual void initSlotIcon() {} ///< builds the tile around the picture
    virtual void load();           ///< loads what is needed only when the tile can be seen
    virtual void picture_onLoaded() {}
    virtual void onTap() {} ///< called at every tap
    virtual void touchHandler(TouchEvent&) {}
    void triggered() override;

    /// Adds a row of "ui_lobby" above everything else; taps go through it to the tile.
    Ref<DisplayObject> decorate(const char* row);
    void tintPicture(Color color);
    /// As long as the mouse is over the tile, the object glows and the machine's name stands beside it.
    void hover(const TouchEvent& touch, DisplayObject& object);
    void showTitle(Point global) const;

    // --- locks
    TileState state() const; ///< the machine's state for the player, which the tile's look may not show yet
    /// Puts a row of "ui_lobby" over the picture, whose text "unlockLevel" shows the level that is required.
    TextField* lock(const char* row, int level, Color glow);
    /// With each such event of the player, the tile is opened or locked if its state has changed.
    void follow(const char* event);
    virtual void unlock();

    Ref<DisplayObject> _slotIcon; ///< the machine's picture
    Ref<DisplayObject> _lockSprite;
    bool _isLock = false; ///< true if the tile looks locked
    Scope _alive;

private:
    void build();
    void renew();
    std::string _hall;
    std::string _address; ///< URL of the picture, if it is loaded for this tile
    bool _isNear = false;
};

}
