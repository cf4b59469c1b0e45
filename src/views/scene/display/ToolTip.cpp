/*
 * Builds a one-line hint or a panel about the player's level on a dark box, and keeps the box
 * within the width of the screen. setMsg() throws the old content away, builds the new one and
 * ends with setPosition(), which needs the finished box to know its width. Only the box moves, not
 * the tooltip itself, and the wanted corner is kept in _anchor for the next message.
 */
#include "views/scene/display/ToolTip.h"

#include "Qel.h"
#include "datas/LevelSetting.h"
#include "datas/UserData.h"
#include "orvo/engine/ORVO.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Engine.h"
#include "scene/Shapes.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "utils/textLength.h"
#include "views/scene/display/ToolTipId.h"

namespace dunmire {

namespace {

constexpr float LINE_HEIGHT = 40;
constexpr Color TEXT_COLOR = 0x00FA96, BOX_COLOR = 0x0A373C;

// Estimates the width instead of measuring it: a textLength() of 10 gives 150 pixels, or 300 in
// the zh_tw locale.
float widthOf(const std::string& text) {
    return float(textLength(text)) * (ORVO::locale() == "zh_tw" ? 30 : 15);
}

Ref<TextField> field(const std::string& text, const Rect& place, Align align = Align::center) {
    auto made = make<TextField>(place.width, place.height, text,
                                TextFormat{.size = 24, .color = TEXT_COLOR, .horizontal = align});
    made->setPosition(place.x, place.y);
    made->setAutoScale(true);
    Qel::setTextFieldHtmlString(*made);
    return made;
}

}

ToolTip::ToolTip(const std::string& message, Point anchor) : _anchor(anchor) {
    setTouchable(false);
    setMsg(message);
}

void ToolTip::setMsg(const std::string& message) {
    disposeAll();
    // An empty message leaves no child at all, so setPosition() then only remembers the anchor.
    if (message.empty()) return;
    const bool isPanel = message == ToolTipId::LEVEL;
    const float margin = isPanel ? 10 : 0; // a single line is centred in a field that is wider
    Ref<DisplayObject> content = isPanel ? createLevelPanel() : createText(message);
    content->setX(margin);
    auto& box = add<Sprite>();
    box.add<Quad>(content->width() + 2 * margin, content->height(), BOX_COLOR).setAlpha(0.94f);
    box.add(content);
    setPosition(_anchor);
}

void ToolTip::setPosition(Point anchor) {
    _anchor = anchor;
    if (childCount() == 0) return;
    DisplayObject& box = *child(size_t(0));
    const Sprite& layer = Qel::uiManager()->topLayer();
    const float first = layer.globalToLocal({0, 0}).x,
                last = layer.globalToLocal({Engine::current().stage().stageWidth(), 0}).x - box.width();
    // If the box is wider than the screen, `last` is less than `first`, and the outer max() lets
    // the left edge win. With `first` 0, `last` 800 and an anchor at 900, the box goes to 800. The
    // height is not limited.
    box.setPosition(std::max(first, std::min(anchor.x, last)), anchor.y);
}

Ref<DisplayObject> ToolTip::createText(const std::string& message) {
    return field(message, {0, 0, widthOf(message), LINE_HEIGHT});
}

/// The panel shows the reward of the present level, and the experience up to the next level, in hundreds.
Ref<DisplayObject> ToolTip::createLevelPanel() {
    const UserData& player = Qel::userData();
    const LevelSetting now(Qel::services(), player.level), next(Qel::services(), player.level + 1);
    const std::string bonus = Qel::getString(ToolTipId::LEVEL_BONUS),
                      exp = Qel::getString(ToolTipId::LEVEL_EXP);
    const float width = widthOf(bonus);
    auto panel = make<Sprite>();
    panel->add(field(Qel::getString(ToolTipId::LEVEL_UP), {0, 0, width + 20 + 200, LINE_HEIGHT}));
    panel->add(field(bonus, {0, 30, width, LINE_HEIGHT}, Align::start));
    panel->add(field(exp, {0, 55, widthOf(exp), LINE_HEIGHT}, Align::start));
    panel->add(
        field(NumberUtil::toCurrency(double(now.reward())), {width + 20, 30, 200, LINE_HEIGHT}, Align::end));
    // 12345 missing points show as 123, because the fraction is cut off. The field ends at width -
    // 10 + 230, the same right edge as the reward's width + 20 + 200.
    panel->add(field(NumberUtil::toCurrency(std::trunc((next.exp() - player.exp()) / 100), ""),
                     {width - 10, 55, 230, LINE_HEIGHT}, Align::end));
    return panel;
}

}
