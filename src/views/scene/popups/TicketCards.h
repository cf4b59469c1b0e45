#pragma once
#include "base/Ease.h"
#include "base/Script.h"
#include "base/Value.h"
#include "scene/Geometry.h"

#include <array>
#include <optional>
#include <vector>

namespace dunmire {

class DisplayObject;
class Sprite;

/// How the cards of a lottery ticket move on by one place.
struct TicketSlide {
    double seconds;
    Ease ease = ease::linear;
    bool bringsPrize = false; ///< the card that enters has the prize; the next slide carries it to the middle
    bool operator==(const TicketSlide&) const = default;
};

/// All slides of a ticket whose prize is known from the start.
std::vector<TicketSlide> ticketSlides(size_t prizeIndex, size_t prizes);
/// One slide of a ticket that slows down at the end; `left` is the number of slides left, including this one.
TicketSlide ticketSlide(int left, bool isFirst, int slowDown);

/// The three cards of a lottery ticket: "ticket1" to "ticket3" in a layout's "group", each with a clip
/// "ticket", whose frames are the prizes, and a text "coinText". The cards move down. A card that leaves at the
/// bottom comes back at the top with another prize; the card that stops in the middle is won.
class TicketCards {
public:
    void build(Sprite* root, const Value& prizes);
    /// The last prize is a jackpot: it has a picture of its own instead of a number.
    void setJackpotPicture(const std::string& texture);
    void showAny(); ///< shows prizes from a random place in the list

    /// Sets what the ticket has won; the prize need not be in the list.
    void setPrize(double prize);
    size_t prizeIndex() const { return _prizeIndex; }
    const Value& prizes() const { return _prizes; }

    Script next(TicketSlide slide);
    Script bounce(); ///< lets the cards swing after the last slide

private:
    void show(size_t card, size_t prize, std::optional<double> amount = {});

    Value _prizes;
    std::array<Ref<Sprite>, 3> _cards; ///< from top to bottom
    std::array<Point, 3> _places;
    size_t _prizeIndex = 0;
    double _prize = 0;
    bool _hasJackpot = false;
};

}
