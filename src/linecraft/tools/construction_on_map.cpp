// How a construction's form is filled by the pointer, and what the map shows of it meanwhile.
#include <numbers>

#include "linecraft/tools/construction_page.h"

namespace linecraft {

using std::numbers::pi;

// UnitOf gives the unit of length for whatever is neither a direction nor an angle, points and
// lists too: ask this of numbers only.
static bool IsLength(InputKind kind) { return UnitOf(kind) == voskSurveyUOMLength; }

// Gather applies these to what is shown and ShowValue takes them off again, so both must ask here:
// corrected one way alone, a picked value would come back changed.
common::GroundToGrid ConstructionPage::Corrections() const {
  return spec_.isCorrected ? common::GetGroundToGrid(session_->survey()) : common::GroundToGrid();
}

// In the user's units. The stored number is what the field starts from, but text that can't be
// read gives nothing, so that the figures don't go on showing a number that is no longer meant.
std::optional<double> ConstructionPage::NumberIn(int index) {
  std::optional<double> number = store_.number(index);
  box(index).number.Read(&number);
  return box(index).number.unreadable() ? std::nullopt : number;
}

Values ConstructionPage::Gather() {
  const com::Ref<ISurvey> survey = session_->survey();
  const common::SurveyPlane plane(survey);
  const common::GroundToGrid corrections = Corrections();
  Values values{.places = std::vector<std::optional<Vec>>(boxes_.size()),
                .numbers = std::vector<std::optional<double>>(boxes_.size()),
                .choices = store_.choices()};
  for (int i = 0; i < count(); ++i) {
    if (IsPoint(input(i).kind)) {
      if (!IsOpen(i)) continue;  // a centre that was switched off stays in the computation
      const common::PointBox& field = box(i).point;
      // A typed name counts before the stored point. If nobody has that name there is no point to
      // place, and the old one isn't shown in its stead.
      const com::Ref<ISurveyObject> point = field.typed() ? field.Existing() : store_.point(i);
      values.places[i] = plane.PositionOf(point.As<IKVPoint>().get());
      com::Ref<IHostGeometry> shape;  // until it has a coordinate in this survey
      if (const auto drawn = point.As<IGraphicsObject>();
          !values.places[i] && drawn && SUCCEEDED(drawn->get_Geometry(shape.Out())))
        values.places[i] = plane.PositionOf(shape.As<IHostPoint>().get());
    } else if (IsNumber(input(i).kind)) {
      const std::optional<double> shown = NumberIn(i);
      com::Variant value;
      if (!shown ||
          FAILED(session_->units.ConvertUI2SI(com::Variant(*shown), UnitOf(input(i).kind), &value)) ||
          value.vt != VT_R8)
        continue;
      // An angle lies between two directions, so the rotation cancels out and it goes in as it is.
      // At a scale of 0.9996 a shown length of 100 m counts as 99.96 m.
      values.numbers[i] = input(i).kind == InputKind::kDirection ? value.dblVal + corrections.rotation
                          : IsLength(input(i).kind)              ? value.dblVal * corrections.scale
                                                                 : value.dblVal;
    }
  }
  return values;
}

void ConstructionPage::Draw() { DrawFigures(Gather()); }

void ConstructionPage::DrawFigures(const Values& values) {
  Figures figures;
  if (session_->computation) construction_->Draw(values, context(), &figures);
  if (dragged_ && pressed_ && last_ && IsNumber(input(context()).kind))
    figures.Line(*pressed_, *last_, Stroke::kBand);
  if (const int origin = input(context()).origin; origin >= 0 && values.places[origin]) {
    if (firstLeg_) figures.Ray(*values.places[origin], *firstLeg_, Stroke::kLeg);
    // A line that is drawn twice vanishes.
    if (leg_ && leg_ != firstLeg_) figures.Ray(*values.places[origin], *leg_, Stroke::kLeg);
  }
  preview_.Show(figures, common::SurveyPlane(session_->survey()));
}

// last_ stays, so that Ctrl can redraw from where the pointer rests. turned_ goes: turning round
// is meant for one pick.
void ConstructionPage::EndPick() {
  pressed_.reset();
  firstLeg_.reset();
  leg_.reset();
  dragged_ = turned_ = false;
}

Pick ConstructionPage::PickAt(const Values& values, const Pointer& pointer) const {
  const InputSpec& spec = input(context());
  Pick pick{.place = pointer.place, .segment = pointer.segment, .arrives = spec.arrives};
  if (dragged_) pick.pressed = pressed_;
  if (spec.origin >= 0) pick.origin = values.places[spec.origin];
  // A radius leads from its centre, wherever lines run.
  if (pick.origin && input(spec.origin).kind == InputKind::kResult) pick.segment.reset();
  return pick;
}

// An angle is turned from a direction, which comes first.
std::optional<double> ConstructionPage::PickedLeg(const Values& values, const Pointer& pointer) const {
  // Empty for other inputs, and while the direction that the angle counts from is missing: Release
  // then has no first leg, and the next click tries again.
  const InputSpec& spec = input(context());
  if (spec.kind != InputKind::kAngle || (spec.along >= 0 && !values.numbers[spec.along])) return {};
  return PickAzimuth(PickAt(values, pointer));
}

// What the pointer gives for the input, corrected as the other values are.
std::optional<double> ConstructionPage::PickedValue(const Values& values, const Pointer& pointer) const {
  const InputSpec& spec = input(context());
  const Pick pick = PickAt(values, pointer);
  const auto along = spec.along < 0 ? std::nullopt : values.numbers[spec.along];
  switch (spec.kind) {
    case InputKind::kDirection: {
      const auto azimuth = PickAzimuth(pick);
      return azimuth ? std::optional(common::NormalAzimuth(*azimuth + (turned_ ? pi : 0))) : azimuth;
    }
    case InputKind::kLength:
      return PickDistance(pick);
    case InputKind::kDifferenceX:
    case InputKind::kDifferenceY: {
      const auto difference = PickDifference(pick);
      if (!difference) return {};
      return spec.kind == InputKind::kDifferenceX ? difference->x : difference->y;
    }
    case InputKind::kOffset:
      return along ? PickOffset(pick, *along) : std::nullopt;
    case InputKind::kAngle: {
      const auto leg = PickAzimuth(pick);
      if (!leg || !firstLeg_) return {};
      const auto before = values.numbers[context()];
      const bool left = turned_ || (before && *before < 0);
      return left ? -common::NormalAzimuth(*leg - *firstLeg_) : common::NormalAzimuth(*leg - *firstLeg_);
    }
    default:
      return {};
  }
}

void ConstructionPage::ShowValue(int index, double value) {
  const common::GroundToGrid corrections = Corrections();
  com::Variant shown;
  if (input(index).kind == InputKind::kDirection) value = common::NormalAzimuth(value - corrections.rotation);
  if (IsLength(input(index).kind)) value /= corrections.scale;
  if (SUCCEEDED(session_->units.ConvertUI2SI(com::Variant(value), UnitOf(input(index).kind), &shown, true)) &&
      shown.vt == VT_R8)
    box(index).number.FillAsTyped(shown.dblVal);
}

void ConstructionPage::Press(const Pointer& pointer) {
  pressed_ = last_ = pointer.place;
  lastSegment_ = pointer.segment;
  dragged_ = false;
  forPoint_ = input(context()).kind == InputKind::kPoint;
  if (!forPoint_ || !pointer.point) return;
  // The press stays, so Release still ends the pick and may move on to the next input; the field
  // keeps what it has.
  if (input(context()).passesOver && IsUsedElsewhere(context(), pointer.point)) return;
  // With the press forgotten, Release neither commits nor moves on: the same input waits for
  // another point.
  if (!session_->AcceptsPoint(pointer.point, spec_.texts.name)) return EndPick();
  box(context()).point.FillAsTyped(session_->points(), session_->target(), pointer.point);
}

void ConstructionPage::Move(const Pointer& pointer) {
  if (last_ == pointer.place) return;
  last_ = pointer.place;
  lastSegment_ = pointer.segment;
  // A drag stays one until the pick ends, even if the pointer comes back to where it was pressed.
  dragged_ =
      dragged_ || (pressed_ && preview_.IsDrag(*pressed_, *last_, common::SurveyPlane(session_->survey())));
  DrawPick();
}

// With what a click would give now.
void ConstructionPage::DrawPick() {
  // Needs last_. The picked value goes into the copy that Gather made and not into the field, so
  // moving the pointer changes neither form nor computation.
  const Pointer pointer{.place = *last_, .segment = lastSegment_};
  Values values = Gather();
  leg_ = PickedLeg(values, pointer);
  if (const auto value = PickedValue(values, pointer)) values.numbers[context()] = value;
  if (input(context()).kind == InputKind::kList)
    values.choices[context()] = construction_->Choose(context(), values, pointer.place);
  DrawFigures(values);
}

// The press has taken the focus to the map: it goes back, whatever the click gave. Of two quick clicks the
// second comes without a press, and counts where it gives a value. It is no second leg, and after a point
// both mean the point.
void ConstructionPage::Release(const Pointer& pointer) {
  const int index = context();
  const InputSpec& spec = input(index);
  const Values values = Gather();
  // Has to come before EndPick, which clears the press, the first leg and the turn that the value
  // is made from.
  const auto value = PickedValue(values, pointer);
  // The first click of an angle, or one without a press: the leg is taken, or taken again. turned_
  // is kept, so Ctrl pressed before the first leg still counts for the second.
  if (spec.kind == InputKind::kAngle && (!firstLeg_ || !pressed_)) {
    firstLeg_ = PickedLeg(values, pointer);
    pressed_.reset();
    dragged_ = false;
  } else if (pressed_ || (value && !forPoint_)) {
    EndPick();
    if (value) ShowValue(index, *value);
    if (spec.kind == InputKind::kList) Choose(index, construction_->Choose(context(), values, pointer.place));
    // When the press took the focus, the field may have refused its text. That Commit set waits_,
    // and this one finds nothing more to refuse: waits_ alone keeps the form at a point that is
    // still missing, instead of going on to the next input.
    if (Commit() && !(std::exchange(waits_, false) && IsPoint(spec.kind) && !store_.point(index)))
      SetContext(construction_->Next(index, store_.choices()));
    if (!session_->computation) return;  // a question led to another form
  }
  FocusContext();
  Draw();
}

// Turns a direction round, and an angle to the other side: what stands there, or what is going to be picked.
bool ConstructionPage::PressControl() {
  const InputSpec& spec = input(context());
  if (!spec.turns || !session_->computation || session_->readOnly) return false;
  const std::optional<double> shown = NumberIn(context());
  com::Variant half;
  if (!shown) {
    turned_ = !turned_;
    if (last_) DrawPick();
  } else if (spec.kind == InputKind::kAngle) {
    box(context()).number.FillAsTyped(-*shown);
  } else if (SUCCEEDED(session_->units.ConvertUI2SI(com::Variant(pi), voskSurveyUOMDirection, &half, true)) &&
             half.vt == VT_R8) {
    // Half a circle in the user's units: with degrees 30 becomes 210 and 210 becomes 30, so the
    // direction stays within a full circle.
    box(context()).number.FillAsTyped(*shown < half.dblVal ? *shown + half.dblVal : *shown - half.dblVal);
  }
  if (shown) Typed();
  return true;
}

}  // namespace linecraft
