#pragma once
#include "base/Value.h"
#include "scene/Text.h"

#include <map>
#include <string>

namespace dunmire {

/// Creates the bitmap fonts that layouts name, and knows which UI has added which font.
///
/// A font list contains texts ("arial", a loaded font; "ui_common::coinFont", a font row of a table) and, in
/// layouts of the builder format, objects with the common prefix of the font's textures.
class LayoutFonts {
public:
    /// Adds the fonts. A font that is already registered is unchanged and keeps its owner.
    void add(const Value& list, DisplayObject* owner = nullptr);
    /// With an owner, removes only the fonts that this owner has added.
    void remove(const Value& list, bool dispose = false, DisplayObject* owner = nullptr);
    /// The font with this name, or null.
    BitmapFont* get(std::string_view name) const;

private:
    void release(const std::string& name, bool dispose, DisplayObject* owner);
    /// Pointers are only compared, so they may be invalid
    std::map<std::string, DisplayObject*, std::less<>> _owners;
};

}
