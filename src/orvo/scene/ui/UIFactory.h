#pragma once
#include "orvo/scene/ui/Instantiator.h"
#include "orvo/scene/ui/UISettingConverter.h"
#include "scene/DisplayObject.h"

namespace dunmire {

/// Builds display objects from the engine's own layout format: a row of a table whose keys are the class, the
/// children and the properties.
///
///     {"_class": "scene.display.Image", "_texture": "game_ui::lastwin", "x": 12, "_child":
///     ["ui_slot::winText"]}
///
/// The setting passes the setting converters (inheritance, children, texts), then the instantiator (textures,
/// skins, filters, masks). The remaining keys are set as properties of the object.
class UIFactory {
public:
    /// Gets the setting after the instantiator, with textures and other objects already created.
    using CreatedHandler = std::function<Ref<DisplayObject>(const Value& setting)>;
    using DisposedHandler = std::function<void(const Value& setting, DisplayObject& object)>;

    UIFactory();
    UIFactory(const UIFactory&) = delete;

    /// Throws if the layout is invalid.
    Ref<DisplayObject> createUI(const Value& setting);
    /// Releases the resources that a layout with "autoDisposed" owns.
    void disposeUI(const Value& setting, DisplayObject& ui);
    /// The names of all resources that a layout of either format needs; names can occur several times.
    std::vector<std::string> findResource(const Value& setting) const {
        return _settings.findResource(setting);
    }

    void registerConverter(const std::string& field, DataConverter::Converter converter, int priority = 0) {
        _settings.registerConverter(field, std::move(converter), priority);
    }
    void registerInstantiator(const std::string& field, DataConverter::Converter converter, int priority = 0) {
        _instantiator.registerConverter(field, std::move(converter), priority);
    }
    /// Sets the function that creates objects of a class with constructor arguments. Not used for derived
    /// classes.
    void setCreatedHandler(const std::string& className, CreatedHandler handler) {
        _createdHandlers[className] = std::move(handler);
    }
    void setDisposedHandler(const std::string& className, DisposedHandler handler) {
        _disposedHandlers[className] = std::move(handler);
    }

private:
    void addChild(DisplayObject& parent, const Value& setting, const Value& child);

    UISettingConverter _settings;
    Instantiator _instantiator;
    std::unordered_map<std::string, CreatedHandler> _createdHandlers;
    std::unordered_map<std::string, DisposedHandler> _disposedHandlers;
    int _depth = 0, _objects = 0; ///< counts of the current createUI() call
};

}
