#pragma once
#include "scene/Text.h"

#include <array>
#include <deque>
#include <string_view>

namespace dunmire {

/// The scalable fonts of the device, under the names that the data uses. A letter is drawn once for each size
/// in which it is shown, onto pages that all texts share.
class Fonts::System {
public:
    struct File;

    /// A letter, whatever its size. Measures are those of size 1.
    struct Letter {
        File* file;           ///< null when no font is installed at all
        unsigned glyph;       ///< its number in the file
        unsigned place;       ///< its number among the letters that were asked for
        float advance = 0;    ///< to the next letter
        bool colored = false; ///< it has colours of its own: emoji
    };

    /// A font name with its weight and slant, and the fonts that step in for letters that it lacks.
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
        std::vector<File*> _files; ///< in the order in which they are asked for a letter
        /// The same for Chinese and Japanese: Korean fonts have some of their letters, which would stand out.
        std::vector<File*> _eastern;
        std::array<const Letter*, 128> _plain{};
        std::unordered_map<char32_t, const Letter*> _others;
    };
    Face& face(const std::string& name, bool bold = false, bool italic = false);
    /// Whether it is one of the device fonts that the data names.
    static bool named(std::string_view name);
    /// How much closer the second one stands.
    static float kerning(const Letter& left, const Letter& right);

    /// Whether a text with it needs more than one letter after the other: letters that join or combine, and
    /// those that run from right to left.
    static bool needsShaping(char32_t code);
    /// A letter in its place between others. Measures are those of size 1.
    struct Shaped {
        const Letter* letter;
        unsigned index;        ///< of its character in the text; some make several letters, some share one
        float advance, dx, dy; ///< to the next letter; from the pen, to the right and up
    };
    /// The letters of a line from left to right, whichever way they are read.
    std::vector<Shaped> shape(Face& face, std::u32string_view text);

    /// A letter as it was drawn for one size: a part of a page.
    struct Picture {
        Texture* page = nullptr; ///< null: nothing to see
        uint16_t x = 0, y = 0, width = 0, height = 0;
        int16_t left = 0, top = 0; ///< from the pen to its corner, in pixels
        bool drawn = false;
    };
    /// The letters of one file at one size.
    struct Strike {
        File* file;
        float pixels;
        int phases; ///< places between two pixels at which a letter can stand; small text needs them to be even
        std::vector<Picture> pictures;
    };
    static constexpr float LARGEST = 256; ///< larger text is drawn from this size
    Strike& strike(File& file, float pixels);
    const Picture& picture(Strike& strike, const Letter& letter, int phase) {
        size_t index = letter.place * size_t(strike.phases) + size_t(phase);
        return index < strike.pictures.size() && strike.pictures[index].drawn ? strike.pictures[index]
                                                                              : draw(strike, letter, phase);
    }

    /// Forgets all drawn letters.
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
    int _shelfX = 0, _shelfY = 0, _shelfHeight = 0; ///< where the last page goes on
};

}
