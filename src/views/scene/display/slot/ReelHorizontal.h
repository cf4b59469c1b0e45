#pragma once
#include "views/scene/display/slot/Reel.h"

namespace dunmire {

/// A reel on its side: symbols come in at the left. It has symbols of its own, not the machine's.
///
/// The cells are filled as soon as the reel is on the stage and its owner has called init().
class ReelHorizontal : public Reel {
public:
    ReelHorizontal();
    ~ReelHorizontal() override;
    void setSymbolConfig(Ref<SymbolConfig> symbols);
    void init();
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void stage_onAdded() override { init(); }
    float place(const DisplayObject& cell) const override { return cell.x(); }
    void setPlace(DisplayObject& cell, float value) const override { cell.setX(value); }
    Clip* clipOf(DisplayObject& cell) const override;

private:
    Ref<SymbolConfig> _symbols;
    int _inits = 0;
};

}
