// Vectors, colours, rectangles and the matrix that places things on the screen.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace engine {

struct Vec2 {
  float x = 0, y = 0;
  Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
  Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
  Vec2 operator-() const { return {-x, -y}; }
  Vec2 operator*(float f) const { return {x * f, y * f}; }
  Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
  Vec2 operator/(float f) const { return {x / f, y / f}; }
  Vec2& operator+=(Vec2 o) { return *this = *this + o; }
  Vec2& operator-=(Vec2 o) { return *this = *this - o; }
  bool operator==(const Vec2&) const = default;
  float Length() const { return std::sqrt(x * x + y * y); }
};

struct Vec3 {
  float x = 0, y = 0, z = 0;
  Vec3() = default;
  Vec3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
  Vec3(Vec2 v, float z = 0) : x(v.x), y(v.y), z(z) {}
  Vec3 operator+(Vec3 o) const { return {x + o.x, y + o.y, z + o.z}; }
  Vec3 operator-(Vec3 o) const { return {x - o.x, y - o.y, z - o.z}; }
  Vec3 operator-() const { return {-x, -y, -z}; }
  Vec3 operator*(float f) const { return {x * f, y * f, z * f}; }
  Vec3 operator/(float f) const { return {x / f, y / f, z / f}; }
  Vec3& operator+=(Vec3 o) { return *this = *this + o; }
  bool operator==(const Vec3&) const = default;
  float Length() const { return std::sqrt(x * x + y * y + z * z); }
  Vec2 xy() const { return {x, y}; }
};

struct Color {
  float r = 1, g = 1, b = 1, a = 1;
  // 0xRRGGBB
  static Color Rgb(uint32_t rgb, float a = 1) {
    return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, a};
  }
  Color Alpha(float alpha) const { return {r, g, b, alpha}; }
  Color operator*(Color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
  bool operator==(const Color&) const = default;
};

// x and y are the lower left corner: y runs up.
struct Rect {
  float x = 0, y = 0, w = 0, h = 0;
  float right() const { return x + w; }
  float top() const { return y + h; }
  Vec2 min() const { return {x, y}; }
  Vec2 size() const { return {w, h}; }
  Vec2 center() const { return {x + w / 2, y + h / 2}; }
  bool Contains(Vec2 p) const { return p.x >= x && p.x < x + w && p.y >= y && p.y < y + h; }
  bool Overlaps(const Rect& o) const {
    return x < o.right() && o.x < right() && y < o.top() && o.y < top();
  }
  Rect Common(const Rect& o) const {
    float l = std::max(x, o.x), b = std::max(y, o.y);
    return {l, b, std::max(0.f, std::min(right(), o.right()) - l),
            std::max(0.f, std::min(top(), o.top()) - b)};
  }
  bool operator==(const Rect&) const = default;
};

// Margins in the order of the style sheets: top, right, bottom, left.
struct Edges {
  float top = 0, right = 0, bottom = 0, left = 0;
  bool operator==(const Edges&) const = default;
};

// Maps (x, y) to (a x + c y + x0, b x + d y + y0).
struct Matrix {
  float a = 1, b = 0, c = 0, d = 1, x0 = 0, y0 = 0;
  Vec2 operator*(Vec2 p) const { return {a * p.x + c * p.y + x0, b * p.x + d * p.y + y0}; }
  Matrix operator*(const Matrix& m) const {
    return {a * m.a + c * m.b, b * m.a + d * m.b,        a * m.c + c * m.d,
            b * m.c + d * m.d, a * m.x0 + c * m.y0 + x0, b * m.x0 + d * m.y0 + y0};
  }
  Matrix Inverse() const {
    float det = a * d - b * c;
    if (det == 0) return {0, 0, 0, 0, 0, 0};
    float k = 1 / det;
    return {d * k, -b * k, -c * k, a * k, (c * y0 - d * x0) * k, (b * x0 - a * y0) * k};
  }
  static Matrix Compose(Vec2 at, float degrees = 0, Vec2 scale = {1, 1}) {
    float r = degrees * 3.14159265358979f / 180, s = std::sin(r), k = std::cos(r);
    if (degrees == 0) s = 0, k = 1;
    return {k * scale.x, s * scale.x, -s * scale.y, k * scale.y, at.x, at.y};
  }
  bool operator==(const Matrix&) const = default;
};

}  // namespace engine
