/*
 * Shows, lays out and stores the error limits of a computation together with three switches. The
 * kind of computation decides which limits are visible, through one index that the table of
 * limits, the table of labels and AppliesTo share. Read fills the controls from the computation;
 * typing or clicking marks the settings as changed and commits them. Store then compares the
 * controls with the computation and writes all differences in one edit.
 */
#include "stationcraft/pages/limits_page.h"

#include "stationcraft/tool/setup_edits.h"
#include "ui/controls/controls.h"

namespace stationcraft {

namespace {

using L = ITacmoComputationLimits;
// LayOut and AppliesTo use the position in this table, so a new or moved entry needs the same
// change in kLabels and in both of them.
constexpr ValueSetting<L> kLimits[] = {
    {IDC_LIMIT_ORIENTATION, voskSurveyUOMAngle, u"StdDevOrientation", 1.3351768777756623e-4,
     &L::get_StdDevOrientatn, &L::put_StdDevOrientatn},
    {IDC_LIMIT_POSITION, voskSurveyUOMPCSCoordinate, u"StdDevPosition", 0.02, &L::get_StdDevPosition,
     &L::put_StdDevPosition},
    {IDC_LIMIT_ELEVATION, voskSurveyUOMHeight, u"StdDevElevation", 0.05, &L::get_StdDevElevation,
     &L::put_StdDevElevation},
    {IDC_LIMIT_LATERAL, voskSurveyUOMLength, u"LatitudeMisc", 0.005, &L::get_LatitudeMisc,
     &L::put_LatitudeMisc},
    {IDC_LIMIT_LENGTHWISE, voskSurveyUOMLength, u"DepartureMisc", 0.005, &L::get_DepartureMisc,
     &L::put_DepartureMisc},
    {IDC_LIMIT_ANGULAR, voskSurveyUOMAngle, u"AngleMisc", 4.7123889803846896e-4, &L::get_AngleMisc,
     &L::put_AngleMisc},
};
constexpr int kLabels[] = {IDC_LIMIT_ORIENTATION_LABEL, IDC_LIMIT_POSITION_LABEL,   IDC_LIMIT_ELEVATION_LABEL,
                           IDC_LIMIT_LATERAL_LABEL,     IDC_LIMIT_LENGTHWISE_LABEL, IDC_LIMIT_ANGULAR_LABEL};

// A traverse has all six limits. The first one applies to every mode, the second and third to
// every mode but tacheometry. So tacheometry shows one limit and the remaining modes show three;
// LeastSize counts on these numbers.
bool AppliesTo(Mode mode, std::size_t limit) {
  return mode == Mode::kTraverse || limit == 0 || (mode != Mode::kTacheometry && limit < 3);
}

// A missing settings object or a failing call counts as off.
bool IsOn(ITacmoComputationSettings* settings, HRESULT (ITacmoComputationSettings::*get)(VARIANT_BOOL*)) {
  VARIANT_BOOL on = VARIANT_FALSE;
  return settings && SUCCEEDED((settings->*get)(&on)) && on;
}

}  // namespace

LimitsPage::LimitsPage(StationSession* session)
    : SettingsPage(session, IDD_LIMITS,
                   {{IDC_LIMIT_ORIENTATION_LABEL, IDC_LIMIT_ORIENTATION},
                    {IDC_LIMIT_POSITION_LABEL, IDC_LIMIT_POSITION},
                    {IDC_LIMIT_ELEVATION_LABEL, IDC_LIMIT_ELEVATION},
                    {IDC_LIMIT_LATERAL_LABEL, IDC_LIMIT_LATERAL},
                    {IDC_LIMIT_LENGTHWISE_LABEL, IDC_LIMIT_LENGTHWISE},
                    {IDC_LIMIT_ANGULAR_LABEL, IDC_LIMIT_ANGULAR},
                    {IDC_COMPUTE_TACHEOMETRY, IDC_COMPUTE_TACHEOMETRY}},
                   kEverything | kUnits),
      limits_(session, kLimits, u"Software\\Vosk\\Kelvar\\TacmoComputation\\Limits") {}

LimitsPage::~LimitsPage() {
  // The fields are let go while their windows still exist; Destroy takes the windows away.
  limits_.Detach();
  Destroy();
}

bool LimitsPage::OnInitDialog() {
  limits_.Attach(
      hwnd(), [this](std::size_t limit) { Use(limit); }, [this] { Typing(kSettings); }, [this] { Commit(); });
  LayOut();
  ResetContext();
  return ToolForm::OnInitDialog();
}

// Only the limits of this kind of computation, one below the other.
void LimitsPage::LayOut() {
  // The row distance is measured between two controls as they stand in the dialog, so this runs
  // once per window. Where both are hidden they end up at the same height, and a second run would
  // measure a step of 0.
  const Mode mode = session_->kind->mode;
  const ui::Rect first = ui::GetRectInParent(Item(IDC_LIMIT_LATERAL)),
                 second = ui::GetRectInParent(Item(IDC_LIMIT_LENGTHWISE));
  const int step = second.top - first.top;
  int top = first.top;
  const auto place = [&](int id, bool shown) {
    ui::Rect at = ui::GetRectInParent(Item(id));
    ui::MoveWindow(Item(id), {at.left, top, at.right, top + at.Height()});
    ui::ShowWindow(Item(id), shown ? ui::SW_SHOWNA : ui::SW_HIDE);
  };
  // A hidden limit is placed too but does not use up its row. With a first top of 20 and a step of
  // 24, a resection puts limits 0, 1 and 2 at 20, 44 and 68.
  for (const std::size_t limit : {3u, 4u, 5u, 0u, 1u, 2u}) {
    const bool shown = AppliesTo(mode, limit);
    place(kLabels[limit], shown);
    place(kLimits[limit].control, shown);
    if (shown) top += step;
  }
  const ui::Rect frame = ui::GetRectInParent(Item(IDC_LIMITS_FRAME));
  ui::MoveWindow(Item(IDC_LIMITS_FRAME), {frame.left, frame.top, frame.right, top + 4});
  top += 10;
  // The switch that only a traverse shows comes last, so hiding it leaves no gap.
  for (const int id : {IDC_IGNORE_LIMITS, IDC_POSITION_ONLY, IDC_COMPUTE_TACHEOMETRY}) {
    place(id, id != IDC_COMPUTE_TACHEOMETRY || mode == Mode::kTraverse);
    top += step * 3 / 4;
  }
}

ui::Size LimitsPage::LeastSize() const {
  const Mode mode = session_->kind->mode;
  // Each hidden row saves 14 units of height; a tacheometry hides five rows and needs 70 units
  // less.
  const int hidden = mode == Mode::kTraverse ? 0 : mode == Mode::kTacheometry ? 5 : 3;
  const ui::Size all = StationPage::LeastSize();
  return {all.cx, all.cy - units().Y(14 * hidden)};
}

// Writes straight to the new computation, without an edit of its own. A resection starts with only
// its position being computed.
void LimitsPage::InitNew(ISurveyObject* computation) {
  const auto limits = com::Query<ITacmoComputationLimits>(computation);
  const auto settings = com::Query<ITacmoComputationSettings>(computation);
  if (limits) limits_.PutDefaults(limits);
  if (settings && session_->kind->mode == Mode::kResection) settings->put_ComputePositionOnly(VARIANT_TRUE);
}

void LimitsPage::Read() {
  const com::Ref<ISurveyObject> computation = session_->computation();
  const auto settings = computation.As<ITacmoComputationSettings>();
  limits_.Show(computation.As<ITacmoComputationLimits>());
  ui::Check(Item(IDC_IGNORE_LIMITS), IsOn(settings, &ITacmoComputationSettings::get_IgnoreLimits));
  ui::Check(Item(IDC_POSITION_ONLY), IsOn(settings, &ITacmoComputationSettings::get_ComputePositionOnly));
  ui::Check(Item(IDC_COMPUTE_TACHEOMETRY),
            session_->kind->mode == Mode::kTraverse && ComputesTacheometry(computation));
}

void LimitsPage::Clear() { limits_.Show(nullptr); }

void LimitsPage::ApplyReadOnly() {
  // Ignored limits cannot be typed, but the switches stay usable so that ignoring can be turned
  // off again.
  limits_.SetReadOnly(session_->readOnly || ui::IsChecked(Item(IDC_IGNORE_LIMITS)));
  for (const int id : {IDC_IGNORE_LIMITS, IDC_POSITION_ONLY, IDC_COMPUTE_TACHEOMETRY})
    ui::EnableWindow(Item(id), !session_->readOnly);
}

void LimitsPage::OnCommand(int id, int code) {
  if (id != IDC_IGNORE_LIMITS && id != IDC_POSITION_ONLY && id != IDC_COMPUTE_TACHEOMETRY)
    return StationPage::OnCommand(id, code);
  if (code != ui::BN_CLICKED) return;
  // The fields follow the click at once, before the commit, which does not wait for the focus to
  // leave.
  ApplyReadOnly();
  Typed(kSettings);
  Commit();
}

bool LimitsPage::Store() {
  const com::Ref<ISurveyObject> computation = session_->computation();
  const auto limits = computation.As<ITacmoComputationLimits>();
  const auto settings = computation.As<ITacmoComputationSettings>();
  // Without these interfaces there is nothing to store, which counts as success so that the page
  // can be left.
  if (!limits || !settings) return true;
  const bool ignores = ui::IsChecked(Item(IDC_IGNORE_LIMITS)),
             positionOnly = ui::IsChecked(Item(IDC_POSITION_ONLY)),
             tacheometry = ui::IsChecked(Item(IDC_COMPUTE_TACHEOMETRY));
  const bool isTraverse = session_->kind->mode == Mode::kTraverse;
  const bool typed = limits_.IsTyped();
  // If nothing differs no edit is made. The tacheometry switch counts only for a traverse, since
  // it is hidden elsewhere.
  if (!typed && ignores == IsOn(settings, &ITacmoComputationSettings::get_IgnoreLimits) &&
      positionOnly == IsOn(settings, &ITacmoComputationSettings::get_ComputePositionOnly) &&
      (!isTraverse || tacheometry == ComputesTacheometry(computation)))
    return true;
  // All changes share one edit, and the computation is stored last, when every value is in it.
  const bool stored = session_->Edit(IDS_MODIFY_COMPUTATION, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    limits_.Put(limits);
    RETURN_IF_FAILED(settings->put_IgnoreLimits(ignores ? VARIANT_TRUE : VARIANT_FALSE));
    RETURN_IF_FAILED(settings->put_ComputePositionOnly(positionOnly ? VARIANT_TRUE : VARIANT_FALSE));
    if (isTraverse && tacheometry != ComputesTacheometry(computation))
      RETURN_IF_FAILED(computation->put_Value(
          voskSurveyTraverseComputeTach, com::Variant(int16_t{tacheometry ? VARIANT_TRUE : VARIANT_FALSE})));
    return sketch->StoreObject(computation);
  });
  if (!stored) return false;
  // Only typed limits become the new defaults; clicking a switch alone leaves the defaults as they
  // are.
  if (typed) limits_.KeepAsDefaults(limits);
  limits_.Show(limits);
  return true;
}

}  // namespace stationcraft
