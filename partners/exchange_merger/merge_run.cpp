/*
 * Gives the steps of a merge their shared helpers: asking whether to go on, moving the progress
 * bar, and reading names, dates and distances. Progress goes through the host's cancel tracker;
 * where that hands out no progressor, nothing is shown and the work continues. The readers answer
 * trouble with an empty value or false, so callers test the value and not a result code. Nothing
 * here writes to the survey.
 */
#include "exchange_merger/merge_run.h"

#include <set>

#include "com/answer.h"
#include "com/variant.h"
#include "common/map/ground_measure.h"
#include "common/values/coordinate_mean.h"
#include "common/values/values.h"
#include "exchange_merger/sets/set_fields.h"
#include "os/text.h"

namespace exchange {
namespace {

class QuietTracker final : public com::Object<QuietTracker, IHostCancelTracker> {
 public:
  HRESULT FinalConstruct(IHostCancelTracker* tracker) {
    tracker_ = tracker;
    return S_OK;
  }
  HRESULT Continue(VARIANT_BOOL* Continue) override { return tracker_->Continue(Continue); }
  HRESULT Cancel() override { return tracker_->Cancel(); }
  // With a null progressor BarOf finds no bar, so a nested part can't reset the one of the step
  // around it.
  HRESULT get_Progressor(IUnknown** Progressor) override { return com::Answer(nullptr, Progressor); }
  HRESULT putref_Progressor(IUnknown*) override { return E_NOTIMPL; }

 private:
  com::Borrowed<IHostCancelTracker> tracker_;
};

com::Ref<IHostStepProgressor> BarOf(IHostCancelTracker* tracker) {
  com::Ref<IUnknown> progressor;
  return SUCCEEDED(tracker->get_Progressor(progressor.Out())) ? progressor.As<IHostStepProgressor>()
                                                              : nullptr;
}

}  // namespace

com::Ref<IHostCancelTracker> WithoutProgress(IHostCancelTracker* tracker) {
  return com::Make<QuietTracker>(tracker);
}

HRESULT MergeRun::GoOn() const {
  VARIANT_BOOL goesOn = VARIANT_FALSE;
  // A tracker that fails counts as cancelled, and Explain in merger.cpp reports E_ABORT that way.
  return SUCCEEDED(tracker->Continue(&goesOn)) && goesOn ? S_OK : E_ABORT;
}

void MergeRun::Show(std::u16string_view message) const {
  const auto bar = BarOf(tracker);
  if (!bar) return;
  bar->put_MinRange(0);
  bar->put_MaxRange(100);
  bar->put_StepValue(0);
  bar->put_Position(0);
  bar->put_Message(com::String(message).get());
}

void MergeRun::Show(std::size_t done, std::size_t all) const {
  // Whole percent, rounded down: 3 of 8 gives 37. The test of `all` keeps an empty step from
  // dividing by 0.
  if (const auto bar = BarOf(tracker); bar && all > 0)
    bar->put_Position(static_cast<int32_t>(100 * done / all));
}

std::u16string ListNames(const std::vector<std::u16string>& names, std::size_t most) {
  std::u16string list;
  std::set<std::u16string_view> known;
  for (const std::u16string& name : names) {
    if (!known.insert(name).second) continue;
    // Tested after the insert, so it takes one more distinct name to cut the list: with `most` at
    // 2, A, A, B lists both names, and a C after them gives "and others".
    if (known.size() > most) return list + u" and others";
    list += (list.empty() ? u"\"" : u", \"") + name + u'"';
  }
  return list;
}

std::u16string NameOf(IDXDataObject* point) {
  com::Variant name;
  if (point) point->get_Value(kPointName, name.Out());
  return std::u16string(os::Trim(name.Text()));
}

bool IsUsed(ISurveyObject* object, voskSurveyObjectType by) {
  com::Ref<IEnumSurveyObject> users;
  com::Ref<ISurveyObject> first;
  // One user is enough, so the rest aren't fetched. A failed query counts as unused.
  return object && SUCCEEDED(object->get_RelObjects(by, voskSurveyAllRoles, users.Out())) && users &&
         users->Next(first.Out()) == S_OK;
}

bool HasPlace(IKVPoint* point) {
  com::Variant easting;
  return point && SUCCEEDED(point->get_Easting(easting.Out())) && !common::IsMissing(easting);
}

// The second position is projected into the reference of the first, since eastings and northings
// of two systems can't be subtracted from each other.
std::optional<double> MetresBetween(ISurveyCoordinate* a, ISurveyCoordinate* b) {
  common::GroundMeasure ground;
  common::CoordinateValues from, to;
  com::Ref<IHostSpatialReference> reference, other;
  if (!a || !b || FAILED(a->get_SpatialReference(reference.Out())) ||
      FAILED(b->get_SpatialReference(other.Out())) || FAILED(common::ReadCoordinate(a, &from)) ||
      FAILED(common::ReadCoordinate(b, &to)) || FAILED(common::ProjectCoordinate(other, reference, &to)) ||
      !from.easting || !from.northing || !to.easting || !to.northing)
    return {};
  common::GetGroundMeasure(reference, &ground);
  return ground.Distance(*from.easting, *from.northing, *to.easting, *to.northing);
}

com::Variant ReadDate(IDXDataObject* object, int32_t field) {
  com::Variant value;
  // A failed read and any type but a double both end as VT_NULL.
  if (FAILED(object->get_Value(field, value.Out())) || value.vt != VT_R8) return com::Variant::Null();
  return com::Variant::Date(value.dblVal);
}

}  // namespace exchange
