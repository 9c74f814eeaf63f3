/*
 * Settles which coordinate system the points of the file have: that of the survey, target_, or
 * another one, other_, with transformation_ leading between their datums. ReadTarget fetches
 * target_ anew whenever the page opens, is shown or is applied, since the survey can change
 * elsewhere. Commands change other_ through Take, and Refresh then derives the state of the
 * controls from these fields. Write puts the chosen system into the definition, with the
 * transformation only where one is needed.
 */
#include "transferdesk/pages/reference_page.h"

#include "common/coordinate_systems/description.h"
#include "idl/survey_editor.h"
#include "transferdesk/coordinate_systems.h"
#include "transferdesk/transformation/transformation_dialog.h"

namespace transferdesk {
namespace {

constexpr common::ReferenceLabels kLabels = {.name = IDS_NAME,
                                             .alias = IDS_ALIAS,
                                             .abbreviation = IDS_ABBREVIATION,
                                             .remarks = IDS_REMARKS,
                                             .angularUnit = IDS_ANGULAR_UNIT,
                                             .primeMeridian = IDS_PRIME_MERIDIAN,
                                             .datum = IDS_DATUM,
                                             .spheroid = IDS_SPHEROID,
                                             .semimajorAxis = IDS_SEMIMAJOR_AXIS,
                                             .semiminorAxis = IDS_SEMIMINOR_AXIS,
                                             .inverseFlattening = IDS_INVERSE_FLATTENING,
                                             .projection = IDS_PROJECTION,
                                             .parameters = IDS_PROJECTION_PARAMETERS,
                                             .linearUnit = IDS_LINEAR_UNIT,
                                             .geographicSystem = IDS_GEOGRAPHIC_SYSTEM};
constexpr common::BrowserTexts kBrowserTexts = {.selectTitle = IDS_SELECT_REFERENCE,
                                                .importTitle = IDS_IMPORT_REFERENCE,
                                                .failed = IDS_BROWSE_FAILED,
                                                .nothingSelected = IDS_NOTHING_SELECTED,
                                                .noFile = IDS_NO_REFERENCE_FILE,
                                                .noDataset = IDS_NO_DATASET,
                                                .noReference = IDS_NO_REFERENCE};

std::u16string OptionText(int id, bool import) {
  constexpr std::u16string_view kPlace = u"<type>";
  std::u16string text = os::Text(id);
  // A text without the placeholder is used unchanged, so a translation may leave it out.
  if (const auto at = text.find(kPlace); at != text.npos)
    text.replace(at, kPlace.size(), os::Text(import ? IDS_IMPORTED_POINTS : IDS_EXPORTED_POINTS));
  return text;
}

}  // namespace

ReferencePage::ReferencePage()
    : ExchangePage({.dialog = IDD_REFERENCE, .helpFile = IDS_HELP_FILE}), browser_(kBrowserTexts) {}

void ReferencePage::Open() {
  com::Ref<IHostSpatialReference> now;
  definition()->get_SpatialReference(now.Out());
  ui::SetDlgItemText(hwnd(), IDC_SAME_SYSTEM, OptionText(IDS_SAME_SYSTEM, IsImport()));
  ui::SetDlgItemText(hwnd(), IDC_OTHER_SYSTEM, OptionText(IDS_OTHER_SYSTEM, IsImport()));
  ReadTarget();
  other_ = target_ ? common::NewUnknownReference() : now;
  ui::Check(Item(SameReference(target_, now) ? IDC_SAME_SYSTEM : IDC_OTHER_SYSTEM));
  Refresh();
  SetDirty(false);
}

void ReferencePage::ReadTarget() {
  com::Ref<ISurvey> survey;
  com::Ref<IEnumSurvey> offered;
  // Without a single survey, the first one of the collection provides the system. The enumerator
  // is reset because someone else may have moved it on.
  if (FAILED(definition()->get_Survey(survey.Out())) &&
      SUCCEEDED(definition()->get_SurveyCollection(offered.Out()))) {
    offered->Reset();
    offered->Next(survey.Out());
  }
  // A transformation leads to one datum, too.
  auto target = ReferenceOf(survey);
  // Compared before target_ is overwritten. A new projection on the same datum, such as UTM zone
  // 33 after zone 32, keeps the transformation; a new geographic system drops it.
  if (!SameReference(target_, target) && !Compare(target_, target).sameGeographic) transformation_.Reset();
  target_ = std::move(target);
}

// Another survey may have been chosen meanwhile. What stands here is written whatever the user touches.
void ReferencePage::OnShown() {
  ReadTarget();
  // The new target may change both the description and whether a transformation is needed.
  Refresh();
  SetDirty(true);
}

bool ReferencePage::NeedsShift() const { return NeedsTransformation(Compare(target_, other_)); }

void ReferencePage::Refresh() {
  const bool other = !IsSame();
  // Selecting, importing and clearing act on other_, so they are open only while that option is
  // chosen.
  for (const int id : {IDC_SELECT, IDC_IMPORT, IDC_CLEAR}) ui::EnableWindow(Item(id), other);
  ui::EnableWindow(Item(IDC_TRANSFORM), other && NeedsShift());
  ui::SetDlgItemText(
      hwnd(), IDC_DESCRIPTION,
      common::DescribeReference(other ? other_ : target_, kLabels, ui::IsChecked(Item(IDC_DETAILS))));
}

// A transformation belongs to the datum that it was made for.
void ReferencePage::Take(com::Ref<IHostSpatialReference> reference) {
  // The comparison needs the old other_, so it comes before the assignment.
  if (!Compare(other_, reference).sameGeographic) transformation_.Reset();
  other_ = std::move(reference);
}

void ReferencePage::OnCommand(int id, int code) {
  if (code != ui::BN_CLICKED || !definition()) return;
  std::optional<common::FoundReference> found;
  switch (id) {
    case IDC_DETAILS:
      // Details change only what is shown, so the page isn't marked as changed.
      return Refresh();
    case IDC_SAME_SYSTEM:
    case IDC_OTHER_SYSTEM:
      break;
    case IDC_SELECT:
      found = browser_.Select(hwnd());
      break;
    case IDC_IMPORT:
      found = browser_.Import(hwnd());
      break;
    case IDC_CLEAR:
      // Clearing drops the transformation even if the system is unknown already, a case in which
      // Take isn't called.
      transformation_.Reset();
      if (!other_.As<IHostUnknownCoordinateSystem>()) Take(common::NewUnknownReference());
      break;
    case IDC_TRANSFORM:
      EditTransformation();
      break;
    default:
      return;
  }
  // If nothing was found, or the same system again, other_ and its transformation stay.
  if (found && !SameReference(other_, found->reference)) Take(found->reference);
  Refresh();
  SetDirty(true);
}

void ReferencePage::EditTransformation() {
  TransformationDialog dialog(other_, transformation_, FirstObject<IUOMSupport>());
  // Anything but OK leaves the earlier transformation in place.
  if (dialog.DoModal(hwnd()) == ui::IDOK) transformation_ = dialog.transformation();
}

void ReferencePage::Write() {
  const bool other = !IsSame();
  const auto& reference = other ? other_ : target_;
  definition()->putref_SpatialReference(reference);
  // The definition gets null where no transformation applies, but transformation_ itself is kept,
  // so switching back to the other system finds it again.
  definition()->putref_GeoTransformation(other && NeedsShift() ? transformation_ : nullptr);
}

bool ReferencePage::FormatTakes(IHostSpatialReference* reference) const {
  com::Ref<ISurveyConverter> converter;
  com::Ref<ISurveyFormat> format;
  // Starts as true, so only a clear no from the format refuses a geographic system. Systems of
  // other kinds, a missing converter or format, and a failed query all count as accepted.
  VARIANT_BOOL takes = VARIANT_TRUE;
  if (!com::Query<IHostGeographicCoordinateSystem>(reference)) return true;
  definition()->get_SurveyConverter(converter.Out());
  if (converter) converter->get_SurveyFormat(format.Out());
  return !format || FAILED(format->get_SupportsGeographicCoordinateSystems(&takes)) || takes;
}

bool ReferencePage::MayGoOn() {
  // A system the format can't take keeps the user here. A missing transformation, checked next,
  // only brings a warning, and the user may go on without one.
  if (!FormatTakes(IsSame() ? target_ : other_)) {
    Warn(IDS_NOT_GEOGRAPHIC);
    return false;
  }
  if (!IsSame() && !transformation_ && LacksTransformation(target_, other_, IsImport()))
    Warn(IsImport() ? IDS_NEEDS_TRANSFORMATION : IDS_EXPORT_NEEDS_TRANSFORMATION);
  return true;
}

HRESULT ReferencePage::Apply() {
  return com::Guard([&] {
    if (definition() && hwnd()) {
      // The survey may have changed since the page was shown. Reading it first keeps Write from
      // storing an outdated system, or a transformation to a datum that no longer applies.
      ReadTarget();
      Write();
    }
    SetDirty(false);
  });
}

}  // namespace transferdesk
