#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

namespace dunmire {

struct Point {
    float x = 0, y = 0;
    friend Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
    friend Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
    friend Point operator*(Point a, float f) { return {a.x * f, a.y * f}; }
    friend bool operator==(const Point&, const Point&) = default;
    float length() const { return std::hypot(x, y); }
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    float right() const { return x + width; }
    float bottom() const { return y + height; }
    Point center() const { return {x + width / 2, y + height / 2}; }
    bool empty() const { return width <= 0 || height <= 0; }
    bool contains(Point p) const { return p.x >= x && p.y >= y && p.x < right() && p.y < bottom(); }
    bool intersects(const Rect& r) const {
        return x < r.right() && r.x < right() && y < r.bottom() && r.y < bottom();
    }
    /// The smallest rectangle around both; an empty rectangle is ignored.
    Rect united(const Rect& r) const {
        if (empty()) return r;
        if (r.empty()) return *this;
        float left = std::min(x, r.x), top = std::min(y, r.y);
        return {left, top, std::max(right(), r.right()) - left, std::max(bottom(), r.bottom()) - top};
    }
    Rect intersected(const Rect& r) const {
        float left = std::max(x, r.x), top = std::max(y, r.y);
        return {left, top, std::max(0.f, std::min(right(), r.right()) - left),
                std::max(0.f, std::min(bottom(), r.bottom()) - top)};
    }
    friend bool operator==(const Rect&, const Rect&) = default;
};

/// x' = a x + c y + tx, y' = b x + d y + ty
struct Matrix {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    Point apply(Point p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    /// The product applies `m` first, then this matrix.
    Matrix operator*(const Matrix& m) const {
        return {a * m.a + c * m.b, b * m.a + d * m.b,        a * m.c + c * m.d,
                b * m.c + d * m.d, a * m.tx + c * m.ty + tx, b * m.tx + d * m.ty + ty};
    }
    /// True if the matrix has a scale of 0, so that nothing is visible.
    bool flat() const { return a * d - b * c == 0; }
    Matrix inverse() const {
        float determinant = a * d - b * c;
        if (determinant == 0) return {0, 0, 0, 0, 0, 0};
        float f = 1 / determinant;
        return {d * f, -b * f, -c * f, a * f, (c * ty - d * tx) * f, (b * tx - a * ty) * f};
    }
    /// The bounds of the transformed rectangle.
    Rect apply(const Rect& r) const {
        Point p[4] = {apply(Point{r.x, r.y}), apply(Point{r.right(), r.y}), apply(Point{r.x, r.bottom()}),
                      apply(Point{r.right(), r.bottom()})};
        auto [left, right] = std::minmax({p[0].x, p[1].x, p[2].x, p[3].x});
        auto [top, bottom] = std::minmax({p[0].y, p[1].y, p[2].y, p[3].y});
        return {left, top, right - left, bottom - top};
    }
    friend bool operator==(const Matrix&, const Matrix&) = default;
};

/// The equal angle from -pi to pi.
inline float normalAngle(float angle) {
    constexpr float pi = 3.14159265f;
    if (!(std::fabs(angle) < 10000)) return std::isfinite(angle) ? std::remainder(angle, 2 * pi) : 0;
    // adding and subtracting this number rounds to whole turns without a branch, which the CPU could not
    // predict
    constexpr float rounding = 12582912;
    float turns = (angle * (0.5f / pi) + rounding) - rounding;
    return std::clamp(angle - turns * 2 * pi, -pi, pi);
}

/// 0xRRGGBB
using Color = uint32_t;

}
