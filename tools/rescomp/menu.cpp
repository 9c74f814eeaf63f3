// Menus in the usual notation, into the form that ui/windows/menu.h describes:
//
//   201 MENU BEGIN
//     POPUP "Edit" BEGIN
//       MENUITEM "&Copy\tCtrl+C", ID_COPY
//       MENUITEM SEPARATOR
//       MENUITEM "&Locked", ID_LOCKED, GRAYED, CHECKED
//     END
//   END
#include "compilers.h"
#include "ui/messages.h"

namespace rescomp {
namespace {

// Reads on as long as a comma follows, so `, GRAYED, CHECKED` sets two bits; a comma with none of
// the three words behind it is an error.
uint32_t Flags(Source& source) {
  uint32_t flags = 0;
  while (source.Take(",")) {
    if (source.Take("GRAYED")) {
      flags |= ui::MF_GRAYED;
    } else if (source.Take("INACTIVE")) {
      flags |= ui::MF_DISABLED;
    } else if (source.Take("CHECKED")) {
      flags |= ui::MF_CHECKED;
    } else {
      source.Fail("GRAYED, INACTIVE or CHECKED belongs here");
    }
  }
  return flags;
}

Data Items(Source& source) {
  // Items are gathered apart from the result because their count goes in front and is known only
  // at END.
  Data items;
  int64_t count = 0;
  auto add = [&](uint32_t flags, int64_t id, const std::string& text) {
    items.Short(flags);
    items.Long(id);
    // The length counts UTF-16 units, not bytes of the source text.
    items.Short(static_cast<int64_t>(Utf16(text).size()));
    items.Utf16(text);
    ++count;
  };
  if (!source.TakeBegin()) source.Fail("BEGIN is missing here");
  while (!source.TakeEnd()) {
    if (source.Take("POPUP")) {
      const std::string text = source.Text();
      add(ui::MF_POPUP | Flags(source), 0, text);
      // The submenu follows its POPUP item at once, with a count of its own: in the example above
      // the outer count is 1 and that of Edit is 3.
      items.Raw(Items(source).bytes());
    } else {
      source.Expect("MENUITEM");
      if (source.Take("SEPARATOR")) {
        add(ui::MF_SEPARATOR, 0, "");
        continue;
      }
      const std::string text = source.Text();
      source.Expect(",");
      const int64_t id = source.Number();
      add(Flags(source), id, text);
    }
  }
  Data data;
  data.Short(count);
  data.Raw(items.bytes());
  return data;
}

}  // namespace

Data CompileMenu(Source& source, bool) { return Items(source); }

}  // namespace rescomp
