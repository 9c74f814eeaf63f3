// STRINGTABLE BEGIN IDS_READY "Ready" IDS_COUNT, "%d points" END
#include "compilers.h"

namespace rescomp {

void CompileStrings(Source& source, Block& block) {
  constexpr uint32_t kString = 6;
  if (!source.TakeBegin()) source.Fail("BEGIN is missing here");
  while (!source.TakeEnd()) {
    // Kept because a duplicate shows only after the text is read, and that may run over several
    // lines.
    const Token start = source.Peek();
    const int64_t number = source.Number();
    // The comma is optional, since a text can't continue the number.
    source.Take(",");
    Data data;
    data.Utf16(source.Text());
    if (!block.Add(kString, number, std::move(data))) {
      source.Fail("string " + std::to_string(number) + " is there already", start);
    }
  }
}

}  // namespace rescomp
