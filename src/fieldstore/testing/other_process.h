// Another application at the same workspace.
#pragma once

#include <gtest/gtest.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <utility>

#include "os/process.h"

namespace survey_testing {

// It does its work when it is told to, and then lives until it is killed. To be started before the case opens
// anything that both would share.
struct OtherProcess {
  int toIt = -1, fromIt = -1;
  pid_t id = -1;

  OtherProcess(const char16_t* name, bool (*work)()) {
    int go[2], answer[2];
    EXPECT_EQ(pipe(go) + pipe(answer), 0);
    id = fork();
    if (id == 0) {
      char byte = 0;
      prctl(PR_SET_PDEATHSIG, SIGKILL);  // a case that fails early tells it nothing
      if (read(go[0], &byte, 1) == 1 && os::SetProcessName(name).ok() && work() &&
          write(answer[1], "x", 1) == 1)
        pause();
      _exit(1);
    }
    close(go[0]);
    close(answer[1]);
    toIt = go[1];
    fromIt = answer[0];
  }
  ~OtherProcess() {
    Kill();
    close(toIt);
    close(fromIt);
  }
  bool Work() {
    char byte = 0;
    return write(toIt, "x", 1) == 1 && read(fromIt, &byte, 1) == 1;
  }
  void Kill() {
    if (id > 0) kill(id, SIGKILL);
    if (id > 0) waitpid(std::exchange(id, -1), nullptr, 0);
  }
};

}  // namespace survey_testing
