#pragma once
#include "kit/core/Control.h"
#include "kit/layout/Layout.h"

namespace dunmire::kit {

/// A container that arranges its children with a layout, again after every change of a child's size and of the
/// number of children. Without a layout they stay where they are.
class LayoutGroup : public Control {
public:
    LayoutGroup();
    Layout* layout() const { return _layout.get(); }
    void setLayout(Ref<Layout> layout);
    /// A skin behind the children, stretched to the group's size.
    DisplayObject* backgroundSkin() const { return _background.get(); }
    void setBackgroundSkin(Ref<DisplayObject> skin);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void draw() override;
    void childResized() override { changed(); }

private:
    void onAdded();
    void onRemoved();
    WeakRef<Stage> _stage;
    Ref<Layout> _layout;
    Ref<DisplayObject> _background;
};

}
