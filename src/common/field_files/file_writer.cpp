/*
 * Collects the text of an export as bytes and writes it to a file that takes its place in Finish.
 * Put converts each text and counts its line ends; bytes go out when 65536 of them wait, except
 * while a switch to UTF-8 is still possible. Create has to come first and Finish last. A warning
 * doesn't stop the export, but turns the result of Finish into S_FALSE.
 */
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

void FieldFileWriter::TurnToUnicode() {
  waiting_ = "\xEF\xBB\xBF" + os::ToUtf8(os::FromAnsi(waiting_));
  isUnicode_ = true;
  log_.Information(u"The file is in UTF-8: the code page lacks some of its letters.");
}

HRESULT FieldFileWriter::Put(std::u16string_view text) {
  bool lossy = false;
  const std::string bytes = os::ToAnsi(text, &lossy);
  // The switch comes before the new text is added: what waits then has only characters that the
  // code page has, so turning it back loses nothing.
  if (lossy && letters_ == Letters::kAll && !isUnicode_) TurnToUnicode();
  // The line ends of this text aren't counted yet, so the warning names the line on which the text
  // starts.
  if (lossy && !isUnicode_) Warn(u"Characters that the code page lacks are written as others.");
  waiting_ += isUnicode_ ? os::ToUtf8(text) : bytes;
  line_ += static_cast<std::size_t>(std::ranges::count(text, u'\n'));
  // Once bytes are in the file, neither the mark could be put before them nor their encoding be
  // changed.
  const bool stays = letters_ == Letters::kAll && !isUnicode_;
  return stays || waiting_.size() < kBuffer ? S_OK : Flush();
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
