#include "common/field_files/file_writer.h"

#include <algorithm>

#include "os/numbers.h"
#include "os/text.h"

namespace common {
namespace {

constexpr std::size_t kBuffer = 1 << 16;

}  // namespace

HRESULT FieldFileWriter::Check(const os::Status& done) const {
  if (done.ok()) return S_OK;
  log_.Error(done.message());
  return E_FAIL;
}

HRESULT FieldFileWriter::Create(const os::Path& path) { return Check(file_.Create(path)); }

HRESULT FieldFileWriter::Flush() {
  const os::Status written = file_.Write(waiting_);
  waiting_.clear();
  return Check(written);
}

HRESULT FieldFileWriter::Put(std::u16string_view text) {
  bool lossy = false;
  waiting_ += os::ToAnsi(text, &lossy);
  if (lossy) Warn(u"Characters that the code page lacks are written as others.");
  line_ += static_cast<std::size_t>(std::ranges::count(text, u'\n'));
  return waiting_.size() < kBuffer ? S_OK : Flush();
}

HRESULT FieldFileWriter::Finish() {
  RETURN_IF_FAILED(Flush());
  RETURN_IF_FAILED(Check(file_.TakePlace()));
  return complete_ ? S_OK : S_FALSE;
}

std::u16string FieldFileWriter::LineNumber() const { return u"Line No: " + os::Digits(line_) + u" "; }

void FieldFileWriter::Warn(std::u16string_view reason) {
  log_.Warning(LineNumber() + std::u16string(reason));
  complete_ = false;
}

}  // namespace common
