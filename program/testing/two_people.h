// Two people who take turns at the same workspace, each in a program of his own.
#pragma once

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <sstream>
#include <thread>

#include "program/testing/form_oracles.h"
#include "program/testing/relations.h"
#include "program/testing/rounds.h"

namespace program {

class Turns {
 public:
  // The first one starts the second, who does what the variables say, and speaks beside him.
  explicit Turns(const std::string& variables, const std::string& test = "RandomWork.DoesWhatItIsTold") {
    int both[2] = {-1, -1};
    EXPECT_EQ(::socketpair(AF_UNIX, SOCK_STREAM, 0, both), 0);
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").native();
    const std::string command = variables + " TURN=" + std::to_string(both[1]) + " exec '" + program +
                                "' --gtest_filter=" + test;
    other_ = ::fork();
    if (other_ == 0) {
      ::close(both[0]);
      ::execl("/bin/sh", "sh", "-c", command.c_str(), nullptr);
      ::_exit(1);
    }
    ::close(both[1]);
    own_ = both[0];
    ::fcntl(own_, F_SETFD, FD_CLOEXEC);
  }
  explicit Turns(int own) : own_(own) { ::fcntl(own, F_SETFD, FD_CLOEXEC); }
  ~Turns() {
    int status = 0;
    ::close(own_);
    if (isSecond()) return;
    ::waitpid(other_, &status, 0);
    EXPECT_EQ(status, 0);
  }
  bool isSecond() const { return other_ < 0; }

  // Works, or waits until the other one has done the same.
  template <class Work>
  void Take(bool second, const Work& work) {
    char byte = 0;
    if (second == isSecond()) {
      work();
      if (::write(own_, "x", 1) != 1) Fail("The other one has gone.");
    } else {
      ::alarm(0);
      if (::read(own_, &byte, 1) != 1) Fail("The other one has gone.");
    }
  }

 private:
  int own_ = -1;
  pid_t other_ = -1;
};

// Finds what people have entered in the projects that match: numbers of rows with their values.
inline std::string QueryForEntered(const os::Path& file, const std::string& projects) {
  const std::string prefix = "xdb.root.SDB_1_";
  std::string query;
  for (const std::string& name :
       ReadColumn(file, "SELECT name FROM sqlite_master WHERE type = 'table' AND name LIKE '" + prefix +
                            "\\__%' ESCAPE '\\'")) {
    const std::string kind = name.substr(prefix.size() + 1);
    std::string values = "'" + kind + " ' || SDB_OID", entered;
    for (const std::string& column : ReadColumn(file, "SELECT name FROM pragma_table_info('" + name + "')")) {
      const bool isPlace = column == "SDB_X" || column == "SDB_Y" || column == "SDB_Z";
      const bool isComputed = column.starts_with("_") || column.starts_with("SDB_") || column == "Results" ||
                              column == "Arguments" || kind == "Coordinate" ||
                              (kind == "Point" && column != "Name");
      if (isPlace || !isComputed) values += " || ' ' || quote(\"" + column + "\")";
    }
    if (kind == "Coordinate") entered = " AND SDB_CompuOID < 0 AND CreationRole <> -2";
    query += (query.empty() ? "SELECT " : " UNION ALL SELECT ") + values + " FROM \"" + name +
             "\" WHERE SDB_SurveyID IN (SELECT SDB_OID FROM \"" + prefix + "Surveys\" WHERE " + projects +
             ")" + entered;
  }
  return query;
}

}  // namespace program
