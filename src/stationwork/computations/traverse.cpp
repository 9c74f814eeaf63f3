/*
 * Runs a traverse: it chooses the adjustment, fetches figures and orientations from the engine's
 * method, checks the misclosures and archives it all. The figures of the whole lie in
 * data_.figures, where TakeMethodResults, Check, Archive and GetFigure use the same numbers, so
 * their order has to agree everywhere. GetFigure and GetOrientation call Load before they look at
 * data_. Traverse::put_Value drops results when sideshots are switched off.
 */
#include "stationwork/computations/traverse.h"

#include "os/resources.h"
#include "stationwork/computations/related_objects.h"
#include "stationwork/resource_ids.h"

namespace stationwork {

namespace {

// Only a stored 0 counts. An empty field is not switched off in this sense, though StoresSideshots
// says false for it too.
bool IsSwitchedOff(const VARIANT& value) { return value.vt == VT_I2 && value.iVal == 0; }

}  // namespace

bool TraverseRun::StoresSideshots() const {
  const com::Variant sideshots = FieldOf(voskSurveyTraverseComputeTach);
  return sideshots.vt == VT_I2 && sideshots.iVal != 0;
}

// Only a known last point gives something to adjust.
com::Ref<IComputationMethod> TraverseRun::NewMethod() {
  com::Ref<ITraverseMethod> method;
  com::ThrowIfFailed(com::CreateObject(CLSID_TraverseMethod, &method));
  UseDefaultAccuracy(method);
  auto adjustment = voskSurveyTraverseNoAdjustment;
  // Needs at least one station. An open traverse ends here with no adjustment, whatever method has
  // been chosen.
  if (data_.PlaceOf(data_.stations.back()).pointRole == voskSurveyComputationRoleFixedPoint) {
    const com::Variant chosen = FieldOf(voskSurveyTraverseComputMethod);
    // Without a usable choice the misclosure is still computed, but nothing is adjusted by it.
    adjustment = chosen.vt == VT_I2 && chosen.iVal != voskSurveyTraverseMethodUnknown
                     ? static_cast<voskSurveyTraverseComputationMethod>(chosen.iVal)
                     : voskSurveyTraverseMisclosureOnly;
  }
  com::ThrowIfFailed(method->put_Method(adjustment));
  com::ThrowIfFailed(method->put_ComputeSideshots(StoresSideshots() ? VARIANT_TRUE : VARIANT_FALSE));
  return method;
}

void TraverseRun::TakeMethodResults(IComputationMethod* method) {
  using I = ITraverseMethod;
  // The order is that of the enum Figure. The assertion below compares only the number of entries,
  // so two that are swapped would go unnoticed and show up under each other's name.
  static constexpr HRESULT (I::*kGetters[])(double*) = {
      &I::get_AbsoluteSumEasting,   &I::get_AbsoluteSumNorthing, &I::get_TotalSideLength,
      &I::get_MisclosureEast,       &I::get_MisclosureNorth,     &I::get_MisclosureHeight,
      &I::get_MisclosureDistance,   &I::get_MisclosureDirection, &I::get_MisclosureAlong,
      &I::get_MisclosureTransverse, &I::get_MisclosureRatio,     &I::get_AdjustedArea};
  static_assert(std::size(kGetters) == kFigures);
  const auto traverse = com::Query<I>(method);
  for (int i = 0; i < kFigures; ++i) {
    double value = 0;
    // Any answer but S_OK leaves the figure empty, so that a missing one can't be taken for a
    // misclosure of 0.
    data_.figures[i] = (traverse.get()->*kGetters[i])(&value) == S_OK ? com::Variant(value) : com::Variant();
  }
  com::Ref<IEnumTacheometryMethod> setups;
  com::Ref<ITacheometryMethod> setup;
  traverse->get_SetupResults(setups.Out());
  for (Station& station : data_.stations) {
    // Results and stations are paired by position alone. If the list ends early, the stations that
    // remain keep the values they had.
    if (!setups || setups->Next(setup.Out()) != S_OK || !setup) break;
    setup->get_Orientation(station.orientation.Out());
    setup->get_StdDevOrientation(station.deviation.Out());
  }
}

// The names of these limits are the other way round; people know them so.
void TraverseRun::Check() {
  const std::u16string computation = os::Text(IDS_COMPUTATION);
  CheckLimit(data_.figures[kMisclosureAlong], Limits::kLatitude, computation, IDS_LATERAL_MISCLOSURE);
  CheckLimit(data_.figures[kMisclosureTransverse], Limits::kDeparture, computation,
             IDS_LENGTHWISE_MISCLOSURE);
  CheckLimit(data_.figures[kMisclosureDirection], Limits::kAngle, computation, IDS_ANGULAR_MISCLOSURE);
  // The orientations of the single stations are held against a limit only if sideshots are
  // computed with them.
  if (!StoresSideshots()) return;
  for (const Station& station : data_.stations) {
    com::Variant name;
    // The message names the setup instead of the computation, as there is one deviation per
    // station.
    station.setup->get_Value(voskSurveyTacmoSetupName, &name);
    CheckLimit(station.deviation, Limits::kOrientation, name.Text(), IDS_DEVIATION_ORIENTATION);
  }
}

//   ... | method | i32 count | per station: residuals of its place, orientation, its deviation, sights to the
//   neighbours, sights to known points | twelve figures
//   sights: i32 count | per sight: i32 measurement ID, residuals of direction and height
void TraverseRun::Archive(ResultsArchive* archive) {
  using I = IResidualPolarMeasurement;
  const auto sight = [&](const Sight& of) {
    const auto residuals = of.results.As<I>();
    archive->Figure(residuals.get(), &I::get_ResidualHzAngle, &I::put_ResidualHzAngle);
    archive->Figure(residuals.get(), &I::get_ResidualHeightDiff, &I::put_ResidualHeightDiff);
  };
  archive->Setting(FieldOf(voskSurveyTraverseComputMethod));
  archive->Fixed(data_.stations.size());
  // Runs over the stations in data_ when reading as well, so they have to be there before the
  // archive is read.
  for (Station& station : data_.stations) {
    ArchiveResiduals(archive, data_.PlaceOf(station));
    archive->Value(&station.orientation);
    archive->Value(&station.deviation);
    // Legs first, then sights to known points. Sideshots have neither role, so their residuals
    // aren't part of this.
    ArchiveSights(archive, station, voskSurveyMeasurementRoleNetwork, sight);
    ArchiveSights(archive, station, voskSurveyMeasurementRoleOrientation, sight);
  }
  for (int figure = 0; figure < kFigures; ++figure) archive->Value(&data_.figures[figure]);
}

// Every outcome of Load but S_OK becomes S_FALSE with an empty value, whereas GetOrientation hands
// the code on.
HRESULT TraverseRun::GetFigure(Figure figure, VARIANT* out) {
  if (!out) return E_POINTER;
  *out = VARIANT();
  return Load() == S_OK ? data_.figures[figure].CopyTo(out) : S_FALSE;
}

// E_FAIL means that the results are there but the setup is none of their stations.
HRESULT TraverseRun::GetOrientation(ICompositeMeasurement* setup, com::Variant Station::*value,
                                    VARIANT* out) {
  if (!setup) return E_INVALIDARG;
  if (!out) return E_POINTER;
  *out = VARIANT();
  const HRESULT loaded = Load();
  if (loaded != S_OK) return loaded;
  const Station* const station = StationOf(setup);
  return station ? (station->*value).CopyTo(out) : E_FAIL;
}

HRESULT Traverse::put_Value(int32_t Index, VARIANT Value) {
  // Only the change to 0 matters: writing 0 over 0 deletes nothing, writing it over 1 or an empty
  // field does. The old value has to be read before the new one is stored.
  if (Index == voskSurveyTraverseComputeTach && IsSwitchedOff(Value) && !IsSwitchedOff(FieldOf(Index))) {
    // Comes before the value is written, so if the results can't be deleted, the switch stays as
    // it was.
    RETURN_IF_FAILED(DeleteResults(true));
  }
  return row_->put_Value(Index, Value);
}

}  // namespace stationwork
