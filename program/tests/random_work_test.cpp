// People work at random in the map editor, and whatever they do, some things must hold.
//
//   STEPS='new:17 fill-in:3' ./test program -R RandomWork     does these steps, as a failure has told them
//   ROUNDS=1000 ./test program -R RandomWork                  goes on with new seeds
#include <execinfo.h>
#include <sys/time.h>
#include <unistd.h>

#include <csignal>
#include <map>
#include <mutex>
#include <random>
#include <thread>

#include "program/testing/oracles.h"
#include "program/testing/random_actions.h"
#include "program/testing/rounds.h"
#include "program/tests/end_to_end.h"
#include "program/tests/make_sample.h"

namespace program {
namespace {

constexpr int kSteps = 40;

const char* Variable(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

#ifndef __SANITIZE_ADDRESS__
// Where a program ends that has no sanitizer to tell.
void TellWhere(int signal) {
  constexpr int kOwn = 2;  // this function and the system's call of it
  void* calls[40];
  ::backtrace_symbols_fd(calls + kOwn, ::backtrace(calls, std::size(calls)) - kOwn, STDERR_FILENO);
  ::_exit(128 + signal);
}
#endif

struct RandomWork : EndToEnd {
  ~RandomWork() override { ::setenv("PATH", path.c_str(), 1); }

  void Work(const std::string& steps) {
    std::istringstream list(steps);
    ASSERT_TRUE(MakeSample(file));
    ::setenv("PATH", "", 1);  // nothing is printed
#ifndef __SANITIZE_ADDRESS__
    for (const int signal : {SIGSEGV, SIGABRT, SIGFPE, SIGBUS, SIGILL, SIGPROF, SIGALRM})
      ::signal(signal, TellWhere);
#endif
    while (list >> std::ws && !list.eof()) {
      MapEditor editor;
      Person person(driver, editor);
      ASSERT_EQ(editor.Start(), S_OK);
      editor.application().document().Open(document);
      Use(editor, [&] {
        for (std::string step; !person.HasLeft() && list >> step;) Do(person, step);
      });
      editor.application().editor().StopEditing(person.chance.OneIn(2) ? VARIANT_TRUE : VARIANT_FALSE);
      Check(IsWhatOthersRead(file));
      editor.Stop();
      Check(IsSound(file));
    }
  }
  static void Do(Person& person, const std::string& step) {
    const std::size_t colon = step.find(':');
    constexpr itimerval kProcessorTime = {{}, {60, 0}};
    constexpr unsigned kWaiting = 300;  // seconds, on a busy machine
    std::fprintf(stderr, "%s ", step.c_str());
    ::setitimer(ITIMER_PROF, &kProcessorTime, nullptr);  // both end the process
    ::alarm(kWaiting);
    person.Begin(static_cast<uint32_t>(std::atoi(step.substr(colon + 1).c_str())));
    for (const Action& action : kActions) {
      if (step.substr(0, colon) == action.name) action.act(person);
    }
    if (!person.HasLeft()) person.driver.Advance(1000);
    person.driver.Picture(step);
    if (HasFailure()) Fail("see above");
  }
  static void Check(const std::string& problem) {
    if (!problem.empty()) Fail(problem);
  }

  const std::string path = Variable("PATH");
};

struct Seeds : RandomWork, ::testing::WithParamInterface<uint32_t> {};

TEST_P(Seeds, Hold) { Work(Join(StepsOf(GetParam(), kSteps))); }
INSTANTIATE_TEST_SUITE_P(RandomWork, Seeds, ::testing::Values(1, 2, 3, 4));

// Each failure is told once, with the fewest steps that lead to it.
TEST_F(RandomWork, GoesOnWithNewSeeds) {
  constexpr std::size_t kMostToRead = 8000;
  std::atomic<int> rounds = std::atoi(Variable("ROUNDS"));
  std::mutex mutex;
  std::map<std::string, int> failures;
  const auto work = [&] {
    while (rounds-- > 0) {
      const uint32_t seed = std::random_device()();
      const std::string failure = Try(StepsOf(seed, kSteps)).failure;
      if (failure.empty()) continue;
      if (const std::lock_guard lock(mutex); failures[failure]++) continue;
      const Steps fewest = Fewest(StepsOf(seed, kSteps), failure);
      ADD_FAILURE() << Try(fewest).said.substr(0, kMostToRead) << "\nSeed " << seed << ", STEPS='"
                    << Join(fewest) << "'";
    }
  };
  std::vector<std::thread> cores(rounds > 0 ? std::thread::hardware_concurrency() : 0);
  for (std::thread& core : cores) core = std::thread(work);
  for (std::thread& core : cores) core.join();
  for (const auto& [failure, times] : failures) std::printf("%d times: %s\n", times, failure.c_str());
}

TEST_F(RandomWork, DoesWhatItIsTold) {
  if (const os::Path read = os::Path::FromNative(Variable("READ")); !read.empty()) {
    std::string text;
    for (const std::string& line : WorkspaceContents::Of(read)) text += line + "\n";
    EXPECT_TRUE(os::WriteFile(os::Path::FromNative(Variable("LIST")), text).ok());
  } else {
    Work(Variable("STEPS"));
  }
}

}  // namespace
}  // namespace program
