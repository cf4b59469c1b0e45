/*
 * Builds the on/off buttons from a table with one class name per row. On reaching the stage a
 * button reads its state from the row's isOn, and a tap runs the row's onTap, which changes both
 * the setting and the picture. `_isOpen` is thus only a copy of a setting kept elsewhere, renewed
 * at each appearance.
 */
#include "views/scene/display/topbanner/SwitchButton.h"

#include "Board.h"
#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "definition/CommandName.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/Assets.h"
#include "resource/PreferencesSetting.h"
#include "scene/Shapes.h"
#include "views/scene/display/ToolTipId.h"

namespace dunmire {

namespace {

/// Switches music or sound effects on if they are mute, else off.
template <bool (SoundManager::*IS_MUTE)() const, void (SoundManager::*SET_MUTE)(bool)>
void switchSound(SwitchButton& button) {
    SoundManager& sounds = Qel::soundManager();
    // The old mute flag is the new state of the button: if the sound was mute, the button becomes
    // open and mute is set to false. Asking the SoundManager instead of the button keeps the two
    // in step even if the sound was switched elsewhere.
    button.setIsOpen((sounds.*IS_MUTE)());
    (sounds.*SET_MUTE)(!button.isOpen());
    Console::callCommand(CommandName::UPDATE_MUSIC_FLAG);
}

void switchBoard(SwitchButton& button) {
    Qel::soundManager().play(SoundName::CLICK);
    Board* board = Qel::gameManager().board();
    // Without a board the click is heard, but neither picture nor setting changes.
    if (!board) return;
    button.setIsOpen(!button.isOpen());
    // The setting is stored apart from the connection, because isOn reads it when the button
    // appears again.
    Qel::preferences().setAnnouncement(button.isOpen());
    if (button.isOpen())
        board->connect();
    else
        board->disconnect();
}

// Buttons keep references to these rows, so the table has to outlive them. A tooltip of 0 means
// none.
constexpr BarSwitch SWITCHES[] = {
    {"MusicButton", ToolTipId::MUSIC, [] { return !Qel::preferences().backgroundMute(); },
     switchSound<&SoundManager::backgroundMute, &SoundManager::setBackgroundMute>},
    {"SoundButton", ToolTipId::SOUND_EFFECT, [] { return !Qel::preferences().effectMute(); },
     switchSound<&SoundManager::effectMute, &SoundManager::setEffectMute>},
    // the player's setting, not the connection, which may not be there yet when the bar is built
    {"AnnouncementButton", 0, [] { return Qel::preferences().announcement(); }, switchBoard},
};
}

// Reads the texture names at once, so a layout must have set them before the button is added to
// the stage, where appear calls this.
void SwitchButton::setIsOpen(bool value) {
    _isOpen = value;
    // All four faces get the same texture, so the picture tells only on from off and does not
    // react to hovering or pressing.
    for (kit::Face face : {kit::Face::normal, kit::Face::up, kit::Face::hover, kit::Face::down})
        setSkin(face, make<Image>(Assets::getTexture(value ? openTexture : closeTexture)));
}

std::string SwitchButton::toolTip() const {
    return _switch.toolTip ? Qel::getString(_switch.toolTip) : std::string();
}

const Class& SwitchButton::staticType() {
    static const Class type = Class("views.scene.display.topbanner.SwitchButton", &BaseButton::staticType())
                                  .field<&SwitchButton::openTexture>("_openTexture")
                                  .field<&SwitchButton::closeTexture>("_closeTexture");
    return type;
}

void registerSwitchButtons(ClassRegistry& registry) {
    for (const BarSwitch& its : SWITCHES) {
        // Captures a row of the static table by reference, which stays valid after the loop.
        registry.add(fmt::format("views.scene.display.topbanner.{}", its.name),
                     [&its](const Value&) -> Ref<Object> { return make<SwitchButton>(its); });
    }
}

}
