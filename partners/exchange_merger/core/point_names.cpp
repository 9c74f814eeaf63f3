#include "exchange_merger/core/point_names.h"

namespace exchange {

NamedPoint PointNames::Read(std::u16string_view text) const {
  const std::size_t end = separator_.empty() ? text.npos : text.find(separator_);
  if (end != text.npos) {
    const auto found = surveyOfPrefix_.find(std::u16string(text.substr(0, end)));
    if (found != surveyOfPrefix_.end()) {
      NamedPoint point = {found->second, std::u16string(text.substr(end + separator_.size())), {}};
      if (point.survey != target_) point.text = text;
      return point;
    }
  }
  return {target_, std::u16string(text), {}};
}

int32_t PointNames::Find(NamedPoint point) {
  if (point.name.empty()) return kEmpty;
  if (point.name.size() > kLongestPointName) return kTooLong;
  std::u16string key = point.name;
  key += static_cast<char16_t>(point.survey);
  key += static_cast<char16_t>(point.survey >> 16);
  const auto [place, isNew] = placeOf_.emplace(std::move(key), static_cast<int32_t>(points_.size()));
  if (isNew) points_.push_back(std::move(point));
  return place->second;
}

}  // namespace exchange
