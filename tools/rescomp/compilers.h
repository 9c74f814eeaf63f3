// The compilers of a resource file's parts, one to a file, and the block they fill.
//
// A part with a number ("101 DIALOGEX ...") has its number and keyword read already when its compiler is
// called, and returns its data; a new one is a function here and a line in the table of main.cpp. Memory
// options such as DISCARDABLE are read over before the call.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>

#include "source.h"

namespace rescomp {

// Data of an entry, little-endian. Numbers that don't fit throw Unfit; they may be signed or not.
class Data {
 public:
  void Byte(int64_t value) { bytes_ += static_cast<char>(value); }
  void Short(int64_t value) { Number(value, 2); }
  void Long(int64_t value) { Number(value, 4); }
  void Utf16(std::string_view text);  // without a terminator
  void Raw(std::string_view bytes) { bytes_ += bytes; }
  std::size_t size() const { return bytes_.size(); }
  const std::string& bytes() const { return bytes_; }

 private:
  void Number(int64_t value, int bytes);

  std::string bytes_;
};

class Block {
 public:
  // False: the number is taken in this kind.
  bool Add(uint32_t kind, int64_t number, Data data);
  std::string Bytes() const;  // as os/resource_format.h describes

 private:
  std::map<std::pair<uint32_t, uint32_t>, Data> entries_;
};

void CompileStrings(Source& source, Block& block);  // STRINGTABLE
Data CompileData(Source& source);                   // "file", or BEGIN numbers and texts END
Data CompileCursor(Source& source);                 // "file", x, y of its hot spot (0, 0 when not given)
Data CompileDialog(Source& source, bool extended);  // DIALOG, DIALOGEX
Data CompileMenu(Source& source, bool extended);    // MENU, MENUEX

}  // namespace rescomp
