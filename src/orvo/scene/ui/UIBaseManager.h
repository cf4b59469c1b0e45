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

/// How the layers fill a screen whose proportions differ from the design's.
enum class ScaleMode : uint8_t {
    noScale = 0,
    autoScale = 1,   ///< the whole root fits inside the screen
    showAll = 2,     ///< the view port fits inside the screen
    noBorder = 3,    ///< the view port covers the screen
    scaleByLayer = 4 ///< layer 0 covers the screen, the other layers fit inside it
};

struct UISetup {
    int width = 0, height = 0; ///< design size; 0 takes the stage's size
    int layerCount = 5;
    ScaleMode scaleMode = ScaleMode::noScale;
};

/// A layout and the display object that was built from it.
struct UIStruct {
    std::string table, key;
    Value setting;
    Ref<DisplayObject> instance = {};

    int layer() const;
    const Value& fontNames() const { return setting["fontNames"]; }
    const Value& resource() const { return setting["ownsResource"]; } ///< a name or a list of names
    /// Name for the built object; empty if the layout itself names its root.
    std::string rootName() const;
};

/// The layers of the UI, and the table of the built UIs. All functions work at once; UIManager has the queue of
/// requests.
class UIBaseManager : public Object {
public:
    static constexpr int TWEEN = 1; ///< action: the animations of a layout in the builder format
    static constexpr int CLIP = 2;  ///< action: all clips in the tree

    UIBaseManager(Sprite& stage, const UISetup& setup);
    ~UIBaseManager() override;

    // --- the table of built UIs
    /// Builds a UI. If the layout is invalid, it throws and the table is unchanged.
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
    double getActionTime(const DisplayObject& root) const; ///< duration in seconds

    // --- layers and screen
    Sprite& root() { return *_root; }
    Sprite& layer(int index) const;
    Sprite& topLayer() const { return layer(_layerCount - 1); }
    Sprite& bottomLayer() const { return layer(0); }
    int width() const { return _width; }
    int height() const { return _height; }
    void scaleToFitStage(std::optional<Point> resolution = {});
    static Point getResolutiion();
    /// Scale of layer 0 relative to the top layer.
    float fullScale() const;

    UIFactory& factory() { return _factory; }
    LayoutFonts& fonts() { return _fonts; }

    /// The exception for a missing layout.
    static std::runtime_error notFound(const std::string& table, const std::string& key);

private:
    /// The parts of a layout in the builder format, and the fonts that it has added.
    struct Built {
        WeakRef<DisplayObject> root;
        std::vector<BuiltLayout::Part> parts;
        Value fontNames;
    };
    const Built* built(const DisplayObject& root) const;

    Ref<Sprite> _root;
    /// Also found here while the stage is being disposed of, because a closing screen may still use them.
    std::vector<Ref<Sprite>> _layers;
    int _width, _height, _layerCount;
    ScaleMode _scaleMode;
    std::map<int, UIStruct> _uiInstances;
    UIFactory _factory;
    LayoutFonts _fonts;
    LayoutTweens _tweens;
    std::map<const DisplayObject*, Built> _built; ///< key: the root object
};

}
