// The row of machines on the collections' screen. It follows a parabola, with the selected machine in the
// middle and the others smaller and darker. The outermost place on each side is invisible: machines appear and
// disappear there.

#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "datas/SlotSetting.h"
#include "kit/controls/ImageLoader.h"
#include "scene/Filter.h"
#include "views/scene/contexts/casino/slots/games/JackpotCollectionsContext.h"

namespace dunmire {

static std::string iconName(int offset) { return "icon_" + std::to_string(offset); }

/// Wraps an index, which may be negative, into the range of a list.
static int wrapped(int index, int size) { return (index % size + size) % size; }

Value JackpotCollectionsContext::iconSetting() const {
    return Qel::getDataRow("ui_common", "jackpotCollectionsConfig_" + _mode)["iconSelect"];
}

// With an amount of 5 this gives 5 / 2 + 1 = 3, so the row has places -3 to 3, and the two at the
// ends are the invisible ones.
int JackpotCollectionsContext::getCenter() const { return toInt32(iconSetting()["amount"]) / 2 + 1; }

Sprite* JackpotCollectionsContext::icons() const { return root()->child<Sprite>("selectSprite"); }

kit::ImageLoader* JackpotCollectionsContext::icon(int offset) const {
    return icons()->child<kit::ImageLoader>(iconName(offset));
}

Ref<kit::ImageLoader> JackpotCollectionsContext::createIcon(int offset) const {
    const Value setting = iconSetting();
    const Machines& machines = slotList();
    // The row is endless: with four machines, index 0 and offset -1 lead to machine 3, and a short
    // list repeats machines. The list must not be empty, since wrapped divides by its size.
    const SlotSetting& machine = *machines[size_t(wrapped(_selectIndex + offset, int(machines.size())))];
    const float width = float(toInt32(setting["width"])), height = float(toInt32(setting["height"])),
                curvature = float(setting.get<double>("curvature")),
                x = float(offset * toInt32(setting["gap"]) + toInt32(setting["x"]));
    auto icon = make<kit::ImageLoader>();
    icon->setName(iconName(offset));
    icon->setSize(width, height);
    icon->setPivot(width / 2, height / 2);
    // Each place from the middle takes off a fifth: 1, 0.8, 0.6 and so on. At offset 5 nothing
    // would be left.
    icon->setScale(1 - 0.2f * float(std::abs(offset)));
    // The x from the settings is already part of x, so it shifts the icons along the curve, while
    // y only moves the curve up or down.
    icon->setPosition(x, curvature * x * x + float(toInt32(setting["y"])));
    icon->setRotation(std::atan(2 * curvature * x)); // along the parabola
    return Qel::loadImage(machine.image(), icon);
}

void JackpotCollectionsContext::resetSelectIcon(int selectedIndex) {
    // A move still running would rename and insert icons in the row built below. Ending it also
    // skips its last line, so _moveType is cleared here; otherwise the arrows would stay locked.
    _moving.end();
    _moveType.clear();
    _selectIndex = selectedIndex;
    icons()->disposeAll();
    if (currentSlot()) {
        const int center = getCenter();
        // Offsets up to 0 are appended and positive ones put at the bottom. For a center of 3 the
        // order from the bottom is 3, 2, 1, -3, -2, -1, 0, which leaves the middle icon on top.
        for (int offset = -center; offset <= center; ++offset)
            icons()->insert(offset > 0 ? 0 : icons()->childCount(), createIcon(offset));
        setSlotIcon();
    }
    // setMode shows the parts that updateCollection hides again in an empty hall, so it has to
    // come first.
    setMode(_mode);
    updateCollection();
}

void JackpotCollectionsContext::setSlotIcon() {
    Sprite& row = *icons();
    if (auto* middle = icon(0)) {
        row.setIndex(middle, row.childCount() - 1);
        if (middle->filter()) {
            middle->setAlpha(1);
            middle->setFilter({});
        }
    }
    const int center = getCenter();
    for (int distance = 1; distance <= center; ++distance) {
        for (int offset : {distance, -distance}) {
            auto* icon = this->icon(offset);
            if (!icon) continue;
            // For a center of 3, distance 1 gives an alpha of about 0.67 and a brightness of
            // -0.17; distance 3 gives alpha 0.
            const float part = float(distance) / float(center);
            icon->setAlpha(1 - part);
            auto shade = make<ColorMatrixFilter>();
            shade->adjustBrightness(-part / 2);
            icon->setFilter(shade);
            // Nearer icons cover farther ones. With seven icons the middle one has index 6, and
            // the pairs at distances 1, 2 and 3 are put in at 5, 3 and 1.
            row.setIndex(icon, row.childCount() - size_t(2 * distance));
        }
    }
}

// --- the arrows

void JackpotCollectionsContext::arrow_onTouch(const char* moveType, Event& event) {
    const bool isBegun = static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::began;
    if (!isBegun || !_moveType.empty() || !currentSlot()) return;
    _moveType = moveType;
    const bool isLeft = _moveType == "left";
    // The left arrow slides the icons to the left, so the next machine in the list comes to the
    // middle; the right arrow brings the previous one.
    selectList_move(isLeft ? -getCenter() : getCenter(), isLeft ? 1 : -1);
}

void JackpotCollectionsContext::selectList_move(int start, int add) {
    Qel::soundManager().play("modern_collection_click");
    // The loop ends at the first offset without an icon, just past the far end of the row.
    for (int offset = start + add; auto* icon = this->icon(offset); offset += add) {
        const auto& place = *this->icon(offset - add);
        _moving.tween(icon,
                      {{"x", place.x()},
                       {"y", place.y()},
                       {"scaleX", place.scaleX()},
                       {"scaleY", place.scaleY()},
                       {"rotation", place.rotation()}},
                      {.seconds = 0.3, .ease = ease::outBack});
    }
    // The selection changes before the icons get their new names, so createIcon in move already
    // counts from the new middle.
    setSelectIndex(wrapped(_selectIndex + add, int(slotList().size())));
    _moving.run(move(start, add));
}

/// Gives the icons the names of their new places while they are still sliding.
Script JackpotCollectionsContext::move(int start, int add) {
    co_await seconds(0.2);
    int offset = start;
    // Starting at the end that leaves frees each name before the next icon takes it. For start -3
    // and add 1, the icon at -3 becomes -4 and is disposed below, the others become -3 to 2, and
    // the new icon is made at 3.
    for (; auto* icon = this->icon(offset); offset += add) icon->setName(iconName(offset - add));
    icons()->insert(0, createIcon(offset - add));
    if (auto* left = icon(start - add)) left->dispose();
    setSlotIcon();
    co_await seconds(0.3);
    // The arrows work again 0.5 seconds after the touch, when the slide of 0.3 seconds is over.
    _moveType.clear();
}

}
