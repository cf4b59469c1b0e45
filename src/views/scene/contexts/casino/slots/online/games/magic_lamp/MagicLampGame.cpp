/*
 * Plays a bonus of a fixed number of spins whose outcome is settled before the first one turns.
 * play() separates a jackpot from the coin values, plan() spreads coins and keys over the spins,
 * and each spin is then shown in turn. Keys fly to a frame and are counted in `_keys`; with enough
 * of them and a jackpot, openDoors() moves the gate aside and a separate reel stops at the prize.
 * reset() has to run first, since it puts back what openDoors() has moved or faded.
 */
#include "GameManager.h"
#include "Qel.h"
#include "base/Random.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/HoldSpinGame.h"

namespace dunmire {

/// Some cells show keys instead of coins. Five keys open the doors in front of the jackpots.
class MagicLampGame : public FiveSpinsGame {
    using FiveSpinsGame::FiveSpinsGame;
    static constexpr int MAX_KEY_COUNT = 5, COIN = 1, KEY = 2;
    static constexpr const char* JACKPOTS[] = {"Minor", "Major", "Grand"};

    int boardPlace() const override { return 1; }
    int extra() const override { return KEY; }

    void dress(const Cell& cell) override {
        auto* text = dynamic_cast<TextField*>(cell.symbol.child(size_t(1)));
        if (!text) return;
        text->setVisible(cell.id == COIN);
        // A coin symbol with no planned coin behind it shows a made-up value.
        const double value = cell.coin ? cell.coin->value : decoy();
        text->setText(NumberUtil::toShortString(amount(value), {.divisor = 9, .fixed = 2, .useRound = false}));
    }

    Value jackpots() const { return _payouts["jpScore"]; }
    TextField* totalText() const override { return dynamic_cast<TextField*>(find("info/info_text")); }

    void onCreated() override {
        FiveSpinsGame::onCreated();
        _jackpotReel = Qel::uiManager()->createInstance<Reel>("ui_slot", "jackpot_reel");
        _jackpotReel->setReelSymbols({1, 2, 3});
        // The reel exists even if the frame or its holder is not found; then it just isn't
        // attached to the stage.
        if (auto* frame = root()->child<Sprite>("jackpot_frame")) {
            if (auto* holder = frame->child<Sprite>("jp_reel")) holder->add(_jackpotReel);
        }
    }

    void open(const Value& args) override {
        FiveSpinsGame::open(args);
        Qel::contextManager().open(ContextName::BACKGROUND);
    }

    void rehearse(std::vector<double>& values) override {
        // The jackpot goes to the end of the list, because play() looks for one only there.
        if (Qel::random().chance(0.3)) values.push_back(NumberUtil::getRandElement(jackpots(), Qel::random()));
    }

    static constexpr const char* GATE[] = {"bg/bonus_door", "bg/bonus_door2", "bg/pillar"};

    // Puts the stage back to its state before the doors open: the doors at x 231 and 516, the info
    // panel low and small. The positions must agree with those to which openDoors() returns the
    // panel.
    void reset() {
        show({"jp_effect", "jackpot_frame"}, false);
        show({"frame_key"});
        part("frame_key").setAlpha(1);
        part("jackpot_mask").setAlpha(0);
        for (const char* name : {"info/info_spins", "info/info_frame", "info/info_text"})
            part(name).setAlpha(1);
        part("info/info_totalwin").setAlpha(0);
        part("info").setY(580);
        part("info").setScale(0.625f);
        part("bg/bonus_door2").setX(231);
        part("bg/bonus_door").setX(516);
        for (const char* name : GATE) part(name).setAlpha(1);
        for (int i = 0; i < 3; ++i) {
            std::string name = JACKPOTS[i];
            // The text fields begin with a small letter, so "Minor" leads to "minorText".
            name[0] = char(std::tolower(name[0]));
            write(name + "Text", NumberUtil::toCurrency(amount(jackpots()[i].number())));
        }
        write("info/info_text", std::to_string(SPINS));
        _keys = 0;
    }

    Script play() override {
        reset();
        sound("bonus_open");
        co_await announceStart(SPINS);

        std::vector<double> coins = values();
        int jackpot = -1;
        for (int i = 0; i < 3 && !coins.empty(); ++i) {
            // A jackpot is recognised by its value alone: the last entry must equal one of the
            // three numbers exactly. If two jackpots had the same number, the later one would be
            // taken.
            if (coins.back() == jackpots()[i].number()) jackpot = i;
        }
        // The jackpot must not lie on the board as a coin, so it leaves the list before planning.
        if (jackpot >= 0) coins.pop_back();
        plan(coins, jackpot >= 0);

        for (_spin = 1; _spin <= SPINS; ++_spin) {
            // `_spin` counts from 1, the plan from 0.
            const HoldSpinPlan::Spin spin = _plan.spins[size_t(_spin - 1)];
            sound("bonus_spin");
            write("info/info_text", std::to_string(spin.left));
            co_await respin(spin);
            if (!spin.extras.empty()) co_await takeKeys(spin.extras);
            if (_spin < SPINS) co_await seconds(1);
        }
        if (_keys >= MAX_KEY_COUNT && jackpot >= 0) {
            co_await seconds(2.5);
            co_await openDoors(jackpot);
            // The score becomes the jackpot's number, and the total below is computed from it.
            setScore(int(jackpots()[jackpot].number()));
        } else {
            // openDoors() makes the same change from spins to total win by itself, so it is needed
            // only in this branch.
            fade("info/info_spins", 0);
            fade("info/info_totalwin", 1);
            co_await seconds(2.5);
        }
        setTotal(amount(score()));
        co_await collect(_plan.board());
    }

    /// If a jackpot is won, the fifth key comes in the last spin; else it never comes.
    void plan(std::vector<double> coins, bool hasJackpot) {
        // Four keys are shared among all spins but the last, whose share is 1 with a jackpot and 0
        // without. That makes five keys or four, so the doors can't open without a jackpot.
        const HoldSpinRules& rules = HoldSpinRules::MAGIC_LAMP;
        _plan = planHoldSpin(std::move(coins), rules, Qel::random());
        std::vector<int> keys = rules.shares(MAX_KEY_COUNT - 1, SPINS - 1, Qel::random());
        // Without a jackpot the larger shares come first: 1, 0, 2, 1 becomes 2, 1, 1, 0.
        if (!hasJackpot) std::ranges::sort(keys, std::greater());
        keys.push_back(hasJackpot ? 1 : 0);
        _plan.spreadExtras(std::move(keys), Qel::random());
    }

    Script takeKeys(std::vector<int> cells) {
        co_await seconds(1);
        for (int cell : cells) {
            std::vector<int> symbols = reel(cell).getSymbolFromReels();
            // Empties the cell, as a separate key picture flies off from the same place.
            symbols[1] = 0;
            reel(cell).setSymbolToReels(symbols);
            auto* frame = root()->child<Sprite>("frame_key");
            // `_keys` is read before it is raised, so the first key goes to child 0. The flying
            // keys are added after the existing children and don't shift the places.
            DisplayObject* slot = frame ? frame->child(size_t(_keys)) : nullptr;
            ++_keys;
            sound("bonus_key");
            // A key without a place in the frame still counts towards the doors.
            if (!slot) continue;
            Ref<DisplayObject> key = put("bonus_key");
            frame->add(key);
            // The key is now a child of the frame, so the cell's position has to be converted into
            // the frame's space. The place's own x and y then serve as the goal.
            key->setPosition(frame->globalToLocal(reel(cell).localToGlobal({0, 0})));
            // Different easing for x and y bends the path into a curve.
            shown.tween(key.get(), {{"x", slot->x()}}, {.seconds = 1, .ease = ease::out});
            shown.tween(key.get(), {{"y", slot->y()}}, {.seconds = 1, .ease = ease::in});
        }
        co_await seconds(1);
    }

    Script openDoors(int jackpot) {
        sound("bonus_show");
        fade("frame_key", 0);
        for (const char* name : {"info/info_frame", "info/info_spins", "info/info_text"}) fade(name, 0);
        shown.tween(&part("bg/bonus_door2"), {{"x", -58}}, {.seconds = 1, .delay = 1});
        shown.tween(&part("bg/bonus_door"), {{"x", 805}}, {.seconds = 1, .delay = 1});
        // on their way out, because the prizes stand where the right one would stop
        for (const char* name : GATE) shown.tween(&part(name), {{"alpha", 0}}, {.seconds = 0.7, .delay = 1.2});
        DisplayObject& frame = part("jackpot_frame");
        frame.setVisible(true);
        frame.setAlpha(0);
        frame.setScale(0);
        shown.tween(&frame, {{"alpha", 1}, {"scale", 1}}, {.seconds = 1, .ease = ease::outBack, .delay = 1});
        // The doors have moved for 0.8 of their second when the reel starts.
        co_await seconds(1.8);
        sound("bonus_spin");
        _jackpotReel->play();
        co_await seconds(2);
        // The reel's symbols are 1 to 3 and jackpots count from 0, so "Grand" with index 2 stops
        // at symbol 3.
        _jackpotReel->stop(std::array{jackpot + 1},
                           {.delay = 4 + int(Qel::random().index(5)), .slowFactor = 5});
        co_await event(*_jackpotReel, "stop");

        auto* effect = root()->child<Sprite>("jp_effect");
        Ref<DisplayObject> caption = put(std::string("jpEffect") + JACKPOTS[jackpot]);
        if (effect) {
            effect->setVisible(true);
            effect->setScale(0);
            effect->add(caption);
            shown.tween(effect, {{"scale", 1}}, {.seconds = 1, .delay = 1});
        }
        caption->setAlpha(0);
        shown.tween(caption.get(), {{"alpha", 1}}, {.seconds = 1, .delay = 1});
        fade("jackpot_mask", 0.5, 1, 1);
        // Set while the info text is still faded out; the fades below bring it back with the new
        // amount.
        setTotal(amount(jackpots()[jackpot].number()));
        DisplayObject& info = part("info");
        // The panel grows in the middle of the show at full size, and later returns to y 580 and
        // scale 0.625, the values of reset().
        info.setY(450);
        info.setScale(0);
        shown.tween(&info, {{"scale", 1}}, {.seconds = 1, .delay = 1});
        for (const char* name : {"info/info_frame", "info/info_totalwin", "info/info_text"}) fade(name, 1, 1);
        sound("bonus_prize");
        co_await seconds(5);

        shown.tween(caption.get(), {{"alpha", 0}}, {.seconds = 1});
        fade("jackpot_mask", 0, 1);
        shown.tween(&info, {{"y", 580}, {"scale", 0.625}}, {.seconds = 1});
        co_await seconds(3);
    }

    void onComplete() override {
        FiveSpinsGame::onComplete();
        sound("bonus_prize");
    }
    void onDisposed() override {
        // The reel was created here and not by the base class, so it is disposed here too. It is
        // null if onCreated() never ran.
        if (_jackpotReel) _jackpotReel->dispose();
        FiveSpinsGame::onDisposed();
    }

    int _keys = 0; ///< keys collected so far
    Ref<Reel> _jackpotReel;
};

template Ref<Object> makeTheme<MagicLampGame>(const Value&);

}
