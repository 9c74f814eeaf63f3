/*
 * Runs a network adjustment from the settings in the row and judges its outcome. NewMethod
 * prepares the method, TakeMethodResults copies its figures to data_.figures, and Check compares
 * test values with the critical values among them, so the figures must be there first. Archive
 * fixes the order in which results stand in the row. The figures are answered from the loaded
 * results, while rejected coordinates and measurements are asked of the method itself and fail
 * when there is none.
 */
#include "stationwork/computations/adjustment.h"

#include <cmath>

#include "common/values/filled_text.h"
#include "os/numbers.h"
#include "os/resources.h"
#include "stationwork/resource_ids.h"

namespace stationwork {

namespace {

// A test without a critical value can't be passed.
bool Exceeds(const com::Variant& value, const com::Variant& critical) {
  double number = 0;
  // Decided before the value is looked at, so without a critical value even an empty value counts
  // as exceeding.
  if (critical.vt != VT_R8) return true;
  // The sign doesn't matter and equality passes: with a critical value of 3.29, -3.5 exceeds and
  // 3.29 doesn't. A value that is no number doesn't exceed.
  return SUCCEEDED(common::ToDouble(value, &number)) && std::abs(number) > critical.dblVal;
}

// Clears the output before anything can fail, so a caller finds zero or null with each error but
// E_POINTER. `ask` runs only with a statistics object.
template <class I, class Out>
HRESULT Ask(const com::Ref<IAdjustmentStatistics>& statistics, Out* out, I ask) {
  if (!out) return E_POINTER;
  *out = {};
  return statistics ? ask(statistics.get()) : E_FAIL;
}

}  // namespace

// Throws when the method can't be created, the settings can't be read or an interface is missing,
// so a caller gets a method that takes all groups of settings.
com::Ref<IComputationMethod> AdjustmentRun::NewMethod() {
  using V = AdjustmentValues;
  com::Ref<IAdjustmentMethod> method;
  com::ThrowIfFailed(com::CreateObject(CLSID_AdjustmentMethod, &method));
  StoredRecord<V> stored;
  V settings;
  stored.Bind(self_, voskSurveyAdjustmentSettings);
  com::ThrowIfFailed(stored.Read(&settings));
  // The row holds the choice as a 16-bit integer. An empty field, or one of another type, gives
  // the free network.
  const com::Variant chosen = FieldOf(voskSurveyAdjustmentComputMethod);
  com::ThrowIfFailed(method->put_Method(chosen.vt == VT_I2
                                            ? static_cast<voskSurveyAdjustmentComputationMethod>(chosen.iVal)
                                            : voskSurveyAdjCompFreeNetwork));
  // Setups and sights below are further interfaces of the same method object. One that it lacks
  // ends the run here instead of leaving its standard deviations unset.
  const auto put = [&](auto object, auto property, int value) {
    if (!object) throw com::Failure(E_FAIL);
    (object.get()->*property)(settings.values[value]);
  };
  using Setups = IStdDevInstrumentSetup;
  using Sights = IStdDevPolarMeasurement;
  const auto setups = method.As<Setups>();
  const auto sights = method.As<Sights>();
  put(setups, &Setups::put_StdDevCentering, V::kSetupCentring);
  put(setups, &Setups::put_StdDevInstrumentHeight, V::kInstrumentHeight);
  put(sights, &Sights::put_StdDevTgtCentering, V::kTargetCentring);
  put(sights, &Sights::put_StdDevRodHeight, V::kRodHeight);
  put(sights, &Sights::put_AbsStdDevHzAngle, V::kHzAngle);
  put(sights, &Sights::put_AbsStdDevVAngle, V::kVAngle);
  put(sights, &Sights::put_AbsStdDevSlopeDistance, V::kDistance);
  put(sights, &Sights::put_RelStdDevSlopeDistance, V::kDistancePpm);
  put(method, &IAdjustmentMethod::put_ReliabilityAlpha, V::kAlpha);
  put(method, &IAdjustmentMethod::put_QualityBeta, V::kBeta);
  return method;
}

// Copies the figures, since the row keeps them beyond the life of the method. A method without
// statistics is no adjustment and throws.
void AdjustmentRun::TakeMethodResults(IComputationMethod* method) {
  const auto statistics = com::Query<IAdjustmentStatistics>(method);
  if (!statistics) throw com::Failure(E_UNEXPECTED);
  statistics->get_ModelTestValue(data_.figures[kModelTest].Out());
  statistics->get_Redundancy(data_.figures[kRedundancy].Out());
  statistics->get_Alpha1D(data_.figures[kAlpha1D].Out());
  statistics->get_Alpha2D(data_.figures[kAlpha2D].Out());
  statistics->get_Alpha3D(data_.figures[kAlpha3D].Out());
  // The test's number is its offset from kCritical, the same sum that Check, ExcessOf and
  // get_CriticalValue use to find it again.
  for (int test = voskSurveyAdjustmentModelTest; test <= voskSurveyAdjustmentWTest; ++test) {
    statistics->get_CriticalValue(static_cast<voskSurveyAdjustmentTestMethod>(test),
                                  data_.figures[kCritical + test].Out());
  }
}

// Messages come in a fixed order: the global test, the worst sight, the counts of suspicious
// points and measurements, then each sight that fails a W-test. The global test is reported only
// if the row asks for it.
void AdjustmentRun::Check() {
  const com::Variant checksModel = FieldOf(voskSurveyAdjustmentCheckCriticalValue);
  if (checksModel.vt == VT_I2 && checksModel.iVal != 0 &&
      Exceeds(data_.figures[kModelTest], data_.figures[kCritical + voskSurveyAdjustmentModelTest])) {
    AddLimitError(os::Text(IDS_COMPUTATION), IDS_GLOBAL_TEST);
  }
  // One wrong measurement makes many look wrong, but none as much as itself.
  double most = 0;
  std::u16string worst;
  for (const Station& station : data_.stations) {
    for (const Sight& sight : station.sights) {
      const double excess = ExcessOf(sight);
      // Starting from 0, this skips sights that pass, and of equals the first stays. Excesses of
      // 4.1, 6.3 and 5.0 name the second sight.
      if (excess <= most) continue;
      most = excess;
      worst =
          common::FilledText(IDS_FITS_WORST, {NameOf(data_.PlaceOf(station)), NameOf(data_.PlaceOf(sight))});
    }
  }
  if (!worst.empty()) AddError(worst);
  CheckCount(IDS_SUSPICIOUS_POINTS, &IAdjustmentStatistics::get_NumRejectedCoordinates);
  CheckCount(IDS_SUSPICIOUS_MEASUREMENTS, &IAdjustmentStatistics::get_NumRejectedMeasurements);
  for (const Station& station : data_.stations) {
    for (const Sight& sight : station.sights) {
      // A second pass, so that the worst sight is named ahead of the full list, in which it
      // appears again.
      if (ExcessOf(sight) > 0)
        AddLimitError(common::FilledText(IDS_MEASUREMENT_TO, {NameOf(data_.PlaceOf(sight))}), IDS_W_TEST);
    }
  }
}

// Needs a method with statistics in data_, as the pointer is used unchecked. A failed call or a
// count of 0 adds no message.
void AdjustmentRun::CheckCount(int text, HRESULT (IAdjustmentStatistics::*get)(int32_t*)) {
  int32_t count = 0;
  if (FAILED((Statistics().get()->*get)(&count)) || count <= 0) return;
  AddError(common::FilledText(text, {os::Text(IDS_COMPUTATION), os::Digits(count)}));
}

// The largest of its W-tests that isn't passed; 0: all are.
double AdjustmentRun::ExcessOf(const Sight& sight) const {
  using I = IWTestPolarMeasurement;
  const auto tests = sight.results.As<I>();
  double most = 0;
  // A sight whose results have no W-tests counts as passed.
  if (!tests) return 0;
  for (const auto get :
       {&I::get_WTestHzAngle, &I::get_WTestVAngle, &I::get_WTestSlopeDistance, &I::get_WTestRodHeight}) {
    com::Variant value;
    double number = 0;
    // Exceeds says yes to anything when the critical value is missing, so the conversion is
    // checked once more before the number is used. With a critical value of 3.29, tests of 2.0,
    // -4.5 and 3.6 give 4.5.
    if (SUCCEEDED((tests.get()->*get)(&value)) &&
        Exceeds(value, data_.figures[kCritical + voskSurveyAdjustmentWTest]) &&
        SUCCEEDED(common::ToDouble(value, &number)))
      most = std::max(most, std::abs(number));
  }
  return most;
}

//   ... | method | i32 count | per station: residuals of its place, i32 count of sights, per sight: i32
//   measurement ID, four w-tests, t-test, residuals by their names, i32 role of the target, residuals of a
//   new target | figures
void AdjustmentRun::Archive(ResultsArchive* archive) {
  using T = IWTestPolarMeasurement;
  using R = IResidualPolarMeasurement;
  // Each figure passes its getter together with its putter, so one list of calls can serve both
  // directions. The order of the calls is the format: moving one makes stored rows unreadable.
  const auto record = [&](const Sight& sight) {
    const auto tests = sight.results.As<T>();
    const auto value = sight.results.As<IAdjustmentValueTTest>();
    const auto residuals = sight.results.As<R>();
    archive->Figure(tests.get(), &T::get_WTestHzAngle, &T::put_WTestHzAngle);
    archive->Figure(tests.get(), &T::get_WTestVAngle, &T::put_WTestVAngle);
    archive->Figure(tests.get(), &T::get_WTestSlopeDistance, &T::put_WTestSlopeDistance);
    archive->Figure(tests.get(), &T::get_WTestRodHeight, &T::put_WTestRodHeight);
    archive->Figure(value.get(), &IAdjustmentValueTTest::get_TTestValue,
                    &IAdjustmentValueTTest::put_TTestValue);
    archive->Figure(residuals.get(), &R::get_ResidualHeightDiff, &R::put_ResidualHeightDiff);
    archive->Figure(residuals.get(), &R::get_ResidualHorizontalDist, &R::put_ResidualHorizontalDist);
    archive->Figure(residuals.get(), &R::get_ResidualHzAngle, &R::put_ResidualHzAngle);
    archive->Figure(residuals.get(), &R::get_ResidualRodHeight, &R::put_ResidualRodHeight);
    archive->Figure(residuals.get(), &R::get_ResidualSlopeDistance, &R::put_ResidualSlopeDistance);
    archive->Figure(residuals.get(), &R::get_ResidualVAngle, &R::put_ResidualVAngle);
    // The role stands ahead of the residuals because it decides whether they follow.
    archive->Fixed(static_cast<std::size_t>(sight.pointRole));
    if (sight.pointRole == voskSurveyComputationRoleNewPoint) ArchiveResiduals(archive, data_.PlaceOf(sight));
  };
  archive->Setting(FieldOf(voskSurveyAdjustmentComputMethod));
  archive->Fixed(data_.stations.size());
  for (const Station& station : data_.stations) {
    ArchiveResiduals(archive, data_.PlaceOf(station));
    // Only sights with the network role are archived.
    ArchiveSights(archive, station, voskSurveyMeasurementRoleNetwork, record);
  }
  // Goes by the order of Figure: first the five single figures, then the critical values from test
  // 1 on.
  for (int figure = 0; figure < kFigures; ++figure) {
    if (figure != kCritical) archive->Value(&data_.figures[figure]);  // no test has the number 0
  }
}

// Answers S_FALSE with an empty value when no results can be loaded. The index isn't checked here,
// so callers must keep it below kFigures.
HRESULT AdjustmentRun::GetFigure(int figure, VARIANT* out) {
  if (!out) return E_POINTER;
  *out = VARIANT();
  return Load() == S_OK ? data_.figures[figure].CopyTo(out) : S_FALSE;
}

HRESULT Adjustment::get_CriticalValue(int32_t AdjustmentMethod, VARIANT* CriticalValue) {
  // The upper bound keeps the index inside the figures, whose last one is the W-test. The unknown
  // test is let through, though TakeMethodResults fills no value for it.
  if (AdjustmentMethod < voskSurveyAdjustmentTestUnknown || AdjustmentMethod > voskSurveyAdjustmentWTest) {
    return E_INVALIDARG;
  }
  return GetFigure(kCritical + AdjustmentMethod, CriticalValue);
}

HRESULT Adjustment::get_NumRejectedCoordinates(int32_t* Count) {
  return Ask(Statistics(), Count, [&](auto* from) { return from->get_NumRejectedCoordinates(Count); });
}

// The index goes to the method unchecked, which decides about its range.
HRESULT Adjustment::get_RejectedCoordinate(int32_t Index, IRejectedCoordinate** RejectedCoordinate) {
  return Ask(Statistics(), RejectedCoordinate,
             [&](auto* from) { return from->get_RejectedCoordinate(Index, RejectedCoordinate); });
}

HRESULT Adjustment::get_NumRejectedMeasurements(int32_t* Count) {
  return Ask(Statistics(), Count, [&](auto* from) { return from->get_NumRejectedMeasurements(Count); });
}

HRESULT Adjustment::get_RejectedMeasurement(int32_t Index, IUnknown** RejectedMeasurement) {
  return Ask(Statistics(), RejectedMeasurement,
             [&](auto* from) { return from->get_RejectedMeasurement(Index, RejectedMeasurement); });
}

}  // namespace stationwork
