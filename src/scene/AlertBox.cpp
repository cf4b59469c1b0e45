/*
 * Builds a dialog for the current alert and passes the player's answer to Alerts as a button
 * index. The constructor stacks title, text and buttons from the top down and then draws the
 * background to fit; place() scales and centres the panel, at first and after every resize.
 * Touches and keys both end in Alerts::press(), but not if another alert has become current.
 * dispose() must run to detach the box from the stage.
 */
#include "scene/AlertBox.h"

#include "platform/Alerts.h"
#include "scene/Shapes.h"
#include "scene/Stage.h"
#include "scene/Text.h"

#include <numbers>

namespace dunmire {

namespace {

constexpr float WIDTH = 440, MARGIN = 24, GAP = 12, BUTTON_HEIGHT = 44;

// Each corner is an arc of seven points around its centre, 28 points in all. The order of the
// centres must match the angle, which advances a quarter turn per corner: for width 150, height 44
// and radius 8, the first point is (150, 36).
std::vector<Point> roundedRectangle(float width, float height, float radius) {
    std::vector<Point> outline;
    const Point corners[] = {{width - radius, height - radius},
                             {radius, height - radius},
                             {radius, radius},
                             {width - radius, radius}};
    for (int corner = 0; corner < 4; ++corner) {
        for (int step = 0; step <= 6; ++step) {
            const float angle = std::numbers::pi_v<float> / 2 * (float(corner) + float(step) / 6);
            outline.push_back(corners[corner] + Point{std::cos(angle), std::sin(angle)} * radius);
        }
    }
    return outline;
}

}

AlertBox::AlertBox(Alerts& alerts, Stage& stage)
    : _alerts(alerts), _stage(stage), _number(alerts.current()->number) {
    const Alert& alert = *alerts.current();
    _shade = make<Quad>(1.f, 1.f, 0u);
    _shade->setAlpha(0.6f);
    add(_shade);

    auto panel = make<Sprite>();
    _panel = panel;
    add(panel);
    // Added first to lie behind the texts and buttons, but drawn last, when y tells the panel's
    // height.
    auto& background = panel->add<Shape>();
    float y = MARGIN;
    for (bool title : {true, false}) {
        if ((title ? alert.title : alert.text).empty()) continue;
        const TextFormat format{.size = title ? 20.f : 16.f,
                                .color = title ? 0xFFD65Au : 0xFFFFFFu,
                                .horizontal = Align::start,
                                .vertical = Align::start,
                                .leading = 3,
                                .bold = title};
        auto& text = panel->add<TextField>(WIDTH - 2 * MARGIN, 10.f, title ? alert.title : alert.text, format);
        // The height of 10 is a mere start; y advances by the height that the text takes after
        // this call.
        text.setAutoSize(TextField::AutoSize::vertical);
        text.setPosition(MARGIN, y);
        y += text.height() + GAP;
    }
    y += GAP;
    // the first button is the default answer; it lies at the right, near the thumb
    const float count = float(alert.buttons.size());
    // Two buttons could be 190 wide and get 150; three share the row and get (392 - 24) / 3, about
    // 122.
    const float buttonWidth = std::min(150.f, (WIDTH - 2 * MARGIN - GAP * (count - 1)) / count);
    float x = WIDTH - MARGIN - buttonWidth;
    for (size_t i = 0; i < alert.buttons.size(); ++i) {
        auto& button = panel->add<Sprite>();
        // button_onTouch() reads the button's index back from this name.
        button.setName(fmt::format("button{}", i));
        button.setPosition(x, y);
        button.setUseHandCursor(true);
        button.add<Shape>().polygon(roundedRectangle(buttonWidth, BUTTON_HEIGHT, 8),
                                    i == 0 ? 0xC8264A : 0x5B4E70);
        const TextFormat format{.size = 16, .color = 0xFFFFFF, .bold = true};
        button.add<TextField>(buttonWidth, BUTTON_HEIGHT, alert.buttons[i], format).setAutoScale(true);
        button.on(SceneEvent::TOUCH, this, &AlertBox::button_onTouch);
        x -= buttonWidth + GAP;
    }
    background.polygon(roundedRectangle(WIDTH, y + BUTTON_HEIGHT + MARGIN, 14), 0x2B2338);

    stage.on(SceneEvent::RESIZE, this, &AlertBox::place);
    stage.on(SceneEvent::KEY_DOWN, this, &AlertBox::stage_onKeyDown);
    place();
}

void AlertBox::dispose() {
    _stage.off(SceneEvent::RESIZE, this, &AlertBox::place);
    _stage.off(SceneEvent::KEY_DOWN, this, &AlertBox::stage_onKeyDown);
    Sprite::dispose();
}

void AlertBox::place() {
    const float width = _stage.stageWidth(), height = _stage.stageHeight();
    _shade->setWidth(width);
    _shade->setHeight(height);
    // height() includes the scale, so the last scale has to go before the panel is measured. A
    // panel 300 high on a 960 x 640 stage gets min(2, 1.33, 640 / 348) = 1.33.
    _panel->setScale(1);
    const float scale = std::min({width / 480, height / 480, height / (_panel->height() + 2 * MARGIN)});
    _panel->setScale(scale);
    _panel->setPosition(std::round((width - _panel->width()) / 2), std::round((height - _panel->height()) / 2));
}

void AlertBox::button_onTouch(TouchEvent& event) {
    auto& button = static_cast<DisplayObject&>(*event.current());
    // The touch is tested in the button's own coordinates. Releasing it outside the button cancels
    // the press.
    const bool inside = button.ownBounds().contains(event.in(button));
    button.setAlpha(event.phase() == TouchEvent::Phase::began ||
                            (event.phase() == TouchEvent::Phase::moved && inside)
                        ? 0.7f
                        : 1);
    if (event.phase() != TouchEvent::Phase::ended || !inside) return;
    const std::string number = button.name().substr(std::string_view("button").size());
    const Alert* alert = _alerts.current();
    if (alert && alert->number == _number) _alerts.press(std::stoi(number));
}

void AlertBox::stage_onKeyDown(KeyEvent& event) {
    // a key press must reach neither the game nor the back key's default action
    event.preventDefault();
    const Alert* alert = _alerts.current();
    if (!alert || alert->number != _number) return;
    if (event.key == 13) _alerts.press(0);
    // A negative `back` means that the back key gives no answer.
    if (event.key == KeyEvent::BACK && alert->back >= 0) _alerts.press(alert->back);
}

}
