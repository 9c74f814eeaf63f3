// The report of a station with many measurements, from stored rows to pages, against one with a tenth of
// them.
#include <cstdio>

#include "bench/measure.h"
#include "html/pages.h"
#include "os/numbers.h"
#include "reports/testing/read_report.h"
#include "stationwork/testing/computed_stations.h"

namespace {

using namespace station_testing;

// Builds a free station with a given number of sights and times the way of its report from rows to
// XML, to HTML and to pages. Sight stores the measurements and computes a station from them; Print
// then reports on the station left in the member. The test calls the pair twice, and as both calls
// measure on the same setup, the second station has 1,000 + 9,000 sights.
struct Reports : FreeStationCase {
  void Sight(int count) {
    const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
    CHECK_OK(edit->StartEditing(VARIANT_FALSE));
    CHECK_OK(edit->StartEditOperation());
    for (int i = 0; i < count; ++i) {
      // last_ runs on between calls, so the second one starts at T1001 and repeats no name.
      Measure(setup, NewPoint((u"T" + os::Digits(++last_)).c_str()),
              {i * 400. / count, 50. + i % 100, 100, 1.5});
    }
    station = NewComputation(u"Tacmo_FreeStation", {setup});
    UseAsKnown(station, {k1, k2, k3});
    CHECK_OK(edit->StopEditOperation());
    CHECK_OK(edit->StopEditing(VARIANT_TRUE));
    EXPECT_EQ(Compute(station).state, voskSurveyComputationStateValid);
  }
  // As the report page does.
  double Print() {
    std::size_t pages = 0;
    double written = 0, transformed = 0, laidOut = 0;
    // Refreshing comes before the timers and is not in the sums.
    EXPECT_EQ(station->RefreshData(), S_OK);
    xml::Node report;
    std::string html;
    written =
        Seconds([&] { report = reports::testing::ReadReport(CLSID_StationsheetsFreeStation, station); });
    transformed = Seconds(
        [&] { html = reports::testing::HtmlOf(report, os::Path::FromNative(SHEETS) / u"FreeStation.xsl"); });
    laidOut = Seconds([&] {
      const html::Paper paper = {{794, 1123}, {48, 48, 48, 77}};
      const html::Layout layout = html::LayOut(html, {}, paper.Width());
      // MakePages gets a pointer to the layout, which therefore has to live until the pages are
      // counted.
      pages = html::MakePages({.data = &layout, .automaticBreaks = true}, paper).size();
    });
    std::printf("%zu pages: %.2f s to write the document, %.2f s to HTML, %.2f s to pages\n", pages, written,
                transformed, laidOut);
    return written + transformed + laidOut;
  }
  Ref<ITacmoComputation> station;
  int last_ = 0;
};

TEST_F(Reports, Station) {
  Sight(1'000);
  const double few = Print();
  Sight(9'000);
  const double many = Print();
  std::printf("10,000 measurements: %.2f s, %.1f times as long as 1,000\n", many, many / few);
}

}  // namespace
