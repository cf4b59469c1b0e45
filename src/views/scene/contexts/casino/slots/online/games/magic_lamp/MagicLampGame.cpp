#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/HoldSpinGame.h"

namespace dunmire {

/// Among the coins lie keys. Five of them open the doors in front of the jackpots.
class MagicLampGame : public HoldSpinGame {
    using HoldSpinGame::HoldSpinGame;
    static constexpr int MAX_SPIN_COUNT = 5, MAX_KEY_COUNT = 5, COIN = 1, KEY = 2;
    static constexpr const char* JACKPOTS[] = {"Minor", "Major", "Grand"};

    std::vector<int> strip() const override {
        std::vector<int> symbols;
        for (const Value& symbol : _payouts["reels"].items()) symbols.push_back(int(symbol.integer()));
        return symbols;
    }
    int boardPlace() const override { return 1; }
    int extra() const override { return KEY; }
    Halt halt(int turning, int) const override {
        return {.after = 2 + (turning + 1) * (0.08 + 0.01 * _spin), .how = {.slowFactor = 2}};
    }
    void reel_onRested(int, int symbol) override {
        Qel::soundManager().play(SoundName::STOP, 0, symbol ? 0.8 : 0.2);
    }

    void dress(const Cell& cell) override {
        auto* text = dynamic_cast<TextField*>(cell.symbol.child(size_t(1)));
        if (!text) return;
        text->setVisible(cell.id == COIN);
        const double value = cell.coin ? cell.coin->value : decoy();
        text->setText(NumberUtil::toShortString(amount(value), {.divisor = 9, .fixed = 2, .useRound = false}));
    }

    Value jackpots() const { return _payouts["jpScore"]; }
    TextField* totalText() const override { return dynamic_cast<TextField*>(find("info/info_text")); }

    void onCreated() override {
        HoldSpinGame::onCreated();
        _jackpotReel = Qel::uiManager()->createInstance<Reel>("ui_slot", "jackpot_reel");
        _jackpotReel->setReelSymbols({1, 2, 3});
        if (auto* frame = root()->child<Sprite>("jackpot_frame")) {
            if (auto* holder = frame->child<Sprite>("jp_reel")) holder->add(_jackpotReel);
        }
    }

    void open(const Value& args) override {
        HoldSpinGame::open(args);
        Qel::contextManager().open("background");
    }

    void rehearse(std::vector<double>& values) override {
        if (Qel::random().chance(0.3)) values.push_back(NumberUtil::getRandElement(jackpots(), Qel::random()));
    }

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
        for (int i = 0; i < 3; ++i) {
            std::string name = JACKPOTS[i];
            name[0] = char(std::tolower(name[0]));
            write(name + "Text", NumberUtil::toCurrency(amount(jackpots()[i].number())));
        }
        write("info/info_text", std::to_string(MAX_SPIN_COUNT));
        _keys = 0;
    }

    Script play() override {
        reset();
        sound("bonus_open");
        co_await announceStart(MAX_SPIN_COUNT);

        std::vector<double> coins = values();
        int jackpot = -1;
        for (int i = 0; i < 3 && !coins.empty(); ++i) {
            if (coins.back() == jackpots()[i].number()) jackpot = i;
        }
        if (jackpot >= 0) coins.pop_back();
        plan(coins, jackpot >= 0);

        for (_spin = 1; _spin <= MAX_SPIN_COUNT; ++_spin) {
            const HoldSpinPlan::Spin spin = _plan.spins[size_t(_spin - 1)];
            sound("bonus_spin");
            write("info/info_text", std::to_string(spin.left));
            co_await respin(spin);
            if (!spin.extras.empty()) co_await takeKeys(spin.extras);
            if (_spin < MAX_SPIN_COUNT) co_await seconds(1);
        }
        if (_keys >= MAX_KEY_COUNT && jackpot >= 0) {
            co_await seconds(2.5);
            co_await openDoors(jackpot);
            setScore(int(jackpots()[jackpot].number()));
        } else {
            fade("info/info_spins", 0);
            fade("info/info_totalwin", 1);
            co_await seconds(2.5);
        }
        setTotal(amount(score()));
        co_await collect(_plan.board());
    }

    /// The last key comes with the last spin, or never.
    void plan(std::vector<double> coins, bool hasJackpot) {
        const HoldSpinRules& rules = HoldSpinRules::MAGIC_LAMP;
        _plan = planHoldSpin(std::move(coins), rules, Qel::random());
        std::vector<int> keys = rules.shares(MAX_KEY_COUNT - 1, MAX_SPIN_COUNT - 1, Qel::random());
        if (!hasJackpot) std::ranges::sort(keys, std::greater());
        keys.push_back(hasJackpot ? 1 : 0);
        for (size_t i = keys.size(); i-- > 0;) {
            _plan.addExtras(i, keys[i], Qel::random());
            // what finds no room between the coins comes earlier
            if (i > 0) keys[i - 1] += keys[i] - int(_plan.spins[i].extras.size());
        }
    }

    Script takeKeys(std::vector<int> cells) {
        co_await seconds(1);
        for (int cell : cells) {
            std::vector<int> symbols = reel(cell).getSymbolFromReels();
            symbols[1] = 0;
            reel(cell).setSymbolToReels(symbols);
            auto* frame = root()->child<Sprite>("frame_key");
            DisplayObject* slot = frame ? frame->child(size_t(_keys)) : nullptr;
            ++_keys;
            sound("bonus_key");
            if (!slot) continue;
            Ref<DisplayObject> key = put("bonus_key");
            frame->add(key);
            key->setPosition(frame->globalToLocal(reel(cell).localToGlobal({0, 0})));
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
        DisplayObject& frame = part("jackpot_frame");
        frame.setVisible(true);
        frame.setAlpha(0);
        frame.setScale(0);
        shown.tween(&frame, {{"alpha", 1}, {"scale", 1}}, {.seconds = 1, .ease = ease::outBack, .delay = 1});
        co_await seconds(1.8);
        sound("bonus_spin");
        _jackpotReel->play();
        co_await seconds(2);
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
        setTotal(amount(jackpots()[jackpot].number()));
        DisplayObject& info = part("info");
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
        HoldSpinGame::onComplete();
        sound("bonus_prize");
    }
    void onDisposed() override {
        if (_jackpotReel) _jackpotReel->dispose();
        HoldSpinGame::onDisposed();
    }

    int _spin = 0, _keys = 0; ///< from 1; collected so far
    Ref<Reel> _jackpotReel;
};

template Ref<Object> makeTheme<MagicLampGame>(const Value&);

}
