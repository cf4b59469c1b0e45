#pragma once
#include "content/Picture.h"

#include <string>
#include <vector>

namespace dunmire::content {

/// Many pictures on one, as close as they fit. Equal ones lie there once.
class Sheet {
public:
    struct Placed {
        const std::string* name;
        const Picture* picture;
        int x = 0, y = 0;
        bool again = false; ///< lies where an equal one was painted
    };

    explicit Sheet(std::vector<Placed> all);
    const std::vector<Placed>& all() const { return _all; }
    int width() const { return _width; }
    int height() const { return _height; }
    std::string png() const;

private:
    std::vector<Placed> _all;
    int _width = 0, _height = 0;
};

}
