// What the computation log shows, without its window: lines, and the rows of the cycle that was chosen.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace calcweb {

// The first five stand in the order of voskSurveyComputationInfoStateType.
enum Picture : int { kNoPicture, kCorrect, kOutOfDate, kIncomplete, kIncorrect, kTick, kTaskFinished };

struct LogObject {
  int32_t classId = 0;
  int32_t id = 0;
  bool operator==(const LogObject&) const = default;
};
struct LogLine {
  std::u16string text;
  int picture = kNoPicture;
  std::optional<LogObject> computation = {};  // that the line is about
};
struct CycleRow {
  std::u16string in, computation, out;
  std::vector<LogObject> objects;  // points and the computation, in the order of the texts
};

// What the user has marked in the window.
struct LogSelection {
  bool cycles = false;  // rows of the cycle, else lines
  std::vector<int> rows;
};

class LogLines {
 public:
  void Clear();
  // Answer the line that was added or changed. A text that comes twice, as at the start and end of a task, is
  // one line, which the second time gets its mark. Null: an empty line.
  std::size_t AddInfo(std::optional<std::u16string_view> text);
  std::size_t AddComputation(int picture, const LogObject& computation, std::u16string_view text);

  const std::vector<LogLine>& lines() const { return lines_; }
  std::optional<std::size_t> FirstFailure() const;  // of a computation that didn't get well later
  std::vector<CycleRow> cycle;

  std::vector<LogObject> Selected(const LogSelection& selection) const;

 private:
  std::vector<LogLine> lines_;
  std::optional<std::u16string> task_;  // that may come a second time
  std::size_t taskLine_ = 0;
};

}  // namespace calcweb
