/*
 * Runs the check of the input on a simulated network and compares parts of its report word for
 * word. CheckedNetwork supplies error-free pointings between five stations; a test spoils some of
 * them or adds stations, then lets Section run the check and cut out the part between two heads.
 * The expected texts contain record numbers, which follow the order in which the records were
 * simulated, so changing that order changes the texts. The tests cover repeated measurements,
 * positions left open, gross errors, double records and stations that coincide.
 */
#include <gtest/gtest.h>

#include "netfit/testing/network.h"

namespace {

constexpr std::initializer_list<double> kSd = {1e-5, 0, 0.002, 2e-6, 1e-5, 0};

// All stations point at each other without errors, in one set each.
struct CheckedNetwork : Network {
  // A and B are known. The constructor makes records 1 to 20, four from each station in turn: 1 to
  // 4 from A, 5 to 8 from B and so on, so what a test adds starts at 21.
  explicit CheckedNetwork(unsigned dimension = 3) : Network(dimension, 3) {
    const double north[] = {0, 60, 310, -220, 150}, east[] = {0, 420, 180, 260, 710};
    for (int i = 0; i < 5; ++i)
      Add(std::string(1, static_cast<char>('A' + i)).c_str(), 0.9 + north[i] / 6.37e6, 0.1 + east[i] / 3.97e6,
          40 + 5 * i, i < 2 ? 12 : 0);
    for (uint32_t from = 1; from <= 5; ++from) Round(from, 0);
  }
  // Directions of a set from one station; the instrument was turned between the sets.
  void Round(uint32_t from, uint16_t set) {
    for (uint32_t to = 1; to <= 5; ++to)
      if (to != from) {
        Adjora::_OBSERVATION& o = Simulate(from, to, kSd);
        o.nSet1 = set;
        // Turns set 1 by 1.3 rad and set 2 by 2.6 rad; fmod keeps the reading within the circle.
        // Set 0 stays as simulated.
        o.dValue1 = std::fmod(o.dValue1 + 1.3 * set, 2 * M_PI);
      }
  }
  // The part of the report between two heads.
  std::string Section(const char* from, const char* to) {
    // Runs the check anew at each call, so a test may change the network between two calls and
    // compare both reports.
    EXPECT_EQ(PreRun(), 1) << Messages();
    const std::string report = File("net.di3");
    const size_t begin = report.find(from), end = report.find(to, begin);
    EXPECT_NE(end, std::string::npos) << report;
    std::string text = report.substr(begin, end - begin);
    // The heads are searched before this, with carriage returns still in the report; the expected
    // texts below have line feeds alone.
    std::erase(text, '\r');
    return text;
  }
  std::string Repeated() {
    // The carriage return ends the head, which otherwise would also match the later one that goes
    // on with AND.
    return Section("CHECK OF INPUT OBSERVATIONS\r", "CHECK OF INPUT OBSERVATIONS AND");
  }
};

constexpr char kHead[] =
    "CHECK OF INPUT OBSERVATIONS\n\n"
    "Critical value is  1.0 times W-test critical value of 3.29\n";
// Follows kHead only if something is suspect; otherwise a single sentence takes its place.
constexpr char kColumns[] =
    "\nRecord             Station           Target       Reading                 Error\n";

TEST(InputCheck, GoodObservationsPass) {
  CheckedNetwork net;
  std::strcpy(net.settings.szTitle, "Harbour wall, second epoch, both sides");
  net.Round(1, 1);
  EXPECT_EQ(net.Repeated(), std::string(kHead) + "No suspect observations detected\n\n");
  EXPECT_EQ(
      net.Section("CONFIG", "CHECK"),
      "CONFIGURATION DEFECTS\n\nSingularity criterion is 1.0e-006\nNo configuration defects detected\n\n");
  const std::string report = net.File("net.di3");
  EXPECT_NE(report.find("Directions                                 24\r\n"), std::string::npos);
  const std::string end = "both sides     ";
  EXPECT_TRUE(std::isdigit(report.at(report.find(end) + end.size()))) << "the date follows" << report;
}

TEST(InputCheck, FindsTheDistanceThatDisagrees) {
  CheckedNetwork net;
  // Becomes record 21. Records 1 and 5 measure the same line without error, so the report has to
  // put the full 0.1500 m on this one; against the mean of the three it would be 0.1000 m.
  net.Simulate(1, 2, kSd).dValue2 += 0.15;
  EXPECT_EQ(net.Repeated(),
            std::string(kHead) + kColumns +
                "\nDistances check\n"
                "1      S0                A                B      424.6019                0.0000 m\n"
                "5      S0                B                A      424.6019                0.0000 m\n"
                "21     S0                A                B      424.7519                0.1500 m   **\n\n");
}

TEST(InputCheck, SteepSightsAgreeWhateverTheRod) {
  for (unsigned dimension : {2u, 3u}) {
    CheckedNetwork net(dimension);
    net.Add("Peak", 0.90015, 0.1, 440);
    net.Simulate(1, 6, kSd);
    net.Simulate(6, 1, kSd);
    // Lifts the peak by 2 m for one simulation and then puts it back, with a target height of 2 m
    // in the record. That is a sight to the top of a rod: distance and angle differ from the first
    // sight, yet both must agree once reduced.
    net.stations[5].dH += 2;
    net.Simulate(1, 6, kSd).dTargetHeight = 2;
    net.stations[5].dH -= 2;
    EXPECT_EQ(net.Repeated(), std::string(kHead) + "No suspect observations detected\n\n");
  }
}

// Two sets can't say which of them is wrong; a third one can.
TEST(InputCheck, FindsTheWrongDirectionAmongSets) {
  CheckedNetwork net;
  net.Round(1, 1);
  net.observations[22].dValue1 += 0.001;  // A to C in set 1
  // Reports in degrees, minutes and seconds: 0.001 rad is 206.3 seconds, the 0 03 26.3 below.
  net.settings.nAngleUnit = 2;
  EXPECT_EQ(net.Repeated(),
            std::string(kHead) + kColumns +
                "\nSeries check\n"
                "2      R0                A                C    87 26 06.6            -0 03 26.3 dms\n"
                "22     R1                A                C   161 58 37.1             0 03 26.3 dms\n\n");
  // Two of three sets now agree, so record 2 leaves the list and record 22 gets the mark.
  net.Round(1, 2);
  EXPECT_EQ(net.Repeated(),
            std::string(kHead) + kColumns +
                "\nSeries check\n"
                "22     R1                A                C   161 58 37.1             0 03 26.3 dms **\n\n");
}

TEST(InputCheck, NamesWhatTheObservationsLeaveOpen) {
  CheckedNetwork net(2);
  net.Add("Loose", 0.90002, 0.1);
  // Without the direction just a distance and a zenith angle are left, which put Loose on a circle
  // around A. It has no height of its own while A is at 40 m, so 127.4936 m horizontally becomes
  // 133.62 m along the slope.
  net.Simulate(1, 6, kSd).nOff1 = 1;
  EXPECT_EQ(net.Section("CONFIG", "CHECK"),
            "CONFIGURATION DEFECTS\n\nSingularity criterion is 1.0e-006\n\n"
            "Singularity in horizontal position of station Loose\n"
            "S0                 A            Loose      133.6215 m   slope\n"
            "S0                                         127.4936 m   horiz\n"
            "Z0                                        119.35471 gon vangle\n\n");

  // In the caller's order, whatever the one of the computation.
  net.Add("Beyond", 0.90003, 0.1001);
  // Beyond hangs on Loose by the same kind of record, so both positions are open.
  net.Simulate(6, 7, kSd).nOff1 = 1;
  const std::string both = net.Section("CONFIG", "CHECK");
  const size_t beyond = both.find("position of station Beyond");
  ASSERT_NE(beyond, both.npos) << both;
  EXPECT_LT(both.find("position of station Loose"), beyond) << both;
}

TEST(InputCheck, FindsGrossErrorsDoublesAndStationsWithTwoNames) {
  CheckedNetwork net;
  // The copy of record 3 becomes record 21; the two must be reported as a pair.
  net.observations.push_back(net.observations[3]);
  net.observations[7].dValue2 += 3;
  // 0.01 rad is 0.6366 gon. The error has to be found at this record although the set begins with
  // it, and must not be passed on to the other directions from A.
  net.observations[1].dValue1 += 0.01;  // the first of its set
  // 1 / 4e6 rad east is 0.99 m here, within the minimum distance of 2 m. The two sights that
  // follow give E2 a position of its own.
  net.Add("E2", net.stations[4].dX, net.stations[4].dY + 1 / 4e6, net.stations[4].dH);
  net.Simulate(1, 6, kSd);
  net.Simulate(2, 6, kSd);
  // Known, but observed as C.
  net.Add("Church", net.stations[2].dX, net.stations[2].dY, net.stations[2].dH + 1.5, 12);
  EXPECT_EQ(net.Section("CHECK OF INPUT OBSERVATIONS AND", "[End"),
            "CHECK OF INPUT OBSERVATIONS AND APPROXIMATE COORDINATES\n\n"
            "Critical value is 10.0 times W-test critical value of 3.29\n"
            "\nRecord             Station           Target       Reading                 Error\n\n"
            "1      R0                A                B     155.26238               0.63662 gon\n"
            "7      S0                B                D      325.8851                3.0000 m\n\n"
            "POSSIBLY IDENTICAL OBSERVATIONS\n\n\n"
            "Record      Station        Target           Reading           Reading           Reading\n"
            "3                 A             D  R0     208.36698  S0      341.1729  Z0      97.20161\n"
            "21                A             D  R0     208.36698  S0      341.1729  Z0      97.20161\n\n\n"
            "POSSIBLY COINCIDING STATIONS\n\nMinimum station distance is 2.0 m\n"
            "\n         Station           Station              Dist\n\n"
            "               C            Church              1.50 m\n"
            "               E                E2              0.99 m\n\n");
}

}  // namespace
