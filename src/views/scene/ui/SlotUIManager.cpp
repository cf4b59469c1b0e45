/*
 * Teaches the UI manager the names and settings that the game's layouts use. The constructor
 * registers classes by name, handlers that create objects from their settings, and converters that
 * replace a setting's field with what it refers to. For a particle system two of these work
 * together: convertConfig puts the table's content under "config", the key from which
 * createParticles reads it.
 */
#include "views/scene/ui/SlotUIManager.h"

#include "base/Log.h"
#include "base/Loose.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/engine/resource/Xml.h"
#include "orvo/scene/Assets.h"
#include "scene/Particles.h"
#include "views/scene/display/ColorQuad.h"
#include "views/scene/display/SimpleButton.h"
#include "views/scene/display/StartBonusButton.h"
#include "views/scene/display/actions/register.h"
#include "views/scene/display/renderers/JackpotSymbolItemRenderer.h"
#include "views/scene/display/renderers/MailItemRenderer.h"
#include "views/scene/display/renderers/slot/OnlineSlotButtonItemRenderer.h"
#include "views/scene/display/renderers/slot/QuestSlotButtonItemRenderer.h"
#include "views/scene/display/renderers/slot/VipSlotButtonItemRenderer.h"
#include "views/scene/display/slot/Reel.h"
#include "views/scene/display/slot/ReelHorizontal.h"
#include "views/scene/display/slot/SlotList.h"
#include "views/scene/display/slot/module/BaseSlotGameModule.h"
#include "views/scene/display/topbanner/register.h"
#include "views/scene/effects/viproom/krampus/KrampusEffects.h"

namespace dunmire {

namespace {

/// Layouts name this class to keep large letters sharp. It does nothing, because letters are sharp at every
/// size.
struct DistanceFieldStyle : Object {};

// The configuration may be a parsed XML document or plain text; both end as text for the parser. A
// configuration that can't be parsed throws an error with the name of the particle system, so that
// the layout's entry can be found.
Ref<DisplayObject> createParticles(const Value& setting) {
    const Value& source = setting["config"];
    auto* document = source.handle<Xml>();
    auto config = ParticleSystem::Config::parse(document ? document->source() : source.text());
    if (!config) throw std::runtime_error("particle system " + toText(setting["name"]) + ": " + config.error());
    return make<ParticleSystem>(std::move(*config), Ref<Texture>(setting["_texture"].handle<Texture>()));
}

// Replaces the list of names with a new list of textures in the same order, so an index into the
// icons stays valid.
void convertIcons(const std::string& field, Value& setting) {
    Value textures = Value::list();
    for (const Value& name : setting[field].items()) textures.push(Assets::getTexture(toText(name)));
    setting.set(field, textures);
}

// The field first holds the name of a data table and afterwards that table's "xml" row or, if this
// is missing or empty, its "pex" row. With neither, the field keeps the name.
void convertConfig(const std::string& field, Value& setting) {
    const Value& table = ORVO::resourceManager().getData(toText(setting[field]));
    for (const char* row : {"xml", "pex"}) {
        if (truthy(table[row])) return setting.set(field, table[row]);
    }
}

}

SlotUIManager::SlotUIManager(Sprite& stage, int width, int height, int layerCount)
    : UIManager(
          stage,
          {.width = width, .height = height, .layerCount = layerCount, .scaleMode = ScaleMode::scaleByLayer}) {
    // This call must stand here, because a virtual call made while the base constructor runs would
    // not reach this class's override.
    registerClass();
    // The handler ignores the layout's setting and makes a Reel with its default constructor.
    addUICreatedHandler("views.scene.display.slot.Reel", [](const Value&) { return make<Reel>(); });
    addUICreatedHandler("scene.extensions.PDParticleSystem", createParticles);
    addSettingConverter("_icons", convertIcons);
    addSettingConverter("config", convertConfig);
}

void SlotUIManager::registerClass() {
    // The base class adds its own classes first; leaving this out would drop them from what this
    // override registers.
    UIManager::registerClass();
    ClassRegistry& classes = ORVO::classes();
    // The strings are the names written in layouts, not C++ names. A C++ class can be renamed
    // freely, but its string must go on matching the layouts.
    classes.add<DistanceFieldStyle>("scene.styles.DistanceFieldStyle");
    classes.add<ColorQuad>("views.scene.display.ColorQuad");
    classes.add<SimpleButton>("views.scene.display.SimpleButton");
    classes.add<StartBonusButton>("views.scene.display.StartBonusButton");
    classes.add<JackpotSymbolItemRenderer>("views.scene.display.renderers.JackpotSymbolItemRenderer");
    classes.add<MailItemRenderer>("views.scene.display.renderers.MailItemRenderer");
    classes.add<Reel>("views.scene.display.slot.Reel");
    classes.add<ReelHorizontal>("views.scene.display.slot.ReelHorizontal");
    classes.add<SlotList>("views.scene.display.slot.SlotList");
    const std::string tiles = "views.scene.display.renderers.slot.";
    classes.add<SlotButtonItemRenderer>(tiles + "SlotButtonItemRenderer");
    classes.add<OnlineSlotButtonItemRenderer>(tiles + "OnlineSlotButtonItemRenderer");
    classes.add<QuestSlotButtonItemRenderer>(tiles + "QuestSlotButtonItemRenderer");
    classes.add<VipSlotButtonItemRenderer>(tiles + "VipSlotButtonItemRenderer");
    registerActions(classes);
    registerTopBanner(classes);
    registerSlotGameModules(classes);
    const std::string rooms = "views.scene.effects.viproom.krampus.";
    classes.add<viproom::KrampusJackpotEffect>(rooms + "KrampusJackpotEffect");
    classes.add<viproom::KrampusScatterEffect>(rooms + "KrampusScatterEffect");
}

}
