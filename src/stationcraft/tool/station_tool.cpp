/*
 * Runs the editor form for one kind of total-station computation. Show binds the active survey
 * object to session_, which the pages share, after Forget has let go of the one before. Edits
 * arrive at Changed, which can mark the results out of date and then tells the pages what to show
 * again. A compute passes through OnBeforeCompute and OnAfterCompute, and the next UpdateData
 * finishes it by looking for changes made by others and remembering a failed outcome. The methods
 * for other programs work only while the measurement page is in sight.
 */
#include "stationcraft/tool/station_tool.h"

#include "common/editing/running_editor.h"
#include "common/identifiers.h"
#include "common/map/snapping.h"
#include "common/objects/others_mark.h"
#include "common/objects/survey_objects.h"
#include "common/packages/find_class.h"
#include "common/points/point_classes.h"
#include "common/tool_forms/object_edit.h"
#include "common/values/date_time.h"
#include "idl/host_application.h"
#include "stationcraft/pages/accuracy_page.h"
#include "stationcraft/pages/general_page.h"
#include "stationcraft/pages/limits_page.h"
#include "stationcraft/pages/measurement_page.h"
#include "stationcraft/pages/reference_page.h"
#include "stationcraft/pages/setup_page.h"
#include "stationcraft/pages/stations_page.h"
#include "stationcraft/results/overview_page.h"
#include "stationcraft/results/result_page.h"
#include "stationcraft/results/statistics_page.h"

namespace stationcraft {

// ---- life

HRESULT StationTool::FinalConstruct(const ToolKind* kind) {
  // Owner and kind must be set before BuildForm: it chooses the tabs by the kind's mode and gives
  // the pages the address of this session.
  session_.owner = this;
  session_.kind = kind;
  BuildForm();
  return EditorTool::FinalConstruct({.name = kind->name,
                                     .bitmap = kind->bitmap,
                                     .category = IDS_MAP_TOOLS,
                                     .categoryPriority = 70,
                                     .priority = 20});
}

void StationTool::FinalRelease() {
  // Goes first, while the report object still exists, so that its source is cleared and the event
  // subscription ends before the base class lets go.
  Forget();
  report_.SetReport(nullptr);
  EditorTool::FinalRelease();
}

void StationTool::BuildForm() {
  const Mode mode = session_.kind->mode;
  // Made ahead of the tabs because GeneralPage takes a pointer to it. It gets no tab of its own
  // here, but it is in pages_ and so hears of changes and is detached like the others.
  SettingsPage* const settings =
      mode == Mode::kAdjustment ? static_cast<SettingsPage*>(Add<AccuracyPage>()) : Add<LimitsPage>();
  form_.Add(os::Text(IDS_TAB_GENERAL), Add<GeneralPage>(settings));
  form_.Add(os::Text(IDS_TAB_SETUP), session_.kind->HasManySetups()
                                         ? static_cast<StationPage*>(Add<StationsPage>())
                                         : Add<SetupPage>());
  // The argument is evaluated first, so the result pages are created, and later notified, before
  // the measurement page. An adjustment passes null here.
  form_.Add(os::Text(IDS_TAB_MEASUREMENTS), Add<MeasurementPage>(AddResults()));
  if (mode == Mode::kAdjustment) {
    form_.Add(os::Text(IDS_TAB_REFERENCE), Add<ReferencePage>());
    form_.Add(os::Text(IDS_TAB_STATISTICS), Add<StatisticsPage>());
  }
  form_.Add(os::Text(mode == Mode::kAdjustment ? IDS_TAB_RESULTS : IDS_TAB_POINTS), Add<PointPage>());
  // The report tab is a member and not in pages_. The loops over the pages miss it, which is why
  // SetState and Show address it directly.
  form_.Add(os::Text(IDS_TAB_REPORT), &report_);
}

// Below the measurements. Those of an adjustment have pages of their own.
common::TabbedTool* StationTool::AddResults() {
  using Subject = OverviewPage::Subject;
  // A traverse gets two pairs of tabs, one for the misclosure and one for the orientation; only
  // its second ResidualPage is built with true. Modes not named here share the default pair about
  // the position.
  switch (session_.kind->mode) {
    case Mode::kAdjustment:
      return nullptr;
    case Mode::kTraverse:
      results_.Add(os::Text(IDS_TAB_TRAVERSE_OVERVIEW), Add<OverviewPage>(Subject::kMisclosure));
      results_.Add(os::Text(IDS_TAB_TRAVERSE_DETAILS), Add<ResidualPage>(false));
      results_.Add(os::Text(IDS_TAB_TACHEOMETRY_OVERVIEW), Add<OverviewPage>(Subject::kOrientation));
      results_.Add(os::Text(IDS_TAB_TACHEOMETRY_DETAILS), Add<ResidualPage>(true));
      break;
    case Mode::kTacheometry:
      results_.Add(os::Text(IDS_TAB_OVERVIEW), Add<OverviewPage>(Subject::kOrientation));
      results_.Add(os::Text(IDS_TAB_DETAILS), Add<ResidualPage>(false));
      break;
    default:
      results_.Add(os::Text(IDS_TAB_OVERVIEW), Add<OverviewPage>(Subject::kPosition));
      results_.Add(os::Text(IDS_TAB_DETAILS), Add<ResidualPage>(false));
      break;
  }
  return &results_;
}

void StationTool::ReadOnlyChanged() {
  for (const auto& page : pages_) {
    if (page->hwnd()) page->ApplyReadOnly();
  }
}

// The form of a new computation opens with its name.
HRESULT StationTool::Show(bool another) {
  return com::Guard([&]() -> HRESULT {
    com::Ref<ISurveyObject> active;
    int32_t state = 0;
    // Comes before the early returns, so that an object of another class leaves the tool empty
    // instead of still showing the previous computation.
    Forget();
    // No editor or no active object means nothing to show, which is not an error. E_UNEXPECTED is
    // kept for an object of the right class that lacks the interfaces.
    if (!session_.editor || FAILED(session_.editor->get_ActiveObject(active.Out())) || !active) return S_OK;
    VARIANT_BOOL mine = VARIANT_FALSE;
    if (FAILED(CanHandle(active, &mine)) || !mine) return S_OK;
    session_.parts = active.As<ITacmoComputation>();
    const auto computation = active.As<IComputation>();
    if (!session_.parts || !computation) return E_UNEXPECTED;
    session_.parts->RefreshData();
    // Taken after RefreshData, so FollowOthers later compares with the data just read and does not
    // read it a second time.
    othersMark_ = common::OthersMark(active);
    com::AdviseWeakly(computation, ControllingUnknown(), ITacmoComputationEvents::iid, &computationCookie_);
    computation->CheckState(-1, &state);
    // The report object is created once and kept from one computation to the next; only its source
    // changes. If creating it fails, the next Show tries again.
    if (!reportInfo_ && SUCCEEDED(com::CreateObject(session_.kind->report, &reportInfo_))) {
      reportInfo_->put_Parameter(com::Variant(session_.editor.get()));
      report_.SetReport(reportInfo_);
    }
    if (reportInfo_) reportInfo_->put_ReportSource(computation);
    session_.createsFeatures = false;
    // Must precede form_.Enter, because HasResults and IsValid answer from state_.
    SetState(state);
    // Only Init passes true, so a refresh leaves the user on the current tab even when the
    // computation is new.
    if (another && common::GetSurveyObjectPersistState(active) == common::PersistState::kNew) form_.Select(0);
    form_.Enter();
    return S_OK;
  });
}

// The field is marked again: typing goes on as if one had just come to it.
HRESULT StationTool::OnUndo() {
  RETURN_IF_FAILED(EditorTool::OnUndo());
  return com::Guard([&] {
    // Done only when the focus is already inside the form, so that undo does not pull it away from
    // another window.
    if (ui::IsChild(form_.hwnd(), ui::GetFocus())) ui::FocusControl(ui::GetFocus());
  });
}

// Objects are shared: as long as one is held, it keeps values that were taken back.
void StationTool::Forget() {
  // A set session_.parts is the sign that something is shown, so a repeated call does nothing.
  if (!session_.parts) return;
  // Needs session_.parts, so it has to run before the Reset below.
  com::Unadvise(session_.parts, ITacmoComputationEvents::iid, &computationCookie_);
  if (reportInfo_) reportInfo_->put_ReportSource(nullptr);
  for (const auto& page : pages_) page->Detach();
  session_.parts.Reset();
  session_.ForgetPrefix();
  session_.activeSetup = -1;
  // Also releases the operation held in failed_.step.
  failed_ = {};
  state_ = 0;
}

// ---- computing

HRESULT StationTool::OnBeforeCompute() {
  return common::StoreBeforeRun(session_.editor, [this] { form_.Leave(); });
}

HRESULT StationTool::OnAfterCompute(int32_t State) {
  return com::Guard([&] {
    // The state goes first, so that pages reacting to kResults already see whether there are
    // results. The false keeps fresh results from being marked out of date at once.
    SetState(State);
    Changed(kResults, false);
    computed_ = true;
  });
}

void StationTool::Changed(uint32_t what, bool outdates) {
  // HasResults has to be asked before SetState, which would turn the answer to false. From a valid
  // state the first edit adds kResults; a second edit finds the state out of date and does not.
  if (outdates && HasResults()) what |= kResults;  // they go at once, also from the page in sight
  if (outdates) SetState(voskSurveyComputationStateOutOfDate);
  for (const auto& page : pages_) page->Changed(what);
}

void StationTool::UnitsChanged() {
  // Units alter only how values are shown, so the results stay as valid as they were.
  Changed(kUnits, false);
  for (const auto& page : pages_) page->ShowInUnits();
}

// What a failed compute leaves in memory is out of date for the computation itself.
void StationTool::CheckState() {
  const auto computation = session_.parts.As<IComputation>();
  const bool hadResults = HasResults();
  // After a failed compute with no later step, the remembered state is used and the computation is
  // not asked. A null step means nothing is remembered; as soon as another step is the last one,
  // CheckState decides again.
  const bool isAsFailed = failed_.step && com::SameObject(failed_.step, session_.LastStep());
  int32_t state = failed_.state;
  if (!computation || (!isAsFailed && FAILED(computation->CheckState(-1, &state)))) return;
  SetState(state);
  // The pages are told only when results appear or vanish. Going from valid to out of date counts,
  // going from incorrect to valid does not.
  if (hadResults != HasResults()) Changed(kResults, false);
}

void StationTool::SetState(int32_t state) {
  // Stored before anyone is notified, since the report tab's condition reads it through IsValid.
  state_ = state;
  report_.StateChanged();
  if (session_.site) session_.site->DataStateChanged();
}

HRESULT StationTool::get_DataState(voskSurveyObjectDataState* DataState) {
  // Several flags can be set at once and the first match wins: out of date together with incorrect
  // is reported as out of date. With none of the three flags, as in the 0 left by Forget, the
  // answer is valid.
  return com::Answer(state_ & voskSurveyComputationStateOutOfDate    ? voskSurveyObjectDataOutOfDate
                     : state_ & voskSurveyComputationStateIncomplete ? voskSurveyObjectDataIncomplete
                     : state_ & voskSurveyComputationStateIncorrect  ? voskSurveyObjectDataIncorrect
                                                                     : voskSurveyObjectDataValid,
                     DataState);
}

// Others may have changed what it was computed from.
void StationTool::FollowOthers() {
  const int64_t mark = common::OthersMark(session_.computation());
  // The new mark is stored in either case, so each change by others is followed once.
  if (std::exchange(othersMark_, mark) == mark) return;
  ReadInPlace([&] {
    for (const auto& page : pages_) {
      // A page with unfinished input is passed over, because reading it again would replace what
      // was entered.
      if (!page->HasUnfinished()) page->Changed(common::ToolPage::kEverything);
    }
    form_.Enter();
  });
  ui::RedrawWindow(form_.hwnd(), nullptr, ui::RDW_INVALIDATE | ui::RDW_ALLCHILDREN);
}

// Other steps than this tool's may have changed what it was computed from.
HRESULT StationTool::UpdateData(voskSurveyObjectDataState* State) {
  return com::Guard([&]() -> HRESULT {
    // Only a valid state is checked again here, since that is the one another step can spoil
    // unnoticed.
    if (IsValid()) CheckState();
    // Clears the flag as it reads it, so this part runs once after a compute.
    if (std::exchange(computed_, false)) {
      if (session_.parts && !ui::HoldsTyped(form_.hwnd())) FollowOthers();
      // Ties the failed state to the step that is last now, which CheckState compares later. A
      // valid result clears the memory.
      failed_ = IsValid() ? Failed() : Failed{.state = state_, .step = session_.LastStep()};
    }
    return get_DataState(State);
  });
}
HRESULT StationTool::get_EditingState(voskSurveyObjectEditingState* EditingState) {
  const bool isNew =
      common::GetSurveyObjectPersistState(session_.computation()) == common::PersistState::kNew;
  // Unfinished input outranks being new: a new computation with a half-filled field is reported as
  // having pending changes.
  const bool waits = std::ranges::any_of(pages_, [](const auto& page) { return page->HasUnfinished(); });
  return com::Answer(waits   ? voskSurveyObjectEditingPendingChanges
                     : isNew ? voskSurveyObjectEditingNew
                             : voskSurveyObjectEditingInSync,
                     EditingState);
}

// ---- new computations

HRESULT StationTool::CanHandle(ISurveyObject* Object, VARIANT_BOOL* CanHandle) {
  // The answer is set to false first, so that the early returns below leave a defined value. A
  // class without an extension identifier is simply not handled.
  RETURN_IF_FAILED(com::Answer(false, CanHandle));
  if (!Object) return E_INVALIDARG;
  com::Ref<ISurveyClass> its;
  com::Ref<IHostIdentifier> extension;
  RETURN_IF_FAILED(Object->get_SurveyClass(its.Out()));
  if (!its || FAILED(its->get_ExtensionClsid(extension.Out()))) return S_OK;
  return com::Answer(common::GuidFromUID(extension) == session_.kind->surveyClass, CanHandle);
}

com::Ref<ISurveyClass> StationTool::ClassIn(ISurveyDataset* dataset) const {
  com::Ref<ISurveyClass> found;
  common::FindPackageClass(dataset, voskSurveySOComputation, session_.kind->surveyClass, &found);
  return found;
}

HRESULT StationTool::Make(ISurveyClass* its, ISurvey* target, com::Ref<ISurveyObject>* made) {
  RETURN_IF_FAILED(EditorTool::Make(its, target, made));
  // An object that does not offer the interface just gets no date.
  if (const auto info = made->As<ITacmoObjectInfo>()) info->put_Date(common::CurrentDateVariant());
  for (const auto& page : pages_) {
    // The pages fill in the new object passed to them, not the one in session_.
    page->InitNew(*made);
    page->ResetContext();
  }
  return S_OK;
}

// ---- the map

bool StationTool::TakesPlace() const {
  // Page() is null when the form shows something other than a StationPage, and then the map click
  // is not wanted.
  const StationPage* const page = Page();
  return session_.parts && !session_.readOnly && page && page->TakesPoint();
}

HRESULT StationTool::OnMouseDown(int32_t Button, int32_t, int32_t, int32_t) {
  if (Button != 1 || !TakesPlace()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostPoint> place;
    com::Ref<ISurveyObject> object;
    RETURN_IF_FAILED(common::GetSnappedPointer(session_.editor, &place, &object));
    // The feedback moves to the snapped place even if no point is taken there.
    snap_->SetFeedbackByPoint(nullptr, place);
    const auto state = common::GetSurveyObjectPersistState(object);
    // Takes only survey points that are stored or new; a click on anything else ends without an
    // error. Page() cannot be null here because TakesPlace has checked it.
    if (object.As<ISurveyPoint>() &&
        (state == common::PersistState::kStored || state == common::PersistState::kNew))
      Page()->TakePoint(object);
    return S_OK;
  });
}

// ---- for other programs

MeasurementPage* StationTool::Measurements() const {
  // Null as well when no computation is shown, so callers need only this one test.
  return session_.parts ? dynamic_cast<MeasurementPage*>(form_.page()) : nullptr;
}

HRESULT StationTool::get_ActiveSetup(ICompositeMeasurement** Setup) {
  if (!Setup) return E_POINTER;
  *Setup = nullptr;
  const MeasurementPage* const page = Measurements();
  const auto setup = page ? page->setup().As<ICompositeMeasurement>() : nullptr;
  return setup ? setup.CopyTo(Setup) : E_FAIL;
}

HRESULT StationTool::GetActiveMeasurement(IPolarMeasurement** Measurement, ISurveyPoint** SurveyPoint) {
  if (!Measurement) return E_POINTER;
  *Measurement = nullptr;
  // This output is optional: a caller interested only in the measurement passes null.
  if (SurveyPoint) *SurveyPoint = nullptr;
  return com::Guard([&]() -> HRESULT {
    const MeasurementPage* const page = Measurements();
    const com::Ref<SightRow> row = page ? page->SelectedRow() : nullptr;
    if (!row) return E_FAIL;
    RETURN_IF_FAILED(row->CopyTo(Measurement));
    return SurveyPoint ? row->target().As<ISurveyPoint>().CopyTo(SurveyPoint) : S_OK;
  });
}

HRESULT StationTool::ModifyActiveMeasurement(IPolarMeasurement* Measurement) {
  // Null input is refused before the page is looked at, so it gives E_INVALIDARG on whichever tab
  // is shown.
  MeasurementPage* const page = Measurements();
  if (!Measurement) return E_INVALIDARG;
  if (!page || session_.readOnly) return E_FAIL;
  return com::Guard([&] { return page->Assign(Measurement); });
}

HRESULT StationTool::ModifyActiveMeasurementTargetPoint(ISurveyPoint* SurveyPoint) {
  const MeasurementPage* const page = Measurements();
  if (!SurveyPoint) return E_INVALIDARG;
  return com::Guard([&] {
    // The same three conditions as in CanModifyActiveMeasurement. A missing row and a refused
    // target both end in E_FAIL.
    const com::Ref<SightRow> row = page && !session_.readOnly ? page->SelectedRow() : nullptr;
    return row && row->SetTarget(SurveyPoint) ? S_OK : E_FAIL;
  });
}

HRESULT StationTool::CanModifyActiveMeasurement(VARIANT_BOOL* CanModify) {
  const MeasurementPage* const page = Measurements();
  return com::Answer(page && !session_.readOnly && page->SelectedRow(), CanModify);
}

HRESULT StationTool::SetActiveMeasurement(ISimpleMeasurement* Measurement) {
  // Selecting changes no data, so a read-only session does not prevent it.
  MeasurementPage* const page = Measurements();
  if (!page) return E_FAIL;
  return com::Guard([&] { return page->Select(Measurement); });
}

}  // namespace stationcraft
