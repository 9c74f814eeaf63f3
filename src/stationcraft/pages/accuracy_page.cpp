/*
 * Shows and stores the accuracies and test limits of an adjustment. Seven measures are left to
 * values_, which works from the table kValues; the ppm and the two lists of percentages are
 * handled here. Read fills the controls and remembers what they show, and StoreValues compares
 * with that to see whether anything has to be written. Both typing and taking over the survey's
 * accuracies end in StoreValues, which writes within one edit of the session and then reads
 * everything anew.
 */
#include "stationcraft/pages/accuracy_page.h"

#include "common/packages/find_class.h"
#include "common/values/filled_text.h"
#include "common/values/number_text.h"
#include "os/locale.h"
#include "ui/controls/controls.h"

namespace stationcraft {

namespace {

using A = IAdjustmentSettings;
// In radians: a gon is pi / 200, about 0.0157, and this is a thousandth of it.
constexpr double kMilligon = 1.5707963267948967e-05;
// In percent and ppm the last three.
constexpr ValueSetting<A> kValues[] = {
    {IDC_HZ_ACCURACY, voskSurveyUOMAngle, u"StdDevHz", kMilligon, &A::get_StdDevHzAngle,
     &A::put_StdDevHzAngle},
    {IDC_V_ACCURACY, voskSurveyUOMAngle, u"StdDevV", kMilligon, &A::get_StdDevVAngle, &A::put_StdDevVAngle},
    {IDC_DISTANCE_ACCURACY, voskSurveyUOMLength, u"StdDevDist", 0.003, &A::get_StdDevDistance,
     &A::put_StdDevDistance},
    {IDC_INSTRUMENT_CENTRING, voskSurveyUOMLength, u"StdDevSetupCenterError", 0.0005,
     &A::get_StdDevSetupCenteringError, &A::put_StdDevSetupCenteringError},
    {IDC_TARGET_CENTRING, voskSurveyUOMLength, u"StdDevTargetCenterError", 0.0005,
     &A::get_StdDevTargetCenteringError, &A::put_StdDevTargetCenteringError},
    {IDC_INSTRUMENT_HEIGHT, voskSurveyUOMLength, u"StdDevInstrHeight", 0.001, &A::get_StdDevInstrHeight,
     &A::put_StdDevInstrHeight},
    {IDC_TARGET_HEIGHT, voskSurveyUOMLength, u"StdDevRodHeight", 0.001, &A::get_StdDevRodHeight,
     &A::put_StdDevRodHeight},
    {0, 0, u"StdDevDistPpm", 2, &A::get_StdDevDistancePpm, &A::put_StdDevDistancePpm},
    {0, 0, u"SignAlpha", 1, &A::get_SignifAlpha, &A::put_SignifAlpha},
    {0, 0, u"QualBeta", 80, &A::get_QualityBeta, &A::put_QualityBeta},
};
// Counts from 0 in the list that the constructor passes on, where the ppm comes after seven
// measures and two percentages. It must change with the order of that list.
constexpr std::size_t kPpmField = 9;  // among those of the page
// The place in the array is also the place in the list on the page, and PutTyped turns the
// selection back into a number by it.
constexpr double kAlphas[] = {0.1, 1, 3, 5}, kBetas[] = {70, 80, 90};

// The first stands for a value that isn't in the list; it is stored with the next change.
int List(ui::HWND control, std::span<const double> percents, const com::Variant& value) {
  ui::Choices list(control);
  int selected = 0;
  list.Clear();
  for (int i = 0; i < std::ssize(percents); ++i) {
    const double percent = percents[i];
    list.Add(common::FormatLocaleNumber(percent, -1) + u"%", i);
    // Compares exactly: 5 selects the last of kAlphas, while 2 matches none and leaves the first
    // selected.
    if (value.vt == VT_R8 && value.dblVal == percent) selected = i;
  }
  list.Select(selected);
  return selected;
}

}  // namespace

// The first seven fields stand in the same order as in kValues, so a value's number there is also
// its field's number here. Keep the two in step.
AccuracyPage::AccuracyPage(StationSession* session)
    : SettingsPage(session, IDD_ACCURACIES,
                   {{IDC_HZ_LABEL, IDC_HZ_ACCURACY},
                    {IDC_V_LABEL, IDC_V_ACCURACY},
                    {IDC_DISTANCE_LABEL, IDC_DISTANCE_ACCURACY},
                    {IDC_INSTRUMENT_CENTRING_LABEL, IDC_INSTRUMENT_CENTRING},
                    {IDC_TARGET_CENTRING_LABEL, IDC_TARGET_CENTRING},
                    {IDC_INSTRUMENT_HEIGHT_LABEL, IDC_INSTRUMENT_HEIGHT},
                    {IDC_TARGET_HEIGHT_LABEL, IDC_TARGET_HEIGHT},
                    {IDC_ALPHA_LABEL, IDC_ALPHA},
                    {IDC_BETA_LABEL, IDC_BETA},
                    {0, IDC_PPM}},
                   kEverything | kUnits),
      values_(session, kValues, u"Software\\Vosk\\Kelvar\\TacmoComputation\\AdjustmentSettings") {}

AccuracyPage::~AccuracyPage() {
  // The callbacks given to values_ hold this page, and a window that is destroyed can still send
  // messages such as a lost focus. So they are detached first, and the window goes while the
  // members still exist.
  values_.Detach();
  Destroy();
}

bool AccuracyPage::OnInitDialog() {
  values_.Attach(
      hwnd(), [this](std::size_t value) { Use(value); }, [this] { Typing(kSettings); }, [this] { Commit(); });
  ResetContext();
  return ToolForm::OnInitDialog();
}

void AccuracyPage::InitNew(ISurveyObject* computation) {
  // A computation that isn't an adjustment lacks these settings and is left alone.
  if (const auto settings = com::Query<A>(computation)) values_.PutDefaults(settings);
}

void AccuracyPage::Read() {
  const auto settings = session_->computation().As<A>();
  com::Variant ppm, alpha, beta;
  if (!settings) return;
  values_.Show(settings);
  settings->get_StdDevDistancePpm(ppm.Out());
  settings->get_SignifAlpha(alpha.Out());
  settings->get_QualityBeta(beta.Out());
  // A refused number stays in its field while the other values are read anew, so the user can
  // correct it. ppm_ stays the old text as well, which keeps the two different.
  if (!refusal_.isShown()) {
    // The text is kept as it is shown, and later compared as text. A stored number is thus not
    // replaced by its shown form unless the user edits it. A value that isn't a number shows as
    // empty.
    ppm_ = ppm.vt == VT_R8 ? common::FormatLocaleNumber(ppm.dblVal, 2) : std::u16string();
    ui::SetDlgItemText(hwnd(), IDC_PPM, ppm_);
    ui::SendMessage(Item(IDC_PPM), ui::EM_SETSEL, 0, -1);  // the next number replaces it, as in other fields
  }
  alpha_ = List(Item(IDC_ALPHA), kAlphas, alpha);
  beta_ = List(Item(IDC_BETA), kBetas, beta);
}

void AccuracyPage::Clear() {
  values_.Show(nullptr);
  ui::SetDlgItemText(hwnd(), IDC_PPM, ppm_ = {});
  // ppm_ was emptied together with the field, so the two are equal here and a refusal still on
  // display is withdrawn.
  CheckPpm();
  for (const int id : {IDC_ALPHA, IDC_BETA}) ui::Choices(Item(id)).Clear();
}

void AccuracyPage::ApplyReadOnly() {
  values_.SetReadOnly(session_->readOnly);
  // A read-only field still lets its text be selected and copied. The lists and the button know no
  // such state and are disabled instead.
  ui::SendMessage(Item(IDC_PPM), ui::EM_SETREADONLY, session_->readOnly);
  for (const int id : {IDC_ALPHA, IDC_BETA, IDC_PROJECT_DEFAULT})
    ui::EnableWindow(Item(id), !session_->readOnly);
}

void AccuracyPage::OnCommand(int id, int code) {
  if (id == IDC_PROJECT_DEFAULT) {
    TakeFromProject();
  } else if ((id == IDC_PPM && code == ui::EN_CHANGE) ||
             ((id == IDC_ALPHA || id == IDC_BETA) && code == ui::CBN_SELENDOK)) {
    // Setting a text from the program also sends EN_CHANGE; busy_ keeps that from counting as
    // typing.
    if (!busy_) Typing(kSettings);
  } else if (id == IDC_PPM && code == ui::EN_SETFOCUS) {
    Use(kPpmField);
  } else if ((id == IDC_PPM && code == ui::EN_KILLFOCUS) ||
             ((id == IDC_ALPHA || id == IDC_BETA) && code == ui::CBN_KILLFOCUS)) {
    Commit();
  } else {
    StationPage::OnCommand(id, code);
  }
}

std::optional<double> AccuracyPage::TypedPpm() const {
  const auto ppm = common::ReadMeasure(ui::GetDlgItemText(hwnd(), IDC_PPM));
  // An empty optional compares as less than any number, so unreadable text and negative numbers
  // both end as nothing. Zero is accepted.
  return ppm >= 0.0 ? ppm : std::nullopt;
}

bool AccuracyPage::CheckPpm() {
  const std::u16string ppm = ui::GetDlgItemText(hwnd(), IDC_PPM);
  // Text that is still as Read left it isn't refused, even if it is empty because no ppm was
  // stored.
  const bool refused = ppm != ppm_ && !TypedPpm();
  refusal_.Show(session_->editor,
                refused ? common::FilledText(IDS_UNREADABLE_PPM, {ppm, os::UserLocale().decimalSign}) : u"");
  return !refused;
}

// A ppm that can't be read stays in its field, and keeps the user on the page. Who only goes on to another
// field isn't called back: he types there already.
bool AccuracyPage::Leave() {
  if (Commit()) return true;
  // Commit can also fail because the edit failed. Only a refused ppm calls the user back to its
  // field.
  if (refusal_.isShown()) {
    ui::MessageBeep();
    ui::SetFocus(Item(IDC_PPM));
  }
  return false;
}

bool AccuracyPage::Store() {
  const bool readable = CheckPpm();
  SetTyping(!readable);  // it waits
  // StoreValues comes first in the condition, so the other values are stored even if the ppm is
  // unreadable. The result is still false then, which keeps the page from being left.
  return StoreValues(nullptr) && readable;
}

void AccuracyPage::PutTyped(A* settings) {
  const std::optional<double> ppm = TypedPpm();
  const int alpha = ui::Choices(Item(IDC_ALPHA)).Selected(), beta = ui::Choices(Item(IDC_BETA)).Selected();
  values_.Put(settings);
  // Written only if it was edited and can be read; the percentages are written whenever something
  // is selected.
  if (ppm && ui::GetDlgItemText(hwnd(), IDC_PPM) != ppm_) settings->put_StdDevDistancePpm(com::Variant(*ppm));
  if (alpha >= 0) settings->put_SignifAlpha(com::Variant(kAlphas[alpha]));
  if (beta >= 0) settings->put_QualityBeta(com::Variant(kBetas[beta]));
}

bool AccuracyPage::StoreValues(IUnknown* project) {
  const com::Ref<ISurveyObject> computation = session_->computation();
  const auto settings = computation.As<A>();
  const auto setups = com::Query<IStdDevInstrumentSetup>(project);
  const auto sights = com::Query<IStdDevPolarMeasurement>(project);
  // Without a project and without changes no edit is started. A refused ppm counts as unchanged,
  // because PutTyped wouldn't write it: with "abc" in the field and the rest untouched this
  // returns true, and Store reports the failure.
  if (!settings ||
      (!project && !values_.IsTyped() &&
       (refusal_.isShown() || ui::GetDlgItemText(hwnd(), IDC_PPM) == ppm_) &&
       ui::Choices(Item(IDC_ALPHA)).Selected() == alpha_ && ui::Choices(Item(IDC_BETA)).Selected() == beta_))
    return true;
  const bool stored = session_->Edit(IDS_MODIFY_COMPUTATION, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    PutTyped(settings);
    // Comes after PutTyped, so the survey's accuracies replace typed ones. Both interfaces are
    // needed, or nothing is copied.
    if (setups && sights) {
      const auto copy = [&](auto* source, auto get, auto put) {
        com::Variant value;
        // An accuracy that the survey can't give leaves the adjustment's own value in place.
        if (SUCCEEDED((source->*get)(value.Out()))) (settings.get()->*put)(value);
      };
      using S = IStdDevInstrumentSetup;
      using M = IStdDevPolarMeasurement;
      copy(setups.get(), &S::get_StdDevCentering, &A::put_StdDevSetupCenteringError);
      copy(setups.get(), &S::get_StdDevInstrumentHeight, &A::put_StdDevInstrHeight);
      copy(sights.get(), &M::get_StdDevTgtCentering, &A::put_StdDevTargetCenteringError);
      copy(sights.get(), &M::get_StdDevRodHeight, &A::put_StdDevRodHeight);
      copy(sights.get(), &M::get_AbsStdDevHzAngle, &A::put_StdDevHzAngle);
      copy(sights.get(), &M::get_AbsStdDevVAngle, &A::put_StdDevVAngle);
      copy(sights.get(), &M::get_AbsStdDevSlopeDistance, &A::put_StdDevDistance);
      copy(sights.get(), &M::get_RelStdDevSlopeDistance, &A::put_StdDevDistancePpm);
    }
    return sketch->StoreObject(computation);
  });
  // What is remembered of the shown values stays as it was, so the next attempt still finds the
  // changes.
  if (!stored) return false;
  values_.KeepAsDefaults(settings);
  // Shows the values as they were stored and remembers them, so that the next call finds nothing
  // changed.
  Read();
  return true;
}

void AccuracyPage::TakeFromProject() {
  const auto project = common::FindSurveyExtension(session_->survey(), CLSID_SurveyExtensionTacmoPkg);
  if (!project) return;
  // The page changes its own fields from here on, and OnCommand mustn't take that for typing.
  const Raised busy(&busy_);
  // Numbers that were refused go, too.
  ui::SetDlgItemText(hwnd(), IDC_PPM, ppm_);
  // The field again holds ppm_, so this withdraws the refusal. It has to happen before
  // StoreValues, as Read would otherwise skip the ppm of the survey.
  CheckPpm();
  values_.Forget();
  // The typed values are forgotten by now, so after a failure the fields are filled from the
  // computation again.
  if (!StoreValues(project)) return Read();
  Typed(kSettings);
}

}  // namespace stationcraft
