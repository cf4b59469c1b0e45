/*
 * Turns a text with a few tags into parts that point at their wording and name a format by index.
 * parseMarkup() walks through the text once and keeps a run of plain characters open between
 * `start` and `at`; a known entity or tag ends that run. readTag() decides whether a tag stands at
 * a place and how long it is, and applyFont() puts its attributes into a copied format. What can't
 * be read stays in the run as written. The parts hold views, so the parsed text must outlive them.
 */
#include "scene/Markup.h"

#include "base/Loose.h"

namespace dunmire {

namespace {

bool blank(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }

std::string lower(std::string_view text) {
    std::string result(text);
    for (char& c : result) {
        if (c >= 'A' && c <= 'Z') c = char(c + 32);
    }
    return result;
}

struct Tag {
    std::string name;
    bool closing = false;
    std::vector<std::pair<std::string, std::string>> attributes;
    size_t length = 0; ///< characters of the tag in the text; 0 if the text doesn't begin with a tag
};

/// Reads the tag at the beginning of the text.
Tag readTag(std::string_view text) {
    Tag tag;
    // The caller has already seen the '<' at 0, so reading starts behind it.
    size_t at = 1;
    auto skipBlanks = [&] {
        while (at < text.size() && blank(text[at])) ++at;
    };
    auto word = [&](std::string_view ends) {
        size_t start = at;
        while (at < text.size() && !blank(text[at]) && ends.find(text[at]) == ends.npos) ++at;
        return text.substr(start, at - start);
    };
    if (at < text.size() && text[at] == '/') {
        tag.closing = true;
        ++at;
    }
    tag.name = lower(word("/<>"));
    while (true) {
        skipBlanks();
        while (at < text.size() && text[at] == '/') ++at;
        skipBlanks();
        // Without a '>', or with another '<' before it, this is plain text. The empty Tag has
        // length 0, which tells the caller so.
        if (at >= text.size() || text[at] == '<') return {};
        if (text[at] == '>') break;
        std::string key = lower(word("=/<>"));
        skipBlanks();
        // An attribute needs a value, so "<b really>" is no tag and stays in the text.
        if (key.empty() || at >= text.size() || text[at] != '=') return {};
        ++at;
        skipBlanks();
        if (at >= text.size()) return {};
        std::string_view value;
        if (char quote = text[at]; quote == '"' || quote == '\'') {
            size_t end = text.find(quote, at + 1);
            if (end == text.npos) return {};
            value = text.substr(at + 1, end - at - 1);
            at = end + 1;
        } else {
            value = word("<>");
        }
        tag.attributes.emplace_back(std::move(key), value);
    }
    tag.length = at + 1;
    return tag;
}

constexpr std::pair<std::string_view, std::string_view> ENTITIES[] = {
    {"&lt;", "<"},   {"&gt;", ">"},  {"&amp;", "&"},       {"&quot;", "\""},
    {"&apos;", "'"}, {"&#39;", "'"}, {"&nbsp;", "\u00A0"},
};

void applyFont(const Tag& tag, TextFormat& format) {
    for (const auto& [key, value] : tag.attributes) {
        if (key == "face" && !value.empty()) format.font = value;
        if (key == "color" && value.size() == 7 && value[0] == '#') {
            if (auto color = parseNumber("0x" + value.substr(1))) format.color = Color(*color);
        }
        if (key == "size") {
            // With a present size of 12, "+2" gives 14 and "-2" gives 10. The plus is removed
            // before parsing, while the minus stays as the number's sign.
            bool relative = value.starts_with('+') || value.starts_with('-');
            if (auto size = parseNumber(value.starts_with('+') ? value.substr(1) : value))
                format.size = std::clamp(float(*size) + (relative ? format.size : 0), 1.f, 1000.f);
        }
    }
}

}

std::vector<StyledText> parseMarkup(std::string_view text, std::vector<TextFormat>& formats) {
    std::vector<StyledText> parts;
    struct Open {
        std::string name;
        size_t format; ///< index of the format that applies again after the closing tag
    };
    std::vector<Open> open;
    constexpr size_t deepest = 50;
    size_t format = 0, start = 0, at = 0;
    bool newParagraph = false;
    auto push = [&](std::string_view part) {
        // The break of a paragraph waits for the next part. So "</p><p>" gives one line break, and
        // a text neither begins nor ends with one because of <p>.
        if (std::exchange(newParagraph, false) && !parts.empty() && !parts.back().text.ends_with('\n'))
            parts.push_back({"\n", format});
        parts.push_back({part, format});
    };
    auto flush = [&](size_t next) {
        if (at > start) push(text.substr(start, at - start));
        at = start = next;
    };

    while (at < text.size()) {
        if (text[at] == '&') {
            auto rest = text.substr(at);
            auto entity = std::find_if(std::begin(ENTITIES), std::end(ENTITIES),
                                       [&](const auto& known) { return rest.starts_with(known.first); });
            if (entity == std::end(ENTITIES)) {
                // The '&' stays in the open run, because `start` doesn't move.
                ++at;
            } else {
                flush(at + entity->first.size());
                push(entity->second);
            }
            continue;
        }
        if (text[at] != '<') {
            ++at;
            continue;
        }
        Tag tag = readTag(text.substr(at));
        const std::string& name = tag.name;
        bool spans = name == "font" || name == "b" || name == "i" || name == "u" || name == "p";
        if (tag.length == 0 || (!spans && name != "br")) {
            // Passes just the '<', so that a tag right behind it is still found, as in "<<b>".
            ++at;
            continue;
        }
        flush(at + tag.length);
        if (name == "br") {
            push("\n");
            continue;
        }
        if (name == "p") newParagraph = true;
        if (tag.closing) {
            // a closing tag also closes the unclosed tags inside it
            auto opened =
                std::find_if(open.rbegin(), open.rend(), [&](const Open& o) { return o.name == name; });
            if (opened == open.rend()) continue;
            format = opened->format;
            // base() of a reverse iterator points one element further, hence prev(). With b, i and
            // u open, </i> erases i and u and returns to the format from before i.
            open.erase(std::prev(opened.base()), open.end());
            continue;
        }
        if (open.size() == deepest) continue;
        open.push_back({name, format});
        // A copy, because the push_back() below may move the formats in memory.
        TextFormat next = formats[format];
        if (name == "font") applyFont(tag, next);
        if (name == "b") next.bold = true;
        if (name == "i") next.italic = true;
        if (name == "u") next.underline = true;
        // <p>, or <b> inside <b>, changes nothing and keeps the present index.
        if (!(next == formats[format])) {
            formats.push_back(std::move(next));
            format = formats.size() - 1;
        }
    }
    flush(at);
    return parts;
}

}
