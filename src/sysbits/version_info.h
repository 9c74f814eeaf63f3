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

class SYSBITS_EXPORT CVz32FileVersionInfo {
 public:
  using Version = std::array<uint16_t, 4>;

  bool Open(const os::Path& module);  // false as well when another one is open: that stays
  void Close();

  // "Not Available" while nothing is open; empty when the library doesn't tell.
  std::u16string QueryValue(std::u16string_view name) const;
  std::u16string GetFileDescription() const { return QueryValue(u"FileDescription"); }
  std::u16string GetFileVersion() const { return QueryValue(u"FileVersion"); }
  std::u16string GetInternalName() const { return QueryValue(u"InternalName"); }
  std::u16string GetCompanyName() const { return QueryValue(u"CompanyName"); }
  std::u16string GetLegalCopyright() const { return QueryValue(u"LegalCopyright"); }
  std::u16string GetOriginalFilename() const { return QueryValue(u"OriginalFilename"); }
  std::u16string GetProductName() const { return QueryValue(u"ProductName"); }
  std::u16string GetProductVersion() const { return QueryValue(u"ProductVersion"); }

  // The numbers of "FileVersion" or "ProductVersion", and as text: "8,3,0,800" or "Not Available".
  std::optional<Version> GetFixedVersion(std::u16string_view name) const;
  std::u16string GetFixedFileVersion() const { return FixedText(u"FileVersion"); }
  std::u16string GetFixedProductVersion() const { return FixedText(u"ProductVersion"); }

  // The help file beside the library, named by "HelpFileName", else "InternalName", else after the library.
  std::optional<os::Path> GetHelpFileName() const;

 private:
  std::u16string FixedText(std::u16string_view name) const;
  std::optional<os::Path> FileBeside(std::u16string_view name) const;

  os::Path module_;  // empty: closed
  std::map<std::u16string, std::u16string, std::less<>> values_;
};
