#pragma once
#include "scene/Sprite.h"

namespace dunmire {

/// A transformation in space: x' = m[0] x + m[1] y + m[2] z + m[3], and so on for y and z. The stage is the
/// plane z = 0; z grows away from the eye.
struct Matrix3D {
    std::array<float, 12> m{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0};
    Matrix3D() = default;
    explicit Matrix3D(const Matrix& flat)
        : m{flat.a, flat.c, 0, flat.tx, flat.b, flat.d, 0, flat.ty, 0, 0, 1, 0} {}
    Matrix3D operator*(const Matrix3D& other) const; ///< applies `other` first, then this matrix
};

/// The position of the eye: in front of the stage's centre, moved by the stage's projection offset.
struct Eye {
    Point center;
    float distance = 1;
    static Eye over(const Stage* stage);
};

/// A container that can be moved in depth and turned about all three axes. Its children lie in its plane, or
/// are Sprite3D themselves. The order of the children decides which one is on top, not their depth.
class Sprite3D : public Sprite {
public:
    float z() const { return _z; }
    float rotationX() const { return _rotationX; }
    float rotationY() const { return _rotationY; }
    void setZ(float value) { turn(_z, value); }
    void setRotationX(float value) { turn(_rotationX, normalAngle(value)); }
    void setRotationY(float value) { turn(_rotationY, normalAngle(value)); }
    bool flat() const { return _z == 0 && _rotationX == 0 && _rotationY == 0; }

    /// The matrix from the own space to the parent's; the own plane is z = 0.
    Matrix3D placeInSpace() const;

    /// True if any Sprite3D is turned or moved in depth. If not, faster code is used.
    static bool anyTurned() { return turnedCount > 0; }
    /// seen() returns the stage position at which a point of an object's plane is seen; found() is its inverse.
    static Point seen(const DisplayObject& object, Point local);
    static Point found(const DisplayObject& object, Point global);

    ~Sprite3D() override;
    DisplayObject* hitTest(Point local) override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void turn(float& field, float value);
    static int turnedCount;
    float _z = 0, _rotationX = 0, _rotationY = 0;
};

}
