#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

/// The frames around winning cells, over the reels.
class IconFramesContext : public Context {
public:
    explicit IconFramesContext(int lines) : _lines(lines) {}

private:
    [[maybe_unused]] int _lines;
};

}
