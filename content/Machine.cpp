/*
 * Turns the description of a themed machine into table rows, pictures, animations and a bundle.
 * The constructor puts the pieces of a puzzle in front of the symbols, so that the other methods
 * work on a single list; a symbol's index in it, plus one, is its number in tables and texture
 * names. The row methods derive prizes, weights and codes from that list, and columns given in the
 * machine's file replace computed ones. The picture methods sort a symbol into a kind and paint it
 * in fractions of the requested size. write() joins these parts: signs first, then, if there are
 * symbols, the bundle and what lies beside it.
 */
#include "content/Machine.h"

#include "base/Json.h"
#include "base/Loose.h"
#include "content/Materials.h"
#include "content/Scenes.h"
#include "content/Things.h"
#include "content/parts.h"
#include "datas/SlotSetting.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace dunmire::content {

namespace {

// Size of the window. The cell numbers of paylines, the cut of a puzzle, the length of the prize
// lists and the pay table's row depend on it.
constexpr int COLUMNS = 5, ROWS = 3;
constexpr int QUALITY = 80; ///< JPEG quality of backgrounds, whose soft gradients hide errors

/// Adds a bright edge to a dark picture, because reels, windows and most places are dark, too.
void standOut(Picture& layer, std::string_view icon, const Box& place, uint32_t tint) {
    // The icon gets a picture of its own, so that its brightness is measured without what the
    // layer already shows.
    Picture figure(layer.width(), layer.height());
    figure.emoji(icon, place);
    double light = 0, covered = 0;
    const uint32_t* pixels = figure.pixels();
    for (int i = 0; i < figure.width() * figure.height(); ++i) {
        // The weights add up to 1, so `light` and `covered` have the same scale. Colours are
        // premultiplied by alpha, so transparent pixels add nothing to either sum.
        light += 0.3 * (pixels[i] >> 16 & 255) + 0.55 * (pixels[i] >> 8 & 255) + 0.15 * (pixels[i] & 255);
        covered += pixels[i] >> 24;
    }
    // Dark means a mean brightness below 36 % of the covered area. An opaque grey of 64 gives 64
    // against 255 * 0.36 = 91.8 and gets an edge; a grey of 100 doesn't. For an empty figure, 0 <
    // 0 is false.
    if (light < covered * 0.36) {
        const Picture edge = figure.silhouette({lighter(tint, 0.65)}).blurred(layer.width() * 0.012);
        // A blurred edge is translucent; three copies on top of each other make it stronger. They
        // go below the figure, so that just the rim shows.
        for (int i = 0; i < 3; ++i) layer.picture(edge, layer.all());
    }
    layer.picture(figure, layer.all());
}

/// The code of a symbol's role in the pay table.
int typeCode(const std::string& role) {
    // The empty role marks an ordinary symbol. A role that isn't listed throws, so that a misspelt
    // one can't pass as ordinary.
    static const std::pair<const char*, int> CODES[] = {
        {"", 1},     {"jackpot", 2},     {"bonus", 3}, {"lucky", 4},  {"scatter", 5},
        {"wild", 6}, {"vip_jackpot", 7}, {"quest", 8}, {"prize", 11}, {"group", 100}};
    for (auto [name, code] : CODES) {
        if (role == name) return code;
    }
    throw std::runtime_error("unknown role of a symbol: " + role);
}

// Reads the look of a font. A "fill" has to be a list of two colours, or the letters become
// golden. The outline grows with the size: the default of 40 gives 2.4.
Lettering lettering(const Value& look) {
    const Value& fill = look["fill"];
    const double size = look.get<double>("size", 40);
    return {.size = size,
            .fill = fill.isList() ? Gradient(toUint32(fill[0]), toUint32(fill[1])) : house::gold(),
            .outline = {look.has("outline") ? toUint32(look["outline"]) : 0x2A0D02},
            .outlineWidth = size * 0.06,
            .shadow = 0.6};
}

/// Colour of a playing card's letter, the same on every machine.
uint32_t cardColor(const std::string& letter) {
    // Texts other than these four, such as "10", share the last colour.
    if (letter == "A") return 0xE8443F;
    if (letter == "K") return 0x3D8BFF;
    if (letter == "Q") return 0xC05BFF;
    if (letter == "J") return 0x2FBF62;
    return 0xFF9A2E;
}

/// The colour of a special symbol's light and ribbon, the same on every machine.
uint32_t lightOf(const std::string& role) {
    // Roles without a line here, such as "quest" and "prize", share the last colour.
    if (role == "wild") return 0xFF8A00;
    if (role == "bonus") return 0xD42AE0;
    if (role == "scatter") return 0x1E8CFF;
    if (role == "jackpot" || role == "vip_jackpot") return 0xF01E2E;
    if (role == "lucky") return 0x18B04A;
    return 0x12B0A4;
}

/// A special symbol: its picture before a burst of light, and its word on a ribbon.
Picture specialSymbol(const std::string& icon, std::string word, uint32_t base, uint32_t light, int size) {
    const double s = size, radius = s * 0.13;
    const bool hasWord = !word.empty();
    Picture picture(size, size), rays(size, size);
    const Box tile = picture.all().inset(s * 0.01);
    const uint32_t ground = mixed(base, light, 0.85);
    picture.panel(tile, radius, {ground, darker(ground, 0.4)});
    // rays that end at the tile's edge
    constexpr int RAYS = 12;
    // With a word, the centre of the burst moves up, because the ribbon covers the picture from
    // 0.7 to 0.98 of its height.
    const double middle = hasWord ? s * 0.42 : s * 0.5;
    for (int ray = 0; ray < RAYS; ++ray) {
        // Each ray fills 15 of its 30 degrees, which leaves gaps of the same width. Its outer
        // corners are a full size away from the centre, while the picture's farthest corner is
        // less than 0.77 sizes away, so no ray ends inside.
        const double from = ray * 2 * M_PI / RAYS, to = from + M_PI / RAYS;
        rays.polygon({{s / 2, middle},
                      {s / 2 + s * std::cos(from), middle + s * std::sin(from)},
                      {s / 2 + s * std::cos(to), middle + s * std::sin(to)}},
                     Paint{lighter(light, 0.55), 0.5});
    }
    // ATOP paints only where the picture already has pixels, which keeps rays and light inside the
    // rounded tile. OVER has to be restored afterwards, or the ribbon, which is wider than the
    // tile, would lose its ends.
    cairo_set_operator(picture.cairo(), CAIRO_OPERATOR_ATOP);
    picture.picture(rays, picture.all());
    picture.light(s / 2, middle, s * 0.55, {lighter(light, 0.7), 1});
    cairo_set_operator(picture.cairo(), CAIRO_OPERATOR_OVER);
    picture.frame(tile, radius, s * 0.04, house::gold());

    // Above a ribbon the figure's place ends at 0.75, a little below the ribbon's upper edge; the
    // ribbon is painted later and overlaps it.
    const Box place = hasWord ? Box{s * 0.1, s * 0.03, s * 0.8, s * 0.72} : tile.inset(s * 0.06);
    Picture figure(size, size);
    figure.emoji(icon, place);
    const Picture edge = figure.silhouette({darker(base, 0.7)});
    Picture outlined(size, size);
    // Sixteen silhouettes, shifted by 1.4 % of the size in steps of 22.5 degrees, add up to an
    // even outline. For a symbol of 200 pixels the shift is 2.8 pixels.
    for (int i = 0; i < 16; ++i)
        outlined.picture(edge, {s * 0.014 * std::cos(i * M_PI / 8), s * 0.014 * std::sin(i * M_PI / 8), s, s});
    outlined.picture(figure, outlined.all());
    // The white glow has to come before the outlined figure, which covers all of it but the soft
    // rim.
    picture.picture(figure.silhouette({0xFFFFFF}).blurred(s * 0.035), picture.all());
    picture.picture(outlined, picture.all());
    if (!hasWord) return picture;

    // The parameter is an unsigned char because std::toupper is undefined for negative values,
    // which bytes of UTF-8 text can have.
    std::ranges::transform(word, word.begin(), [](unsigned char c) { return char(std::toupper(c)); });
    const Box ribbon{0, s * 0.7, s, s * 0.28};
    picture.withShadow(s * 0.02, s * 0.01, 0.6, [&](Picture& layer) {
        layer.panel(ribbon, s * 0.07, house::gold());
        // The inner panel is smaller by 2 % of the size on each side, and what remains of the
        // golden one forms the border.
        layer.panel(ribbon.inset(s * 0.02), s * 0.055, {light, darker(light, 0.55)});
    });
    picture.text(word, ribbon.inset(s * 0.03),
                 {.size = s * 0.29,
                  .fill = {0xFFFFFF, 0xFFE9A0},
                  .outline = {darker(light, 0.8)},
                  .outlineWidth = s * 0.014,
                  .face = "Bebas Neue"});
    return picture;
}

}

/// Reads the file. The pieces of a "puzzle" become the first symbols, column by column.
Machine::Machine(const Value& source) : _source(source) {
    // With a puzzle, the fifteen pieces take the indices 0 to 14, so the first symbol of the file
    // gets index 15 and number 16.
    if (!_source.has("puzzle")) return;
    Value all = Value::list();
    for (int piece = 0; piece < COLUMNS * ROWS; ++piece) all.push(Value::object({{"piece", piece}}));
    // symbols() still returns the file's own list here, so this loop has to run before "symbols"
    // is replaced.
    for (const Value& symbol : symbols().items()) all.push(symbol);
    _source.set("symbols", all);
}

// A "group" symbol counts as ordinary although it has a role: it is painted and listed like
// symbols without one.
bool Machine::isSpecial(size_t index) const {
    const std::string& role = symbols()[index]["role"].text();
    return !role.empty() && role != "group";
}

// Compares the prizes for five symbols, `pays[2]`. A symbol is among the best if fewer than three
// have a higher prize, so equal prizes can let in more: of 500, 300, 200 and 200, all four
// qualify. Special symbols, letters and icons of a single byte, such as "7", have price 0 and
// never do.
bool Machine::isBest(size_t index) const {
    constexpr int PLACES = 3;
    auto price = [&](size_t i) {
        const bool isFigure = !isSpecial(i) && !isLetter(i) && symbols()[i]["icon"].text().size() > 1;
        return isFigure ? symbols()[i]["pays"][2].number() : 0;
    };
    int better = 0;
    for (size_t i = 0; i < symbolCount(); ++i) better += price(i) > price(index);
    return price(index) > 0 && better < PLACES;
}

// Asks the place first, then the machine, and takes the fallback if neither names the colour.
uint32_t Machine::color(std::string_view name, uint32_t fallback, const Value& place) const {
    const Value& own = place["colors"][name];
    const Value& value = own.isNone() ? _source["colors"][name] : own;
    return value.isNone() ? fallback : toUint32(value);
}

Value Machine::listRow() const {
    Value payouts;
    for (const Value& symbol : symbols().items()) {
        // The clone keeps the prizes that are appended below out of the machine's source.
        Value pays = symbol["pays"].isList() ? symbol["pays"].clone() : Value::list({0, 0, 0});
        // symbols with these roles win anywhere in the window, so more of them can appear than the list has
        // prizes
        const std::string& role = symbol["role"].text();
        // Repeats the last prize until the list has 13 entries, enough for 3 to 15 symbols if the
        // first entry stands for three. 10, 20, 50 is thus followed by ten more 50s. The list has
        // to have at least one prize to repeat.
        while ((role == "scatter" || role == "lucky" || role == "prize") &&
               pays.size() <= COLUMNS * ROWS - ROWS)
            pays.push(pays[pays.size() - 1]);
        payouts.push(pays);
    }
    Value bonus = _source["bonus"];
    // "fives" lists symbol numbers that start at 1; the bonus then consists of these symbols'
    // prizes for five. This reads `payouts`, so it has to follow the loop above. Pieces of a
    // puzzle count, too.
    if (const Value& fives = bonus["fives"]; !fives.empty()) {
        Value pays = Value::list();
        for (const Value& symbol : fives.items()) pays.push(payouts[int(symbol.integer()) - 1][2]);
        bonus = pays;
    }
    const Value collection = jackpotItems();
    Value items = Value::list();
    // Just the keys are needed, which are numbers in text form; std::stoi throws if a key doesn't
    // begin with one.
    for (const auto& [item, row] : collection.entries()) items.push(std::stoi(item));
    Value row = Value::object({{"id", id()},
                               {"index", _source["index"]},
                               {"name", name()},
                               {"bundle", bundlePath()},
                               {"mode", hall() == "quest" ? 4 : 1},
                               {"type", 1},
                               {"level", _source.get<int>("level")},
                               {"vip_level", 0},
                               {"paytable", payTableId()},
                               {"lines", lines()},
                               {"betMultiplier", 1},
                               {"payouts", payouts},
                               {"bonus_payout", bonus},
                               {"jp_items", items},
                               {"image", folder() + "tile.ta"},
                               {"longImage", hall() == "vip" ? Value() : Value(folder() + "cabinet.jpg")},
                               {"action_image", hall() == "quest" ? Value(folder() + "emblem.ta") : Value()},
                               {"background", folder() + "loading.jpg"},
                               {"slotClass", "views.scene.contexts.casino.slots.games.SlotGame"}});
    // The order decides who wins: addRoom replaces computed columns, and the "row" of the
    // machine's file, applied last, replaces both.
    if (hall() == "vip") addRoom(row);
    // number of quest symbols for each treasure of the collection
    if (hall() == "quest") row.set("jp_count", Value::list({15, 25, 45, 70, 115}));
    // columns in the machine's file replace the computed ones
    for (const auto& [column, value] : _source["row"].entries()) row.set(column, value);
    return row;
}

/// Adds the columns of a room. A room has up to four machines. One unit of the bet is a coin per line, and the
/// bet levels are round
void Machine::addRoom(Value row) const {
    Value levels;
    // The stakes are whole bets, and each level is the share of one line: with 25 lines, 20,000
    // becomes 800. Multiplied by "round_bet", it gives the round stake again.
    for (double stake : {20e3, 1e6, 10e6, 20e6, 30e6, 50e6, 100e6, 200e6}) levels.push(stake / lines());
    row.set("mode", SlotSetting::VIP_ROOM);
    row.set("slot", 4);
    row.set("round_bet", lines());
    row.set("bet_level", levels);
    row.set("slotClass", "views.scene.contexts.casino.slots.games.VipSlotGame");
}

Value Machine::payTableRow() const {
    Value types;
    Value effects = Value::object();
    // The types are a list in the order of the symbols, while the effects are keyed by the
    // symbol's number as text, so the first symbol has the key "1".
    for (size_t i = 0; i < symbolCount(); ++i) {
        types.push(typeCode(symbols()[i]["role"].text()));
        // effects of winning symbols: 2 turns letters over within the frame, 7 enlarges pictures without a
        // frame
        effects.set(std::to_string(i + 1), isLetter(i) ? 2 : 7);
    }
    // with this base, the first entry of the scatter's "pays" belongs to as many scatters as the window has
    // rows
    Value row = Value::object({{"symbol_type", types},
                               {"iconId2EffectType", effects},
                               {"cols", COLUMNS},
                               {"rows", ROWS},
                               {"scatter_mode_base", ROWS},
                               {"bonus_effect", 1}}); // the bonus game covers the whole screen
    // Applied last, so that columns in the file's "paytable" replace the computed ones.
    for (const auto& [column, value] : _source["paytable"].entries()) row.set(column, value);
    return row;
}

Value Machine::symbolConfigRow() const {
    Value heights, weights, stacks;
    // "often" is the symbol's weight on a reel, 6 if the file doesn't say. "stack" is the greatest
    // height of a stack and has to be at least 1: a stack of 3 gives two entries of 100, and the
    // default an empty list.
    for (const Value& symbol : symbols().items()) {
        heights.push(1);
        weights.push(symbol.get<double>("often", 6));
        // probability in percent of each further symbol in a stack
        stacks.push(Value::list(std::vector<Value>(size_t(symbol.get<int>("stack", 1) - 1), 100)));
    }
    Value appear, overlap;
    for (int reel = 0; reel < COLUMNS; ++reel) {
        // All reels get the same weights and stacks, but as clones, so that no two of them share a
        // list.
        appear.push(weights.clone());
        overlap.push(stacks.clone());
    }
    return Value::object({{"height", heights}, {"appear", appear}, {"overlap", overlap}});
}

// Paints the first kind that fits: ball, letter, best, special, ordinary. The order matters,
// because a ball can have a letter as well, which is then written in its middle.
Picture Machine::symbol(size_t index, int size) const {
    const Value& symbol = symbols()[index];
    std::string icon = symbol["icon"].text(), role = symbol["role"].text(), letter = symbol["letter"].text();
    Picture picture(size, size);
    double s = size;
    Box tile = picture.all().inset(s * 0.035);
    double radius = s * 0.15;
    uint32_t top = color("tile", 0x5A2A9A);

    if (symbol.has("ball")) {
        const uint32_t ball = toUint32(symbol["ball"]);
        picture.panel(tile, radius, {darker(top, 0.2), darker(top, 0.75)});
        picture.frame(tile, radius, s * 0.02, {lighter(top, 0.2), darker(top, 0.4)});
        picture.withShadow(s * 0.03, s * 0.03, 0.7, [&](Picture& layer) {
            const Box round = tile.inset(s * 0.07);
            // From back to front: the body, a highlight at the upper left, and the pale disc that
            // carries the letter.
            layer.ellipse(round, {lighter(ball, 0.35), darker(ball, 0.55)});
            layer.light(s * 0.38, s * 0.3, s * 0.24, {0xFFFFFF, 0.55});
            layer.ellipse(round.inset(s * 0.16), {0xFFFFFF, 0xD8CCE8});
        });
        picture.text(letter, tile.inset(s * 0.2),
                     {.size = s * 0.46, .fill = {lighter(ball, 0.1), darker(ball, 0.45)}});
        return picture;
    }
    if (!letter.empty()) {
        picture.panel(tile, radius, {darker(top, 0.35), darker(top, 0.8)});
        picture.light(s / 2, s * 0.45, s * 0.5, {cardColor(letter), 0.35});
        picture.frame(tile, radius, s * 0.02, {lighter(top, 0.2), darker(top, 0.4)});
        const Picture carved = carvedLetter(letter, material(), cardColor(letter), size);
        picture.picture(carved, picture.all());
        return picture;
    }

    // isBest() excludes letters and special symbols, so this test takes nothing away from the
    // branch below.
    if (isBest(index)) {
        picture.light(s / 2, s / 2, s * 0.5, {lighter(top, 0.35), 0.8});
        picture.withShadow(s * 0.03, s * 0.025, 0.75,
                           [&](Picture& layer) { standOut(layer, icon, layer.all().inset(s * 0.02), top); });
        return picture;
    }
    if (isSpecial(index)) {
        // The ribbon shows the role's own name unless the file has a "word" or the role is one of
        // these two. An empty word leaves the ribbon out.
        const std::string word = symbol.get<std::string>("word", role == "scatter"       ? "free spin"
                                                                 : role == "vip_jackpot" ? "jackpot"
                                                                                         : role);
        const uint32_t light = symbol.has("tile") ? toUint32(symbol["tile"]) : lightOf(role);
        return specialSymbol(icon, word, color("special", 0xB8326E), light, size);
    }
    picture.panel(tile, radius, {lighter(top, 0.12), darker(top, 0.62)});
    picture.light(s / 2, s * 0.46, s * 0.55, {lighter(top, 0.5), 0.5});
    picture.gloss(tile, radius, 0.22);
    picture.frame(tile, radius, s * 0.02, {lighter(top, 0.45), darker(top, 0.3)});
    const Box place = tile.inset(s * 0.1);
    picture.withShadow(s * 0.025, s * 0.02, 0.65, [&](Picture& layer) {
        // An emoji takes several bytes in UTF-8, a plain digit one. The return leaves just the
        // lambda, so the finished picture is still returned below.
        if (icon.size() > 1) return standOut(layer, icon, place, top);
        // the red 7 of classic machines
        layer.text(icon, place,
                   {.size = s * 0.95,
                    .fill = {0xFF7A5A, 0xC00018},
                    .outline = {house::GOLD},
                    .outlineWidth = s * 0.045});
    });
    return picture;
}

/// The animation of three, four or five jackpot symbols in a room: they appear one after another, then flash
/// together.
Atlas Machine::jackpotShow() const {
    constexpr int SIZE = 130, HEIGHT = 140, FLASHES = 4;
    // Index of the first "vip_jackpot" symbol. A machine of the "vip" hall has to have one,
    // because its picture fills the cells of the show.
    size_t jackpot = 0;
    while (jackpot < symbolCount() && symbols()[jackpot]["role"].text() != "vip_jackpot") ++jackpot;
    const Picture cell = symbol(jackpot, 120);
    Atlas atlas;
    for (int count = 3; count <= 5; ++count) {
        // With three symbols there are seven frames: 0 to 2 add one symbol each, and 3 to 6 show
        // all three.
        for (int frame = 0; frame < count + FLASHES; ++frame) {
            Picture picture(count * SIZE, HEIGHT);
            for (int i = 0; i < std::min(frame + 1, count); ++i) {
                // While symbols appear, the newest one is lit; afterwards all are lit in even
                // frames. With three symbols these are frames 4 and 6, with five 6 and 8, so there
                // are always two flashes.
                const bool isLit = i == frame || (frame >= count && frame % 2 == 0);
                if (isLit) picture.light((i + 0.5) * SIZE, HEIGHT / 2.0, SIZE * 0.7, {house::GOLD, 0.9});
                picture.picture(cell, {i * SIZE + 5.0, 10, 120, 120});
            }
            atlas.add(fmt::format("x{}_{:02}", count, frame), std::move(picture));
        }
    }
    return atlas;
}

// The figure's box ends at y = 300, inside the shadow on the ground, which reaches from 276 to
// 316. The layouts turn this picture around the point 160, 310, so a change of its size affects
// them, too.
Picture Machine::figure(const std::string& icon) const {
    Picture picture(320, 320);
    picture.ellipse({40, 276, 240, 40}, Paint{0x000000, 0.4});
    picture.withShadow(10, 4, 0.8, [&](Picture& layer) {
        standOut(layer, icon, {20, 10, 280, 290}, color("glow", 0xB07CFF));
    });
    return picture;
}

// A place can replace scene, scenery, moon and each colour separately; what it leaves out comes
// from the machine.
Picture Machine::background(const Value& place) const {
    const Value& scene = place.has("scene") ? place["scene"] : _source["scene"];
    const Value& things = place.has("scenery") ? place["scenery"] : _source["scenery"];
    const bool isWide = place.get<bool>("wide"); // 1520 x 768 on the screen, as "wide_scene" shows it
    return paintScene({.words = scene.text(),
                       .sky = color("sky", 0x3A1766, place),
                       .ground = color("ground", 0x10051F, place),
                       .glow = color("glow", 0xB07CFF, place),
                       .accent = color("tile", 0x5A2A9A, place),
                       .things = things,
                       .moon = place.get<bool>("moon", _source.get<bool>("moon", true)),
                       .seed = id()},
                      isWide ? 1710 : 1280, isWide ? 864 : 720);
}

Picture Machine::view(int width, int height, double middle) const {
    const Picture whole = background();
    // The larger ratio covers the whole section, and the rest is cut off. A section of 300 x 300
    // from 1280 x 720 gets the scale 300 / 720, and the picture becomes 533 wide.
    const double scale = std::max(double(width) / whole.width(), double(height) / whole.height());
    const double reach = whole.width() * scale;
    Picture picture(width, height);
    // Moves `middle` to the section's centre, but never so far that an edge of the picture comes
    // into view. In the example, 0.86 asks for 150 - 459 = -309, which the limit 300 - 533 = -233
    // stops, so the section shows the right end.
    picture.picture(whole, {std::clamp(width / 2.0 - reach * middle, width - reach, 0.0),
                            (height - whole.height() * scale) / 2, reach, whole.height() * scale});
    return picture;
}

Picture Machine::tile(int width, int height) const {
    Picture picture(width, height);
    double w = width, h = height, radius = std::min(w, h) * 0.09;
    Picture inside = view(width, height, LANDMARK);
    Picture clipped(width, height);
    // This panel is a mask: its alpha tells how much of each background pixel remains, and its
    // white is overwritten.
    clipped.panel(clipped.all().inset(2), radius, 0xFFFFFF);
    // keep the background only inside the rounded panel
    uint32_t *to = clipped.pixels(), *from = inside.pixels();
    for (size_t i = 0; i < size_t(width) * size_t(height); ++i) {
        // Both pictures have the same size, so one index serves for both. The background's own
        // alpha is ignored, as if it were opaque.
        uint32_t alpha = to[i] >> 24, color = from[i];
        // Pixels are premultiplied, so each channel is scaled by the mask: at the rounded edge,
        // alpha 128 turns 200 into 100.
        auto channel = [&](int shift) { return (((color >> shift) & 255) * alpha / 255) << shift; };
        to[i] = alpha << 24 | channel(16) | channel(8) | channel(0);
    }
    picture.picture(clipped, picture.all());
    std::string hero = _source["hero"].text();
    // For a sign of 300 x 300, the hero is 186 pixels high and ends at 207, just below the upper
    // edge of the title's panel at 204.
    double size = std::min(w * 0.62, h * 0.62);
    picture.withShadow(h * 0.03, h * 0.02, 0.7,
                       [&](Picture& layer) { layer.emoji(hero, {(w - size) / 2, h * 0.07, size, size}); });
    picture.panel({2, h * 0.68, w - 4, h * 0.3}, radius, {Paint{0x10051F, 0.1}, Paint{0x10051F, 0.85}});
    picture.text(title(), {w * 0.05, h * 0.7, w * 0.9, h * 0.24},
                 {.size = h * 0.17,
                  .fill = house::gold(),
                  .outline = {0x2A0D02},
                  .outlineWidth = h * 0.008,
                  .title = true,
                  .shadow = 0.8});
    // Painted last, over the edges of the background and the title's panel. A height of 300 gives
    // a width of 5.4 pixels; small signs get at least 3.
    picture.frame(picture.all().inset(2), radius, std::max(3.0, h * 0.018), house::gold());
    return picture;
}

/// The hero that moves on the upper edge of the machine's tile in the lobby.
Atlas Machine::emblem() const {
    constexpr int FRAMES = 16, WIDTH = 64, HEIGHT = 42, SHARP = 2;
    // The hero is painted once at twice the frame's height, and scaled down after it has been
    // turned.
    Picture hero(HEIGHT * SHARP, HEIGHT * SHARP);
    hero.withShadow(2, 2, 0.7, [&](Picture& layer) {
        layer.emoji(_source["hero"].text(), layer.all().inset(HEIGHT * SHARP * 0.09));
    });
    Atlas atlas;
    for (int i = 0; i < FRAMES; ++i) {
        // The 16 frames cover exactly one period, so the last leads back to the first. `hop` is
        // the absolute value and therefore rises twice in that time.
        const double swing = std::sin(2 * M_PI * i / FRAMES), hop = std::abs(swing);
        Picture frame(WIDTH, HEIGHT);
        // Frame 0 puts the hero at 11, 6 without a turn; frame 4, where `swing` is 1, puts it at
        // 19, 2 and turns it by 12.
        frame.picture(hero.turned(12 * swing),
                      {(WIDTH - HEIGHT) / 2.0 + 8 * swing, 6 - 4 * hop, double(HEIGHT), double(HEIGHT)});
        atlas.add(fmt::format("frame_{:02}", i), std::move(frame));
    }
    return atlas;
}

// Contains the source as it is now, including the pieces that the constructor added and a level
// from askForLevel().
std::string Machine::source() const { return toJson(_source); }

void Machine::write(Pack& pack) const {
    // The signs lie outside the bundle, because the lobby also shows machines that have none.
    pack.write(folder() + "tile.ta", single(tile(300, 300)));
    if (hall() != "vip") pack.write(folder() + "cabinet.jpg", cabinet().jpeg());
    if (hall() == "quest") pack.write(folder() + "emblem.ta", emblem().pack("emblem"));
    // An announced machine ends here, before a bundle is opened.
    if (symbolCount() == 0) return;
    Pack::Bundle bundle = pack.bundle(bundlePath());
    Atlas atlas;
    constexpr int SIZE = 200;
    Picture puzzle(COLUMNS * SIZE, ROWS * SIZE);
    if (_source.has("puzzle")) puzzle.picture(paintThing(_source["puzzle"]), puzzle.all());
    for (size_t i = 0; i < symbolCount(); ++i) {
        Picture picture(SIZE, SIZE);
        if (isPiece(i)) {
            // Pieces run down the columns: index 4 is column 1, row 1, so the puzzle of 1000 x 600
            // is shifted by -200, -200, and the picture's edges cut out the piece. The index can
            // serve as the piece's number because pieces come first.
            const double x = double(i / ROWS) * SIZE, y = double(i % ROWS) * SIZE;
            picture.picture(puzzle, {-x, -y, double(puzzle.width()), double(puzzle.height())});
        } else {
            picture = symbol(i, SIZE);
        }
        // Names count from 1: index 0 becomes "symbol01_00".
        atlas.add(fmt::format("symbol{:02}_00", i + 1), std::move(picture));
    }
    // The layouts refer to these two pictures as "slottexture::hero" and "slottexture::friend".
    atlas.add("hero", figure(_source["hero"].text()));
    atlas.add("friend", figure(_source["friend"].text()));
    bundle.file("slottexture", folder() + "slottexture.ta", atlas.pack("slottexture"));
    // The frame is linked and not written here, as its path depends on the material alone.
    bundle.link("cabinet", cabinetPath(material()));
    bundle.file("background_image", folder() + "background.jpg", background().jpeg(QUALITY));
    if (hall() == "vip")
        bundle.file("jackpot_show", folder() + "jackpot_show.ta", jackpotShow().pack("jackpot_show"));
    // The key of a place becomes its name in the bundle; layouts() looks for one named
    // "bonus_image".
    for (const auto& [name, place] : _source["places"].entries())
        bundle.file(name, folder() + name + ".jpg", background(place).jpeg(QUALITY));
    for (const auto& [name, things] : paintThings(_source["things"]))
        bundle.file(name, folder() + name + ".ta", things.pack(name, _source["figures"][name]));
    // These fonts get twelve characters: the digits, X and the comma. Other text can't be written
    // with them.
    for (const auto& [name, look] : _source["fonts"].entries())
        bundle.file(name, folder() + name + ".bf", Glyphs{name, lettering(look), "0123456789X,"}.pack());
    // Generated rows come first, so that rows of the same name in the file replace them.
    Value layouts = this->layouts();
    for (const auto& [row, content] : _source["tables"]["ui_slot"].entries())
        layouts.set(row, writtenOut(content));
    bundle.table("ui_slot", layouts);
    if (hasBeltReels()) bundle.table("reel_symbols", reelSymbols());
    if (const std::string rule = _source["freeSpinRule"].text(); !rule.empty())
        bundle.table("ui_freespin_starting", freeSpinsStarting(rule));
    // "ui_slot" has been merged and added above, so it is left out here.
    for (const auto& [table, rows] : _source["tables"].entries()) {
        if (table != "ui_slot") bundle.table(table, writtenOut(rows));
    }
    // The bundle has to be complete at this point; the loading picture and the collection are
    // written beside it.
    pack.finish(bundle);
    pack.write(folder() + "loading.jpg", view(960, 640, 0.5).jpeg(QUALITY));
    writeCollection(pack);
}

// Cells are numbered row * 5 + column. `count` is either 243, for all ways through the window, or
// the number of lines to take from the start of the table, which has 25.
Value paylines(int count) {
    // paylines in the usual order, straight ones first: the row in each column
    static constexpr int LINES[][COLUMNS] = {
        {1, 1, 1, 1, 1}, {0, 0, 0, 0, 0}, {2, 2, 2, 2, 2}, {0, 1, 2, 1, 0}, {2, 1, 0, 1, 2},
        {0, 0, 1, 0, 0}, {2, 2, 1, 2, 2}, {1, 2, 2, 2, 1}, {1, 0, 0, 0, 1}, {1, 0, 1, 0, 1},
        {1, 2, 1, 2, 1}, {0, 1, 0, 1, 0}, {2, 1, 2, 1, 2}, {1, 1, 0, 1, 1}, {1, 1, 2, 1, 1},
        {0, 1, 1, 1, 0}, {2, 1, 1, 1, 2}, {0, 2, 0, 2, 0}, {2, 0, 2, 0, 2}, {0, 2, 2, 2, 0},
        {2, 0, 0, 0, 2}, {0, 0, 2, 0, 0}, {2, 2, 0, 2, 2}, {0, 0, 1, 2, 2}, {2, 2, 1, 0, 0}};
    Value lines = Value::list();
    if (count == 243) {
        // There are 3^5 = 243 ways. The digits of `way` in base 3, lowest first, are the rows of
        // the columns: way 5 gives the rows 2, 1, 0, 0, 0 and thus the cells 10, 6, 2, 3, 4.
        for (int way = 0; way < count; ++way) {
            Value cells;
            for (int column = 0, rest = way; column < COLUMNS; ++column, rest /= ROWS) {
                cells.push(rest % ROWS * COLUMNS + column);
            }
            lines.push(cells);
        }
        return lines;
    }
    for (int line = 0; line < count; ++line) {
        Value cells;
        // The rows 0, 1, 2, 1, 0 become the cells 0, 6, 12, 8, 4.
        for (int column = 0; column < COLUMNS; ++column) cells.push(LINES[line][column] * COLUMNS + column);
        lines.push(cells);
    }
    return lines;
}

}
