// Square grids of total stations that point at their neighbours. Adjustment: time and
// memory against the size of the network, and the factorisation against CHOLMOD on
// the same matrix in the same order, when that is installed. Approximate coordinates
// from nothing but the corners, input check and loops: time against the size.
#include <sys/resource.h>
#include <unistd.h>

#include <cstdio>

#include "bench/measure.h"
#include "netfit/adjustment/adjust.h"
#include "netfit/drivers.h"
#include "netfit/setup.h"
#include "netfit/testing/network.h"
#ifdef HAVE_CHOLMOD
#include <suitesparse/cholmod.h>
#endif

namespace {

// Expects a new network, because observe names the stations by their numbers from 1 in the order
// in which they are added here.
void Fill(Network& net, uint32_t side) {
  for (uint32_t i = 0; i < side * side; ++i) {
    const uint32_t row = i / side, column = i % side;
    const bool corner = (row == 0 || row == side - 1) && (column == 0 || column == side - 1);
    // In radians. The cosine of 0.9 is about 0.62, so 8e-5 between columns and 5e-5 between rows
    // both come to some 320 metres, which makes the grid square.
    net.Add("S", 0.9 + 5e-5 * row, 0.1 + 8e-5 * column, 100 + i % 17, corner ? 12 : 0);
  }
  auto observe = [&](uint32_t from, uint32_t to) { net.Simulate(from, to, {1e-5, 0, 0.002, 2e-6, 1e-5, 0}); };
  for (uint32_t i = 1; i <= side * side; ++i) {
    // Numbers count from 1, so a multiple of side ends a row: with side 10, station 10 isn't
    // joined to 11. Neighbours observe each other both ways, which gives 360 calls of observe for
    // the 100 stations.
    if (i % side != 0) {
      observe(i, i + 1);
      observe(i + 1, i);
    }
    if (i + side <= side * side) {
      observe(i, i + side);
      observe(i + side, i);
    }
  }
  // Comes after the simulation, so the observations fit the unmoved places and the adjustment has
  // about 6 cm to correct. Stations of type 8 stay where they are.
  for (Adjora::_STATION& s : net.stations)
    if (s.nType != 8) s.dX += 1e-8;
}

#ifdef HAVE_CHOLMOD
double FactoriseWithCholmod(const netfit::Sparse& upper) {
  cholmod_common common;
  cholmod_l_start(&common);
  // One method with the natural order makes CHOLMOD keep the order of the matrix it is given; an
  // order of its own would make the times incomparable.
  common.nmethods = 1;
  common.method[0].ordering = CHOLMOD_NATURAL;
  // By columns the upper triangle's rows are the lower triangle.
  cholmod_sparse* matrix =
      cholmod_l_allocate_sparse(upper.rows, upper.rows, upper.col.size(), 1, 1, -1, CHOLMOD_REAL, &common);
  // Copies rows + 1 entries: the start of the first row and then the end of each, which is how
  // CHOLMOD wants its column pointers.
  for (size_t i = 0; i <= upper.rows; ++i) static_cast<SuiteSparse_long*>(matrix->p)[i] = upper.end[i];
  for (size_t i = 0; i < upper.col.size(); ++i) {
    // Sparse counts columns from 1, CHOLMOD from 0.
    static_cast<SuiteSparse_long*>(matrix->i)[i] = upper.col[i] - 1;
    static_cast<double*>(matrix->x)[i] = upper.val[i];
  }
  // The analysis stays outside the timing; the rounds below repeat the numerical part on the same
  // factor.
  cholmod_factor* factor = cholmod_l_analyze(matrix, &common);
  double best = 1e9;
  for (int round = 0; round < 3; ++round)
    best = std::min(best, Seconds([&] { cholmod_l_factorize(matrix, factor, &common); }));
  cholmod_l_free_factor(&factor, &common);
  cholmod_l_free_sparse(&matrix, &common);
  cholmod_l_finish(&common);
  return best;
}
#endif

}  // namespace

int main(int, char** arguments) {
  // One thread each; CHOLMOD's would wait for each other on
  // a busy machine. The limit is read when a program starts.
  if (!getenv("OMP_THREAD_LIMIT")) {
    // After execv the variable is set, so the new process skips this block and doesn't start
    // itself again. If execv fails, the program goes on without the limit.
    setenv("OMP_THREAD_LIMIT", "1", 1);
    execv("/proc/self/exe", arguments);
  }
  std::printf("stations  adjustment  growth  factor  growth  memory  factorisation  of CHOLMOD's time\n");
  // Zero marks that there is no smaller network yet; the growth is then printed as 1.
  double lastTime = 0, lastFill = 0;
  // That is 100, 1,024, 10,000 and 19,881 stations: about ten times, ten times and twice as many
  // as before.
  for (uint32_t side : {10u, 32u, 100u, 141u}) {
    Network net(3, 3);
    Fill(net, side);
    net.HandOver();
    int result = 0;
    const double time = Seconds([&] { result = Adjora::Adjust(net.statistics, 0); });
    if (!result) return 1;
    rusage usage;
    // ru_maxrss is the peak of the whole process so far, in kilobytes on Linux. The sizes must
    // therefore rise, or a smaller network would show the memory of a larger one.
    getrusage(RUSAGE_SELF, &usage);

    // The normal matrix of the same network, factorised by itself.
    Network again(3, 3);
    Fill(again, side);
    netfit::Setup setup;
    netfit::TakeSettings(setup, again.settings);
    netfit::TakeStations(setup, again.stations.data(), static_cast<unsigned>(again.stations.size()));
    netfit::TakeObservations(setup, again.observations.data(),
                             static_cast<unsigned>(again.observations.size() - 1));
    netfit::Run run(setup, "");
    if (!netfit::RunAdjustment(run)) return 1;
    const netfit::Sparse& matrix = run.normal.Matrix();
    netfit::Cholesky factor;
    // One factorisation before the clock runs; the best of three more on the same factor is what
    // counts.
    factor.Factorise(matrix, 1e-6);
    double own = 1e9;
    for (int round = 0; round < 3; ++round)
      own = std::min(own, Seconds([&] { factor.Factorise(matrix, 1e-6); }));
    const double fill = static_cast<double>(factor.FactorSize());
    std::printf("%8u  %8.3f s  %6.1f  %5.1fM  %6.1f  %4ld MB  %10.4f s", side * side, time,
                lastTime > 0 ? time / lastTime : 1, fill / 1e6, lastFill > 0 ? fill / lastFill : 1,
                usage.ru_maxrss / 1024, own);
#ifdef HAVE_CHOLMOD
    // Below 1 means that the own factorisation is the faster one.
    std::printf("  %6.2f", own / FactoriseWithCholmod(matrix));
#endif
    std::printf("\n");
    lastTime = time;
    lastFill = fill;
  }

  std::printf("\nstations  approximations  growth  input check  growth   loops  growth  in all\n");
  double last[3] = {};
  for (uint32_t side : {10u, 32u, 100u, 141u}) {
    Network net(3, 3);
    Fill(net, side);
    int number = 0;
    for (Adjora::_STATION& s : net.stations) std::snprintf(s.szName, sizeof s.szName, "S%d", ++number);
    // Copied before the coordinates are cleared. It includes the shift of 1e-8 from Fill, which is
    // far below the 1e-6 allowed in the comparison.
    std::vector<Adjora::_STATION> truth = net.stations;
    for (Adjora::_STATION& s : net.stations)
      if (s.nType != 8) s.dX = s.dY = s.dH = 0;
    double time[3];
    int result = 0;
    net.HandOver();
    // COGO has to run first: it fills in the cleared coordinates of net.stations, which are
    // compared with the truth before the other two steps start.
    time[0] = Seconds([&] { result = Adjora::COGO(0); });
    for (size_t i = 0; i < truth.size(); ++i)
      if (std::fabs(net.stations[i].dX - truth[i].dX) > 1e-6) return 1;  // 6 m
    // The results are joined with &=, so a zero from one of the three steps ends the program
    // below.
    time[1] = Seconds([&] { result &= Adjora::PreRun(0); });
    time[2] = Seconds([&] { result &= Adjora::Loops(net.loops, 0); });
    if (!result) return 1;
    std::printf("%8u", side * side);
    for (int i = 0; i < 3; ++i) {
      std::printf("  %*.3f s  %6.1f",
                  i == 0   ? 12
                  : i == 1 ? 9
                           : 4,
                  time[i], last[i] > 0 ? time[i] / last[i] : 1);
      last[i] = time[i];
    }
    std::printf("  %5.2f s\n", time[0] + time[1] + time[2]);
  }
  return 0;
}
