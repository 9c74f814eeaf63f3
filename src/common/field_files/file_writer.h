// A text file that an export writes, in the ANSI code page. It takes the place of an older one when it is
// complete; of an export that fails or is cancelled nothing stays.
#pragma once

#include <string>

#include "common/field_files/converter_settings.h"
#include "os/files.h"

namespace common {

class FieldFileWriter {
 public:
  explicit FieldFileWriter(const FieldFileLog& log) : log_(log) {}

  HRESULT Create(const os::Path& path);
  // Lines end as the text says. Characters that the code page lacks are written as others, with a warning.
  HRESULT Put(std::u16string_view text);
  // S_FALSE: there were warnings.
  HRESULT Finish();

  // Something isn't in the file as it is in the survey: "Line No: 3 ..."
  void Warn(std::u16string_view reason);
  std::u16string LineNumber() const;  // "Line No: 3 ", of the line that comes next

 private:
  HRESULT Check(const os::Status& done) const;  // tells the log of a failure
  HRESULT Flush();

  const FieldFileLog& log_;
  os::Replacement file_;
  std::string waiting_;
  std::size_t line_ = 1;
  bool complete_ = true;
};

}  // namespace common
