#pragma once
#include "content/Picture.h"

#include <string>
#include <vector>

namespace dunmire::content {

/// Packs many pictures into one, without their transparent edges. Equal pictures are stored once.
class Sheet {
public:
    struct Placed {
        const std::string* name;
        const Picture* picture;
        int left = 0, top = 0, width = 0, height = 0; ///< the part of the picture that is stored
        int x = 0, y = 0;                             ///< its position on the sheet
        bool again = false;                           ///< an equal picture is stored there already
        bool trimmed() const { return width != picture->width() || height != picture->height(); }
    };

    /// `trim` false keeps transparent edges, for formats whose region lists can't describe trimmed pictures.
    explicit Sheet(std::vector<Placed> all, bool trim = true);
    const std::vector<Placed>& all() const { return _all; }
    int width() const { return _width; }
    int height() const { return _height; }
    std::string file() const; ///< the picture file in the format "ctex"

private:
    std::vector<Placed> _all;
    int _width = 0, _height = 0;
};

}
