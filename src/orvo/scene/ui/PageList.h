#pragma once
#include "kit/controls/List.h"

namespace dunmire {

/// A list with pages and a background for each page. If there are more pages than backgrounds, they repeat.
class PageList : public kit::List {
public:
    void dispose() override;
    /// A list of display objects, which the list control then owns. Earlier backgrounds are released, but not
    /// disposed.
    const Value& pageBackground() const { return _backgrounds; }
    void setPageBackground(Value backgrounds);
    /// "x" and "y" are the offset of every background.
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
