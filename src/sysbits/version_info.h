// What a library tells about itself. It stands in a file beside the library, "Fieldstore.version" for
// "Fieldstore.so", in UTF-8, a line for each value:
//
//   ProductName=Benchwise
//   FileVersion=8.3.0.800
#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>

#include "os/paths.h"
#include "sysbits/export.h"

struct Vz32FixedFileInfo {
  using Version = std::array<uint16_t, 4>;
  Version fileVersion{}, productVersion{};
};

class SYSBITS_EXPORT CVz32FileVersionInfo {
 public:
  // "Not Available", in the words of Vz32SetResourceHandle: the answer of most members when there is none.
  static std::u16string NotAvailable();

  bool Open(const os::Path& module);  // false as well when another one is open: that stays
  void Close();

  // NotAvailable while nothing is open; empty when the library doesn't tell.
  std::u16string QueryValue(std::u16string_view name) const;
  std::u16string GetFileDescription() const { return QueryValue(u"FileDescription"); }
  std::u16string GetFileVersion() const { return QueryValue(u"FileVersion"); }
  std::u16string GetInternalName() const { return QueryValue(u"InternalName"); }
  std::u16string GetCompanyName() const { return QueryValue(u"CompanyName"); }
  std::u16string GetLegalCopyright() const { return QueryValue(u"LegalCopyright"); }
  std::u16string GetOriginalFilename() const { return QueryValue(u"OriginalFilename"); }
  std::u16string GetProductName() const { return QueryValue(u"ProductName"); }
  std::u16string GetProductVersion() const { return QueryValue(u"ProductVersion"); }

  // The versions as numbers; false unless both are four numbers with dots between them.
  bool GetFixedInfo(Vz32FixedFileInfo* info) const;
  std::u16string GetFixedFileVersion() const;  // "8,3,0,800"
  std::u16string GetFixedProductVersion() const;

  // The help file beside the library, named by "HelpFileName", else "InternalName", else after the library.
  std::optional<os::Path> GetHelpFileName() const;

 private:
  // Files beside the library, whose extension they have unless they name one.
  os::Path GetFullPath(std::u16string_view file) const;
  std::optional<os::Path> GetValidFileName(std::u16string_view value) const;  // named by this value and there

  os::Path module_;  // empty: closed
  std::map<std::u16string, std::u16string, std::less<>> values_;
};
