/*
 * Reads a job file into data objects in two stages. Read turns the bytes into the code page, lets
 * a JobReader find the units and then take line after line, and ends up with a Job of plain
 * vectors. AddObjects walks the order in that Job and fills the container with points, setups,
 * sights, coordinates and features. Whatever is lost on the way sets complete_ to false without
 * ending the run, while a failed HRESULT ends it.
 */
#include "jobport/import_run.h"

#include <set>
#include <string_view>

#include "com/date.h"
#include "com/module.h"
#include "common/field_files/decode_text.h"
#include "common/field_files/lines.h"
#include "common/field_files/read_number.h"
#include "common/values/date_time.h"
#include "idl/exchange_merger.h"
#include "idl/host_geometry.h"
#include "jobport/file_foot.h"
#include "jobport/resource_ids.h"
#include "os/resources.h"
#include "os/text.h"

namespace jobport {
namespace {

// In the last value. Those before it have the same label.
bool BreaksOff(std::string_view text) {
  // The label is taken with the character before it, so "\n38=" doesn't match inside "\n138=". A
  // text that ends in a line break has no "=" behind its last separator and counts as whole.
  const std::size_t last = text.find_last_of(" \r\n"), sign = text.find('=', last);
  if (last == text.npos || sign == text.npos) return false;
  const std::string_view label = text.substr(last, sign - last + 1);
  common::Decimals decimals;
  bool isShort = false;
  for (std::size_t at = 0; (at = text.find(label, at)) != text.npos;) {
    at += label.size();
    isShort = decimals.Add(os::FromAnsi(text.substr(at, text.find_first_of(" \r\n", at) - at)));
  }
  // Each turn overwrites the flag, so this is the answer for the last value, judged after those
  // before it. With "38=2000.500" earlier, a final "38=20" is short and "38=2010.500" is not.
  return isShort;
}

}  // namespace

HRESULT ImportRun::Read(const os::Path& path, ISurvey* survey, const FileUnits* units,
                        IHostCancelTracker* tracker) {
  std::string bytes;
  os::FileInfo info;
  if (!os::ReadFile(path, &bytes).ok() || !os::GetFileInfo(path, &info).ok()) {
    log_.Error(u"Failed to open source file");
    return E_FAIL;
  }
  std::optional<os::DateTime> date;
  if (info.created) date = common::DateTimeValue(*info.created).Parts();
  bool lossy = false;
  bytes = common::ToAnsiBytes(std::move(bytes), &lossy);
  if (lossy) {
    log_.Warning(u"The file has characters that the code page lacks. They are read as \"?\".");
    complete_ = false;
  }
  common::Progress progress(tracker);
  progress.Say(os::Text(IDS_ANALYZING));

  com::Ref<IHostSpatialReference> reference;
  settings_->get_SpatialReference(reference.Out());
  FileUnits usual = units ? *units : FileUnits();
  usual.metres = LengthOf(reference, usual.metres);
  // The reader gets two lengths: the usual unit for files without label 23, and the foot for files
  // that say feet. Under a metric reference these can differ, since a chosen foot stays 0.3048
  // there while the file's foot is the US one.
  JobReader reader(usual, FootOf(reference), date, [&](std::string_view text, bool lost) {
    complete_ &= !lost;
    log_.Write(os::FromAnsi(text), lost ? voskSurveyLFMWarning : voskSurveyLFMInformation);
  });
  // FindUnits stands on the left so that it runs even when there are usual units to fall back on.
  // It goes over the bytes before the first line is read.
  if (!reader.FindUnits(bytes) && !units) {
    log_.Error(u"No units defined (label 23) and failed to set metric units.");
    return E_FAIL;
  }
  common::LineReader<char> lines(bytes);
  while (lines.Next()) {
    reader.ReadLine(lines.line(), lines.number());
    RETURN_IF_FAILED(progress.GoOn());
    progress.Show(static_cast<int>(100 * lines.offset() / bytes.size()));
  }
  // The last value has been read by now and stays in the job. The warning and complete_ are what
  // tells of it.
  if (BreaksOff(bytes)) {
    log_.Warning(u"The file seems to break off in its last line. The last value may not be whole.");
    complete_ = false;
  }
  if (reader.job().order.empty()) {
    log_.Information(u"No data found in file. Please check the file format.");
    return E_FAIL;
  }
  return AddObjects(reader.job(), survey, &progress);
}

HRESULT ImportRun::AddObjects(const Job& job, ISurvey* survey, common::Progress* progress) {
  common::SurveySets sets;
  common::CoordinateUnits units(settings_, survey, log_);
  // Both have the indexes of the job's own vectors, and a slot is filled when the order reaches
  // its entry. The order must therefore name a point before its coordinates, setups, sights and
  // features, and a setup before its sights.
  std::vector<com::Ref<IDXDataObject>> points(job.points.size()), setups(job.setups.size());
  std::unordered_map<std::string, com::Ref<IDXDataObjectSet>> features;
  // A negative index stands for no date and gives 0, as does a date that can't be converted.
  const auto dateOf = [&](int date) { return date >= 0 ? com::DateOf(job.dates[date]).value_or(0) : 0; };
  const auto at = [](const std::vector<com::Ref<IDXDataObject>>& objects, int place) -> IDXDataObject* {
    return objects[place];
  };
  std::set<int> measured;  // points from which or to which something was
  // Collected ahead of the loop, because a point's coordinates may come before the first sight to
  // it and must still be treated as measured.
  for (const Job::Setup& setup : job.setups) measured.insert(setup.station);
  for (const Job::Sight& sight : job.sights) measured.insert(sight.target);
  const auto valuesOf = [](const Job::Sight& sight) {
    return common::SightValues{.direction = sight.direction,
                               .zenith = sight.zenith,
                               .slopeDistance = sight.slopeDistance,
                               .rodHeight = sight.rodHeight};
  };
  const Job::Sight* last = nullptr;
  RETURN_IF_FAILED(sets.Open(survey, container_, log_));
  for (const auto& [kind, place] : job.order) {
    const auto index = static_cast<std::size_t>(place);
    RETURN_IF_FAILED(progress->GoOn());
    switch (kind) {
      case Job::Kind::kPoint: {
        const Job::Point& point = job.points[index];
        RETURN_IF_FAILED(sets.AddPoint(os::FromAnsi(point.name), dateOf(point.date), &points[index]));
        break;
      }
      case Job::Kind::kCoordinate: {
        const Job::Coordinate& coordinate = job.coordinates[index];
        const bool isMeasured = measured.contains(coordinate.point);
        const std::u16string name = os::FromAnsi(job.points[coordinate.point].name);
        // Coordinates go with the latest sight if they are of its target. After "5=P1 7=90 8=90
        // 9=50", a "37=0.000" is converted together with these readings.
        const bool isSighted = last && last->target == coordinate.point;
        const common::SightValues sight = isSighted ? valuesOf(*last) : common::SightValues();
        RETURN_IF_FAILED(sets.AddCoordinate(
            at(points, coordinate.point), isMeasured ? units.ConvertMeasured(name, coordinate.position, sight)
                                                     : units.Convert(name, coordinate.position)));
        break;
      }
      case Job::Kind::kSetup: {
        const Job::Setup& setup = job.setups[index];
        // Without this, the coordinates of a station that was the last target of the setup before
        // would be taken for a result of that old sight.
        last = nullptr;
        RETURN_IF_FAILED(sets.AddSetup(at(points, setup.station), setup.instrumentHeight, dateOf(setup.date),
                                       &setups[index]));
        break;
      }
      case Job::Kind::kSight: {
        const Job::Sight& sight = job.sights[index];
        const int station = job.setups[sight.setup].station;
        last = &sight;
        RETURN_IF_FAILED(sets.AddSight(at(points, sight.target), at(setups, sight.setup), at(points, station),
                                       valuesOf(sight), dateOf(sight.date)));
        break;
      }
      case Job::Kind::kFeature: {
        const Job::Feature& feature = job.features[index];
        // The map makes an empty entry for a new code, and AddFeature fills it, so features with
        // the same code share one set.
        RETURN_IF_FAILED(AddFeature(feature, at(points, feature.point), &features[feature.code]));
        break;
      }
    }
  }
  // Asked after the loop, when the coordinates have been converted.
  complete_ &= units.complete();
  return units.Attach(sets.coordinates());
}

// It gets its place from the survey point, which its vertex names by the ID of the data object.
HRESULT ImportRun::AddFeature(const Job::Feature& feature, IDXDataObject* point,
                              com::Ref<IDXDataObjectSet>* set) {
  com::Ref<IDXDataObject> object;
  com::Ref<IHostPoint> vertex;
  int32_t id = 0;
  if (!*set) {
    RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyFeatureDataSet, set));
    RETURN_IF_FAILED((*set)->put_Name(com::String(os::FromAnsi(feature.code)).get()));
    RETURN_IF_FAILED(set->As<ISurveyFeatureDataSet>()->put_ShapeType(hostGeometryPoint));
    RETURN_IF_FAILED(container_->AddObjectSet(*set));
  }
  RETURN_IF_FAILED((*set)->CreateObject(object.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &vertex));
  RETURN_IF_FAILED(vertex.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE));
  RETURN_IF_FAILED(point->get_ID(&id));
  // The ID is all that the vertex gets. No coordinates are put into it.
  RETURN_IF_FAILED(vertex->put_ID(id));
  return object.As<ISurveyFeatureData>()->put_Geometry(vertex);
}

}  // namespace jobport
