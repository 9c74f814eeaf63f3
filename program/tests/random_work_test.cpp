// People work at random in the map editor or the catalog, and whatever they do, some things must hold.
//
//   STEPS='new:17 fill-in:3' ./test program -R RandomWork     does these steps, as a failure has told them
//   ROUNDS=1000 ./test program -R RandomWork                  goes on with new seeds
#include <execinfo.h>
#include <sched.h>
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
#include "program/testing/site.h"
#include "program/testing/step_watch.h"
#include "program/testing/two_people.h"
#include "program/tests/end_to_end.h"
#include "program/tests/make_sample.h"

namespace program {
namespace {

const char* Variable(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

// Now one works for a while, now the other one.
Steps StepsOfTwo(uint32_t seed) {
  constexpr int kCount = 30;
  Chance chance(seed);
  std::vector<const char*> names;
  bool isSecond = false;
  Steps steps = {"two:0"};
  AddNames(kActionsOfTwo, &names);
  while (steps.size() < kCount) {
    if (chance.OneIn(3)) isSecond = !isSecond;
    steps.push_back((isSecond ? "+" : "") + AnyStep(chance, names));
  }
  return steps;
}

Steps StepsOf(uint32_t seed) {
  constexpr int kCount = 40, kKinds = 8;
  if (seed % kKinds == 0) return StepsOfTwo(seed);
  Chance chance(seed);
  std::vector<const char*> names;
  Steps steps;
  if (chance.OneIn(2)) {
    steps.push_back("site:" + std::to_string(chance.Below(std::size(kSites))));
  } else if (chance.OneIn(4)) {
    steps.push_back("again:0");
  }
  if (chance.OneIn(5) && (steps.empty() || steps[0] != "again:0")) {
    steps.push_back("catalog:0");
    AddNames(kCatalogActions, &names);
    AddNames(kCatalogOracles, &names);
    names.insert(names.end(), std::begin(kAnywhere), std::end(kAnywhere));
  } else {
    steps.push_back("start-editing:0");
    AddNames(kActions, &names);
    AddNames(kOracles, &names);
  }
  while (steps.size() < kCount) steps.push_back(AnyStep(chance, names));
  return steps;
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

void TellCrashes() {
#ifndef __SANITIZE_ADDRESS__
  for (const int signal : {SIGSEGV, SIGABRT, SIGFPE, SIGBUS, SIGILL, SIGPROF, SIGALRM})
    ::signal(signal, TellWhere);
#endif
}

// The catalog shows nothing else.
os::Path OwnFolder() {
  const os::Path folder = com::testing::CaseFolder() / u"work";
  EXPECT_TRUE(os::CreateFolder(folder).ok());
  return folder;
}

Ref<ISurvey> FirstProject(const Ref<ISurveyDataset>& dataset) {
  Ref<IEnumSurvey> all;
  Ref<ISurvey> first;
  dataset->SearchSurveys(nullptr, all.Out());
  all->Next(first.Out());
  return first;
}

// In each dataset, with the system of its first one. Where many work, it is his who adds it.
void AddProject(const Ref<IHostWorkspace>& workspace, const char16_t* name) {
  HostWorkspaceType type = hostLocalWorkspace;
  workspace->get_Type(&type);
  for (const Ref<ISurveyDataset>& dataset : SurveyDatasetsIn(workspace)) {
    Ref<ISurvey> own;
    dataset.As<ISurveyContainer>()->get_SurveyByName(String(name).get(), own.Out());
    if (!own) {
      const common::SurveyPlane first(FirstProject(dataset));
      EXPECT_EQ(dataset->CreateSurvey(String(name).get(), first.reference(), nullptr, own.Out()), S_OK);
    }
    if (type == hostServerWorkspace) (void)own.As<ISurveyLock>()->Lock();
  }
}

struct RandomWork : EndToEnd {
  RandomWork() : EndToEnd(OwnFolder()) {
    // All cases of a build share one otherwise.
    const os::Path units = com::testing::CaseFolder() / u"units";
    const os::RegistryKey settings(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Rivera Reruduvuro");
    EXPECT_TRUE(os::CreateFolders(units).ok() && settings.SetText(u"FolderPath", units.text()).ok());
  }
  ~RandomWork() override { ::setenv("PATH", path.c_str(), 1); }

  // With the sample, unless the first step tells another site. "again": see below.
  void Work(const std::string& steps) {
    std::istringstream list(steps);
    std::string first, others;
    std::getline(std::getline(list, first, ' '), others);
    const std::string option = first.substr(0, first.find(':') + 1);
    if (option == "two:") {
      ASSERT_EQ(
          StartAgain("SITE=6 DOCUMENT='" + document.Native() + "'", com::testing::CaseFolder() / u"site.txt"),
          0);
      AddProject(OpenAnyWorkspace(file), u"Fields");
      Turns turns("STEPS='" + others + "' DOCUMENT='" + document.Native() + "'");
      const Ref<IHostWorkspace> login = OpenAnyWorkspace(file);
      return WorkBeside(others, document, turns);
    }
    if (option == "site:") {
      const std::string variables = "SITE=" + first.substr(option.size()) + " DOCUMENT='" + document.Native();
      ASSERT_EQ(StartAgain(variables + "'", com::testing::CaseFolder() / u"site.txt"), 0);
      AddProject(OpenAnyWorkspace(file), u"Fields");
      return Work(others, document);
    }
    ASSERT_TRUE(MakeSample(file));
    AddProject(OpenAnyWorkspace(file), u"Fields");
    option == "again:" ? WorkAgain(others, document) : Work(steps, document);
  }
  // As long as there are steps: people close the program, too.
  void Work(const std::string& steps, const os::Path& map) {
    const os::Path data = map.WithExtension(u".gdb");
    std::istringstream list(steps);
    ::setenv("PATH", "", 1);  // nothing is printed
    TellCrashes();
    if (steps.starts_with("catalog:")) return WorkInCatalog(steps, map);
    while (list >> std::ws && !list.eof()) {
      MapEditor editor;
      Person person(driver, editor, map);
      ASSERT_EQ(editor.Start(), S_OK);
      const StepWatch watch(editor.application());
      LimitTime();
      editor.application().document().Open(map);
      Use(editor, [&] {
        for (std::string step; !person.HasLeft() && list >> step;) {
          Do(person, step);
          watch.LookBetweenSteps();
        }
      });
      host::HostEditor& edits = editor.application().editor();
      if (person.chance.OneIn(2)) edits.StopEditing(VARIANT_TRUE);
      if (edits.editing())
        edits.StopEditing(VARIANT_FALSE);  // also what others' changes keep from being saved
      person.driver.Idle();
      Check(oracles::OthersReadTheSame(data));
      editor.Stop();
      Check(oracles::FileIsSound(data));
      Check(oracles::RelationsAreWhole(data));
    }
  }
  // Two people at a shared site, each in a program of his own: one does the steps that begin with "+", the
  // other one all others.
  void WorkBeside(const std::string& steps, const os::Path& map, Turns& turns) {
    const os::Path data = map.WithExtension(u".gdb");
    const bool isSecond = turns.isSecond();
    std::istringstream list(steps);
    ::setenv("PATH", "", 1);
    TellCrashes();
    MapEditor editor;
    Person person(driver, editor, map);
    person.isCareful = true;
    ASSERT_EQ(editor.Start(), S_OK);
    host::HostEditor& edits = editor.application().editor();
    const auto inTurn = [&](const auto& what) {
      for (const bool second : {false, true}) turns.Take(second, what);
    };
    inTurn([&] {
      LimitTime();
      editor.application().document().Open(map);
    });
    // Whatever one does, what the other has entered and saved stays.
    const std::string entered =
        QueryForEntered(data, std::string("SDB_Name ") + (isSecond ? "<>" : "=") + " 'Gardens'");
    const auto readOthers = [&] {
      const auto rows = ReadColumn(data, entered);
      return oracles::Lines(rows.begin(), rows.end());
    };
    const auto work = [&](const auto& what) {
      const oracles::Lines before = readOthers();
      LimitTime();
      what();
      const std::string difference = oracles::Difference(before, readOthers());
      if (!difference.empty()) Fail("What a colleague has saved has changed:" + difference);
    };
    const auto stop = [&] {
      std::fprintf(stderr, "\nstop ");
      if (edits.editing()) edits.StopEditing(VARIANT_TRUE);
      if (edits.editing()) edits.StopEditing(VARIANT_FALSE);
      person.driver.Idle();
    };
    const StepWatch watch(editor.application());
    Use(editor, [&] {
      for (std::string step; list >> step;) {
        turns.Take(step.starts_with('+'), [&] {
          if (isSecond) std::fprintf(stderr, "\n+");
          work([&] {
            if (!edits.editing()) {
              person.Begin(0);
              person.Choose(3, {u"Start Editing"});
            }
            person.points.clear();
            for (const auto& point : actions::AllPoints(person)) person.points.push_back(FullName(point));
            Do(person, step.substr(step.starts_with('+')));
            watch.LookBetweenSteps();
          });
        });
      }
      inTurn([&] { work(stop); });
      const auto compute = [&] {
        work([&] {
          person.Begin(1);
          person.Choose(3, {u"Start Editing"});
          person.Choose(4, {u"Benchwise", u"Compute Survey Network"});
          ui::SendMessage(ui::HWND_BROADCAST, ui::WM_NULL);
          person.driver.Idle();
          stop();
        });
      };
      // Whose results rest on whose may go back and forth.
      constexpr int kRounds = 2;
      std::optional<oracles::ComputedSurvey> before;
      const auto own = [&](const auto& use) {
        com::Ref<IComputationNetworkAnalyst> network;
        com::Ref<ISurvey> survey;
        com::Ref<IHostWorkspace> workspace;
        person.Begin(2);
        person.Choose(3, {u"Start Editing"});
        common::FindSurveyExtension(editor.application().Unknown(), CLSID_Benchwise, &network);
        edits.get_EditWorkspace(workspace.Out());
        if (!workspace || !network || FAILED(network->get_NetworkSurvey(survey.Out())) || !survey)
          Fail("Somebody can't edit.");
        use(survey, workspace);
      };
      for (int i = 0; i < kRounds; ++i) inTurn(compute);
      Check(oracles::RelationsAreWhole(data));  // now points have followed what colleagues have taken back
      inTurn([&] {
        own([&](const auto& survey, const auto& workspace) { before.emplace(survey, StepLog(workspace)); });
        Check(oracles::ComputingWhatIsValidChangesNothing(person));
        edits.StopEditing(VARIANT_FALSE);  // else it would be newer for the other one
        person.driver.Idle();
      });
      inTurn([&] {
        own([&](const auto& survey, const auto&) {
          if (FAILED(oracles::PutOutOfDate(Form(person).surveys(), survey)))
            Fail("Measurements can't be stored.");
        });
        stop();
      });
      for (int i = 0; i < kRounds; ++i) inTurn(compute);
      inTurn([&] {
        own([&](const auto& survey, const auto& workspace) {
          const std::string difference =
              before->Difference(oracles::ComputedSurvey(survey, StepLog(workspace)));
          if (!difference.empty())
            Fail("Computing everything anew changes something:" + difference + oracles::TextOfLog());
        });
        stop();
      });
      inTurn([&] {
        Check(oracles::FileIsSound(data));
        Check(oracles::RelationsAreWhole(data));
        Check(oracles::OthersReadTheSame(data));
      });
      // Both see the same after a refresh.
      const os::Path seen = map.WithExtension(u".txt");
      inTurn([&] {
        person.Begin(3);
        person.Choose(2, {u"Refresh"});
        std::string text, others;
        oracles::Lines lines;
        for (std::string line : oracles::ListsAndForms(person, {})) {
          std::ranges::replace(line, '\n', ' ');
          lines.insert(line);
          text += line + "\n";
        }
        if (!isSecond) {
          EXPECT_TRUE(os::WriteFile(seen, text).ok());
          return;
        }
        EXPECT_TRUE(os::ReadFile(seen, &others).ok());
        oracles::Lines there;
        std::istringstream all(others);
        for (std::string line; std::getline(all, line);) there.insert(line);
        const std::string difference = oracles::Difference(lines, there);
        if (!difference.empty()) Fail("Two people see something else:" + difference);
      });
    });
    editor.Stop();
  }
  void WorkInCatalog(const std::string& steps, const os::Path& map) {
    const os::Path data = map.WithExtension(u".gdb");
    std::istringstream list(steps);
    CatalogWindow catalog;
    Person person(driver, catalog, map);
    ASSERT_EQ(catalog.Start({map.Folder()}), S_OK);
    Use(catalog, [&] {
      for (std::string step; !person.HasLeft() && list >> step;) Do(person, step);
    });
    Check(oracles::OthersReadTheSame(data));
    catalog.Stop();
    Check(oracles::FileIsSound(data));
  }
  // The same session again and again, never saved: it may cost something at first, but not each time.
  void WorkAgain(const std::string& steps, const os::Path& map) {
    constexpr std::size_t kTimes = 8, kMost = 40;  // caches may take some time to fill
    std::vector<oracles::Costs> costs;
    MapEditor editor;
    Person person(driver, editor, map);
    const ui::Size screen = ui::GetWorkArea().GetSize();
    ASSERT_EQ(editor.Start(), S_OK);
    const auto isUnclear = [&] { return costs.size() < kMost && !oracles::CostsStay(costs).empty(); };
    while ((costs.size() < kTimes || isUnclear()) && !person.HasLeft()) {
      std::istringstream list(steps);
      LimitTime();
      editor.application().document().Open(map);
      person.Rest();
      Use(editor, [&] {
        for (std::string step; !person.HasLeft() && list >> step;) Do(person, step);
      });
      editor.application().editor().StopEditing(VARIANT_FALSE);
      editor.application().document().New();
      ui::ResizeScreen(screen);
      driver.Advance(1000);
      costs.emplace_back();
      const auto& [objects, files, bytes] = costs.back();
      std::fprintf(stderr, "\n%d drawing objects, %d files, %ld bytes\n", objects, files, bytes);
    }
    Check(oracles::CostsStay(costs));
    editor.Stop();
  }
  // For each step, and for opening the map, where nobody answers a box.
  static void LimitTime() {
    constexpr itimerval kProcessorTime = {{}, {60, 0}};
    constexpr unsigned kWaiting = 300;                   // seconds, on a busy machine
    ::setitimer(ITIMER_PROF, &kProcessorTime, nullptr);  // both end the process
    ::alarm(kWaiting);
  }
  static void Do(Person& person, const std::string& step) {
    const std::size_t colon = step.find(':');
    std::fprintf(stderr, "\n%s ", step.c_str());
    LimitTime();
    person.Begin(static_cast<uint32_t>(std::atoi(step.substr(colon + 1).c_str())));
    const std::string name = step.substr(0, colon);
    for (const auto& actions :
         {std::span<const Action>(kActions), std::span<const Action>(kCatalogActions)}) {
      for (const Action& action : actions) {
        if (name == action.name) action.act(person);
      }
    }
    for (const auto& oracles :
         {std::span<const Oracle>(kOracles), std::span<const Oracle>(kCatalogOracles)}) {
      for (const Oracle& oracle : oracles) {
        if (name != oracle.name) continue;
        const std::string problem = oracle.wrong(person);
        person.driver.Picture(step);
        Check(problem);
      }
    }
    ui::SendMessage(ui::HWND_BROADCAST, ui::WM_NULL);  // the computation log has a thread of its own
    if (!person.HasLeft()) person.driver.Advance(1000);
    person.driver.Picture(step);
    if (HasFailure()) Fail("see above");
  }
  static void Check(const std::string& problem) {
    if (!problem.empty()) Fail(problem);
  }

  const std::string path = Variable("PATH");
};

// Where many work, he has a project of his own. Processes that read for him are his.
Ref<IHostWorkspace> LogInAsColleague(const os::Path& file) {
  ::setenv("LOGIN", "colleague", 1);
  const Ref<IHostWorkspace> workspace = OpenAnyWorkspace(file);
  HostWorkspaceType type = hostLocalWorkspace;
  workspace->get_Type(&type);
  if (type == hostServerWorkspace) AddProject(workspace, u"Gardens");
  return workspace;
}

struct Seeds : RandomWork, ::testing::WithParamInterface<uint32_t> {};

// What comes now and then is for the long runs: the computation log has a thread of its own, and a colleague
// works beside it.
TEST_P(Seeds, Hold) {
  const Steps steps = StepsOf(GetParam());
  if (Try(steps).failure.empty()) return;
  const Outcome again = Try(steps);
  EXPECT_EQ(again.failure, "") << again.said << "\nSTEPS='" << Join(steps) << "'";
}
INSTANTIATE_TEST_SUITE_P(RandomWork, Seeds, ::testing::Values(3, 4, 8, 10, 11));

// Each failure is told once, with the fewest steps that lead to it.
TEST_F(RandomWork, GoesOnWithNewSeeds) {
  constexpr std::size_t kMostToRead = 8000;
  std::atomic<int> rounds = std::atoi(Variable("ROUNDS"));
  std::mutex mutex;
  std::map<std::string, int> failures;
  const auto work = [&] {
    while (rounds-- > 0) {
      const uint32_t seed = std::random_device()();
      const Outcome first = Try(StepsOf(seed));
      if (first.failure.empty()) continue;
      if (const std::lock_guard lock(mutex); failures[first.failure]++) continue;
      const Steps fewest = Fewest(StepsOf(seed), first.failure);
      const Outcome again = Try(fewest);
      const std::string& said = again.failure.empty() ? first.said : again.said;
      ADD_FAILURE() << (again.failure.empty() ? "Now and then: ..." : "...")
                    << said.substr(said.size() - std::min(said.size(), kMostToRead)) << "\nSeed " << seed
                    << ", STEPS='" << Join(fewest) << "'";
    }
  };
  cpu_set_t usable;  // `taskset` may leave some to others
  ::sched_getaffinity(0, sizeof usable, &usable);
  std::vector<std::thread> cores(rounds > 0 ? static_cast<std::size_t>(CPU_COUNT(&usable)) : 0);
  for (std::thread& core : cores) core = std::thread(work);
  for (std::thread& core : cores) core.join();
  for (const auto& [failure, times] : failures) std::printf("%d times: %s\n", times, failure.c_str());
}

// What other processes of this test do, and `STEPS`.
TEST_F(RandomWork, DoesWhatItIsTold) {
  const os::Path map = os::Path::FromNative(Variable("DOCUMENT")),
                 list = os::Path::FromNative(Variable("LIST"));
  if (const std::string site = Variable("SITE"); !site.empty()) {
    SiteMaker(map.WithExtension(u".gdb"), kSites[std::stoul(site) % std::size(kSites)]);
  } else if (!list.empty()) {
    std::string text;
    for (const std::string& line : WorkspaceContents::Of(map.WithExtension(u".gdb"))) text += line + "\n";
    EXPECT_TRUE(os::WriteFile(list, text).ok());
  } else if (const std::string turn = Variable("TURN"); !turn.empty()) {
    const Ref<IHostWorkspace> login = LogInAsColleague(map.WithExtension(u".gdb"));
    Turns turns(std::stoi(turn));
    WorkBeside(Variable("STEPS"), map, turns);
  } else if (!map.empty()) {
    const Ref<IHostWorkspace> login = LogInAsColleague(map.WithExtension(u".gdb"));
    Work(Variable("STEPS"), map);
  } else {
    Work(Variable("STEPS"));
  }
}

}  // namespace
}  // namespace program
