/*
 * Turns pictures, letters and tables into the game's content files and avoids repeating work whose
 * inputs are unchanged. Atlases and glyphs are placed on one sheet and zipped in memory together
 * with a text description of the regions. `paint` and `play` hand work to `make`, which compares a
 * stored mark and starts a task if it differs; `awaitPaint` must be called to collect the tasks
 * and their errors. A bundle gathers names and paths while its files are written, and `finish`
 * writes that list last.
 */
#include "content/Pack.h"

#include "base/Json.h"
#include "base/Utf8.h"
#include "content/Blocks.h"
#include "content/Figures.h"
#include "content/Sheet.h"

#include <fmt/format.h>
#include <zip.h>

#include <filesystem>
#include <fstream>
#include <numeric>
#include <set>
#include <sstream>
#include <stdexcept>

namespace dunmire::content {

// Builds a zip file in memory, with the entries in the order given.
std::string archive(const std::vector<std::pair<std::string, std::string>>& files) {
    zip_error_t error;
    zip_source_t* memory = zip_source_buffer_create(nullptr, 0, 0, &error);
    zip_t* archive = zip_open_from_source(memory, ZIP_CREATE | ZIP_TRUNCATE, &error);
    if (!archive) throw std::runtime_error("the zip library could not create an archive");
    // Closing the archive gives up its reference to the source. This extra one keeps the buffer
    // alive so that the bytes can be read back, and `zip_source_free` drops it at the end.
    zip_source_keep(memory);
    for (const auto& [name, content] : files) {
        // The last argument 0 leaves ownership with the caller: libzip does not free the content
        // and reads it only in `zip_close`, so `files` must stay unchanged until then.
        auto* source = zip_source_buffer(archive, content.data(), content.size(), 0);
        zip_int64_t at = zip_file_add(archive, name.c_str(), source, ZIP_FL_ENC_UTF_8);
        // a fixed date, so that equal content gives equal files
        zip_file_set_mtime(archive, zip_uint64_t(at), 1577836800, 0);
    }
    // The entries are compressed and written here, so the size can be taken only afterwards, by
    // seeking to the end.
    zip_close(archive);
    zip_source_open(memory);
    zip_source_seek(memory, 0, SEEK_END);
    std::string bytes(size_t(zip_source_tell(memory)), '\0');
    zip_source_seek(memory, 0, SEEK_SET);
    zip_source_read(memory, bytes.data(), bytes.size());
    zip_source_close(memory);
    zip_source_free(memory);
    return bytes;
}

std::string single(const Picture& picture) {
    return archive({{"picture.ctex", packed(picture.pixels(), picture.width(), picture.height())}});
}

// The name is copied into the map rather than moved, because the error message still needs it.
void Atlas::add(std::string name, Picture picture) {
    if (!_pictures.emplace(name, std::move(picture)).second)
        throw std::runtime_error("an atlas has two pictures named " + name);
}

// Writes one of two formats. Figures with bones get a plain region list and their JSON; everything
// else gets an XML list, plus a `_ske.json` file if there are figures. The placed entries point
// into `_pictures`, which must not change meanwhile.
std::string Atlas::pack(const std::string& name, const Value& figures) const {
    std::vector<Sheet::Placed> pictures;
    for (const auto& [region, picture] : _pictures) pictures.push_back({&region, &picture});
    // the region list of figures with bones has no field for trimmed edges
    const bool withBones = figures.has("bones");
    const Sheet sheet(std::move(pictures), !withBones);
    if (withBones) {
        std::string regions;
        for (const auto& placed : sheet.all())
            regions +=
                fmt::format("{} {} {} {} {}\n", placed.x, placed.y, placed.width, placed.height, *placed.name);
        return archive(
            {{name + ".ctex", sheet.file()}, {name + ".atlas", regions}, {name + ".json", toJson(figures)}});
    }
    std::string xml = fmt::format("<TextureAtlas imagePath=\"{}.ctex\">\n", name);
    for (const auto& placed : sheet.all()) {
        xml += fmt::format("  <SubTexture name=\"{}\" x=\"{}\" y=\"{}\" width=\"{}\" height=\"{}\"",
                           *placed.name, placed.x, placed.y, placed.width, placed.height);
        // The frame restores the untrimmed picture. If 10 empty columns were cut from the left of
        // a picture 100 wide, `frameX` is -10 and `frameWidth` 100.
        if (placed.trimmed())
            xml += fmt::format(" frameX=\"{}\" frameY=\"{}\" frameWidth=\"{}\" frameHeight=\"{}\"",
                               -placed.left, -placed.top, placed.picture->width(), placed.picture->height());
        xml += "/>\n";
    }
    std::vector<std::pair<std::string, std::string>> files{{name + ".ctex", sheet.file()},
                                                           {name + ".xml", xml + "</TextureAtlas>\n"}};
    if (!figures.isNone()) files.emplace_back(name + "_ske.json", toJson(figures));
    return archive(files);
}

// Paints each letter into its own picture, packs them all into one sheet, and describes them in a
// font file with offsets, advances and kerning.
std::string Glyphs::pack() const {
    // a letter's picture is larger than its place in the line by `margin`, for tails, swashes and shadows
    const int height = int(std::lround(lettering.size * 1.25 + lettering.outlineWidth * 2));
    // With size 40 and outline 4, the line is 58 high and the margin 24, so each letter is painted
    // 106 high before trimming.
    const int margin = int(std::ceil(lettering.size * 0.5 + lettering.outlineWidth));
    // script letters join: they stand as close as the font asks, and each has a face without the outline, which
    // the game draws above the neighbours' outlines
    const bool joins = lettering.title;
    constexpr double FINE = 16; // widths come in whole pixels, so they are measured in large letters
    Lettering large = lettering;
    large.size *= FINE;
    const Picture measure(8, 8);
    // Text of size 40 is measured at size 640, so the result comes in steps of a sixteenth of a
    // pixel.
    auto widthOf = [&](const std::string& text) { return measure.textWidth(text, large) / FINE; };
    struct Letter {
        char32_t code;
        double advance;
    };
    std::map<std::string, Letter> alphabet; // by the letter's own text
    std::map<std::string, Picture> pictures, faces;
    for (std::string_view rest = letters; !rest.empty();) {
        // `takeCharacter` moves `rest` past one character, which also drives the loop. The bytes
        // between the old and the new start are the letter's own UTF-8 text.
        const char* const start = rest.data();
        const char32_t letter = takeCharacter(rest);
        const std::string text(start, rest.data());
        // A space gets a fixed width and an empty picture. With size 40 and outline 4 in letters
        // that do not join, it advances by 11.2 + 3.2 = 14.4.
        const double advance = letter == ' ' ? lettering.size * 0.28 : widthOf(text);
        alphabet[text] = {letter, advance + (joins ? 0 : lettering.outlineWidth * 0.8)};
        auto paint = [&](Lettering look) {
            look.fromPen = true;
            Picture glyph(int(std::ceil(advance)) + 2 * margin, height + 2 * margin);
            if (letter != ' ') glyph.text(text, {double(margin), double(margin), 1e4, double(height)}, look);
            return glyph;
        };
        pictures.emplace(text, paint(lettering));
        Lettering plain = lettering;
        plain.outlineWidth = plain.shadow = 0;
        if (joins) faces.emplace(text, paint(plain));
    }
    std::vector<Sheet::Placed> places;
    for (const auto* some : {&pictures, &faces})
        for (const auto& [letter, picture] : *some) places.push_back({&letter, &picture});
    const Sheet sheet(std::move(places));
    std::string charRows, faceRows, kerningRows;
    // A letter and its face have the same name, so the picture's address decides which list the
    // row goes to. The offsets take the margin back out: with margin 24 and 20 columns trimmed at
    // the left, `xoffset` is -4, so the picture starts left of the pen.
    for (const auto& placed : sheet.all()) {
        const auto& [code, advance] = alphabet.at(*placed.name);
        (placed.picture == &pictures.at(*placed.name) ? charRows : faceRows) += fmt::format(
            "  <char id=\"{}\" x=\"{}\" y=\"{}\" width=\"{}\" height=\"{}\" xoffset=\"{}\" yoffset=\"{}\" "
            "xadvance=\"{:.2f}\" page=\"0\" chnl=\"15\"/>\n",
            uint32_t(code), placed.x, placed.y, placed.width, placed.height, placed.left - margin,
            placed.top - margin, advance);
    }
    // Tries each ordered pair, including a letter with itself, since the order of two letters
    // matters for kerning.
    for (const auto& [first, left] : alphabet) {
        for (const auto& [second, right] : alphabet) {
            if (!joins || first == " " || second == " ") continue;
            // The pair's width less both single advances is the kerning. This works because
            // joining letters have no outline share in their advance. Differences up to a fiftieth
            // of the size are dropped, so at size 40 only those above 0.8 pixels are written.
            const double closer = widthOf(first + second) - left.advance - right.advance;
            if (std::abs(closer) * 50 > lettering.size)
                kerningRows += fmt::format("  <kerning first=\"{}\" second=\"{}\" amount=\"{:.1f}\"/>\n",
                                           uint32_t(left.code), uint32_t(right.code), closer);
        }
    }
    const std::string xml = fmt::format(
        "<font>\n <info face=\"{0}\" size=\"{1}\" bold=\"0\" italic=\"0\" smooth=\"1\"/>\n"
        " <common lineHeight=\"{2}\" base=\"{1}\" scaleW=\"{3}\" scaleH=\"{4}\" pages=\"1\"/>\n"
        " <pages><page id=\"0\" file=\"{0}.ctex\"/></pages>\n"
        " <chars count=\"{5}\">\n{6} </chars>\n <faces>\n{7} </faces>\n <kernings>\n{8} </kernings>\n</font>\n",
        name, int(lettering.size), height, sheet.width(), sheet.height(), alphabet.size(), charRows, faceRows,
        kerningRows);
    return archive({{name + ".ctex", sheet.file()}, {name + ".fnt", xml}});
}

// Creates missing folders and replaces an existing file. Tasks started by `make` call this too, so
// it can run on several threads at once, and whatever it touches has to allow for that. The marks
// count towards `_bytes` as well.
void Pack::write(const std::string& path, const std::string& bytes) {
    std::filesystem::path file = std::filesystem::path(_folder) / path;
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << bytes;
    _bytes += bytes.size();
}

// A file that cannot be opened reads as empty. `make` relies on this: an absent mark never equals
// a new one, which always has text.
static std::string contentOf(const std::filesystem::path& file) {
    std::ostringstream content;
    content << std::ifstream(file, std::ios::binary).rdbuf();
    return content.str();
}

/// Hash of the source files on which all pictures, or all sounds, depend. What art_ files and fonts.cpp draw is
/// drawn each time.
static size_t toolsOf(const std::filesystem::path& sources, bool ofSounds) {
    const std::set<std::string> SOUNDS{"Music", "Orchestra", "Sound", "Styles", "sounds"};
    // Directory iteration has no defined order, so the set sorts the paths. Otherwise the same
    // sources could give another hash and all work would be repeated.
    std::set<std::filesystem::path> files;
    for (const auto& file : std::filesystem::directory_iterator(sources)) {
        // The stem has no extension, so a header and its source file are treated alike.
        const std::string name = file.path().stem();
        if (file.is_regular_file() && !name.starts_with("art") && name != "fonts" && name != "main" &&
            name != "Check" && name != "Calls" && SOUNDS.contains(name) == ofSounds)
            files.insert(file.path());
    }
    // The version of the figures counts for pictures only, so a new one leaves the sounds' marks
    // valid.
    std::string all = ofSounds ? "" : figures::version();
    for (const auto& file : files) all += contentOf(file);
    return std::hash<std::string>()(all);
}

Pack::Pack(std::string folder, const std::string& sources)
    : _folder(std::move(folder)), _brushes(toolsOf(sources, false)), _instruments(toolsOf(sources, true)) {}

void Pack::paint(const std::string& name, const std::string& source, std::function<void()> work) {
    make(name, _brushes, source, std::move(work));
}
void Pack::play(const std::string& name, const std::string& source, std::function<void()> work) {
    make(name, _instruments, source, std::move(work));
}

// Skips the work if the stored mark shows the same tools and the same source. `source` must
// therefore describe everything else the result depends on, or a change goes unnoticed. Names must
// differ between pieces of work, as each names a mark file. Deleting a mark forces its work to run
// again.
void Pack::make(const std::string& name, size_t tools, const std::string& source, std::function<void()> work) {
    const std::string mark = fmt::format("{:x} {:x}", tools, std::hash<std::string>()(source));
    const std::string path = ".painted/" + name;
    if (contentOf(std::filesystem::path(_folder) / path) == mark) return;
    // The task uses this pack through `this`, so the pack must outlive it. The other values are
    // copied or moved in, because `make` returns before the task ends.
    _work.push_back(std::async(std::launch::async, [this, path, mark, work = std::move(work)] {
        // Each task has its own thread, but only as many work at once as the semaphore admits.
        // `Release` gives the place back even if the work throws.
        _hands.acquire();
        struct Release {
            std::counting_semaphore<>& hands;
            ~Release() { hands.release(); }
        } release{_hands};
        // The mark is written only after the work has succeeded. If it throws, the old mark stays
        // and the next run tries again.
        work();
        write(path, mark);
    }));
}

// Empties the list first, so that later work can be added anew. `get` rethrows a task's exception;
// the remaining futures then wait for their tasks as they are destroyed, so none is still running
// when the exception reaches the caller.
void Pack::awaitPaint() {
    for (auto& work : std::exchange(_work, {})) work.get();
}

// Lists a path without writing a file, which allows several names for one file.
void Pack::Bundle::link(const std::string& name, const std::string& path) {
    if (_entries.has(name)) throw std::runtime_error(_path + " lists " + name + " twice");
    _entries.set(name, path);
}

// Links first, so that a duplicate name throws before anything is overwritten.
void Pack::Bundle::file(const std::string& name, const std::string& path, const std::string& bytes) {
    link(name, path);
    _pack.write(path, bytes);
}

// Puts the table in a folder named after the bundle: table `c` of `a/b.json` goes to `a/b/c.json`.
void Pack::Bundle::table(const std::string& name, const Value& table) {
    std::string folder = _path.substr(0, _path.rfind('.'));
    file(name, folder + "/" + name + ".json", toJson(table));
}

// Call this after the last entry is added, because later ones would not be in the written list.
void Pack::finish(Bundle& bundle) { write(bundle._path, toJson(bundle._entries)); }

}
