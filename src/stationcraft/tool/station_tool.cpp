#include "stationcraft/tool/station_tool.h"

#include "com/answer.h"
#include "com/module.h"
#include "common/date_time.h"
#include "common/identifiers.h"
#include "common/packages/find_class.h"
#include "common/spatial_units.h"
#include "common/survey_objects.h"
#include "common/tool_forms/object_edit.h"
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
#include "ui/drawing/resource_picture.h"

namespace stationcraft {

namespace {

HRESULT AnswerBool(bool value, VARIANT_BOOL* out) {
  return com::Answer(value ? VARIANT_TRUE : VARIANT_FALSE, out);
}

}  // namespace

// ---- life

HRESULT StationTool::FinalConstruct(const ToolKind* kind) {
  session_.owner = this;
  session_.kind = kind;
  BuildForm();
  return com::CreateObject(CLSID_SnapAgentFeedback, &snap_);
}

void StationTool::FinalRelease() {
  Detach();
  if (session_.editor) com::Unadvise(session_.editor, ISurveyEditorEvents::iid, &editorCookie_);
  if (picture_) ui::DeleteObject(picture_);
  report_.SetReport(nullptr);
}

void StationTool::BuildForm() {
  const Mode mode = session_.kind->mode;
  StationPage* const settings =
      mode == Mode::kAdjustment ? static_cast<StationPage*>(Add<AccuracyPage>()) : Add<LimitsPage>();
  form_.takesFocus = [this] { return IsExplorerActive(); };
  form_.Add(TextOf(IDS_TAB_GENERAL), Add<GeneralPage>(settings));
  form_.Add(TextOf(IDS_TAB_SETUP), session_.kind->HasManySetups()
                                       ? static_cast<StationPage*>(Add<StationsPage>())
                                       : Add<SetupPage>());
  form_.Add(TextOf(IDS_TAB_MEASUREMENTS), Add<MeasurementPage>(AddResults()));
  if (mode == Mode::kAdjustment) {
    form_.Add(TextOf(IDS_TAB_REFERENCE), Add<ReferencePage>());
    form_.Add(TextOf(IDS_TAB_STATISTICS), Add<StatisticsPage>());
  }
  form_.Add(TextOf(mode == Mode::kAdjustment ? IDS_TAB_RESULTS : IDS_TAB_POINTS), Add<PointPage>());
  form_.Add(TextOf(IDS_TAB_REPORT), &report_);
}

// Below the measurements. Those of an adjustment have pages of their own.
common::TabbedTool* StationTool::AddResults() {
  using Subject = OverviewPage::Subject;
  switch (session_.kind->mode) {
    case Mode::kAdjustment:
      return nullptr;
    case Mode::kTraverse:
      results_.Add(TextOf(IDS_TAB_TRAVERSE_OVERVIEW), Add<OverviewPage>(Subject::kMisclosure));
      results_.Add(TextOf(IDS_TAB_TRAVERSE_DETAILS), Add<ResidualPage>(false));
      results_.Add(TextOf(IDS_TAB_TACHEOMETRY_OVERVIEW), Add<OverviewPage>(Subject::kOrientation));
      results_.Add(TextOf(IDS_TAB_TACHEOMETRY_DETAILS), Add<ResidualPage>(true));
      break;
    case Mode::kTacheometry:
      results_.Add(TextOf(IDS_TAB_OVERVIEW), Add<OverviewPage>(Subject::kOrientation));
      results_.Add(TextOf(IDS_TAB_DETAILS), Add<ResidualPage>(false));
      break;
    default:
      results_.Add(TextOf(IDS_TAB_OVERVIEW), Add<OverviewPage>(Subject::kPosition));
      results_.Add(TextOf(IDS_TAB_DETAILS), Add<ResidualPage>(false));
      break;
  }
  return &results_;
}

HRESULT StationTool::Create(ISurveyEditorToolSite* Site, ISurveyEditor* Editor) {
  if (!Site || !Editor) return E_INVALIDARG;
  site_ = Site;
  session_.editor = Editor;
  session_.units.SetSurveyEditor(Editor);
  com::AdviseWeakly(Editor, ControllingUnknown(), ISurveyEditorEvents::iid, &editorCookie_);
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IHostExtension> naming;
  com::Ref<IHostApplication> application;
  RETURN_IF_FAILED(common::CreateUID(CLSID_MarkcraftSurveyEditorExtension, &clsid));
  if (const auto extensions = com::Query<ISurveyEditorExtensionManager>(Editor))
    extensions->FindExtension(clsid, naming.Out());
  session_.naming = naming.As<IMarkcraftSurveyEditorExtension>();
  RETURN_IF_FAILED(Editor->get_Parent(application.Out()));
  return snap_->Init(application);
}

HRESULT StationTool::put_ReadOnly(VARIANT_BOOL ReadOnly) {
  return com::Guard([&] {
    session_.readOnly = ReadOnly != VARIANT_FALSE;
    for (const auto& page : pages_) {
      if (page->hwnd()) page->ApplyReadOnly();
    }
  });
}

HRESULT StationTool::Init() {
  return com::Guard([&]() -> HRESULT {
    com::Ref<ISurveyObject> active;
    int32_t state = 0;
    Detach();
    if (!session_.editor || FAILED(session_.editor->get_ActiveObject(active.Out())) || !active) return S_OK;
    VARIANT_BOOL mine = VARIANT_FALSE;
    if (FAILED(CanHandle(active, &mine)) || !mine) return S_OK;
    session_.parts = active.As<ITacmoComputation>();
    const auto computation = active.As<IComputation>();
    if (!session_.parts || !computation) return E_UNEXPECTED;
    session_.parts->RefreshData();
    com::AdviseWeakly(computation, ControllingUnknown(), ITacmoComputationEvents::iid, &computationCookie_);
    computation->CheckState(-1, &state);
    if (!reportInfo_ && SUCCEEDED(com::CreateObject(session_.kind->report, &reportInfo_))) {
      reportInfo_->put_Parameter(com::Variant(session_.editor.get()));
      report_.SetReport(reportInfo_);
    }
    if (reportInfo_) reportInfo_->put_ReportSource(computation);
    createFeature_ = false;
    SetState(state);
    if (common::GetSurveyObjectPersistState(active) == common::PersistState::kNew) form_.Select(0);
    form_.Enter();
    return S_OK;
  });
}

// Objects are shared: as long as one is held, it keeps values that were taken back.
void StationTool::Detach() {
  if (!session_.parts) return;
  com::Unadvise(session_.parts, ITacmoComputationEvents::iid, &computationCookie_);
  if (reportInfo_) reportInfo_->put_ReportSource(nullptr);
  for (const auto& page : pages_) page->Detach();
  session_.parts.Reset();
  session_.activeSetup = -1;
  state_ = 0;
}

// Once the editor has gone on, what is left in the form belongs to nobody.
HRESULT StationTool::Shutdown() {
  return com::Guard([&] {
    com::Ref<ISurveyObject> active;
    if (session_.parts && SUCCEEDED(session_.editor->get_ActiveObject(active.Out())) &&
        com::SameObject(active, session_.parts))
      form_.Leave();
    active.Reset();
    Detach();
  });
}

HRESULT StationTool::OnSaveEdits() {
  return com::Guard([&] {
    if (session_.parts) form_.Leave();
  });
}

// What is typed belongs to the units it was typed in.
HRESULT StationTool::UOMFormatChanged(voskSurveyUOMType Type) {
  return com::Guard([&] {
    if (session_.parts) form_.Leave();
    session_.units.ResetCache(Type);
    if (session_.parts) Changed(kUnits, false);
  });
}

HRESULT StationTool::SpatialReferenceChanged() { return UOMFormatChanged(voskSurveyUOMType{-1}); }

// ---- computing

HRESULT StationTool::OnBeforeCompute() {
  return common::StoreBeforeRun(session_.editor, [this] { form_.Leave(); });
}

HRESULT StationTool::OnAfterCompute(int32_t State) {
  return com::Guard([&] {
    SetState(State);
    Changed(kResults, false);
  });
}

void StationTool::Changed(uint32_t what, bool outdates) {
  if (outdates) SetState(voskSurveyComputationStateOutOfDate);
  for (const auto& page : pages_) page->Changed(what);
}

void StationTool::CheckState() {
  int32_t state = 0;
  if (const auto computation = session_.parts.As<IComputation>();
      computation && SUCCEEDED(computation->CheckState(-1, &state)))
    SetState(state);
}

void StationTool::SetState(int32_t state) {
  state_ = state;
  // A report takes the focus as it opens: out of sight, it would catch what is typed next.
  if (ui::IsWindowVisible(report_.hwnd())) report_.Enter();
  if (site_) site_->DataStateChanged();
}

HRESULT StationTool::get_DataState(voskSurveyObjectDataState* DataState) {
  return com::Answer(state_ & voskSurveyComputationStateOutOfDate    ? voskSurveyObjectDataOutOfDate
                     : state_ & voskSurveyComputationStateIncomplete ? voskSurveyObjectDataIncomplete
                     : state_ & voskSurveyComputationStateIncorrect  ? voskSurveyObjectDataIncorrect
                                                                     : voskSurveyObjectDataValid,
                     DataState);
}
HRESULT StationTool::get_DataStateText(BSTR* Text) { return com::CopyText({}, Text); }
HRESULT StationTool::get_EditingState(voskSurveyObjectEditingState* EditingState) {
  return com::Answer(voskSurveyObjectEditingInSync, EditingState);
}
HRESULT StationTool::get_EditingStateText(BSTR* Text) { return com::CopyText({}, Text); }

// ---- new computations

HRESULT StationTool::get_ObjectName(BSTR* ObjectName) {
  return com::CopyText(TextOf(session_.kind->name), ObjectName);
}
HRESULT StationTool::SupportsNewObject(VARIANT_BOOL* Supports) { return AnswerBool(true, Supports); }

HRESULT StationTool::CanHandle(ISurveyObject* Object, VARIANT_BOOL* CanHandle) {
  if (!CanHandle) return E_POINTER;
  *CanHandle = VARIANT_FALSE;
  if (!Object) return E_INVALIDARG;
  com::Ref<ISurveyClass> its;
  com::Ref<IHostIdentifier> extension;
  RETURN_IF_FAILED(Object->get_SurveyClass(its.Out()));
  if (!its || FAILED(its->get_ExtensionClsid(extension.Out()))) return S_OK;
  return AnswerBool(common::GuidFromUID(extension) == session_.kind->surveyClass, CanHandle);
}

HRESULT StationTool::CanCreateNewObject(VARIANT_BOOL* CanCreate) {
  if (!CanCreate) return E_POINTER;
  *CanCreate = VARIANT_FALSE;
  com::Ref<ISurvey> target;
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyClass> its;
  if (!session_.editor) return S_OK;
  RETURN_IF_FAILED(session_.editor->get_TargetSurvey(target.Out()));
  if (!target || common::IsGeographicDataset(target) || FAILED(target->get_SurveyDataset(dataset.Out())))
    return S_OK;
  return AnswerBool(
      SUCCEEDED(common::FindPackageClass(dataset, voskSurveySOComputation, session_.kind->surveyClass, &its)),
      CanCreate);
}

HRESULT StationTool::CreateNewObject(ISurveyObject** NewObject) {
  if (!NewObject) return E_POINTER;
  *NewObject = nullptr;
  VARIANT_BOOL can = VARIANT_FALSE;
  com::Ref<ISurvey> target;
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyClass> its;
  com::Ref<IComputation> made;
  RETURN_IF_FAILED(CanCreateNewObject(&can));
  if (!can) return S_OK;
  RETURN_IF_FAILED(session_.editor->get_TargetSurvey(target.Out()));
  RETURN_IF_FAILED(target->get_SurveyDataset(dataset.Out()));
  RETURN_IF_FAILED(
      common::FindPackageClass(dataset, voskSurveySOComputation, session_.kind->surveyClass, &its));
  const auto computations = its.As<IComputationClass>();
  if (!computations) return E_UNEXPECTED;
  RETURN_IF_FAILED(computations->NewComputation(target, made.Out()));
  return com::Guard([&] {
    if (const auto info = made.As<ITacmoObjectInfo>()) info->put_Date(common::CurrentDateVariant());
    for (const auto& page : pages_) page->InitNew(made);
    return made.As<ISurveyObject>().CopyTo(NewObject);
  });
}

// Kept for the editor's button; a computation's points make no vertices.
HRESULT StationTool::CanCreateFeature(VARIANT_BOOL* Can) { return AnswerBool(true, Can); }
HRESULT StationTool::put_CreateFeature(VARIANT_BOOL CreateFeature) {
  createFeature_ = CreateFeature != VARIANT_FALSE;
  return S_OK;
}
HRESULT StationTool::get_CreateFeature(VARIANT_BOOL* Creates) { return AnswerBool(createFeature_, Creates); }
HRESULT StationTool::Output(IHostArray** Output) { return com::Answer(nullptr, Output); }

// ---- the map

HRESULT StationTool::GetMapToolCategory(BSTR* Category, int32_t* Priority) {
  if (!Category || !Priority) return E_POINTER;
  *Priority = 70;
  return com::CopyText(TextOf(IDS_MAP_TOOLS), Category);
}
HRESULT StationTool::GetMapToolPriority(int32_t* ToolPriority) { return com::Answer(20, ToolPriority); }
HRESULT StationTool::get_AccelKeyCount(int32_t* Count) { return com::Answer(0, Count); }
HRESULT StationTool::get_Bitmap(uint32_t* Bitmap) {
  if (!picture_) picture_ = ui::LoadBitmap(session_.kind->bitmap);
  return com::Answer(picture_, Bitmap);
}

HRESULT StationTool::Activate() { return site_ ? site_->MapToolActivated() : S_OK; }

HRESULT StationTool::Deactivate(VARIANT_BOOL* Complete) {
  snap_->EraseFeedback();
  lastX_ = lastY_ = -1;
  if (site_) site_->MapToolDeactivated();
  return AnswerBool(true, Complete);
}

bool StationTool::TakesPoint() const {
  const StationPage* const page = Page();
  return session_.parts && !session_.readOnly && page && page->TakesPoint();
}

HRESULT StationTool::get_Cursor(uint32_t* Cursor) {
  return com::Answer(ui::LoadSystemCursor(TakesPoint() ? ui::IDC_CROSS : ui::IDC_ARROW), Cursor);
}

HRESULT StationTool::OnMouseMove(int32_t, int32_t, int32_t X, int32_t Y) {
  if (X == lastX_ && Y == lastY_) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostPoint> place;
    if (!TakesPoint()) {
      lastX_ = lastY_ = -1;
      return snap_->EraseFeedback();
    }
    RETURN_IF_FAILED(common::GetSnappedPointer(session_.editor, &place));
    lastX_ = X;
    lastY_ = Y;
    return snap_->SetFeedbackByPoint(nullptr, place);
  });
}

HRESULT StationTool::OnMouseDown(int32_t Button, int32_t, int32_t, int32_t) {
  if (Button != 1 || !TakesPoint()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostPoint> place;
    com::Ref<ISurveyObject> object;
    RETURN_IF_FAILED(common::GetSnappedPointer(session_.editor, &place, &object));
    snap_->SetFeedbackByPoint(nullptr, place);
    const auto state = common::GetSurveyObjectPersistState(object);
    if (object.As<ISurveyPoint>() &&
        (state == common::PersistState::kStored || state == common::PersistState::kNew))
      Page()->TakePoint(object);
    return S_OK;
  });
}

// ---- for other programs

MeasurementPage* StationTool::Measurements() const {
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
  MeasurementPage* const page = Measurements();
  if (!Measurement) return E_INVALIDARG;
  if (!page || session_.readOnly) return E_FAIL;
  return com::Guard([&] { return page->Assign(Measurement); });
}

HRESULT StationTool::ModifyActiveMeasurementTargetPoint(ISurveyPoint* SurveyPoint) {
  const MeasurementPage* const page = Measurements();
  if (!SurveyPoint) return E_INVALIDARG;
  return com::Guard([&] {
    const com::Ref<SightRow> row = page && !session_.readOnly ? page->SelectedRow() : nullptr;
    return row && row->SetTarget(SurveyPoint) ? S_OK : E_FAIL;
  });
}

HRESULT StationTool::CanModifyActiveMeasurement(VARIANT_BOOL* CanModify) {
  const MeasurementPage* const page = Measurements();
  return AnswerBool(page && !session_.readOnly && page->SelectedRow(), CanModify);
}

HRESULT StationTool::SetActiveMeasurement(ISimpleMeasurement* Measurement) {
  MeasurementPage* const page = Measurements();
  if (!page) return E_FAIL;
  return com::Guard([&] { return page->Select(Measurement); });
}

// ---- the form

HRESULT StationTool::get_hWnd(int32_t* hWnd) {
  if (!hWnd) return E_POINTER;
  return com::Guard([&] {
    if (!form_.hwnd()) form_.Open(0);
    *hWnd = static_cast<int32_t>(form_.hwnd());
    return form_.hwnd() ? S_OK : E_FAIL;
  });
}

HRESULT StationTool::GetInitialSize(int32_t* Width, int32_t* Height) {
  if (!Width || !Height) return E_POINTER;
  const ui::Size least = form_.LeastSize();
  *Width = least.cx;
  *Height = least.cy;
  return S_OK;
}

HRESULT StationTool::SetFocusFromContext(VARIANT_BOOL* Success) {
  return com::Guard([&] { return AnswerBool(form_.FocusContext(), Success); });
}

HRESULT StationTool::TranslateMnemonic(int32_t KeyCode, int32_t Modifiers, VARIANT_BOOL* Handled) {
  if (!Handled) return E_POINTER;
  *Handled = VARIANT_FALSE;
  if (!(Modifiers & voskSurveyModifierKeyAlt)) return S_OK;
  return com::Guard(
      [&] { return AnswerBool(form_.PressAccessKey(static_cast<char16_t>(KeyCode)), Handled); });
}

bool StationTool::IsExplorerActive() const {
  const auto explorer = session_.editor.As<ISurveyExplorer>();
  VARIANT_BOOL active = VARIANT_FALSE;
  return explorer && SUCCEEDED(explorer->get_IsActive(&active)) && active;
}

}  // namespace stationcraft
