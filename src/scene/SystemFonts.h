#pragma once
#include "scene/Text.h"

#include <array>
#include <deque>
#include <string_view>

namespace dunmire {

/// The device's scalable fonts, by the names in the data files. A letter is drawn once for each size, on pages
/// that all texts share.
class Fonts::System {
public:
    struct File;

    /// A letter of any size. Measures are for size 1.
    struct Letter {
        File* file;           ///< null if no font is installed
        unsigned glyph;       ///< index of the letter in the font file
        unsigned place;       ///< index of the letter in Strike::pictures
        float advance = 0;    ///< distance to the next letter
        bool colored = false; ///< has its own colours, as emoji do
    };

    /// A font with weight and slant, and the fonts that replace it for missing letters.
    class Face {
    public:
        float ascent = 0.9f, descent = 0.25f, underline = 0.1f, thickness = 0.05f;
        const Letter& letter(char32_t code) {
            return code < _plain.size() && _plain[code] ? *_plain[code] : find(code);
        }

    private:
        friend class System;
        const Letter& find(char32_t code);
        System* _system = nullptr;
        std::string _family;
        bool _bold = false, _italic = false;
        std::vector<File*> _files; ///< searched in this order for a letter
        /// The files that are searched for Chinese and Japanese letters. They have their own list, because a
        /// Korean font in _files may contain some of these letters, which would look different.
        std::vector<File*> _eastern;
        std::array<const Letter*, 128> _plain{};
        std::unordered_map<char32_t, const Letter*> _others;
    };
    Face& face(const std::string& name, bool bold = false, bool italic = false);
    /// True if the name is a device font of the data files.
    static bool named(std::string_view name);
    /// The change of the distance between two letters, usually negative.
    static float kerning(const Letter& left, const Letter& right);

    /// True if a text with this character needs shaping: letters that join or combine, or are read from right
    /// to left.
    static bool needsShaping(char32_t code);
    /// A letter at its place in a shaped text. Measures are for size 1.
    struct Shaped {
        const Letter* letter;
        /// Index of the character in the text; a character can make several letters, and several characters one
        /// letter
        unsigned index;
        float advance, dx, dy; ///< distance to the next letter; offset from the pen, to the right and up
    };
    /// Shapes a line of text. The letters are in the order in which they are drawn, from left to right.
    std::vector<Shaped> shape(Face& face, std::u32string_view text);

    /// A letter drawn at one size: a rectangle of a page.
    struct Picture {
        Texture* page = nullptr; ///< null if the letter is invisible
        uint16_t x = 0, y = 0, width = 0, height = 0;
        int16_t left = 0, top = 0; ///< offset from the pen to the rectangle's corner, in pixels
        bool drawn = false;
    };
    /// The drawn letters of one font file at one size.
    struct Strike {
        File* file;
        float pixels;
        /// Number of positions within a pixel at which letters are drawn; small text needs several for even
        /// distances
        int phases;
        std::vector<Picture> pictures;
    };
    static constexpr float LARGEST = 256; ///< largest drawn size; larger text scales these letters
    Strike& strike(File& file, float pixels);
    const Picture& picture(Strike& strike, const Letter& letter, int phase) {
        size_t index = letter.place * size_t(strike.phases) + size_t(phase);
        return index < strike.pictures.size() && strike.pictures[index].drawn ? strike.pictures[index]
                                                                              : draw(strike, letter, phase);
    }

    /// Discards all drawn letters, because the GPU has lost the pages.
    void drawAnew();

    System();
    ~System();

private:
    struct Libraries;
    File* open(void* pattern, bool bold, bool italic);
    const Letter* letterOf(File& file, char32_t code);
    const Letter& glyphOf(File& file, unsigned glyph);
    const Picture& draw(Strike& strike, const Letter& letter, int phase);
    void place(Picture& picture, const Bitmap& bitmap);

    std::unique_ptr<Libraries> _libraries; ///< loaded with the first text
    std::map<std::string, std::unique_ptr<Face>, std::less<>> _faces;
    std::vector<std::unique_ptr<File>> _files;
    std::vector<Ref<Texture>> _pages;
    int _shelfX = 0, _shelfY = 0, _shelfHeight = 0; ///< where the next letter goes on the last page
};

}
