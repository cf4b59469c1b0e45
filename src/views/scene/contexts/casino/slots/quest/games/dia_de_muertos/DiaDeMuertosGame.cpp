/*
 * Runs one round of a picking game as a single coroutine. play() lays out five glowing pumpkins,
 * waits for the pick and then goes on in a fixed order: the pick glides to the middle, the others
 * vanish, the screen turns red, and shake() and burst() follow. The score is set in burst(), at
 * the very end. Tweens started through shown run beside play(), so the waits between them keep the
 * steps apart.
 */
#include "Qel.h"
#include "base/Random.h"
#include "orvo/scene/display/FullscreenQuad.h"
#include "scene/Filter.h"
#include "views/scene/contexts/casino/slots/quest/games/PrizeGame.h"
#include "views/scene/display/actions/BaseAction.h"

namespace dunmire {

/// Five pumpkins before a skeleton. The picked pumpkin swells with laughter until it bursts.
class DiaDeMuertosGame : public PrizeGame {
    using PrizeGame::PrizeGame;
    static constexpr int PUMPKINS = 5;
    static constexpr const char* SKELETON[] = {"light", "handL", "handR", "head"};

    Script play() override {
        std::vector<Ref<DisplayObject>> pumpkins;
        for (int i = 1; i <= PUMPKINS; ++i) {
            show({fmt::format("pumpkin{}", i).c_str()});
            pumpkins.push_back(put(fmt::format("pumpkin_{}", i)));
            breathe(pumpkins.back());
        }
        move(&BaseAction::start);
        picks().setAtOnce(true);
        picks().onHover = [this](DisplayObject& pumpkin, bool isOver) {
            if (isOver)
                pumpkin.setFilter(make<GlowFilter>(0x00FFEA, 2.f, 1.f));
            else
                breathe(Ref(&pumpkin));
        };
        const Ref<DisplayObject> picked = co_await picks().among(pumpkins);
        sound("click");
        for (const auto& pumpkin : pumpkins) pumpkin->setFilter({});
        // The last character of the name is the number, so "pumpkin_3" hides "pumpkin3". This
        // works for one digit, which limits PUMPKINS to 9.
        show({fmt::format("pumpkin{}", picked->name().back()).c_str()}, false);

        root()->add(picked);
        const Point middle{480 - picked->width() / 2, 320 - picked->height()};
        shown.tween(picked.get(), {{"x", middle.x}, {"y", middle.y}}, {.seconds = 2.5, .ease = ease::out});
        // The glide takes 2.5 seconds and the waits add up to 3, so it has ended before shake()
        // moves the same x and y.
        co_await seconds(2);
        sound("smile");
        co_await seconds(1);
        sound("bon");
        for (int i = 1; i <= PUMPKINS; ++i) {
            if (pumpkins[size_t(i - 1)] == picked) continue;
            pumpkins[size_t(i - 1)]->setAlpha(0);
            show({fmt::format("pumpkin{}", i).c_str()}, false);
        }
        move(&BaseAction::stop);
        redden();
        co_await seconds(0.5);
        co_await shake(picked, middle);
        co_await burst(picked);
    }

    void breathe(Ref<DisplayObject> pumpkin) { pulse(pumpkin, 0x00FFEA, 1, 3, 1); }

    void move(void (BaseAction::*how)()) {
        for (const char* name : SKELETON) {
            if (auto* action = find<BaseAction>(name)) (action->*how)();
        }
    }

    void redden() {
        auto red = make<FullscreenQuad>();
        red->setColor(0xFF2800);
        red->setAlpha(0.65f);
        red->setBlendMode(BlendMode::overlay);
        red->setTouchable(false);
        root()->add(red);
        keep(red);
    }

    Script shake(Ref<DisplayObject> pumpkin, Point middle) {
        constexpr int STEPS = 60;
        // Gives whole offsets around a fixed centre, so the pumpkin can't wander off: a random 0.9
        // gives 27 - 15 = 12, and 0.1 gives -12. Sixty steps of 0.025 seconds last 1.5 seconds.
        auto around = [](float at) { return at + std::trunc(float(30 * Qel::random().next()) - 15); };
        for (int i = 0; i < STEPS; ++i)
            co_await tween(pumpkin, {{"x", around(middle.x)}, {"y", around(middle.y)}}, {.seconds = 0.025});
    }

    // The sign grows from nothing in the same 0.05 seconds in which the pumpkin fades, so one
    // seems to burst into the other.
    Script burst(Ref<DisplayObject> pumpkin) {
        const Ref<Sprite> sign = put<Sprite>("scoreSprite");
        if (auto* text = sign->child<TextField>("scoreText")) text->setText(std::to_string(prize()));
        sign->setScale(0);
        shown.tween(sign.get(), {{"scale", 1}}, {.seconds = 0.05});
        shown.tween(pumpkin.get(), {{"alpha", 0}}, {.seconds = 0.05});
        setScore(prize());
        co_await seconds(2);
    }
};

template Ref<Object> makeTheme<DiaDeMuertosGame>(const Value&);

}
