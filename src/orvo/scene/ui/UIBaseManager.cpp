/*
 * Builds display objects from layout settings, keeps them in a table by number, shows them on
 * layers and fits the layers to the screen. createUI() builds and registers a UI, openUI() puts it
 * on its layer and starts its animations, closeUI() takes it off but keeps it, and disposeUI()
 * drops the entry and releases the object with its fonts. UIs and objects outside the table share
 * createInstanceBySetting() and disposeInstance(). For layouts in the builder format these keep a
 * record in `_built`, without which tweens are neither started nor stopped.
 */
#include "orvo/scene/ui/UIBaseManager.h"

#include "base/Log.h"
#include "base/Loose.h"
#include "kit/core/Control.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/utils/unique_array.h"
#include "platform/Device.h"
#include "scene/Clip.h"
#include "scene/Engine.h"

namespace dunmire {

// --- UIStruct

int UIStruct::layer() const {
    // The first key with a truthy value wins, so "displayLayer" counts only if "_layer" gives
    // nothing.
    for (const char* key : {"_layer", "displayLayer"}) {
        if (truthy(setting[key])) return toInt32(setting[key]);
    }
    return 0;
}

// With table "popups" and key "levelUp" the name is "levelUp"; without a key it is "popups". A
// builder layout whose root has no name at all also gives an empty result, because only "root" is
// replaced.
std::string UIStruct::rootName() const {
    if (truthy(setting["name"])) return {};
    // "root" is the editor's default name for every root, so it is replaced
    const Value& params = setting["layout"]["params"];
    if (!params.isNone() && params["name"] != Value("root")) return {};
    return key.empty() ? table : key;
}

// --- construction

UIBaseManager::UIBaseManager(Sprite& stage, const UISetup& setup)
    : _root(make<Sprite>()), _width(setup.width), _height(setup.height),
      _layerCount(std::max(1, setup.layerCount)), _scaleMode(setup.scaleMode) {
    Stage& shown = Engine::current().stage();
    if (_width == 0) _width = int(shown.stageWidth());
    if (_height == 0) _height = int(shown.stageHeight());
    Point center{float(_width) / 2, float(_height) / 2};
    // Makes at least five layers even if fewer are configured. With a layerCount of 3, createUI()
    // accepts layers 0 to 2 and topLayer() is layer 2, but layer(3) and layer(4) exist too and lie
    // above it.
    for (int i = 0; i < std::max(_layerCount, 5); ++i) {
        // the pivot is the centre of the design, so that layers are scaled around it
        auto& layer = _root->add<Sprite>();
        _layers.emplace_back(&layer);
        layer.setPosition(center);
        layer.setPivot(center.x, center.y);
    }
    stage.add(_root);
}

UIBaseManager::~UIBaseManager() = default;

// --- the table of built UIs

UIStruct UIBaseManager::getUIStruct(const std::string& table, const std::string& key) const {
    auto& resources = ORVO::resourceManager();
    return {table, key, key.empty() ? resources.getData(table) : resources.getDataRow(table, key)};
}

// The entry is stored as the last step, so an exception from a check or from the building leaves
// the table as it was.
void UIBaseManager::createUI(int uiid, const std::string& table, const std::string& key) {
    UIStruct ui = getUIStruct(table, key);
    if (!truthy(ui.setting)) throw notFound(table, key);
    if (ui.layer() < 0 || ui.layer() >= _layerCount)
        throw std::runtime_error("invalid display layer = " + std::to_string(ui.layer()));
    if (truthy(ui.setting["juggler"])) throw std::runtime_error("deprecated juggler property");

    ui.instance = createInstanceBySetting(ui.setting);
    // The instance is passed as the owner of these fonts; disposeUI() passes the same pointer to
    // release them.
    if (truthy(ui.fontNames())) _fonts.add(ui.fontNames(), ui.instance.get());
    if (std::string name = ui.rootName(); !name.empty()) ui.instance->setName(name);
    _uiInstances[uiid] = std::move(ui);
}

void UIBaseManager::openUI(int uiid, const std::vector<int>& actionTypes) {
    const UIStruct* ui = find(uiid);
    if (!ui) return;
    // Holds the object itself, because a listener may dispose of the UI while it is being added,
    // and then `ui` would point to an erased entry.
    Ref<DisplayObject> instance = ui->instance;
    layer(ui->layer()).add(instance);
    startActionBuilder(*instance, actionTypes);
}

// The entry stays in the table, so the UI can be opened again until disposeUI() is called.
void UIBaseManager::closeUI(int uiid) {
    const UIStruct* ui = find(uiid);
    if (!ui) return logError("no uiid :" + std::to_string(uiid));
    closeInstance(*Ref<DisplayObject>(ui->instance));
}

void UIBaseManager::disposeUI(int uiid) {
    auto known = _uiInstances.find(uiid);
    if (known == _uiInstances.end()) return;
    // The entry leaves the table before anything is disposed of, so code that runs meanwhile no
    // longer finds the UI, and a second disposeUI() returns at once.
    UIStruct ui = std::move(known->second);
    _uiInstances.erase(known);
    if (truthy(ui.fontNames())) _fonts.remove(ui.fontNames(), true, ui.instance.get());
    disposeInstance(std::move(ui.instance));
}

// The pointer stays valid while other UIs are created or erased, but not after this one is
// disposed of.
const UIStruct* UIBaseManager::find(int uiid) const {
    auto known = _uiInstances.find(uiid);
    return known == _uiInstances.end() ? nullptr : &known->second;
}

DisplayObject* UIBaseManager::getUI(int uiid) const {
    const UIStruct* ui = find(uiid);
    return ui ? ui->instance.get() : nullptr;
}

// The parent is the only sign of being open: a UI that is built but not on a layer counts as
// closed.
bool UIBaseManager::isOpen(int uiid) const {
    DisplayObject* ui = getUI(uiid);
    return ui && ui->parent();
}

// Returns a copy in ascending order, so the caller may dispose of UIs while going through it.
std::vector<int> UIBaseManager::ids() const {
    std::vector<int> ids;
    for (const auto& [id, ui] : _uiInstances) ids.push_back(id);
    return ids;
}

std::runtime_error UIBaseManager::notFound(const std::string& table, const std::string& key) {
    return std::runtime_error("not found ui setting: " + table + "," + (key.empty() ? "null" : key));
}

// --- objects outside the table

Ref<DisplayObject> UIBaseManager::createInstance(const std::string& table, const std::string& key) {
    // Unlike createUI(), this neither checks the layer nor adds the setting's "fontNames", and the
    // caller has to pass the object to disposeInstance() itself.
    UIStruct ui = getUIStruct(table, key);
    if (!truthy(ui.setting)) throw notFound(table, key);
    Ref<DisplayObject> instance = createInstanceBySetting(ui.setting);
    if (std::string name = ui.rootName(); !name.empty()) instance->setName(name);
    return instance;
}

Ref<DisplayObject> UIBaseManager::createInstanceBySetting(const Value& setting) {
    // Other formats go to the factory and get no record in `_built`, so TWEEN has no effect on
    // them and getActionTime() gives 0.
    if (!isBuilderLayout(setting)) return _factory.createUI(setting);

    BuiltLayout layout = buildLayout(setting);
    Value fonts = Value::list();
    for (const auto& part : layout.parts) {
        if (!dynamic_cast<TextField*>(part.object.get())) continue;
        const Value& font = part.element["params"]["format"]["params"]["font"];
        if (truthy(font)) fonts.push(font);
    }
    for (const Value& font : setting["setting"]["fonts"].items()) fonts.push(font);
    unique_array(fonts);
    // the UI adds only the fonts that aren't registered yet
    Value own = Value::list();
    for (const Value& font : fonts.items()) {
        // If a layout uses fonts A and B and A is already registered, `own` is only B, and only B
        // is removed with this layout.
        if (!_fonts.get(toText(font))) own.push(font);
    }
    _fonts.add(own, layout.root.get());

    // Objects that were released without disposeInstance() leave records behind; they are cleared
    // here, whenever another layout is built.
    std::erase_if(_built, [](const auto& entry) { return !entry.second.root; });
    _built[layout.root.get()] = {layout.root, std::move(layout.parts), own};
    return layout.root;
}

// The key is a bare address, which a new object can reuse after the old one is gone. The weak
// reference tells whether the record's own root still exists.
const UIBaseManager::Built* UIBaseManager::built(const DisplayObject& root) const {
    auto known = _built.find(&root);
    return known == _built.end() || !known->second.root ? nullptr : &known->second;
}

void UIBaseManager::closeInstance(DisplayObject& ui) {
    ui.removeFromParent();
    stopActionBuilder(ui);
}

void UIBaseManager::disposeInstance(Ref<DisplayObject> ui) {
    if (!ui) return logWarning("disposeInstance null");
    // Must come before the record is erased, because stopActionBuilder() stops the tweens only if
    // built() still finds it.
    closeInstance(*ui);
    // Copied, because the record is erased before the fonts are removed.
    Value fonts = built(*ui) ? built(*ui)->fontNames : Value();
    _built.erase(ui.get());
    ui->dispose();
    if (!fonts.empty()) _fonts.remove(fonts, true, ui.get());
}

namespace {

// Calls `call` for the clips in the tree, from the object itself downwards. It doesn't search
// inside a clip.
template <typename Call>
void eachClip(DisplayObject& object, Call call) {
    if (auto* clip = dynamic_cast<Clip*>(&object)) return call(*clip);
    auto* container = dynamic_cast<Sprite*>(&object);
    for (size_t i = 0; container && i < container->childCount(); ++i) eachClip(*container->child(i), call);
}

/// Removes animated objects from the clock, but not the animated objects inside them, which their owner
/// controls. Controls stay on the clock, so that a gliding list still stops at a page.
void rest(DisplayObject& object) {
    auto* animatable = dynamic_cast<Animatable*>(&object);
    if (animatable && !dynamic_cast<kit::Control*>(&object))
        return Engine::current().scheduler().remove(animatable);
    // Plain containers and controls get here, so animated objects inside a control are still taken
    // off the clock.
    auto* container = dynamic_cast<Sprite*>(&object);
    for (size_t i = 0; container && i < container->childCount(); ++i) rest(*container->child(i));
}

bool contains(const std::vector<int>& types, int type) {
    return std::find(types.begin(), types.end(), type) != types.end();
}

}

void UIBaseManager::startActionBuilder(DisplayObject& root, const std::vector<int>& actionTypes) {
    if (const Built* layout = built(root); layout && contains(actionTypes, TWEEN))
        _tweens.start(root, layout->parts);
    // Clips don't need a record in `_built`, so this action works for both layout formats.
    if (!contains(actionTypes, CLIP)) return;
    eachClip(root, [](Clip& clip) {
        Engine::current().scheduler().add(&clip);
        clip.play();
    });
}

void UIBaseManager::stopActionBuilder(DisplayObject& root) {
    if (built(root)) _tweens.stop(root);
    rest(root);
}

// Counts only the layout's tweens, not its clips.
double UIBaseManager::getActionTime(const DisplayObject& root) const {
    const Built* layout = built(root);
    return layout ? LayoutTweens::longest(layout->parts) : 0;
}

// --- layers and screen

Sprite& UIBaseManager::layer(int index) const { return *_layers.at(size_t(index)); }

// The result is 1 if the top layer has no positive scale. In the scaleByLayer example in
// scaleToFitStage() it is 1 / 0.75, about 1.33.
float UIBaseManager::fullScale() const {
    float top = topLayer().scaleX();
    return top > 0 ? bottomLayer().scaleX() / top : 1;
}

Point UIBaseManager::getResolutiion() {
    Engine& engine = Engine::current();
    const Device::Facts& device = engine.platform().device->facts();
    if (device.os.find("iPhone") != device.os.npos ||
        device.manufacturer.find("Android") != device.manufacturer.npos)
        return {float(device.screenWidth), float(device.screenHeight)};
    return {std::trunc(engine.nativeStage().stageWidth()), std::trunc(engine.nativeStage().stageHeight())};
}

void UIBaseManager::scaleToFitStage(std::optional<Point> resolution) {
    auto [screenWidth, screenHeight] = resolution.value_or(getResolutiion());
    if (screenWidth <= 0 || screenHeight <= 0) return; // the window is minimised
    auto width = float(_width), height = float(_height);
    Stage& stage = Engine::current().stage();
    // A design of 800 x 600 on a screen of 1600 x 900 has the ratios 2 and 1.5, so `inside` is 1.5
    // and `cover` is 2.
    float inside = std::min(screenWidth / width, screenHeight / height),
          cover = std::max(screenWidth / width, screenHeight / height);
    auto centered = [&](float scale) {
        // In the example, `inside` gives 1200 x 900 at x = 200, and `cover` gives 1600 x 1200 at y
        // = -150, which cuts off the top and bottom.
        return Rect{(screenWidth - width * scale) / 2, (screenHeight - height * scale) / 2, width * scale,
                    height * scale};
    };
    auto fillScreen = [&] {
        stage.setViewPort({stage.viewPort().x, stage.viewPort().y, screenWidth, screenHeight});
    };

    switch (_scaleMode) {
    case ScaleMode::noScale: break;
    case ScaleMode::autoScale: {
        fillScreen();
        // the stage is stretched to the screen's proportions; scaling the root compensates for that in one
        // direction
        float byWidth = width / height, byScreen = screenWidth / screenHeight;
        // In the example the proportions are 1.33 and 1.78, so scaleX is 0.75 and scaleY stays 1.
        // The root's x is then 0.75 * (1600 * 600 / 900 - 800) / 2 = 100: the root takes 600 of
        // 800 units, with 100 free on each side.
        float scaleX = std::min(1.f, byWidth / byScreen), scaleY = std::min(1.f, byScreen / byWidth);
        _root->setScaleX(scaleX);
        _root->setScaleY(scaleY);
        _root->setPosition(byWidth < byScreen ? scaleX * (screenWidth * height / screenHeight - width) / 2 : 0,
                           byWidth > byScreen ? scaleY * (screenHeight * width / screenWidth - height) / 2 : 0);
        break;
    }
    case ScaleMode::showAll: stage.setViewPort(centered(inside)); break;
    case ScaleMode::noBorder: stage.setViewPort(centered(cover)); break;
    case ScaleMode::scaleByLayer:
        fillScreen();
        for (size_t i = 0; i < _root->childCount(); ++i) {
            float scale = i == 0 ? cover : inside;
            // Dividing by the screen size undoes the stretching of the stage. In the example layer
            // 0 gets the scales 1 and 1.33, the others 0.75 and 1, so each layer keeps its
            // proportions on the screen.
            _root->child(i)->setScaleX(width * scale / screenWidth);
            _root->child(i)->setScaleY(height * scale / screenHeight);
        }
        break;
    }
}

}
