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
/// It has its size from the start; the picture may arrive later, and only then the tile is finished. A tile is
/// built once and belongs to its machine for good.
class SlotButtonItemRenderer : public kit::DefaultListItemRenderer {
public:
    SlotButtonItemRenderer();
    void dispose() override;

    SlotSetting* slotSetting() const; ///< null for the news
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    /// Begins to get the picture. The tile goes on with initSlotIcon() when it is there.
    virtual void setImage();
    /// The picture is there, or there is none to wait for.
    virtual void initSlotIcon() {}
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
    std::string _address; ///< of the picture, when it was loaded for this tile
};

}
