/*
 * Holds the inputs of a construction in memory and writes them to the database as a chain of edit
 * steps. Reading fills choices, points and numbers from the session's computation; setting changes
 * memory only, until Store is called. Store makes what is missing and ends in Compute, which
 * writes measurements, computation and results and solves. The current choices decide what each
 * measurement and input is, so they have to be settled before anything else is read or written.
 * The first step that is refused ends the chain.
 */
#include "linecraft/tools/construction_store.h"

#include "common/constructions/survey_plane.h"
#include "common/map/ground_measure.h"
#include "common/objects/survey_objects.h"
#include "common/packages/find_class.h"
#include "common/tool_forms/object_edit.h"
#include "common/values/filled_text.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

// Every list gets its full length even when there is nothing to read, because the other methods
// index by the position in the spec without asking. The kept options survive, as the next new
// construction begins with them.
void ConstructionStore::Forget() {
  left_.clear();
  parts_ = {.measurements = std::vector<com::Ref<ISurveyObject>>(spec_.measurements.size()),
            .choices = std::vector<int>(spec_.inputs.size()),
            .points = std::vector<com::Ref<ISurveyObject>>(spec_.inputs.size())};
  numbers_.assign(spec_.inputs.size(), {});
}

// ---- reading

void ConstructionStore::Read() {
  Forget();
  if (!session_->computation) return;
  construction_->Get(session_->computation, &parts_);
  // A new construction takes the option that was shown last, a stored one keeps its own and
  // becomes what is shown last. With 1 kept for an input, a new construction that reads 0 there
  // turns to 1; before anything was kept the map yields 0.
  for (int i = 0; i < std::ssize(spec_.inputs); ++i) {
    if (!spec_.inputs[i].isKept) continue;
    if (IsNew()) parts_.choices[i] = kept_[i];
    kept_[i] = parts_.choices[i];
  }
  // The points are known only as ends of measurements. This comes after the options, since they
  // decide which input an end belongs to and whether a measurement has a second end at all.
  for (std::size_t i = 0; i < spec_.measurements.size(); ++i) {
    const auto segment = parts_.As(i);
    if (!segment) continue;
    ReadPoint(measurement(i).from, &ICOGOSimpleMeas::get_FirstPoint, segment);
    if (LeadsToEnd(measurement(i))) ReadPoint(measurement(i).to, &ICOGOSimpleMeas::get_SecondPoint, segment);
  }
  ReadNumbers();
}

void ConstructionStore::ReadNumbers() {
  for (std::size_t i = 0; i < spec_.inputs.size(); ++i) {
    // A value may be held in several places, but only the first is read; WriteNumbers puts the
    // same value into all of them.
    const InputSpec::Held& held = input(i).held[0];
    com::Variant value;
    numbers_[i] = {};
    if (held.measurement < 0 || !parts_.measurements[held.measurement]) continue;
    // A field that is Null or can't be read leaves the number without a value, which isn't the
    // same as 0.
    if (SUCCEEDED(session_->units.ReadInUserUnit(parts_.measurements[held.measurement], held.field,
                                                 UnitOf(input(i).kind), &value)) &&
        value.vt == VT_R8)
      numbers_[i].value = value.dblVal;
  }
}

void ConstructionStore::ReadPoint(int input, HRESULT (ICOGOSimpleMeas::*get)(ISurveyPoint**),
                                  ICOGOSimpleMeas* segment) {
  if (input < 0) return;
  // Several measurements can share an input. An end without a point therefore must not wipe out
  // what another measurement has already given.
  const com::Ref<ISurveyObject> point = parts_.Read(com::Ref<ICOGOSimpleMeas>(segment), get);
  if (point) parts_.points[input] = point;
}

bool ConstructionStore::LeadsToEnd(const MeasurementSpec& measurement) const {
  // Without an option the second end always counts. Otherwise the option has to agree: where
  // chosen is true, choice 2 leads to the end point and choice 0 doesn't; where it is false, it is
  // the other way round.
  return measurement.option < 0 || (choice(measurement.option) != 0) == measurement.chosen;
}

std::vector<int> ConstructionStore::Results() const {
  std::vector<int> results;
  for (int i = 0; i < std::ssize(spec_.inputs); ++i) {
    // A result counts only once a point has been set for it, so the list is empty as long as
    // nobody has named one.
    if (spec_.inputs[i].kind == InputKind::kResult && point(i)) results.push_back(i);
  }
  return results;
}

// A number doesn't outlive the unit that it was given in.
void ConstructionStore::SetChoice(int input, int choice) {
  // The choices from before are needed for the comparison below: the kind of any input, and so its
  // unit, can depend on the option that changes here.
  const std::vector<int> before = parts_.choices;
  parts_.choices[input] = choice;
  if (spec_.inputs[input].isKept) kept_[input] = choice;
  for (int i = 0; i < std::ssize(numbers_); ++i) {
    if (construction_->Input(i, before).kind != construction_->Input(i, parts_.choices).kind)
      numbers_[i] = {};
  }
}

// ---- storing

bool ConstructionStore::Store(int input) {
  const ConstructionTexts& texts = spec_.texts;
  const auto edit = [&](int step, int caption, const auto& change) {
    return session_->Edit(step, caption, texts.name, change);
  };
  // The failure from reading is handed to Edit as the outcome of a step that changes nothing, so
  // the user hears of it the same way as of any other refused step.
  if (FAILED(parts_.unread))  // storing would take it out of the computation
    return edit(spec_.inputs[input].step, IDS_WARNING,
                [unread = parts_.unread](ISurveyEditorSketch*) { return unread; });
  const std::vector<int> results = Results();
  // Asked before the first step, because the steps below change the state.
  const bool isNewComputation =
      common::GetSurveyObjectPersistState(session_->computation) == common::PersistState::kNew;
  // A point brings no value of its own: simple measurements are stored with the computation then.
  const bool together = isNewComputation && IsPoint(spec_.inputs[input].kind) &&
                        std::ranges::none_of(spec_.measurements, &MeasurementSpec::IsComposite);
  // For a first number the measurements get a step of their own. For a first point without
  // composites this is passed over, and Create makes them within the step that stores the
  // computation.
  if (IsNew() && !together && !edit(texts.storeMeasurements, IDS_WARNING, [&](ISurveyEditorSketch* sketch) {
        return Create(sketch);
      }))
    return false;
  if (isNewComputation &&
      !edit(texts.storeComputation, IDS_WARNING, [&](ISurveyEditorSketch* sketch) -> HRESULT {
        RETURN_IF_FAILED(Create(sketch));
        RETURN_IF_FAILED(construction_->Put(parts_, session_->computation));
        return sketch->StoreObject(session_->computation);
      }))
    return false;
  // Each new result point is stored in its own step before computing, so that a refusal can be
  // told with the caption for that very result, or with the general one where it has none.
  for (const int result : results) {
    if (common::GetSurveyObjectPersistState(point(result)) == common::PersistState::kNew &&
        !edit(spec_.inputs[result].stored,
              spec_.inputs[result].persistFailed ? spec_.inputs[result].persistFailed : texts.persistFailed,
              [&](ISurveyEditorSketch* sketch) { return sketch->StoreObject(point(result)); }))
      return false;
  }
  std::u16string told;
  if (!edit(results.empty() ? spec_.inputs[input].step : texts.compute, IDS_WARNING,
            [&](ISurveyEditorSketch* sketch) { return Compute(sketch, &told); }))
    return false;
  // What the computation has to say goes first; the hint about the map is worked out only when it
  // says nothing.
  session_->owner->Tell(told.empty() ? TellHeldOnMap() : told);
  return true;
}

// Fills only empty slots, so it can be called again at each stage. The type Unknown marks a
// measurement that the current choices don't need.
HRESULT ConstructionStore::Create(ISurveyEditorSketch* sketch) {
  com::Ref<ISimpleMeasurementClass> segments;
  com::Ref<ICompositeMeasurementClass> composites;
  const com::Ref<ISurvey> survey = session_->survey();
  for (std::size_t i = 0; i < spec_.measurements.size(); ++i) {
    const MeasurementSpec& measurement = this->measurement(i);
    com::Ref<ISurveyObject>& object = parts_.measurements[i];
    if (object || measurement.type == voskSurveyCOGOMeasurementUnknown) continue;
    if (measurement.IsComposite()) {
      com::Ref<ICompositeMeasurement> made;
      if (!composites)
        RETURN_IF_FAILED(common::FindPackageClass(session_->computation, voskSurveySOCompositeMeasurement,
                                                  CLSID_COGOCompositeMeasClass, &composites));
      RETURN_IF_FAILED(composites->NewCompositeMeasurement(survey, made.Out()));
      const auto composite = made.As<ICOGOCompositeMeas>();
      if (!composite) return E_UNEXPECTED;
      RETURN_IF_FAILED(composite->put_SubType(measurement.type));
      // In a composite, from and to are positions of measurements, not of inputs. Its two segments
      // have to stand before it in the spec, or their slots would still be empty here.
      RETURN_IF_FAILED(composite->putref_FirstSegment(parts_.As(measurement.from)));
      RETURN_IF_FAILED(composite->putref_SecondSegment(parts_.As(measurement.to)));
      object = made;
    } else {
      com::Ref<ISimpleMeasurement> made;
      if (!segments)
        RETURN_IF_FAILED(common::FindPackageClass(session_->computation, voskSurveySOSimpleMeasurement,
                                                  CLSID_COGOSimpleMeasClass, &segments));
      RETURN_IF_FAILED(segments->NewSimpleMeasurement(survey, made.Out()));
      const auto segment = made.As<ICOGOSimpleMeas>();
      if (!segment) return E_UNEXPECTED;
      RETURN_IF_FAILED(segment->put_SubType(measurement.type));
      object = made;
    }
    RETURN_IF_FAILED(sketch->StoreObject(object));
  }
  return S_OK;
}

// Angles go before their segments.
HRESULT ConstructionStore::DeleteUnneeded(ISurveyEditorSketch* sketch) {
  // Composites stand behind their segments, so counting down meets them first. With three
  // measurements it visits 2, 1 and 0; the test comes before the decrement takes effect, so the
  // unsigned index ends the loop at 0.
  for (std::size_t i = parts_.measurements.size(); i-- > 0;) {
    com::Ref<ISurveyObject>& object = parts_.measurements[i];
    if (!object || measurement(i).type != voskSurveyCOGOMeasurementUnknown) continue;
    RETURN_IF_FAILED(common::DeleteObject(sketch, object));
    // The empty slot lets Create make the measurement anew when the option is switched back.
    object.Reset();
  }
  return S_OK;
}

HRESULT ConstructionStore::WriteNumbers() {
  for (std::size_t i = 0; i < numbers_.size(); ++i) {
    if (!numbers_[i].changed) continue;
    for (const InputSpec::Held& held : input(i).held) {
      if (held.measurement < 0) continue;
      const com::Ref<ISurveyObject>& object = parts_.measurements[held.measurement];
      // A number that was emptied is written as Null, so the database loses the old value as well.
      if (!numbers_[i].value) {
        RETURN_IF_FAILED(object->put_Value(held.field, com::Variant::Null()));
        continue;
      }
      com::Variant value(*numbers_[i].value);
      RETURN_IF_FAILED(session_->units.WriteInUserUnit(object, held.field, UnitOf(input(i).kind), value));
    }
  }
  return S_OK;
}

// All relations are set again each time, also to null where an input is empty: a point that was
// taken out, or an option that was switched, must not leave its old relation behind.
HRESULT ConstructionStore::WritePoints() {
  const auto pointOf = [&](int input) {
    return input < 0 ? com::Ref<ISurveyPoint>() : point(input).As<ISurveyPoint>();
  };
  for (std::size_t i = 0; i < spec_.measurements.size(); ++i) {
    const MeasurementSpec& measurement = this->measurement(i);
    if (measurement.type == voskSurveyCOGOMeasurementUnknown) continue;
    if (const auto composite = parts_.As<ICOGOCompositeMeas>(i)) {
      RETURN_IF_FAILED(composite->putref_FirstSegment(parts_.As(measurement.from)));
      RETURN_IF_FAILED(composite->putref_SecondSegment(parts_.As(measurement.to)));
    } else if (const auto segment = parts_.As(i)) {
      RETURN_IF_FAILED(segment->putref_FirstPoint(pointOf(measurement.from)));
      // The input may still have its point although the option leaves this end open; the
      // measurement then gets none.
      RETURN_IF_FAILED(
          segment->putref_SecondPoint(LeadsToEnd(measurement) ? pointOf(measurement.to) : nullptr));
    }
  }
  return S_OK;
}

// How far from its construction the map shows a result, in metres; 0 where it doesn't follow this project.
static double ApartOnMap(ISurvey* survey, IKVPoint* point, common::Vec made) {
  const common::SurveyPlane plane(survey);
  const com::Ref<IHostPoint> alone = plane.PointAt(made);
  const auto object = com::Query<ISurveyObject>(point);
  const auto drawn = com::Query<IGraphicsObject>(point);
  com::Ref<IHostGeometry> place;
  com::Ref<IHostSpatialReference> its, ofMap;
  VARIANT_BOOL counts = VARIANT_FALSE, isLocked = VARIANT_TRUE;
  // Only a point that takes its place on the map from this project, isn't locked and has been
  // drawn can be compared.
  if (!alone || !object || !drawn || FAILED(point->get_UseForGIS(survey, &counts)) || !counts ||
      FAILED(object->IsLocked(&isLocked)) || isLocked || FAILED(drawn->get_GeometryCopy(place.Out())) ||
      !place)
    return 0;
  // The same way as the map's place has gone: between some datums there and back are two things.
  point->get_SpatialReference(its.Out());
  place->get_SpatialReference(ofMap.Out());
  if (FAILED(alone->Project(its)) || FAILED(alone->Project(ofMap))) return 0;
  const auto expected = plane.PositionOf(alone.get()), shown = plane.PositionOf(place.As<IHostPoint>().get());
  return expected && shown ? common::Distance(*expected, *shown) : 0;
}

// Another project that has a coordinate of a result, too, holds it back there: who changes the construction
// moves it only part of the way. Who has chosen another coordinate here knows.
std::u16string ConstructionStore::TellHeldOnMap() {
  // Starting at the threshold, this rises with each greater distance, so one text is left in the
  // end. Of two results 0.4 m and 0.9 m off, both above the threshold, it names the second.
  double most = common::kWorthTelling;
  std::u16string text;
  for (const int result : Results()) {
    com::String name;
    const auto named = point(result).As<IKVPoint>();
    const auto own = common::FindCoordinateFrom(session_->computation, point(result));
    const auto made = common::PositionOf(own.As<ISurveyCoordinate>());
    if (!made || made != common::CurrentPosition(session_->survey(), named)) continue;
    const double apart = ApartOnMap(session_->survey(), named, *made);
    if (apart <= most) continue;
    most = apart;
    named->get_Name(name.Out());
    text = common::FilledText(IDS_HELD_ON_MAP, {name.view(), common::LengthText(apart)});
  }
  return text;
}

// Without another point in its place the computation leaves its coordinate there. Nobody would move it any
// more, and the computation could start from it.
HRESULT ConstructionStore::TakeBackResult(ISurveyEditorSketch* sketch, ISurveyObject* former) {
  const auto isFormer = [&](int result) { return common::IsSameSurveyObject(point(result), former); };
  const auto owner = com::Query<IKVPoint>(former);
  const auto result = common::FindCoordinateFrom(session_->computation, former).As<IKVCoordinate>();
  // A point that has only moved to another result input still belongs to the construction and
  // keeps its coordinate.
  if (!owner || std::ranges::any_of(Results(), isFormer)) return S_OK;
  if (!result) {  // the computation may have taken it back itself: the map shows the point where it is now
    const bool isStored = common::GetSurveyObjectPersistState(former) == common::PersistState::kStored;
    return isStored ? sketch->AddObject(former) : S_OK;
  }
  // The coordinate has to be gone before the point sorts out those it has left, and only then is
  // the point stored.
  RETURN_IF_FAILED(owner->DeleteCoordinate(result));
  com::Query<ISurveyPoint>(former)->ManageCoordinates(session_->survey());
  return sketch->StoreObject(former);
}

// A construction that has no solution, or not all it needs yet, is stored as well.
HRESULT ConstructionStore::Compute(ISurveyEditorSketch* sketch, std::u16string* told) {
  const auto computation = session_->computation.As<IComputation>();
  if (!computation) return E_UNEXPECTED;
  // A changed option may need measurements that don't exist yet; they have to be there before
  // numbers and points are written into them.
  RETURN_IF_FAILED(Create(sketch));
  RETURN_IF_FAILED(WriteNumbers());
  RETURN_IF_FAILED(WritePoints());
  for (std::size_t i = 0; i < parts_.measurements.size(); ++i) {
    if (measurement(i).type != voskSurveyCOGOMeasurementUnknown)
      RETURN_IF_FAILED(sketch->StoreObject(parts_.measurements[i]));
  }
  RETURN_IF_FAILED(construction_->Put(parts_, computation));
  RETURN_IF_FAILED(sketch->StoreObject(computation));
  // Only now, when the stored computation has been given its current parts, can the others be
  // deleted.
  RETURN_IF_FAILED(DeleteUnneeded(sketch));
  // Has to come before computing, which could otherwise start from a coordinate that is about to
  // go.
  for (const com::Ref<ISurveyObject>& former : left_) RETURN_IF_FAILED(TakeBackResult(sketch, former));
  *told = session_->Compute();
  RETURN_IF_FAILED(sketch->AddObject(computation));
  // Stored after computing, so that the points go into the database with their new coordinates.
  for (const int result : Results()) RETURN_IF_FAILED(sketch->StoreObject(point(result)));
  // The list is emptied only here, after both passes over the former points; a step that fails
  // earlier hasn't lost it.
  for (const com::Ref<ISurveyObject>& former : std::exchange(left_, {})) session_->DropMade(sketch, former);
  session_->DropLeftBehind(sketch, parts_.points);
  for (Number& number : numbers_) number.changed = false;
  return S_OK;
}

}  // namespace linecraft
