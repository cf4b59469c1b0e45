#pragma once
#include "base/Value.h"
#include "scene/Text.h"

#include <map>
#include <string>

namespace dunmire {

/// Bitmap fonts that the data names, and which UI has brought which of them.
///
/// A list of fonts holds texts ("arial", a loaded font; "ui_common::coinFont", a font row of a table) and, in
/// layouts of the builder format, objects that give the prefix of the glyphs' textures.
class LayoutFonts {
public:
    /// A font that is registered already stays as it is, and with its owner.
    void add(const Value& list, DisplayObject* owner = nullptr);
    /// With an owner, only the fonts that it has brought.
    void remove(const Value& list, bool dispose = false, DisplayObject* owner = nullptr);
    /// Null when there is none of that name.
    BitmapFont* get(std::string_view name) const;

private:
    void release(const std::string& name, bool dispose, DisplayObject* owner);
    std::map<std::string, DisplayObject*, std::less<>> _owners; ///< only compared, never followed
};

}
