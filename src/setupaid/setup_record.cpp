#include "setupaid/setup_record.h"

#include <cstring>

#include "os/process.h"
#include "os/text.h"
#include "setupaid/actions.h"
#include "ui/dialogs/dialog.h"

namespace setupaid {

namespace {

std::string Stored(std::u16string_view name) { return "%" + os::ToAnsi(name) + "%"; }

int32_t ShowDebug(std::u16string_view line) { return ui::MessageBox(0, line, u"vosk32.dll debug"); }

}  // namespace

std::u16string Text(const char* ansi) { return ansi ? os::FromAnsi(ansi) : std::u16string(); }

std::u16string Variables::Parameter() const { return Text(record_.parameter); }

char* Variables::Value(std::u16string_view name) const {
  const std::string stored = Stored(name);
  for (std::size_t i = 0; i < record_.count && i < record_.capacity; ++i) {
    const char* slot = record_.names + i * record_.nameWidth;
    if (std::string_view(slot, ::strnlen(slot, record_.nameWidth)) == stored) {
      return record_.values + i * record_.valueWidth;
    }
  }
  return nullptr;
}

std::u16string Variables::Get(std::u16string_view name) const {
  const char* value = Value(name);
  return value ? os::FromAnsi({value, ::strnlen(value, record_.valueWidth)}) : std::u16string();
}

bool Variables::Set(std::u16string_view name, std::u16string_view value) {
  if (record_.valueWidth == 0) return false;
  char* slot = Value(name);
  if (!slot) {
    const std::string stored = Stored(name);
    if (record_.count >= record_.capacity || stored.size() >= record_.nameWidth) return false;
    std::memcpy(record_.names + std::size_t{record_.count} * record_.nameWidth, stored.c_str(),
                stored.size() + 1);
    slot = record_.values + std::size_t{record_.count++} * record_.valueWidth;
  }
  const std::string bytes = os::ToAnsi(value);
  const bool fits = bytes.size() < record_.valueWidth;
  std::memcpy(slot, fits ? bytes.c_str() : "", fits ? bytes.size() + 1 : 1);
  return fits;
}

void Variables::ClearError() {
  Set(u"ERRORCODE", u"FALSE");
  Set(u"ERRORMESSAGE", u" ");
}

void Variables::Fail(std::u16string_view message) {
  Set(u"ERRORCODE", u"TRUE");
  Set(u"ERRORMESSAGE", message);
}

int32_t Debug(std::u16string_view line) { return os::Environment(u"VOSK32") ? ShowDebug(line) : 0; }

}  // namespace setupaid

int32_t Vosk32MessageMSI(const char* text) {
  return setupaid::ShowDebug(u"Vosk32MessageMSI: " + setupaid::Text(text) + u"\n");
}
