// Runs of random work in processes of their own, which may crash or hang.
//
// A run is a list of steps, "new:17 fill-in:3 undo:40": each an action and the seed of its own choices, so
// that it means the same when others are left out.
#pragma once

#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <sstream>
#include <string>
#include <vector>

#include "com/testing/host.h"
#include "os/files.h"
#include "os/text.h"

namespace program {

using Steps = std::vector<std::string>;

inline std::string Join(const Steps& steps) {
  std::string text;
  for (const std::string& step : steps) text += (text.empty() ? "" : " ") + step;
  return text;
}

// Starts this test's program again, for the case that does what the variables say. Answers its exit code.
inline int StartAgain(const std::string& variables, const os::Path& output) {
  return std::system((variables + " '" + std::filesystem::read_symlink("/proc/self/exe").native() +
                      "' --gtest_filter=RandomWork.DoesWhatItIsTold > '" + output.Native() + "' 2>&1")
                         .c_str());
}

struct Outcome {
  std::string failure;  // in short, without what differs from time to time; empty: all is well
  std::string said;     // by the process
};

// `document`: the map to work with; none: the steps tell which one is made for them.
inline Outcome Try(const Steps& steps, const os::Path& document = {}) {
  const os::Path log = com::testing::CaseFolder() / os::FromUtf8("log" + std::to_string(::gettid()));
  Outcome outcome;
  const int status = StartAgain("STEPS='" + Join(steps) + "' DOCUMENT='" + document.Native() + "'", log);
  (void)os::ReadFile(log, &outcome.said);
  if (status == 0) return outcome;
  outcome.failure = "It ended with status " + std::to_string(status);
  for (const char* sign :
       {"SUMMARY: ", "runtime error: ", "FAILED: ", ": Failure\n", "no further step", ".so("}) {
    const std::size_t at = outcome.said.find(sign);
    if (at == std::string::npos) continue;
    const std::size_t end = outcome.said.find_first_of(":\n[", at + std::strlen(sign));
    outcome.failure = outcome.said.substr(at, end - at);
    break;
  }
  return outcome;
}

// The steps without those that this failure doesn't need: many are left out at once, then one by one.
inline Steps Fewest(Steps steps, const std::string& failure) {
  for (std::size_t part = steps.size() / 2; part > 0; part /= 2) {
    for (std::size_t at = 0; at < steps.size();) {
      const auto first = steps.begin() + static_cast<std::ptrdiff_t>(at);
      const auto last = first + static_cast<std::ptrdiff_t>(std::min(part, steps.size() - at));
      Steps fewer(steps.begin(), first);
      fewer.insert(fewer.end(), last, steps.end());
      if (Try(fewer).failure == failure) {
        steps = std::move(fewer);
      } else {
        at += part;
      }
    }
  }
  return steps;
}

}  // namespace program
