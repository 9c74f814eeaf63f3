/*
 * Writes the fixed parts of a report into the sink that the run owns. OpenReport has to succeed
 * first, since the writers use run.report without a test, and FinishReport flushes and releases
 * it, so nothing can be written afterwards. The summary only reads counts, so rows and unknowns
 * must be complete by then.
 */
#include "netfit/report.h"

#include "netfit/format.h"
#include "os/clock.h"

namespace netfit {
namespace {

constexpr int kInside = 56;  // characters between the borders

void WriteCentred(Sink& sink, std::string_view text) {
  // An odd remainder goes to the right: 13 characters get 21 blanks before them and a field of 35.
  // The text has to fit kInside, or the right border moves.
  const int left = (kInside - static_cast<int>(text.size())) / 2;
  Print(sink, "          **%*s%-*s**\n", left, "", kInside - left, text);
}

Text NetworkText(const Run& run) {
  switch (run.settings.phase) {
    // Only a free network tells the two kinds of constraints apart.
    case Phase::Free:
      return run.innerConstraints ? Text::InnerConstrained : Text::MinimallyConstrained;
    case Phase::Weighted:
      return Text::WeightedConstrained;
    default:
      return Text::Constrained;
  }
}

}  // namespace

bool OpenReport(Run& run, std::string_view extension) {
  // The extension is appended as it is, so it must bring its own dot. The name is stored before
  // opening because the message needs it.
  run.reportFile = run.settings.projectFile + std::string(extension);
  run.report = OpenTextFile(run.reportFile);
  return run.report ? true : Error(run, "main", Text::OpenOf, run.reportFile, Text::ForOutputFailed);
}

void WriteBanner(const Run& run, Text title, Text line2, Text line3, Text line4) {
  Sink& sink = *run.report;
  // The four extra characters are the two stars on either side.
  const std::string border(kInside + 4, '*');
  Print(sink, "\n          %s\n", border);
  WriteCentred(sink, "");
  WriteCentred(sink, Format("%s  %s %s", title, Text::Version, kVersion));
  WriteCentred(sink, "");
  for (Text line : {line2, line3, line4}) WriteCentred(sink, LoadText(line));
  WriteCentred(sink, "");
  for (std::string_view line : {"Benchwise", "Survey Data Extension", "Least-Squares Kernel"})
    WriteCentred(sink, line);
  WriteCentred(sink, "");
  const os::DateTime now = os::LocalNow();
  const std::string date =
      Format("%02d-%02d-%04d %02d:%02d:%02d", now.day, now.month, now.year, now.hour, now.minute, now.second);
  // Between the stars stand 1 + 30 + 3 + 21 + 1 = 56 characters, which must stay equal to kInside.
  Print(sink, "          ** %-30s   %21s **\n", run.settings.title, date);
  Print(sink, "          %s\n\n\n", border);
}

void WriteSummary(const Run& run) {
  Sink& sink = *run.report;
  Print(sink, "%uD %s %s %s %s\n", run.settings.dimension, NetworkText(run), Text::On, Text::Ellipsoid,
        EllipsoidName(run));
  if (run.settings.dimension == 2 && run.Count(Kind::Baseline) > 0) Print(sink, "%s\n", Text::Gps3D);

  auto head = [&](Text text) { Print(sink, "\n%s\n\n", text); };
  // Text and number take 40 and 5 columns here and in the total, so that the numbers line up.
  auto count = [&](Text text, uint32_t number) { Print(sink, "%-40s%5u\n", text, number); };
  // For kinds that get a line only when they occur; the others are printed with a zero as well.
  auto countAny = [&](Text text, uint32_t number) {
    if (number > 0) count(text, number);
  };
  auto total = [&](uint32_t number) { Print(sink, "%40s%5u\n", Text::Total, number); };

  const uint32_t stations = static_cast<uint32_t>(run.active.size()),
                 known = static_cast<uint32_t>(run.activeKnown.size());
  head(Text::Stations);
  count(Text::KnownStations, known);
  // The known stations must be among the active ones, or this unsigned difference wraps around.
  count(Text::UnknownStations, stations - known);
  total(stations);

  head(Text::Observations);
  count(Text::Directions, run.Count(Kind::Direction));
  count(Text::Distances, run.Count(Kind::Distance));
  count(Text::ZenithAngles, run.Count(Kind::ZenithAngle));
  countAny(Text::TrigonometricHeightDifferences, run.Count(Kind::TrigHeight));
  count(Text::Azimuths, run.Count(Kind::Azimuth));
  count(Text::HeightDifferences, run.Count(Kind::HeightDifference));
  const uint32_t gps = run.Count(Kind::Baseline);
  // Three rows make a baseline: 12 components are shown as 4 baselines.
  Print(sink, "%-40s%5u  (%u %s)\n", Text::BaselineComponents, gps, gps / 3, Text::Baselines);
  countAny(Text::LocalCoordinates, run.Count(Kind::LocalCoordinate));
  // Known coordinates and inner constraints share this line. The flag chooses its text, while the
  // number is the sum of both.
  count(run.innerConstraints ? Text::InnerConstraints : Text::KnownCoordinates,
        run.Count(Kind::KnownLatitude) + run.Count(Kind::KnownLongitude) + run.Count(Kind::KnownHeight) +
            run.Count(Kind::InnerConstraint));
  count(Text::GpsParametersObserved, run.Count(Kind::GpsParameter));
  // The total is the number of rows itself, not a sum of the lines above.
  total(run.Rows());

  head(Text::Unknowns);
  count(Text::Coordinates, run.Count(UnknownKind::Latitude) + run.Count(UnknownKind::Longitude) +
                               run.Count(UnknownKind::Height));
  count(Text::Orientations, run.Count(UnknownKind::Orientation));
  count(Text::ScaleFactors, run.Count(UnknownKind::Scale));
  count(Text::RefractionCoefficients, run.Count(UnknownKind::Refraction));
  count(Text::AzimuthOffsets, run.Count(UnknownKind::AzimuthOffset));
  count(Text::GpsParameters, run.Count(UnknownKind::GpsParameter));
  countAny(Text::LocalParameters, run.Count(UnknownKind::LocalParameter));
  count(Text::Deflections, run.Count(UnknownKind::DeflectionEast) + run.Count(UnknownKind::DeflectionNorth));
  count(Text::AdditionalParameters, run.Count(UnknownKind::Rotation));
  total(run.unknowns.Count());

  Print(sink, "\n");
  count(Text::DegreesOfFreedom, run.Redundancy());
  Print(sink, "\n");
  const Settings& s = run.settings;
  // The factor is metres per unit, so feet would show as 0.30480. Metres themselves need no
  // remark.
  if (s.linearUnitFactor != 1)
    Print(sink, "\n%s %s (1 %s = %7.5f %s)\n", Text::LinearUnitsIn, s.linearUnitName, s.linearUnit,
          s.linearUnitFactor, Text::Metres);
}

void WriteLoopSettings(const Run& run) {
  Print(*run.report, "%uD %s %s %s %s\n\n%s %4.2f\n", run.settings.dimension, Text::LoopsComputation,
        Text::On, Text::Ellipsoid, EllipsoidName(run), Text::CriticalValueWTest, run.critical.w);
}

bool FinishReport(Run& run) {
  Print(*run.report, "\n%s", Text::EndOfFile);
  // The result has to be kept before the sink goes. The report is closed after a failure too, and
  // its name remains for the message.
  const bool complete = run.report->Flush();
  run.report.reset();
  return complete ? true : Error(run, "main", Text::WritingFailed, run.reportFile);
}

}  // namespace netfit
