/*
 * Cuts laid out strips into pages and paints them. MakePages places the header, remarks and footer
 * of a page first, which gives the room for the data. Cutter then hands out the next stretch of
 * the strip, along with repeated table heads, and remembers where it stopped. A page holds just
 * pointers into the layouts and ranges of heights, so the layouts have to outlive it. Paint looks
 * up the things in these ranges and shifts them from the strip to the page.
 */
#include "html/pages.h"

#include <algorithm>
#include <cmath>

namespace html {
namespace {

constexpr int kLeastRoom = kPixelsPerInch / 2;

int HeightOf(const Layout* layout) { return layout ? layout->height : 0; }

// Cuts a strip page by page.
class Cutter {
 public:
  Cutter(const Layout& layout, bool automaticBreaks) : layout_(layout), automatic_(automaticBreaks) {
    const auto reach = [this](const auto& things) {
      for (const auto& each : things) last_ = std::max(last_, each.place.bottom);
    };
    reach(layout.fills);
    reach(layout.words);
    reach(layout.images);
    last_ = std::min(last_, layout.height);
  }

  bool Done() const { return done_; }
  // The next pieces, for a page with that much room.
  std::vector<Piece> Next(int room) {
    std::vector<Piece> pieces;
    int used = 0;
    for (const Part* head : HeadsAt(start_, room)) {
      pieces.push_back({&layout_, head->top, head->bottom, {0, used}});
      used += head->bottom - head->top;
    }
    // Heads take room from the data, but at least one pixel is left, so that the cutter moves on.
    const int end = EndOf(start_, std::max(1, room - used));
    pieces.push_back({&layout_, start_, end, {0, used}});
    done_ = end >= last_;
    start_ = FirstBehind(end);
    return pieces;
  }

 private:
  // Where the piece that starts at `start` has to end.
  int EndOf(int start, int room) {
    int end = std::min(start + room, layout_.height);
    // A break above everything else makes no empty page.
    const auto first = FirstFrom(start);
    // Breaks down to the first part don't count: if a heading at 14 opens the document and asks
    // for a new page, upper_bound looks for more than 14 and passes over it.
    const int above = first == layout_.parts.end() ? start : std::max(start, first->top);
    const auto wanted = std::upper_bound(layout_.breaks.begin(), layout_.breaks.end(), above);
    if (wanted != layout_.breaks.end() && *wanted <= end) return *wanted;
    if (end == layout_.height) return end;
    const int full = end;
    // Parts that begin at `start` itself are left out, as moving the end up to them would leave
    // the page empty.
    const auto from = FirstFrom(start + 1);
    // Moving the end up may cut another part, so it's repeated until nothing moves. With a room of
    // 100, a line from 90 to 110 moves the end to 90, which now cuts a paragraph from 60 to 95, so
    // the end becomes 60.
    for (bool moved = true; moved;) {
      moved = false;
      for (auto part = from; part != layout_.parts.end() && part->top < end; ++part) {
        if (part->bottom <= end || !StaysWhole(*part, room)) continue;
        end = part->top;
        moved = true;
      }
    }
    return end > start ? end : full;
  }

  bool StaysWhole(const Part& part, int room) const {
    // Lines count as whole at any height; rows and paragraphs higher than the room have to be cut.
    if (part.kind == Part::kLine) return true;
    return (part.kind == Part::kRow || automatic_) && part.bottom - part.top <= room;
  }

  std::vector<Part>::const_iterator FirstFrom(int top) const {
    return std::partition_point(layout_.parts.begin(), layout_.parts.end(),
                                [top](const Part& part) { return part.top < top; });
  }

  // A page doesn't begin with the gap between two paragraphs.
  int FirstBehind(int end) const {
    const auto next = FirstFrom(end);
    if (next == layout_.parts.end()) return end;
    // If a row goes on across the cut, the next page starts right at the cut, or some of the row
    // would be skipped. Otherwise a cut at 490 before a paragraph at 496 moves on to 496.
    const bool cutThrough =
        std::any_of(next - std::min<std::ptrdiff_t>(next - layout_.parts.begin(), 200), next,
                    [end](const Part& part) { return part.kind == Part::kRow && part.bottom > end; });
    return cutThrough ? end : next->top;
  }

  // The rows with heads of a table that goes on at `start`. Tables that consist of them get none.
  std::vector<const Part*> HeadsAt(int start, int room) const {
    std::vector<const Part*> heads;
    if (!automatic_ || start == 0) return heads;
    int height = 0;
    for (auto part = FirstFrom(start); part != layout_.parts.end() && part->top == start; ++part) {
      if (part->kind != Part::kRow || part->table < 0) continue;
      for (const int index : layout_.tables[part->table].headers) {
        const Part& head = layout_.parts[index];
        // A table that begins here shows its own heads; just those that ended above are repeated.
        if (head.bottom > start) break;
        height += head.bottom - head.top;
        if (height > room / 2) return {};
        heads.push_back(&head);
      }
      break;
    }
    return heads;
  }

  const Layout& layout_;
  bool automatic_;
  int last_ = 0;  // where the strip's content ends: what is below makes no empty page
  int start_ = 0;
  bool done_ = false;
};

}  // namespace

Paper Shrunk(const Paper& paper, int width) {
  // With 700 pixels between the margins and a width of 1399 the factor is 1400 / 700 = 2. The
  // extra pixel makes up for rounding.
  const double factor = std::max(1.0, static_cast<double>(width + 1) / std::max(1, paper.Width()));
  const auto scaled = [&](int length) { return static_cast<int>(std::lround(length * factor)); };
  const ui::Rect& margins = paper.margins;
  return {{scaled(paper.size.cx), scaled(paper.size.cy)},
          {scaled(margins.left), scaled(margins.top), scaled(margins.right), scaled(margins.bottom)},
          paper.shrink * factor};
}

bool PartsFit(const Content& content, const Paper& paper) {
  return HeightOf(content.header) + HeightOf(content.remarks) + HeightOf(content.footer) <=
         paper.Height() - kLeastRoom;
}

std::vector<Page> MakePages(const Content& content, const Paper& paper) {
  std::vector<Page> pages;
  if (!content.data) return pages;
  // Decided once for all pages: if the three leave less than half an inch on the first page, none
  // of them is shown on any.
  const bool fits = PartsFit(content, paper);
  Cutter cutter(*content.data, content.automaticBreaks);
  do {
    Page page;
    const bool first = pages.empty();
    const int left = paper.margins.left;
    int top = paper.margins.top, bottom = paper.size.cy - paper.margins.bottom;
    const auto add = [&](const Layout* part, int y) {
      if (part) page.push_back({part, 0, part->height, {left, y}});
      return HeightOf(part);
    };
    if (fits && (first || content.headerEverywhere)) top += add(content.header, top);
    if (fits && first) top += add(content.remarks, top);
    if (fits && (first || content.footerEverywhere)) {
      // The footer stands on the bottom margin, so its height goes off before it's placed.
      bottom -= HeightOf(content.footer);
      add(content.footer, bottom);
    }
    for (Piece& piece : cutter.Next(std::max(kLeastRoom, bottom - top))) {
      piece.at = piece.at + ui::Point{left, top};
      page.push_back(piece);
    }
    pages.push_back(std::move(page));
  } while (!cutter.Done());
  return pages;
}

void Paint(const Page& page, Painter* painter) {
  // Each piece shows what begins in it; only fills are cut.
  const auto forThings = [&](const auto& things, const Shelves& places, const Piece& piece, auto paint) {
    // From the strip to the page: with a piece from 1000 at y 80, a word at 1010 comes to 90.
    const ui::Point shift = piece.at - ui::Point{0, piece.top};
    for (const int index : places.Between(piece.top, piece.bottom)) {
      // A copy, as it's cut and shifted for this page while the layout stays unchanged.
      auto thing = things[index];
      if (thing.place.top >= piece.bottom || thing.place.bottom <= piece.top) continue;
      paint(thing, shift);
    }
  };
  for (const Piece& piece : page) {
    const Layout& layout = *piece.layout;
    forThings(layout.fills, layout.fillPlaces, piece, [&](Fill& fill, ui::Point shift) {
      fill.place.top = std::max(fill.place.top, piece.top);
      fill.place.bottom = std::min(fill.place.bottom, piece.bottom);
      fill.place = fill.place.Offset(shift);
      painter->Paint(fill);
    });
    forThings(layout.images, layout.imagePlaces, piece, [&](Image& image, ui::Point shift) {
      if (image.place.top < piece.top) return;
      image.place = image.place.Offset(shift);
      painter->Paint(image);
    });
    forThings(layout.words, layout.wordPlaces, piece, [&](Word& word, ui::Point shift) {
      if (word.place.top < piece.top) return;
      word.place = word.place.Offset(shift);
      word.baseline += shift.y;
      painter->Paint(word, layout.fonts[word.font]);
    });
  }
}

}  // namespace html
