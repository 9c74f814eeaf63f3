#include "os/process.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "os/text.h"

namespace {

TEST(Process, RunAnswersHowAProgramEnded) {
  struct Case {
    const char16_t* script;
    uint32_t milliseconds, exitCode;
  };
  const Case cases[] = {{u"exit 3", os::kForever, 3},
                        {u"exit 0", 60'000, 0},
                        {u"kill -9 $$", 60'000, 137},
                        {u"exec sleep 2", 20, WAIT_TIMEOUT}};
  for (const Case& c : cases) {
    uint32_t exitCode = 77;
    EXPECT_TRUE(os::Run({u"sh", {u"-c", c.script}}, c.milliseconds, &exitCode).ok());
    EXPECT_EQ(exitCode, c.exitCode) << os::ToUtf8(c.script);
  }
  uint32_t exitCode = 0;
  const os::Status status = os::Run({u"no-such-program"}, os::kForever, &exitCode);
  EXPECT_EQ(status.code(), ERROR_FILE_NOT_FOUND);
  EXPECT_NE(status.message().find(u"no-such-program"), std::u16string::npos);
}

TEST(Process, ArgumentsArriveAsGiven) {
  uint32_t exitCode = 0;
  ASSERT_TRUE(os::Run({u"test", {u"a b;$HOME\"'", u"=", u"a b;$HOME\"'"}}, os::kForever, &exitCode).ok());
  EXPECT_EQ(exitCode, 0u);
  ASSERT_TRUE(os::Run({u"sh", {u"-c", u"test \"$PWD\" = /"}, u"/"}, os::kForever, &exitCode).ok());
  EXPECT_EQ(exitCode, 0u);
}

TEST(Process, HostsAreKnownByTheirName) {
  int ready[2];
  ASSERT_EQ(::pipe(ready), 0);
  const pid_t child = ::fork();
  if (child == 0) {
    const char named = os::SetProcessName(u"Corvane.exe").ok() ? 'y' : 'n';
    (void)!::write(ready[1], &named, 1);
    ::pause();
  }
  char named = 'n';
  ASSERT_EQ(::read(ready[0], &named, 1), 1);
  EXPECT_EQ(named, 'y');
  const auto id = static_cast<uint32_t>(child);
  EXPECT_EQ(os::ProcessName(id), u"Corvane.exe");
  EXPECT_TRUE(os::IsProcessAlive(id));
  ::kill(child, SIGKILL);
  siginfo_t info;
  ::waitid(P_PID, id, &info, WEXITED | WNOWAIT);
  EXPECT_FALSE(os::IsProcessAlive(id));  // not yet forgotten by the system, but dead
  ::waitpid(child, nullptr, 0);
  EXPECT_FALSE(os::IsProcessAlive(id));
  EXPECT_EQ(os::ProcessName(id), std::nullopt);
  EXPECT_FALSE(os::IsProcessAlive(0));
  EXPECT_TRUE(os::IsProcessAlive(1));
  EXPECT_TRUE(os::IsProcessAlive(os::ProcessId()));
}

TEST(Process, Environment) {
  os::SetEnvironment(u"BENCHWISE_TEST", u"x");
  EXPECT_EQ(os::Environment(u"BENCHWISE_TEST"), u"x");
  os::SetEnvironment(u"BENCHWISE_TEST", std::nullopt);
  EXPECT_EQ(os::Environment(u"BENCHWISE_TEST"), std::nullopt);
  EXPECT_FALSE(os::ComputerName().empty());
  EXPECT_FALSE(os::UserName().empty());
  EXPECT_GT(os::GetSystemFacts().memory, 0u);
  EXPECT_EQ(os::ModulePath(reinterpret_cast<const void*>(&os::GetSystemFacts)).Name(), u"libbenchwise_os.so");
}

}  // namespace
