/*
 * Moves a column of ticket cards so that the drawn prize stops in the middle. build() must come
 * first, since the other methods use its cards and places; setPrize() must precede the slide that
 * brings the prize. Each next() takes the last card back to the first place, gives it a new face
 * and shifts the others on by one. The prize therefore enters on the last slide but one, and the
 * last moves it to the middle.
 */
#include "views/scene/popups/TicketCards.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "orvo/scene/Assets.h"
#include "scene/Clip.h"
#include "scene/Sprite.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"

namespace dunmire {

static constexpr double SLOW = 1.5;

// With 8 prizes and the prize at index 2 there are 11 slides: the first and last are slow, and the
// tenth brings the prize.
std::vector<TicketSlide> ticketSlides(size_t prizeIndex, size_t prizes) {
    constexpr double FAST = 0.3;
    std::vector<TicketSlide> slides(prizes + prizeIndex + 1, {.seconds = FAST});
    slides.front() = {.seconds = SLOW, .ease = ease::in};
    slides.back() = {.seconds = SLOW, .ease = ease::outBack};
    if (slides.size() > 1) slides[slides.size() - 2].bringsPrize = true;
    return slides;
}

// Plans one slide at a time for a run whose length may still change. With slowDown 5, slides with
// 5 or more left take 0.2 seconds and the last four 1.5. The first is slow in any case.
TicketSlide ticketSlide(int left, bool isFirst, int slowDown) {
    constexpr double FAST = 0.2;
    TicketSlide slide{.seconds = left >= slowDown ? FAST : SLOW, .bringsPrize = left == 2};
    if (isFirst) slide.seconds = SLOW, slide.ease = ease::in;
    return slide;
}

void TicketCards::build(Sprite* root, const Value& prizes) {
    _prizes = prizes;
    auto* group = root ? root->child<Sprite>("group") : nullptr;
    for (size_t i = 0; i < _cards.size(); ++i) {
        auto* card = group ? group->child<Sprite>(fmt::format("ticket{}", i + 1)) : nullptr;
        // An empty sprite stands in for a missing card, so later steps need no check.
        _cards[i] = card ? Ref<Sprite>(card) : make<Sprite>();
        _places[i] = {_cards[i]->x(), _cards[i]->y()};
    }
}

void TicketCards::setJackpotPicture(const std::string& texture) {
    _hasJackpot = true;
    Ref<Texture> picture = Assets::getTexture(texture);
    for (const auto& card : _cards) {
        auto* clip = card->child<Clip>("ticket");
        // The picture becomes the last frame, which is where show() looks for the jackpot.
        if (clip && picture) clip->addFrame(picture);
    }
}

void TicketCards::showAny() {
    const size_t first = Qel::random().index(_prizes.size());
    for (size_t i = 0; i < _cards.size(); ++i) show(i, first + i);
}

void TicketCards::setPrize(double prize) {
    _prize = prize;
    const auto prizes = _prizes.items();
    const auto found = std::ranges::find(prizes, Value(prize));
    // A jackpot may have grown beyond the listed amount, so anything from the last prize up counts
    // as that card. This needs setJackpotPicture() to have run before.
    const bool isJackpot = _hasJackpot && !prizes.empty() && prize >= prizes.back().number();
    _prizeIndex = isJackpot ? prizes.size() - 1 : found == prizes.end() ? 0 : size_t(found - prizes.begin());
}

void TicketCards::show(size_t card, size_t prize, std::optional<double> amount) {
    if (_prizes.empty()) return;
    // Wraps around, so showAny() can simply count on past the last prize.
    prize %= _prizes.size();
    const bool isJackpot = _hasJackpot && prize + 1 == _prizes.size();
    if (auto* clip = _cards[card]->child<Clip>("ticket")) {
        clip->setCurrentFrame(isJackpot ? clip->frameCount() - 1 : int(prize));
        clip->pause();
    }
    if (auto* text = _cards[card]->child<TextField>("coinText"))
        text->setText(isJackpot ? "" : NumberUtil::toCurrency(amount.value_or(_prizes[prize].number())));
}

Script TicketCards::next(TicketSlide slide) {
    // Three cards A, B, C become C, A, B, so C is the one that gets a new face.
    std::ranges::rotate(_cards, _cards.end() - 1);
    _cards[0]->setPosition(_places[0]);
    if (slide.bringsPrize)
        show(0, _prizeIndex, _prize);
    else
        show(0, Qel::random().index(_prizes.size()));
    Qel::soundManager().play("weekly_quest_ticket_spin");
    const Timing timing{.seconds = slide.seconds, .ease = slide.ease};
    Qel::scheduler().tween(_cards[1].get(), {{"y", _places[1].y}}, timing);
    // Both tweens share one timing, so waiting for this one covers the other.
    co_await tween(_cards[2], {{"y", _places[2].y}}, timing);
}

Script TicketCards::bounce() {
    constexpr double HALF = SLOW / 2;
    // A draw of 0.5 moves the cards by 7.5% of the gap between two places.
    const double distance = (_places[2].y - _places[1].y) * (0.05 + 0.05 * Qel::random().next());
    auto move = [this](double by, const Timing& timing) {
        Qel::scheduler().tween(_cards[0].get(), {{"y", _places[0].y + by}}, timing);
        return tween(_cards[1], {{"y", _places[1].y + by}}, timing);
    };
    co_await move(distance, {.seconds = HALF});
    // Aims at the stored places themselves, so the cards end exactly where they belong.
    co_await move(0, {.seconds = HALF, .ease = ease::outBounce});
}

}
