/*
 * Draws the tree of display objects as textured quads, gathered in batches and handed to the
 * backend. frame() and onto() start a recording, and an object then passes through masked(),
 * filtered(), pixelMasked() and show(), which calls its paint(). That comes back with pictures,
 * triangles or children, and room() finds space for their corners. Two pointers carry the context:
 * `_state` belongs to the object being painted and `_recording` to the target; whoever replaces
 * one puts the old one back. Masks and filters draw into canvases of their own first, which are
 * kept and stamped again while nothing has changed.
 */
#include "scene/Painter.h"

#include "scene/Backend.h"
#include "scene/Extras.h"
#include "scene/Placing.h"
#include "scene/Sprite3D.h"
#include "scene/Stage.h"

#include <bit>

namespace dunmire {

/// The part of the state that rarely changes from an object to its children.
struct Painter::Surroundings {
    Matrix view;    ///< matrix from the stage to the target's pixels
    float unit = 1; ///< pixels of the target per unit of the stage
    // The point the stage is seen from. Perspective shrinks things towards its centre, in
    // proportion to their depth relative to its distance.
    Eye eye;
    bool inSpace = false; ///< the objects lie on a tilted plane, not directly on the target
    Matrix3D plane;       ///< position of that plane relative to the stage
    float density = 1;    ///< pixels per unit of the plane
};

/// The state of the object that is being painted. "Plane" means the target's pixels, or, inside a turned
/// Sprite3D, the plane of that sprite.
struct Painter::State {
    Matrix matrix; ///< matrix from the object's space to the plane
    float alpha = 1;
    BlendMode blend = BlendMode::normal;
    const Surroundings* around = nullptr;
};

/// A part of the plane that was drawn on a canvas.
struct Painter::Layer {
    Ref<Texture> canvas;
    // What the whole canvas covers, in units of the plane. Larger than the area asked for, because
    // layer() rounds the canvas up.
    Rect area;
};

/// A corner of a quad with its own texture coordinates and colour.
struct Painter::Loose {
    Point position; ///< point on the plane
    float u, v;     ///< texture coordinates in quarters of a pixel of the shared texture
    std::array<float, 4> color;
};

namespace {

// An extra mode behind the last public one, used when a mask's shape is stamped on a picture. It
// relies on `none` being the last enumerator.
constexpr BlendMode CUT = BlendMode(int(BlendMode::none) + 1);

Mixing mixingOf(BlendMode blend) {
    // Indexed by the number of the blend mode, so the order must follow the enum, with CUT at the
    // end. Modes that share an entry here can share a batch.
    constexpr Mixing table[] = {Mixing::normal, Mixing::normal,  Mixing::multiply, Mixing::screen,
                                Mixing::erase,  Mixing::overlay, Mixing::none,     Mixing::cut};
    return table[int(blend)];
}

uint32_t premultiplied(Color color, float alpha, BlendMode blend) {
    // Rounded to the nearest step and limited to 0 to 255, since alphas above 1 are possible: 0.5
    // gives 128.
    uint32_t a = alpha >= 1 ? 255 : alpha > 0 ? uint32_t(alpha * 255 + 0.5f) : 0;
    uint32_t mixed;
    if (color == 0xFFFFFF) {
        mixed = a * 0x01010101;
    } else {
        auto channel = [&](int shift) { return ((color >> shift & 255) * a + 127) / 255; };
        // Red goes to the lowest byte and alpha to the highest, unlike in Color. For 0xFF8000 with
        // an alpha of 0.5, red is 128, green 64 and blue 0, which gives 0x80004080.
        mixed = channel(16) | channel(8) << 8 | channel(0) << 16 | a << 24;
    }
    // Premultiplied colours with an alpha of 0 cover nothing of what is below, so normal mixing
    // just adds them.
    return blend == BlendMode::add ? mixed & 0x00FFFFFF : mixed;
}

constexpr uint16_t ONE = 0x3C00; ///< 1 as a half-precision float

// Moves the exponent from a bias of 127 to one of 15 and drops 13 bits of the fraction; adding
// 0x1000 first rounds them. 1 is 0x3F800000 and becomes 0x3C00. The limits keep the result within
// the normal numbers of the small format, where this shortcut holds.
uint16_t half(float value) {
    // converts positive normal numbers only, since distances from the eye are such
    uint32_t bits = std::bit_cast<uint32_t>(std::clamp(value, 0.0001f, 60000.f));
    return uint16_t((bits + 0x1000 - 0x38000000) >> 13);
}

/// For the shown corners top left, top right, bottom left and bottom right: the stored corner of the texture;
/// see Texture::Region::rotated.
constexpr uint8_t UPRIGHT[] = {0, 1, 2, 3}, ROTATED[] = {1, 3, 0, 2};

void set(Corner& corner, float x, float y, const std::array<uint16_t, 4>& source, uint32_t color, uint8_t which,
         uint8_t sampler) {
    corner = {x, y, source, color, which, sampler, ONE};
}

// Not owned. Null while no painter exists; the constructor sets it and the destructor clears it.
Painter* thePainter = nullptr;

}

Painter::Painter() : _backend(std::make_unique<Backend>()) { thePainter = this; }
Painter::~Painter() { thePainter = nullptr; }
Painter* Painter::current() { return thePainter; }

Matrix Painter::matrix() const { return _state->matrix; }

float Painter::pixelsPerUnit() const {
    // The root of the determinant is the mean scale of both directions: 2 across and 8 down give
    // 4. On a flat target the matrix already leads to pixels and the density stays 1; on a tilted
    // plane the density adds the step from units to pixels.
    const Matrix& m = _state->matrix;
    return std::sqrt(std::fabs(m.a * m.d - m.b * m.c)) * _state->around->density;
}

bool Painter::onPixels() const { return !_state->around->inSpace; }
bool Painter::offScreen() const { return _recording->target; }

// --- batches

bool Painter::join(Texture::Storage& storage, Smoothing smoothing) {
    if (storage.disposed) return false;
    _backend->settle(storage);
    storage.shown = _backend->frame;
    Recording& recording = *_recording;
    Mixing mixing = mixingOf(_state->blend);
    // Only the last batch can take more quads, because they must be drawn in the order of
    // painting.
    auto* batch = recording.batches.empty() ? nullptr : &recording.batches.back();
    int place = 0;
    // Looks for the texture with the same smoothing among the batch's samplers. If it isn't there,
    // `place` ends up at the first free sampler, or at SAMPLERS if all are taken, which leads to a
    // new batch below.
    if (batch && batch->mixing == mixing && batch->clip == recording.clip) {
        while (place < batch->samplers &&
               (batch->storages[size_t(place)] != &storage || batch->smoothings[size_t(place)] != smoothing))
            ++place;
        // without a GPU every texture of a batch costs time per pixel, so a batch that covers much gets no
        // further one
        constexpr float much = 40000;
        if (place == batch->samplers && _backend->software && recording.area() > much)
            place = Recording::SAMPLERS;
    } else {
        place = Recording::SAMPLERS;
    }
    if (place == Recording::SAMPLERS) {
        recording.batches.push_back({.first = recording.used / 4, .mixing = mixing, .clip = recording.clip});
        batch = &recording.batches.back();
        // The places that textures remember belong to the former batch. A serial of 0 makes the
        // line below give out a new one, so that they no longer count.
        recording.serial = 0;
        recording.mixing = mixing;
        place = 0;
    }
    // Serials are counted for all recordings together. A texture that was used in a nested
    // recording meanwhile therefore doesn't match here, and join() looks it up again in the batch.
    if (!recording.serial) recording.serial = ++_backend->lastSerial;
    if (place == batch->samplers) {
        batch->storages[size_t(place)] = &storage;
        batch->smoothings[size_t(place)] = smoothing;
        ++batch->samplers;
    }
    // A texture remembers one place for each smoothing, plus 1, so that 0 means none. Places from
    // another serial are wiped before the new one is entered.
    if (std::exchange(storage.batch, recording.serial) != recording.serial) std::fill_n(storage.places, 3, 0);
    storage.places[int(smoothing)] = uint8_t(place + 1);
    return true;
}

/// Reserves quads of a texture in the current batch, or in a new one if the texture or blend mode doesn't fit.
/// Null if the texture is disposed.
inline Corner* Painter::room(Texture& texture, Smoothing smoothing, size_t quads, uint8_t& sampler) {
    Texture::Storage& storage = *texture._storage;
    Recording& recording = *_recording;
    // The quick way for a texture that was already used in this batch. It doesn't compare the
    // clip, so whoever changes the clip must set the serial to 0.
    bool joined = storage.batch == recording.serial && storage.places[int(smoothing)] &&
                  recording.mixing == mixingOf(_state->blend);
    if (!joined && !join(storage, smoothing)) return nullptr;
    sampler = uint8_t(storage.places[int(smoothing)] - 1);
    // Growing moves all corners, so a pointer from an earlier call is no longer valid after this.
    // Callers write their corners before they ask for more.
    if (recording.used + quads * 4 > recording.capacity) recording.grow(quads * 4);
    Corner* first = recording.corners.get() + recording.used;
    recording.used += quads * 4;
    return first;
}

// Adds up the pixels that the last batch covers. `measured` remembers how many quads were counted,
// so each is measured once. The cross product of the two edges from the first corner is the area:
// 100 by 50 pixels count as 5000. Needs at least one batch.
float Painter::Recording::area() {
    Batch& batch = batches.back();
    for (size_t quads = used / 4 - batch.first; batch.measured < quads; ++batch.measured) {
        const Corner* corner = &corners[(batch.first + batch.measured) * 4];
        float rightX = corner[1].x - corner[0].x, rightY = corner[1].y - corner[0].y;
        float downX = corner[2].x - corner[0].x, downY = corner[2].y - corner[0].y;
        batch.area += std::fabs(rightX * downY - rightY * downX);
    }
    return batch.area;
}

void Painter::Recording::grow(size_t corners) {
    // At least doubles, so that many small requests cause few copies: a full buffer of 4096
    // corners goes to 8192 for one more quad.
    capacity = std::max(capacity * 2, std::max(used + corners, size_t(4096)));
    auto larger = std::make_unique_for_overwrite<Corner[]>(capacity);
    std::copy_n(this->corners.get(), used, larger.get());
    this->corners = std::move(larger);
}

// --- quads

void Painter::picture(Texture& texture, const Rect& area, Color color, float alpha, Smoothing smoothing) {
    const State& state = *_state;
    const Matrix& m = state.matrix;
    const Rect& share = texture._share;
    uint32_t tint = premultiplied(color, state.alpha * alpha, state.blend);
    // `_share` is the part of the area that the texture's pixels fill. With a share from 0.25 and
    // a width of 0.5, an area of 100 units from 0 gets a quad from 25 to 75.
    float left = area.x + share.x * area.width, top = area.y + share.y * area.height;
    float width = share.width * area.width, height = share.height * area.height;
    if (state.around->inSpace) {
        Piece piece{{left, top, width, height}, texture._source};
        return piecesInSpace(texture, {&piece, 1}, tint, smoothing);
    }

    uint8_t sampler;
    Corner* corner = room(texture, smoothing, 1, sampler);
    if (!corner) return;
    // One corner is transformed and the others are reached by adding the two transformed edges.
    // That is enough because the matrix keeps parallels parallel.
    float x = m.a * left + m.c * top + m.tx, y = m.b * left + m.d * top + m.ty;
    float rightX = m.a * width, rightY = m.b * width, downX = m.c * height, downY = m.d * height;
    const uint8_t* order = texture._rotated ? ROTATED : UPRIGHT;
    set(corner[0], x, y, texture._packed, tint, order[0], sampler);
    set(corner[1], x + rightX, y + rightY, texture._packed, tint, order[1], sampler);
    set(corner[2], x + downX, y + downY, texture._packed, tint, order[2], sampler);
    set(corner[3], x + rightX + downX, y + rightY + downY, texture._packed, tint, order[3], sampler);
}

void Painter::pieces(Texture& texture, std::span<const Piece> pieces, Color color, float alpha,
                     Smoothing smoothing) {
    const State& state = *_state;
    const Matrix& m = state.matrix;
    uint32_t tint = premultiplied(color, state.alpha * alpha, state.blend);
    if (state.around->inSpace) return piecesInSpace(texture, pieces, tint, smoothing);

    uint8_t sampler;
    // Space for all pieces is reserved at once, so they lie next to each other in one batch. An
    // empty list returns before it can open a batch for nothing.
    Corner* corner = pieces.empty() ? nullptr : room(texture, smoothing, pieces.size(), sampler);
    if (!corner) return;
    const uint8_t* order = texture._rotated ? ROTATED : UPRIGHT;
    for (const Piece& piece : pieces) {
        auto source = Texture::packed(piece.source);
        const Rect& area = piece.area;
        float x = m.a * area.x + m.c * area.y + m.tx, y = m.b * area.x + m.d * area.y + m.ty;
        float rightX = m.a * area.width, rightY = m.b * area.width;
        float downX = m.c * area.height, downY = m.d * area.height;
        set(corner[0], x, y, source, tint, order[0], sampler);
        set(corner[1], x + rightX, y + rightY, source, tint, order[1], sampler);
        set(corner[2], x + downX, y + downY, source, tint, order[2], sampler);
        set(corner[3], x + rightX + downX, y + rightY + downY, source, tint, order[3], sampler);
        corner += 4;
    }
}

void Painter::piecesInSpace(Texture& texture, std::span<const Piece> pieces, uint32_t tint,
                            Smoothing smoothing) {
    std::array<float, 4> color;
    // Loose corners carry colours as floats, because clipping may have to mix two of them.
    for (size_t i = 0; i < 4; ++i) color[i] = float(tint >> (i * 8) & 255);
    for (const Piece& piece : pieces) {
        const Rect& area = piece.area;
        Point positions[] = {
            {area.x, area.y}, {area.right(), area.y}, {area.x, area.bottom()}, {area.right(), area.bottom()}};
        // half a pixel inside, so that smoothing doesn't reach the neighbours; the shader does the same for
        // flat quads
        const Rect& from = piece.source;
        // A source narrower than one pixel is read at its middle from both sides: with a width of
        // 0.5 the inset is 0.25.
        float insetX = std::min(0.5f, from.width / 2), insetY = std::min(0.5f, from.height / 2);
        Loose corners[4];
        for (int i = 0; i < 4; ++i) {
            int which = texture._rotated ? ROTATED[i] : UPRIGHT[i];
            float u = which & 1 ? from.right() - insetX : from.x + insetX;
            float v = which & 2 ? from.bottom() - insetY : from.y + insetY;
            corners[i] = {_state->matrix.apply(positions[i]), u * 4, v * 4, color};
        }
        loose(texture, corners, smoothing);
    }
}

/// Adds a quad on the plane whose corners have their own texture coordinates.
void Painter::loose(Texture& texture, const Loose* corners, Smoothing smoothing) {
    uint8_t sampler;
    auto write = [&](Corner& corner, Point pixel, float depth, const Loose& from) {
        // Whole quarters go into the first two numbers and the remaining fraction, spread over 16
        // bits, into the last two. A u of 10.375 pixels arrives as 41.5 and is stored as 41 and
        // 32767. The limit of 65535 quarters is about 16384 pixels.
        float u = std::clamp(from.u, 0.f, 65535.f), v = std::clamp(from.v, 0.f, 65535.f);
        std::array<uint16_t, 4> source{uint16_t(u), uint16_t(v), uint16_t((u - std::floor(u)) * 65535),
                                       uint16_t((v - std::floor(v)) * 65535)};
        uint32_t color = 0;
        for (size_t i = 0; i < 4; ++i)
            color |= uint32_t(std::clamp(from.color[i], 0.f, 255.f) + 0.5f) << (i * 8);
        // Corner::FREE stands where other quads name a corner of their region, since `source`
        // holds a single point here.
        corner = {pixel.x, pixel.y, source, color, Corner::FREE, sampler, depth == 1 ? ONE : half(depth)};
    };
    const Surroundings& around = *_state->around;
    if (!around.inSpace) {
        if (Corner* corner = room(texture, smoothing, 1, sampler)) {
            for (int i = 0; i < 4; ++i) write(corner[i], corners[i].position, 1, corners[i]);
        }
        return;
    }

    // clip what is behind the eye; the outline runs round the quad, so the last two corners are swapped
    struct Seen {
        Loose corner;
        Point place;
        float depth;
    };
    constexpr float nearest = 0.02f;
    std::array<Seen, 4> outline;
    std::array<Seen, 8> kept;
    size_t count = 0;
    const auto& m = around.plane.m;
    for (size_t i = 0; i < 4; ++i) {
        const Loose& corner = corners[std::array{0, 1, 3, 2}[i]];
        auto [x, y] = corner.position;
        // The place is measured from the eye's centre, before perspective. Depth is 1 on the stage
        // and 0 at the eye; with a distance of 1000, a point 500 behind the stage has 1.5.
        outline[i] = {corner,
                      {m[0] * x + m[1] * y + m[3] - around.eye.center.x,
                       m[4] * x + m[5] * y + m[7] - around.eye.center.y},
                      1 + (m[8] * x + m[9] * y + m[11]) / around.eye.distance};
    }
    for (size_t i = 0; i < 4; ++i) {
        const Seen &a = outline[i], &b = outline[(i + 1) % 4];
        // Walks round the outline, keeping corners in front of the limit and adding one where a
        // side crosses it. A side adds two corners at most, so eight places are enough.
        if (a.depth >= nearest) kept[count++] = a;
        if ((a.depth >= nearest) == (b.depth >= nearest)) continue;
        // The depths lie on different sides of the limit, so the divisor isn't 0. From 0.5 to
        // -0.46 the limit of 0.02 is reached at -0.48 / -0.96, halfway. Place, texture and colour
        // are mixed before the division by depth, while they still change evenly along the side.
        float share = (nearest - a.depth) / (b.depth - a.depth);
        auto between = [share](float from, float to) { return from + (to - from) * share; };
        Seen cut = a;
        cut.depth = nearest;
        cut.place = a.place + (b.place - a.place) * share;
        cut.corner.u = between(a.corner.u, b.corner.u);
        cut.corner.v = between(a.corner.v, b.corner.v);
        for (size_t c = 0; c < 4; ++c) cut.corner.color[c] = between(a.corner.color[c], b.corner.color[c]);
        kept[count++] = cut;
    }
    if (count < 3) return;
    // a fan of triangles, two of them per quad
    for (size_t i = 1; i + 1 < count; i += 2) {
        Corner* corner = room(texture, smoothing, 1, sampler);
        if (!corner) return;
        // The quad's triangles are its corners 0, 1, 2 and 2, 1, 3, so the fan's centre, kept[0],
        // stands second and belongs to both. With an odd count the last corner is repeated and the
        // second triangle has no area: five corners give 1, 0, 2, 3 and 3, 0, 4, 4.
        size_t fan[] = {i, 0, i + 1, std::min(i + 2, count - 1)};
        for (size_t c = 0; c < 4; ++c) {
            const Seen& seen = kept[fan[c]];
            // Perspective: a point 300 units from the centre at a depth of 1.5 appears 200 units
            // from it. The depth can't be 0 after clipping. Only then does the view lead to the
            // target's pixels.
            Point onStage = around.eye.center + seen.place * (1 / seen.depth);
            write(corner[c], around.view.apply(onStage), seen.depth, seen.corner);
        }
    }
}

void Painter::quad(Texture& texture, const Vertex (&corners)[4], Smoothing smoothing) {
    // The order that triangles() recognises as two halves with a common side, so this becomes one
    // quad.
    static constexpr uint16_t indices[] = {0, 1, 2, 2, 1, 3};
    triangles(texture, corners, indices, smoothing);
}

void Painter::triangles(Texture& texture, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
                        Smoothing smoothing) {
    const State& state = *_state;
    const Rect& source = texture._source;
    auto corner = [&](uint16_t index) {
        const Vertex& vertex = vertices[index];
        auto [u, v] = vertex.texture;
        // Turns the coordinates to the way the texture is stored. The shown top left 0, 0 reads
        // the stored top right 1, 0, as in ROTATED.
        if (texture._rotated) std::tie(u, v) = std::pair(1 - v, u);
        uint32_t tint = premultiplied(vertex.color, state.alpha * vertex.alpha, state.blend);
        Loose loose{state.matrix.apply(vertex.position),
                    (source.x + u * source.width) * 4,
                    (source.y + v * source.height) * 4,
                    {}};
        for (size_t i = 0; i < 4; ++i) loose.color[i] = float(tint >> (i * 8) & 255);
        return loose;
    };
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        uint16_t a = indices[i], b = indices[i + 1], c = indices[i + 2];
        // A triangle alone becomes a quad whose last corner is repeated, so that its second half
        // has no area.
        Loose corners[] = {corner(a), corner(b), corner(c), corner(c)};
        // join two triangles with a common side to one quad
        if (i + 5 < indices.size()) {
            uint16_t d = indices[i + 3], e = indices[i + 4], f = indices[i + 5];
            if (d == c && e == b) {
                corners[3] = corner(f);
                i += 3;
            } else if (d == a && e == c) {
                // The common side must lie between corners 1 and 2 of the quad. For 0, 1, 2 and 0,
                // 2, 3 the swap gives 1, 0, 2, 3, which is drawn as 1, 0, 2 and 2, 0, 3. The extra
                // step of `i` skips the second triangle.
                std::swap(corners[0], corners[1]);
                corners[3] = corner(f);
                i += 3;
            }
        }
        loose(texture, corners, smoothing);
    }
}

// --- the tree

inline Painter::State Painter::stateOf(const DisplayObject& child) const {
    // Combines the parent's state with the child's own values. A child with normal blending takes
    // over the parent's mode, so a mode set on a container reaches down to its children.
    const State& above = *_state;
    return {above.matrix * (child._state & DisplayObject::MATRIX_OLD ? child.newMatrix() : child._matrix),
            above.alpha * child._alpha, child._blendMode == BlendMode::normal ? above.blend : child._blendMode,
            above.around};
}

void Painter::child(DisplayObject& object) {
    if (!object._visible || object._alpha <= 0) return;
    State state = stateOf(object);
    if (object._state & DisplayObject::SPECIAL)
        special(object, state);
    else
        show(object, state);
}

void Painter::childInSight(DisplayObject& object) {
    if (!object._visible || object._alpha <= 0) return;
    // Unlike show(), this also checks changed containers. One that is skipped here keeps its
    // PICTURE_OLD mark, since nothing was painted.
    if (!(object._state & DisplayObject::CONTAINER) || inSight(object, stateOf(object))) child(object);
}

inline void Painter::show(DisplayObject& object, const State& state) {
    const State* above = std::exchange(_state, &state);
    uint8_t marks = object._state;
    // The mark is cleared before painting, so that a change made by paint() itself can set it
    // again. `marks` keeps the former value for the decision below.
    object._state = uint8_t(marks & ~DisplayObject::PICTURE_OLD);
    // only an unchanged container is checked for being in sight; for a changed one the check costs more than
    // painting
    bool resting =
        (marks & (DisplayObject::CONTAINER | DisplayObject::PICTURE_OLD)) == DisplayObject::CONTAINER;
    if (!resting || inSight(object, state)) object.paint(*this);
    _state = above;
}

bool Painter::inSight(const DisplayObject& object, const State& state) const {
    // Flat bounds say nothing about where a turned sprite ends up, so with any of them everything
    // is painted. The cast below needs a container; both callers check for that or skip the call.
    if (state.around->inSpace || Sprite3D::anyTurned()) return true;
    // union with the children, because a control's bounds can be smaller than its children, and some containers
    // have none
    Rect bounds = object.ownBounds().united(static_cast<const Sprite&>(object).Sprite::ownBounds());
    if (bounds.empty()) return true;
    // glows reach over the bounds
    float margin = 100 * state.around->unit;
    Rect area = state.matrix.apply(bounds), clip = _recording->clip.rect();
    return area.x < clip.right() + margin && area.right() > clip.x - margin &&
           area.y < clip.bottom() + margin && area.bottom() > clip.y - margin;
}

void Painter::special(DisplayObject& object, const State& state) {
    // An object that serves as a mask isn't drawn at its place in the tree. through() paints it by
    // calling show() directly, past this check.
    if (object._state & DisplayObject::MASKING) return;
    if (!(object._state & DisplayObject::TURNED)) return masked(object, state);

    // a turned Sprite3D starts a new plane
    const Surroundings& above = *state.around;
    Matrix parent = _state->matrix;
    Surroundings around = above;
    around.inSpace = true;
    // The sprite's own turn is applied first, then its parent's matrix. On a flat target that
    // matrix leads to pixels, so the inverse of the view takes it back to the stage.
    around.plane = (above.inSpace ? above.plane * Matrix3D(parent) : Matrix3D(above.view.inverse() * parent)) *
                   static_cast<Sprite3D&>(object).placeInSpace();
    around.density = above.inSpace ? above.density : above.unit;
    State own = state;
    // The new plane is the sprite's own space, so its content starts with the identity. `around`
    // lives on the stack and is valid until masked() returns.
    own.matrix = {};
    own.around = &around;
    masked(object, own);
}

// --- masks and filters

void Painter::masked(DisplayObject& object, const State& state) {
    DisplayObject* mask = object.mask();
    if (!mask) return filtered(object, state);
    Rect area = reach(object, state);
    // The mask is applied to the filter's result, so the area must include what the filter adds
    // outside the object. A pixel mask, in contrast, is applied before the filter and needs no
    // padding.
    if (Filter* filter = object.filter()) area = paddedOnPlane(*filter, area, state);
    through(object, *mask, object.maskInverted(), area, state, object._extras->maskedPicture,
            [&](const State& inner) { filtered(object, inner); });
}

void Painter::pixelMasked(DisplayObject& object, const State& state) {
    // filtered() passes on every object, also those without extras.
    DisplayObject* mask = object._extras ? object._extras->pixelMask.get() : nullptr;
    if (!mask) return show(object, state);
    through(object, *mask, object._extras->pixelMaskInverted, reach(object, state), state,
            object._extras->pixelMaskedPicture, [&](const State& inner) { show(object, inner); });
}

/// The area that an object covers on the plane.
Rect Painter::reach(const DisplayObject& object, const State& state) const {
    // the flat bounds of a container don't contain its turned sprites, so take the whole target
    if ((object._state & DisplayObject::CONTAINER) && !state.around->inSpace && Sprite3D::anyTurned())
        return {0, 0, float(_recording->width), float(_recording->height)};
    return state.matrix.apply(object.paintedBounds());
}

/// Calls `paint` and shows only what lies under the mask's pixels.
void Painter::through(DisplayObject& object, DisplayObject& mask, bool inverted, Rect area, const State& state,
                      std::unique_ptr<KeptPicture>& keeper, const std::function<void(const State&)>& paint) {
    const bool inSpace = state.around->inSpace;
    // A mask outside the tree is placed as if it were a child of the object.
    Matrix place = mask._parent ? mask.matrixTo(&object) : mask.matrix();
    Matrix shown = state.matrix * place;

    // an upright, opaque rectangle as mask only narrows the clip; the alpha counts for pixel masks only
    float opacity = object._extras->pixelMask == &mask ? mask._alpha : 1;
    // No rotation, or a quarter turn: either way the rectangle's edges stay parallel to the
    // pixels.
    bool upright =
        std::fabs(shown.b) + std::fabs(shown.c) < 1e-4f || std::fabs(shown.a) + std::fabs(shown.d) < 1e-4f;
    if (upright && !inverted && !inSpace && opacity >= 1 && mask.fillsBounds()) {
        keeper = nullptr;
        mask._state &= uint8_t(~DisplayObject::PICTURE_OLD);
        Rect window = shown.apply(mask.ownBounds());
        // Limited before rounding, because huge measures wouldn't fit into an int.
        auto pixel = [](float edge) { return int(std::lround(std::clamp(edge, -1e6f, 1e6f))); };
        PixelRect whole = _recording->clip;
        _recording->clip = whole.intersected(
            {pixel(window.x), pixel(window.y), pixel(window.right()), pixel(window.bottom())});
        // Sends the next quad through join(), which compares the clip. Otherwise it could land in
        // the open batch and be drawn with the old clip. The same is needed after the clip is put
        // back.
        _recording->serial = 0;
        if (!_recording->clip.empty()) paint(state);
        _recording->clip = whole;
        _recording->serial = 0;
        return;
    }

    if (!keeper) keeper = std::make_unique<KeptPicture>();
    KeptPicture& kept = *keeper;
    Point moved;
    if (!stillGood(kept, object, state, moved) || kept.place != place) {
        // Outside an ordinary mask nothing remains, so a smaller canvas will do. An inverted mask
        // keeps what lies outside it and needs the whole area.
        if (!inverted) area = area.intersected(shown.apply(mask.ownBounds()));
        renew(kept, state, area, [&] {
            kept.place = place;
            // Both layers use the same area and density, so their pixels coincide. renew() may
            // have narrowed `area` before this runs, which the reference passes on. The shape is
            // finished first, as it is stamped on the second layer.
            Layer shape = layer(area, state.around->density, [&] {
                State own = *_state;
                own.matrix = own.matrix * shown;
                own.alpha = opacity;
                show(mask, own);
            });
            return layer(area, state.around->density, [&] {
                State own = *_state;
                own.matrix = own.matrix * state.matrix;
                // Painted with full opacity and normal blending. The object's own alpha and mode
                // are applied once, when the finished picture is stamped.
                paint(own);
                stamp(shape, _state->matrix, *_state, inverted ? BlendMode::erase : CUT);
            });
        });
        moved = {};
    }
    stamp(kept, moved, state);
}

Rect Painter::paddedOnPlane(const Filter& filter, const Rect& area, const State& state) const {
    // filters measure in units of the stage
    float unit = state.around->inSpace ? 1 : state.around->unit;
    Rect padded = filter.padded({area.x / unit, area.y / unit, area.width / unit, area.height / unit});
    return {padded.x * unit, padded.y * unit, padded.width * unit, padded.height * unit};
}

void Painter::filtered(DisplayObject& object, const State& state) {
    Filter* filter = object.filter();
    if (!filter) return pixelMasked(object, state);

    // Counted even if the kept picture is used again, because renew() compares this number to
    // learn whether an outer picture contains filters.
    ++_filtered;
    if (!object._extras->filteredPicture) object._extras->filteredPicture = std::make_unique<KeptPicture>();
    KeptPicture& kept = *object._extras->filteredPicture;
    Point moved;
    if (!stillGood(kept, object, state, moved) || kept.filter != filter || kept.version != filter->version()) {
        kept.filter = filter;
        kept.version = filter->version();
        Rect area = paddedOnPlane(*filter, reach(object, state), state);
        renew(kept, state, area, [&] {
            float density = state.around->density * std::clamp(filter->resolution(), 0.05f, 2.f);
            Layer drawn = layer(area, density, [&] {
                State own = *_state;
                own.matrix = own.matrix * state.matrix;
                pixelMasked(object, own);
            });
            ++_statistics.filters;
            float unit = state.around->inSpace ? 1 : state.around->unit;
            // The canvas may be coarser than the screen or limited in size, so the real ratio is
            // calculated: 256 pixels for 512 of the target, at 2 of those per unit, give 1 pixel
            // per unit.
            drawn.canvas = filter->apply(*this, drawn.canvas, drawn.canvas->width() / drawn.area.width * unit);
            return drawn;
        });
        moved = {};
    }
    stamp(kept, moved, state);
    // Painted after the stamp, so that the object lies on top of the filter's result.
    if (filter->under()) pixelMasked(object, state);
}

/// True if the kept picture of an object can be shown again; `moved` is the object's movement since it was
/// drawn.
bool Painter::stillGood(KeptPicture& kept, const DisplayObject& object, const State& state,
                        Point& moved) const {
    const Matrix &now = state.matrix, &then = kept.matrix;
    moved = {now.tx - then.tx, now.ty - then.ty};
    bool same = now.a == then.a && now.b == then.b && now.c == then.c && now.d == then.d;
    // a moving picture may lie between two pixels; when it rests, it is drawn again to be sharp
    bool between = std::fabs(moved.x - std::round(moved.x)) + std::fabs(moved.y - std::round(moved.y)) > 0.02f;
    // Half a pixel away and still moving, the old picture is good enough. Half a pixel away with
    // the same matrix as last time means that it rests, so it is drawn again. `last` must
    // therefore be updated with every call, and callers ask this first.
    bool blurred = between && !state.around->inSpace && kept.last == now;
    kept.last = now;
    // Only a shift is allowed, since turning or scaling needs new pixels. A cut picture can't even
    // be shifted, because the part that comes into view was never drawn.
    return kept.texture && !lost(*kept.texture) && same && !blurred &&
           !(object._state & DisplayObject::PICTURE_OLD) &&
           (!kept.holdsFilters || kept.changes == Filter::_changes) &&
           (!kept.cut || (moved.x == 0 && moved.y == 0));
}

void Painter::renew(KeptPicture& kept, const State& state, Rect& area, const std::function<Layer()>& draw) {
    // Stays null if the area turns out to be empty or not finite; stamp() then draws nothing.
    kept.texture = nullptr;
    kept.matrix = state.matrix;
    kept.changes = Filter::_changes;
    kept.cut = false;
    if (!state.around->inSpace) {
        // of a picture larger than the target, draw only the visible part and a margin for blurred edges
        const float margin = 64 * state.around->unit;
        Rect seen{-margin, -margin, float(_recording->width) + 2 * margin,
                  float(_recording->height) + 2 * margin};
        // Only a picture wider or higher than the target with its margins is cut. Smaller ones are
        // drawn whole even if partly outside, so that they can move without being renewed.
        kept.cut = area.width > seen.width || area.height > seen.height;
        if (kept.cut) area = area.intersected(seen);
    }
    // data files may contain absurd measures
    if (area.empty() || !std::isfinite(area.x + area.y + area.width + area.height)) return;
    unsigned filtered = _filtered;
    // layer() reads its surroundings from `_state`, which may still be that of the object's
    // parent.
    const State* above = std::exchange(_state, &state);
    Layer drawn = draw();
    _state = above;
    kept.texture = drawn.canvas;
    kept.area = drawn.area;
    kept.holdsFilters = _filtered != filtered;
}

void Painter::stamp(const KeptPicture& kept, Point moved, const State& state) {
    if (!kept.texture) return;
    const Rect& area = kept.area;
    // The area is already measured on the plane, so the identity is the matrix. Alpha and blend
    // mode come from the object's state.
    stamp({kept.texture, {area.x + moved.x, area.y + moved.y, area.width, area.height}}, {}, state,
          state.blend);
}

/// Draws a part of the plane on a canvas that covers at least the area, in whole pixels. `paint` is called with
/// the plane's space and full opacity.
Painter::Layer Painter::layer(const Rect& area, float density, const std::function<void()>& paint) {
    const State& state = *_state;
    constexpr float largest = 4096;
    // Lowers the density until both sides fit: an area 5000 wide gets at most 0.8192. Divides by
    // the measures, so the area must not be empty.
    density = std::min({density, largest / area.width, largest / area.height});
    float left = std::floor(area.x * density + 0.001f), top = std::floor(area.y * density + 0.001f);
    // rounded up to steps of 32 pixels, so that a growing or moving picture reuses the same canvas
    auto steps = [](float pixels) {
        // 100 pixels become 128. One step above the limit is allowed, because moving the left edge
        // to a whole pixel can make the canvas slightly wider.
        return std::min(int(std::ceil(pixels / 32 - 0.001f)), int(largest) / 32 + 1) * 32;
    };
    int width = steps(area.right() * density - left), height = steps(area.bottom() * density - top);
    Layer made{canvas(width, height),
               {left / density, top / density, float(width) / density, float(height) / density}};

    Surroundings around;
    // Scales and then moves the area's corner to 0, 0. With a density of 2 and an area from 10,
    // `left` is 20 and the point 10 lands on 0.
    Matrix toCanvas{density, 0, 0, density, -left, -top};
    // A tilted plane is drawn flat here and gets its perspective when the layer is stamped. So its
    // units take the role of the stage for whatever is inside.
    around.view = state.around->inSpace ? toCanvas : toCanvas * state.around->view;
    around.eye = state.around->eye;
    around.unit = state.around->inSpace ? density : state.around->unit * density;
    State inner{toCanvas, 1, BlendMode::normal, &around};
    record(&made.canvas->storage(), width, height, [&] {
        _state = &inner;
        paint();
    });
    return made;
}

/// Draws a layer at its place; the matrix leads from the layer's plane to the current one.
void Painter::stamp(const Layer& layer, const Matrix& plane, const State& state, BlendMode blend) {
    State flat = state;
    flat.matrix = plane;
    flat.blend = blend;
    const State* above = std::exchange(_state, &flat);
    picture(*layer.canvas, layer.area);
    _state = above;
}

// --- targets

void Painter::record(Texture::Storage* target, int width, int height, const std::function<void()>& paint) {
    auto& spare = _backend->spare;
    // Recordings are reused for their memory. Nested calls each take their own, so the outer one
    // is left as it was until they return.
    std::unique_ptr<Recording> recording;
    if (spare.empty()) {
        recording = std::make_unique<Recording>();
    } else {
        recording = std::move(spare.back());
        spare.pop_back();
    }
    recording->target = target;
    recording->width = width;
    recording->height = height;
    recording->clip = {0, 0, width, height};
    recording->serial = 0;
    recording->used = 0;

    Recording* outer = std::exchange(_recording, recording.get());
    const State* above = _state;
    paint();
    _state = above;
    _recording = outer;
    // A nested recording is submitted before the outer one, which goes on collecting. So a canvas
    // has its content by the time the outer quads that show it are submitted.
    _backend->submit(*recording, _statistics);
    recording->batches.clear();
    // after an effect with ten thousand coins, free the memory once it was unused for 600 frames
    bool oversized = recording->capacity > 65536 && recording->used < recording->capacity / 8;
    // Counts uses in a row that filled less than an eighth; a single fuller one starts again from
    // 0. After the memory is freed, the capacity of 0 makes room() ask for new space.
    recording->oversized = oversized ? recording->oversized + 1 : 0;
    if (recording->oversized > 600) {
        recording->corners = nullptr;
        recording->capacity = 0;
    }
    spare.push_back(std::move(recording));
}

Ref<Texture> Painter::canvas(int width, int height) {
    return Ref<Texture>::adopt(new Texture(_backend->canvas(width, height)));
}

bool Painter::lost(const Texture& canvas) {
    const Texture::Storage& storage = canvas.storage();
    // A canvas that has neither a texture nor the mark for being blank has no content any more, so
    // stillGood() has its picture drawn again.
    return !storage.texture && !storage.blank;
}

void Painter::onto(Texture& canvas, const Matrix& matrix, const std::function<void()>& paint) {
    Texture::Storage& storage = canvas.storage();
    if (storage.disposed) return;
    Surroundings around;
    // The matrix serves as view and as first state, so the caller's space takes the place of the
    // stage.
    around.view = matrix;
    around.unit = std::sqrt(std::fabs(matrix.a * matrix.d - matrix.b * matrix.c));
    around.eye = Eye::over(nullptr);
    State state{matrix, 1, BlendMode::normal, &around};
    storage.shown = _backend->frame;
    record(&storage, storage.width, storage.height, [&] {
        _state = &state;
        paint();
    });
}

void Painter::expect(Texture& texture) { _backend->expect(texture._storage); }

void Painter::restore() { _backend->restore(); }

void Painter::clear(Texture& canvas, Color color, float alpha) {
    Texture::Storage& storage = canvas.storage();
    if (!storage.disposed) _backend->clear(&storage, storage.width, storage.height, color, alpha);
}

void Painter::pass(Texture& canvas, const Shader& shader, Texture& source, std::span<const float> values) {
    _backend->pass(canvas.storage(), shader, source.storage(), values);
}

void Painter::alone(DisplayObject& object, float alpha) {
    // The object's own matrix and visibility are ignored: it appears where the current state is.
    // It goes straight to masked(), so being a mask or turned doesn't matter either.
    State state = *_state;
    state.alpha *= alpha * object._alpha;
    if (object._blendMode != BlendMode::normal) state.blend = object._blendMode;
    masked(object, state);
}

void Painter::frame(int width, int height, std::span<Stage* const> stages) {
    _backend->tidy();
    _statistics = {};
    // The first stage gives the background for the whole screen; without stages it is black. The
    // null target stands for the screen.
    Color color = stages.empty() ? 0 : stages.front()->color();
    _backend->clear(nullptr, width, height, color, 1);
    record(nullptr, width, height, [&] {
        // Later stages cover earlier ones. Corners are calculated while painting, so the
        // surroundings needn't outlive their turn of the loop.
        for (Stage* stage : stages) {
            Surroundings around;
            around.view = stage->view();
            around.unit = stage->pixelsPerUnit();
            around.eye = Eye::over(stage);
            State state{around.view, 1, BlendMode::normal, &around};
            _state = &state;
            if (stage->visible()) alone(*stage);
        }
    });
}

Painter::Memory Painter::memory() const { return {_backend->textureBytes(), Texture::Storage::copies}; }

Bitmap Painter::read(Texture* canvas, int width, int height) {
    return _backend->read(canvas ? &canvas->storage() : nullptr, width, height);
}

}
