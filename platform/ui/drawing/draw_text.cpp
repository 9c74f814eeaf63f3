// DrawText: lines, alignment, access keys and shortened texts.
#include "os/text.h"
#include "ui/drawing/device.h"
#include "ui/drawing/text.h"

namespace ui {

namespace {

// Shorten puts these where it takes characters out, and measures them as part of the width.
constexpr std::u16string_view kDots = u"...";

// Offsets into the text that is drawn, after ParsePrefix has taken out the marks, not into the
// caller's text.
struct Line {
  std::size_t start;
  std::size_t length;
};

bool IsLineEnd(char16_t c) { return c == u'\n' || c == u'\r'; }

// Breaks the line from `at` to `end` at spaces where it is wider than `width`. A word wider than that is
// clipped, or broken as well (DT_EDITCONTROL).
void BreakAtWords(HFONT font, std::u16string_view text, std::size_t at, std::size_t end, int width,
                  uint32_t flags, std::vector<Line>* lines) {
  // Right edges counted from `at`, so a later line has to take off what lies before it. With
  // characters 10 wide and a width of 30, "ab cd" fits up to the 'c', is cut back to "ab" and goes
  // on with "cd", whose `before` is 30.
  std::vector<int> ends = MeasureCharacters(font, text.substr(at, end - at));
  std::size_t start = at;
  while (start < end) {
    int before = start == at ? 0 : ends[start - at - 1];
    std::size_t fits = start;
    while (fits < end && ends[fits - at] - before <= width) ++fits;
    std::size_t cut = fits;
    if (fits < end && text[fits] != u' ') {
      while (cut > start && text[cut - 1] != u' ') --cut;
      if (cut == start) {
        // There is no space to go back to. At least one character is taken, even where none fits,
        // or the loop would never end. Without DT_EDITCONTROL the cut then moves on to the end of
        // the word.
        cut = std::max(fits, start + 1);
        if (cut < end && text[cut] >= 0xDC00 && text[cut] <= 0xDFFF) ++cut;  // pairs stay together
        while (!(flags & DT_EDITCONTROL) && cut < end && text[cut] != u' ') ++cut;
      }
    }
    // The spaces at a break go to neither line: the next one starts after them and this one ends
    // before them.
    std::size_t next = cut;
    while (next < end && text[next] == u' ') ++next;
    while (next < end && cut > start && text[cut - 1] == u' ') --cut;
    lines->push_back({start, cut - start});
    start = next;
  }
}

// An empty text gives one empty line, so DrawText still counts the height of a line for it.
std::vector<Line> BreakLines(HFONT font, std::u16string_view text, int width, uint32_t flags) {
  std::vector<Line> lines;
  std::size_t at = 0;
  while (true) {
    std::size_t end = at;
    while (end < text.size() && !IsLineEnd(text[end])) ++end;
    // BreakAtWords adds nothing for an empty range, so "a\n\nb" would lose its middle line there.
    if ((flags & DT_WORDBREAK) && end > at) {
      BreakAtWords(font, text, at, end, width, flags, &lines);
    } else {
      lines.push_back({at, end - at});
    }
    if (end >= text.size()) return lines;
    at = end + (text[end] == u'\r' && end + 1 < text.size() && text[end + 1] == u'\n' ? 2 : 1);
    if (at >= text.size()) return lines;  // a line end after the last line adds none
  }
}

// Gives the text back whole if it fits. With DT_PATH_ELLIPSIS, characters go from before the last
// separator, so "C:\docs\old\a.txt" may become "C:\do...\a.txt". Without that flag or a separator,
// they go from the end.
std::u16string Shorten(HFONT font, std::u16string_view text, int width, uint32_t flags) {
  if (MeasureText(font, text).cx <= width) return std::u16string(text);
  if (flags & DT_PATH_ELLIPSIS) {
    // The last name stays readable.
    std::size_t name = text.find_last_of(u"/\\");
    if (name != std::u16string_view::npos) {
      std::u16string end = std::u16string(kDots) + std::u16string(text.substr(name));
      for (std::size_t keep = name; keep > 0; --keep) {
        std::u16string candidate = std::u16string(text.substr(0, keep)) + end;
        if (MeasureText(font, candidate).cx <= width) return candidate;
      }
      // Not even one character fits in front of the dots, so the separator and the name are
      // shortened at the end like any other text.
      text = text.substr(name);
    }
  }
  // This is negative in a box narrower than the dots. Then nothing fits, and the return below
  // still keeps one character, as in "S...".
  int room = width - MeasureText(font, kDots).cx;
  std::vector<int> ends = MeasureCharacters(font, text);
  std::size_t keep = 0;
  while (keep < text.size() && ends[keep] <= room) ++keep;
  // A cut between the halves of a pair moves back by one: after "ab" and a pair, 3 becomes 2.
  if (keep > 0 && keep < text.size() && text[keep] >= 0xDC00 && text[keep] <= 0xDFFF) --keep;
  return std::u16string(text.substr(0, std::max<std::size_t>(keep, text.empty() ? 0 : 1))) +
         std::u16string(kDots);
}

// Whether it isn't drawn simply from its first character to the last.
bool TurnsRound(std::u16string_view line, uint32_t flags) {
  // A coarse test: everything from here up counts, CJK included, and takes the way through
  // VisualOrder.
  constexpr char16_t kFirstRightToLeft = 0x0590;
  return (flags & DT_RTLREADING) ||
         std::any_of(line.begin(), line.end(), [](char16_t c) { return c >= kFirstRightToLeft; });
}

std::u16string ExpandTabs(std::u16string_view text) {
  std::u16string expanded;
  std::size_t column = 0;
  for (char16_t c : text) {
    if (c == u'\t') {
      // One to eight spaces, counted in characters and not in pixels: six after "ab", eight at
      // column 8.
      std::size_t spaces = 8 - column % 8;
      expanded.append(spaces, u' ');
      column += spaces;
    } else {
      expanded += c;
      column = IsLineEnd(c) ? 0 : column + 1;
    }
  }
  return expanded;
}

// Measures the lines before any dots are put in, so DT_CALCRECT asks for the room of the full
// text.
int Widest(HFONT font, std::u16string_view text, const std::vector<Line>& lines) {
  int width = 0;
  for (const Line& line : lines)
    width = std::max(width, MeasureText(font, text.substr(line.start, line.length)).cx);
  return width;
}

// Between the edges of `rect`, whose top is the line's own.
void DrawLine(HDC dc, const PrefixedText& text, const Line& line, const Rect& rect, uint32_t flags) {
  HFONT font = GetCurrentFont(dc);
  std::u16string shortened;
  std::u16string_view shown = std::u16string_view(text.text).substr(line.start, line.length);
  if (flags & (DT_END_ELLIPSIS | DT_PATH_ELLIPSIS | DT_WORD_ELLIPSIS)) {
    shortened = Shorten(font, shown, rect.Width(), flags);
    shown = shortened;
  }
  int left = rect.left;
  if (flags & (DT_CENTER | DT_RIGHT)) {
    int width = MeasureText(font, shown).cx;
    // DT_RIGHT wins over DT_CENTER. A centred text wider than the box sticks out on both sides:
    // 140 in 100 starts 20 before the left edge.
    left = flags & DT_RIGHT ? rect.right - width : rect.left + (rect.Width() - width) / 2;
  }
  if (TurnsRound(shown, flags)) {
    TextOut(dc, {left, rect.top}, os::VisualOrder(shown, flags & DT_RTLREADING));
  } else {
    TextOut(dc, {left, rect.top}, shown);
  }
  // The mark counts from the start of the whole text: 12 in a line that starts at 10 is 2 here.
  // For the other lines it falls outside, and they get no bar.
  int marked = text.underlined - static_cast<int>(line.start);
  if (text.underlined < 0 || flags & DT_HIDEPREFIX || marked < 0 || marked >= static_cast<int>(shown.size()))
    return;
  int from = MeasureText(font, shown.substr(0, marked)).cx;
  int to = MeasureText(font, shown.substr(0, marked + 1)).cx;
  Rect bar = Rect::At({left + from, rect.top + GetTextMetrics(font).ascent + 1}, {to - from, 1});
  Context* context = FindContext(dc);
  // FillMixed wants the target's coordinates, hence Place. Filling a bar leaves the context's pen
  // and position as they are.
  FillMixed(context, context->Place(bar), Mix(context->now.rop2, context->now.textColor));
}

}  // namespace

// "Save && &Quit" becomes "Save & Quit" with `underlined` 7 and `key` 'Q'. Of several marks the
// last one counts, and a single '&' at the very end is dropped.
PrefixedText ParsePrefix(std::u16string_view text) {
  PrefixedText parsed;
  parsed.text.reserve(text.size());
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] != u'&') {
      parsed.text += text[i];
    } else if (i + 1 < text.size()) {
      if (text[i + 1] != u'&') {
        parsed.underlined = static_cast<int>(parsed.text.size());
        parsed.key = text[i + 1];
      }
      parsed.text += text[++i];
    }
  }
  // Small letters of ASCII and Latin-1 lie 32 above their capitals, so 0xE9 becomes 0xC9. 0xF7 is
  // the division sign and has no capital.
  if ((parsed.key >= u'a' && parsed.key <= u'z') ||
      (parsed.key >= 0xE0 && parsed.key <= 0xFE && parsed.key != 0xF7)) {
    parsed.key = static_cast<char16_t>(parsed.key - 32);
  }
  return parsed;
}

int DrawText(HDC dc, std::u16string_view given, const Rect& rect, uint32_t flags) {
  // The copy has to be a non-const variable: passing `rect` on would choose this same overload
  // again, without end.
  Rect box = rect;
  return DrawText(dc, given, box, flags & ~DT_CALCRECT);
}

int DrawText(HDC dc, std::u16string_view given, Rect& rect, uint32_t flags) {
  if (!FindContext(dc)) return 0;
  HFONT font = GetCurrentFont(dc);
  TextMetrics metrics = GetTextMetrics(font);
  int lineHeight = metrics.height + (flags & DT_EXTERNALLEADING ? metrics.externalLeading : 0);

  PrefixedText parsed;
  if (flags & DT_NOPREFIX) {
    parsed.text = given;
  } else {
    parsed = ParsePrefix(given);
  }
  if (flags & DT_EXPANDTABS) parsed.text = ExpandTabs(parsed.text);
  std::vector<Line> lines;
  if (flags & DT_SINGLELINE) {
    lines.push_back({0, parsed.text.size()});
  } else {
    lines = BreakLines(font, parsed.text, rect.Width(), flags);
  }

  int height = static_cast<int>(lines.size()) * lineHeight;
  int top = rect.top;
  // Several lines start at the top whatever the flags say. One line of 16 in a box of 20 starts 2
  // lower with DT_VCENTER; DT_BOTTOM wins over it.
  if (flags & DT_SINGLELINE) {
    if (flags & DT_VCENTER) top = rect.top + (rect.Height() - height) / 2;
    if (flags & DT_BOTTOM) top = rect.bottom - height;
  }
  // Nothing is drawn. A box without height keeps its top, as there is nothing to align the text
  // in.
  if (flags & DT_CALCRECT) {
    if (rect.Height() > 0) rect.top = top;
    rect.right = rect.left + Widest(font, parsed.text, lines);
    rect.bottom = rect.top + height;
    return height;
  }

  // Clipping costs more than drawing a short text: only where it sticks out.
  int level = 0;
  bool fits =
      top >= rect.top && top + height <= rect.bottom && Widest(font, parsed.text, lines) <= rect.Width();
  if (!(flags & DT_NOCLIP) && !fits) {
    level = SaveDC(dc);
    IntersectClipRect(dc, rect);
  }
  // Taken after the clipping above, so lines outside the box are skipped too, not just those
  // outside the context's own clip.
  Rect visible = GetClipBox(dc);
  for (const Line& line : lines) {
    if (top < visible.bottom && top + lineHeight > visible.top)
      DrawLine(dc, parsed, line, {rect.left, top, rect.right, top + lineHeight}, flags);
    top += lineHeight;
  }
  // A level of 0 means that nothing was saved; otherwise this takes the clip to `rect` away again.
  if (level) RestoreDC(dc, level);
  return height;
}

}  // namespace ui
