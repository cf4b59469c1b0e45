/*
 * Paints a place in perspective into one picture. Colours are computed as amounts of light: stored
 * channels are squared on reading and take a square root on writing, except in grade, which works
 * on the stored values. The constructor derives ambient light, haze and sight from the air;
 * changes to them and the lamps must be in place before build and stand, which read them. Build
 * overwrites every pixel, so objects come after it.
 */
#include "content/Stage.h"

#include "content/noise.h"

#include <cairo.h>

#include <algorithm>

namespace dunmire::content {

// Squares each channel and divides by 255 * 255 = 65025, so 128 becomes about 0.25 and 255 becomes
// 1. Lights add up correctly only in this form.
Rgb rgb(uint32_t color) {
    const Rgb seen{float(color >> 16 & 255), float(color >> 8 & 255), float(color & 255), 0};
    return seen * seen * (1 / 65025.f);
}

uint32_t seen(Rgb color) {
    uint32_t pixel = 0;
    for (int i = 0; i < 3; ++i) pixel = pixel << 8 | uint32_t(255 * std::sqrt(std::clamp(color[i], 0.f, 1.f)));
    return pixel;
}

Stage::Stage(int width, int height, const Air& air)
    : _air(air), _picture(width, height), _width(width), _height(height), _horizon(height * 0.5 + 28.8),
      _pixels(_picture.pixels()) {
    const Rgb sky = rgb(air.sky), glow = rgb(air.glow), white{1, 1, 1, 0};
    // put sun or moon between the machine and the edge of the screen
    const double side = air.seed % 2 ? -1 : 1;
    // In these units 1 is FOCAL = 640 pixels, so 0.72 lies 461 pixels from the centre. Odd seeds
    // put the body on the left.
    _bodyX = side * (0.72 + 0.06 * hashed(air.seed, 1));
    _bodyY = air.time == Air::DUSK ? 0.1 : 0.36 + 0.1 * hashed(air.seed, 2);
    switch (air.time) {
    case Air::DAY:
        ambient = blend(white, sky, 0.2) * 0.95f;
        haze = blend(blend(sky, glow, 0.4), white, 0.35);
        break;
    case Air::DUSK:
        ambient = blend(sky, glow, 0.5) * 0.55f + 0.12f;
        haze = blend(sky, glow, 0.5) * 0.7f;
        break;
    case Air::NIGHT: ambient = sky * 0.8f + glow * 0.12f + 0.09f; haze = blend(sky, glow, 0.25) * 0.5f;
    }
    // Must follow the switch, since it changes the haze set there. With a sight of 14 a thing 19
    // metres away keeps exp(-(19 - 5) / 14) = 37% of its colour, against 70% with the default of
    // 40.
    if (air.weather == Air::FOG) {
        haze = blend(haze, glow, 0.2) * 1.15f;
        sight = 14;
    }
    if (air.weather == Air::RAIN) sight = 26;
}

// Later layers cover earlier ones: by day and at dusk the sun's disc is set after the clouds,
// while at night the clouds are blended last and veil stars and moon.
Rgb Stage::skyAt(double x, double y) const {
    const Rgb sky = rgb(_air.sky), glow = rgb(_air.glow), white{1, 1, 1, 0};
    const double up = std::clamp(y / 0.85, 0.0, 1.0), near = std::hypot(x - _bodyX, y - _bodyY);
    const bool clear = _air.weather == Air::CLEAR || _air.weather == Air::SNOW;
    Rgb color{};
    double clouds = 0;
    // Dividing by the height squeezes the noise toward the horizon, like a flat layer of clouds
    // seen from below: the factor is 1 at y = 0.65 and 2.9 at y = 0.
    const double cloud = rough(x * 2.2 / (y + 0.35) + _air.seed, 3.2 / (y + 0.35));
    switch (_air.time) {
    case Air::DAY:
        color = blend(blend(sky, white, 0.5), sky * 0.8f, std::pow(up, 0.7));
        color += glow * float(0.5 * std::exp(-near * 4) + 0.25 * std::exp(-y * 5));
        clouds = step(clear ? 0.52 : 0.34, 0.75, cloud);
        color = blend(color, blend(white, glow, 0.15) * float(1.05 - 0.3 * cloud), 0.85 * clouds);
        if (near < 0.07 && clear) color = blend(white, glow, 0.2) * 1.2f;
        break;
    case Air::DUSK:
        color = blend(blend(sky, glow, 0.85), sky * 0.35f, std::pow(up, 0.55));
        color += glow * float(0.9 * std::exp(-near * 3.5));
        clouds = step(0.45, 0.75, cloud);
        color = blend(color, blend(sky * 0.3f, glow * 0.9f, std::exp(-near * 1.6) + 0.15), 0.75 * clouds);
        if (near < 0.085 && clear) color = blend(white, glow, 0.4) * 1.1f;
        break;
    case Air::NIGHT:
        color = blend(blend(sky, glow, 0.3) * 0.55f, sky * 0.14f, std::pow(up, 0.6));
        if (clear) {
            const int column = int(std::floor(x * 150)), row = int(std::floor(y * 150));
            const double star = hashed(column + 991 * _air.seed, row);
            const double off = std::hypot(x * 150 - column - 0.5, y * 150 - row - 0.5);
            if (star > 0.986) color += white * float(0.9 * hashed(column, row + 7) * step(0.5, 0.1, off));
        }
        clouds = step(clear ? 0.5 : 0.36, 0.78, cloud);
        const bool moon = _air.moon && clear;
        const double shine = std::exp(-near * 3.2) * (_air.moon ? 1 : 0.5);
        color += blend(glow, white, 0.3) * float(0.4 * shine);
        if (moon && near < 0.085) {
            const double shade = rough((x - _bodyX) * 34, (y - _bodyY) * 34);
            // Darkens the disc toward its rim, like a sphere. 0.0073 is just above 0.085 squared,
            // so limb falls from 1 at the centre to about 0.1.
            const double limb = std::sqrt(std::max(0.0, 1 - near * near / 0.0073));
            color = blend(glow, white, 0.75) * float((0.55 + 0.4 * limb) * (1 - 0.5 * step(0.5, 0.72, shade)));
        }
        color = blend(color, blend(sky, glow, 0.3) * float(0.16 + 0.55 * shine), (moon ? 0.6 : 0.75) * clouds);
    }
    return color;
}

// Ambient light counts fully on a floor, 0.75 on a wall and 0.5 on a ceiling. A lamp gives half
// its light at half its reach and a fifth at its full reach; 35% of that arrives even on a surface
// turned away. The normal must have length 1.
Rgb Stage::lightAt(const Point3& at, const Point3& normal) const {
    Rgb sum = ambient * float(0.75 + 0.25 * normal.y);
    for (const Lamp& lamp : lamps) {
        const Point3 way{lamp.at.x - at.x, lamp.at.y - at.y, lamp.at.z - at.z};
        const double square = way.x * way.x + way.y * way.y + way.z * way.z, length = std::sqrt(square) + 1e-6;
        const double facing = (way.x * normal.x + way.y * normal.y + way.z * normal.z) / length;
        const double reach = lamp.reach * lamp.reach;
        sum += lamp.color * float(reach / (reach + 4 * square) * (0.35 + 0.65 * std::max(0.0, facing)));
    }
    return sum;
}

// Values up to 0.6 stay, and 1 becomes 0.85 before the square root. The position must lie inside
// the picture, and the caller must call finished after its last pixel so that cairo notices the
// change.
void Stage::set(int x, int y, Rgb color) {
    uint32_t pixel = 0xFF;
    for (int i = 0; i < 3; ++i) {
        // compress bright values smoothly toward white
        const float value = color[i] < 0.6f ? color[i] : 1 - 0.4f * std::exp((0.6f - color[i]) / 0.4f);
        pixel = pixel << 8 | uint32_t(255 * std::sqrt(std::clamp(value, 0.f, 1.f)));
    }
    _pixels[y * _picture.width() + x] = pixel;
}

void Stage::finished() { cairo_surface_mark_dirty(cairo_get_target(_picture.cairo())); }

// A second call would grade the result again. Dark pixels turn cooler the higher they lie above
// the horizon; the contrast step leaves 0.36 alone and moves 0.5 to 0.52.
void Stage::grade() {
    const Rgb cool{0.8f, 0.9f, 1.35f, 0}, warm{1.1f, 1.02f, 0.86f, 0}, white{1, 1, 1, 0};
    for (int y = 0; y < _picture.height(); ++y) {
        const double up = std::clamp((_horizon - y) / _horizon, 0.0, 1.0);
        for (int x = 0; x < _picture.width(); ++x) {
            uint32_t& pixel = _pixels[y * _picture.width() + x];
            Rgb color = Rgb{float(pixel >> 16 & 255), float(pixel >> 8 & 255), float(pixel & 255), 0} / 255.f;
            const float light = 0.3f * color[0] + 0.55f * color[1] + 0.15f * color[2];
            const float dark = (1 - light) * (1 - light);
            color *= blend(white, cool, std::min(1.0, dark * (0.75 + 0.6 * up)));
            color *= blend(white, warm, light);
            // increase the contrast around a dark middle value
            color += (color - 0.36f) * 0.16f;
            uint32_t graded = 0xFF;
            for (int i = 0; i < 3; ++i) graded = graded << 8 | uint32_t(255 * std::clamp(color[i], 0.f, 1.f));
            pixel = graded;
        }
    }
    finished();
}

// Tints a scaled copy, so flat stays unchanged: 1.8 metres at z = 4 are 288 pixels. One light,
// taken at half the height and facing the viewer, serves the whole object; ownLight 1 replaces it
// with white. foot.z must be above 0.
void Stage::stand(const Picture& flat, const Point3& foot, double height, double ownLight) {
    const double tall = size(height, foot.z), wide = tall * flat.width() / flat.height();
    Picture thing(std::max(1, int(wide)), std::max(1, int(tall)));
    thing.picture(flat, thing.all());
    const Rgb lit =
        blend(lightAt({foot.x, foot.y + height / 2, foot.z}, {0, 0, -1}), Rgb{1, 1, 1, 1}, ownLight);
    const double clear = clearness(foot.z);
    uint32_t* pixels = thing.pixels();
    for (int i = 0; i < thing.width() * thing.height(); ++i) {
        // Cairo stores channels multiplied by alpha. Dividing restores the object's own colour,
        // hence the skip at 0, and the result is multiplied by alpha again.
        const float alpha = float(pixels[i] >> 24) / 255;
        if (alpha <= 0) continue;
        uint32_t pixel = pixels[i] >> 24;
        for (int shift : {16, 8, 0}) {
            const float own = float(pixels[i] >> shift & 255) / 255 / alpha;
            const int channel = 2 - shift / 8;
            const float color =
                own * own * std::min(lit[channel], 1.15f) * float(clear) + haze[channel] * float(1 - clear);
            pixel = pixel << 8 | uint32_t(255 * alpha * std::sqrt(std::clamp(color, 0.f, 1.f)));
        }
        pixels[i] = pixel;
    }
    cairo_surface_mark_dirty(cairo_get_target(thing.cairo()));
    const double left = x(foot) - wide / 2, bottom = y(foot);
    // Only things on the floor get a shadow, drawn first so that the object covers it. For a width
    // of 100 a circle of radius 60 is flattened to 14 above and below.
    if (foot.y <= 0.01) {
        const double flatness = wide * 0.14;
        cairo_save(_picture.cairo());
        cairo_translate(_picture.cairo(), left + wide / 2, bottom);
        cairo_scale(_picture.cairo(), 1, flatness / (wide * 0.6));
        _picture.light(0, 0, wide * 0.6, {0x000000, 0.6 * clear});
        cairo_restore(_picture.cairo());
    }
    _picture.picture(thing, {left, bottom - tall, wide, tall});
}

void Stage::emoji(std::string_view icon, const Point3& foot, double height, double ownLight) {
    Picture flat(280, 280);
    flat.emoji(icon, flat.all());
    stand(flat, foot, height, ownLight);
}

void Stage::glow(const Point3& at, double radius, Paint paint) {
    _picture.light(x(at), y(at), size(radius, at.z), paint);
}

}
