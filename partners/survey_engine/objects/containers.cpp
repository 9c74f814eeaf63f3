/*
 * Implements the lists of measurements and setups that callers fill and the computations read.
 * Both containers share the index helpers, in which -1 means the end for inserting alone; reading
 * and removing need an index that exists. A selection by role copies the matching entries into an
 * enumeration of its own.
 */
#include "survey_engine/objects/containers.h"
#include "com/answer.h"

#include <utility>

namespace survey_engine {

namespace {

// Holds its own copies of the entries, and with them references to the objects. Removing something
// from the container neither shortens nor breaks an enumeration that is under way.
class MeasurementEnumeration final : public com::Object<MeasurementEnumeration, IEnumMeasurement> {
 public:
  HRESULT FinalConstruct(std::vector<MeasurementEntry> entries) {
    entries_ = std::move(entries);
    return S_OK;
  }
  HRESULT Next(IUnknown** measurement, int32_t* role, ISurveyCoordinate** target,
               int32_t* targetRole) override {
    // Only the measurement is required; the other three may be null when the caller doesn't want
    // them.
    if (!measurement) return E_POINTER;
    *measurement = nullptr;
    if (target) *target = nullptr;
    // At the end both objects are null and the two roles keep what the caller had in them. Further
    // calls give S_FALSE again until `Reset`.
    if (at_ == entries_.size()) return S_FALSE;
    const MeasurementEntry& entry = entries_[at_++];
    if (role) *role = entry.role;
    // The result isn't looked at, since a missing target must not fail the call.
    if (target) entry.target.CopyTo(target);
    if (targetRole) *targetRole = entry.targetRole;
    return entry.measurement.CopyTo(measurement);
  }
  HRESULT Reset() override {
    at_ = 0;
    return S_OK;
  }

 private:
  std::vector<MeasurementEntry> entries_;
  std::size_t at_ = 0;
};

template <class T>
bool Holds(const std::vector<T>& items, int32_t index) {
  // With three items 0 to 2 hold, while -1 and 3 don't.
  return index >= 0 && static_cast<std::size_t>(index) < items.size();
}

template <class T>
HRESULT InsertAt(std::vector<T>* items, int32_t index, T item) {
  // An index equal to the size appends just as -1 does: with three items, -1 and 3 both put the
  // new one at the end, and 4 is refused.
  if (index < -1 || index > static_cast<int32_t>(items->size())) return E_INVALIDARG;
  // The vector may have to grow, and an exception must not leave through the interface.
  return com::Guard(
      [&] { items->insert(index < 0 ? items->end() : items->begin() + index, std::move(item)); });
}

template <class T>
HRESULT RemoveAt(std::vector<T>* items, int32_t index) {
  if (!Holds(*items, index)) return E_INVALIDARG;
  // The items behind it move down by one, so positions that a caller has noted for them no longer
  // fit.
  items->erase(items->begin() + index);
  return S_OK;
}

template <class T>
HRESULT CountOf(const std::vector<T>& items, int32_t* count) {
  return com::Answer(static_cast<int32_t>(items.size()), count);
}

}  // namespace

HRESULT MeasurementContainer::get_Count(int32_t* count) { return CountOf(entries_, count); }

HRESULT MeasurementContainer::get_TargetCoordinatesByRole(int32_t role, IEnumMeasurement** measurements) {
  return EntriesOf(&MeasurementEntry::targetRole, role, measurements);
}

HRESULT MeasurementContainer::get_MeasurementsByRole(int32_t role, IEnumMeasurement** measurements) {
  return EntriesOf(&MeasurementEntry::role, role, measurements);
}

// Both selections by role end here; the member pointer says which of an entry's two roles is
// compared. The order of the container is kept, and no match gives an empty enumeration, not an
// error.
HRESULT MeasurementContainer::EntriesOf(int32_t MeasurementEntry::*role, int32_t value,
                                        IEnumMeasurement** measurements) {
  if (!measurements) return E_POINTER;
  *measurements = nullptr;
  return com::Guard([&]() -> HRESULT {
    std::vector<MeasurementEntry> found;
    for (const MeasurementEntry& entry : entries_) {
      if (entry.*role == value) found.push_back(entry);
    }
    com::Ref<MeasurementEnumeration> enumeration;
    RETURN_IF_FAILED(com::Create(&enumeration, std::move(found)));
    return enumeration.CopyTo(measurements);
  });
}

HRESULT MeasurementContainer::GetTargetCoordinate(int32_t index, ISurveyCoordinate** target, int32_t* role) {
  if (!target) return E_POINTER;
  *target = nullptr;
  if (!Holds(entries_, index)) return E_INVALIDARG;
  if (role) *role = entries_[index].targetRole;
  return entries_[index].target.CopyTo(target);
}

HRESULT MeasurementContainer::GetMeasurement(int32_t index, IUnknown** measurement, int32_t* role) {
  if (!measurement) return E_POINTER;
  *measurement = nullptr;
  if (!Holds(entries_, index)) return E_INVALIDARG;
  if (role) *role = entries_[index].role;
  return entries_[index].measurement.CopyTo(measurement);
}

HRESULT MeasurementContainer::Insert(int32_t index, IUnknown* measurement, int32_t role,
                                     ISurveyCoordinate* target, int32_t targetRole) {
  // The measurement is required because the computations query it untested. The target may be
  // null.
  if (!measurement) return E_INVALIDARG;
  return InsertAt(&entries_, index, {measurement, role, target, targetRole});
}

HRESULT MeasurementContainer::Remove(int32_t index) { return RemoveAt(&entries_, index); }

HRESULT PointSetup::SetSetup(IInstrumentSetup* setup, int32_t role) {
  setup_ = setup;
  setupRole_ = role;
  return S_OK;
}

// The role is written whether or not there is a setup, and is 0 until one has been set. A caller
// that doesn't want it passes null, as `Input::ReadSetup` does.
HRESULT PointSetup::GetSetup(IInstrumentSetup** setup, int32_t* role) {
  if (role) *role = setupRole_;
  return setup_.CopyTo(setup);
}

HRESULT PointSetup::SetCoordinate(ISurveyCoordinate* coordinate, int32_t role) {
  coordinate_ = coordinate;
  coordinateRole_ = role;
  return S_OK;
}

HRESULT PointSetup::GetCoordinate(ISurveyCoordinate** coordinate, int32_t* role) {
  if (role) *role = coordinateRole_;
  return coordinate_.CopyTo(coordinate);
}

HRESULT PointSetup::put_Measurements(IMeasurementContainer* measurements) {
  measurements_ = measurements;
  return S_OK;
}

HRESULT PointSetup::get_Measurements(IMeasurementContainer** measurements) {
  return measurements_.CopyTo(measurements);
}

HRESULT PointSetupContainer::get_PointSetup(int32_t index, IPointSetup** setup) {
  if (!setup) return E_POINTER;
  *setup = nullptr;
  return Holds(setups_, index) ? setups_[index].CopyTo(setup) : E_INVALIDARG;
}

HRESULT PointSetupContainer::get_Count(int32_t* count) { return CountOf(setups_, count); }

HRESULT PointSetupContainer::Insert(int32_t index, IPointSetup* setup) {
  // Null is refused on the way in, because `Input::ReadSetup` calls the setups that it gets
  // without testing them.
  return setup ? InsertAt(&setups_, index, com::Ref(setup)) : E_INVALIDARG;
}

HRESULT PointSetupContainer::Remove(int32_t index) { return RemoveAt(&setups_, index); }

}  // namespace survey_engine
