// What the installer hands to an action: a table of named texts, and the action's own text. The installer
// owns all of it. Texts are in the ANSI code page and end with a zero; slot i of a table starts at i * width.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

struct SetupRecord {
  void* reserved[2] = {};
  uint32_t capacity = 0;  // variables that fit into the tables
  uint32_t nameWidth = 0;
  uint32_t valueWidth = 0;
  uint32_t count = 0;     // variables there are
  char* names = nullptr;  // "%RESOLUTION%"
  char* values = nullptr;
  void* more[2] = {};
  const char* parameter = nullptr;
};

namespace setupaid {

class Variables {
 public:
  explicit Variables(SetupRecord* record) : record_(*record) {}

  std::u16string Parameter() const;
  // By the bare name, case counts. Missing: empty.
  std::u16string Get(std::u16string_view name) const;
  // A value that is too wide leaves the variable empty, since half a path may be another one. False then, and
  // when the table is full.
  bool Set(std::u16string_view name, std::u16string_view value);

  // ERRORCODE and ERRORMESSAGE, by which many actions report.
  void ClearError();
  void Fail(std::u16string_view message);

  uint32_t valueWidth() const { return record_.valueWidth; }

 private:
  char* Value(std::u16string_view name) const;  // its slot; null: there is none

  SetupRecord& record_;
};

std::u16string Text(const char* ansi);  // null is empty

// Shows a line when the environment variable VOSK32 exists. Returns the box's answer, else 0.
int32_t Debug(std::u16string_view line);

}  // namespace setupaid
