/*
 * Places sprites in space and projects them onto the stage as seen by an eye in front of it.
 * Matrices are combined from an object up through its ancestors; seen() then maps a local point to
 * the stage, and found() reverses this for hit tests. While flat() holds, a sprite uses its
 * ordinary 2D matrix.
 */
#include "scene/Sprite3D.h"

#include "scene/Stage.h"

namespace dunmire {

// The number of existing sprites that aren't flat; turn() and the destructor keep it in balance.
int Sprite3D::turnedCount = 0;

// Applies `other` first. Rows have four values, the last being the translation; the fourth row is
// implied as 0, 0, 0, 1, so only column 3 adds this matrix's own translation.
Matrix3D Matrix3D::operator*(const Matrix3D& other) const {
    Matrix3D product;
    for (size_t row = 0; row < 12; row += 4) {
        for (size_t column = 0; column < 4; ++column) {
            product.m[row + column] = m[row] * other.m[column] + m[row + 1] * other.m[4 + column] +
                                      m[row + 2] * other.m[8 + column] + (column == 3 ? m[row + 3] : 0);
        }
    }
    return product;
}

Eye Eye::over(const Stage* stage) {
    float width = stage ? stage->stageWidth() : 960, height = stage ? stage->stageHeight() : 640;
    Point offset = stage ? stage->projectionOffset() : Point{};
    // the eye sees the stage's width at an angle of one radian
    return {Point{width / 2, height / 2} + offset, width / (2 * std::tan(0.5f))};
}

Sprite3D::~Sprite3D() {
    if (!flat()) --turnedCount;
}

// `field` must be a member that flat() reads, since the comparison before and after the assignment
// decides whether the count and TURNED change.
void Sprite3D::turn(float& field, float value) {
    if (field == value) return;
    bool was = flat();
    field = value;
    if (was != flat()) {
        turnedCount += was ? 1 : -1;
        _state = uint8_t(was ? _state | TURNED : _state & ~TURNED);
        updateSpecial();
    }
    invalidate();
}

Matrix3D Sprite3D::placeInSpace() const {
    auto turned = [](float angle, size_t from, size_t to) {
        Matrix3D turn;
        turn.m[from * 4 + from] = turn.m[to * 4 + to] = std::cos(angle);
        turn.m[to * 4 + from] = std::sin(angle);
        turn.m[from * 4 + to] = -std::sin(angle);
        return turn;
    };
    // `place` applies the rotation about z last, so it is removed from the flat matrix first
    Matrix shape = matrix();
    // The position is applied by `place` and the pivot by the last factor below, so keeping this
    // translation would count them twice.
    shape.tx = shape.ty = 0;
    Matrix back{std::cos(rotation()), -std::sin(rotation()), std::sin(rotation()), std::cos(rotation()), 0, 0};
    Matrix3D place;
    place.m[3] = x();
    place.m[7] = y();
    place.m[11] = _z;
    return place * turned(rotation(), 0, 1) * turned(_rotationY, 2, 0) * turned(_rotationX, 1, 2) *
           Matrix3D(back * shape) * Matrix3D(Matrix{1, 0, 0, 1, -pivotX(), -pivotY()});
}

namespace {

Matrix3D placeOnStage(const DisplayObject& object) {
    Matrix3D place;
    // Stops before the root, whose own matrix is left out. Ancestors are multiplied on the left,
    // so they apply after the object's placement.
    for (const DisplayObject* at = &object; at->parent(); at = at->parent()) {
        auto* solid = dynamic_cast<const Sprite3D*>(at);
        place = (solid && !solid->flat() ? solid->placeInSpace() : Matrix3D(at->matrix())) * place;
    }
    return place;
}

}

Point Sprite3D::seen(const DisplayObject& object, Point local) {
    auto m = placeOnStage(object).m;
    Eye eye = Eye::over(object.stage());
    // Depth is 1 on the stage's plane and 2 at one eye distance behind it, where a point 100 units
    // from the center appears at 50. The lower limit below avoids dividing by 0 at the eye.
    float depth = 1 + (m[8] * local.x + m[9] * local.y + m[11]) / eye.distance;
    Point place{m[0] * local.x + m[1] * local.y + m[3], m[4] * local.x + m[5] * local.y + m[7]};
    return eye.center + (place - eye.center) * (1 / std::max(depth, 0.001f));
}

Point Sprite3D::found(const DisplayObject& object, Point global) {
    auto m = placeOnStage(object).m;
    Eye eye = Eye::over(object.stage());
    // intersects the plane with the line from the eye through the point on the stage
    Point line = (global - eye.center) * (1 / eye.distance);
    // Maps a local point to its deviation from the line of sight, so the point sought is the one
    // mapped to zero. For an untransformed object this yields `global` itself.
    Matrix plane{m[0] - line.x * m[8],
                 m[4] - line.y * m[8],
                 m[1] - line.x * m[9],
                 m[5] - line.y * m[9],
                 m[3] - eye.center.x - line.x * (eye.distance + m[11]),
                 m[7] - eye.center.y - line.y * (eye.distance + m[11])};
    return plane.inverse().apply(Point{});
}

DisplayObject* Sprite3D::hitTest(Point local) {
    if (flat()) return Sprite::hitTest(local);
    // `local` was computed as if this sprite lay in its parent's plane
    Point above = matrix().apply(local);
    // Restores the stage position from the flat assumption, then finds the point on the turned
    // plane.
    return Sprite::hitTest(found(*this, parent() ? parent()->localToGlobal(above) : above));
}

const Class& Sprite3D::staticType() {
    static const Class type = [] {
        Class solid("scene.display.Sprite3D", &Sprite::staticType());
        solid.property<&Sprite3D::z, &Sprite3D::setZ>("z")
            .property<&Sprite3D::rotationX, &Sprite3D::setRotationX>("rotationX")
            .property<&Sprite3D::rotationY, &Sprite3D::setRotationY>("rotationY")
            .property<&Sprite3D::rotation, &Sprite3D::setRotation>("rotationZ");
        return solid;
    }();
    return type;
}

}
