/*
 * Fills a class registry with the kit's controls, layouts, collections and textures, so that they
 * can be created by name. Controls and layouts are added by type alone, while collections and
 * textures get a function that builds them from an argument list. For textures, the first argument
 * is the texture and the second a list of numbers, which part() reads.
 */
#include "kit/register.h"

#include "kit/controls/ImageLoader.h"
#include "kit/controls/Label.h"
#include "kit/controls/LayoutGroup.h"
#include "kit/controls/List.h"
#include "kit/controls/ScreenNavigator.h"
#include "kit/layout/TiledRowsLayout.h"
#include "kit/textures/ScaleTextures.h"

namespace dunmire::kit {

namespace {

/// A number of the list that follows the texture in the arguments.
float part(const Value& arguments, int index) { return float(arguments[1][index].number()); }

}

void registerKitClasses(ClassRegistry& registry) {
    registry.add<Button>("kit.controls.Button");
    registry.add<ToggleButton>("kit.controls.ToggleButton");
    registry.add<Radio>("kit.controls.Radio");
    registry.add<Label>("kit.controls.Label");
    registry.add<ImageLoader>("kit.controls.ImageLoader");
    registry.add<LayoutGroup>("kit.controls.LayoutGroup");
    registry.add<List>("kit.controls.List");
    registry.add<ScreenNavigator>("kit.controls.ScreenNavigator");
    registry.add<DefaultListItemRenderer>("kit.controls.renderers.DefaultListItemRenderer");

    // Layout itself is abstract, so only the classes that implement arrange() are registered.
    registry.add<VerticalLayout>("kit.layout.VerticalLayout");
    registry.add<HorizontalLayout>("kit.layout.HorizontalLayout");
    registry.add<TiledRowsLayout>("kit.layout.TiledRowsLayout");

    // The first argument holds the initial items; the flat collection starts empty if it isn't a
    // list.
    registry.add("kit.data.ListCollection",
                 [](const Value& arguments) -> Ref<Object> { return make<ListCollection>(arguments[0]); });
    registry.add("kit.data.HierarchicalCollection", [](const Value& arguments) -> Ref<Object> {
        return make<HierarchicalCollection>(arguments[0]);
    });
    registry.add("kit.textures.Scale3Textures", [](const Value& arguments) -> Ref<Object> {
        // The third entry of the list is the direction. Empty text and "horizontal" mean
        // horizontal; any other text means vertical.
        bool down = !arguments[1][2].text().empty() && arguments[1][2].text() != "horizontal";
        using Direction = Scale3Textures::Direction;
        // The two numbers are the start and length of the stretching part as shares of the
        // texture's size, not pixels.
        return make<Scale3Textures>(arguments[0].handle<Texture>(), part(arguments, 0), part(arguments, 1),
                                    down ? Direction::vertical : Direction::horizontal);
    });
    registry.add("kit.textures.Scale9Textures", [](const Value& arguments) -> Ref<Object> {
        // Four shares in the order x, y, width and height; Scale9Textures multiplies them by the
        // texture's size.
        return make<Scale9Textures>(
            arguments[0].handle<Texture>(),
            Rect{part(arguments, 0), part(arguments, 1), part(arguments, 2), part(arguments, 3)});
    });
}

}
