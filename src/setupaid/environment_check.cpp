#include "setupaid/environment_check.h"

#include <algorithm>

#include "os/files.h"
#include "os/numbers.h"
#include "os/process.h"
#include "os/registry.h"
#include "os/text.h"
#include "setupaid/actions.h"
#include "setupaid/architecture.h"

namespace setupaid {

namespace {

enum class Scope { Both, Workstation, Desktop };
enum class Need { Required, Recommended, Optional };
enum class Letters { Any, Lower, Upper };
enum class Content { Any, Contains, OneOf };

struct Rule {
  std::u16string_view name;
  Scope scope = Scope::Both;
  Need need = Need::Required;
  bool mustExist = false;
  bool mustBeWritable = false;
  Letters letters = Letters::Any;
  std::u16string_view expected = {};  // alternatives are divided by '|'
  bool integer = false;
  Content content = Content::Any;
};

constexpr std::u16string_view kHome = u"HALDENHOME", kUserHome = u"HALDENHOME_USER", kPath = u"PATH";
constexpr std::u16string_view kHomeLib = u"%HALDENHOME%\\lib", kHomeBin = u"%HALDENHOME%\\bin";
constexpr std::u16string_view kUserLib = u"%HALDENHOME_USER%\\lib", kUserBin = u"%HALDENHOME_USER%\\bin";

constexpr Rule kRules[] = {
    {.name = kHome,
     .scope = Scope::Workstation,
     .mustExist = true,
     .expected = u"haldenexe9x",
     .content = Content::Contains},
    {.name = kPath, .expected = kHomeLib, .content = Content::Contains},
    {.name = kPath, .expected = kHomeBin, .content = Content::Contains},
    {.name = kPath, .expected = kUserLib, .content = Content::Contains},
    {.name = kPath, .expected = kUserBin, .content = Content::Contains},
    {.name = u"TEMP", .mustExist = true, .mustBeWritable = true},
};

struct Program {
  std::u16string_view label;
  std::u16string_view marker;  // there when it is installed
};
// One file is both.
constexpr Program kDesktopPrograms[] = {{u"Corvane", u"benchwise"}, {u"Pellion", u"benchwise"}};
constexpr Program kWorkstationModules[] = {
    {u"Programs", kHomeBin}, {u"Libraries", kHomeLib}, {u"Settings", u"%HALDENHOME%\\sysgen"}};

bool Exists(const os::Path& path) { return os::FileExists(path) || os::FolderExists(path); }

std::u16string Heading(std::u16string_view title) {
  return u"\n    " + std::u16string(title) + u"\n    " + std::u16string(title.size(), u'=') + u"\n";
}

std::u16string Installed(std::u16string_view label, bool there) {
  std::u16string line = u"      " + std::u16string(label);
  line.resize(std::max<std::size_t>(line.size(), 6 + 13), u' ');
  return line + (there ? u"-- INSTALLED\n" : u"-- NOT INSTALLED\n");
}

std::u16string WhereDefined(std::u16string_view name) {
  const bool user = os::RegistryKey(HKEY_CURRENT_USER, u"Environment").Value(name).has_value();
  const bool system =
      os::RegistryKey(HKEY_LOCAL_MACHINE, u"SYSTEM\\CurrentControlSet\\Control\\Session Manager\\Environment")
          .Value(name)
          .has_value();
  if (user && system) return u"        WARNING: This Variable is located in both User and System Variables\n";
  if (user) return u"        This Variable is located in User Variables\n";
  return system ? u"        This Variable is located in System Variables\n" : u"";
}

bool CanWriteInto(const os::Path& folder) {
  os::Path probe;
  return os::CreateTemporaryFile(u"xxpizza", &probe, folder).ok() && os::DeleteFile(probe).ok();
}

bool HasContent(const Rule& rule, const std::u16string& value) {
  const auto plain = [](std::u16string text) {  // both separators are alike
    std::replace(text.begin(), text.end(), u'\\', u'/');
    return text;
  };
  const std::u16string found = plain(value), expected = plain(ExpandReferences(rule.expected));
  for (std::size_t start = 0; start <= expected.size();) {
    const std::size_t end = std::min(expected.find(u'|', start), expected.size());
    const std::u16string one = expected.substr(start, end - start);
    if (rule.content == Content::Contains ? found.find(one) != found.npos : os::EqualNoCase(found, one)) {
      return true;
    }
    start = end + 1;
  }
  return false;
}

// The fault of a value, a line; empty: it has none.
std::u16string Fault(const Rule& rule, const std::u16string& value, bool homeIsValid) {
  const std::u16string name(rule.name);
  const auto any = [&](auto condition) { return std::any_of(value.begin(), value.end(), condition); };
  if (rule.letters == Letters::Lower && any([](char16_t c) { return os::Lower(c) != c; })) {
    return u"        ERROR: This environment variable must contain all lower case letters\n";
  }
  if (rule.letters == Letters::Upper && any([](char16_t c) { return os::Upper(c) != c; })) {
    return u"        ERROR: This environment variable must contain all upper case letters\n";
  }
  if (rule.expected == kHomeLib && !homeIsValid) {
    return u"        ERROR: HALDENHOME must be valid before PATH can be validated\n";
  }
  if (rule.integer && any([](char16_t c) { return !os::IsDigit(c); })) {
    return u"        ERROR: " + name + u" must contain a integer value\n";
  }
  if (rule.content != Content::Any && !HasContent(rule, value)) {
    return u"        ERROR: The value of " + name + u" must contain the following: \"" +
           std::u16string(rule.expected) + u"\"\n";
  }
  if (rule.mustExist && !Exists(value)) {
    return u"        ERROR: The file/directory \"" + value + u"\" does not exist\n";
  }
  if (rule.mustBeWritable && !CanWriteInto(value)) {
    return u"      ERROR: Write access is required to \"" + value + u"\"\n";
  }
  return {};
}

// Adds what there is to say about one variable; false when it is at fault.
bool Examine(const Rule& rule, bool homeIsValid, std::u16string* report) {
  const std::u16string name(rule.name);
  *report += u"\n      Validating: " + name + u"\n";
  const auto set = os::Environment(rule.name);
  if (!set) {
    *report += rule.need == Need::Required ? u"        ERROR: This variable must be set to run Quorin\n"
               : rule.need == Need::Recommended
                   ? u"        WARNING: This variable needs to be set to run certain functions\n"
                   : u"        NOTE: This variable is not set\n";
    return false;
  }
  *report += rule.name == kPath ? u"        Checking for: " + std::u16string(rule.expected) + u"\n"
                                : WhereDefined(rule.name);
  const std::u16string value = ExpandReferences(*set);
  const std::u16string fault = Fault(rule, value, homeIsValid);
  *report += fault.empty() ? u"        Validated - No errors detected\n        " + name + u" is set to: " +
                                 value + u"\n"
                           : fault;
  return fault.empty();
}

std::u16string SystemInformation() {
  const os::SystemFacts facts = os::GetSystemFacts();
  const std::size_t minor = facts.version.find(u'.');
  const std::size_t build = minor == facts.version.npos ? minor : facts.version.find(u'.', minor + 1);
  const std::u16string rest = build == facts.version.npos ? u"" : facts.version.substr(build + 1);
  return Heading(u"System information") + u"\n      Hostname.....: " + os::ComputerName() +
         u"\n      System.......: " + facts.system + u"\n      Release......: " +
         facts.version.substr(0, build) + u"\n      Build........: " + rest +
         u"\n      Service Pack.: None Installed\n      Architecture.: " + std::u16string(Architecture()) +
         u"\n      Processors...: " + os::Digits(facts.processors) + u"\n";
}

std::u16string WorkstationSoftware() {
  const auto there = [](std::u16string_view path) { return Exists(ExpandReferences(path)); };
  std::u16string report = u"      System wide 8.3 workspaces are ";
  report += there(u"%HALDENHOME%\\sysgen\\no8.3") ? u"OFF\n" : u"ON\n";
  report += u"      System wide filelocking is ";
  report += there(u"%HALDENHOME%\\sysgen\\locking") ? u"ON\n" : u"OFF\n";
  report += Heading(u"Software loaded") + u"\n";
  for (const Program& module : kWorkstationModules) report += Installed(module.label, there(module.marker));
  return report;
}

}  // namespace

std::u16string ExpandReferences(std::u16string_view text) {
  std::u16string result;
  while (!text.empty()) {
    const std::size_t start = std::min(text.find_first_of(u"%$"), text.size());
    result += text.substr(0, start);
    text.remove_prefix(start);
    if (text.empty()) break;
    const bool percent = text[0] == u'%';
    const std::size_t end = percent ? text.find(u'%', 1) : std::min(text.find_first_of(u"\\/"), text.size());
    const std::size_t length = end == text.npos ? 1 : end + (percent ? 1 : 0);
    const std::u16string_view reference = text.substr(0, length);
    std::optional<std::u16string> value;
    if (end != text.npos) value = os::Environment(os::Upper(text.substr(1, end - 1)));
    result += value ? *value : std::u16string(reference);
    text.remove_prefix(length);
  }
  return result;
}

std::u16string CheckEnvironment(std::u16string_view product) {
  const bool desktop = product == u"Desktop", workstation = product == u"Workstation";
  std::u16string report = u"\nChecking user environment for Quorin\n" + SystemInformation();

  report += Heading(u"Environment variables");
  const bool hasUserHome = os::Environment(kUserHome).has_value();
  bool homeIsValid = true;
  for (const Rule& rule : kRules) {
    if ((rule.scope == Scope::Workstation && desktop) || (rule.scope == Scope::Desktop && workstation)) {
      continue;
    }
    if (rule.name == kPath && rule.expected != kHomeBin &&
        rule.expected != (hasUserHome ? kUserBin : kHomeLib)) {
      continue;
    }
    const bool valid = Examine(rule, homeIsValid, &report);
    if (rule.name == kHome) homeIsValid = valid;
  }

  report += Heading(u"Software characteristics") + u"\n";
  if (!workstation) {
    const os::RegistryKey host(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Vosk\\Quorin\\Desktop\\8.0");
    const os::Path folder = desktop ? host.Text(u"InstallDir").value_or(u"") : u"";
    for (const Program& program : kDesktopPrograms) {
      report += Installed(program.label, !folder.empty() && Exists(folder / u"bin" / program.marker));
    }
  } else if (homeIsValid) {
    report += WorkstationSoftware();
  } else {
    report += u"      ERROR: HALDENHOME must be valid to determine software characteristics\n";
  }
  return report;
}

}  // namespace setupaid

void CheckEnv(SetupRecord* record) {
  setupaid::Variables variables(record);
  variables.ClearError();
  const std::string report = os::ToAnsi(setupaid::CheckEnvironment(variables.Get(u"QUORIN_TYPE")));
  if (!os::WriteFile(variables.Parameter(), os::ToCrLf(report)).ok())
    variables.Fail(u"Unable to open input file");
}
