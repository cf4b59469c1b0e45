/*
 * Finds installed fonts with Fontconfig, measures and draws their letters with FreeType, shapes
 * connected scripts with Raqm, and collects the drawn pictures on texture pages. `Face::find`
 * turns a character code into a `Letter`, which belongs to one font file; `strike` chooses a size
 * of that file, `draw` renders the letter in it and `place` copies the result to a page.
 * Measurements are in units of the font size and stay valid, whereas pictures are lost when their
 * page is released. Shaping and drawing share each file's FreeType face, so `File::pixels` must
 * follow each size set on a scalable one.
 */
#include "scene/SystemFonts.h"

#include "base/Log.h"
#include "scene/RenderTexture.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <raqm.h>

namespace dunmire {

namespace {

constexpr int PAGE = 1024;
/// Limit, after which the oldest page is released; texts that still show it keep it alive
constexpr size_t PAGES = 6;

/// Font names of the data files, and the free fonts that replace them. Most texts get the typeface of the
/// game's pictures.
constexpr std::pair<std::string_view, const char*> DEVICE_FONTS[] = {
    {"verdana", "League Spartan"},
    {"arial", "League Spartan"},
    {"microsoft jhenghei", "League Spartan"},
    {"times new roman", "League Spartan"},
    {"courier new", "Liberation Mono"},
    {"courier", "Liberation Mono"},
    {"courer", "Liberation Mono"},
};

// Only `name` is changed to lower case, so the names in the table must be written in lower case.
// The whole name must match: "Arial" is found, "Arial Black" is not.
const char* familyOf(std::string_view name) {
    auto same = [](char a, char b) { return (a >= 'A' && a <= 'Z' ? a + 32 : a) == b; };
    for (auto [known, family] : DEVICE_FONTS) {
        if (std::equal(name.begin(), name.end(), known.begin(), known.end(), same)) return family;
    }
    return nullptr;
}

}

struct Fonts::System::File {
    std::string path;
    int index = 0;
    bool bold = false, italic = false; ///< must be simulated, because the font file is neither bold nor italic
    FT_Face face = nullptr;
    float pixels = 0; ///< the size that is set in `face`
    // By glyph number, not character code. Elements of an unordered_map keep their address when it
    // grows, so faces can hold pointers to the letters.
    std::unordered_map<unsigned, Letter> letters;
    std::deque<std::unique_ptr<Strike>> strikes;
};

struct Fonts::System::Libraries {
    FT_Library freeType = nullptr;
    FcConfig* config = FcInitLoadConfigAndFonts();
    Libraries() { FT_Init_FreeType(&freeType); }
    ~Libraries() {
        FT_Done_FreeType(freeType);
        if (config) FcConfigDestroy(config);
    }
};

Fonts::System::System() = default;
Fonts::System::~System() {
    // The faces must be closed before their FreeType library. This body runs before the members
    // are destroyed, `_libraries` among them.
    for (const auto& file : _files) FT_Done_Face(file->face);
}

bool Fonts::System::named(std::string_view name) { return familyOf(name); }

// --- finding letters

Fonts::System::Face& Fonts::System::face(const std::string& name, bool bold, bool italic) {
    const char* known = familyOf(name);
    std::string family = known ? known : name;
    // The key holds the replaced name, so "Arial" and "Verdana" share one face, "League Spartan",
    // and its bold form is "League Spartan/bold".
    auto& face = _faces[family + (bold ? "/bold" : "") + (italic ? "/italic" : "")];
    if (face) return *face;

    face = std::make_unique<Face>();
    face->_system = this;
    face->_family = family;
    face->_bold = bold;
    face->_italic = italic;
    // Looking for the space opens the face's first font file, from which the measurements below
    // are taken. Without one they keep their defaults.
    face->find(' ');
    if (face->_files.empty()) return *face;
    FT_Face first = face->_files.front()->face;
    // Fonts that consist only of bitmaps can have 0 here. FreeType's descender is negative below
    // the baseline, hence the changed sign: with 1000 units, 800 and -200 become 0.8 and 0.2.
    if (float em = first->units_per_EM) {
        face->ascent = float(first->ascender) / em;
        face->descent = -float(first->descender) / em;
        face->underline = -float(first->underline_position) / em;
        face->thickness = float(first->underline_thickness) / em;
    }
    return *face;
}

const Fonts::System::Letter& Fonts::System::Face::find(char32_t code) {
    if (auto known = _others.find(code); known != _others.end()) return *known->second;
    const Letter* letter = nullptr;
    // emoji are taken from an emoji font even if the text's own font has them
    const bool emoji = code >= 0x1F000 && code < 0x20000;
    const bool eastern = (code >= 0x2E80 && code < 0xAC00) || (code >= 0xF900 && code < 0xFB00);
    // Eastern letters have their own list, so that a file opened for them isn't tried for other
    // text, where its Latin letters would look out of place.
    std::vector<File*>& files = eastern ? _eastern : _files;
    for (size_t i = 0; i < files.size() && !letter && !emoji; ++i) letter = _system->letterOf(*files[i], code);

    if (!letter) {
        // search the installed fonts, the most similar first
        if (!_system->_libraries) _system->_libraries = std::make_unique<Libraries>();
        FcConfig* config = _system->_libraries->config;
        FcPattern* wanted = FcPatternCreate();
        if (emoji) FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>("Noto Color Emoji"));
        FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>(_family.c_str()));
        // Many Chinese characters share a code but differ in shape by region; the language puts
        // fonts with the Traditional forms first.
        if (eastern) FcPatternAddString(wanted, FC_LANG, reinterpret_cast<const FcChar8*>("zh-tw"));
        FcPatternAddInteger(wanted, FC_WEIGHT, _bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
        FcPatternAddInteger(wanted, FC_SLANT, _italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
        // Fontconfig needs both substitutions before it sorts: they add the configured
        // replacements and fill in the properties that the pattern leaves open.
        FcConfigSubstitute(config, wanted, FcMatchPattern);
        FcDefaultSubstitute(wanted);
        FcResult result;
        // FcTrue leaves out fonts that add no characters to those before them, which keeps the
        // list short.
        FcFontSet* sorted = FcFontSort(config, wanted, FcTrue, nullptr, &result);
        for (int i = 0; sorted && i < sorted->nfont && !letter; ++i) {
            FcPattern* candidate = sorted->fonts[i];
            FcCharSet* letters = nullptr;
            FcBool scalable = FcFalse;
            FcPatternGetBool(candidate, FC_SCALABLE, 0, &scalable);
            // The character set in the pattern is enough to reject a font, so files without the
            // letter needn't be opened.
            if (!scalable || FcPatternGetCharSet(candidate, FC_CHARSET, 0, &letters) != FcResultMatch ||
                !FcCharSetHasChar(letters, code))
                continue;
            if (File* file = _system->open(candidate, _bold, _italic)) {
                letter = _system->letterOf(*file, code);
                // `open` can return a file that is already listed. Files are kept in the order
                // found, so later letters try them before the installed fonts are searched again.
                if (letter && std::find(files.begin(), files.end(), file) == files.end()) files.push_back(file);
            }
        }
        if (sorted) FcFontSetDestroy(sorted);
        FcPatternDestroy(wanted);
        if (_files.empty()) logError("No font is installed, so texts in \"" + _family + "\" are invisible.");
    }
    if (!letter) {
        // use the font's box for missing letters
        static const Letter nothing{};
        letter = _files.empty() ? &nothing : _system->letterOf(*_files.front(), 0);
    }
    // Failures are stored as well, so the slow search runs once for each missing letter. `_plain`
    // repeats the low codes in an array that is indexed directly.
    _others[code] = letter;
    if (code < _plain.size()) _plain[code] = letter;
    return *letter;
}

Fonts::System::File* Fonts::System::open(void* pattern, bool bold, bool italic) {
    FcChar8* path = nullptr;
    int index = 0;
    FcPatternGetString(static_cast<FcPattern*>(pattern), FC_FILE, 0, &path);
    FcPatternGetInteger(static_cast<FcPattern*>(pattern), FC_INDEX, 0, &index);
    if (!path) return nullptr;
    FT_Face face = nullptr;
    std::string name = reinterpret_cast<const char*>(path);
    if (FT_New_Face(_libraries->freeType, name.c_str(), index, &face) != 0) return nullptr;
    // A style is simulated only if the file lacks it and has outlines to change. This comes before
    // the comparison below: a file that is bold itself gets `bold` = false, whether a bold or a
    // regular face asks, and is shared by both.
    bold = bold && !(face->style_flags & FT_STYLE_FLAG_BOLD) && FT_IS_SCALABLE(face);
    italic = italic && !(face->style_flags & FT_STYLE_FLAG_ITALIC) && FT_IS_SCALABLE(face);
    for (const auto& file : _files) {
        if (file->path == name && file->index == index && file->bold == bold && file->italic == italic) {
            // The face had to be opened to learn its style; the file found here has its own, so
            // this one is closed.
            FT_Done_Face(face);
            return file.get();
        }
    }
    auto file = std::make_unique<File>();
    file->path = name;
    file->index = index;
    file->bold = bold;
    file->italic = italic;
    file->face = face;
    _files.push_back(std::move(file));
    return _files.back().get();
}

/// Null if the font file lacks the letter. Code 0 is the box for missing letters.
const Fonts::System::Letter* Fonts::System::letterOf(File& file, char32_t code) {
    // FreeType returns glyph 0 for a character that the font lacks, and glyph 0 is also the box.
    // Only a request for code 0 may therefore return it.
    unsigned glyph = code ? FT_Get_Char_Index(file.face, code) : 0;
    return code && !glyph ? nullptr : &glyphOf(file, glyph);
}

const Fonts::System::Letter& Fonts::System::glyphOf(File& file, unsigned glyph) {
    if (auto known = file.letters.find(glyph); known != file.letters.end()) return known->second;

    // The last value is the letter's `place`, a running number within the file (0, 1, 2 and so
    // on), from which `draw` computes the index of its picture.
    Letter letter{&file, glyph, unsigned(file.letters.size())};
    if (FT_IS_SCALABLE(file.face)) {
        // Without scaling, the advance is in font units and doesn't depend on the size set in the
        // face: 1200 of 2000 units are 0.6.
        if (FT_Load_Glyph(file.face, glyph, FT_LOAD_NO_SCALE) == 0)
            letter.advance = float(file.face->glyph->metrics.horiAdvance) / float(file.face->units_per_EM);
        // `draw` thickens the outline by the same 1/32 of the font size.
        if (file.bold) letter.advance += 1 / 32.f;
    } else if (file.face->num_fixed_sizes > 0) {
        // A bitmap font has fixed sizes, and the first is used. Advance and `y_ppem` are both in
        // 1/64 pixel, so their quotient is again in units of the font size.
        FT_Select_Size(file.face, 0);
        letter.colored = true;
        if (FT_Load_Glyph(file.face, glyph, FT_LOAD_COLOR) == 0)
            letter.advance = float(file.face->glyph->advance.x) / float(file.face->available_sizes[0].y_ppem);
    }
    return file.letters.emplace(glyph, letter).first->second;
}

float Fonts::System::kerning(const Letter& left, const Letter& right) {
    // Kerning is defined only between glyphs of one font. The empty letter, used when no font is
    // found, has no file.
    if (left.file != right.file || !left.file || !FT_HAS_KERNING(left.file->face)) return 0;
    FT_Vector distance{};
    FT_Get_Kerning(left.file->face, left.glyph, right.glyph, FT_KERNING_UNSCALED, &distance);
    return float(distance.x) / float(left.file->face->units_per_EM);
}

// --- shaping of scripts whose letters depend on their neighbours

bool Fonts::System::needsShaping(char32_t code) {
    constexpr std::pair<char32_t, char32_t> SCRIPTS[] = {
        {0x300, 0x36F},     // combining accents
        {0x590, 0x109F},    // from Hebrew and Arabic to Burmese
        {0x1780, 0x18AF},   // Khmer and Mongolian
        {0xFB1D, 0xFDFF},   // presentation forms of Hebrew and Arabic letters
        {0xFE70, 0xFEFE},   //
        {0x10800, 0x10FFF}, // older and newer right-to-left scripts
        {0x1E800, 0x1EFFF}};
    // The first comparison spares plain Latin text the search through the ranges. Both ends of a
    // range belong to it.
    return code >= 0x300 && std::ranges::any_of(SCRIPTS, [code](const auto& script) {
               return code >= script.first && code <= script.second;
           });
}

// Returns one entry for each glyph, not for each character, because letters can merge or split. An
// empty result means that a font was missing or the layout failed.
std::vector<Fonts::System::Shaped> Fonts::System::shape(Face& face, std::u32string_view text) {
    constexpr unsigned EM = 1024; ///< the size at which letters are measured
    std::vector<File*> files;
    for (char32_t code : text) {
        // joiners only control how the letters beside them join, so they take the font of the letter before
        const bool mark = code == 0x200C || code == 0x200D;
        files.push_back(mark && !files.empty() ? files.back() : face.letter(code).file);
        if (!files.back()) return {};
    }
    std::unique_ptr<raqm_t, decltype(&raqm_destroy)> layout(raqm_create(), raqm_destroy);
    static_assert(sizeof(char32_t) == sizeof(uint32_t));
    // left to right, because names in other scripts stand in the game's own texts
    if (!layout || !raqm_set_text(layout.get(), reinterpret_cast<const uint32_t*>(text.data()), text.size()) ||
        !raqm_set_par_direction(layout.get(), RAQM_DIRECTION_LTR) ||
        !raqm_set_freetype_load_flags(layout.get(), FT_LOAD_NO_HINTING))
        return {};
    for (size_t i = 0; i < files.size(); ++i) {
        // Raqm measures with the size set in the face, so it must be set before the layout.
        // Recording it in `pixels` makes `draw` set its own size again afterwards.
        if (FT_IS_SCALABLE(files[i]->face) && files[i]->pixels != EM) {
            FT_Set_Char_Size(files[i]->face, 0, EM * 64, 0, 0);
            files[i]->pixels = EM;
        }
        // Each character gets its font separately, as neighbours can come from different files.
        raqm_set_freetype_face_range(layout.get(), files[i]->face, i, 1);
    }
    if (!raqm_layout(layout.get())) return {};

    size_t count = 0;
    const raqm_glyph_t* glyphs = raqm_get_glyphs(layout.get(), &count);
    std::vector<Shaped> shaped;
    for (const raqm_glyph_t& glyph : std::span(glyphs, count)) {
        constexpr float UNIT = EM * 64;
        // `cluster` is the index of the character in `text` from which the glyph came, and so also
        // the index of its file.
        File& file = *files[glyph.cluster];
        const Letter& letter = glyphOf(file, glyph.index);
        Shaped one{&letter, glyph.cluster, letter.advance, 0, 0};
        // Bitmap fonts were not set to the size EM, so their glyphs keep the advance from
        // `glyphOf` and no offset. For the others 65536 units are one font size: 32768 give 0.5.
        // Marks with no advance stay at 0 even in simulated bold.
        if (!letter.colored) {
            one.advance = float(glyph.x_advance) / UNIT + (file.bold && glyph.x_advance ? 1 / 32.f : 0);
            one.dx = float(glyph.x_offset) / UNIT;
            one.dy = float(glyph.y_offset) / UNIT;
        }
        shaped.push_back(one);
    }
    return shaped;
}

// --- drawing letters

Fonts::System::Strike& Fonts::System::strike(File& file, float pixels) {
    // round the size, so that invisibly different sizes share their letters
    float step = pixels < 48 ? 0.25f : 1;
    // Sizes below 48 go in steps of a quarter, larger ones in whole pixels: 17.1 becomes 17 and
    // 50.4 becomes 50.
    pixels = std::clamp(std::round(pixels / step) * step, 1.f, LARGEST);
    for (const auto& strike : file.strikes) {
        if (strike->pixels == pixels) return *strike;
    }
    // Small letters are drawn in up to four versions, each shifted by a quarter of a pixel, since
    // uneven gaps show most at small sizes.
    int phases = pixels < 32 ? 4 : 1;
    file.strikes.push_front(std::make_unique<Strike>(Strike{&file, pixels, phases, {}}));
    return *file.strikes.front();
}

const Fonts::System::Picture& Fonts::System::draw(Strike& strike, const Letter& letter, int phase) {
    // The versions of a letter lie side by side: place 5 with 4 phases and phase 2 is index 22.
    // The list grows in blocks of 64, so index 70 makes it 128 long; growing can move the pictures
    // and invalidate references to them.
    size_t index = letter.place * size_t(strike.phases) + size_t(phase);
    if (index >= strike.pictures.size()) strike.pictures.resize((index / 64 + 1) * 64);
    Picture picture;
    // Set even if nothing can be drawn, which tells an empty picture from one not yet tried.
    picture.drawn = true;
    File& file = *strike.file;
    FT_Face face = file.face;
    Bitmap bitmap;

    if (letter.colored) {
        // emoji exist only as one large bitmap, which is scaled down by averaging
        float size = float(face->available_sizes[0].y_ppem) / 64;
        if (FT_Select_Size(face, 0) == 0 &&
            FT_Load_Glyph(face, letter.glyph, FT_LOAD_COLOR | FT_LOAD_RENDER) == 0 &&
            face->glyph->bitmap.pixel_mode == FT_PIXEL_MODE_BGRA) {
            const FT_Bitmap& drawn = face->glyph->bitmap;
            // Only ever shrinks. A strike of 27.25 pixels from a bitmap of size 109 has the scale
            // 0.25, so pixel 1 of a row averages the columns 4 to 7.
            float scale = std::min(strike.pixels / size, 1.f);
            bitmap.width = int(std::ceil(float(drawn.width) * scale));
            bitmap.height = int(std::ceil(float(drawn.rows) * scale));
            for (int y = 0; y < bitmap.height; ++y) {
                for (int x = 0; x < bitmap.width; ++x) {
                    unsigned left = unsigned(float(x) / scale), top = unsigned(float(y) / scale);
                    unsigned right = std::min(unsigned(float(x + 1) / scale), drawn.width);
                    unsigned bottom = std::min(unsigned(float(y + 1) / scale), drawn.rows);
                    unsigned sum[4] = {}, count = 0;
                    for (unsigned row = top; row < bottom; ++row) {
                        for (unsigned column = left; column < right; ++column, ++count) {
                            const uint8_t* from = drawn.buffer + int(row) * drawn.pitch + column * 4;
                            for (int i = 0; i < 4; ++i) sum[i] += from[i];
                        }
                    }
                    // FreeType's order is blue, green, red, alpha, with colours multiplied by alpha
                    unsigned alpha = std::max(sum[3], 1u);
                    // Divides the colours by alpha: sums of 128 for both red and alpha give a red
                    // of 255. The maximum above avoids a division by zero in transparent places.
                    for (int i : {2, 1, 0})
                        bitmap.pixels.push_back(uint8_t(std::min(255u, sum[i] * 255 / alpha)));
                    bitmap.pixels.push_back(uint8_t(sum[3] / std::max(count, 1u)));
                }
            }
            picture.left = int16_t(std::lround(float(face->glyph->bitmap_left) * scale));
            // FreeType counts `bitmap_top` upwards from the baseline, `picture.top` counts
            // downwards.
            picture.top = int16_t(-std::lround(float(face->glyph->bitmap_top) * scale));
        }
        file.pixels = 0;
    } else {
        if (file.pixels != strike.pixels) {
            FT_Set_Char_Size(face, 0, FT_F26Dot6(strike.pixels * 64), 0, 0);
            file.pixels = strike.pixels;
        }
        // Embedded bitmaps are refused because the steps below need an outline. Light hinting fits
        // it to the pixel grid only vertically, so the horizontal shifts by phase keep their
        // effect.
        if (FT_Load_Glyph(face, letter.glyph, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) == 0 &&
            face->glyph->format == FT_GLYPH_FORMAT_OUTLINE) {
            FT_Outline* outline = &face->glyph->outline;
            // In 1/64 pixel: at 32 pixels the strength is 64, which is one pixel.
            if (file.bold) FT_Outline_Embolden(outline, FT_Pos(strike.pixels * 64 / 32));
            if (file.italic) {
                // In 16.16 fixed point, 0x3800 is 0.21875, so a point 100 above the baseline moves
                // about 22 to the right.
                FT_Matrix slant{0x10000, 0x3800, 0, 0x10000};
                FT_Outline_Transform(outline, &slant);
            }
            // Must happen before rendering, as it moves the outline by parts of a pixel: phase 1
            // of 4 is 16/64.
            FT_Outline_Translate(outline, phase * 64 / strike.phases, 0);
            if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) == 0) {
                const FT_Bitmap& drawn = face->glyph->bitmap;
                bitmap.width = int(drawn.width);
                bitmap.height = int(drawn.rows);
                // All pixels are white, and the loop replaces only alpha, with the coverage
                // FreeType computed.
                bitmap.pixels.assign(size_t(drawn.width) * drawn.rows * 4, 255);
                for (unsigned y = 0; y < drawn.rows; ++y) {
                    for (unsigned x = 0; x < drawn.width; ++x) {
                        bitmap.pixels[(y * drawn.width + x) * 4 + 3] =
                            drawn.buffer[int(y) * drawn.pitch + int(x)];
                    }
                }
                picture.left = int16_t(face->glyph->bitmap_left);
                picture.top = int16_t(-face->glyph->bitmap_top);
            }
        }
    }
    if (bitmap.width > 0 && bitmap.height > 0) place(picture, bitmap);
    // Stored last and by index, because `place` may blank older pictures in this same list when it
    // releases a page.
    return strike.pictures[index] = picture;
}

// Forgets pictures and pages but keeps files, letters and measurements, so layouts stay valid.
// References to strikes and pictures don't survive this call.
void Fonts::System::drawAnew() {
    for (const auto& file : _files) file->strikes.clear();
    _pages.clear();
    _shelfX = _shelfY = _shelfHeight = 0;
}

/// Copies a drawn letter to a page, with a border of one transparent pixel, so that its edges stay soft when it
/// is rotated or scaled.
void Fonts::System::place(Picture& picture, const Bitmap& bitmap) {
    int width = bitmap.width + 2, height = bitmap.height + 2;
    // Too large for a page even when it is empty; the picture then stays without one.
    if (width > PAGE || height > PAGE) return;
    // Letters stand side by side on shelves. When a row is full, the next begins below its tallest
    // letter. Only the newest page is filled.
    if (_shelfX + width > PAGE) {
        _shelfX = 0;
        _shelfY += _shelfHeight;
        _shelfHeight = 0;
    }
    if (_pages.empty() || _shelfY + height > PAGE) {
        if (_pages.size() == PAGES) {
            Texture* oldest = _pages.front().get();
            for (const auto& file : _files) {
                for (const auto& strike : file->strikes) {
                    for (Picture& drawn : strike->pictures) {
                        // Pictures hold plain pointers to their page, so they must be reset before
                        // it is released. This clears `drawn` as well, which marks them as not yet
                        // drawn.
                        if (drawn.page == oldest) drawn = {};
                    }
                }
            }
            _pages.erase(_pages.begin());
        }
        _pages.push_back(make<RenderTexture>(PAGE, PAGE));
        _shelfX = _shelfY = _shelfHeight = 0;
    }
    picture.page = _pages.back().get();
    // The vector starts as zeros, which makes the border transparent. A letter 10 pixels wide gets
    // rows of 12, so its first pixel is number 13: one row down and one column in.
    Bitmap bordered{width, height, std::vector<uint8_t>(size_t(width) * size_t(height) * 4)};
    for (int row = 0; row < bitmap.height; ++row)
        std::copy_n(&bitmap.pixels[size_t(row * bitmap.width) * 4], size_t(bitmap.width) * 4,
                    &bordered.pixels[(size_t(row + 1) * size_t(width) + 1) * 4]);
    picture.page->write(_shelfX, _shelfY, bordered);
    picture.x = uint16_t(_shelfX);
    picture.y = uint16_t(_shelfY);
    picture.width = uint16_t(width);
    picture.height = uint16_t(height);
    // The border moves the letter's own pixels by one, so the picture starts one further left and
    // up.
    --picture.left;
    --picture.top;
    _shelfX += width;
    _shelfHeight = std::max(_shelfHeight, height);
}

}
