// Layouts that are generated from a machine's file. The layouts that all machines share are in tables/slots.
//
// Screens lie over each other by "_layer", and within a layer in the order in which they were opened:
//   0 scenery, which covers the screen      3 winning symbols; scenery of a bonus game
//   1 the machine and its reels             4 paytable; a bonus game
//   2 paylines, meters, the control bar     5 windows
#include "base/Json.h"
#include "content/Machine.h"
#include "content/Materials.h"
#include "content/Scenes.h"
#include "definition/MachineNames.h"
#include "utils/SymbolRules.h"

#include <cmath>
#include <fmt/format.h>

namespace dunmire::content {

namespace {

// The default scale fits pictures painted at twice their size in the layout: a symbol of 200
// pixels covers 100 units.
Value image(const std::string& texture, double x, double y, double scale = 0.5) {
    return Value::object({{"_class", "scene.display.Image"},
                          {"_texture", texture},
                          {"x", x},
                          {"y", y},
                          {"scaleX", scale},
                          {"scaleY", scale},
                          {"touchable", false}});
}

/// A picture as wide as the widest screen, centred on the layout's area.
Value fullPicture(const std::string& texture) {
    // The layout's area is 960 units wide, and (960 - 1138) / 2 = -89, so the picture extends
    // equally far beyond both sides.
    return Value::object({{"_class", "scene.display.Image"},
                          {"_texture", texture},
                          {"x", -89},
                          {"width", 1138},
                          {"height", 640},
                          {"touchable", false}});
}

// Callers name just the fields that differ from the defaults. Designated initializers have to keep
// the order in which the fields are declared, so moving a field here breaks the calls.
struct Words {
    /// Text: shown as it is; string: id of a text in the table "string".
    std::string name = {}, text = {}, string = {};
    double x = 0, y = 0, width = 0, height = 24, size = 22;
    const char *color = "0xffffff", *align = "left", *font = "arial";
};
// A field can have neither "text" nor "_text". The pay table's pages use this for payouts and
// explanations, which are identified by the field's name alone.
Value text(const Words& words) {
    Value field = Value::object({{"_class", "scene.text.TextField"},
                                 {"name", words.name},
                                 {"x", words.x},
                                 {"y", words.y},
                                 {"width", words.width},
                                 {"height", words.height},
                                 {"fontName", words.font},
                                 {"fontSize", words.size},
                                 {"color", words.color},
                                 {"hAlign", words.align},
                                 {"vAlign", "center"}});
    if (!words.text.empty()) field.set("text", words.text);
    if (!words.string.empty()) field.set("_text", words.string);
    return field;
}

Value pageTitle(const std::string& words) {
    return Value::object({{"_extends", "ui_slot_common::paytable_title"}, {"text", words}});
}

// Turns an index, which starts at 0, into the symbol's number, which starts at 1.
std::string symbolTexture(size_t index) { return names::symbolPicture(int(index) + 1); }

/// An element in the layout builder's own format, with a tween that moves it.
Value moving(const std::string& texture, Value parameters, Value tween) {
    // This format has "cls", "params" and "tweenData" where the other rows have "_class" and plain
    // keys, so its elements belong into layout(). Without a tween the element stands still.
    Value picture = Value::object({{"cls", "scene.textures.Texture"}, {"textureName", texture}});
    Value element = Value::object({{"cls", "scene.display.Image"},
                                   {"constructorParams", Value::list({picture})},
                                   {"customParams", Value::object()},
                                   {"params", std::move(parameters)}});
    if (!tween.isNone()) element.set("tweenData", std::move(tween));
    return element;
}
// Wraps elements made by moving() in a root that ignores touches. The first child lies at the
// back, which is why the rays of a win are passed before the symbol.
Value layout(int layer, std::vector<Value> children) {
    Value root = Value::object({{"cls", "scene.display.Sprite"},
                                {"customParams", Value::object()},
                                {"params", Value::object({{"name", "root"}, {"touchable", false}})},
                                {"children", Value::list(std::move(children))}});
    return Value::object({{"version", "2.0"}, {"displayLayer", layer}, {"layout", root}});
}

// A repeat count of 0 means without end. The count is added to `goals`, so each tween should get
// an object of its own.
Value forEver(double seconds, Value goals) {
    goals.set("repeatCount", 0);
    return Value::object({{"time", seconds}, {"properties", goals}});
}

/// Adds a set of reels with three rows. Default number of columns: the machine's. "cell" is one of the
/// machine's own layouts; "socket" is a picture for cells without a symbol:
///
///     "reels": {"bonus_reels": {"cell": "card_cell", "x": 215, "y": 236, "socket": "hold_ui::socket"}}
void addReels(Value& rows, const std::string& name, const Value& its) {
    // The default step is a cell of 100 units and a gap of 5. It applies to columns; the distance
    // of rows is always 105.
    const int step = its.get<int>("step", 105), columns = its.get<int>("columns", 5);
    Value reels = Value::list();
    // Sockets are added before the reels and so lie behind them. Without "socket" the loop ends at
    // once.
    for (int cell = 0; its.has("socket") && cell < 3 * columns; ++cell)
        reels.push(image(its["socket"].text(), 5 + step * (cell % columns), 5 + 105 * (cell / columns)));
    for (int column = 0; column < columns; ++column) {
        Value cells = Value::list();
        // Three rows are visible, but a reel has five cells, at y = -100, 5, 110, 215 and 320. The
        // first and the last lie just outside the mask and come into view when the reel moves.
        for (int cell = 0; cell < 5; ++cell) {
            cells.push(Value::object({{"_extends", "ui_slot::" + its["cell"].text()},
                                      {"name", fmt::format("symbol{}", cell + 1)},
                                      {"y", 105 * cell - 100}}));
        }
        reels.push(Value::object({{"_class", "views.scene.display.slot.Reel"},
                                  {"name", fmt::format("reel{}", column + 1)},
                                  {"_reelIndex", column},
                                  {"x", 5 + step * column},
                                  {"_child", cells}}));
    }
    // the main reels are lit during a near win
    for (int number = 1; name == "reels" && number <= columns; ++number)
        reels.push(fmt::format("ui_slot_common::reelScatterEffect_{}", number));
    // The mask ends after the last gap: five columns with the default step are 530 wide, and three
    // rows are 5 + 3 * 105 = 320 high.
    rows.set(name, Value::object({{"_layer", 1},
                                  {"x", its.get<double>("x")},
                                  {"y", its.get<double>("y")},
                                  {"touchable", false},
                                  {"mask", Value::object({{"_width", 5 + step * columns}, {"_height", 320}})},
                                  {"_child", reels}}));
}

/// Adds a board: reels of one cell each, row by row, and the beam that adds up their values. The cells use the
/// machine's layout "bonus_cell". "bonus_sockets" below them are the places without a coin. "bonus_cabinet" is
/// the machine's frame around a board of the usual size.
void addBoard(Value& rows, const Value& its) {
    const int columns = its.get<int>("columns", 5), count = its.get<int>("cells", 15);
    const int down = its.get<int>("rows"); // if "rows" is given, the cells are counted column by column
    const double size = its.get<double>("size", 100), step = size + its.get<double>("gap", 5);
    const double left = its.get<double>("x", 215), top = its.get<double>("y", 236);
    Value reels = Value::list(), sockets = Value::list();
    for (int i = 0; i < count; ++i) {
        // Without "rows", cell 7 of a board with five columns is in column 2, row 1. With "rows"
        // of 3, cell 4 is in column 1, row 1. The line below has to use the same order.
        const double x = 5 + step * (down ? i / down : i % columns);
        const double y = 5 + step * (down ? i % down : i / columns);
        // The scale is meant for a picture 200 pixels wide: the default size of 100 gives 0.5.
        sockets.push(image("hold_ui::socket", x, y, size / 200));
        Value cells = Value::list();
        // The three cells lie one step above the reel's place, on it, and one step below. The mask
        // has the size of one cell, so the middle one shows at rest.
        for (int cell = 0; cell < 3; ++cell) {
            cells.push(Value::object({{"_extends", "ui_slot::bonus_cell"},
                                      {"name", fmt::format("symbol{}", cell + 1)},
                                      {"y", (cell - 1) * step}}));
        }
        reels.push(Value::object({{"_class", "views.scene.display.slot.Reel"},
                                  {"name", fmt::format("reel{}", i + 1)},
                                  {"_reelIndex", i},
                                  {"x", x},
                                  {"y", y},
                                  {"touchable", false},
                                  {"mask", Value::object({{"_width", size}, {"_height", size}})},
                                  {"_child", cells}}));
    }
    // Additional elements from the file come last and so lie above the reels.
    for (const Value& more : its["more"].items()) reels.push(more);
    auto place = [](double x, double y, Value children) {
        return Value::object({{"x", x}, {"y", y}, {"touchable", false}, {"_child", children}});
    };
    rows.set("bonus_reels", Value::object({{"x", left}, {"y", top}, {"_child", reels}}));
    rows.set("bonus_sockets", place(left, top, sockets));
    // The frame begins 30 units to the left of the board and above it, the same distance as
    // between the main cabinet at 185, 106 and its window at 215, 136.
    rows.set("bonus_cabinet", place(0, 0,
                                    Value::list({Value::object({{"_extends", "ui_slot::cabinet"},
                                                                {"x", left - 30},
                                                                {"y", top - 30}}),
                                                 "ui_slot::bonus_sockets"})));
    rows.set("lightningEffect", Value::object({{"_extends", "ui_slot_common::hold_beam"}}));
}

/// Positions of the machines in a room, by number of machines.
Value roomPlaces() {
    auto place = [](double x, double y, double scale) {
        return Value::object({{"x", x}, {"y", y}, {"scale", scale}});
    };
    constexpr double SMALL = 0.525;
    // The position in the outer list is the number of machines minus one, and each inner list has
    // one place per machine: one large, two side by side, three with the last one centred below,
    // four in two rows.
    return Value::list({Value::list({place(296, 152, 1.04)}),
                        Value::list({place(212, 247, 0.636), place(594, 247, 0.636)}),
                        Value::list({place(275, 129, SMALL), place(591, 129, SMALL), place(433, 333, SMALL)}),
                        Value::list({place(275, 129, SMALL), place(591, 129, SMALL), place(275, 333, SMALL),
                                     place(591, 333, SMALL)})});
}

/// Adds the layouts of a VIP room that differ between rooms; the others are in "ui_vip_room". The control bar
/// lies above the machines, because its menus open over them, and below the top bar and all windows, because
/// its force-stop area reaches up to the top of the screen.
void addRoomLayouts(Value rows) {
    struct Row {
        const char* name;
        int layer = -1; ///< -1: none, because the object is part of another one
    };
    // Each name stands for the row of the same name in "ui_vip_room", which the new row extends.
    // Names have to match on both sides.
    for (const Row& row : {Row{"slotGame", 1},
                           {"slot", 1},
                           {"slot_foreground", 1},
                           {"scatterSymbolEffect"},
                           {"jackpot", 2},
                           {"jackpot_1"},
                           {"jackpot_2"},
                           {"jackpot_3"},
                           {"jackpot_4"},
                           {"controller", 3},
                           {"freeSpinContext", 3},
                           {"freeSpinEffect"},
                           {"scatter_effect"},
                           {"jackpotx3_effect"},
                           {"jackpotx4_effect"},
                           {"jackpotx5_effect"}}) {
        Value setting = Value::object({{"_extends", std::string("ui_vip_room::") + row.name}});
        // A layer of 0 would be set as well; just the default of -1 leaves the key out.
        if (row.layer >= 0) setting.set("_layer", row.layer);
        rows.set(row.name, setting);
    }
    // position and size of the number of free spins
    auto place = [](double x, double y, double scale) {
        return Value::object({{"x", x}, {"y", y}, {"scale", scale}});
    };
    // Four equal entries, since a room has up to four machines.
    rows.set("freeSpinSetting", Value::list(std::vector<Value>(4, place(843, 575, 1))));
}

/// How the best symbols move when they win. Symbols in no list pulse.
struct Nature {
    // All emoji of the group in one text, in which winningFigure() searches for the symbol's icon.
    // The complete icon has to occur, including any joiners and selectors it consists of.
    const char* icons;
    const char* property;
    double to, seconds, rest; ///< `to` and back within `seconds`, then a pause of `rest`
    const char* transition;
    // winningFigure() always adds this second motion, so each entry of the table has to name a
    // property, despite the default.
    const char* other = nullptr; ///< a second property that moves, at a speed of its own
    double otherTo = 0, otherSeconds = 0;
};
// Goals are absolute values, to be read against the starting pose in winningFigure(): position 50,
// scale 0.6, no rotation. So "y" 22 lifts a figure by 28 units, and "scaleX" -0.62 mirrors it,
// which looks like half a turn. The first group that contains an icon wins, so an icon belongs in
// one group only.
constexpr Nature NATURES[] = {
    // people, animals and vehicles jump
    {"🐙🐴🧟‍♀️🧟‍♂️🦃👸🐇🐄🐆🎅🦌⛄🤡🐘🦉🧑‍🔬🐫🦂🐈‍⬛🧙‍♀️🐪🐬🐡🐠🧑‍⚕️🧹👤👰🕵️🐀🪆🧸🦊🦔👼🐖🐢🕷️🦎🧞🧞‍♀️👘🧙🏿‍♂️🐸💑🐻‍❄️🦭👧👵🤖🐕💃🏇🐎🧔🪲🪳🚜🚑🏎️🚂", "y", 22, 0.24, 0.04,
     "easeOut", "rotation", 0.12, 0.28},
    // monsters and animals with teeth snap
    {"🧠🐺👹👺😈💀🦈🧛🧛‍♀️🐊🐉☠️🐍🦁🗿🎭👁️🎃🧟", "scaleX", 0.72, 0.11, 0.22, "easeIn", "scaleY", 0.76, 0.11},
    // lights and ghosts flicker
    {"🕯️🔥👻💡🔮🌙🔦🪐❄️⚗️🧪🔋🔌🍸🔔", "alpha", 0.45, 0.08, 0.1, "linear", "y", 40, 0.5},
    // flying objects hover
    {"🚁🛥️🦜🦋🦇🐦‍⬛🛸🚀📡⛵", "y", 34, 0.4, 0, "easeInOut", "x", 62, 0.27},
    // treasures turn around
    {"🗝️🎖️👑📜🪙💎💍🧧🍪🍭🎡🎫⌚🧭🛡️🔩💊🧁🍿🎁💌📕📖", "scaleX", -0.62, 0.45, 0.12, "easeInOut", "y", 42, 0.45},
    // tools strike
    {"🔨🪓⚔️🗡️🔪⛓️🎷🎻🎸🧄⚰️🏮🎩🥾🧺💉🪢🥢🪭🧵🧦🧣", "rotation", 0.5, 0.16, 0.14, "easeIn", "scaleX", 0.62, 0.3}};

/// The animation of a winning symbol with a high payout: it leaves its cell, and rays turn behind it.
Value winningFigure(size_t index, const std::string& icon) {
    // The pivot is the centre of a picture of 200 pixels, and 50, 50 is the centre of the cell. At
    // a scale of 0.6 the symbol covers 120 units and so reaches beyond its cell of 100.
    Value start = Value::object({{"x", 50}, {"y", 50}, {"pivotX", 100}, {"pivotY", 100}, {"scaleX", 0.6}, {"scaleY", 0.6}});
    auto motion = [](const char* property, double to, double seconds, double rest, const char* transition) {
        return forEver(seconds, Value::object({{property, to},
                                               {"reverse", true},
                                               {"repeatDelay", rest},
                                               {"transition", transition}}));
    };
    // The default for icons in no group: a pulse from 120 to 148 units.
    Value moves = Value::list({motion("scaleX", 0.74, 0.25, 0, "easeInOut"), motion("scaleY", 0.74, 0.25, 0, "easeInOut")});
    for (const Nature& nature : NATURES) {
        // The search compares bytes of UTF-8. An empty icon would match the first group at once,
        // but isBest() lets just icons of more than one byte through.
        if (std::string_view(nature.icons).find(icon) == std::string_view::npos) continue;
        // Both motions share the pause but have their own duration. A jumping figure rises in 0.24
        // seconds and tilts in 0.28, so the two drift apart and the movement varies.
        moves = Value::list({motion(nature.property, nature.to, nature.seconds, nature.rest, nature.transition),
                             motion(nature.other, nature.otherTo, nature.otherSeconds, nature.rest, "easeInOut")});
        break;
    }
    // The pivot is the centre of a picture of 512 pixels; at this scale the rays cover about 215
    // units, more than the symbol in front of them.
    Value light = Value::object({{"x", 50}, {"y", 50}, {"pivotX", 256}, {"pivotY", 256}, {"scaleX", 0.42}, {"scaleY", 0.42}});
    // 0.6283185 is a tenth of a full turn, 36 degrees. Each repeat starts at 0 again, which shows
    // no jump as long as the burst looks the same after a tenth of a turn.
    return layout(0, {moving("slot_ui::burst", light, forEver(1, Value::object({{"rotation", 0.6283185}}))),
                      moving(symbolTexture(index), start, moves)});
}

/// The animation of any other winning picture: it pulses in a golden frame. Special symbols grow more.
Value winningSymbol(size_t index, bool isSpecial) {
    // The picture grows from 0.5 to one of these scales: an ordinary symbol from 100 to 114 units,
    // a special one to 124.
    const double rays = isSpecial ? 0.46 : 0.35, grown = isSpecial ? 0.62 : 0.57;
    // With the pivot in the picture's middle, it grows evenly around the centre of the cell.
    // `size` is in the picture's own pixels.
    auto centred = [](double size, double scale) {
        return Value::object({{"x", 50},
                              {"y", 50},
                              {"pivotX", size / 2},
                              {"pivotY", size / 2},
                              {"scaleX", scale},
                              {"scaleY", scale}});
    };
    // Symbol and frame get equal tweens and so grow together. Out and back take 0.25 seconds each,
    // which makes two beats in the second that a win is shown. The object is built anew in each
    // call because forEver() adds to it.
    auto beating = [&](const std::string& texture, double size) {
        Value larger =
            Value::object({{"scaleX", grown}, {"scaleY", grown}, {"reverse", true}, {"transition", "easeInOut"}});
        return moving(texture, centred(size, 0.5), forEver(0.25, larger));
    };
    // a win is shown for one second at a time
    return layout(
        0, {moving("slot_ui::burst", centred(512, rays), forEver(1, Value::object({{"rotation", 0.6283185}}))),
            beating(symbolTexture(index), 200), beating("slot_ui::cell_frame", 216)});
}

}

// Collects the rows in one object: fixed rows first, then scenery, boards and reels, figures, one
// clip per symbol, and the pages of the pay table. A row that is set later replaces an earlier one
// with the same name, and write() finally puts the file's own rows over all of them.
Value Machine::layouts() const {
    // One colour for lines, meters and scenery: it also tints the cabinet if the file has no
    // "trim".
    const uint32_t glow = color("glow", 0xB07CFF);
    Value rows = Value::object(
        {{"slotGame", Value::object({{"_layer", 1}, {"_child", Value::list({"ui_slot::cabinet"})}})},
         // tinted by the scene's light; a complete row, because rooms and boards extend it
         {"cabinet", Value::object({{"_class", "scene.display.Image"},
                                    {"_texture", "cabinet::frame"},
                                    {"x", 185},
                                    {"y", 106},
                                    {"pivotX", CABINET_MARGIN},
                                    {"pivotY", CABINET_MARGIN},
                                    {"scaleX", 0.5},
                                    {"scaleY", 0.5},
                                    {"touchable", false},
                                    {"color", mixed(0xFFFFFF, color("trim", glow), 0.3)}})},
         {"jackpot",
          Value::object(
              {{"_layer", 2},
               {"_child", Value::list({"ui_slot_common::jackpotPlate", "ui_slot_common::jackpotText",
                                       "ui_slot_common::jackpotContainer", "ui_slot_common::jackpotLock"})}})},
         {"jackpot_icon_size", Value::object({{"x", 40}, {"y", 40}})},
         {"lines_color", Value::list({0xFFFFFF, 0xFFFFFF, lighter(glow, 0.3), lighter(glow, 0.3)})},
         {"lines_glowColor", glow}, // also the colour of the frames
         {"frames_color", house::GOLD},
         {"questBar_color", glow},
         {"window", window()}});

    // a background, and the objects that move in it
    auto scenery = [](const std::string& picture, const Value& scene) {
        // The picture comes first and lies behind the moving objects. sceneMotions() yields names
        // of rows, which have to exist in "ui_slot_common".
        Value parts = Value::list({fullPicture(picture)});
        for (const std::string& row : sceneMotions(scene.text())) parts.push("ui_slot_common::" + row);
        return parts;
    };
    rows.set("background", Value::object({{"_layer", 0},
                                          {"touchable", false},
                                          {"_child", scenery("background_image", _source["scene"])}}));
    // the bonus game has a background of its own, so the machine's is hidden
    if (const Value& place = _source["places"]["bonus_image"]; place.get<bool>("wide")) {
        Value parts = scenery("bonus_image", place["scene"]);
        // Replaces the first part, the plain picture, with the wide one; the moving objects after
        // it stay.
        parts.set(0, Value::object({{"_extends", "ui_slot_common::wide_scene"}, {"_texture", "bonus_image"}}));
        rows.set("bonus_background",
                 Value::object({{"_layer", 3}, {"touchable", false}, {"_child", parts}}));
    } else if (!place.isNone()) {
        rows.set("bonus_background",
                 Value::object({{"_layer", 3},
                                {"_child", Value::list({Value::object(
                                               {{"_class", "orvo.scene.display.FullscreenContainer"},
                                                {"touchable", false},
                                                {"_child", scenery("bonus_image", place["scene"])}})})}}));
    }

    // The board comes first, so an entry "bonus_reels" under "reels" replaces the board's row of
    // that name.
    if (_source.has("board")) addBoard(rows, _source["board"]);
    for (const auto& [name, its] : _source["reels"].entries()) addReels(rows, name, its);

    // a picture of the theme on each side, which moves a little
    auto figure = [](const char* name, double x, double turn, double seconds) {
        // The picture swings from -turn to turn and back around a point near its feet: 160, 310 in
        // the picture of 320 x 320 that Machine::figure() paints. A turn of 0.035 is about 2
        // degrees.
        return moving(
            std::string("slottexture::") + name,
            Value::object({{"name", name},
                           {"x", x},
                           {"y", 528},
                           {"pivotX", 160},
                           {"pivotY", 310},
                           {"scaleX", 0.5},
                           {"scaleY", 0.5},
                           {"rotation", -turn}}),
            forEver(seconds,
                    Value::object({{"rotation", turn}, {"reverse", true}, {"transition", "easeInOut"}})));
    };
    // Both figures stand 92 units from the edge of an area 960 units wide. Their different
    // durations keep them from swinging in step.
    constexpr double LEFT = 92, RIGHT = 868;
    // the hero stands at the right, where no panel covers it
    std::vector<Value> figures{figure("friend", LEFT, 0.035, 1.7), figure("hero", RIGHT, 0.045, 2.1)};
    // If the file has "figures" of its own, the hero is left out here and just the friend remains.
    if (_source.has("figures")) figures = {figure("friend", LEFT, 0.035, 1.7)};
    // A room needs the places of its machines and gets no figures at the sides. Belt reels do
    // without the rows of addRoomLayouts().
    if (hall() == "vip") {
        rows.set("slotSetting", roomPlaces());
        if (!hasBeltReels()) addRoomLayouts(rows);
    } else {
        rows.set("middleground", layout(1, figures));
    }

    for (size_t i = 0; i < symbolCount(); ++i) {
        // The kinds correspond to the effects in payTableRow(): a letter is a still picture,
        // because effect 2 turns it over, while the other symbols bring their own animation. A
        // symbol that is one of the best leaves its cell, and the rest pulse in a frame.
        rows.set(names::symbolClip(int(i) + 1),
                 isLetter(i) ? Value::object({{"_class", "scene.display.Clip"},
                                              {"_textures", Value::list({symbolTexture(i)})},
                                              {"width", 100},
                                              {"height", 100}})
                 : isBest(i) ? winningFigure(i, symbols()[i]["icon"].text())
                             : winningSymbol(i, isSpecial(i)));
    }
    rows.set("paytable_symbols", symbolPage());
    rows.set("paytable_specials", specialPage());
    addPrizePage(rows);
    return rows;
}

/// The background of windows: the machine's frame with its place behind it, and its two figures beside it. The
/// words stand in a field of 560 by 360 units.
Value Machine::window() const {
    // The cabinet's opening is 1060 x 640 pixels; at this scale the window's inside is 583 x 352
    // units. X and Y are its centre, relative to the row's own position.
    constexpr double SCALE = 0.55, WIDTH = 1060 * SCALE, HEIGHT = 640 * SCALE, X = 280, Y = 170;
    // Keys in `more` replace those that image() has set, and new ones are added.
    auto with = [](Value element, const Value& more) {
        for (const auto& [key, value] : more.entries()) element.set(key, value);
        return element;
    };
    auto figure = [&](const char* name, double x) {
        return with(image(std::string("slottexture::") + name, x, 390, 0.7),
                    Value::object({{"pivotX", 160}, {"pivotY", 310}}));
    };
    // The pivot is the middle of the opening: half of 1060 x 640, plus the 60 pixels between frame
    // and opening, plus the margin around the frame. At the scale of the main cabinet, these 60
    // pixels are the 30 units between it and the reels.
    const Value frame = Value::object({{"_extends", "ui_slot::cabinet"},
                                       {"x", X},
                                       {"y", Y},
                                       {"pivotX", 530 + 60 + CABINET_MARGIN},
                                       {"pivotY", 320 + 60 + CABINET_MARGIN},
                                       {"scaleX", SCALE},
                                       {"scaleY", SCALE}});
    // The place is 673 units wide and about 379 high, larger than the inside on all sides. It
    // begins at -45 and ends 45 units beyond the right edge, so the mask has no gaps to show.
    const Value place = with(image("background_image", -45, -12),
                             Value::object({{"width", WIDTH + 90}, {"height", (WIDTH + 90) * 9 / 16}}));
    const Value shade = Value::object({{"_class", "scene.display.Quad"},
                                       {"_width", WIDTH},
                                       {"_height", HEIGHT},
                                       {"color", darker(color("ground", 0x10051F), 0.5)},
                                       {"alpha", 0.45}});
    // the light has the machine's colour, and lights up the place instead of covering it
    const Value light = with(image("slot_ui::burst", 0, 0, 1.5),
                             Value::object({{"pivotX", 256},
                                            {"pivotY", 256},
                                            {"color", lighter(color("glow", 0xB07CFF), 0.2)},
                                            {"blendMode", "add"},
                                            {"alpha", 0.4}}));
    // The action turns its child around the window's middle, a little above the centre. The
    // light's own pivot is its centre, so it turns without wandering.
    const Value rays = Value::object({{"_class", "views.scene.display.actions.RotationAction"},
                                      {"_time", 6},
                                      {"x", WIDTH / 2},
                                      {"y", HEIGHT / 2 - 20},
                                      {"_child", Value::list({light})}});
    const Value glass =
        with(image("slot_ui::glass", 0, 0), Value::object({{"width", WIDTH}, {"height", HEIGHT}}));
    // From back to front: the shade darkens just the place, and the rays shine above both. The
    // mask is necessary because the place and the burst, 768 units wide, are larger than the
    // inside. The corner lies at -11.5, -6.
    const Value inside = Value::object({{"x", X - WIDTH / 2},
                                        {"y", Y - HEIGHT / 2},
                                        {"mask", Value::object({{"_width", WIDTH}, {"_height", HEIGHT}})},
                                        {"_child", Value::list({place, shade, rays, glass})}});
    return Value::object(
        {{"x", 200},
         {"y", 130},
         {"touchable", false},
         {"_child", Value::list({frame, inside, figure("friend", -75), figure("hero", 635)})}});
}

Value Machine::reelSymbols() const {
    constexpr const char* ACTIONS = "views.scene.display.actions.";
    // One half of a pulse. The queue below runs two of them in a loop, 0.25 seconds up to 1.12 and
    // 0.25 seconds back to 1.
    auto beat = [](double scale) {
        return Value::object({{"type", "tween"},
                              {"self", true},
                              {"scaleX", scale},
                              {"scaleY", scale},
                              {"time", 0.25},
                              {"transition", "easeInOut"}});
    };
    Value cell = Value::list();
    // One cell holds all symbols at the same place, each as a picture "symbol_1", "symbol_2" and
    // so on, and an effect "symbolEffect_1" and so on. The numbers in the names are what tells
    // them apart.
    for (size_t i = 0; i < symbolCount(); ++i) {
        Value symbol = image(symbolTexture(i), 0, 0);
        symbol.set("name", fmt::format("symbol_{}", i + 1));
        cell.push(symbol);
        // the rays behind a winning symbol
        Value light = Value::object({{"_class", std::string(ACTIONS) + "RotationAction"},
                                     {"_texture", "slot_ui::burst"},
                                     {"_imageScale", 0.35},
                                     {"_pivotX", 256},
                                     {"_pivotY", 256},
                                     {"_time", 2},
                                     {"x", 50},
                                     {"y", 50}});
        // The container stands at the cell's centre, and its pictures are moved back by half their
        // size, so that it grows around that centre. The symbol covers 100 units; the frame's 216
        // pixels cover 108, hence -54.
        Value beating = Value::object({{"_class", std::string(ACTIONS) + "QueueAction"},
                                       {"loop", true},
                                       {"queue", Value::list({beat(1.12), beat(1)})},
                                       {"x", 50},
                                       {"y", 50},
                                       {"_child", Value::list({image(symbolTexture(i), -50, -50),
                                                               image("slot_ui::cell_frame", -54, -54)})}});
        cell.push(Value::object({{"_class", std::string(ACTIONS) + "BaseAction"},
                                 {"name", fmt::format("symbolEffect_{}", i + 1)},
                                 {"_child", Value::list({light, beating})}}));
    }
    return Value::object({{"touchable", false}, {"_child", cell}});
}

Value Machine::freeSpinsStarting(const std::string& rule) {
    auto row = [](const char* name) { return std::string("ui_slot_common::") + name; };
    const Value title =
        Value::object({{"_extends", row("starting_title")}, {"_texture", "slot_ui::title_free"}});
    // Borrows the look of a common row for the rule, and gives it a name and a text of its own.
    const Value text =
        Value::object({{"_extends", row("starting_what")}, {"name", "ruleText"}, {"text", rule}});
    return Value::object({{"_layer", 5},
                          {"_child", Value::list({row("popup_panel"), title, row("starting_count"), text,
                                                  row("starting_button")})}});
}

/// The pay table's page with the line wins of ordinary symbols, highest first.
Value Machine::symbolPage() const {
    constexpr int COLUMNS = 3, ROWS = 3;
    std::vector<size_t> ordinary;
    for (size_t i = 0; i < symbolCount(); ++i) {
        // Pieces of a puzzle are neither special nor listed here; they appear on no page of line
        // wins.
        if (!isSpecial(i) && !isPiece(i)) ordinary.push_back(i);
    }
    // The sort is stable, so symbols with the same prize for five keep the order of the file.
    std::stable_sort(ordinary.begin(), ordinary.end(), [&](size_t a, size_t b) {
        return symbols()[a]["pays"][2].number() > symbols()[b]["pays"][2].number();
    });
    // The grid has nine places. Stopping here, while the machine is written, keeps a tenth symbol
    // from running off the page unnoticed.
    if (ordinary.size() > COLUMNS * ROWS)
        throw std::runtime_error(title() + ": the pay table has more symbols than fit on a page");
    Value children = Value::list({pageTitle(title())});
    for (size_t place = 0; place < ordinary.size(); ++place) {
        // The grid is filled row by row: the fifth symbol, place 4, is in column 1, row 1, at 278,
        // 202.
        const double x = 20 + 258 * double(place % COLUMNS), y = 66 + 136 * double(place / COLUMNS);
        const size_t symbol = ordinary[place];
        children.push(image(symbolTexture(symbol), x, y, 0.56));
        // Prizes for five, four and three, from top to bottom. The height depends on the count and
        // not on the lines already written, so a prize of 0 leaves a gap, and four is always 42
        // units below the picture's top.
        for (int count = 5; count >= 3; --count) {
            if (symbols()[symbol]["pays"][size_t(count - 3)].number() == 0) continue;
            const double top = y + 10 + 32 * (5 - count);
            children.push(text(
                {.text = std::to_string(count), .x = x + 124, .y = top, .width = 20, .color = "0xffd25a"}));
            // The field stays without words; its name consists of the symbol's index, from 0, and
            // the position in "pays". "symbolText_4_2" is the prize for five of the symbol with
            // index 4.
            children.push(text({.name = fmt::format("symbolText_{}_{}", symbol, count - 3),
                                .x = x + 146,
                                .y = top,
                                .width = 96,
                                .height = 26,
                                .size = 24}));
        }
    }
    return Value::object({{"_child", children}});
}

/// The pay table's page with the special symbols. The explanations are rows of the table "string".
Value Machine::specialPage() const {
    std::vector<size_t> special;
    for (size_t i = 0; i < symbolCount(); ++i) {
        // symbols that differ in a number only are explained once
        const bool isKnown = std::ranges::any_of(
            special, [&](size_t earlier) {
                return symbols()[earlier]["icon"] == symbols()[i]["icon"] &&
                       symbols()[earlier]["role"] == symbols()[i]["role"];
            });
        // A symbol with "often" of 0 gets no explanation. If "often" is missing, it counts as 1
        // here, so the symbol is shown.
        if (isSpecial(i) && !isKnown && symbols()[i].get<double>("often", 1) > 0) special.push_back(i);
    }
    Value children = Value::list({pageTitle("Special Symbols")});
    // Dividing by at least three keeps one or two symbols from spreading over the whole page, and
    // avoids a division by zero. Up to three symbols are 133 units apart, four are 100 apart.
    const double step = 400.0 / double(std::max<size_t>(special.size(), 3));
    for (size_t place = 0; place < special.size(); ++place) {
        const size_t i = special[place];
        // Centres a picture of 100 units in its step: the first of three begins at 68 + 16.7 =
        // 84.7, the first of four at 68.
        const double y = 68 + step * double(place) + (step - 100) / 2;
        const std::string role = symbols()[i]["role"].text();
        const Value& pays = symbols()[i]["pays"];
        // payouts of a bonus symbol are prizes of the bonus game; some scatters show numbers of their own
        const Explanation explained = explanation(i);
        const bool isNumbered = role == "scatter" && _source["row"]["scatter_bonus"].has("spinProb");
        // Decides whether a line of payouts stands below the explanation. If so, the explanation
        // gets a field 64 instead of 100 units high, and the line begins at y + 68.
        const bool counts = !pays.empty() && role != "bonus" && !isNumbered;
        children.push(image(symbolTexture(i), 30, y, 0.5));
        // on these reels the machine's effect writes the names of symbols without a ribbon
        if (_source["tables"]["ui_slot"].has("scatterText") && symbols()[i].has("word")) {
            const bool isWild = role == "wild";
            children.push(Value::object({{"_extends", "ui_slot::scatterText"},
                                         {"text", isWild ? "WILD" : "SCATTER"},
                                         {"x", 30},
                                         {"y", y + (isWild ? 10 : 50)},
                                         {"height", isWild ? 86 : 46},
                                         {"fontSize", isWild ? 28 : 22}}));
        }
        // The name contains the row of the table "string", which is 100 times the text plus the
        // number of symbols. Text 5901 with three symbols gives "symbolText_590103".
        children.push(text({.name = fmt::format("symbolText_{}", explained.row()),
                            .x = 152,
                            .y = y + (counts ? -4 : 0),
                            .width = 610,
                            .height = counts ? 64.0 : 100.0,
                            .size = 23}));
        // prizes need this number of symbols anywhere; lines need three or more
        const int first = role == "prize" ? explained.symbols : 3;
        // Prizes show their whole list, other symbols the first three payouts, for three, four and
        // five.
        const size_t shown = counts ? (role == "prize" ? pays.size() : 3) : 0;
        const char* const what = role == "scatter" ? " free spins" : role == "lucky" ? " lucky spins" : "";
        // Columns are at most 150 wide, or 200 if words follow the number, and shrink to fit into
        // 610: six prizes get about 102 each. If nothing is shown, the division gives infinity,
        // the minimum is the upper limit, and the loop doesn't run.
        const double size = shown > 4 ? 21 : 24, step = std::min(*what ? 200.0 : 150.0, 610.0 / double(shown));
        // This `place` hides the outer one, as `step` does above: here it is the position among
        // the payouts, while `i` is still the symbol.
        for (size_t place = 0; place < shown; ++place) {
            // 0: for this number of symbols the player wins something else
            if (pays[place].number() == 0) continue;
            const double x = 152 + step * double(place);
            // A count of two digits makes the text longer than three characters, as in "10 =", and
            // gets a wider field below. "3 =" in size 24 takes 40.8 units.
            const std::string count = fmt::format("{} =", first + int(place));
            const double width = size * (count.size() > 3 ? 2.2 : 1.7);
            children.push(
                text({.text = count, .x = x, .y = y + 68, .width = width, .size = size, .color = "0xffd25a"}));
            // Numbers of spins are written out right here. Amounts get a field with a name and no
            // words, made of the symbol's index and the position in "pays".
            Words value{.x = x + width, .y = y + 68, .width = step - width, .size = size};
            if (*what)
                value.text = std::to_string(pays[place].integer()) + what;
            else
                value.name = fmt::format("symbolText_{}_{}", i, place);
            children.push(text(value));
        }
    }
    return Value::object({{"_child", children}});
}

/// Adds the pay table's page that explains the prizes beside the reels.
void Machine::addPrizePage(Value& rows) const {
    const Value& prizes = _source["prizes"];
    // Prizes beside the reels are recognized by their plates: the row "slotGame" of the file, as
    // text, contains "::plate_".
    const bool hasPlates =
        toJson(_source["tables"]["ui_slot"]["slotGame"]).find("::plate_") != std::string::npos;
    // True if just one of the two is there, so plates without "prizes" and "prizes" without plates
    // both throw.
    if (prizes.empty() != !hasPlates)
        throw std::runtime_error(title() + ": \"prizes\" is needed to explain the prizes beside the reels");
    if (!hasPlates) return;

    // The order is fixed here and doesn't depend on the file. Other keys, such as "rule", are not
    // plates and are passed over.
    std::vector<std::string> names;
    for (const char* name : {"grand", "mega", "major", "minor", "mini"})
        if (prizes.has(name)) names.emplace_back(name);
    Value children = Value::list({pageTitle("More Jackpots")});
    // The plates share 350 units below the title: five get 70 each, and the middle of the first is
    // at 66 + 35 = 101.
    const double step = 350.0 / double(names.size());
    for (size_t i = 0; i < names.size(); ++i) {
        const double middle = 66 + step * (double(i) + 0.5);
        children.push(image("hold_ui::jp_" + names[i], 110, middle - 36, 0.36));
        // The field is 64 units high and begins 32 above the middle, so its text is level with the
        // plate.
        children.push(text({.text = prizes[names[i]].text(),
                            .x = 240,
                            .y = middle - 32,
                            .width = 510,
                            .height = 64,
                            .size = 23}));
    }
    // The rule takes up the same area as the explanations of single plates, so it suits files that
    // give one text for all of them. Without "rule" the field stays without words.
    children.push(
        text({.text = prizes["rule"].text(), .x = 250, .y = 66, .width = 490, .height = 350, .size = 25}));
    children.push(text({.text = "You win the amount beside the reels. It grows with your bet.",
                        .y = 430,
                        .width = 780,
                        .height = 34,
                        .size = 20,
                        .color = "0xd9b8ff",
                        .align = "center"}));
    rows.set("paytable_prizes", Value::object({{"_child", children}}));

    // 243 ways have a page of their own; other numbers are part of the name, such as
    // "paytable_lines_25". That row has to exist in "ui_slot_common".
    const std::string lines =
        this->lines() == 243 ? "paytable_ways" : fmt::format("paytable_lines_{}", this->lines());
    // Set only for machines with prizes, as the others have left the method by now. Pages are
    // numbered from 1, because the list's size is read before the new page is added.
    Value pages = Value::list();
    for (const std::string& page :
         {std::string("ui_slot::paytable_symbols"), std::string("ui_slot::paytable_specials"),
          std::string("ui_slot::paytable_prizes"), "ui_slot_common::" + lines})
        pages.push(Value::object({{"page", int(pages.size()) + 1}, {"type", 1}, {"uiSetting", page}}));
    rows.set("paytable_pageSettings", pages);
}

Machine::Explanation Machine::explanation(size_t index) const {
    const Value& symbol = symbols()[index];
    const std::string& role = symbol["role"].text();
    const SymbolRules rules{.conditions = _source["paytable"]["special_bingo_condition"]};
    // A condition for bonus symbols can stand under "bonus"; if there is none, the symbol's number
    // is the key, as for the other roles.
    const bool isBonus = role == "bonus" && rules.conditions.has("bonus");
    int needed = rules.needed(isBonus ? "bonus" : std::to_string(index + 1));
    // Jackpots have a rule of their own, which depends on a prize at position cols - rows. In a
    // window of five by three this is position 2, the prize for five.
    if (role == "jackpot")
        needed = rules.neededForJackpot(symbol["pays"][rules.cols - rules.rows].number() > 0);
    // A text of the machine's own replaces the role's text, but the number of symbols still comes
    // from the rules.
    if (symbol.has("explained")) return {symbol.get<int>("explained"), needed};
    constexpr int FIRST = 5901;
    // The position is the distance from the first text: "prize" is at 7 and has text 5908,
    // "vip_jackpot" at 10 has 5911. The empty entries keep the later ones in place. An ordinary
    // symbol's empty role would match the first of them, so this method is meant for special
    // symbols.
    const char* const ROLES[] = {"wild", "scatter", "bonus", "jackpot", "lucky",       "",
                                 "",     "prize",   "",      "",        "vip_jackpot", "quest"};
    for (int i = 0; i < int(std::size(ROLES)); ++i) {
        if (role == ROLES[i]) return {FIRST + i, needed};
    }
    throw std::runtime_error("the pay table has no text for symbols with the role " + role);
}

void addCommonLayouts(Value& rows) {
    // the colours of 20 paylines, whose pictures consist of pieces between the cells' centres
    constexpr uint32_t COLORS[] = {0xFF4A4A, 0x4AD4FF, 0xFFD23A, 0x6BFF6B, 0xFF7AE8, 0xFF9A3A, 0x8A7AFF,
                                   0x3AFFC8, 0xE8FF4A, 0xFF5A9A, 0x5A9AFF, 0xC8FF7A, 0xFFB87A, 0xB05AFF,
                                   0x7AFFE8, 0xFFE87A, 0xFF7A5A, 0x9AD0FF, 0xD07AFF, 0x8AFF9A};
    Value lines = Value::list();
    // The table above has 20 colours, so these are the first 20 paylines.
    const Value cells = paylines(20);
    for (int line = 0; line < 20; ++line) {
        // Centres of the line's cells, from the window's corner: 5 units of gap and half a cell
        // give 55. The cells 0, 6, 12, 8, 4 become 55, 55; 160, 160; 265, 265; 370, 160 and 475,
        // 55.
        std::vector<std::pair<double, double>> points;
        for (const Value& cell : cells[line].items())
            points.emplace_back(55 + 105 * (cell.integer() % 5), 55 + 105 * (cell.integer() / 5));
        // The line begins 4 units to the left of the window, at the height of its first cell. The
        // line below ends it likewise at 534, beyond the width of 530.
        points.emplace(points.begin(), -4, points.front().second);
        points.emplace_back(534, points.back().second);
        Value pieces = Value::list();
        // Adds one piece in the colour of the current line. `more` is applied last, so that it can
        // replace the scale set by image(). The vertical pivot of 8 puts the piece's axis on the
        // point.
        auto add = [&](const char* texture, double x, double y, Value more) {
            Value piece = image(std::string("slot_ui::") + texture, x, y);
            piece.set("color", COLORS[line]);
            piece.set("pivotY", 8);
            for (const auto& [key, value] : more.entries()) piece.set(key, value);
            pieces.push(piece);
        };
        // Five cells and two ends make seven points and so six pieces.
        for (size_t i = 0; i + 1 < points.size(); ++i) {
            const auto [x, y] = points[i];
            // A piece is stretched from one point to the next: its picture counts as 32 long. To
            // the neighbouring cell, 105 / 32 = 3.28; to the one a row lower, 148.5 / 32 = 4.64,
            // turned by 45 degrees.
            const double dx = points[i + 1].first - x, dy = points[i + 1].second - y;
            add("line", x, y,
                Value::object({{"scaleX", std::hypot(dx, dy) / 32}, {"rotation", std::atan2(dy, dx)}}));
            // A joint closes the corner between two pieces. The first point gets none, and the
            // loop never starts at the last, so joints lie on the five cells.
            if (i > 0) add("line_joint", x, y, Value::object({{"pivotX", 8}}));
        }
        lines.push(Value::object({{"name", fmt::format("line{}", line + 1)}, {"_child", pieces}}));
    }
    rows.set("lines_20",
             Value::object({{"_layer", 2}, {"x", 215}, {"y", 136}, {"touchable", false}, {"_child", lines}}));

    // the frames lie above the lines, so that no line crosses a winning symbol
    Value frames = Value::list();
    // Cells begin at 5, and a frame of 108 units reaches 4 beyond a cell of 100 on each side,
    // hence the 1. The frames are counted row by row like the cells of paylines(), but their names
    // start at "frame1". They are hidden at first.
    for (int cell = 0; cell < 15; ++cell) {
        Value frame = image("slot_ui::cell_frame", 1 + 105 * (cell % 5), 1 + 105 * (cell / 5));
        frame.set("name", fmt::format("frame{}", cell + 1));
        frame.set("visible", false);
        frames.push(frame);
    }
    rows.set("frames_20",
             Value::object({{"_layer", 3}, {"x", 215}, {"y", 136}, {"touchable", false}, {"_child", frames}}));
}

}
