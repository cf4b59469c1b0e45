/*
 * Finds the picture of an emoji in a folder of image files and cuts off its transparent border.
 * open() indexes the folder by the code points in the file names, and find() turns its text into
 * the same kind of key. Before open(), or if the folder has no package.json, find() returns
 * nothing and version() is empty.
 */
#include "content/Figures.h"

#include <SDL_image.h>
#include <fmt/format.h>
#include <pango/pango.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

namespace dunmire::content::figures {

namespace {

std::string packageText;
std::map<std::string, std::string> files; ///< by code points, without U+FE0F

// Applied to file names and to requested emoji alike, so both spellings meet: 2764-fe0f and 2764
// both become 2764.
std::string withoutSelectors(std::string codes) {
    for (size_t at; (at = codes.find("-fe0f")) != codes.npos;) codes.erase(at, 5);
    return codes;
}

std::string codesOf(std::string_view emoji) {
    std::string codes;
    const char* end = emoji.data() + emoji.size();
    for (const char* at = emoji.data(); at < end; at = g_utf8_next_char(at))
        codes += fmt::format("{}{:04x}", codes.empty() ? "" : "-", g_utf8_get_char(at));
    return withoutSelectors(codes);
}

// Pixels with an alpha below 16 don't count. right and bottom are exclusive, so a single pixel at
// 3, 5 gives the box 3, 5, 1, 1. Without visible pixels the width is negative or 0, which find()
// tests.
Box ink(const Picture& picture) {
    int left = picture.width(), top = picture.height(), right = 0, bottom = 0;
    const uint32_t* pixel = picture.pixels();
    for (int y = 0; y < picture.height(); ++y) {
        for (int x = 0; x < picture.width(); ++x) {
            if (*pixel++ >> 24 < 16) continue;
            left = std::min(left, x), right = std::max(right, x + 1);
            top = std::min(top, y), bottom = std::max(bottom, y + 1);
        }
    }
    return {double(left), double(top), double(right - left), double(bottom - top)};
}

}

void open(const std::string& folder) {
    std::ifstream package(folder + "/package.json");
    if (!package) return;
    packageText = (std::ostringstream() << package.rdbuf()).str();
    for (const auto& file : std::filesystem::directory_iterator(folder + "/assets"))
        files.emplace(withoutSelectors(file.path().stem()), file.path());
}

std::string version() { return packageText; }

std::optional<Picture> find(std::string_view emoji) {
    const auto file = files.find(codesOf(emoji));
    if (file == files.end()) return {};
    SDL_Surface* loaded = IMG_Load(file->second.c_str());
    SDL_Surface* surface = loaded ? SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_ARGB8888, 0) : nullptr;
    SDL_FreeSurface(loaded);
    if (!surface) throw std::runtime_error(file->second + " is not a valid picture");
    Picture whole(surface->w, surface->h);
    SDL_PremultiplyAlpha(surface->w, surface->h, surface->format->format, surface->pixels, surface->pitch,
                         SDL_PIXELFORMAT_ARGB8888, whole.pixels(), surface->w * 4);
    whole.painted();
    SDL_FreeSurface(surface);
    const Box box = ink(whole);
    if (box.width <= 0) return {};
    Picture figure(int(box.width), int(box.height));
    // Moves the picture left and up by the border, so the visible part starts at 0, 0 and keeps
    // its scale.
    figure.picture(whole, {-box.x, -box.y, double(whole.width()), double(whole.height())});
    return figure;
}

}
