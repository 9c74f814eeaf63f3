// Dialogs in the usual notation, into the form that ui/dialogs/dialog_template.h describes:
//
//   101 DIALOGEX 0, 0, 180, 90
//   CAPTION "Survey"
//   FONT 8, "MS Sans Serif"
//   BEGIN
//     LTEXT "&Name:", IDC_STATIC, 7, 9, 40, 8
//     EDITTEXT IDC_NAME, 50, 7, 123, 14, ES_AUTOHSCROLL
//     CONTROL "Some.Control", IDC_UNIT, "HostedControl", WS_TABSTOP, 50, 25, 60, 12
//       BEGIN 1, 2  4, "m" END                       properties by their numbers
//   END
//
// Beyond that notation, a control without a place is placed by the program when the dialog opens; its styles
// then follow STYLE: EDITTEXT IDC_NOTE STYLE ES_MULTILINE.
#include "compilers.h"
#include "ui/messages.h"

namespace rescomp {
namespace {

// The lowest number that Short() accepts in two bytes; it stands for both x and y of a control
// that the program places itself.
constexpr int kNoPlace = -32768;

// The length comes first and counts UTF-16 units, not characters or bytes, because no terminator
// follows.
void AddText(Data& data, std::string_view text) {
  data.Short(static_cast<int64_t>(Utf16(text).size()));
  data.Utf16(text);
}

// What a keyword stands for: the class, and the styles added to WS_CHILD and WS_VISIBLE. Without
// hasText the number follows the keyword directly, and a label there would be misread.
struct Statement {
  std::string_view keyword;
  std::string_view className;
  uint32_t style;
  bool hasText = true;
};

constexpr uint32_t kTab = ui::WS_TABSTOP;
constexpr Statement kStatements[] = {
    {"LTEXT", "Static", ui::SS_LEFT | ui::WS_GROUP},
    {"RTEXT", "Static", ui::SS_RIGHT | ui::WS_GROUP},
    {"CTEXT", "Static", ui::SS_CENTER | ui::WS_GROUP},
    {"ICON", "Static", ui::SS_ICON},
    {"PUSHBUTTON", "Button", ui::BS_PUSHBUTTON | kTab},
    {"DEFPUSHBUTTON", "Button", ui::BS_DEFPUSHBUTTON | kTab},
    {"GROUPBOX", "Button", ui::BS_GROUPBOX},
    {"CHECKBOX", "Button", ui::BS_CHECKBOX | kTab},
    {"AUTOCHECKBOX", "Button", ui::BS_AUTOCHECKBOX | kTab},
    {"AUTO3STATE", "Button", ui::BS_AUTO3STATE | kTab},
    {"RADIOBUTTON", "Button", ui::BS_RADIOBUTTON | kTab},
    {"AUTORADIOBUTTON", "Button", ui::BS_AUTORADIOBUTTON | kTab},
    {"EDITTEXT", "Edit", ui::WS_BORDER | kTab, false},
    {"COMBOBOX", "ComboBox", kTab, false},
    {"LISTBOX", "ListBox", ui::LBS_NOTIFY | ui::WS_BORDER | kTab, false},
    {"SCROLLBAR", "ScrollBar", ui::SBS_HORZ, false},
};

// "WS_BORDER | NOT WS_VISIBLE" changes what the statement sets by itself.
uint32_t Styles(Source& source, uint32_t style) {
  // Works from left to right on the style passed in: "NOT WS_TABSTOP" after a PUSHBUTTON takes
  // away what the table gave it. At least one style is expected.
  do {
    if (source.Take("NOT")) {
      style &= ~static_cast<uint32_t>(source.Constant(source.Next()));
    } else {
      // One name or number at a time, so that NOT can follow any "|".
      const Token token = source.Next();
      style |= static_cast<uint32_t>(token.kind == Token::Number ? token.number : source.Constant(token));
    }
  } while (source.Take("|"));
  return style;
}

// A text, or the number of a picture.
std::string Label(Source& source) {
  // A number becomes text with "#" before it, so 101 is kept as "#101" in the same field as a
  // label.
  return source.AtNumber() ? "#" + std::to_string(source.Number()) : source.Text();
}

void Place(Source& source, Data& data) {
  for (int i = 0; i < 4; ++i) {
    if (i > 0) source.Expect(",");
    data.Short(source.Number());
  }
}

// Each property is its number in four bytes, its type in two, then the value. "1, 2  4, "m"" gives
// 4 + 2 + 4 bytes and 4 + 2 + 2 + 2, 20 in all. Nothing separates the pairs. Without BEGIN the
// result is empty.
Data Properties(Source& source) {
  constexpr int kBool = 11, kLong = 3, kText = 8;
  Data data;
  if (!source.TakeBegin()) return data;
  while (!source.TakeEnd()) {
    data.Long(source.Number());
    source.Expect(",");
    if (source.Take("TRUE")) {
      data.Short(kBool);
      data.Short(-1);
    } else if (source.Take("FALSE")) {
      data.Short(kBool);
      data.Short(0);
    } else if (source.AtNumber()) {
      data.Short(kLong);
      data.Long(source.Number());
    } else {
      data.Short(kText);
      AddText(data, source.Text());
    }
  }
  return data;
}

Data CompileItem(Source& source) {
  const Token start = source.Next();
  std::string className, text;
  uint32_t style = ui::WS_CHILD | ui::WS_VISIBLE, exStyle = 0;
  int64_t id = 0;
  Data place;
  const Statement* statement = nullptr;
  for (const Statement& known : kStatements) {
    if (start.text == known.keyword) statement = &known;
  }
  auto placed = [&] { return source.Peek().text == "," && source.Take(","); };
  // CONTROL names its class and has its styles before the place; the short statements take them
  // from the table and have further ones after it. Both end with the optional extended styles,
  // which start from 0.
  if (start.text == "CONTROL") {
    text = Label(source);
    source.Expect(",");
    id = source.Number();
    source.Expect(",");
    className = source.Text();
    source.Expect(",");
    style = Styles(source, style);
    if (placed()) {
      Place(source, place);
      if (source.Take(",")) exStyle = Styles(source, 0);
    }
  } else if (statement) {
    className = statement->className;
    style |= statement->style;
    if (statement->hasText) {
      text = Label(source);
      source.Expect(",");
    }
    id = source.Number();
    if (placed()) {
      Place(source, place);
      if (source.Take(",")) style = Styles(source, style);
      if (source.Take(",")) exStyle = Styles(source, 0);
    } else if (source.Take("STYLE")) {
      style = Styles(source, style);
    }
  } else {
    source.Fail("no such control", start);
  }
  // Place() writes eight bytes, so an empty one means that none was given. Four numbers are filled
  // in all the same, to keep the fields after them where a reader expects them.
  if (place.size() == 0) {
    for (int value : {kNoPlace, kNoPlace, 0, 0}) place.Short(value);
  }
  // Read before anything is written, since a BEGIN here belongs to the control and must be used up
  // with its END before the dialog looks for its own.
  const Data properties = Properties(source);

  Data data;
  data.Long(id);
  data.Long(style);
  data.Long(exStyle);
  data.Raw(place.bytes());
  AddText(data, className);
  AddText(data, text);
  // The length in bytes stands before the properties, 0 when there are none, so the next control
  // can be found without reading them.
  data.Long(static_cast<int64_t>(properties.size()));
  data.Raw(properties.bytes());
  return data;
}

}  // namespace

// The flag is ignored: DIALOG and DIALOGEX give the same data.
Data CompileDialog(Source& source, bool) {
  Data place, items;
  Place(source, place);
  uint32_t style = ui::WS_POPUP | ui::WS_BORDER | ui::WS_SYSMENU, exStyle = 0;
  std::string caption, face = "MS Sans Serif";
  int64_t points = 8, count = 0;
  // The lines before BEGIN may be left out; the defaults above then hold, such as 8 points of MS
  // Sans Serif.
  while (!source.TakeBegin()) {
    if (source.Take("STYLE")) {
      // STYLE starts from 0 and replaces the default, while CAPTION adds to what is set by then; a
      // STYLE therefore belongs before the CAPTION.
      style = Styles(source, 0);
    } else if (source.Take("EXSTYLE")) {
      exStyle = Styles(source, 0);
    } else if (source.Take("CAPTION")) {
      caption = source.Text();
      style |= ui::WS_CAPTION;
    } else if (source.Take("FONT")) {
      points = source.Number();
      source.Expect(",");
      face = source.Text();
      while (source.Take(",")) source.Number();  // weight, slant and character set of a dialog are fixed
    } else {
      source.Fail("BEGIN is missing here");
    }
  }
  // The controls are gathered apart, because their count has to be written ahead of them.
  for (; !source.TakeEnd(); ++count) items.Raw(CompileItem(source).bytes());

  Data data;
  data.Short(1);
  data.Long(style);
  data.Long(exStyle);
  data.Raw(place.bytes());
  AddText(data, caption);
  AddText(data, face);
  // The font size is kept in tenths of a point, 80 for 8 points.
  data.Short(points * 10);
  data.Short(count);
  data.Raw(items.bytes());
  return data;
}

}  // namespace rescomp
