/*
 * Collects label texts while a renderer draws its objects and writes them afterwards, so that they
 * lie on top. Begin prepares the label classes that are switched on and in scale; Take evaluates
 * those without a condition for each drawn object, and Draw searches the survey class again for
 * the others before it writes. Expressions read the objects through one LabelFeature, which is
 * pointed at each object in turn. What a pass has collected is never cleared, so each drawing
 * needs a pass of its own.
 */
#include "common/renderers/label_pass.h"

#include <cmath>

#include "com/module.h"
#include "common/renderers/searches.h"
#include "common/sql.h"
#include "idl/host_clone.h"
#include "idl/host_drawing_reach.h"
#include "idl/layerhost.h"

namespace common {

// ---- what expressions read

HRESULT LabelFeature::FinalConstruct(Wording wording) {
  wording_ = std::move(wording);
  // The emulator is aggregated, with this object as its outer one. Its two interfaces are
  // borrowed: in COM a reference to them would count on the outer object, which would then keep
  // itself alive.
  RETURN_IF_FAILED(emulator_.Create(CLSID_FeatureEmulator, this));
  RETURN_IF_FAILED(emulator_.Query(&feature_));
  return emulator_.Query(&object_);
}

HRESULT LabelFeature::put_SurveyObject(ISurveyObject* SurveyObject) {
  current_ = SurveyObject;
  return object_->put_SurveyObject(SurveyObject);
}

HRESULT LabelFeature::get_Value(int32_t Index, VARIANT* Value) {
  RETURN_IF_FAILED(feature_->get_Value(Index, Value));
  // The emulator's value comes first; the wording may then replace it, and needs the object that
  // put_SurveyObject noted last.
  return com::Guard([&] {
    if (wording_ && current_) wording_(current_, Index, Value);
  });
}

HRESULT LabelFeature::get_Fields(IHostFields** Fields) {
  if (!fields_) RETURN_IF_FAILED(feature_->get_Fields(fields_.Out()));
  return fields_.CopyTo(Fields);
}

// ---- the pass

namespace {

// The scales are denominators, so the minimum scale is the larger number: with a minimum of 5000
// and a maximum of 500, labels show at 1000 but not at 10000. A minimum of 0 sets no limit.
bool IsInScale(IHostLabelClass* labels, IHostDisplayTransformation* transformation) {
  double most = 0, least = 0, scale = 0;
  labels->get_MinimumScale(&most);
  labels->get_MaximumScale(&least);
  transformation->get_MapScale(&scale);
  return least <= scale && (most == 0 || scale <= most);
}

HRESULT ParseExpression(IHostLabelLayerProperties* settings, com::Ref<IHostLabelExpression>* expression) {
  com::String text;
  com::Ref<IHostLabelExpressionParser> parser;
  VARIANT_BOOL isSimple = VARIANT_TRUE;
  settings->get_Expression(text.Out());
  settings->get_Parser(parser.Out());
  if (!parser) return E_FAIL;
  RETURN_IF_FAILED(settings->get_IsSimpleExpression(&isSimple));
  if (isSimple) {
    parser->ParseSimple(nullptr, text.get(), expression->Out());
  } else {
    parser->ParseCode(text.get(), com::String(u"FindLabel").get(), expression->Out());
  }
  // The parser's own results aren't looked at; an expression that is still null here tells that
  // parsing failed.
  return *expression ? S_OK : E_FAIL;
}

}  // namespace

HRESULT LabelPass::Prepare(IHostLabelClass* labels, Class* prepared) const {
  com::Ref<IHostTextSymbol> stored;
  com::Ref<IHostClone> copy;
  const auto settings = com::Query<IHostLabelLayerProperties>(labels);
  if (!settings) return E_FAIL;
  labels->get_WhereClause(prepared->condition.Out());
  RETURN_IF_FAILED(ParseExpression(settings, &prepared->expression));
  settings->get_Symbol(stored.Out());
  // Preparing sets up the symbol and drawing swaps its alignment, so both work on a clone, and the
  // symbol stored with the label class stays as it is.
  if (const auto original = stored.As<IHostClone>()) original->Clone(copy.Out());
  prepared->symbol = copy.As<IHostTextSymbol>();
  return prepared->symbol ? settings_.prepare(labels, prepared->symbol, &prepared->placing) : E_FAIL;
}

void LabelPass::Begin(ISurveyTextRendererProperties* properties) {
  com::Ref<IHostAnnotationPropsCollection> classes;
  com::Ref<IHostDisplayTransformation> transformation;
  VARIANT_BOOL on = VARIANT_FALSE;
  int32_t count = 0;
  if (!properties || FAILED(properties->get_DisplayText(&on)) || !on ||
      FAILED(properties->get_TextProperties(classes.Out())) || !classes)
    return;
  classes->get_Count(&count);
  settings_.display->get_DisplayTransformation(transformation.Out());
  // Returning early leaves classes_ empty; Take and Draw then have nothing to do.
  if (!transformation || FAILED(com::Create(&feature_, settings_.wording))) return;
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostLabelClass> labels;
    Class prepared;
    VARIANT_BOOL shown = VARIANT_FALSE;
    if (FAILED(classes->QueryItem(i, labels.Out(), nullptr, nullptr)) || !labels) continue;
    if (FAILED(labels->get_LabelObjects(&shown)) || !shown || !IsInScale(labels, transformation)) continue;
    if (SUCCEEDED(Prepare(labels, &prepared))) classes_.push_back(std::move(prepared));
  }
}

bool LabelPass::TakeInto(Class* labels, ISurveyObject* object) {
  const auto drawn = com::Query<IGraphicsObject>(object);
  com::Ref<IHostGeometry> shape;
  com::String text;
  Place place;
  if (!drawn) return false;
  if (settings_.shape) shape = settings_.shape(drawn);
  if (!shape) drawn->get_Geometry(shape.Out());
  if (!shape || !labels->placing(shape, &place)) return false;
  if (FAILED(feature_->put_SurveyObject(object))) return false;
  if (FAILED(labels->expression->Evaluate(feature_, text.Out()))) return false;
  labels->texts.emplace_back(std::move(place), std::move(text));
  return true;
}

void LabelPass::Take(ISurveyObject* object) {
  for (Class& labels : classes_) {
    // Classes with a condition wait for Draw, where the search itself applies the condition.
    if (labels.condition.empty()) TakeInto(&labels, object);
  }
}

namespace {

void TurnEnds(IHostTextSymbol* symbol) {
  HostHorizontalAlignment alignment{};
  symbol->get_HorizontalAlignment(&alignment);
  // Left and right swap places, since the left end of a turned line is the object's right; centred
  // text needs nothing. Calling this again swaps them back.
  if (alignment == hostAlignCenter) return;
  symbol->put_HorizontalAlignment(alignment == hostAlignLeft ? hostAlignRight : hostAlignLeft);
}

}  // namespace

void LabelPass::Draw() {
  com::String own;
  com::Ref<IHostPoint> point;
  com::Ref<IHostGeometry> line;
  VARIANT_BOOL goesOn = VARIANT_TRUE;
  if (classes_.empty() || FAILED(com::CreateObject(CLSID_HostPoint, &point)) ||
      FAILED(NewPolyline({}, &line)))
    return;
  const auto standing = point.As<IHostGeometry>();
  const auto ends = line.As<IHostPointCollection>();
  if (settings_.filter) settings_.filter->get_WhereClause(own.Out());
  for (Class& labels : classes_) {
    if (!labels.condition.empty()) {
      com::Ref<IEnumSurveyObject> objects;
      if (!settings_.filter || !settings_.surveyClass) continue;
      // The filter is the one the renderer searched with, so its own clause is joined with the
      // label's for this search only and put back at once. The next class then starts from the
      // renderer's clause again.
      settings_.filter->put_WhereClause(com::String(sql::And(own, labels.condition)).get());
      settings_.surveyClass->Search(settings_.filter, VARIANT_TRUE, objects.Out());
      settings_.filter->put_WhereClause(own.get());
      ForEachUnlessCancelled(objects, settings_.tracker,
                             [&](ISurveyObject* object) { return TakeInto(&labels, object); });
    }
    const auto symbol = labels.symbol.As<IHostSymbol>();
    bool turned = false;
    if (FAILED(settings_.display->SetSymbol(symbol))) continue;
    for (const auto& [place, text] : labels.texts) {
      if (settings_.tracker) settings_.tracker->Continue(&goesOn);
      if (!goesOn) return;
      // The alignment is swapped only where the direction changes: for turned flags no, yes, yes,
      // no this happens at the second and the fourth text. The display is given the symbol again
      // so that it draws with the new alignment.
      if (place.turned != std::exchange(turned, place.turned)) {
        TurnEnds(labels.symbol);
        settings_.display->SetSymbol(symbol);
      }
      if (place.line) {
        point->PutCoords(place.line->x0, place.line->y0);
        ends->UpdatePoint(0, point);
        point->PutCoords(place.line->x1, place.line->y1);
        ends->UpdatePoint(1, point);
      } else {
        point->PutCoords(place.x, place.y);
      }
      settings_.display->DrawText(place.line ? line : standing, text.get());
    }
  }
}

HRESULT DrawObjects(IEnumSurveyObject* objects, HostDrawPhase phase, IHostSymbol* symbol,
                    IHostDisplay* display, IHostCancelTracker* tracker, LabelPass* labels,
                    const Shaping& shape) {
  constexpr int32_t kNormal = 1;
  RETURN_IF_FAILED(display->SetSymbol(symbol));
  ForEachUnlessCancelled(objects, tracker, [&](ISurveyObject* object) {
    if (const auto drawn = com::Query<IGraphicsObject>(object))
      drawn->Draw(phase, display, symbol, VARIANT_TRUE, shape ? shape(drawn) : nullptr, kNormal);
    if (labels) labels->Take(object);
    return true;
  });
  // Cancelling doesn't show in the result; a caller that needs to know must ask the tracker.
  return S_OK;
}

HRESULT PreparePointLabels(IHostDisplay* display, IHostLabelClass* labels, IHostTextSymbol* symbol,
                           LabelPass::Placing* placing) {
  const auto text = com::Query<ISurveyObjectText>(labels);
  com::Ref<IPointTextPosition> position;
  com::Ref<IHostDisplayTransformation> transformation;
  double x = 0, y = 0, angle = 0;
  if (!text || FAILED(text->get_PointTextPosition(position.Out())) || !position) return E_FAIL;
  RETURN_IF_FAILED(display->get_DisplayTransformation(transformation.Out()));
  position->get_XOffset(&x);
  position->get_YOffset(&y);
  position->get_Angle(&angle);
  // Offsets are converted from points to map units once, for the scale of this drawing. If a point
  // measures 2 map units, offsets of 3 and 4 become 6 and 8; the reach is then 10, and an object
  // at (100, 200) gets its text at (106, 208).
  RETURN_IF_FAILED(transformation->PointsToMap(x, &x));
  RETURN_IF_FAILED(transformation->PointsToMap(y, &y));
  RETURN_IF_FAILED(symbol->put_Angle(angle));
  if (const auto reach = com::Query<IHostDrawingReach>(display)) reach->DrawnBeside(std::hypot(x, y));
  *placing = [x, y](IHostGeometry* shape, LabelPass::Place* place) {
    auto point = com::Query<IHostPoint>(shape);
    const auto points = com::Query<IHostPointCollection>(shape);  // composite measurements have one
    // A shape that isn't a point itself is labelled at its first point, and not at all if it has
    // none.
    if (!point && points) points->get_Point(0, point.Out());
    if (!point || FAILED(point->QueryCoords(&place->x, &place->y))) return false;
    place->x += x;
    place->y += y;
    return true;
  };
  return S_OK;
}

}  // namespace common
