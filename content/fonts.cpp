/*
 * Describes each font of the game as a name, a lettering style and a set of letters, and puts it
 * as a file into the bundle that needs it. Small functions build the styles from a size, so that
 * outlines grow with the letters. The table in drawFonts() joins them with names and bundles, and
 * its loop packs one row after the other. A new font therefore needs only a new row, whose bundle
 * must already exist.
 */
#include "content/art.h"

#include <fmt/format.h>

namespace dunmire::content {

namespace {

/// The letters of texts and names.
std::string western() {
    std::string letters = "ÄÖÜßäöüÀÁÇÈÉÊÍÑÓÚàáâçèéêíîñóôúûø";
    // Adds the 95 printable ASCII characters, from the space to the tilde; 127 is a control
    // character.
    for (char letter = ' '; letter < 127; ++letter) letters += letter;
    return letters;
}

Lettering golden(double size) {
    return {
        .size = size, .fill = house::gold(), .outline = {0x3A1102}, .outlineWidth = size * 0.05, .shadow = 0.5};
}

Lettering plain(double size) { return {.size = size, .fill = 0xFFFFFF}; }

Lettering onButtons(double size) {
    return {
        .size = size, .fill = 0xFFFFFF, .outline = {0x1A0630, 0.5}, .outlineWidth = size * 0.06, .shadow = 0.4};
}

Lettering script(double size) {
    // Differs from golden() only in the title flag, so a change to the gold style also reaches
    // these fonts.
    Lettering lettering = golden(size);
    lettering.title = true;
    return lettering;
}

/// The style for large winning amounts.
Lettering celebrating(double size, const Gradient& fill, uint32_t outline) {
    return {.size = size, .fill = fill, .outline = {outline}, .outlineWidth = size * 0.09, .shadow = 0.7};
}

}

void drawFonts(Art& art) {
    // names by which layouts and code request the fonts; the text field tints white ones
    const std::pair<const char*, Glyphs> fonts[] = {
        {"preload", {"arial", plain(32), western()}},
        {"main", {"hobostd", script(64), western()}},
        {"main", {"button_font", onButtons(36), western()}},
        {"main", {"verdanaFont", plain(28), western()}},
        {"main", {"new_verdana", plain(28), western()}},
        {"main", {"cambria", plain(32), western()}},
        {"main", {"time_new_roman", plain(32), western()}},
        {"main", {"font_calibri(all)", plain(32), western()}},
        {"main", {"trade_winds", script(88), western()}},
        {"main", {"charlemagne_std", golden(36), western()}},
        {"main", {"charlemagne_std_72", golden(72)}},
        {"main", {"charlemagne_std_72_bold", golden(72)}},
        {"main", {"coin_font", golden(44)}},
        {"main", {"font_cambriaz0-9", golden(56)}},
        {"main", {"font_charlemagnestd-bold", celebrating(110, {0xFFFFFF, 0xFFD25A}, 0x4A0F6E)}},
        {"main", {"pop_ui_win_effect_Font", celebrating(110, {0xFFF6C0, 0xFFB020}, 0x5A1A02)}},
        {"main", {"pop_ui_bigwin_effect_Font", celebrating(120, {0xFFFFFF, 0xFFC83A}, 0xA0141E)}},
    };
    // The name serves twice, as the key in the bundle and as the file's name, so it must be unique
    // within its bundle and valid in a path.
    for (const auto& [bundle, font] : fonts) {
        art.bundles.at(bundle).file(font.name, fmt::format("{}font/{}.bf", Pack::LOAD_PATH, font.name),
                                    font.pack());
    }
}

}
