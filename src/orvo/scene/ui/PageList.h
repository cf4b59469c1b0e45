#pragma once
#include "kit/controls/List.h"

namespace dunmire {

/// A list in pages with a background under each. The backgrounds take turns when there are more pages.
class PageList : public kit::List {
public:
    void dispose() override;
    /// Display objects. They belong to the list from now on; earlier ones are handed back to whoever holds
    /// them.
    const Value& pageBackground() const { return _backgrounds; }
    void setPageBackground(Value backgrounds);
    /// "x" and "y" move every background.
    const Value& pageProperties() const { return _properties; }
    void setPageProperties(Value properties);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void refreshBackground() override;
    void refreshScrollValues() override;

private:
    template <typename Call>
    void eachBackground(Call call) const;
    void show(int page, float x, float y);
    Value _backgrounds, _properties;
};

}
