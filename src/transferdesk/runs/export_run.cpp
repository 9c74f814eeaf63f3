/*
 * Runs an export whose settings have been gathered in a definition. Run hands the system, data,
 * units and transformation to the converter and checks the files and objects before it opens the
 * log, so that a refusal comes before the writing starts. The converter then writes the file under
 * a cancel tracker, and the outcome is told once the progress and the log are closed. ExportFile
 * is the way in and turns exceptions into a result.
 */
#include "transferdesk/runs/export_run.h"

#include <map>

#include "com/module.h"
#include "com/variant.h"
#include "common/values/filled_text.h"
#include "idl/host_display.h"
#include "idl/host_geometry.h"
#include "idl/markwork.h"
#include "idl/survey_editor.h"
#include "idl/unitbase.h"
#include "transferdesk/coordinate_systems.h"
#include "transferdesk/resource_ids.h"
#include "transferdesk/runs/run_files.h"
#include "transferdesk/runs/run_log.h"
#include "transferdesk/runs/run_messages.h"

namespace transferdesk {
namespace {

// False: nobody chose a unit of this kind, or the format can't write it and would go on in another one.
bool SetUnit(IDataExchangeDef* definition, ISurveyExportSettings* settings, voskSurveyUOMType kind) {
  // The definition must have a unit even if the converter has no ISurveyExportSettings to take it.
  com::Ref<IUnitbase> unit;
  int32_t precision = 0;
  if (FAILED(definition->GetUnit(kind, unit.Out(), &precision))) return false;
  return !settings || SUCCEEDED(settings->SetUnit(kind, unit, precision));
}

// A container that can't tell its count passes as filled, so the export goes ahead.
bool IsEmpty(IDataObjectContainer* container) {
  int32_t count = 0;
  const auto objects = com::Query<IDataSequenceContainer>(container);
  return objects && SUCCEEDED(objects->get_Count(&count)) && count == 0;
}

// The first name that points at different places have: those of neighbouring surveys often begin with 1.
// Empty: there is none.
std::u16string SharedName(IDataObjectContainer* container) {
  com::Ref<IEnumDXDataObjectSet> sets;
  std::map<std::u16string, std::pair<double, double>> places;
  container->get_ObjectSetsByType(voskSurveyPointObject, sets.Out());
  for (com::Ref<IDXDataObjectSet> points; sets && sets->Next(points.Out()) == S_OK && points;) {
    com::Ref<IDXDataObject> object;
    for (int32_t i = 0; points->get_Object(i, object.Out()) == S_OK; ++i) {
      com::String name;
      com::Variant easting, northing;
      const auto point = object.As<IKVPoint>();
      if (!point || FAILED(point->get_Name(name.Out())) || name.empty()) continue;
      point->get_Easting(easting.Out());
      point->get_Northing(northing.Out());
      // A coordinate that isn't a double counts as 0, so two points without coordinates share a
      // place.
      const std::pair place(easting.vt == VT_R8 ? easting.dblVal : 0,
                            northing.vt == VT_R8 ? northing.dblVal : 0);
      // try_emplace keeps the first place of a name, and later ones are compared with it exactly.
      // Point 1 may come twice at (100, 200); another 1 at (500, 200) ends the search and returns
      // "1".
      if (places.try_emplace(name.str(), place).first->second != place) return name.str();
    }
  }
  return {};
}

HRESULT Run(IDataExchangeDef* definition, IDataObjectContainer* container, std::u16string_view remark) {
  const RunMessages messages(IDS_EXPORT_CAPTION);
  com::String file;
  com::Ref<ISurveyConverter> converter;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostGeoTransformation> transformation;
  com::Ref<IHostCancelTracker> tracker;
  voskSurveyExportDataType data = voskSurveyExportPointData;
  definition->get_Filename(file.Out());
  if (file.empty()) return messages.Refuse(IDS_NO_FILE_NAME);
  definition->get_SurveyConverter(converter.Out());
  const auto exporter = converter.As<ISurveyExport>();
  if (!exporter) return messages.Refuse(IDS_NO_CONVERTER);
  if (FAILED(definition->get_SpatialReference(reference.Out())))
    return messages.Refuse(IDS_NO_SPATIAL_REFERENCE);
  const auto definition2 = com::Query<IDataExchangeDef2>(definition);
  if (!definition2) return E_FAIL;
  definition2->get_ExportDataType(&data);

  // The converter is the one of earlier attempts: everything is set, also what is empty now.
  const auto settings = converter.As<ISurveyExportSettings>();
  if (settings) settings->putref_SpatialReference(reference);
  if (const auto chosen = converter.As<ISurveyExportSettings2>()) chosen->put_ExportDataType(data);
  // Units are required for the data that is exported: a missing distance unit doesn't stop an
  // export of points alone. The type for positions depends on the system.
  std::vector<voskSurveyUOMType> kinds = {PositionsIn(reference)};
  if (data & voskSurveyExportMeasurementData)
    kinds.insert(kinds.end(), {voskSurveyUOMLength, voskSurveyUOMAngle});
  for (const voskSurveyUOMType kind : kinds) {
    if (!SetUnit(definition, settings, kind)) return messages.Refuse(IDS_NO_UNIT);
  }
  definition->get_GeoTransformation(transformation.Out());
  if (settings) settings->putref_GeoTransformation(transformation);

  if (FAILED(com::CreateObject(CLSID_HostCancelTracker, &tracker))) return E_FAIL;
  RunLog log(definition);
  // Comes before OpenFor, so a refused file leaves the log unopened.
  RETURN_IF_FAILED(CheckFiles(os::Path(file.view()), log, messages, IDS_NO_FILE_NAME));
  // An empty file would pass for the exported data, and take the place of an older one.
  if (IsEmpty(container)) {
    messages.Warn(os::Text(IDS_NOTHING_TO_EXPORT) + std::u16string(remark));
    return E_FAIL;
  }
  if (FAILED(log.OpenFor(converter))) return E_FAIL;
  // Guard turns what a converter throws into a result, so the log is closed and the user is told
  // in that case too.
  const HRESULT result = com::Guard([&] { return exporter->Export(file.get(), container, tracker); });
  tracker.Reset();  // the progress goes before the message comes
  log.Close();
  const auto text = [](int id) { return os::Text(id); };
  if (SUCCEEDED(result)) {
    std::u16string told(text(IDS_EXPORTED));
    // S_FALSE counts as success, but not everything went into the file; the text then comes with a
    // hint from the log.
    if (result == S_FALSE) told += log.Hint(IDS_EXPORTED_IN_PART);
    told += remark;
    // A shared name is mentioned after the remark and changes nothing about the result, as the
    // file has been written by then.
    const std::u16string shared = SharedName(container);
    if (!shared.empty()) told += common::FilledText(IDS_SHARED_NAME, {shared});
    messages.Say(told);
  } else if (result == E_ABORT) {
    // Cancelling isn't a failure, so it is said without a warning.
    messages.Say(text(IDS_EXPORT_ABORTED));
  } else {
    messages.Warn(log.Hint(IDS_EXPORT_FAILED_SEE_LOG));
  }
  // The caller gets the converter's own result, S_FALSE and E_ABORT included.
  return result;
}

}  // namespace

HRESULT ExportFile(IDataExchangeDef* definition, IDataObjectContainer* container,
                   std::u16string_view remark) {
  if (!definition || !container) return E_INVALIDARG;
  return com::Guard([&] { return Run(definition, container, remark); });
}

}  // namespace transferdesk
