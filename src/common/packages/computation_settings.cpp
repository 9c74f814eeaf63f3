/*
 * Stores a survey after a change and, if the settings of its extensions are then different, its
 * computations as well. Store compares the bytes from a fresh Read with stored_, those of the last
 * time, and calls StoreComputations only if they differ. The computations are told how far the
 * rotation from ground to grid has moved from rotation_. Both remembered values therefore have to
 * stay as they are until the whole operation has succeeded.
 */
#include "common/packages/computation_settings.h"

#include "com/module.h"
#include "com/persist.h"
#include "com/result.h"
#include "com/stream.h"
#include "common/editing/edit_bracket.h"
#include "common/objects/survey_search.h"
#include "common/packages/find_class.h"
#include "idl/fieldstore_private.h"
#include "idl/kitbench.h"
#include "idl/linework.h"
#include "idl/stationwork.h"

namespace common {

namespace {

// Collects the computations before any is stored, so that no search is open while they are
// written.
HRESULT ComputationsOf(ISurvey* survey, ISurveyDataset* dataset,
                       std::vector<com::Ref<ISurveyObject>>* computations) {
  com::Ref<ISurveyObjectFilter> filter;
  const auto container = com::Query<ISurveyClassContainer>(dataset);
  if (!container) return E_FAIL;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->AddSurvey(survey));
  return ForEachClass(container, voskSurveySOComputation, [&](ISurveyClass* each) -> HRESULT {
    com::Ref<IEnumSurveyObject> found;
    RETURN_IF_FAILED(each->Search(filter, VARIANT_FALSE, found.Out()));
    const HRESULT read = ForEachFound(found, [&](const com::Ref<ISurveyObject>& one) {
      computations->push_back(one);
      return S_OK;
    });
    // Only failures that MayBeReadLater picks out are passed on. After others the class counts as
    // done, and what was found in it so far is kept.
    return MayBeReadLater(read) ? read : S_OK;
  });
}

}  // namespace

std::vector<std::byte> ComputationSettings::Read() const {
  const com::Ref<IStream> stream = com::NewMemoryStream();
  std::vector<std::byte> settings;
  // The order must stay fixed, because the bytes are compared as a whole and another order would
  // look like a change. An extension that is not found adds nothing.
  for (const CLSID* clsid :
       {&CLSID_SurveyExtensionCOGOPkg, &CLSID_SurveyExtensionMeasCorr, &CLSID_SurveyExtensionTacmoPkg}) {
    if (const auto extension = FindSurveyExtension(survey_, *clsid))
      com::SaveObject(stream, extension, false);
  }
  com::ReadAll(stream, &settings);
  return settings;
}

// In one operation: computations must not count as up to date with settings that came later.
HRESULT ComputationSettings::Store(const std::function<void()>& change) {
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostWorkspace> workspace;
    EditBracket bracket;
    std::vector<std::byte> settings;
    RETURN_IF_FAILED(survey_->GetWorkspace(workspace.Out()));
    const auto edit = workspace.As<IHostWorkspaceEdit>();
    RETURN_IF_FAILED(BeginWorkspaceEdit(edit, &bracket));
    RETURN_IF_FAILED(EndWorkspaceEdit(edit, bracket, com::Guard([&]() -> HRESULT {
                                        // `change` may be empty; the survey is then stored and its
                                        // settings are compared all the same.
                                        if (change) change();
                                        RETURN_IF_FAILED(survey_->Store());
                                        settings = Read();
                                        return settings == stored_ ? S_OK : StoreComputations(workspace);
                                      })));
    // Reached only after success. After a failure the old values remain, so the next Store finds
    // the difference again.
    stored_ = std::move(settings);
    rotation_ = GetGroundToGrid(survey_).rotation;
    return S_OK;
  });
}

HRESULT ComputationSettings::StoreComputations(IHostWorkspace* workspace) {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<IStoreSurveyObjects> store;
  std::vector<com::Ref<ISurveyObject>> computations;
  RETURN_IF_FAILED(survey_->get_SurveyDataset(dataset.Out()));
  RETURN_IF_FAILED(ComputationsOf(survey_, dataset, &computations));
  RETURN_IF_FAILED(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()));
  // The turn since the last successful Store: 0.5 then and 0.75 now give 0.25. It is 0 if only
  // other settings changed.
  const double turned = GetGroundToGrid(survey_).rotation - rotation_;
  RETURN_IF_FAILED(StoreTogether(workspace, computations.size(), [&](std::size_t i) -> HRESULT {
    // An object without this interface is not told of the change but is still stored.
    if (const auto computation = computations[i].As<IComputationSettings>())
      RETURN_IF_FAILED(computation->SettingsChanged(turned));
    return store->Store(computations[i]);
  }));
  // The result of the flush counts too: a failure here fails the whole operation.
  return store->Flush();
}

}  // namespace common
