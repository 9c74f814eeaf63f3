// Entries kept as they are: a file, or its content written out. Numbers take two bytes, with L four.
#include "compilers.h"

namespace rescomp {

Data CompileData(Source& source) {
  Data data;
  if (!source.TakeBegin()) {
    data.Raw(source.ReadFile(source.Text()));
    return data;
  }
  while (!source.TakeEnd()) {
    const Token first = source.Peek();
    if (first.kind == Token::Text) {
      source.Next();
      if (first.wide) {
        data.Utf16(first.text);
      } else {
        data.Raw(first.text);
      }
    } else {
      const int64_t number = source.Number();
      if (first.wide) {
        data.Long(number);
      } else {
        data.Short(number);
      }
    }
    source.Take(",");
  }
  return data;
}

Data CompileCursor(Source& source) {
  const std::string picture = source.ReadFile(source.Text());
  Data data;
  for (int i = 0; i < 2; ++i) data.Short(source.Take(",") ? source.Number() : 0);
  data.Raw(picture);
  return data;
}

}  // namespace rescomp
