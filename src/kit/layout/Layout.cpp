/*
 * Computes the positions of items from their sizes, without touching any display object. The
 * vertical and horizontal layouts share arrangeLine(), which swaps the roles of x and y through
 * member pointers; the tiled layout computes a grid of equal cells and can split it into pages.
 * All of them return the size taken, padding included. The end of the file lists the properties
 * that can be set by name.
 */
#include "kit/layout/Layout.h"

#include "kit/layout/TiledRowsLayout.h"

namespace dunmire::kit {

namespace {

/// The offset that aligns an item in a larger room; 0 if the item doesn't fit.
float aligned(const std::string& how, float room, float size) {
    // Also covers unlimited room, which is negative. Otherwise, a size of 40 in a room of 100
    // gives 30 for "center" and 60 for "right".
    if (room <= size) return 0;
    if (how == "center" || how == "middle") return (room - size) / 2;
    return how == "right" || how == "bottom" ? room - size : 0;
}

/// One direction of a layout: the matching fields of Rect, the padding, the room and the alignment.
struct Direction {
    // Pointers to members let the same code work on x and width or on y and height.
    float Rect::*place, Rect::*size;
    float before, after, room;
    const std::string& align;
};

/// Places the items one after the other in direction `along`, and aligns them in direction `across`.
void arrangeLine(std::span<Rect> items, const Direction& along, const Direction& across, float gap, Room& taken,
                 float Room::* length, float Room::* breadth) {
    float place = along.before, broadest = 0;
    for (const Rect& item : items) broadest = std::max(broadest, item.*across.size);
    // With unlimited room, the broadest item sets the space in which the others are aligned.
    float room = across.room < 0 ? broadest : across.room - across.before - across.after;
    for (Rect& item : items) {
        // The size must be changed before aligned() is called; the item then fills the room and
        // gets no offset.
        if (across.align == "justify") item.*across.size = std::max(0.f, room);
        item.*across.place = across.before + aligned(across.align, room, item.*across.size);
        item.*along.place = place;
        place += item.*along.size + gap;
    }
    // The loop adds a gap after the last item too, which is taken off here. Heights 20 and 30 with
    // gap 5 and paddings of 10 move place from 10 to 35 to 70, and the length is 70 - 5 + 10 = 75.
    taken.*length = place - (items.empty() ? 0 : gap) + along.after;
    taken.*breadth = across.before + broadest + across.after;
    // The length already includes the padding, so it is compared with the full room. Content that
    // is too long isn't shifted and starts at its padding.
    float shift = aligned(along.align, along.room, taken.*length);
    for (Rect& item : items) item.*along.place += shift;
}

}

Room VerticalLayout::arrange(std::span<Rect> items, const Room& room) const {
    Room taken;
    arrangeLine(items, {&Rect::y, &Rect::height, _top, _bottom, room.height, _verticalAlign},
                {&Rect::x, &Rect::width, _left, _right, room.width, _horizontalAlign}, _verticalGap, taken,
                &Room::height, &Room::width);
    return taken;
}

Room HorizontalLayout::arrange(std::span<Rect> items, const Room& room) const {
    Room taken;
    arrangeLine(items, {&Rect::x, &Rect::width, _left, _right, room.width, _horizontalAlign},
                {&Rect::y, &Rect::height, _top, _bottom, room.height, _verticalAlign}, _horizontalGap, taken,
                &Room::width, &Room::height);
    return taken;
}

Room TiledRowsLayout::arrange(std::span<Rect> items, const Room& room) const {
    int count = int(items.size());
    if (count == 0) return {_left + _right, _top + _bottom};
    float width = 0, height = 0;
    for (const Rect& item : items) {
        width = std::max(width, item.width);
        height = std::max(height, item.height);
    }
    // number of tiles that fit into the room between the paddings
    auto fitting = [](float room, float tile, float gap, float edges) {
        float step = tile + gap;
        // n tiles have only n - 1 gaps, so one gap is added to the room. Room 330, edges 20, tile
        // 70 and gap 10 give 320 / 80 = 4 tiles. The small addend keeps rounding errors from
        // losing a tile that just fits, and the minimum of 1 prevents a division by zero below.
        return step > 0 ? std::max(1, int((room - edges + gap) / step + 0.001f)) : 1;
    };
    int columns = _columns, rows = _rows;
    // Paging needs a known room in its direction, because the distance between pages depends on
    // it.
    bool paged = (_paging == "horizontal" && room.width > 0) || (_paging == "vertical" && room.height > 0);
    if (columns <= 0) {
        if (room.width >= 0)
            columns = fitting(room.width, width, _horizontalGap, _left + _right);
        else
            columns = rows > 0 ? (count + rows - 1) / rows : count;
    }
    if (rows <= 0 && paged)
        rows = room.height >= 0 ? fitting(room.height, height, _verticalGap, _top + _bottom)
                                : (count + columns - 1) / columns;

    // Without paging, everything counts as a single page, so pageIndex stays 0 below.
    int perPage = paged ? columns * rows : count, onPage = std::min(count, perPage);
    // A page keeps its full grid even if few items fill it, so that all pages are aligned alike.
    // Without paging, only the columns and rows in use count.
    int usedColumns = paged ? columns : std::min(columns, count),
        usedRows = paged ? rows : (onPage + columns - 1) / columns;
    float all = float(usedColumns) * (width + _horizontalGap) - _horizontalGap + _left + _right,
          high = float(usedRows) * (height + _verticalGap) - _verticalGap + _top + _bottom;
    Point shift{aligned(_horizontalAlign, room.width, all), aligned(_verticalAlign, room.height, high)};
    // A page is at least as large as the room, so the next one starts outside it, and larger if
    // the tiles need more.
    Point page{std::max(room.width, all), std::max(room.height, high)};
    for (int i = 0; i < count; ++i) {
        // With 3 columns and 2 rows, item 7 has place 1 on page 1, which is the second column of
        // the first row there.
        int place = i % perPage, pageIndex = i / perPage;
        Rect& item = items[size_t(i)];
        item.x = _left + shift.x + float(place % columns) * (width + _horizontalGap) +
                 aligned("center", width, item.width);
        item.y = _top + shift.y + float(place / columns) * (height + _verticalGap) +
                 aligned("center", height, item.height);
        if (_paging == "horizontal") item.x += float(pageIndex) * page.x;
        if (_paging == "vertical") item.y += float(pageIndex) * page.y;
    }
    if (!paged) return {all, high};
    int pages = (count + perPage - 1) / perPage;
    // The last page counts in full, even if it is only partly filled.
    return _paging == "horizontal" ? Room{page.x * float(pages), high} : Room{all, page.y * float(pages)};
}

// --- named properties

const Class& Layout::staticType() {
    // "gap" writes both gaps, so it has to be set before "horizontalGap" or "verticalGap" if these
    // are to differ. "padding" can only be written, because the four sides may have different
    // values.
    static const Class type =
        Class("kit.layout.Layout", nullptr)
            .property<&Layout::useVirtualLayout, &Layout::setUseVirtualLayout>("useVirtualLayout")
            .property<&Layout::gap, &Layout::setGap>("gap")
            .property<&Layout::horizontalGap, &Layout::setHorizontalGap>("horizontalGap")
            .property<&Layout::verticalGap, &Layout::setVerticalGap>("verticalGap")
            .writable<&Layout::setPadding>("padding")
            .property<&Layout::paddingLeft, &Layout::setPaddingLeft>("paddingLeft")
            .property<&Layout::paddingTop, &Layout::setPaddingTop>("paddingTop")
            .property<&Layout::paddingRight, &Layout::setPaddingRight>("paddingRight")
            .property<&Layout::paddingBottom, &Layout::setPaddingBottom>("paddingBottom")
            .property<&Layout::horizontalAlign, &Layout::setHorizontalAlign>("horizontalAlign")
            .property<&Layout::verticalAlign, &Layout::setVerticalAlign>("verticalAlign");
    return type;
}

const Class& VerticalLayout::staticType() {
    static const Class type("kit.layout.VerticalLayout", &Layout::staticType());
    return type;
}

const Class& HorizontalLayout::staticType() {
    static const Class type("kit.layout.HorizontalLayout", &Layout::staticType());
    return type;
}

const Class& TiledRowsLayout::staticType() {
    static const Class type =
        Class("kit.layout.TiledRowsLayout", &Layout::staticType())
            .property<&TiledRowsLayout::paging, &TiledRowsLayout::setPaging>("paging")
            .property<&TiledRowsLayout::requestedColumnCount, &TiledRowsLayout::setRequestedColumnCount>(
                "requestedColumnCount")
            .property<&TiledRowsLayout::requestedRowCount, &TiledRowsLayout::setRequestedRowCount>(
                "requestedRowCount");
    return type;
}

}
