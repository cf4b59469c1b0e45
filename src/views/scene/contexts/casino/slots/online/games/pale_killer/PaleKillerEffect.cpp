/*
 * Adds jackpot windows and scatter sounds to a slot theme. onShowWin() takes the full lines of a
 * spin, compares each payout with the machine's bonus payouts and collects a window for each
 * match, which celebrate() receives together with the result. prizes() builds its list from the
 * same payouts, so both rely on their order.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

namespace dunmire {

/// Each of three symbols wins a jackpot if it fills a line of five.
class PaleKillerEffect : public ThemeEffect {
    struct Jackpot {
        const char *name, *window;
        int countdown;
    };
    // The order is that of bonusPayout() and of the texts in prizes(): entry 0 is minor, 1 major
    // and 2 grand.
    static constexpr Jackpot JACKPOTS[] = {
        {"minor", "ui_jackpot_minor", 5}, {"major", "ui_jackpot_major", 5}, {"grand", "ui_jackpot_grand", 7}};

    std::vector<Prize> prizes() const override {
        return prizeList({"minorText", "majorText", "grandText"}, Qel::helperSetting().bonusPayout());
    }

    void onOpened() override {
        ThemeEffect::onOpened();
        for (auto [event, sound] :
             {std::pair(SlotEvent::LUCKY_SPIN_START_UI_OPEN, "pale_killer_scatter_window"),
              {SlotEvent::ENTER_LUCKY_SPIN, "pale_killer_scatter_bg"},
              {SlotEvent::LUKCY_SPIN_COMPLETE, "pale_killer_bg"}})
            shown.on(Qel::eventBus(), event, [sound = sound](Event&) { Qel::soundManager().play(sound); });
    }

    Script onShowWin(Ref<SpinResult> result) override {
        const SpinResult::Wins wins = fullLines(*result);
        // Without a full line there can be no jackpot, and the spin is handled by playAll() alone.
        if (wins.empty()) co_return co_await playAll(result);
        const Value values = Qel::helperSetting().bonusPayout();
        std::vector<Ref<PopUpCommand>> windows;
        for (const auto& win : wins) {
            for (int i = 0; i < int(std::size(JACKPOTS)); ++i) {
                // The payout before the bet must equal the jackpot's value exactly. A full line
                // that pays anything else gets no window, while two matching lines get one each.
                if (values[i].number() != double(win->payout)) continue;
                const Jackpot& its = JACKPOTS[i];
                auto window = make<FeatureGameAutoClosePopUp>(its.window, its.countdown,
                                                              double(win->payout * result->bet()));
                window->setOnOpen([name = std::string(its.name)] {
                    Qel::soundManager().play("pale_killer_jackpot_" + name);
                });
                windows.push_back(window);
            }
        }
        co_await celebrate(result, std::move(windows));
    }
};

template Ref<Object> makeTheme<PaleKillerEffect>(const Value&);

}
