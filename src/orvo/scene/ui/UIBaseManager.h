#pragma once
#include "orvo/scene/ui/LayoutBuilder.h"
#include "orvo/scene/ui/LayoutFonts.h"
#include "orvo/scene/ui/LayoutTweens.h"
#include "orvo/scene/ui/UIFactory.h"
#include "scene/Sprite.h"

#include <map>
#include <optional>
#include <stdexcept>

namespace dunmire {

/// How the layers fill a screen of other proportions than the design.
enum class ScaleMode : uint8_t {
    noScale = 0,
    autoScale = 1,   ///< the whole root is fitted inside the screen
    showAll = 2,     ///< the view port is fitted inside the screen
    noBorder = 3,    ///< the view port covers the screen
    scaleByLayer = 4 ///< layer 0 covers the screen, the others fit inside it
};

struct UISetup {
    int width = 0, height = 0; ///< design size; 0 is that of the stage
    int layerCount = 5;
    ScaleMode scaleMode = ScaleMode::noScale;
};

/// A layout, and the display object built from it.
struct UIStruct {
    std::string table, key;
    Value setting;
    Ref<DisplayObject> instance = {};

    int layer() const;
    const Value& fontNames() const { return setting["fontNames"]; }
    const Value& resource() const { return setting["ownsResource"]; } ///< one name or a list
    /// What the built object is called, or empty when the layout names its root itself.
    std::string rootName() const;
};

/// The layers of the UI, and the table of what has been built for them. Everything here happens at once;
/// the queue of requests is UIManager's.
class UIBaseManager : public Object {
public:
    static constexpr int TWEEN = 1; ///< action: the tweens of a builder-format layout
    static constexpr int CLIP = 2;  ///< action: all clips of the tree

    UIBaseManager(Sprite& stage, const UISetup& setup);
    ~UIBaseManager() override;

    // --- the table of built UIs
    /// Throws what the layout is at fault; nothing is then recorded.
    void createUI(int uiid, const std::string& table, const std::string& key = {});
    void openUI(int uiid, const std::vector<int>& actionTypes = {TWEEN});
    void closeUI(int uiid);
    void disposeUI(int uiid);
    bool isOpen(int uiid) const;
    DisplayObject* getUI(int uiid) const;
    const UIStruct* find(int uiid) const;
    std::vector<int> ids() const;

    // --- objects outside the table
    UIStruct getUIStruct(const std::string& table, const std::string& key = {}) const;
    Ref<DisplayObject> createInstance(const std::string& table, const std::string& key = {});
    Ref<DisplayObject> createInstanceBySetting(const Value& setting);
    void closeInstance(DisplayObject& ui);
    void disposeInstance(Ref<DisplayObject> ui);
    void startActionBuilder(DisplayObject& root, const std::vector<int>& actionTypes = {TWEEN});
    void stopActionBuilder(DisplayObject& root);
    double getActionTime(const DisplayObject& root) const; ///< seconds

    // --- layers and screen
    Sprite& root() { return *_root; }
    Sprite& layer(int index) const;
    Sprite& topLayer() const { return layer(_layerCount - 1); }
    Sprite& bottomLayer() const { return layer(0); }
    int width() const { return _width; }
    int height() const { return _height; }
    void scaleToFitStage(std::optional<Point> resolution = {});
    static Point getResolutiion();
    /// How much larger layer 0 is drawn than the top layer.
    float fullScale() const;

    UIFactory& factory() { return _factory; }
    LayoutFonts& fonts() { return _fonts; }

    /// What is thrown for a layout that is not there.
    static std::runtime_error notFound(const std::string& table, const std::string& key);

private:
    /// What a layout in the builder format says of the objects made from it, and the fonts that it has brought.
    struct Built {
        WeakRef<DisplayObject> root;
        std::vector<BuiltLayout::Part> parts;
        Value fontNames;
    };
    const Built* built(const DisplayObject& root) const;

    Ref<Sprite> _root;
    int _width, _height, _layerCount;
    ScaleMode _scaleMode;
    std::map<int, UIStruct> _uiInstances;
    UIFactory _factory;
    LayoutFonts _fonts;
    LayoutTweens _tweens;
    std::map<const DisplayObject*, Built> _built; ///< by root
};

}
