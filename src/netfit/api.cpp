// The exported functions. The only place that knows the process-wide set-up.
#include <exception>
#include <new>

#include "idl/netfit.h"
#include "netfit/adjustment/statistics.h"
#include "netfit/adjustment/write_back.h"
#include "netfit/drivers.h"
#include "netfit/progress.h"
#include "netfit/setup.h"

namespace {

netfit::Setup setup;

// Opens the message file and the progress window, runs the steps and writes back what they found. Nothing
// else writes into the caller's records, and nothing is thrown at the caller.
template <class Steps, class WriteBack>
int Execute(const char* prefix, uint32_t parent, netfit::Text title, Steps steps, WriteBack writeBack) {
  try {
    netfit::Run run(setup, prefix);
    run.messages = netfit::OpenTextFile(run.settings.messageFile);
    if (!run.messages) return 0;
    if (parent) run.progress = netfit::OpenProgress(parent);
    if (run.progress && title != netfit::Text{}) run.progress->SetTitle(netfit::LoadText(title));
    try {
      if (!steps(run)) return 0;
      writeBack(run);
      return 1;
    } catch (const std::bad_alloc&) {
      netfit::Error(run, "main", netfit::Text::NoMemoryToCompute, netfit::Text::SolutionArrays);
    } catch (const std::exception& failure) {
      netfit::Error(run, "main", netfit::Text::UnexpectedFailure, failure.what());
    }
  } catch (const std::exception&) {  // not even memory for the run itself
  }
  return 0;
}

// A set-up that doesn't fit into memory is none, and the runs say so.
template <class Take>
int Receive(Take take) {
  try {
    take();
  } catch (const std::exception&) {
    setup.stations.resize(1);
    setup.observations.resize(1);
  }
  return 1;
}

constexpr auto kNothing = [](const netfit::Run&) {};

}  // namespace

namespace Adjora {

int Initialize(_SETTINGS& settings) {
  return Receive([&] { netfit::TakeSettings(setup, settings); });
}

int SetStations(_STATION* stations, unsigned count) {
  return Receive([&] { netfit::TakeStations(setup, stations, count); });
}

int SetObservations(_OBSERVATION* observations, unsigned count) {
  return Receive([&] { netfit::TakeObservations(setup, observations, count); });
}

int PreRun(uint32_t parent) {
  return Execute("Vetscan_", parent, netfit::Text::PreAnalysis, netfit::RunInputCheck, kNothing);
}

int COGO(uint32_t parent) {
  return Execute("Seedpos_", parent, netfit::Text{}, netfit::RunApproximations,
                 [](const netfit::Run& run) { netfit::WriteApproximations(run, setup); });
}

int Loops(std::vector<_LOOP_RESULT>& loops, uint32_t parent) {
  loops.clear();
  CLoopResultsPtrArray found;
  return Execute(
      "Ringtal_", parent, netfit::Text{}, [&](netfit::Run& run) { return netfit::RunLoops(run, found); },
      [&](const netfit::Run&) {
        std::vector<_LOOP_RESULT> records;
        for (size_t i = 0; i < found.GetSize(); ++i) records.push_back(found[i]);
        loops = std::move(records);
      });
}

int Adjust(_STATISTICS& statistics, uint32_t parent) {
  return Execute("ADJORA_", parent, setup.settings.design ? netfit::Text::Design : netfit::Text::Adjustment,
                 netfit::RunAdjustment,
                 [&](const netfit::Run& run) { netfit::WriteResults(run, statistics); });
}

void Release() { setup = netfit::Setup{}; }

double MultiplierConfidence(double probability, unsigned dimension) {
  return netfit::ConfidenceMultiplier(probability, dimension);
}

}  // namespace Adjora
