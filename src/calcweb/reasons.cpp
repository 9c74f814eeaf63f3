#include "calcweb/reasons.h"

#include "calcweb/resource_ids.h"
#include "common/errors.h"
#include "os/resources.h"

namespace calcweb {

std::vector<std::u16string> TakeReasons() {
  com::Ref<IErrorInfo> error;
  std::vector<std::u16string> lines;
  com::GetErrorInfo(&error);
  const std::u16string text = error ? common::DescribeErrorInfo(error) : std::u16string();
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t end = std::min(text.find(u'\n', at), text.size());
    const std::size_t length = end - at - (end > at && text[end - 1] == u'\r' ? 1 : 0);
    if (length) lines.push_back(text.substr(at, length));
    at = end + 1;
  }
  if (lines.empty()) lines.emplace_back(os::Text(IDS_NO_REASON));
  return lines;
}

}  // namespace calcweb
