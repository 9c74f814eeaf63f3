/*
 * Fills and reads the unit and rounding boxes of an export for positions, distances and angles.
 * Open reads what earlier runs left in the registry; OnShown takes the coordinate system and
 * converter from the definition and rebuilds the lists when one of them has changed. ReadUnits,
 * UsualUnit and ChosenUnit then feed Propose, in that order, since the later ones index what the
 * earlier ones found. Write puts the selection into the definition on leaving the page and on
 * Apply, which also saves it to the registry through Remember.
 */
#include "transferdesk/pages/unit_page.h"

#include <algorithm>
#include <cmath>

#include "com/module.h"
#include "common/field_files/position_projection.h"
#include "common/registry_values.h"
#include "common/values/spatial_units.h"
#include "common/values/units.h"
#include "transferdesk/coordinate_systems.h"

namespace transferdesk {
namespace {

constexpr char16_t kSettings[] = u"Software\\Vosk\\Kelvar\\DataExchange\\Settings";
// Decimals proposed unless positions are in degrees: 3 stands for 0.001 of the unit.
constexpr int kUsual = 3;
// Row of the positions in kKinds and lists_. TypeOf and UsualRounding treat it apart, so the table
// has to keep it first.
constexpr std::size_t kPositions = 0;
constexpr int kMeasurementControls[] = {
    IDC_MEASUREMENT_GROUP, IDC_DISTANCE_GROUP,    IDC_DISTANCE_UNIT_LABEL,  IDC_DISTANCE_ROUNDING_LABEL,
    IDC_ANGLE_GROUP,       IDC_ANGLE_UNIT_LABEL,  IDC_ANGLE_ROUNDING_LABEL, IDC_EXPORT_MEASUREMENTS,
    IDC_DISTANCE_UNIT,     IDC_DISTANCE_ROUNDING, IDC_ANGLE_UNIT,           IDC_ANGLE_ROUNDING};

std::u16string NameOfUnit(IUnitbase* unit) {
  com::String name;
  if (unit) unit->get_Name(name.Out());
  return name.str();
}

}  // namespace

// Rows run parallel to lists_, so a new kind needs a larger array there too. The type in the first
// row holds for projected positions; TypeOf replaces it for longitudes and latitudes.
const std::array<UnitPage::Kind, 3> UnitPage::kKinds = {{
    {IDC_COORDINATE_UNIT, IDC_COORDINATE_ROUNDING, voskSurveyUOMPCSCoordinate, u"Recent Coordinate Units",
     u"Recent Coordinate Roundings", u"Chosen Coordinate Units"},
    {IDC_DISTANCE_UNIT, IDC_DISTANCE_ROUNDING, voskSurveyUOMLength, u"Recent Distance Units",
     u"Recent Distance Roundings", u"Chosen Distance Units"},
    {IDC_ANGLE_UNIT, IDC_ANGLE_ROUNDING, voskSurveyUOMAngle, u"Recent Angle Units", u"Recent Angle Roundings",
     u"Chosen Angle Units"},
}};

// Leaves the unit lists empty, as they depend on the system and converter that OnShown reads. A
// definition without IDataExchangeDef2 counts as one that exports points.
void UnitPage::Open() {
  voskSurveyExportDataType data = voskSurveyExportPointData;
  const os::RegistryKey settings(HKEY_LOCAL_MACHINE, kSettings);
  if (const auto definition2 = com::Query<IDataExchangeDef2>(definition()))
    definition2->get_ExportDataType(&data);
  ui::Check(Item(IDC_EXPORT_POINTS), data & voskSurveyExportPointData);
  ui::Check(Item(IDC_EXPORT_MEASUREMENTS), data & voskSurveyExportMeasurementData);
  ui::Check(Item(IDC_CURRENT_COORDINATE));
  for (std::size_t kind = 0; kind < kKinds.size(); ++kind) {
    com::Ref<IUnitbase> unit;
    int32_t rounding = 0;
    RememberedUnit& remembered = lists_[kind].remembered;
    // The registry value is loaded into an existing object, so the unit is created first. If
    // either step fails, the remembered name stays as it was.
    if (SUCCEEDED(com::CreateObject(CLSID_Unitbase, &unit)) &&
        common::RegReadObject(settings, kKinds[kind].unitValue, unit)) {
      remembered.name = NameOfUnit(unit);
    }
    if (common::RegReadDWORD(settings, kKinds[kind].roundingValue, 0, &rounding))
      remembered.rounding = rounding;
    lists_[kind].chosen = settings.Text(kKinds[kind].chosenValue);
  }
  EnableLists();
  SetDirty(true);
}

void UnitPage::OnShown() {
  com::Ref<IHostSpatialReference> reference;
  com::Ref<ISurveyConverter> converter;
  voskSurveyExportDataType supported = voskSurveyExportPointData;
  definition()->get_SpatialReference(reference.Out());
  definition()->get_SurveyConverter(converter.Out());
  // A converter without ISurveyExport2 keeps the preset value, which means points alone.
  if (const auto exporter = converter.As<ISurveyExport2>()) exporter->get_SupportedExportDataType(&supported);
  const bool measurements = supported & voskSurveyExportMeasurementData;
  if (!measurements) ui::Check(Item(IDC_EXPORT_MEASUREMENTS), false);
  // With points as the sole choice the box is checked and locked, so MayGoOn is satisfied.
  if (supported == voskSurveyExportPointData) ui::Check(Item(IDC_EXPORT_POINTS));
  ui::EnableWindow(Item(IDC_EXPORT_POINTS), supported != voskSurveyExportPointData);
  for (const int id : kMeasurementControls)
    ui::ShowWindow(Item(id), measurements ? ui::SW_SHOW : ui::SW_HIDE);
  // Each look at the page before brings another object; what was chosen here stays for the same system.
  const bool same = common::IsSameReference(reference, reference_);
  // Rebuilding replaces the selection with a proposal, so it is skipped while both system and
  // converter are the same. angles_ has to be set before ShowUnits, because ReadUnits, TypeOf and
  // UsualRounding depend on it.
  if (!same || !com::SameObject(converter, converter_)) {
    reference_ = reference;
    converter_ = converter;
    angles_ = PositionsIn(reference_) == voskSurveyUOMGCSCoordinate;
    ui::SetDlgItemText(hwnd(), IDC_COORDINATE_KIND,
                       os::Text(angles_ ? IDS_GEOGRAPHIC_COORDINATES : IDS_PROJECTED_COORDINATES));
    for (std::size_t kind = 0; kind < kKinds.size(); ++kind) ShowUnits(kind);
  }
  EnableLists();
  SetDirty(true);  // the converter may have the units of an attempt in between
}

voskSurveyUOMType UnitPage::TypeOf(std::size_t kind) const {
  return kind == kPositions && angles_ ? voskSurveyUOMGCSCoordinate : kKinds[kind].type;
}

int UnitPage::UsualRounding(std::size_t kind) const {
  return kind == kPositions && angles_ ? kMostAngleDecimals : kUsual;
}

// Those that the format can write, or all, if it doesn't mind.
void UnitPage::ReadUnits(std::size_t kind) {
  Lists& lists = lists_[kind];
  com::Ref<ISurveyFormat> format;
  // Positions in a system that is neither geographic nor projected: the format's list is passed
  // over and the lengths of the unit environment are offered instead.
  const bool unknown = kind == kPositions && !angles_ && !reference_.As<IHostProjectedCoordinateSystem>();
  lists.offered.clear();
  lists.units.clear();
  if (converter_) converter_->get_SurveyFormat(format.Out());
  const auto add = [&](const com::Ref<IUnitbase>& unit, int rounding) {
    // units must match offered index by index. It grows when OfferPair has added an entry, and
    // stays as it is when the pair merely brought another rounding for a name already there.
    OfferPair(NameOfUnit(unit), rounding, &lists.offered);
    if (lists.units.size() < lists.offered.size()) lists.units.push_back(unit);
  };
  if (const auto supported = unknown ? nullptr : format.As<IEnumSupportedUnits>()) {
    voskSurveyUOMType type;
    com::Ref<IUnitbase> unit;
    int32_t precision = 0;
    supported->Reset();
    while (supported->NextSupportedUnit(&type, unit.Out(), &precision) == S_OK && unit) {
      // The enumerator returns a type with its unit, so those of the other kinds are dropped here.
      if (type == TypeOf(kind)) add(unit, precision);
    }
  }
  // Without an entry so far, the environment's lengths or angles are offered, combined with the
  // roundings of AllRoundings.
  if (!lists.offered.empty()) return;
  com::Ref<IUnitbaseEnvironment> environment;
  com::Ref<IEnumUnitbase> all;
  const bool angles = kind == kPositions ? angles_ : kKinds[kind].type == voskSurveyUOMAngle;
  if (FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &environment)) ||
      FAILED(environment->get_Unitbases(com::String(angles ? u"Angle" : u"Length").get(), all.Out()))) {
    return;
  }
  for (com::Ref<IUnitbase> unit; all->Next(unit.Out()) == S_OK && unit;) {
    for (const int rounding : AllRoundings(kind == kPositions && angles_)) add(unit, rounding);
  }
}

// Lengths as in the export's system, angles in degrees. Factors tell units apart, names differ.
std::size_t UnitPage::UsualUnit(std::size_t kind) const {
  const std::vector<com::Ref<IUnitbase>>& units = lists_[kind].units;
  com::Ref<IUnitbase> wanted;
  if (kKinds[kind].type == voskSurveyUOMAngle) {
    common::CreatePredefinedUnit(voskSurveySRSurveyAngleDegree, &wanted);
  } else {
    // In a geographic system the reference's unit is an angle, which is no use for distances, so
    // these fall back to metres.
    if (kind == kPositions || !angles_) common::CreateUnitOfMeasureReference(reference_, false, &wanted);
    if (!wanted) common::CreatePredefinedUnit(voskSurveySRLengthMeter, &wanted);
  }
  double least = kBetweenFeet;  // a format may know one kind of foot alone
  std::size_t usual = 0;
  for (std::size_t i = 0; i < units.size(); ++i) {
    // The ratio closest to 1 wins, and the first among equals. A unit that can't be compared gets
    // 0, hence a difference of 1. The international and the US survey foot differ by about
    // 0.000002, so an exact match (difference 0) still replaces the other foot when it comes later
    // in the list. With nothing nearer than kBetweenFeet the result is row 0.
    const double difference = std::fabs(common::UnitRatio(units[i], wanted).value_or(0) - 1);
    if (difference >= least) continue;
    least = difference;
    usual = i;
  }
  return usual;
}

// Another kind of foot than the system's counts as none: far from the origin they are several feet apart,
// which nobody sees in the file.
std::u16string UnitPage::ChosenUnit(std::size_t kind) const {
  const Lists& lists = lists_[kind];
  // Once chosen is set, it hides the remembered name, even when it is empty.
  const auto found =
      std::ranges::find(lists.offered, lists.chosen.value_or(lists.remembered.name), &OfferedUnit::name);
  if (found == lists.offered.end()) return {};
  // Compares with lists.usual, so UsualUnit must have run for the same list. At 2,000,000 feet
  // from the origin the two kinds of foot are already about 4 feet apart.
  const auto ratio = common::UnitRatio(lists.units[found - lists.offered.begin()], lists.units[lists.usual]);
  return std::fabs(ratio.value_or(0) - 1) < kBetweenFeet ? std::u16string() : found->name;
}

// What stays as it was proposed says nothing about other systems. But an earlier version's unit counts as
// chosen only until it is the system's own.
void UnitPage::TakeChoice(std::size_t kind) {
  Lists& lists = lists_[kind];
  const int selected = ui::Choices(Item(kKinds[kind].unitList)).Selected();
  const auto unit = static_cast<std::size_t>(selected);
  const bool isUsual = unit == lists.usual;
  // Say row 0 is both usual and proposed. Selecting row 2 stores its name and makes 2 the proposed
  // row; going back to 0 then differs from 2 and stores an empty choice. With nothing selected,
  // the negative row is turned away here before it serves as an index.
  if (selected < 0 || (unit == lists.proposed && (lists.chosen || !isUsual))) return;
  lists.chosen = isUsual ? std::u16string() : lists.offered[unit].name;
  lists.proposed = unit;
}

void UnitPage::ShowUnits(std::size_t kind) {
  Lists& lists = lists_[kind];
  ui::Choices units(Item(kKinds[kind].unitList));
  // Has to come before the clearing and before ReadUnits: it takes the selected row and looks it
  // up in the offers of the previous system.
  TakeChoice(kind);
  units.Clear();
  ui::Choices(Item(kKinds[kind].roundingList)).Clear();
  if (!converter_) return;
  ReadUnits(kind);
  // Empty boxes have no selected row, and Write and Remember skip such a kind.
  if (lists.offered.empty()) return;
  // Rows of the box serve as indexes into offered and units, so they are added in the same order.
  for (const OfferedUnit& unit : lists.offered) units.Add(unit.name);
  lists.usual = UsualUnit(kind);
  const ProposedUnit proposed = Propose(lists.offered, ChosenUnit(kind), lists.remembered, lists.usual,
                                        kind == kPositions, UsualRounding(kind));
  lists.proposed = proposed.unit;
  units.Select(static_cast<int>(proposed.unit));
  ShowRoundings(kind, proposed.rounding);
}

// `chosen` is a position among the unit's roundings, not a number of decimals. The decimals go
// along as the data of the row, where OnCommand, Write and Remember read them.
void UnitPage::ShowRoundings(std::size_t kind, std::size_t chosen) {
  const int unit = ui::Choices(Item(kKinds[kind].unitList)).Selected();
  ui::Choices roundings(Item(kKinds[kind].roundingList));
  roundings.Clear();
  if (unit < 0) return;
  for (const int rounding : lists_[kind].offered[unit].roundings)
    roundings.Add(RoundingText(rounding), rounding);
  roundings.Select(static_cast<int>(chosen));
}

// This decides more than the looks: Remember leaves out a kind whose unit box is disabled here.
void UnitPage::EnableLists() {
  const bool points = ui::IsChecked(Item(IDC_EXPORT_POINTS));
  const bool measurements = ui::IsChecked(Item(IDC_EXPORT_MEASUREMENTS));
  for (const int id :
       {IDC_CURRENT_COORDINATE, IDC_ALL_COORDINATES, IDC_COORDINATE_UNIT, IDC_COORDINATE_ROUNDING})
    ui::EnableWindow(Item(id), points);
  for (const int id : {IDC_DISTANCE_UNIT, IDC_DISTANCE_ROUNDING, IDC_ANGLE_UNIT, IDC_ANGLE_ROUNDING})
    ui::EnableWindow(Item(id), measurements);
}

void UnitPage::OnCommand(int id, int code) {
  if (code != ui::BN_CLICKED && code != ui::CBN_SELCHANGE) return;
  for (std::size_t kind = 0; kind < kKinds.size(); ++kind) {
    Lists& lists = lists_[kind];
    const int unit = ui::Choices(Item(kKinds[kind].unitList)).Selected();
    const bool isUnit = id == kKinds[kind].unitList;
    if (unit < 0 || (!isUnit && id != kKinds[kind].roundingList)) continue;
    const int usual = UsualRounding(kind);
    // After a change of unit the rounding box still shows the rows of the former one, so its value
    // is read before ShowRoundings refills the box. ProposeRounding gets it as the rounding to go
    // by for the new unit.
    const auto shown = static_cast<int>(ui::Choices(Item(kKinds[kind].roundingList)).SelectedData(usual));
    lists.remembered = {lists.offered[unit].name, shown};
    if (isUnit) ShowRoundings(kind, ProposeRounding(lists.offered[unit].roundings, shown, usual));
  }
  EnableLists();
  SetDirty(true);
}

void UnitPage::Write() {
  const bool all = ui::IsChecked(Item(IDC_ALL_COORDINATES));
  const int data = (ui::IsChecked(Item(IDC_EXPORT_POINTS)) ? voskSurveyExportPointData : 0) |
                   (ui::IsChecked(Item(IDC_EXPORT_MEASUREMENTS)) ? voskSurveyExportMeasurementData : 0);
  definition()->put_ExportedCoordType(all ? voskSurveyExportedCoordAll : voskSurveyExportedCoordCurrent);
  if (const auto definition2 = com::Query<IDataExchangeDef2>(definition()))
    definition2->put_ExportDataType(static_cast<voskSurveyExportDataType>(data));
  // Kinds whose data isn't exported are written as well, as long as both boxes have a selection.
  for (std::size_t kind = 0; kind < kKinds.size(); ++kind) {
    const int unit = ui::Choices(Item(kKinds[kind].unitList)).Selected();
    const ui::Choices roundings(Item(kKinds[kind].roundingList));
    if (unit < 0 || roundings.Selected() < 0) continue;
    definition()->SetUnit(TypeOf(kind), lists_[kind].units[unit],
                          static_cast<int32_t>(roundings.SelectedData()));
  }
}

// The definition always has some data to export: it would keep what was checked before.
bool UnitPage::MayGoOn() {
  if (ui::IsChecked(Item(IDC_EXPORT_POINTS)) || ui::IsChecked(Item(IDC_EXPORT_MEASUREMENTS))) return true;
  Warn(IDS_NOTHING_CHECKED);
  return false;
}

// Without a window nothing has been chosen here, which counts as success. If Write or Remember
// throws, the page stays dirty.
HRESULT UnitPage::Apply() {
  if (!definition() || !hwnd()) return S_OK;
  return com::Guard([&] {
    Write();
    Remember();
    SetDirty(false);
  });
}

// Units of data that weren't exported are only proposed for this system.
void UnitPage::Remember() {
  const os::RegistryKey settings(HKEY_LOCAL_MACHINE, kSettings);
  for (std::size_t kind = 0; kind < kKinds.size(); ++kind) {
    if (!ui::IsWindowEnabled(Item(kKinds[kind].unitList))) continue;
    const int unit = ui::Choices(Item(kKinds[kind].unitList)).Selected();
    const ui::Choices roundings(Item(kKinds[kind].roundingList));
    if (unit < 0 || roundings.Selected() < 0) continue;
    TakeChoice(kind);
    common::RegWriteObject(settings, kKinds[kind].unitValue, lists_[kind].units[unit]);
    common::RegWriteDWORD(settings, kKinds[kind].roundingValue,
                          static_cast<int32_t>(roundings.SelectedData()));
    // Unset means that a proposal other than the system's own unit was left alone and no choice
    // had been stored before. Nothing is written then, so the next Open falls back to the
    // remembered name again.
    if (const auto& chosen = lists_[kind].chosen) {
      common::RegWriteString(settings, kKinds[kind].chosenValue, *chosen);
    }
  }
}

}  // namespace transferdesk
