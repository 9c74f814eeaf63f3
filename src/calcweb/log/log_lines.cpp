/*
 * Holds the lines of the log and finds objects and failures in them. AddInfo and AddComputation
 * answer the index of the line they touched, which the caller uses to show just that one.
 */
#include "calcweb/log/log_lines.h"

#include <algorithm>

namespace calcweb {

void LogLines::Clear() { *this = {}; }

std::size_t LogLines::AddInfo(std::optional<std::u16string_view> text) {
  // The text "Adjust" twice in a row makes one line: the first call adds it, the second marks it
  // and forgets the task, so a third would add a new line.
  if (text && !text->empty() && task_ == *text) {
    lines_[taskLine_].picture = kTaskFinished;
    task_.reset();
    return taskLine_;
  }
  taskLine_ = lines_.size();
  if (text) task_ = *text;
  lines_.push_back({.text = std::u16string(text.value_or(u""))});
  return taskLine_;
}

std::size_t LogLines::AddComputation(int picture, const LogObject& computation, std::u16string_view text) {
  task_.reset();  // two computations may fail for the same reason
  lines_.push_back({.text = std::u16string(text), .picture = picture, .computation = computation});
  return lines_.size() - 1;
}

std::optional<std::size_t> LogLines::FirstFailure() const {
  for (auto line = lines_.begin(); line != lines_.end(); ++line) {
    const auto isSame = [&](const LogLine& later) { return later.computation == line->computation; };
    const bool failed = line->picture == kIncomplete || line->picture == kIncorrect;
    if (failed && std::none_of(line + 1, lines_.end(), isSame)) return line - lines_.begin();
  }
  return {};
}

std::vector<LogObject> LogLines::Selected(const LogSelection& selection) const {
  std::vector<LogObject> objects;
  for (const int row : selection.rows) {
    // A negative row turns into a huge index and is left out by the range checks below.
    const auto index = static_cast<std::size_t>(row);
    if (selection.cycles) {
      if (index >= cycle.size()) continue;
      objects.insert(objects.end(), cycle[index].objects.begin(), cycle[index].objects.end());
    } else if (index < lines_.size() && lines_[index].computation) {
      objects.push_back(*lines_[index].computation);
    }
  }
  return objects;
}

}  // namespace calcweb
