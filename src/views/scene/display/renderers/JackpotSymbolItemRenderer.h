#pragma once
#include "kit/controls/DefaultListItemRenderer.h"

namespace dunmire {

/// A jackpot symbol in a list, with its prize and how many the player has; a symbol that the player has never
/// found is a shadow. Its item: {"icon", "jp", "count", "visible"}.
class JackpotSymbolItemRenderer : public kit::DefaultListItemRenderer {
public:
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void commitData() override;

private:
    Ref<TextField> _amount, _count;
};

}
