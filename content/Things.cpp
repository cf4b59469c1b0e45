/*
 * Paints described things and expands layouts with repeated children. paintThings sorts the
 * descriptions into atlases and calls painted for each frame, where frameOf computes a stroke's
 * values and paint draws them on a layer that it lays over the picture. Descriptions use screen
 * units, and pictures have SHARPNESS pixels for each. writtenOut and add call each other, so
 * repeated children are found at any depth.
 */
#include "content/Things.h"

#include "base/Loose.h"
#include "content/Pine.h"
#include "content/Relief.h"

#include <cairo.h>
#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <stdexcept>

namespace dunmire::content {

namespace {

constexpr int SHARPNESS = 2; // pictures have twice the size in which they are shown

// Mixes numbers linearly, 200 and 30 at a share of 0.5 to 115, and lists item by item over the
// length of the first. Everything else keeps its first value, so colours written as text don't
// change during an animation.
Value between(const Value& from, const Value& to, double share) {
    if (from.isNumber() && to.isNumber()) return from.number() + (to.number() - from.number()) * share;
    if (!from.isList() || !to.isList()) return from;
    Value list = Value::list();
    for (size_t i = 0; i < from.size(); ++i) list.push(between(from[i], to[i], share));
    return list;
}

Value frameOf(const Value& stroke, double share) {
    Value result = Value::object();
    for (const auto& [key, value] : stroke.entries()) result.set(key, value);
    for (const auto& [key, value] : stroke["to"].entries()) {
        // A value that only "to" has starts at 1 for these three, as paint assumes when they are
        // missing. {"alpha": 0} at a share of 0.25 thus gives 1 + (0 - 1) * 0.25 = 0.75.
        const double whole = key == "alpha" || key == "scale" || key == "width" ? 1 : 0;
        result.set(key, between(stroke.has(key) ? stroke[key] : Value(whole), value, share));
    }
    return result;
}

Box box(const Value& of) { return {of[0].number(), of[1].number(), of[2].number(), of[3].number()}; }

Gradient fill(const Value& stroke) {
    const Value& colors = stroke["fill"];
    if (colors.isList()) return {toUint32(colors[0]), toUint32(colors[1])};
    return colors.isNone() ? house::gold() : Gradient(toUint32(colors));
}

std::vector<std::pair<double, double>> points(const Value& of) {
    std::vector<std::pair<double, double>> points;
    for (const Value& point : of.items()) points.emplace_back(point[0].number(), point[1].number());
    return points;
}

void wheel(Picture& on, const Value& its) {
    const double x = its["wheel"][0].number(), y = its["wheel"][1].number(), radius = its["wheel"][2].number();
    const int sectors = its.get<int>("sectors", 8);
    constexpr int PIECES = 8; // number of straight pieces in a sector's arc
    for (int sector = 0; sector < sectors; ++sector) {
        std::vector<std::pair<double, double>> points{{x, y}};
        for (int i = 0; i <= PIECES; ++i) {
            // The 0.5 centres sector 0 at the top: of 8 sectors it spans -22.5 to 22.5 degrees.
            // The angle grows clockwise from there, as y points down.
            const double angle = (sector - 0.5 + double(i) / PIECES) * 2 * std::numbers::pi / sectors;
            points.emplace_back(x + radius * std::sin(angle), y - radius * std::cos(angle));
        }
        // Colours repeat if there are fewer than sectors; of 3 colours, sector 3 gets the first
        // again. The list must not be empty.
        const uint32_t color = toUint32(its["fill"][size_t(sector) % its["fill"].size()]);
        on.polygon(points, {lighter(color, 0.12), darker(color, 0.3)});
        on.line({points[0], points[1]}, its.get<double>("thickness", 2), {house::GOLD});
    }
}

// Draws the first shape whose key is present, in the order tested here, and ignores other shape
// keys. Expects a layer that is already scaled to screen units.
void shape(Picture& on, const Value& its) {
    const Gradient paint = fill(its);
    const double radius = its.get<double>("radius"), thickness = its.get<double>("thickness", 3);
    if (its.has("panel")) return on.panel(box(its["panel"]), radius, paint);
    if (its.has("frame")) return on.frame(box(its["frame"]), radius, thickness, paint);
    if (its.has("ellipse")) return on.ellipse(box(its["ellipse"]), paint);
    if (its.has("emoji")) return on.emoji(its["emoji"].text(), box(its["box"]));
    if (its.has("wheel")) return wheel(on, its);
    if (its.has("polygon")) return on.polygon(points(its["polygon"]), paint);
    if (its.has("line")) return on.line(points(its["line"]), thickness, paint.top);
    if (const Value& at = its["light"]; !at.isNone())
        return on.light(at[0].number(), at[1].number(), at[2].number(), paint.top);
    if (const Value& at = its["star"]; !at.isNone())
        return on.star(at[0].number(), at[1].number(), at[2].number(), its.get<int>("points", 5),
                       its.get<double>("inner", 0.5), paint);
    if (its.has("pine"))
        return on.picture(pine(paint.top.color, false, its.get<int>("seed")), box(its["pine"]));
    if (its.has("text")) {
        const double size = its.get<double>("letters", 24);
        return on.text(its["text"].text(), box(its["box"]),
                       {.size = size,
                        .fill = paint,
                        .outline = {its.has("outline") ? toUint32(its["outline"]) : 0x1A0630},
                        .outlineWidth = size * 0.06,
                        .title = its.get<bool>("title")});
    }
    throw std::runtime_error("a stroke has none of the known shapes");
}

/// The point around which a stroke is turned.
std::pair<double, double> middle(const Value& its, const Picture& picture) {
    // The box is that of the current frame, so the centre moves with it: [0, 0, 200, 300] gives
    // (100, 150), [0, 0, 30, 300] gives (15, 150).
    for (const char* key : {"panel", "frame", "ellipse", "pine", "box"}) {
        if (!its.has(key)) continue;
        const Box place = box(its[key]);
        return {place.x + place.width / 2, place.y + place.height / 2};
    }
    // Pixels become screen units here: a picture 400 pixels wide gives 100.
    return {picture.width() / 2.0 / SHARPNESS, picture.height() / 2.0 / SHARPNESS};
}

void paint(Picture& picture, const Value& its) {
    Picture layer(picture.width(), picture.height());
    cairo_scale(layer.cairo(), SHARPNESS, SHARPNESS);
    const auto [x, y] = middle(its, picture);
    // cairo can't invert a matrix with a scale of 0 and would enter an error state, so shapes that
    // shrink to nothing stop at 0.001. Negative values do too.
    const double scale = std::max(its.get<double>("scale", 1), 0.001);
    const double width = std::max(its.get<double>("width", 1), 0.001);
    // cairo applies the last call to the points first: the centre goes to the origin, the shape is
    // scaled, turned and moved back. "width" therefore acts along the shape's own axis.
    cairo_translate(layer.cairo(), x, y);
    cairo_rotate(layer.cairo(), its.get<double>("turn") * std::numbers::pi / 180);
    cairo_scale(layer.cairo(), scale * width, scale);
    cairo_translate(layer.cairo(), -x, -y);
    shape(layer, its);
    // These steps build on each other: the surface is given to the silhouette, and the blur
    // softens the result. The blur works on pixels, hence the factor.
    if (its.has("silhouette")) layer = layer.silhouette({toUint32(its["silhouette"])});
    if (its.has("of")) layer = madeOf(its["of"].text(), layer);
    if (const double blur = its.get<double>("blur"); blur > 0) layer = layer.blurred(blur * SHARPNESS);
    // Made from the finished layer and drawn before it, so that it lies below. Its offset is 4
    // pixels, or 2 screen units.
    if (its.get<bool>("shadow")) {
        picture.picture(layer.silhouette({0x000000, 0.6}).blurred(4),
                        {0, 4, double(picture.width()), double(picture.height())}, its.get<double>("alpha", 1));
    }
    picture.picture(layer, picture.all(), its.get<double>("alpha", 1));
}

Picture painted(const Value& thing, double share) {
    const Value& size = thing["size"];
    Picture picture(size[0].integer() * SHARPNESS, size[1].integer() * SHARPNESS);
    for (const Value& stroke : thing["paint"].items()) paint(picture, frameOf(stroke, share));
    return picture;
}

/// The strokes of a single emoji with its shadow.
Value plain(const std::string& emoji) {
    return Value::object(
        {{"size", Value::list({120, 120})},
         {"paint", Value::list({Value::object(
                       {{"emoji", emoji}, {"box", Value::list({6, 4, 108, 108})}, {"shadow", true}})})}});
}

// Replaces just the first "{}", so that a second one is left for a nested list: "{}_{}" becomes
// "2_{}" in the second outer object, then "2_1" in its first inner one.
std::string numbered(const std::string& text, int number) {
    const size_t at = text.find("{}");
    return at == text.npos ? text : text.substr(0, at) + std::to_string(number) + text.substr(at + 2);
}

Value withNumber(const Value& of, int number) {
    if (of.isText()) return numbered(of.text(), number);
    if (of.isList()) {
        Value list = Value::list();
        for (const Value& item : of.items()) list.push(withNumber(item, number));
        return list;
    }
    if (!of.isObject()) return of;
    Value object = Value::object();
    for (const auto& [key, value] : of.entries()) object.set(key, withNumber(value, number));
    return object;
}

void add(Value& children, const Value& child) {
    if (!child.has("_many")) return children.push(writtenOut(child));
    const int first = child.get<int>("first", 1);
    const Value& ring = child["around"];
    const size_t count = ring.isNone() ? child["at"].size() : size_t(ring[3].integer());
    for (size_t i = 0; i < count; ++i) {
        const int number = first + int(i);
        Value one = Value::object({{"name", child["_many"].text() + std::to_string(number)}});
        if (ring.isNone()) {
            one.set("x", child["at"][i][0]);
            one.set("y", child["at"][i][1]);
        } else {
            // Object i stands at i / count of a full turn from the top. [100, 100, 50, 4] puts the
            // second object at (150, 100), with the rotation 1.5708 if it is turned.
            const double angle = 2 * std::numbers::pi * double(i) / double(count);
            one.set("x", std::round(ring[0].number() + ring[2].number() * std::sin(angle)));
            one.set("y", std::round(ring[1].number() - ring[2].number() * std::cos(angle)));
            if (child.get<bool>("turned")) one.set("rotation", std::round(angle * 1e4) / 1e4);
        }
        for (const auto& [key, value] : child.entries()) {
            // The keys that control the repetition must not reach the layout; all others are
            // copied with the number filled in.
            if (std::ranges::count(std::array{"_many", "at", "first", "around", "turned"}, key) == 0)
                one.set(key, withNumber(value, number));
        }
        children.push(writtenOut(one));
    }
}

}

Picture paintThing(const Value& thing) { return painted(thing, 0); }

std::map<std::string, Atlas> paintThings(const Value& things) {
    std::map<std::string, Atlas> atlases;
    for (const auto& [name, described] : things.entries()) {
        const size_t colons = name.find("::");
        Atlas& atlas = atlases[colons == name.npos ? "bonus" : name.substr(0, colons)];
        const std::string region = colons == name.npos ? name : name.substr(colons + 2);
        const Value thing = described.isText() ? plain(described.text()) : described;
        const int frames = thing.get<int>("frames");
        if (!frames) atlas.add(region, painted(thing, 0));
        // The share runs from 0 to 1 inclusive: of 8 frames, frame 7 has 7 / 7. A single frame
        // would divide 0 by 0 and takes 0 instead.
        for (int i = 0; i < frames; ++i)
            atlas.add(fmt::format("{}_{:02}", region, i),
                      painted(thing, frames > 1 ? double(i) / (frames - 1) : 0));
    }
    return atlases;
}

// Only members of a list can be repeated, as one item may become several there; an object with
// "_many" elsewhere keeps that key.
Value writtenOut(const Value& layout) {
    if (layout.isList()) {
        Value list = Value::list();
        for (const Value& item : layout.items()) add(list, item);
        return list;
    }
    if (!layout.isObject()) return layout;
    Value object = Value::object();
    for (const auto& [key, value] : layout.entries()) object.set(key, writtenOut(value));
    return object;
}

}
