/*
 * Gathers one survey and writes it to the file of its definition. `ExportSurvey` owns the
 * collection and lets `Collect` fill it; `ExportCollected` then turns the HRESULT into a run or a
 * message and is shared with the export from the survey explorer. Three outcomes travel between
 * them: S_OK leads to the run, S_FALSE to a silent end, a failure to a message. The order of the
 * calls on the collection matters, because later steps build on the points gathered by earlier
 * ones.
 */
#include "transferdesk/collection/survey_export.h"

#include "com/module.h"
#include "common/message_box.h"
#include "common/objects/survey_search.h"
#include "common/values/filled_text.h"
#include "os/numbers.h"
#include "transferdesk/coordinate_systems.h"
#include "transferdesk/resource_ids.h"
#include "transferdesk/runs/export_run.h"
#include "transferdesk/runs/run_messages.h"

namespace transferdesk {
namespace {

// S_FALSE: told already.
HRESULT Collect(IDataExchangeDef* definition, ExportCollection* collection) {
  com::Ref<ISurvey> survey;
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyObjectFilter> filter;
  voskSurveyExportDataType data = voskSurveyExportPointData;
  voskSurveyExportedCoordType coordinates = voskSurveyExportedCoordCurrent;
  const auto definition2 = com::Query<IDataExchangeDef2>(definition);
  if (!definition2) return E_FAIL;
  RETURN_IF_FAILED(definition2->get_ExportDataType(&data));
  RETURN_IF_FAILED(definition->get_ExportedCoordType(&coordinates));
  RETURN_IF_FAILED(definition->get_Survey(survey.Out()));
  RETURN_IF_FAILED(survey->get_SurveyDataset(dataset.Out()));
  const auto classes = dataset.As<ISurveyClassContainer>();
  if (!classes) return E_FAIL;
  const auto reference = ReferenceOf(survey);
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  // Without a survey the filter would find the objects of all surveys, so a failure here has to
  // end the collection.
  RETURN_IF_FAILED(filter->AddSurvey(survey));
  RETURN_IF_FAILED(collection->Begin());

  com::Ref<ISurveyClass> pointClass;
  // Points of all classes of a dataset lie in its system.
  RETURN_IF_FAILED(classes->get_SurveyClass(voskSurveySOSurveyPoint, 0, pointClass.Out()));
  RETURN_IF_FAILED(collection->BeginDataset(pointClass));
  // The data type is a set of bits: points and measurements can both be asked for, and both blocks
  // then run.
  if (data & voskSurveyExportPointData) {
    RETURN_IF_FAILED(common::ForEachClass(classes, voskSurveySOSurveyPoint, [&](ISurveyClass* each) {
      return collection->AddPoints(each, filter, coordinates, reference);
    }));
    RETURN_IF_FAILED(collection->CheckComputations(dataset, filter));
  }
  if (data & voskSurveyExportMeasurementData) {
    com::Ref<ISurveyClass> setups;
    // The pointer decides, not the result of the call. Without the class the whole export ends,
    // even if points have been collected by now.
    classes->get_SurveyClassByName(com::String(u"TacmoSetup").get(), setups.Out());
    if (!setups) {
      RunMessages(IDS_EXPORT_CAPTION).Refuse(IDS_NO_MEASUREMENTS);
      return S_FALSE;
    }
    RETURN_IF_FAILED(collection->AddSetups(setups, filter, reference));
  }
  if (data & voskSurveyExportPointData) RETURN_IF_FAILED(collection->FindOwner(dataset, filter));
  return collection->AddLinkedFeatures(dataset);
}

}  // namespace

bool ExportCollected(HRESULT collected, IDataExchangeDef* definition, const ExportCollection& collection) {
  // S_FALSE is a success code, too, so `SUCCEEDED` would start a run after a refusal.
  if (collected == S_OK) {
    // A count of 0 gives no text, so the parts can simply be joined: with 3 unplaced points and
    // nothing else to tell, the run gets the one sentence with "3" and the first point.
    const auto tell = [](const ExportCollection::LeftOut& leftOut, int text) {
      return leftOut.count ? common::FilledText(text, {os::Digits(leftOut.count), leftOut.first})
                           : std::u16string();
    };
    const std::u16string& owner = collection.owner();
    return SUCCEEDED(ExportFile(definition, collection.container(),
                                (owner.empty() ? u"" : common::FilledText(IDS_OF_OTHERS, {owner})) +
                                    tell(collection.unplaced(), IDS_UNPLACED) +
                                    tell(collection.lost(), IDS_LOST_SIGHTS) +
                                    tell(collection.outdated(), IDS_OUTDATED)));
  }
  // E_ABORT is a failure code as well and must be tested before `FAILED`, or the user would get
  // the error box.
  if (collected == E_ABORT) {
    RunMessages(IDS_EXPORT_CAPTION).Say(os::Text(IDS_EXPORT_ABORTED));
  } else if (FAILED(collected)) {
    common::ShowResourceMessageBox(os::ModuleResources(), IDS_EXPORT_FAILED, IDS_EXPORT_CAPTION, true);
  }
  return false;
}

bool ExportSurvey(IDataExchangeDef* definition) {
  const ui::WaitCursor wait;
  ExportCollection collection;
  const HRESULT collected = com::Guard([&] { return Collect(definition, &collection); });
  return ExportCollected(collected, definition, collection);
}

}  // namespace transferdesk
