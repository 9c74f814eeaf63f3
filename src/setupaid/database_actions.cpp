#include <cstdio>
#include <random>

#include "os/clock.h"
#include "os/process.h"
#include "os/text.h"
#include "setupaid/actions.h"

using setupaid::Variables;

namespace {

// The tool's exit codes, of which the system keeps the lowest eight bits.
const char16_t* StatusOf(uint32_t exitCode) {
  const struct {
    int32_t code;
    const char16_t* status;
  } known[] = {{0, u"0"}, {1, u"-329"}, {-11041, u"-11041"}, {-908, u"-908"}};
  for (const auto& [code, status] : known) {
    if (exitCode == static_cast<uint8_t>(code)) return status;
  }
  return u"-1";
}

// A capital letter, then the password with the digits of `time` around its first character and behind it,
// shifted by position and by the character before, then another capital letter.
std::string Scramble(const std::string& password, uint32_t time) {
  constexpr int kShifts[16] = {17, 42, 8, 61, 33, 5, 74, 26, 50, 12, 68, 39, 21, 57, 3, 46};
  constexpr int kFirstOffset = 11, kOffset = 29, kModulus = 127;
  std::mt19937 random(time);
  const auto letter = [&] { return static_cast<char>('A' + random() % 26); };
  char digits[9];
  std::snprintf(digits, sizeof digits, "%08X", time);
  const std::string text =
      letter() + std::string(1, digits[0]) + password[0] + digits[1] + password.substr(1) + (digits + 2);
  std::string scrambled;
  int before = 0;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const int sum =
        kShifts[i % 16] + static_cast<unsigned char>(text[i]) + before + (i == 0 ? kFirstOffset : kOffset);
    before = sum % kModulus + 1;
    scrambled += static_cast<char>(before);
  }
  return scrambled + letter();
}

}  // namespace

void Create_Xdb(SetupRecord* record) {
  Variables variables(record);
  const os::Path folder = os::Path(variables.Get(u"INFORMIXDIR")) / u"extend" / u"sqlxdb.1.0";
  os::Command command{folder / u"cr_xdb.exe", {variables.Get(u"IUSDATABASE")}, folder};
  const std::u16string space = variables.Get(u"DBSPACE");
  if (!space.empty() && !os::EqualNoCase(space, u"rootdbs")) command.arguments.push_back(space);
  uint32_t exitCode = 0;
  const bool ended = os::Run(command, os::kForever, &exitCode).ok();
  variables.Set(u"XDBDBSTATUS", ended ? StatusOf(exitCode) : u"-1000");
}

void SESStringMem2net(SetupRecord* record) {
  Variables variables(record);
  variables.ClearError();
  const std::string password = os::ToAnsi(variables.Get(u"DBAPASS"));
  if (password.empty()) {
    variables.Set(u"EDBAPASS", u"");
    variables.Fail(u"Must provide a password");
    return;
  }
  const auto now = os::TheClock().Now().time_since_epoch();
  const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(now).count();
  const std::u16string scrambled = os::FromAnsi(Scramble(password, static_cast<uint32_t>(seconds)));
  if (!variables.Set(u"EDBAPASS", scrambled)) variables.Fail(u"The password is too long");
}
