#pragma once
#include "content/Picture.h"

#include <string>
#include <vector>

namespace dunmire::content {

/// Many pictures on one, as close as they fit, without their transparent edges. Equal ones lie there once.
class Sheet {
public:
    struct Placed {
        const std::string* name;
        const Picture* picture;
        int left = 0, top = 0, width = 0, height = 0; ///< the part of the picture that is on the sheet
        int x = 0, y = 0;                             ///< where it lies there
        bool again = false;                           ///< an equal one was painted there
        bool trimmed() const { return width != picture->width() || height != picture->height(); }
    };

    /// Whoever reads the list of pictures may know nothing of edges: then they stay.
    explicit Sheet(std::vector<Placed> all, bool trim = true);
    const std::vector<Placed>& all() const { return _all; }
    int width() const { return _width; }
    int height() const { return _height; }
    std::string file() const; ///< ctex

private:
    std::vector<Placed> _all;
    int _width = 0, _height = 0;
};

}
