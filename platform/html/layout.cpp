// The layout is litehtml's. It asks a container for widths of words and draws into it; nothing else here
// knows it.
#include "html/layout.h"

#include <litehtml/litehtml.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <tuple>

#include "html/cleaning.h"
#include "os/text.h"
#include "ui/drawing/outline_text.h"

namespace html {
namespace {

// The package has no sheet of its own. `thead` and `tfoot` as in CSS would get no size, `br` as a block no
// line.
constexpr char kDefaultSheet[] = R"(
html, body, address, blockquote, center, div, dl, dt, dd, fieldset, form, h1, h2, h3, h4, h5, h6, hr, ol, p, pre, ul
  { display: block }
head, style, title, script, meta { display: none }
body { margin: 0px }
p, dl, ul, ol, blockquote { margin: 8px 0px }
blockquote, dd, ul, ol { margin-left: 30px }
li { display: list-item }
ol { list-style-type: decimal }
h1, h2, h3, h4, h5, h6, b, strong, th { font-weight: bold }
h1 { font-size: 24px; margin: 14px 0px 10px 0px }
h2 { font-size: 19px; margin: 14px 0px 8px 0px }
h3 { font-size: 16px; margin: 12px 0px 6px 0px }
h4, h5, h6 { font-size: 13px; margin: 10px 0px 5px 0px }
i, em, cite, address { font-style: italic }
u, ins { text-decoration: underline }
s, strike, del { text-decoration: line-through }
pre, code, tt, kbd { font-family: monospace }
pre { white-space: pre; margin: 8px 0px }
small { font-size: 11px }
big { font-size: 17px }
center, caption, th { text-align: center }
br, img { display: inline-block }
hr { border-top: 1px solid #808080; margin: 6px 0px; height: 0px }
sub { font-size: 10px; position: relative; top: 3px }
sup { font-size: 10px; position: relative; top: -4px }
table { display: table; border-collapse: separate; border-spacing: 2px; text-align: left }
tbody, thead, tfoot { display: table-row-group }
tr { display: table-row }
td, th { display: table-cell; vertical-align: middle; padding: 1px }
caption { display: table-caption }
table[border] { border: 1px solid #808080 }
table[border] td, table[border] th { border: 1px solid #808080 }
table[border="0"], table[border="0"] td, table[border="0"] th { border-width: 0px; border-style: none }
)";

constexpr int kDefaultSize = 13;  // pixels: 10 points

// Drops alpha, so a half transparent colour is recorded as a solid one.
ui::Color ColorOf(const litehtml::web_color& color) { return ui::Rgb(color.red, color.green, color.blue); }
ui::Rect RectOf(const litehtml::position& place) {
  return ui::Rect::At({place.x, place.y}, {place.width, place.height});
}

// litehtml calls this back while the document is parsed, rendered and drawn. Nothing is painted:
// the draw calls append fills, words and images to the Layout, and the order in which they come is
// later the painting order within each kind. The layout isn't owned and has to outlive the
// container.
class Container final : public litehtml::document_container {
 public:
  // Pictures move into shared pointers, so those that the layout takes over live on when the
  // container is gone.
  Container(Layout* layout, Cleaned&& cleaned) : layout_(layout) {
    for (auto& [name, picture] : cleaned.images)
      images_[name] = std::make_shared<const ui::Bitmap>(std::move(picture));
  }

  // Only the first family of the list is used: `"Arial", sans-serif` gives Arial, as the quotes
  // are taken out below. Equal specs share one entry in the layout's fonts. The handle is that
  // entry's index plus 1, so 0 stays free for no font.
  litehtml::uint_ptr create_font(const char* faces, int size, int weight, litehtml::font_style italic,
                                 unsigned decoration, litehtml::font_metrics* metrics) override {
    const std::string names = faces ? faces : "";
    ui::FontSpec spec = {.face = os::FromUtf8(names.substr(0, names.find(','))),
                         .height = std::clamp(size, 1, 400),
                         .weight = weight,
                         .italic = italic == litehtml::fontStyleItalic,
                         .underline = (decoration & litehtml::font_decoration_underline) != 0,
                         .strikeOut = (decoration & litehtml::font_decoration_linethrough) != 0};
    std::erase_if(spec.face, [](char16_t c) { return c == u'"' || c == u'\''; });
    const ui::OutlineFont& font = ui::OutlineFont::For(spec);
    // Both are fractions of the letters' size. Each is rounded up for itself, and draw_text rounds
    // the ascent in the same way to meet the same baseline.
    metrics->ascent = static_cast<int>(std::ceil(font.ascent() * spec.height));
    metrics->descent = static_cast<int>(std::ceil(font.descent() * spec.height));
    metrics->height = metrics->ascent + metrics->descent;
    metrics->x_height = spec.height / 2;
    metrics->draw_spaces = spec.underline || spec.strikeOut;
    const auto known = std::find(layout_->fonts.begin(), layout_->fonts.end(), spec);
    // Taken before push_back, which may invalidate `known`. For a new spec it equals the old size,
    // which is just where the spec is put.
    const auto index = known - layout_->fonts.begin();
    if (known == layout_->fonts.end()) layout_->fonts.push_back(spec);
    return static_cast<litehtml::uint_ptr>(index + 1);
  }
  // Handles are indexes into the layout's fonts, which the words still need when the document is
  // gone, so nothing is released.
  void delete_font(litehtml::uint_ptr) override {}
  // Rounds up to whole pixels, but an excess of up to 0.05 doesn't count: 20.03 gives 20, while
  // 20.2 gives 21.
  int text_width(const char* text, litehtml::uint_ptr font) override {
    const ui::FontSpec& spec = Font(font);
    return static_cast<int>(
        std::ceil(ui::OutlineFont::For(spec).Width(os::FromUtf8(text)) * spec.height - 0.05));
  }
  void draw_text(litehtml::uint_ptr, const char* text, litehtml::uint_ptr font, litehtml::web_color color,
                 const litehtml::position& place) override {
    const ui::FontSpec& spec = Font(font);
    const double ascent = std::ceil(ui::OutlineFont::For(spec).ascent() * spec.height);
    std::u16string word = os::FromUtf8(text);
    // Blanks show nothing unless they are underlined or struck out.
    if (word.find_first_not_of(u" \t\r\n") == word.npos && !spec.underline && !spec.strikeOut) return;
    layout_->words.push_back({.place = RectOf(place),
                              .baseline = place.y + static_cast<int>(ascent),
                              .font = static_cast<int>(font) - 1,
                              .color = ColorOf(color),
                              .text = std::move(word)});
  }
  // Adding half the divisor rounds to the nearest pixel: 10 points give (960 + 36) / 72 = 13, 11
  // points give (1056 + 36) / 72 = 15.
  int pt_to_px(int points) const override { return (points * kPixelsPerInch + 36) / 72; }
  int get_default_font_size() const override { return kDefaultSize; }
  const char* get_default_font_name() const override { return "sans-serif"; }

  void draw_list_marker(litehtml::uint_ptr hdc, const litehtml::list_marker& marker) override {
    // Relies on litehtml's order of styles, in which none, circle, disc and square stand before
    // armenian and the numbering ones after it. Whatever the numbering style, the number is
    // written in decimal digits.
    const bool numbered = marker.marker_type >= litehtml::list_style_type_armenian;
    const std::string text = numbered ? std::to_string(marker.index) + "." : "•";
    litehtml::font_metrics metrics;
    const litehtml::uint_ptr font =
        numbered && marker.font
            ? marker.font
            : create_font("sans-serif", kDefaultSize, 400, litehtml::fontStyleNormal, 0, &metrics);
    const ui::FontSpec& spec = Font(font);
    const int width = text_width(text.c_str(), font), height = spec.height * 5 / 4;
    // A bullet is centred on the marker's box: a box from 100 with height 20 and letters of 13
    // give a height of 16 and y = 100 + 10 - 8 = 102.
    const int y = numbered ? marker.pos.y : marker.pos.y + marker.pos.height / 2 - height / 2;
    // Aligned to the right, so that `9.` and `10.` end at the same place and longer numbers grow
    // to the left.
    draw_text(hdc, text.c_str(), font, marker.color, {marker.pos.right() - width, y, width, height});
  }

  void load_image(const char*, const char*, bool) override {}
  void get_image_size(const char* name, const char*, litehtml::size& size) override {
    const auto image = images_.find(name ? name : "");
    if (image == images_.end()) return;
    size.width = image->second->size.cx;
    size.height = image->second->size.cy;
  }
  // litehtml sends the pictures of `img` elements this way too. The root's background colour is
  // left out, and an image is recorded once at its position, without repetition.
  void draw_background(litehtml::uint_ptr, const litehtml::background_paint& background) override {
    if (background.color.alpha > 0 && !background.is_root)
      AddFill(RectOf(background.clip_box), ColorOf(background.color));
    const auto image = images_.find(background.image);
    if (image != images_.end())
      layout_->images.push_back({ui::Rect::At({background.position_x, background.position_y},
                                              {background.image_size.width, background.image_size.height}),
                                 image->second});
  }
  // Each side becomes a filled rectangle inside the box, so dotted or dashed borders come out
  // solid. A box from 10 to 110 with a right border of 2 gets a fill from 108 to 110.
  void draw_borders(litehtml::uint_ptr, const litehtml::borders& borders, const litehtml::position& place,
                    bool) override {
    const ui::Rect box = RectOf(place);
    const auto side = [&](const litehtml::border& border, const ui::Rect& rect) {
      if (border.width > 0 && border.style > litehtml::border_style_hidden)
        AddFill(rect, ColorOf(border.color));
    };
    side(borders.top, {box.left, box.top, box.right, box.top + borders.top.width});
    side(borders.bottom, {box.left, box.bottom - borders.bottom.width, box.right, box.bottom});
    side(borders.left, {box.left, box.top, box.left + borders.left.width, box.bottom});
    side(borders.right, {box.right - borders.right.width, box.top, box.right, box.bottom});
  }

  void set_caption(const char* title) override { layout_->title = os::FromUtf8(title ? title : ""); }
  void set_base_url(const char*) override {}
  void link(const std::shared_ptr<litehtml::document>&, const litehtml::element::ptr&) override {}
  void on_anchor_click(const char*, const litehtml::element::ptr&) override {}
  void set_cursor(const char*) override {}
  // Other transformations, such as capitalize, leave the text as it is.
  void transform_text(litehtml::tstring& text, litehtml::text_transform how) override {
    if (how == litehtml::text_transform_uppercase) text = os::ToUtf8(os::Upper(os::FromUtf8(text)));
    if (how == litehtml::text_transform_lowercase) text = os::ToUtf8(os::Lower(os::FromUtf8(text)));
  }
  void import_css(litehtml::tstring&, const litehtml::tstring&, litehtml::tstring&) override {}
  void set_clip(const litehtml::position&, const litehtml::border_radiuses&, bool, bool) override {}
  void del_clip() override {}
  // The height is nominal, ten inches; the strip's real height comes from the document after
  // rendering.
  void get_client_rect(litehtml::position& client) const override {
    client = {0, 0, layout_->width, 10 * kPixelsPerInch};
  }
  // Null lets litehtml make its own element for the tag.
  std::shared_ptr<litehtml::element> create_element(const char*, const litehtml::string_map&,
                                                    const std::shared_ptr<litehtml::document>&) override {
    return nullptr;
  }
  void get_media_features(litehtml::media_features& media) const override {
    media.type = litehtml::media_type_print;
    media.width = media.device_width = layout_->width;
    media.height = media.device_height = 10 * kPixelsPerInch;
    media.color = 8;
    media.resolution = kPixelsPerInch;
  }
  void get_language(litehtml::tstring& language, litehtml::tstring& culture) const override {
    language = "en";
    culture.clear();
  }

 private:
  // Undoes the plus 1 of create_font. Handle 0 falls back to the first font, so there has to be
  // one.
  const ui::FontSpec& Font(litehtml::uint_ptr font) const { return layout_->fonts[font > 0 ? font - 1 : 0]; }
  void AddFill(const ui::Rect& place, ui::Color color) {
    if (!place.Empty()) layout_->fills.push_back({place, color});
  }

  Layout* layout_;
  std::map<std::string, std::shared_ptr<const ui::Bitmap>> images_;
};

// Finds rows, paragraphs and wanted breaks. Places count from the strip's start.
class Survey {
 public:
  explicit Survey(Layout* layout) : layout_(layout) {}

  // Walks the rendered tree depth first. `table` is the index of the innermost table around the
  // element; being passed by value, it's the outer one again once a nested table has been walked.
  void Visit(const litehtml::element& element, int table) {
    const litehtml::style_display display = element.get_display();
    if (display == litehtml::display_none) return;
    if (display == litehtml::display_table || display == litehtml::display_inline_table) {
      // Numbers are given on entry, so a table has a lower number than those nested in it.
      // AddRow's test against headed_ rests on that.
      table = static_cast<int>(layout_->tables.size());
      layout_->tables.emplace_back();
    }
    if (display == litehtml::display_table_row) {
      AddRow(element, table);
    } else if (display == litehtml::display_block || display == litehtml::display_list_item ||
               display == litehtml::display_table) {
      AddBlock(element, display);
    }
    for (std::size_t i = 0; i < element.get_children_count(); ++i)
      Visit(*element.get_child(static_cast<int>(i)), table);
  }

 private:
  // A row's place is that of its cells.
  void AddRow(const litehtml::element& row, int table) {
    // A row without cells keeps these start values, and as INT32_MAX isn't below 0, the test after
    // the loop drops it.
    Part part = {.kind = Part::kRow, .top = INT32_MAX, .bottom = 0, .table = table};
    for (std::size_t i = 0; i < row.get_children_count(); ++i) {
      const litehtml::element& cell = *row.get_child(static_cast<int>(i));
      if (cell.get_display() != litehtml::display_table_cell) continue;
      const ui::Rect place = PlaceOf(cell);
      part.top = std::min(part.top, place.top);
      part.bottom = std::max(part.bottom, place.bottom);
      // One `th` is enough, so a row whose first cell alone is a heading counts as well.
      part.header = part.header || std::strcmp(cell.get_tagName(), "th") == 0;
    }
    if (part.top < part.bottom) {
      AddBreaks(row, part.top, part.bottom);
      layout_->parts.push_back(part);
      // The first row of a table, if it has heads, is also entered as a title, which KeepTitles
      // stretches over the row that follows: heads from 30 to 50 and a next row from 52 to 72 give
      // a title from 30 to 72.
      if (part.header && table > headed_)
        layout_->parts.push_back(
            {.kind = Part::kParagraph, .top = part.top, .bottom = part.bottom, .title = true});
      // Set by rows without heads too, so a row with heads further down doesn't become a title.
      // The maximum keeps the later rows of an outer table out after a nested one was seen.
      headed_ = std::max(headed_, table);
    }
  }

  // Breaks count for each block, but only text blocks and tables styled to avoid breaks become
  // parts. A div or a list stays open to cuts between its paragraphs.
  void AddBlock(const litehtml::element& block, litehtml::style_display display) {
    static constexpr const char* kParagraphs[] = {"p",  "pre", "li", "h1", "h2",
                                                  "h3", "h4",  "h5", "h6", "address"};
    const ui::Rect place = PlaceOf(block);
    AddBreaks(block, place.top, place.bottom);
    const char* name = block.get_tagName();
    const bool isWhole = display == litehtml::display_table
                             ? Says(block, "page-break-inside", "avoid")
                             : std::any_of(std::begin(kParagraphs), std::end(kParagraphs),
                                           [&](const char* known) { return std::strcmp(known, name) == 0; });
    if (isWhole && place.top < place.bottom)
      layout_->parts.push_back({.kind = Part::kParagraph,
                                .top = place.top,
                                .bottom = place.bottom,
                                .title = name[0] == 'h' && name[1] >= '1' && name[1] <= '6'});
  }

  // The same place may come in twice, say from a block and its first child. That does no harm, as
  // EndOf passes over the breaks down to the page's start.
  void AddBreaks(const litehtml::element& element, int top, int bottom) {
    if (Says(element, "page-break-before", "always")) layout_->breaks.push_back(top);
    if (Says(element, "page-break-after", "always")) layout_->breaks.push_back(bottom);
  }

  static bool Says(const litehtml::element& element, const char* property, const char* value) {
    // `false` asks for the element's own value without its parents', so the children of a block
    // with a break don't ask for it again.
    const char* found = element.get_style_property(property, false, "");
    return found && std::strcmp(found, value) == 0;
  }

  // litehtml's placement is the content alone; padding and borders are added around it, margins
  // not. Content from 10 to 50 with padding 1 and border 1 gives 8 to 52.
  static ui::Rect PlaceOf(const litehtml::element& element) {
    const litehtml::position inner = element.get_placement();
    const litehtml::margins padding = element.get_paddings(), borders = element.get_borders();
    return {inner.x - padding.left - borders.left, inner.y - padding.top - borders.top,
            inner.right() + padding.right + borders.right, inner.bottom() + padding.bottom + borders.bottom};
  }

  Layout* layout_;
  int headed_ = -1;  // the last table whose first row was seen
};

}  // namespace

// Makes a heading as long as the line or row that follows, of a table one below its heads. Parts are sorted.
void KeepTitles(std::vector<Part>* parts) {
  // Goes from the last title up, so if the part that follows is a title itself, its bottom is
  // already extended. Only bottoms change, which keeps the order by tops that later searches need.
  for (auto title = parts->rbegin(); title != parts->rend(); ++title) {
    if (!title->title) continue;
    int behind = title->bottom;
    for (auto next = title.base(); next != parts->end(); ++next) {
      // Skips what begins beside or inside the title, such as its own text, and a line without
      // height right at its lower edge.
      if (next->top < behind || (next->kind == Part::kLine && next->bottom <= title->bottom)) continue;
      title->bottom = next->bottom;
      // A row with heads isn't enough to stay with: it's added, and the search goes on below it
      // until a part without heads ends it.
      if (!next->header) break;
      behind = next->bottom;
    }
  }
}

constexpr int kShelf = 256;  // pixels

// Puts a thing on each shelf it touches: from 200 to 600 it goes on shelves 0, 1 and 2. `bottom -
// 1` keeps one that ends at 256 off shelf 1, and one without height still gets the shelf of its
// top.
void Shelves::Add(int index, int top, int bottom) {
  const int first = std::max(0, top) / kShelf, last = std::max(top, bottom - 1) / kShelf;
  if (last < first) return;
  if (static_cast<std::size_t>(last) >= shelves_.size()) shelves_.resize(static_cast<std::size_t>(last) + 1);
  for (int shelf = first; shelf <= last; ++shelf) shelves_[shelf].push_back(index);
}

// Takes whole shelves, so callers have to compare the places themselves: 300 to 500 brings
// everything that touches 256 to 511.
std::vector<int> Shelves::Between(int top, int bottom) const {
  std::vector<int> found;
  const auto last = std::min(shelves_.size(), static_cast<std::size_t>(std::max(0, bottom) / kShelf + 1));
  for (auto shelf = static_cast<std::size_t>(std::max(0, top) / kShelf); shelf < last; ++shelf)
    found.insert(found.end(), shelves_[shelf].begin(), shelves_[shelf].end());
  // A thing on several shelves is found several times. Ascending indexes also restore the order of
  // drawing, so what lies on top stays on top.
  std::sort(found.begin(), found.end());
  found.erase(std::unique(found.begin(), found.end()), found.end());
  return found;
}

// Parses, renders and draws the document into the layout, then derives what cutting and painting
// pages need. Text that is empty after cleaning, or gives no document, returns early.
Layout LayOut(const std::string& bytes, const os::Path& folder, int width) {
  Layout layout;
  layout.width = std::max(1, width);
  Cleaned cleaned = Clean(bytes, folder);
  // Taken out first, since the rest of `cleaned` is moved into the container, which keeps just the
  // pictures.
  const std::string text = std::move(cleaned.text);
  if (text.empty()) return layout;
  Container container(&layout, std::move(cleaned));
  litehtml::context context;
  context.load_master_stylesheet(kDefaultSheet);
  // Declared after the container and the context, so it's destroyed before them; it holds a
  // pointer to the container.
  const litehtml::document::ptr document =
      litehtml::document::createFromUTF8(text.c_str(), &container, &context);
  if (!document || !document->root()) return layout;
  // Gives the elements their places. Drawing and the survey read them, so it has to come first.
  document->render(layout.width);
  layout.height = document->height();
  // The clip also covers what sticks out of the width asked for, so litehtml doesn't leave it out.
  const litehtml::position all(0, 0, std::max(layout.width, document->width()), layout.height);
  document->draw(0, 0, 0, &all);
  // Asked for 600, with an unbreakable word that ends at 640, the strip becomes 640 wide.
  for (const Word& word : layout.words) layout.width = std::max(layout.width, word.place.right);
  for (const Image& image : layout.images) layout.width = std::max(layout.width, image.place.right);
  Survey(&layout).Visit(*document->root(), -1);

  // Each word and image counts as a line, which keeps a page's end from going through letters or
  // pictures.
  for (const Word& word : layout.words)
    layout.parts.push_back({.kind = Part::kLine, .top = word.place.top, .bottom = word.place.bottom});
  for (const Image& image : layout.images)
    layout.parts.push_back({.kind = Part::kLine, .top = image.place.top, .bottom = image.place.bottom});
  // By top, then the taller first, then by kind: a row from 30 to 50 stands before a line from 30
  // to 40. HeadsAt thus meets an outer row before a lower one nested in it.
  std::sort(layout.parts.begin(), layout.parts.end(), [](const Part& a, const Part& b) {
    return std::tuple(a.top, -a.bottom, a.kind) < std::tuple(b.top, -b.bottom, b.kind);
  });
  KeepTitles(&layout.parts);
  std::sort(layout.breaks.begin(), layout.breaks.end());
  const auto shelve = [](const auto& things, Shelves* shelves) {
    // The shelves keep indexes, so the lists may not be reordered from here on.
    for (std::size_t i = 0; i < things.size(); ++i)
      shelves->Add(static_cast<int>(i), things[i].place.top, things[i].place.bottom);
  };
  shelve(layout.fills, &layout.fillPlaces);
  shelve(layout.words, &layout.wordPlaces);
  shelve(layout.images, &layout.imagePlaces);
  // Has to follow the sorting, because the headers are indexes into the sorted parts.
  for (std::size_t i = 0; i < layout.parts.size(); ++i) {
    const Part& part = layout.parts[i];
    if (part.kind == Part::kRow && part.header && part.table >= 0)
      layout.tables[part.table].headers.push_back(static_cast<int>(i));
  }
  return layout;
}

}  // namespace html
