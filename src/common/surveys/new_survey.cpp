/*
 * Runs the wizard that creates a survey in a folder or dataset. Prepare fills a definition with
 * defaults, and Show puts it on a sheet together with new extensions, so the pages edit these and
 * not a survey. When the sheet reports its end, Finish runs Create and Fill within one workspace
 * edit. If that fails, Withdraw drops the unfinished survey, the sheet shows the reason and
 * another attempt can follow. Prepare has to succeed before Show, which uses the dataset,
 * workspace and definition it sets.
 */
#include "common/surveys/new_survey.h"

#include "com/errors.h"
#include "com/events.h"
#include "com/module.h"
#include "common/editing/edit_bracket.h"
#include "common/free_name.h"
#include "common/message_box.h"
#include "common/objects/database_failure.h"
#include "common/sql.h"
#include "common/surveys/extension_pages.h"
#include "common/surveys/lock_state.h"
#include "idl/fieldpages.h"
#include "idl/host_geometry.h"
#include "os/numbers.h"
#include "os/resources.h"

namespace common {

namespace {

std::u16string FieldName(IFieldstoreEnvironment* rules, voskSurveySystemFieldID field) {
  com::String name;
  HostFieldType type;
  rules->SurveyFieldDesc(field, name.Out(), &type);
  return name.str();
}

// "Project7" for the seventh survey. Names are unique in the whole dataset; hidden surveys don't count.
std::u16string ProposedName(ISurveyDataset* dataset) {
  com::Ref<IFieldstoreEnvironment> rules;
  if (FAILED(com::CreateObject(CLSID_FieldstoreEnvironment, &rules))) return u"Project1";
  const std::u16string existing = FieldName(rules, voskSurveySFIsDeleted) + u" = 0";
  const std::u16string named = existing + u" AND " + FieldName(rules, voskSurveySFName) + u" = ";
  // A search that fails counts as 0.
  const auto count = [&](const std::u16string& where) {
    int32_t surveys = 0;
    dataset->SurveyCount(com::String(where).get(), &surveys);
    return surveys;
  };
  // With six surveys that aren't deleted the numbering starts at 7. The second function tells
  // whether a name is taken, for instance because an earlier survey was deleted and the count fell
  // behind the numbers.
  return FreeName(
      count(existing) + 1, [](int number) { return u"Project" + os::Digits(number); },
      [&](const std::u16string& name) { return count(named + sql::Literal(name)) > 0; });
}

// Serves one run of the wizard. It keeps a reference to the texts, so these have to outlive it.
class NewSurvey {
 public:
  NewSurvey(IUnknown* container, const NewSurveyTexts& texts)
      : texts_(texts),
        folder_(com::Query<ISurveyFolder>(container)),
        dataset_(com::Query<ISurveyDataset>(container)) {}

  HRESULT Prepare();
  HRESULT Show(ui::HWND owner, voskSurveyDlgStartupPosition position);
  const com::Ref<ISurvey>& survey() const { return survey_; }

 private:
  bool Finish();
  void Withdraw();
  HRESULT Create();
  HRESULT Fill(ISurvey* survey);

  const NewSurveyTexts& texts_;
  com::Ref<ISurveyFolder> folder_;
  // For a folder, Prepare sets this to the dataset that the folder belongs to.
  com::Ref<ISurveyDataset> dataset_;
  com::Ref<IHostWorkspace> workspace_;
  com::Ref<ISurveyDefEdit> definition_;
  // These hold what the pages edit until Fill copies it into the survey.
  SurveyExtensions extensions_;
  com::Ref<IPropertyDlg> sheet_;
  // Set while Create runs and emptied by Withdraw, so after a failed attempt the caller can't get
  // a survey that was given up.
  com::Ref<ISurvey> survey_;
};

HRESULT NewSurvey::Prepare() {
  if (folder_) RETURN_IF_FAILED(folder_->get_SurveyDataset(dataset_.Out()));
  const auto place = dataset_.As<IHostSpatialDataset>();
  const auto surveys = dataset_.As<ISurveyContainer>();
  if (!place || !surveys) return E_UNEXPECTED;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnvelope> extent;
  com::Ref<ISchema> schema;
  com::Ref<IHostFields> fields;
  RETURN_IF_FAILED(dataset_->GetWorkspace(workspace_.Out()));
  RETURN_IF_FAILED(place->get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, &extent));
  // The extent gets the dataset's spatial reference but no coordinates here.
  RETURN_IF_FAILED(extent->put_SpatialReference(reference));
  RETURN_IF_FAILED(surveys->get_SurveySchema(schema.Out()));
  RETURN_IF_FAILED(schema->get_Fields(fields.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyDef, &definition_));
  RETURN_IF_FAILED(definition_->put_Name(com::String(ProposedName(dataset_)).get()));
  RETURN_IF_FAILED(definition_->put_SurveyDataset(dataset_));
  RETURN_IF_FAILED(definition_->putref_SpatialReference(reference));
  RETURN_IF_FAILED(definition_->putref_Extent(extent));
  // The definition takes its fields from the schema of the dataset's surveys. Fill relies on this
  // when it copies values by position.
  return definition_->putref_Fields(fields);
}

HRESULT NewSurvey::Show(ui::HWND owner, voskSurveyDlgStartupPosition position) {
  VARIANT_BOOL ok = VARIANT_FALSE;
  com::Listener finished;
  extensions_ = NewExtensions(dataset_.As<ISurveyExtensionManager>());
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet_));
  RETURN_IF_FAILED(sheet_->AddObject(definition_));
  RETURN_IF_FAILED(sheet_->AppendPage(CLSID_SurveyGeneralPP, VARIANT_FALSE));
  RETURN_IF_FAILED(sheet_->AppendPage(CLSID_SurveySRPP, VARIANT_FALSE));
  RETURN_IF_FAILED(AppendExtensionPages(sheet_, extensions_, false));
  // The connection has to stand before DoModal, which raises the event while it runs. The
  // handler's answer tells the sheet whether the survey was created.
  RETURN_IF_FAILED(finished.Connect(
      sheet_,
      [this](int32_t event, const com::Arguments&, VARIANT* result) {
        if (event == DISPID_IPropertyDlgEvents_Finish && result) *result = com::Variant(Finish()).Detach();
      },
      DIID_IPropertyDlgEvents));
  RETURN_IF_FAILED(sheet_->DoModal(voskSurveyPropertyDlgWizard, static_cast<int32_t>(owner),
                                   com::String(os::Text(texts_.title)).get(), position, 0, 0, &ok));
  // Failed attempts don't come out here, since Finish reports them on the sheet. S_FALSE means
  // that the sheet was left without success.
  return ok ? S_OK : S_FALSE;
}

// One operation: a survey that can't be completed isn't there.
bool NewSurvey::Finish() {
  const auto edit = workspace_.As<IHostWorkspaceEdit>();
  EditBracket bracket;
  HRESULT result = BeginWorkspaceEdit(edit, &bracket);
  // Guard turns exceptions into a result, so an edit that has begun is also ended when Create
  // throws. If it can't begin, Create doesn't run and Withdraw finds no survey.
  if (SUCCEEDED(result)) result = EndWorkspaceEdit(edit, bracket, com::Guard([&] { return Create(); }));
  if (SUCCEEDED(result)) return true;
  Withdraw();
  // The error is told in the name of the object that was asked to create the survey, the folder if
  // there is one.
  const IID& iid = folder_ ? ISurveyFolder::iid : ISurveyDataset::iid;
  IUnknown* object = folder_ ? static_cast<IUnknown*>(folder_) : dataset_;
  sheet_->ErrorMessage(com::String(PageErrorText(result, texts_.unexpected, iid, object, true)).get());
  return false;
}

// The rows of surveys in a shared workspace are written at once: this one would keep its name from the next
// attempt.
void NewSurvey::Withdraw() {
  const com::ExpectedFailure keepTheReason;
  // The member is emptied first, so the next attempt starts without a survey whatever happens
  // below.
  const com::Ref<ISurvey> survey = std::exchange(survey_, {});
  const auto lock = survey.As<ISurveyLock>();
  // Outside a shared workspace nothing is deleted here: the failed result that EndWorkspaceEdit
  // received has to do.
  if (!IsShared(workspace_) || !lock) return;
  // Create may have failed before Fill got the lock, so it is asked for here before the deletion.
  lock->Lock();
  survey->Delete();
}

// Name, reference and extent are read anew at each attempt, so what the user corrected after a
// failure counts.
HRESULT NewSurvey::Create() {
  com::String name;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnvelope> extent;
  RETURN_IF_FAILED(definition_->get_Name(name.Out()));
  RETURN_IF_FAILED(definition_->get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(definition_->get_Extent(extent.Out()));
  RETURN_IF_FAILED(folder_ ? folder_->CreateSurvey(name.get(), reference, extent, survey_.Out())
                           : dataset_->CreateSurvey(name.get(), reference, extent, survey_.Out()));
  return Fill(survey_);
}

// Without its lock a survey takes no values.
HRESULT NewSurvey::Fill(ISurvey* survey) {
  const auto lock = com::Query<ISurveyLock>(survey);
  // The lock isn't released after success: it passes to the caller with the survey. If it can't be
  // had, the creation fails.
  if (IsShared(workspace_) && lock) RETURN_IF_FAILED(lock->Lock());
  int32_t count = 0;
  definition_->get_ValueCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Variant value;
    if (FAILED(definition_->get_Value(i, value.Out()))) continue;
    const HRESULT result = survey->put_Value(i, value);
    // Only failures of the database end the creation. A field that refuses its value for another
    // reason is passed over, and the rest are still copied.
    if (IsOfDatabase(result)) return result;
  }
  // This has to come before Store, so that the survey's extensions hold the edited content by
  // then.
  CopyExtensions(extensions_, survey);
  return survey->Store();
}

}  // namespace

HRESULT ShowNewSurveyWizard(IUnknown* container, ui::HWND owner, const NewSurveyTexts& texts,
                            voskSurveyDlgStartupPosition position, com::Ref<ISurvey>* survey) {
  // Cleared first, so the caller has null after a failure as well as when the user gives up.
  survey->Reset();
  return com::Guard([&]() -> HRESULT {
    NewSurvey wizard(container, texts);
    RETURN_IF_FAILED(wizard.Prepare());
    const HRESULT result = wizard.Show(owner, position);
    if (result == S_OK) *survey = wizard.survey();
    return result;
  });
}

}  // namespace common
