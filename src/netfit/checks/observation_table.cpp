/*
 * Turns a row into the lines of the input check's listing and prints them to the run's report. Add
 * asks DescribeRow for the lines of one row and prints each, with the error, unit and stars only
 * in the main one. A row made from several readings lists those as well, and there the order of
 * lines matters. Begin keeps its own flag so that the column heads appear once; Add doesn't call
 * it, so callers do that first.
 */
#include "netfit/checks/observation_table.h"

#include "netfit/format.h"

namespace netfit {
namespace {

// Decides between angle and length formatting for the reading as well as its error. Relations are
// split by group: 0, 1 and 6 are angles, the others lengths.
bool IsAngle(const Row& row) {
  return row.kind == Kind::Direction || row.kind == Kind::ZenithAngle || row.kind == Kind::Azimuth ||
         (row.kind == Kind::Relation && (row.group < 2 || row.group == 6));
}

std::string WithoutTrailingBlanks(std::string line) {
  // For a line of blanks only, the search gives npos, and npos + 1 wraps to 0, so the whole line
  // goes.
  line.erase(line.find_last_not_of(' ') + 1);
  return line;
}

}  // namespace

std::vector<ObservationLine> DescribeRow(const Run& run, const Row& row) {
  const Observation& record = run.observations[row.record];
  const bool design = run.settings.design;
  auto angle = [&](double value) { return design ? std::string() : AngleText(run, value, 13); };
  auto length = [&](double value) { return design ? std::string() : LengthText(run, value, 13); };
  const std::string angleUnit(design ? "" : AngleUnit(run)),
      lengthUnit = design ? "" : run.settings.linearUnit;

  // With a geoid, the observed height difference is ellipsoidal; taking off the difference in
  // geoid height gives the reading back. With 10.30 observed and geoid heights 43.10 and 43.30, it
  // shows 10.10.
  double value = row.observed;
  if (row.kind == Kind::HeightDifference && run.settings.geoid)
    value -= run.stations[record.to].geoidHeight - run.stations[record.from].geoidHeight;
  ObservationLine line;
  line.code = ObservationCode(run, record, row.element - 1);
  line.from = run.Name(record.from);
  if (!record.HasOneStation()) line.to = run.Name(record.to);
  line.reading = IsAngle(row) ? angle(value) : length(value);
  line.unit = IsAngle(row) ? angleUnit : lengthUnit;

  if (row.kind == Kind::Relation && row.group != 8 && row.group != 9 && row.group != 11) {
    const std::string third = run.Name(record.third), fourth = run.Name(record.fourth);
    const bool lines = row.group == 1 || row.group == 2 || row.group == 6;  // two of them, else a point
    ObservationLine first{line.code, lines ? line.from : third, lines ? line.to : line.from, "", "", "",
                          false};
    // The code stands only in the first line; the second, still the main one, carries the reading.
    line.code.clear();
    line.from = lines ? third : "";
    if (lines) line.to = fourth;
    return {first, line};
  }

  // A distance gets its slope and zenith lines only when it was reduced in a plane network;
  // elsewhere one line is enough.
  const bool reduced = row.reduction == DistanceUse::Reduced && run.settings.dimension == 2;
  if (!reduced && row.kind != Kind::TrigHeight) return {line};
  const ObservationLine slope{
      ObservationCode(run, record, 1), line.from, line.to, length(record.value[1]), lengthUnit,
      LoadText(Text::SlopeShort),      false};
  const ObservationLine zenith{ObservationCode(run, record, 2), "",   "", angle(record.value[2]), angleUnit,
                               LoadText(Text::ZenithShort),     false};
  line.from.clear();
  line.to.clear();
  line.label = LoadText(reduced ? Text::HorizontalShort : Text::TrigHeightShort);
  // The reduced distance stands between its two sources, a trigonometric height after them.
  if (reduced) return {slope, line, zenith};
  line.code = ObservationCode(run, Kind::TrigHeight, 0);
  return {slope, zenith, line};
}

void ObservationTable::Begin() {
  if (!begun_)
    Print(*run_.report, "\n%-9s %16s %16s %13s %6s %14s\n", Text::Record, Text::Station, Text::Target,
          Text::Reading, "", Text::ErrorWord);
  begun_ = true;
}

void ObservationTable::Add(uint32_t number, double error, bool suspect) {
  const Row& row = run_.rows[number];
  for (const ObservationLine& line : DescribeRow(run_, row)) {
    // Lines of source readings stay without an error, since the error belongs to the value derived
    // from them.
    const std::string errorText = !line.main     ? ""
                                  : IsAngle(row) ? AngleText(run_, error, 14)
                                                 : LengthText(run_, error, 14);
    const std::string text = Format(
        "%-5u %3s %16s %16s %13s %-6s %14s %-3s %2s", row.record, line.code, line.from, line.to, line.reading,
        line.label, errorText, line.main ? line.unit : "", line.main && suspect ? LoadText(Text::Stars) : "");
    Print(*run_.report, "%s\n", WithoutTrailingBlanks(text));
  }
}

}  // namespace netfit
