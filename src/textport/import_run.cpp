/*
 * Reads a text file of survey points into a point set and a coordinate set of a container. Prepare
 * must succeed first: it reads the layout, checks its columns and finds the unit ratios. Read then
 * decodes the file, adds both sets, looks for signs of a wrong template and passes the lines one
 * by one through SplitLine, IsShifted and AddLine. The steps share fields_ and columns_, which
 * AddSets fills and the others use as indexes. Doubtful lines go to the log through Warn, which
 * also clears complete_, and reading goes on.
 */
#include "textport/import_run.h"

#include <algorithm>
#include <set>
#include <utility>

#include "com/date.h"
#include "common/field_files/decode_text.h"
#include "common/field_files/point_name.h"
#include "common/field_files/position_projection.h"
#include "common/field_files/read_number.h"
#include "common/values/spatial_units.h"
#include "idl/exchange_merger.h"
#include "idl/fieldstore.h"
#include "idl/host_display.h"
#include "idl/host_rows.h"
#include "os/files.h"
#include "os/locale.h"
#include "os/numbers.h"
#include "os/text.h"

namespace textport {
namespace {

// The fields of a coordinate that columns become.
constexpr struct {
  voskSurveyAIWColumnID column;
  std::u16string_view field;
} kFields[] = {
    {voskSurveyAIWColumnEastingX, u"Easting"},
    {voskSurveyAIWColumnNorthingY, u"Northing"},
    {voskSurveyAIWColumnHeightZ, u"Height"},
    {voskSurveyAIWColumnDate, u"Date"},
    {voskSurveyAIWColumnM0, u"M0"},
    {voskSurveyAIWColumnQxx, u"Qxx"},
    {voskSurveyAIWColumnQxy, u"Qxy"},
    {voskSurveyAIWColumnQxz, u"Qxz"},
    {voskSurveyAIWColumnQyy, u"Qyy"},
    {voskSurveyAIWColumnQyz, u"Qyz"},
    {voskSurveyAIWColumnQzz, u"Qzz"},
};

// A lookup that succeeds with a negative index becomes E_FAIL, so callers can use the index
// without a check of their own.
HRESULT FindField(IDXDataObjectSet* set, std::u16string_view name, int32_t* index) {
  const auto schema = com::Query<ISchema>(set);
  if (!schema) return E_UNEXPECTED;
  RETURN_IF_FAILED(schema->FindField(com::String(name).get(), index));
  return *index >= 0 ? S_OK : E_FAIL;
}

// Null stands both for text that doesn't parse and for a date below 0. ReadValues takes Null as
// unreadable and has the line reported.
com::Variant ReadDate(std::u16string_view text) {
  const auto time = os::UserLocale().ParseDateTime(os::Trim(text), true);
  const auto date = time ? com::DateOf(*time) : std::nullopt;
  return date && *date >= 0 ? com::Variant(*date) : com::Variant::Null();
}

// A value for the log: short, whatever stands in the file.
std::u16string Quoted(std::u16string_view value) {
  constexpr std::size_t kShown = 40;
  std::u16string text(value.substr(0, kShown));
  // Control characters become question marks, so a stray tab or line break can't tear the message
  // apart.
  std::ranges::replace_if(
      text, [](char16_t c) { return c < u' '; }, u'?');
  return u'"' + text + (value.size() > kShown ? u"...\"" : u"\"");
}

}  // namespace

// ---- before the file

HRESULT ImportRun::CheckColumns() const {
  // Both conditions are worked out before the return, so the log names both faults at once.
  // Easting without northing isn't enough, a height alone is.
  const auto has = [&](voskSurveyAIWColumnID type) { return std::ranges::count(layout_.types, type) > 0; };
  const bool named = has(voskSurveyAIWColumnPointID);
  const bool placed = (has(voskSurveyAIWColumnEastingX) && has(voskSurveyAIWColumnNorthingY)) ||
                      has(voskSurveyAIWColumnHeightZ);
  if (!named) log_.Error(u"PointID column is not found");
  if (!placed) log_.Error(u"Correct coordinate columns(E-N or E-N-H or H) are not found.");
  if (has(voskSurveyAIWColumnComment)) {
    log_.Information(u"Survey points have no remarks. Those of the file are left out.");
  }
  return named && placed ? S_OK : E_FAIL;
}

// Into those of the merger. Longitudes and latitudes stay.
HRESULT ImportRun::FindUnits(IUnitbase* unit, ISurvey* survey, ISurveyImportSettings* settings) {
  com::Ref<IHostSpatialReference> file, own;
  const auto place = com::Query<IHostSpatialDataset>(survey);
  if (!place) return E_FAIL;
  RETURN_IF_FAILED(place->get_SpatialReference(own.Out()));
  settings->get_SpatialReference(file.Out());
  localGrid_ = common::IsLocalGrid(settings, survey);
  const auto [planar, vertical] = common::UnitsInFile(file, own);
  // Where the planar unit converts, its ratio also serves the heights. Where it has none, planar
  // values keep the factor 1 and heights get a ratio of their own from the vertical unit.
  const std::optional<double> ratio = common::UnitRatio(unit, planar);
  planarRatio_ = ratio.value_or(1);
  heightRatio_ = ratio ? *ratio : common::UnitRatio(unit, vertical).value_or(1);
  return S_OK;
}

HRESULT ImportRun::Prepare(IAsciiImportWizardDefinition* definition, ISurvey* survey,
                           ISurveyImportSettings* settings) {
  com::Ref<IUnitbase> unit;
  // The layout comes first, as CheckColumns looks through its types.
  RETURN_IF_FAILED(ReadLayout(definition, &layout_));
  RETURN_IF_FAILED(CheckColumns());
  RETURN_IF_FAILED(settings->get_PrefixSeparator(prefixSeparator_.Out()));
  if (FAILED(definition->get_LinearUnit(unit.Out()))) {
    log_.Error(u"The import template has no linear unit.");
    return E_FAIL;
  }
  return FindUnits(unit, survey, settings);
}

// ---- the file

HRESULT ImportRun::AddSets(ISurvey* survey) {
  RETURN_IF_FAILED(
      common::AddTypedSet(CLSID_KVPointDataSet, u"KVPointDataSet", survey, container_, log_, &points_));
  RETURN_IF_FAILED(common::AddTypedSet(CLSID_KVCoordinateDataSet, u"KVCoordinateDataSet", survey, container_,
                                       log_, &coordinates_));
  RETURN_IF_FAILED(FindField(points_, u"Name", &nameField_));
  fields_.assign(layout_.types.size(), -1);
  // Columns without a coordinate field keep -1. With PointID, Easting, Northing, Height and
  // Comment, fields_ holds -1, three indexes and -1, and columns_ ends at 4. CheckColumns has made
  // sure of a coordinate column, so columns_ is at least 1 and Read may subtract 1 from it.
  for (std::size_t i = 0; i < fields_.size(); ++i) {
    for (const auto& [column, field] : kFields) {
      if (layout_.types[i] == column) RETURN_IF_FAILED(FindField(coordinates_, field, &fields_[i]));
    }
    if (fields_[i] >= 0) columns_ = i + 1;
  }
  return S_OK;
}

void ImportRun::Warn(std::size_t line, std::u16string_view reason) {
  log_.Warning(u"Line No: " + os::Digits(line) + u" of " + fileName_ + u": " + std::u16string(reason));
  ++warnings_;
  complete_ = false;
}

HRESULT ImportRun::Read(const os::Path& path, ISurvey* survey, IHostCancelTracker* tracker) {
  std::string bytes;
  if (const os::Status status = os::ReadFile(path, &bytes); !status.ok()) {
    log_.Error(u"Failed to create/open target file " + path.text());
    return E_FAIL;
  }
  fileName_ = path.Name();
  const std::u16string text = common::DecodeText(bytes);
  // Frees the raw bytes, which would otherwise stay in memory beside the decoded text for the
  // whole import.
  bytes = std::string();
  const std::vector<TextLine> lines = ReadLines(text, layout_.keyword);
  const LineRange range = WithoutIgnored(lines.size(), layout_.ignoredAtTop, layout_.ignoredAtBottom);
  // Comes before the checks below because they need fields_ and columns_. A file without usable
  // lines still gets both sets, empty.
  RETURN_IF_FAILED(AddSets(survey));
  if (range.begin == range.end) return S_OK;  // the merger tells that nothing comes in
  // The span has at least one line here, which CheckLineStarts and CheckNames rely on when they
  // take the front and the back.
  const std::span<const TextLine> own(lines.begin() + range.begin, lines.begin() + range.end);
  CheckLineStarts(own);
  CheckNames(own);
  std::vector<std::u16string_view> values;
  std::vector<std::size_t> shifted;  // lines
  std::size_t longer = 0;            // lines with a number behind the columns
  common::Decimals decimals;         // of the last column
  for (std::size_t i = range.begin; i < range.end; ++i) {
    VARIANT_BOOL goesOn = VARIANT_FALSE;
    // Asked at every 256th line of the file. A tracker that fails counts as cancelled, and what
    // has been added by then isn't taken back here.
    if (i % 256 == 0 && (FAILED(tracker->Continue(&goesOn)) || !goesOn)) return E_ABORT;
    // The width of the previous line, 0 for the first. Columns behind the last coordinate are
    // capped away, so a missing remark doesn't make a line short.
    const std::size_t before = std::min(values.size(), columns_);
    const bool cut = SplitLine(lines[i].text, layout_.lines, &values);
    const std::u16string_view last = values[std::min(values.size(), columns_) - 1];
    // Add stands first so that it sees the last value of each line. With columns_ at 4, a line of
    // three values after one of four is short as well. It is reported only as the very last line
    // of the file, with no line break behind its value.
    const bool isShort = decimals.Add(last) || values.size() < before;
    if (isShort && i + 1 == lines.size() && !last.empty() && text.ends_with(last))
      Warn(lines[i].number, u"The file seems to break off here. The last value may not be whole.");
    // A number right behind the coordinate columns is what IsShifted looks for, too. If each line
    // has one, it belongs to the format and is no slip, so the shifted lines can be told only
    // after the loop.
    longer += values.size() > columns_ && common::CountDecimals(values[columns_]) > 0;
    if (IsShifted(values)) shifted.push_back(lines[i].number);
    RETURN_IF_FAILED(AddLine(lines[i], values, !cut && layout_.types.size() > 1));
  }
  // Where all lines are so, the template means it.
  if (std::max(shifted.size(), longer) == range.end - range.begin) shifted.clear();
  for (const std::size_t line : shifted) {
    Warn(line,
         u"Its values seem to stand in the wrong columns. The name has a blank, or a number is too wide.");
  }
  // Ten lines with no position and ten warnings fail; a single position is enough to succeed.
  // AddLine doesn't count a lone height beside an unreadable value as a position.
  if (placed_ > 0 || warnings_ < range.end - range.begin) return S_OK;
  log_.Error(u"The import template \"" + templateName_ + u"\" doesn't fit " + fileName_ +
             u". Choose another one under Properties.");
  return E_FAIL;
}

// Blanks that divide columns make an empty first one at the start of a line. Where they align numbers, 999 is
// in the second column then and 1000 in the first.
void ImportRun::CheckLineStarts(std::span<const TextLine> lines) {
  const LineLayout& cut = layout_.lines;
  // Only blanks that are joined into one separator can cause this. Fixed columns and other
  // separators are left alone.
  if (cut.fixed || !cut.joinSeparators || cut.separators.find(u' ') == cut.separators.npos) return;
  const auto isPadded = [](const TextLine& line) { return line.text.starts_with(u' '); };
  // Searches for the first line that differs from the opening one, whichever way that one begins.
  // Just this line is reported.
  const auto other = std::ranges::find(lines, !isPadded(lines.front()), isPadded);
  if (other == lines.end()) return;
  Warn(other->number, std::u16string(isPadded(*other) ? u"It begins with" : u"It begins without") +
                          u" a blank, unlike the lines before. Their columns aren't the same.");
}

// Into the columns beside: "BM 7 112.50" between blanks, "2  1|12.50" where columns are fixed. Other slips
// leave what can't be read. Remarks may have blanks and numbers, too.
bool ImportRun::IsShifted(const std::vector<std::u16string_view>& values) const {
  const LineLayout& cut = layout_.lines;
  const auto isPlace = [](int32_t field) { return field >= 0; };
  const auto hasDecimals = [](std::u16string_view value) { return common::CountDecimals(value) > 0; };
  if (!cut.fixed) {
    // With PointID, Easting and Northing, "BM 7 112.50 200.25" gives four values for three
    // columns. The 7 in the first coordinate column has no decimals, but all values from there up
    // to the one behind the columns do, so the line is shifted. "BM7 112.50 200.25" has no fourth
    // value and passes.
    const auto first = values.begin() + (std::ranges::find_if(fields_, isPlace) - fields_.begin());
    return cut.separators.find(u' ') != cut.separators.npos && values.size() > columns_ &&
           !hasDecimals(*first) && std::all_of(first + 1, values.begin() + columns_ + 1, hasDecimals);
  }
  // The addresses tell whether two values touch in the line. A blank inside the earlier one and no
  // gap before the next mean that a number has run over the edge of its column.
  for (std::size_t i = 1; i < values.size(); ++i) {
    const std::u16string_view before = values[i - 1], value = values[i];
    if (isPlace(fields_[i]) && !value.empty() && before.find(u' ') != before.npos &&
        before.data() + before.size() == value.data())
      return true;
  }
  return false;
}

// A template without heights takes those of a file for names, and leaves the names out. Points may be called
// 12.1; but coordinates have more decimals, and remarks, which may be left out, repeat.
void ImportRun::CheckNames(std::span<const TextLine> lines) {
  std::vector<std::u16string_view> values;
  std::set<std::u16string_view> behind;
  const auto isHeight = [&](const TextLine& line) {
    SplitLine(line.text, layout_.lines, &values);
    // The name is column columns_ of the layout whenever this runs, so a line with more values
    // than types also has one at columns_ + 1.
    if (values.size() <= layout_.types.size()) return false;
    const std::size_t decimals = common::CountDecimals(values[columns_]);
    return decimals > 0 && decimals == common::CountDecimals(values[columns_ - 1]) &&
           behind.insert(values[columns_ + 1]).second;
  };
  const auto name = std::ranges::find(layout_.types, voskSurveyAIWColumnPointID);
  // The position of the name is tested first, as isHeight relies on it. With Easting, Northing and
  // PointID, "100.25 200.50 12.75 P1" looks like a height before a name: 12.75 has as many
  // decimals as 200.50, and P1 hasn't occurred yet. A single line that differs ends the check.
  if (name != layout_.types.begin() + columns_ || !std::ranges::all_of(lines, isHeight)) return;
  // After the search, values still holds the last line, so its number goes with the quoted values.
  Warn(lines.back().number,
       u"The name seems to be " + Quoted(values[columns_ + 1]) + u", not " + Quoted(values[columns_]) +
           u", in all lines. If so, undo this import and choose another template under Properties.");
}

std::u16string_view ImportRun::RefuseName(std::u16string_view name) const {
  if (os::Trim(name).empty()) return u"There is no point name.";
  // Tabs are let through, other control characters are refused.
  if (std::ranges::any_of(name, [](char16_t c) { return c < u' ' && c != u'\t'; })) {
    return u"The point name isn't text.";
  }
  // The merger knows how much of it is the prefix of a survey.
  const bool mayHavePrefix =
      !prefixSeparator_.empty() && name.find(prefixSeparator_.view()) != std::u16string_view::npos;
  const bool tooLong = os::Trim(name).size() > common::kLongestPointName && !mayHavePrefix;
  return tooLong ? u"The point name has more than 32 characters." : u"";
}

ImportRun::Reading ImportRun::ReadValues(const std::vector<std::u16string_view>& values) {
  static constexpr int kPlace[] = {voskSurveyAIWColumnEastingX, voskSurveyAIWColumnNorthingY,
                                   voskSurveyAIWColumnHeightZ};
  Reading line;
  bool named = false;
  // Sized by the shorter of the two, so a short line leaves columns out and surplus values are
  // ignored.
  read_.assign(std::min(values.size(), layout_.types.size()), com::Variant::Null());
  for (std::size_t i = 0; i < read_.size(); ++i) {
    const int32_t type = layout_.types[i];
    // Where several columns are PointID, the first gives the name.
    if (type == voskSurveyAIWColumnPointID && !std::exchange(named, true)) line.name = values[i];
    if (fields_[i] < 0 || os::Trim(values[i]).empty()) continue;
    // 0, 1 and 2 are easting, northing and height. Any other type gives 3, the end of kPlace, and
    // its number isn't scaled.
    const int part = static_cast<int>(std::ranges::find(kPlace, type) - kPlace);
    if (type == voskSurveyAIWColumnDate) {
      read_[i] = ReadDate(values[i]);
    } else if (const auto number = common::ReadNumber(values[i], os::UserLocale().decimalSign)) {
      const double ratio = part == 2 ? heightRatio_ : part < 2 ? planarRatio_ : 1;
      read_[i] = com::Variant(*number * ratio);
      // The place keeps the number as it stands in the file, while read_ has it in the unit of the
      // merger.
      if (part < 3) line.place[part] = {*number};
    }
    // Blank values were skipped above, so Null here means that reading failed. Only the first such
    // value is kept for the message.
    if (read_[i].IsNull() && line.unreadable.empty()) line.unreadable = values[i];
    line.hasPlace |= part < 3;
  }
  return line;
}

HRESULT ImportRun::AddLine(const TextLine& line, const std::vector<std::u16string_view>& values, bool alone) {
  auto [name, unreadable, place, hasPlace] = ReadValues(values);
  // A refused name leaves out the whole line, but S_OK lets the import go on.
  if (const std::u16string_view reason = RefuseName(name); !reason.empty()) {
    Warn(line.number, reason);
    return S_OK;
  }
  com::Ref<IDXDataObject> point, coordinate;
  RETURN_IF_FAILED(points_->CreateObject(point.Out()));
  RETURN_IF_FAILED(point->put_Value(nameField_, com::Variant(name)));

  // On a local grid 0/0 can be a real position. DropZeros may change the place, so it has to run
  // before the place is judged.
  const bool zeros = !localGrid_ && common::DropZeros(&place);
  // The coordinate is filled from read_ and not from the place, so the zeros must go here as well.
  for (com::Variant& value : read_) {
    if (zeros && value.vt == VT_R8 && value.dblVal == 0) value = com::Variant::Null();
  }
  // A height may stand alone, half a position may not.
  const bool placed = place[0].has_value() == place[1].has_value() && (place[0] || place[2]);
  // The first reason that applies is the one told. A line whose coordinate columns are all blank
  // gets its point without a warning, since hasPlace is false.
  if (alone || !unreadable.empty() || zeros || (hasPlace && !placed)) {
    std::u16string reason = alone                 ? Quoted(name) + u" is all that stands there."
                            : !unreadable.empty() ? Quoted(unreadable) + u" can't be read."
                            : zeros               ? u"Easting and northing are 0."
                                                  : u"Easting or northing is missing.";
    // If the value would read with a decimal comma, as 12,5 does, the message names the sign that
    // is expected.
    if (!alone && common::ReadNumber(unreadable, u","))
      reason += u" The decimal sign is '" + os::UserLocale().decimalSign + u"'.";
    if (!placed) reason += u" The point gets no coordinate.";
    if (zeros && placed) reason += u" The point gets its height only.";
    Warn(line.number, reason);
  }
  // With other separators a decimal can pass for a height.
  if (zeros || (placed && (place[0] || unreadable.empty()))) ++placed_;
  // The point was created above and stays in its set without a coordinate.
  if (!placed) return S_OK;
  RETURN_IF_FAILED(coordinates_->CreateObject(coordinate.Out()));
  for (std::size_t i = 0; i < read_.size(); ++i) {
    // ReadValues fills only columns that have a field, so the index isn't -1 for a value that
    // isn't Null.
    if (!read_[i].IsNull()) RETURN_IF_FAILED(coordinate->put_Value(fields_[i], read_[i]));
  }
  return coordinate->AddParentObject(point, -1);
}

}  // namespace textport
