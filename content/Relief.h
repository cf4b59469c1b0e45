#pragma once
#include "content/Picture.h"

#include <functional>
#include <string_view>

namespace dunmire::content {

struct Surface {
    double height = 0;
    uint32_t color = 0;
    double shine = 0.2;
    double reach = 30; ///< of a frame: the surface ends at this distance from the middle of the frame's width
    double glow = 0;   ///< light that the surface emits
};

/// Paints the surface that the function returns for each pixel, lit from above and slightly from the left.
/// Pixels without a surface stay unchanged.
void carve(Picture& picture, const Box& box,
           const std::function<Surface(double x, double y, double& cover)>& at);

/// The same shape in the same colours, made of "wood", "stone", "gold", "iron" or "cloth", with rounded edges.
Picture madeOf(std::string_view material, const Picture& shape);

}
