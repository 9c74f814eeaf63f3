/*
 * Connects the converter's COM methods with the runs that do the work. Import reads a file into a
 * container of its own and then merges that into the survey; Export prepares and writes. The units
 * for files that don't name theirs start from kUnits, may be replaced by the remembered ones, and
 * reach the reader through UsualUnits. Work that may throw is wrapped in com::Guard, which gives
 * back an HRESULT.
 */
#include "jobport/job_converter.h"

#include <algorithm>

#include "com/module.h"
#include "common/field_files/merge.h"
#include "common/values/filled_text.h"
#include "common/values/spatial_units.h"
#include "common/values/units.h"
#include "jobport/export_run.h"
#include "jobport/file_foot.h"
#include "jobport/import_run.h"
#include "jobport/last_units.h"
#include "jobport/resource_ids.h"

namespace jobport {

HRESULT JobConverter::FinalConstruct() {
  RETURN_IF_FAILED(CreateFormat<SurveyFormat>());
  for (const auto type : {voskSurveyUOMLength, voskSurveyUOMAngle}) {
    // The search gives the first entry of the type: metres with 0 decimals, and gons with 3. It is
    // dereferenced unchecked, so kUnits must keep an entry for both types.
    const auto first = std::ranges::find(kUnits, type, &common::SupportedUnit::type);
    com::Ref<IUnitbase> unit;
    RETURN_IF_FAILED(common::CreatePredefinedUnit(first->unit, &unit));
    RETURN_IF_FAILED(SetUnit(type, unit, first->precision));
  }
  return S_OK;
}

HRESULT JobConverter::TakeLastSettings() {
  return com::Guard([&] {
    for (const auto type : {voskSurveyUOMLength, voskSurveyUOMAngle}) {
      const auto last = LastUnit(type);
      const auto found = std::ranges::find_if(kUnits, [&](const common::SupportedUnit& each) {
        return each.type == type && common::IsPredefinedUnit(last, each.unit);
      });
      // A unit that isn't in kUnits leaves the present one in place. The precision is that of the
      // first match, which is 0 for lengths.
      if (found != kUnits.end()) com::ThrowIfFailed(SetUnit(type, last, found->precision));
    }
  });
}

std::optional<FileUnits> JobConverter::UsualUnits() {
  com::Ref<IUnitbase> length, angle, metre, gon;
  int32_t precision = 0;
  if (FAILED(GetUnit(voskSurveyUOMLength, length.Out(), &precision)) ||
      FAILED(GetUnit(voskSurveyUOMAngle, angle.Out(), &precision)) ||
      FAILED(common::CreatePredefinedUnit(voskSurveySRLengthMeter, &metre)) ||
      FAILED(common::CreatePredefinedUnit(voskSurveySRSurveyAngleGon, &gon))) {
    return {};
  }
  // The ratios are the size of one unit in metres and gons: 1 for a metre, 0.3048 for the foot
  // that can be chosen. If one is missing there are no usual units at all, and Import then depends
  // on label 23.
  const auto metres = common::UnitRatio(length, metre), gons = common::UnitRatio(angle, gon);
  if (!metres || !gons) return {};
  return FileUnits{.metres = *metres, .gons = *gons};
}

HRESULT JobConverter::Import(BSTR Filename, ISurvey* Survey, IHostCancelTracker* CancelTracker,
                             VARIANT_BOOL UpdateExistingObjects) {
  if (!Survey || !CancelTracker) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IDataObjectContainer> container;
    com::Ref<IOperationCodeHandler> handler;
    const auto units = UsualUnits();
    // One for each file: nothing of an earlier import may go into another survey.
    RETURN_IF_FAILED(com::CreateObject(CLSID_DataObjectContainer, &container));
    ImportRun run(log(), container, importSettings());
    RETURN_IF_FAILED(
        run.Read(os::Path(com::View(Filename)), Survey, units ? &*units : nullptr, CancelTracker));
    format().As<IOperationCodeHandlerContainer>()->get_CurrentOperationCodeHandler(handler.Out());
    const HRESULT merged = common::MergeContainer(container, importSettings(), log(), Survey, handler,
                                                  CancelTracker, UpdateExistingObjects);
    // A clean merge of an incomplete reading becomes S_FALSE. Failures and other results of the
    // merge pass unchanged.
    return merged == S_OK && !run.complete() ? S_FALSE : merged;
  });
}

HRESULT JobConverter::Export(BSTR Filename, IDataObjectContainer* SurveyDataContainer,
                             IHostCancelTracker* CancelTracker) {
  if (com::View(Filename).empty() || !SurveyDataContainer || !CancelTracker) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    ExportRun run(log(), SurveyDataContainer);
    RETURN_IF_FAILED(run.Prepare(exportSettings()));
    return run.Write(os::Path(com::View(Filename)), CancelTracker);
  });
}

// Only a page behind a button shows these units, and a wrong guess would pass for a success.
HRESULT JobConverter::DescribeReading(IHostSpatialReference* SpatialReference, BSTR* Lines) {
  return com::Guard([&]() -> HRESULT {
    com::Ref<IUnitbase> length, angle;
    com::String lengthName, angleName;
    int32_t precision = 0;
    RETURN_IF_FAILED(GetUnit(voskSurveyUOMLength, length.Out(), &precision));
    RETURN_IF_FAILED(GetUnit(voskSurveyUOMAngle, angle.Out(), &precision));
    // The lengths differ when the reference has the other foot, for example 0.304800610 against
    // the chosen 0.3048. Then the unit of the reference is named in place of the chosen one.
    if (const auto usual = UsualUnits(); usual && LengthOf(SpatialReference, usual->metres) != usual->metres)
      RETURN_IF_FAILED(common::CreateUnitOfMeasureReference(SpatialReference, false, &length));
    RETURN_IF_FAILED(length->get_Name(lengthName.Out()));
    RETURN_IF_FAILED(angle->get_Name(angleName.Out()));
    return com::CopyText(common::FilledText(IDS_USUAL_UNITS, {lengthName, angleName}), Lines);
  });
}

}  // namespace jobport
