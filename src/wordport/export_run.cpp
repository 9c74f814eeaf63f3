/*
 * Writes a container's points, polar measurements and codes as lines of words. Prepare has to
 * succeed first: it stores what is asked for, turns the chosen units into unit digits and opens
 * the rows. Write then creates the file and runs WriteCoordinates before WriteSights, because the
 * first collects the points with features in uncoded_ and the second takes out those that a
 * measurement names. Both count up the same number_. Names and numbers that don't fit into width_
 * end the run; other texts are rounded, or cut with a warning.
 */
#include "wordport/export_run.h"

#include <cmath>

#include "common/progress.h"
#include "common/values/units.h"
#include "common/values/values.h"
#include "idl/exchange_merger.h"
#include "idl/fieldstore.h"
#include "idl/markwork.h"
#include "idl/stationwork.h"
#include "idl/survey_engine.h"
#include "os/numbers.h"
#include "os/text.h"
#include "wordport/core/words.h"

namespace wordport {
namespace {

// The factors undo what Divisor in words.cpp divides by, digit for digit, so the two have to
// change together. A unit with a precision that isn't listed here can't be exported.
constexpr struct {
  int32_t unit, precision;
  UnitDigit digit;
} kDigits[] = {
    {voskSurveySRLengthMeter, 3, {u'0', 1e3}},        {voskSurveySRLengthMeter, 4, {u'6', 1e4}},
    {voskSurveySRLengthMeter, 5, {u'8', 1e5}},        {voskSurveySRLengthUSSurveyFoot, 3, {u'1', 1e3}},
    {voskSurveySRLengthUSSurveyFoot, 4, {u'7', 1e4}}, {voskSurveySRSurveyAngleDegree, 5, {u'3', 1e5}},
    {voskSurveySRSurveyAngleGon, 5, {u'2', 1e5}},
};
bool IsAngle(const UnitDigit& unit) { return unit.digit == u'2' || unit.digit == u'3'; }

std::optional<double> ReadNumber(IDXDataObject* object, int32_t field) {
  com::Variant value;
  double number = 0;
  if (FAILED(object->get_Value(field, value.Out())) || FAILED(common::ToDouble(value, &number))) return {};
  return number;
}

int32_t ReadCode(IDXDataObject* object, int32_t field) {
  return static_cast<int32_t>(ReadNumber(object, field).value_or(0));
}

// -10 becomes -10 - 400 * -1 = 390, and 400, which a counterclockwise 0 turns into, becomes 0.
double Folded(double gons) { return gons < 0 || gons >= 400 ? gons - 400 * std::floor(gons / 400) : gons; }

}  // namespace

std::optional<UnitDigit> FindUnitDigit(IUnitbase* unit, int32_t precision) {
  for (const auto& each : kDigits) {
    if (each.precision == precision && common::IsPredefinedUnit(unit, each.unit)) return each.digit;
  }
  return {};
}

HRESULT ExportRun::Prepare(ISurveyExportSettings* settings, int32_t what) {
  what_ = what;
  const auto find = [&](voskSurveyUOMType type, bool angle, UnitDigit* digit) {
    com::Ref<IUnitbase> unit;
    int32_t precision = 0;
    if (FAILED(settings->GetUnit(type, unit.Out(), &precision))) return false;
    const auto found = FindUnitDigit(unit, precision);
    if (found) *digit = *found;
    // A length unit where an angle is wanted fails as well, and the other way round.
    return found && IsAngle(*found) == angle;
  };
  // Each part is checked only when it is asked for, so measurements alone need no target spatial
  // reference.
  if (what & voskSurveyExportPointData) {
    com::Ref<IHostSpatialReference> target;
    if (!find(voskSurveyUOMPCSCoordinate, false, &coordinateUnit_)) {
      return log_.Internal(u"Selected coordinate unit is not supported (projected CS only).", E_FAIL);
    }
    if (FAILED(settings->get_SpatialReference(target.Out())) || !target) {
      return log_.Internal(u"No target spatial reference is selected.", E_FAIL);
    }
    if (const HRESULT opened = rows_.Open(container_, settings); FAILED(opened)) {
      return log_.Internal(u"Selected coordinate unit is not supported.", opened);
    }
  }
  if (what & voskSurveyExportMeasurementData) {
    if (!find(voskSurveyUOMLength, false, &lengthUnit_)) {
      return log_.Internal(u"Selected distance unit is not supported.", E_FAIL);
    }
    if (!find(voskSurveyUOMAngle, true, &angleUnit_)) {
      return log_.Internal(u"Selected angle unit is not supported.", E_FAIL);
    }
  }
  return S_OK;
}

HRESULT ExportRun::Write(const os::Path& path, IHostCancelTracker* tracker) {
  RETURN_IF_FAILED(file_.Create(path));
  if (what_ & voskSurveyExportPointData) RETURN_IF_FAILED(WriteCoordinates(tracker));
  if (what_ & voskSurveyExportMeasurementData) RETURN_IF_FAILED(WriteSights(tracker));
  const HRESULT finished = file_.Finish();
  // No warning: most people export points for their places.
  if (SUCCEEDED(finished) && !uncoded_.empty())
    log_.Information(u"Points written without the code and values of their feature: " +
                     os::Digits(uncoded_.size()) + u". Codes go with measurements only.");
  return finished;
}

// Nothing stays of the file, so its line tells nobody which point it is.
HRESULT ExportRun::TooLong(std::u16string_view what) const {
  log_.Error(file_.LineNumber() + u"Data exceeds max format length: " + std::u16string(what) +
             u" has more than " + os::Digits(width_) + u" characters.");
  return E_FAIL;
}

HRESULT ExportRun::PointName(IKVPoint* point, std::u16string* name) {
  com::String text;
  RETURN_IF_FAILED(point->get_Name(text.Out()));
  *name = PlainText(text);
  // Measured after PlainText, which replaces characters but keeps their count.
  if (name->size() > width_) return TooLong(u"The point name \"" + *name + u'"');
  CheckStart(*name);
  return S_OK;
}

// "01" and "1" would come back as one point.
void ExportRun::CheckStart(std::u16string_view text) {
  if (toldOfZeros_ || !LosesItsStart(text)) return;
  file_.Warn(u"\"" + std::u16string(text) +
             u"\" loses what it begins with when the file is read. So do others like it.");
  toldOfZeros_ = true;
}

std::u16string ExportRun::Fitted(std::u16string_view text) {
  bool cut = false;
  const std::u16string fitted = FittedText(text, width_, &cut);
  if (cut) file_.Warn(u"\"" + PlainText(text) + u"\" is cut to \"" + fitted + u"\".");
  // Tests the text as it is written: 0.5 has become +0.5 by now and needs no warning.
  CheckStart(fitted);
  return fitted;
}

// ---- coordinates

HRESULT ExportRun::WriteCoordinates(IHostCancelTracker* tracker) {
  return rows_.ForEachPoint(
      tracker,
      [&](IKVPoint* point, const common::CoordinateRow& row) -> HRESULT {
        std::u16string name;
        int32_t features = 0;
        RETURN_IF_FAILED(PointName(point, &name));
        com::Query<IDXDataObject>(point)->get_NumberOfParentObjects(&features);
        if (features > 0) uncoded_.insert(point);
        RecordText record(width_, kPoint, number_++, name);
        int index = kEasting;
        for (const std::optional<double>& part : {row.position.x, row.position.y, row.position.z}) {
          // Only scaled here, not converted. 500000.123 with three decimals makes 500000123, nine
          // digits, which ends the run when words have 8 characters.
          if (part && !record.AddNumber(index, coordinateUnit_.digit, *part * coordinateUnit_.factor)) {
            return TooLong(u"A coordinate of \"" + name + u'"');
          }
          // Counts on for a missing part, too, so that the height stays word 83 whatever is there
          // before it.
          ++index;
        }
        return file_.Put(record.Line());
      },
      [&] { file_.Warn(u"Coordinate conversion to the target spatial reference failed."); });
}

// ---- measurements and codes

HRESULT ExportRun::WriteSights(IHostCancelTracker* tracker) {
  com::Ref<IEnumDXDataObjectSet> sets;
  com::Ref<IDXDataObjectSet> first;
  RETURN_IF_FAILED(container_->get_ObjectSetsByType(voskSurveyMeasurementObject, sets.Out()));
  if (sets->Next(first.Out()) != S_OK || !first) return S_OK;
  // The sets above only tell whether there are measurements; without one, codes aren't written
  // either. The objects come from the sequence, which gives measurements and codes mixed, where
  // going set by set would tear them apart.
  const auto sequence = com::Query<IDataSequenceContainer>(container_.get());
  common::Progress progress(tracker);
  if (!sequence) return E_UNEXPECTED;
  RETURN_IF_FAILED(sequence->Reset());
  for (com::Ref<IDXDataObject> object; sequence->Next(object.Out()) == S_OK && object;) {
    RETURN_IF_FAILED(progress.GoOn());
    if (object.As<IPolarMeasurement>()) {
      RETURN_IF_FAILED(WriteSight(object));
    } else if (object.As<IOperationCodeData>()) {
      RETURN_IF_FAILED(WriteCode(object));
    }
  }
  return S_OK;
}

const ExportRun::SightUnits& ExportRun::UnitsOf(IDXDataObjectSet* set) {
  // Entered with 1 and 1 at once: units are looked up for the first sight of a set only, and a set
  // without a schema keeps its values unscaled. References into an unordered_map stay valid when
  // more sets are added.
  const auto [place, isNew] = units_.try_emplace(set, SightUnits{1, 1});
  const auto schema = com::Query<ISchema>(set);
  if (!isNew || !schema) return place->second;
  const auto ratio = [&](int32_t field, int32_t code) {
    com::Ref<IUnitbase> own, wanted;
    schema->GetUnitbase(field, own.Out(), nullptr);
    common::CreatePredefinedUnit(code, &wanted);
    // When there is no ratio, values are taken as gon and metres already.
    return common::UnitRatio(own, wanted).value_or(1);
  };
  // The ratio of the horizontal angle serves the zenith angle, too.
  place->second = {.gons = ratio(voskSurveyTacmoMeasurementHzAngle, voskSurveySRSurveyAngleGon),
                   .metres = ratio(voskSurveyTacmoMeasurementSlopeDistance, voskSurveySRLengthMeter)};
  return place->second;
}

HRESULT ExportRun::WriteSight(IDXDataObject* sight) {
  std::u16string name;
  int32_t parents = 0;
  com::Ref<IDXDataObjectSet> set;
  RETURN_IF_FAILED(sight->get_ObjectSet(set.Out()));
  RETURN_IF_FAILED(sight->get_NumberOfParentObjects(&parents));
  for (int32_t i = 0; i < parents; ++i) {
    com::Ref<IDXDataObject> parent;
    int32_t role = 0;
    RETURN_IF_FAILED(sight->GetParentObjectByIndex(i, parent.Out(), &role));
    const auto target = role == 2 ? parent.As<IKVPoint>() : nullptr;
    if (target) RETURN_IF_FAILED(PointName(target, &name));
    // Parents that are no target points give null here, which isn't in the set, so nothing is
    // erased. A sight without a target keeps an empty name, and its field is filled with zeros.
    uncoded_.erase(target.get());
  }

  const SightUnits& units = UnitsOf(set);
  auto direction = ReadNumber(sight, voskSurveyTacmoMeasurementHzAngle);
  auto zenith = ReadNumber(sight, voskSurveyTacmoMeasurementVAngle);
  auto distance = ReadNumber(sight, voskSurveyTacmoMeasurementSlopeDistance);
  if (direction) {
    *direction *= units.gons;
    // The angle is scaled before this because 400, like 100 and 200 below, is in gon. 50
    // counterclockwise becomes 350.
    if (ReadCode(sight, voskSurveyTacmoMeasurementHzAngleType) == voskSurveyHzAngleCounterClockwise) {
      *direction = 400 - *direction;
    }
  }
  if (zenith) {
    *zenith *= units.gons;
    const int32_t type = ReadCode(sight, voskSurveyTacmoMeasurementVAngleType);
    // 5 gon above the horizon are 95 from the zenith, and 30 from the nadir are 170. 150 above the
    // horizon, in the second face, makes -50, which Folded later turns into 350.
    if (type == voskSurveyVAngleHorizon) *zenith = 100 - *zenith;
    if (type == voskSurveyVAngleNadir) *zenith = 200 - *zenith;
  }
  if (distance) *distance *= units.metres;

  const double perGon = angleUnit_.digit == u'3' ? 0.9 : 1;
  const bool feet = lengthUnit_.digit == u'1' || lengthUnit_.digit == u'7';
  RecordText record(width_, kPoint, number_++, name);
  for (const auto& [index, angle] : {std::pair(kDirection, direction), std::pair(kZenith, zenith)}) {
    // Folded while still in gon, then turned into the unit of the file: 100 gon are 90 degrees,
    // written as 9000000. An absent reading leaves no word, so a line can hold a direction alone.
    if (angle && !record.AddNumber(index, angleUnit_.digit, Folded(*angle) * perGon * angleUnit_.factor)) {
      return TooLong(u"An angle to \"" + name + u'"');
    }
  }
  // 1.2 m / (1200 / 3937) = 3.937 feet, written as 3937 with three decimals.
  if (distance && !record.AddNumber(kSlopeDistance, lengthUnit_.digit,
                                    *distance / (feet ? kUSSurveyFoot : 1) * lengthUnit_.factor)) {
    return TooLong(u"The distance to \"" + name + u'"');
  }
  return file_.Put(record.Line());
}

HRESULT ExportRun::WriteCode(IDXDataObject* code) {
  com::Ref<IDXDataObjectSet> set;
  com::String name;
  int32_t first = -1;
  std::u16string infos[8];
  RETURN_IF_FAILED(code->get_ObjectSet(set.Out()));
  RETURN_IF_FAILED(set->get_Name(name.Out()));
  // The eight infos are read as neighbours in the field list, from Info1 on; while first is
  // negative they are counted from field 0.
  if (const auto schema = set.As<ISchema>()) schema->FindField(com::String(u"Info1").get(), &first);
  for (int32_t i = 0; i < 8; ++i) {
    com::Variant value;
    if (FAILED(code->get_Value(std::max(first, 0) + i, value.Out())) || common::IsMissing(value)) continue;
    // A value that can't become text leaves its info empty, and no word is written for it.
    if (SUCCEEDED(value.ChangeType(VT_BSTR))) infos[i] = value.Text();
  }
  // The first text of a setup is the name of its station, which must stay what it is.
  const bool named = name == u"1";
  // A shortened name would be that of another station, so this one ends the run, while Fitted cuts
  // the other texts.
  if (named && infos[0].size() > width_) return TooLong(u"The station name \"" + infos[0] + u'"');
  if (named) CheckStart(PlainText(infos[0]));
  RecordText record(width_, kCode, number_, Fitted(name));
  for (int32_t i = 0; i < 8; ++i) {
    if (infos[i].empty()) continue;  // a word of zeros is read as "0"
    record.AddText(kFirstInfo + i, named && i == 0 ? PlainText(infos[i]) : Fitted(infos[i]));
  }
  ++number_;
  return file_.Put(record.Line());
}

}  // namespace wordport
