/*
 * Fills the VIP screen from the player's level and points, and lets the player page through the
 * other levels. onOpened() shows the level and fills both lists before it connects the page
 * buttons and starts the moving lights. The place in the pages is not stored anywhere: next(),
 * back() and updateButtons() read it from the container's x, which is 0 while the player's own
 * level is in view, and from the page index of the two lists. Listeners and tweens are bound to
 * the scope `shown`, except the listener in openStore(), which is bound to `alive`.
 */
#include "views/scene/contexts/menu/VipInformationContext.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "kit/controls/Button.h"
#include "kit/controls/List.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "orvo/scene/ui/loading/ProgressBar.h"
#include "scene/Filter.h"
#include "scene/Shapes.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/menu/VipValues.h"
#include "views/scene/display/DisplayObjectUtil.h"

namespace dunmire {

namespace {

constexpr const char *LOWER = "vipList_l", *HIGHER = "vipList_h";

/// A level of a list, the promise of more to come, or an empty place.
class VipListRenderer : public kit::DefaultListItemRenderer {
public:
    VipListRenderer() {
        setItemHasLabel(false);
        // The row is built before there is any data, so that the item has a size from the start
        // and commitData() finds a content to fill.
        show("vipListData");
    }

protected:
    void commitData() override {
        // For a level, the head frame is added to the item itself and not to the row inside it. An
        // item with neither key hides its row but keeps its size, and so still takes up a place in
        // the list.
        if (data().has("level"))
            showVipValues(*_content, data().get<int>("level"), this);
        else if (data().has("comingSoon"))
            show("vipListData_comingSoon");
        else
            _content->setVisible(false);
    }

private:
    void show(const char* row) {
        if (_content) Qel::uiManager()->disposeInstance(_content);
        _content = Qel::uiManager()->createInstance<Sprite>("ui_common", row);
        // An empty sprite stands in for a row that can't be built, so `_content` is not null once
        // the constructor is done.
        if (!_content) _content = make<Sprite>();
        add(_content);
        setSize(_content->width(), _content->height());
    }
    Ref<Sprite> _content;
};

int pointsOf(int level) { return VipData(Qel::services(), level).points(); }

std::string grouped(double number) { return NumberUtil::toCurrency(number, ""); }

}

// Points are counted from the threshold of the current level. With thresholds of 100 and 300, a
// player with 150 points has 50 of 200, a part of 0.25, and 150 points missing.
VipProgress VipInformationContext::progress(int level, int points) {
    const VipData vip(Qel::services(), level);
    if (vip.isVipLevelMax(level)) {
        // There is no next level to measure against, so the step that led to this level is shown
        // as complete: thresholds of 300 and 700 give 400 of 400. Level 0 has no step below it and
        // gives 0 of 0. `part` and `missing` keep their defaults, 1 and 0.
        const int span = level > 0 ? pointsOf(level) - pointsOf(level - 1) : 0;
        return {.points = span, .span = span};
    }
    // If two levels have the same threshold the span is 0, and the part is then set to 0 instead
    // of dividing by it.
    const int base = pointsOf(level), span = pointsOf(level + 1) - base;
    return {.points = points - base,
            .span = span,
            .part = span > 0 ? double(points - base) / span : 0,
            .missing = pointsOf(level + 1) - points};
}

// --- its parts

Sprite* VipInformationContext::userInfo() const {
    return root() ? root()->child<Sprite>("userVIPInfo") : nullptr;
}
kit::Button* VipInformationContext::button(const char* name) const {
    return root() ? root()->child<kit::Button>(name) : nullptr;
}
Sprite* VipInformationContext::container() const {
    auto* window = root() ? root()->child<Sprite>("listSprite") : nullptr;
    return window ? window->child<Sprite>("container") : nullptr;
}
kit::List* VipInformationContext::list(const char* name) const {
    return container() ? container()->child<kit::List>(name) : nullptr;
}

// --- opening

void VipInformationContext::onOpened() {
    // list() goes through root() and container(), so this check covers these two as well for the
    // methods that are called from here on.
    if (!userInfo() || !list(LOWER) || !list(HIGHER)) return;
    showLevel();
    shown.on(*button("nextButton"), SceneEvent::TRIGGERED, [this](Event&) { next(); });
    shown.on(*button("backButton"), SceneEvent::TRIGGERED, [this](Event&) { back(); });
    if (auto* store = userInfo()->child("storeButton"))
        shown.on(*store, SceneEvent::TRIGGERED, [this](Event&) { openStore(); });
    startVipLogo(root());
    glowStore();
    // The bar has its value from showLevel(), so this must come after it. An empty bar has its
    // light hidden, and nothing needs to move.
    if (auto* bar = userInfo()->child<ProgressBar>("pointsBar"); bar && bar->value() > 0) moveLight();
}

void VipInformationContext::showLevel() {
    const VipData vip = Qel::vipData();
    const int level = Qel::userData().vip();
    const VipProgress progress = VipInformationContext::progress(level, Qel::userData().vipPoints());
    const bool isHighest = level >= vip.maxLevel();
    if (isHighest) {
        // At the highest level the hint about the next one is hidden, and the player's block takes
        // its height on the screen from a layout row of its own.
        const Value place = Qel::getDataRow("ui_common", "vipMaxInfoPoint");
        userInfo()->setY(float(place.get<double>("y")));
    }
    button("nextButton")->setEnabled(!isHighest);
    button("backButton")->setEnabled(level > 0);
    DisplayObjectUtil::setText(userInfo(), "levelText", std::to_string(level));
    showPoints(progress);

    auto* next = root()->child<Sprite>("nextNeedText");
    DisplayObjectUtil::setVisible(root(), "nextNeedText", !isHighest && level < vip.vipMax());
    DisplayObjectUtil::setText(next, "levelText", std::to_string(level + 1));
    DisplayObjectUtil::setText(next, "points", grouped(progress.missing));
    auto outline = make<GlowFilter>(0x000000, 2.f, 0.5f, 0.5f);
    DisplayObjectUtil::setFilter(next, outline);
    DisplayObjectUtil::setFilter(userInfo()->child("levelText"), outline);

    if (auto* values = container()->child<Sprite>("vipValue")) showVipValues(*values, level);
    auto glow = make<GlowFilter>(0x03FBEC, 1.f, 3.f);
    const auto* labels = root()->child<Sprite>("vipItem");
    for (int i = 1; labels && i <= 6; ++i)
        DisplayObjectUtil::setFilter(labels->child(fmt::format("item_{}", i)), glow);
    showLists();
}

/// Shows the points. The light runs over the filled part of the bar only.
void VipInformationContext::showPoints(const VipProgress& progress) {
    Sprite& info = *userInfo();
    DisplayObjectUtil::setText(&info, "pointsText", grouped(progress.points) + "/" + grouped(progress.span));
    DisplayObjectUtil::setFilter(info.child("pointsText"), make<GlowFilter>(0x0A373C, 2.f, 0.f));
    auto* bar = info.child<ProgressBar>("pointsBar");
    if (!bar) return;
    bar->setValue(progress.part);
    DisplayObject* light = info.child("lightSprite");
    if (!light) return;
    light->setVisible(bar->value() > 0);
    // The mask leaves at least a tenth of the bar open to the light: on a bar 200 wide, a value of
    // 0.5 gives a mask 100 wide, and 0.02 gives one of 20 and not 4.
    light->setMask(make<Quad>(float(bar->width() * std::max(bar->value(), 0.1)), float(bar->height())));
}

void VipInformationContext::showLists() {
    const int level = Qel::userData().vip(), highest = Qel::vipData().maxLevel();
    // Puts the levels `from` to `to` into a list. At level 3 the lower list holds an empty place
    // and the levels 0, 1 and 2; at level 4 it holds 0 to 3 with no empty place. At level 0 its
    // range is 0 to -1 and it stays empty, while at the highest level the higher list holds only
    // the promise of more.
    auto fill = [&](const char* name, int from, int to) {
        kit::List& list = *this->list(name);
        Value levels = Value::list();
        // an odd number of levels begins with an empty place, so that the last level lies next to the player's
        // own
        if (from == 0 && to % 2 == 0) levels.push(Value::object());
        for (int i = from; i <= to; ++i) levels.push(Value::object({{"level", i}}));
        if (from > 0 && from > to) levels.push(Value::object({{"comingSoon", true}}));
        if (list.layout()) list.layout()->setUseVirtualLayout(false);
        list.setRendererType<VipListRenderer>();
        list.setDataProvider(make<kit::ListCollection>(levels));
        // The list is laid out at once, because the calls of scrollToPage() below need its pages.
        list.validate();
        shown.on(list, SceneEvent::SCROLL_COMPLETE, [this](Event&) { updateButtons(); });
    };
    fill(LOWER, 0, level - 1);
    fill(HIGHER, level + 1, highest);
    list(HIGHER)->scrollToPage(0, 0);
    list(LOWER)->scrollToPage(level, 0);
    container()->setX(0);
}

// --- what moves

void VipInformationContext::moveLight() {
    constexpr float END = 230;
    auto* window = userInfo()->child<Sprite>("lightSprite");
    auto* light = window ? window->child<Sprite>("light") : nullptr;
    if (!light) return;
    // Even corners are on the left and odd ones on the right. The left quad thus rises from clear
    // to opaque and the right one falls back to clear, which gives the light two soft ends.
    for (const auto& [name, first] : {std::pair{"left", 0.f}, {"right", 1.f}}) {
        auto* quad = light->child<Quad>(name);
        for (int corner = 0; quad && corner < 4; ++corner)
            quad->setVertexAlpha(corner, corner % 2 == 0 ? first : 1 - first);
    }
    // The run begins with the light just outside the left edge of its window.
    light->setX(-light->width());
    shown.tween(light, {{"x", END}}, {.seconds = 2.5, .repeat = 0});
}

/// Fades between two glows, again and again.
void VipInformationContext::glowStore(bool isFirst) {
    // The two glows swap parts on each round. The second starts to appear at 0.5 s, while the
    // first is still fading until 1 s; at 1.5 s the round ends and the next call fades out the
    // glow that has just appeared.
    DisplayObject *out = userInfo()->child(isFirst ? "storeButton_glow_1" : "storeButton_glow_2"),
                  *in = userInfo()->child(isFirst ? "storeButton_glow_2" : "storeButton_glow_1");
    if (!out || !in) return;
    in->setAlpha(0);
    shown.tween(out, {{"alpha", 0}}, {.seconds = 1});
    shown.tween(in, {{"alpha", 1}},
                {.seconds = 1, .delay = 0.5, .onComplete = [this, isFirst] { glowStore(!isFirst); }});
}

/// Opens the store. This screen closes meanwhile, and is disposed of with the store.
void VipInformationContext::openStore() {
    Qel::soundManager().play(SoundName::CLICK);
    ContextManager& contexts = Qel::contextManager();
    contexts.close(ContextName::VIP_INFORMATION);
    // Whether the store did open is read from the manager afterwards. Without a store there would
    // be no DISPOSE_COMPLETED to wait for, so this screen is then disposed of straight away.
    Console::callCommand(CommandName::SHOW_BUY);
    // while a machine turns the store does not open
    if (!contexts.hasContext(ContextName::CREDIT)) return contexts.dispose(ContextName::VIP_INFORMATION);
    // Bound to `alive` and not to `shown`, since it must still be heard after this screen has
    // closed. Other contexts send the same event, so the name is compared.
    alive.on(contexts, UIEvent::DISPOSE_COMPLETED, [](Event& event) {
        if (event.data().text() == ContextName::CREDIT)
            Qel::contextManager().dispose(ContextName::VIP_INFORMATION);
    });
}

// --- pages

void VipInformationContext::slide(float x, double seconds) {
    // The buttons are updated only at the end, because updateButtons() compares x with 0 and would
    // take any point on the way for the lower levels.
    shown.tween(container(), {{"x", x}}, {.seconds = seconds, .onComplete = [this] { updateButtons(); }});
}

// Goes through the lower list page by page, then slides to the player's own level, then goes
// through the higher list. The higher list is put back on its first page during the slide, so that
// the way on starts next to the player's level.
void VipInformationContext::next() {
    kit::List &lower = *list(LOWER), &higher = *list(HIGHER);
    const bool isAtOwn = container()->x() == 0;
    if (!isAtOwn && lower.horizontalPageIndex() < lower.horizontalPageCount() - 1)
        return lower.scrollToPage(lower.horizontalPageIndex() + 1, 0, 0.5);
    if (!isAtOwn) {
        slide(0, 0.3);
        higher.scrollToPage(0, 0);
    } else if (higher.horizontalPageIndex() < higher.horizontalPageCount() - 1) {
        higher.scrollToPage(higher.horizontalPageIndex() + 1, 0, 0.5);
    }
}

// The way of next() in reverse: the higher list back to its first page, then a slide to the lower
// list, then its pages. The slide moves the container left by the lower list's own x, which brings
// that list to where x 0 was, and opens it on its last page, the one nearest to the player's
// level.
void VipInformationContext::back() {
    kit::List &lower = *list(LOWER), &higher = *list(HIGHER);
    if (higher.horizontalPageIndex() > 0) return higher.scrollToPage(higher.horizontalPageIndex() - 1, 0, 0.5);
    if (container()->x() != 0) {
        if (lower.horizontalPageIndex() > 0) lower.scrollToPage(lower.horizontalPageIndex() - 1, 0, 0.5);
    } else if (Qel::userData().vip() > 0) {
        slide(-lower.x(), 0.2);
        lower.scrollToPage(lower.horizontalPageCount() - 1, 0);
    }
}

// Follows the same cases as next() and back(), and must be changed along with them. Away from the
// player's own level the next button stays enabled, as there is at least the slide back to that
// level.
void VipInformationContext::updateButtons() {
    const kit::List &lower = *list(LOWER), &higher = *list(HIGHER);
    const bool isAtOwn = container()->x() == 0, hasLower = Qel::userData().vip() > 0;
    button("nextButton")
        ->setEnabled(!isAtOwn || higher.horizontalPageIndex() < higher.horizontalPageCount() - 1);
    button("backButton")
        ->setEnabled(isAtOwn ? hasLower || higher.horizontalPageIndex() > 0 : lower.horizontalPageIndex() > 0);
}

void VipInformationContext::close(const Value& args) {
    stopVipLogo(root());
    MenuScreen::close(args);
}

}
