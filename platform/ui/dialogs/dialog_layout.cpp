// Places controls whose template says only what they are, in the order of the template:
//
//   Label:        [field........] [...]      a label stands before its field, small buttons behind it
//   [x] Check box                            check boxes, radio buttons and texts take a row
//   +- Group --------------------------+     a group reaches to the next one or to the closing buttons
//   | [list or grid, over what is left]|
//   +----------------------------------+
//                     [ OK ] [ Cancel ]      the closing buttons
//
// Rows move closer, and then pairs stand side by side, when the dialog is too low for them.
#include <algorithm>
#include <numeric>

#include "ui/dialogs/dialog_template.h"
#include "ui/drawing/text.h"

namespace ui {

namespace {

// These and all other measures here are dialog units, which become pixels only when the window is
// built.
constexpr int kMargin = 7;
constexpr int kButtonWidth = 50;
constexpr int kButtonHeight = 14;
constexpr int kLabelHeight = 8;

enum class Kind { kText, kField, kTall, kCheck, kButton, kGroup };

bool Ends(std::u16string_view text, std::u16string_view with) { return text.ends_with(with); }

Kind KindOf(const DialogItem& item) {
  const std::u16string& name = item.className;
  if (name == u"Button") {
    const uint32_t type = item.style & BS_TYPEMASK;
    if (type == BS_GROUPBOX) return Kind::kGroup;
    // BS_PUSHBUTTON and BS_DEFPUSHBUTTON are 0 and 1, the lowest types; what remains are check
    // boxes and radio buttons.
    return type <= BS_DEFPUSHBUTTON || type == BS_OWNERDRAW ? Kind::kButton : Kind::kCheck;
  }
  // An empty static is there to show a value, so it counts as a field, and a text before it
  // becomes its label.
  if (name == u"Static") return item.text.empty() ? Kind::kField : Kind::kText;
  if (name == u"Edit") return item.style & ES_MULTILINE ? Kind::kTall : Kind::kField;
  for (std::u16string_view tall : {u"ListBox", u"SysListView32", u"SysTreeView32"}) {
    if (name == tall) return Kind::kTall;
  }
  for (std::u16string_view tall : {u"Grid", u"Tree", u"PropertyEdit"}) {  // hosted ones by their names
    if (item.text.find(tall) != item.text.npos) return Kind::kTall;
  }
  return Kind::kField;
}

// Run takes off the closing buttons, lets Split sort the rest into sections and rows, picks a
// density by means of Height and sets the places with Place. Height and Place must count rows
// alike: Height decides what fits and what is left over, and Place relies on it.
class Layout {
 public:
  // The members are initialized in the order of their declaration, so font_ exists when base_ is
  // measured with it.
  explicit Layout(DialogTemplate& dialog)
      : dialog_(dialog), font_(CreatePointFont(dialog.face, dialog.points)), base_(DialogBaseUnits(font_)) {}
  ~Layout() { DeleteObject(font_); }

  void Run() {
    std::vector<DialogItem*> items;
    for (DialogItem& item : dialog_.items) {
      if (!item.placed) items.push_back(&item);
    }
    if (items.empty()) return;
    std::vector<DialogItem*> closing;
    if (!(dialog_.style & WS_CHILD)) {
      // The buttons at the very end of the template are the closing ones. They are taken from the
      // back and put in at the front, which keeps their order. A page has none, so its last
      // buttons stay ordinary rows.
      while (!items.empty() && KindOf(*items.back()) == Kind::kButton) {
        closing.insert(closing.begin(), items.back());
        items.pop_back();
      }
    }
    const bool fixedWidth = dialog_.place.Width() > 0, fixedHeight = dialog_.place.Height() > 0;
    // A width of 0 leaves the choice to the layout.
    if (!fixedWidth) dialog_.place.right = dialog_.place.left + 200;
    const int width = dialog_.place.Width() - 2 * kMargin;
    const int foot = closing.empty() ? 0 : kButtonHeight + kMargin;

    const std::vector<Section> sections = Split(items);
    int room = 0;
    int needed = 0;
    // Goes from the loosest density to tighter ones and stops at the first that fits. If the
    // height is open, room equals needed, so the first one is taken. If none fits, the last one
    // tried stays in density_.
    for (const Density density :
         {Density{4, 12, 1}, Density{2, 12, 1}, Density{1, 11, 1}, Density{3, 12, 2}, Density{1, 11, 2}}) {
      if (density.columns > 1 && !FitsInColumns(sections, width)) break;
      density_ = density;
      needed = std::accumulate(sections.begin(), sections.end(), 0, [&](int sum, const Section& section) {
        return sum + Height(section, width, 0);
      });
      room = (fixedHeight ? dialog_.place.Height() : needed + 2 * kMargin + foot) - 2 * kMargin - foot;
      if (needed <= room) break;
    }
    if (!fixedHeight) dialog_.place.bottom = dialog_.place.top + needed + 2 * kMargin + foot;

    const auto tall =
        std::count_if(items.begin(), items.end(), [](auto* item) { return KindOf(*item) == Kind::kTall; });
    // With room for 100, 76 needed and two tall controls, each of them gets 12 more. When the rows
    // don't even fit, nothing is taken away from them.
    const int extra = tall ? std::max(0, (room - needed) / static_cast<int>(tall)) : 0;
    int y = kMargin;
    for (const Section& section : sections) y = Place(section, kMargin, y, width, extra);

    int right = dialog_.place.Width() - kMargin;
    // Goes from right to left, so the last button ends at the margin. In a width of 200 two
    // buttons of 50 take 143 to 193 and 89 to 139.
    for (auto button = closing.rbegin(); button != closing.rend(); ++button) {
      const int buttonWidth = std::max(kButtonWidth, TextWidth((*button)->text) + 10);
      SetPlace(**button, right - buttonWidth, dialog_.place.Height() - kMargin - kButtonHeight, buttonWidth,
               kButtonHeight);
      right -= buttonWidth + 4;
    }
  }

 private:
  struct Density {
    int gap;      // between rows
    int field;    // height of a field
    int columns;  // of label and field pairs
  };
  // A label is set only for a pair. The first item is the main control; further ones are small
  // buttons behind it, or the rest of a row of buttons.
  struct Row {
    DialogItem* label = nullptr;
    std::vector<DialogItem*> items;
    Kind kind = Kind::kText;
  };
  // Without a group these are the controls before the first group box. The pointers lead into the
  // items of the dialog, so that list must not grow or shrink while the layout runs.
  struct Section {
    DialogItem* group = nullptr;
    std::vector<Row> rows;
  };

  int TextWidth(std::u16string_view text) const {
    // Four units make up the average character width base_.cx. The division rounds up, and one
    // unit is added to spare: 50 pixels at a base of 6 give 205 / 6 = 34, and so 35. The mark of
    // an access key isn't measured.
    return (MeasureText(font_, ParsePrefix(text).text).cx * 4 + base_.cx - 1) / base_.cx + 1;
  }

  static void SetPlace(DialogItem& item, int x, int y, int width, int height) {
    item.place = {x, y, x + std::max(width, 4), y + height};
    item.placed = true;
  }

  static std::vector<Section> Split(const std::vector<DialogItem*>& items) {
    std::vector<Section> sections(1);
    for (std::size_t i = 0; i < items.size(); ++i) {
      const Kind kind = KindOf(*items[i]);
      std::vector<Row>& rows = sections.back().rows;
      if (kind == Kind::kGroup) {
        // This may move the sections in memory, so rows must not be used after it; the next round
        // fetches it anew.
        sections.push_back({items[i], {}});
      } else if (kind == Kind::kText && i + 1 < items.size() && KindOf(*items[i + 1]) == Kind::kField) {
        rows.push_back({items[i], {items[i + 1]}, Kind::kField});
        // The field has gone into the row with its label and must not get one of its own.
        ++i;
      } else if (kind == Kind::kButton && !rows.empty() &&
                 (rows.back().kind == Kind::kButton ||
                  (rows.back().kind == Kind::kField && SmallButton(*items[i])))) {
        // A button joins a row of buttons, or a field if it is small. Behind a list or a check box
        // it begins a new row.
        rows.back().items.push_back(items[i]);
      } else {
        rows.push_back({nullptr, {items[i]}, kind});
      }
    }
    // When the template begins with a group box, nothing has come into the first section.
    if (sections.front().rows.empty()) sections.erase(sections.begin());
    return sections;
  }

  static bool SmallButton(const DialogItem& item) { return item.text.size() <= 3 || Ends(item.text, u"..."); }

  bool FitsInColumns(const std::vector<Section>& sections, int width) const {
    constexpr int kLeastField = 40;
    // 12 is what a group takes from the width and 8 the space between the columns. A width of 186
    // gives columns of 83, which leaves at most 40 for a label beside the least field.
    const int column = (width - 12 - 8) / 2;
    for (const Section& section : sections) {
      for (const Row& row : section.rows) {
        if (row.label && TextWidth(row.label->text) + 3 + kLeastField > column) return false;
        if (row.kind == Kind::kCheck && TextWidth(row.items[0]->text) + 14 > column) return false;
      }
    }
    return true;
  }

  int RowHeight(const Row& row, int width) const {
    switch (row.kind) {
      case Kind::kText:
        // The number of lines is rounded up: a text of 250 in a width of 186 takes two, and so 16
        // units. The inner max keeps the division from a width of 0.
        return kLabelHeight * std::max(1, (TextWidth(row.items[0]->text) + width - 1) / std::max(width, 1));
      case Kind::kCheck:
        return 10;
      case Kind::kButton:
        return kButtonHeight;
      case Kind::kTall:
        return 22;
      default:
        return density_.field;
    }
  }

  bool SideBySide(const Row& row) const {
    return density_.columns > 1 && (row.kind == Kind::kField || row.kind == Kind::kCheck);
  }

  int Height(const Section& section, int width, int extra) const {
    // 11 for the title of the group above its rows and 5 for the edge below them.
    int height = section.group ? 11 + 5 : 0;
    if (section.group) width -= 12;
    int column = 0;
    for (const Row& row : section.rows) {
      const bool beside = SideBySide(row) && column > 0;
      // The second of two rows side by side adds nothing, as it stands at the height of the first.
      if (!beside) height += RowHeight(row, width) + (row.kind == Kind::kTall ? extra : 0) + density_.gap;
      // Becomes 1 only after a row on the left. A row of full width sets it back, so the next pair
      // begins on the left again.
      column = SideBySide(row) && !beside ? 1 : 0;
    }
    return height;
  }

  // The upper edge of what comes next.
  int Place(const Section& section, int x, int y, int width, int extra) {
    const int top = y;
    if (section.group) {
      // Height takes the edges of the group off by itself, so it needs the full width here, and
      // the 12 are added back at the end for the same reason. The 2 units less keep the frame away
      // from the next section.
      SetPlace(*section.group, x, y, width, Height(section, width, extra) - 2);
      x += 6;
      width -= 12;
      y += 11;
    }
    const int columnWidth = density_.columns > 1 ? (width - 8) / 2 : width;
    int labels = 0;
    for (const Row& row : section.rows) {
      if (row.label) labels = std::max(labels, TextWidth(row.label->text) + 3);
    }
    // All fields of a section begin at one line, behind its longest label. The limit leaves them
    // two fifths of the column: of 186 the labels get at most 111.
    labels = std::min(labels, columnWidth * 3 / 5);
    int column = 0;
    int rowTop = y;
    for (const Row& row : section.rows) {
      const int height = RowHeight(row, width) + (row.kind == Kind::kTall ? extra : 0);
      const bool beside = SideBySide(row) && column > 0;
      if (!beside) rowTop = y;
      const int left = beside ? x + columnWidth + 8 : x;
      PlaceRow(row, left, rowTop, SideBySide(row) ? columnWidth : width, height, labels);
      if (!beside) y = rowTop + height + density_.gap;
      column = SideBySide(row) && !beside ? 1 : 0;
    }
    return section.group ? top + Height(section, width + 12, extra) : y;
  }

  void PlaceRow(const Row& row, int x, int y, int width, int height, int labels) {
    if (row.label) {
      // The label is centered on its field: beside one of 12 units it begins 2 lower.
      SetPlace(*row.label, x, y + (height - kLabelHeight) / 2, labels - 3, kLabelHeight);
      x += labels;
      width -= labels;
    }
    if (row.kind == Kind::kButton) {
      for (DialogItem* button : row.items) {
        const int buttonWidth = std::max(kButtonWidth, TextWidth(button->text) + 10);
        SetPlace(*button, x, y, buttonWidth, height);
        x += buttonWidth + 4;
      }
      return;
    }
    int right = x + width;
    // Runs from the last item down to the second, from the right edge inwards. The first one then
    // gets what is left between the label and these buttons.
    for (std::size_t i = row.items.size(); i-- > 1;) {
      const int buttonWidth = std::max(14, TextWidth(row.items[i]->text) + 6);
      right -= buttonWidth;
      SetPlace(*row.items[i], right, y, buttonWidth, height);
      right -= 3;
    }
    const bool value = row.items[0]->className == u"Static" && row.kind == Kind::kField;
    SetPlace(*row.items[0], x, value ? y + (height - kLabelHeight) / 2 : y, right - x,
             value ? kLabelHeight : height);
  }

  DialogTemplate& dialog_;
  HFONT font_;
  Size base_;
  Density density_{4, 12, 1};
};

}  // namespace

void LayOutDialog(DialogTemplate& dialog) { Layout(dialog).Run(); }

}  // namespace ui
