/*
 * Writes the points of a container as labelled lines that end in CR LF. Prepare settles the unit,
 * the ratio between the feet and the source of the rows, and Write relies on all three, so Prepare
 * has to succeed first. Write puts the unit records at the head of the file and then hands
 * WriteRow to ForEachPoint, which passes it a point together with its row.
 */
#include "jobport/export_run.h"

#include <algorithm>

#include "common/values/units.h"
#include "idl/markwork.h"
#include "jobport/core/labels.h"
#include "jobport/file_foot.h"
#include "os/numbers.h"
#include "os/text.h"

namespace jobport {
namespace {

constexpr double kFoot = 0.3048;  // the one that people choose, in metres

// Line(u"37", 1000.25, 3) gives "37=1000.250" and a line break.
std::u16string Line(const char16_t* label, double value, int decimals) {
  return std::u16string(label) + u'=' + os::FromUtf8(os::FixedNumberText(value, decimals)) + u"\r\n";
}

}  // namespace

HRESULT ExportRun::Prepare(ISurveyExportSettings* settings) {
  com::Ref<IUnitbase> unit;
  com::Ref<IHostSpatialReference> target;
  int32_t precision = 0;
  if (const HRESULT got = settings->GetUnit(voskSurveyUOMPCSCoordinate, unit.Out(), &precision);
      FAILED(got)) {
    return log_.Internal(u"Selected coordinate unit is not supported (projected CS only).", E_FAIL);
  }
  feet_ = common::IsPredefinedUnit(unit, voskSurveySRLengthFoot);
  if (!feet_ && !common::IsPredefinedUnit(unit, voskSurveySRLengthMeter)) {
    return log_.Internal(u"Selected coordinate unit is not supported.", E_FAIL);
  }
  if (FAILED(settings->get_SpatialReference(target.Out())) || !target) {
    return log_.Internal(u"No target spatial reference is selected.", E_FAIL);
  }
  if (feet_) {
    const double foot = FootOf(target);
    log_.Information(u"A foot is " + os::FromUtf8(os::FixedNumberText(foot, 9)) + u" metres in this file.");
    // The rows come in international feet, and the ratio turns them into those of the reference.
    // An easting of 2000000 m is 6561679.790 international feet; times 0.3048 / 0.304800610 it is
    // written as 6561666.667. For metres the ratio keeps its initial 1.
    ratio_ = kFoot / foot;
  }
  const HRESULT opened = rows_.Open(container_, settings);
  return FAILED(opened) ? log_.Internal(u"Selected coordinate unit is not supported.", opened) : S_OK;
}

HRESULT ExportRun::Write(const os::Path& path, IHostCancelTracker* tracker) {
  RETURN_IF_FAILED(file_.Create(path));
  RETURN_IF_FAILED(file_.Put(feet_ ? u"23=1122\r\n" : u"23=1112\r\n"));
  RETURN_IF_FAILED(file_.Put(Line(u"20", 0, rows_.unit().precision)));
  RETURN_IF_FAILED(rows_.ForEachPoint(
      tracker, [&](IKVPoint* point, const common::CoordinateRow& row) { return WriteRow(point, row); },
      [&] { file_.Warn(u"Coordinate conversion to the target spatial reference failed."); }));
  return file_.Finish();
}

HRESULT ExportRun::WriteRow(IKVPoint* point, const common::CoordinateRow& row) {
  com::String text;
  RETURN_IF_FAILED(point->get_Name(text.Out()));
  std::u16string name = text.str();
  // A line break inside a name would end its record early. This runs before the checks below, so a
  // replaced character counts there as a blank.
  std::ranges::replace_if(
      name, [](char16_t character) { return character < u' '; }, u' ');
  if (name.size() > kLongestValue) {
    file_.Warn(u"\"" + name + u"\" has more than 17 characters. Many programs can't read it.");
  }
  // Readers drop blanks, and behind one they take "4=" for the next label.
  if (!toldOfBlanks_ && name.find_first_of(u" =") != name.npos) {
    file_.Warn(u"\"" + name + u"\" may be read as another name. So may others with blanks or \"=\".");
    toldOfBlanks_ = true;
  }
  std::u16string record = u"5=" + name + u"\r\n";
  const int decimals = rows_.unit().precision;
  // An absent value leaves out its own line, while the name is still written. y is the northing
  // and comes first.
  if (row.position.y) record += Line(u"37", *row.position.y * ratio_, decimals);
  if (row.position.x) record += Line(u"38", *row.position.x * ratio_, decimals);
  if (row.position.z) record += Line(u"39", *row.position.z * ratio_, decimals);
  return file_.Put(record);
}

}  // namespace jobport
