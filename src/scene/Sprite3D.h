#pragma once
#include "scene/Sprite.h"

namespace dunmire {

/// A place and a direction in space: x' = m[0] x + m[1] y + m[2] z + m[3], and so on for y and z. Away from the
/// eye z grows; the stage lies at 0.
struct Matrix3D {
    std::array<float, 12> m{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0};
    Matrix3D() = default;
    explicit Matrix3D(const Matrix& flat)
        : m{flat.a, flat.c, 0, flat.tx, flat.b, flat.d, 0, flat.ty, 0, 0, 1, 0} {}
    Matrix3D operator*(const Matrix3D& other) const; ///< first the other, then this one
};

/// Where the eye stands: over the middle of the stage, moved by the stage's projection offset.
struct Eye {
    Point center;
    float distance = 1;
    static Eye over(const Stage* stage);
};

/// A container that can also stand at a depth and turn about all three axes; its children lie flat in it, or
/// are such containers themselves. Nearer ones do not cover farther ones by themselves: the order of the
/// children counts.
class Sprite3D : public Sprite {
public:
    float z() const { return _z; }
    float rotationX() const { return _rotationX; }
    float rotationY() const { return _rotationY; }
    void setZ(float value) { turn(_z, value); }
    void setRotationX(float value) { turn(_rotationX, normalAngle(value)); }
    void setRotationY(float value) { turn(_rotationY, normalAngle(value)); }
    bool flat() const { return _z == 0 && _rotationX == 0 && _rotationY == 0; }

    /// From the own space to the parent's; the own plane is z = 0.
    Matrix3D placeInSpace() const;

    /// Whether there is any that is not flat. As long as there is none, all is simple and fast.
    static bool anyTurned() { return turnedCount > 0; }
    /// Where a point of an object's own plane is seen on the stage, and which point of it is seen there.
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
