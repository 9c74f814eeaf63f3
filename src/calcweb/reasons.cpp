#include "calcweb/reasons.h"

#include "calcweb/resource_ids.h"
#include "common/errors.h"
#include "idl/hubkit.h"
#include "os/resources.h"

namespace calcweb {

namespace {

// The records of a collection. Its own text only names the computation, as the log has done already.
std::u16string Describe(const com::Ref<IErrorInfo>& error) {
  const auto records = error.As<IErrorInfoCollection>();
  if (!records) return common::DescribeErrorInfo(error);
  int32_t count = 0;
  records->get_Count(&count);
  std::u16string text;
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IErrorInfo> record;
    records->get_ErrorInfo(i, record.Out());
    text += Describe(record) + u'\n';
  }
  return text;
}

}  // namespace

std::vector<std::u16string> TakeReasons() {
  com::Ref<IErrorInfo> error;
  std::vector<std::u16string> lines;
  com::GetErrorInfo(&error);
  const std::u16string text = Describe(error);
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t end = std::min(text.find(u'\n', at), text.size());
    const std::size_t length = end - at - (end > at && text[end - 1] == u'\r' ? 1 : 0);
    std::u16string line = text.substr(at, length);
    // Sights in both faces fail alike, and a text that the log gets twice counts as a task that has ended.
    if (length && (lines.empty() || lines.back() != line)) lines.push_back(std::move(line));
    at = end + 1;
  }
  if (lines.empty()) lines.emplace_back(os::Text(IDS_NO_REASON));
  return lines;
}

}  // namespace calcweb
