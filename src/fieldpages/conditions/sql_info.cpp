/*
 * Describes a database's SQL syntax as text and shows it in a dialog. SqlInfoText asks the syntax
 * for one property after another and puts each under its heading or into a sentence; the dialog
 * gets the syntax from its workspace when it opens.
 */
#include "fieldpages/conditions/sql_info.h"

#include "com/text.h"
#include "fieldpages/resource_ids.h"

namespace fieldpages {

namespace {

constexpr char16_t kBreak[] = u"\r\n";
constexpr std::size_t kLongestLine = 40;

// Separated by commas, in lines that end after the keyword that makes them long enough.
std::u16string KeywordLines(IHostSqlSyntax* syntax) {
  std::u16string text, line;
  com::Ref<IHostEnumStrings> keywords;
  com::String keyword;
  syntax->get_Keywords(keywords.Out());
  while (keywords && keywords->Next(keyword.Out()) == S_OK && !keyword.empty()) {
    if (!line.empty()) {
      line += u',';
    } else if (!text.empty()) {
      // The comma of a full line waits until another keyword comes, so that the list doesn't end
      // with one.
      text += u',';
      text += kBreak;
    }
    line += keyword.view();
    // The line moves to the text and starts empty again. One of 40 characters still takes a
    // keyword, one of 41 doesn't.
    if (line.size() > kLongestLine) text += std::exchange(line, {});
  }
  return text + line;
}

}  // namespace

std::u16string SqlInfoText(IHostSqlSyntax* syntax) {
  if (!syntax) return {};
  const os::Resources& texts = os::ModuleResources();
  std::u16string text;
  const auto add = [&](int heading, std::u16string_view content) {
    text.append(texts.String(heading)).append(kBreak).append(content).append(kBreak).append(kBreak);
  };
  const auto tell = [&](int sentence) { text.append(texts.String(sentence)).append(kBreak).append(kBreak); };

  add(IDS_SQL_KEYWORDS, KeywordLines(syntax));
  std::u16string special;
  // Runs from the first to the last special character, so the enumeration must stay without gaps
  // and in this order.
  for (int32_t i = hostSqlManyCharacters; i <= hostSqlEscapeSuffix; ++i) {
    // New in each round, so that a failed call can't repeat the character before it.
    com::String character;
    syntax->GetSpecialCharacter(static_cast<HostSqlSpecialCharacter>(i), character.Out());
    special += character.view();
  }
  add(IDS_SQL_SPECIAL, special);
  com::String characters;
  syntax->get_InvalidCharacters(characters.Out());
  add(IDS_SQL_INVALID, characters);
  syntax->get_InvalidStartingCharacters(characters.Out());
  add(IDS_SQL_INVALID_START, characters);
  VARIANT_BOOL caseSensitive = VARIANT_FALSE;
  syntax->get_StringComparisonCase(&caseSensitive);
  tell(caseSensitive ? IDS_SQL_TEXTS_WITH_CASE : IDS_SQL_TEXTS_WITHOUT_CASE);
  // Without this a failed call would leave the answer about texts standing for names.
  caseSensitive = VARIANT_FALSE;
  syntax->get_IdentifierCase(&caseSensitive);
  tell(caseSensitive ? IDS_SQL_NAMES_WITH_CASE : IDS_SQL_NAMES_WITHOUT_CASE);
  return text;
}

SqlInfoDialog::SqlInfoDialog(IUnknown* workspace) : Dialog(IDD_SQL_INFO), workspace_(workspace) {}

bool SqlInfoDialog::OnInitDialog() {
  ui::SetDlgItemText(hwnd(), IDC_SQL_INFO, SqlInfoText(workspace_.As<IHostSqlSyntax>()));
  ui::SetFocus(Item(ui::IDCANCEL));  // the text would be selected
  // False keeps the dialog manager from moving the focus that was just set.
  return false;
}

}  // namespace fieldpages
