/*
 * Chooses the pages of a pay table when a machine's data has none, and writes payouts on them. For
 * a page, fill goes through the text fields and asks symbolText what belongs in each, judging by
 * the field's name. A jackpot page then gets its sentences, with the pictures moved to follow the
 * text.
 */
#include "views/scene/contexts/casino/slots/games/PaytablePages.h"

#include "Qel.h"
#include "base/Loose.h"
#include "scene/Sprite.h"
#include "scene/Text.h"

namespace dunmire::Paytable {

// With 60 lines and a fullLineCount of 100 the pages have types 1, 2 and 3; with both at 60 they
// have types 4 and 5, which fill leaves as they are.
Value usualPages(int lines, int fullLineCount) {
    auto page = [](int number, int type) { return Value::object({{"page", number}, {"type", type}}); };
    if (fullLineCount <= lines) return Value::list({page(1, 4), page(2, 5)});
    Value pages = Value::list({page(1, PAYOUTS), page(2, 2)});
    if (lines > 50) pages.push(page(3, JACKPOT));
    return pages;
}

// "symbolText_3_5" splits into three parts and gives payouts[3][5]; "symbolText_12" splits into
// two and gives string 12.
Value symbolText(const std::string& name, const Value& payouts) {
    std::vector<std::string> parts(1);
    for (char c : name) {
        if (c == '_')
            parts.emplace_back();
        else
            parts.back() += c;
    }
    if (name.find("symbolText_") == name.npos) return {};
    auto number = [&](size_t part) { return toInt32(parts[part]); };
    if (parts.size() == 3) return toText(payouts[number(1)][number(2)]);
    if (parts.size() == 2) return Qel::getString(number(1));
    return {};
}

namespace {

void fillPayouts(Sprite& container, const Value& payouts) {
    for (const auto& child : container.children()) {
        auto* field = dynamic_cast<TextField*>(child.get());
        if (!field) continue;
        if (Value text = symbolText(field->name(), payouts); !text.isNone()) field->setText(text.text());
    }
}

/// "5 of these win the jackpot", with pictures between the two halves of the sentence.
void fillJackpot(Sprite& page) {
    for (int count : {5, 4, 3}) {
        const std::string number = std::to_string(count), row = "jackpotText_" + number;
        if (auto* first = page.child<TextField>(row + "_1"))
            first->setText(Qel::getStringAndCombine(1113, {count}));
        auto* second = page.child<TextField>(row + "_2");
        if (!second) continue;
        second->setAutoSize(TextField::AutoSize::horizontal);
        second->setText(Qel::getString(1114));
        // Read after the text is set, because the pictures are placed from the text's right end.
        const float end = second->x() + second->width();
        if (auto* jackpot = page.child("jackpot_" + number)) jackpot->setX(end + 10);
        if (auto* symbol = page.child("jackpot_symbol_" + number)) symbol->setX(end + 25);
    }
}

}

void fill(Sprite& page, int type, const Value& payouts) {
    if (type != PAYOUTS && type != JACKPOT) return;
    fillPayouts(page, payouts);
    // fillPayouts looks at direct children, so fields inside the group need their own pass.
    if (auto* group = page.child<Sprite>("payoutGroup")) fillPayouts(*group, payouts);
    if (type == JACKPOT) fillJackpot(page);
}

}
