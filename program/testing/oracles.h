// What must hold whatever people have done. Each oracle tells what is wrong, or nothing.
#pragma once

#include <sqlite3.h>

#include "os/files.h"
#include "program/testing/rounds.h"
#include "program/testing/workspace_contents.h"

namespace program {

inline std::string IsSound(const os::Path& file) {
  std::string answer;
  sqlite3* database = nullptr;
  sqlite3_open_v2(file.Native().c_str(), &database, SQLITE_OPEN_READONLY, nullptr);
  sqlite3_exec(
      database, "PRAGMA integrity_check",
      [](void* text, int, char** values, char**) {
        *static_cast<std::string*>(text) += std::string(values[0] ? values[0] : "") + "\n";
        return 0;
      },
      &answer, nullptr);
  sqlite3_close(database);
  return answer == "ok\n" ? "" : "The workspace is damaged: " + answer;
}

inline std::string Difference(const std::set<std::string>& here, const std::set<std::string>& there) {
  constexpr int kMost = 8;
  std::string text;
  for (const auto& [some, others, sign] :
       {std::tuple{&here, &there, "here:  "}, {&there, &here, "there: "}}) {
    int count = 0;
    for (const std::string& line : *some) {
      if (!others->contains(line) && ++count <= kMost) text += "\n  " + (sign + line);
    }
  }
  return text;
}

// After a save, or outside of a session.
inline std::string IsWhatOthersRead(const os::Path& file) {
  const os::Path list = file.Folder() / u"contents.txt";
  std::string text;
  const std::string variables = "READ='" + file.Native() + "' LIST='" + list.Native() + "'";
  if (StartAgain(variables, file.Folder() / u"reader.txt") != 0 || !os::ReadFile(list, &text).ok())
    return "The workspace can't be read by others.";
  std::set<std::string> there;
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line);) there.insert(line);
  const std::string difference = Difference(WorkspaceContents::Of(file), there);
  return difference.empty() ? "" : "Others read something else:" + difference;
}

}  // namespace program
