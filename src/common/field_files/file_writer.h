// A text file that an export writes, in the ANSI code page. It takes the place of an older one when it is
// complete; of an export that fails or is cancelled nothing stays.
//
// Names that the code page lacks would be lost, and two of them one and the same: "???". Formats whose
// readers don't count bytes may become UTF-8 with its mark then.
#pragma once

#include <string>

#include "common/field_files/converter_settings.h"
#include "os/files.h"

namespace common {

class FieldFileWriter {
 public:
  enum class Letters { kOfCodePage, kAll };
  explicit FieldFileWriter(const FieldFileLog& log, Letters letters = Letters::kOfCodePage)
      : log_(log), letters_(letters) {}

  HRESULT Create(const os::Path& path);
  // Lines end as the text says. Characters that can't be written become others, with a warning.
  HRESULT Put(std::u16string_view text);
  // S_FALSE: there were warnings.
  HRESULT Finish();

  // Something isn't in the file as it is in the survey: "Line No: 3 ..."
  void Warn(std::u16string_view reason);
  std::u16string LineNumber() const;  // "Line No: 3 ", of the line that comes next

 private:
  HRESULT Check(const os::Status& done) const;  // tells the log of a failure
  HRESULT Flush();
  void TurnToUnicode();

  const FieldFileLog& log_;
  const Letters letters_;
  bool isUnicode_ = false;
  os::Replacement file_;
  std::string waiting_;  // all of it while it may still become UTF-8
  std::size_t line_ = 1;
  bool complete_ = true;
};

}  // namespace common
