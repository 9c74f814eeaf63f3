#include "common/renderers/label_pass.h"

#include "com/module.h"
#include "common/renderers/searches.h"
#include "idl/host_clone.h"
#include "idl/layerhost.h"

namespace common {

// ---- what expressions read

HRESULT LabelFeature::FinalConstruct(Wording wording) {
  wording_ = std::move(wording);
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
  return com::Guard([&] {
    if (wording_ && current_) wording_(current_, Index, Value);
  });
}

// ---- the pass

namespace {

bool IsInScale(IHostLabelClass* labels, IHostDisplayTransformation* transformation) {
  double most = 0, least = 0, scale = 0;
  labels->get_MinimumScale(&most);
  labels->get_MaximumScale(&least);
  transformation->get_MapScale(&scale);
  return (most == 0 && least == 0) || (least <= scale && scale <= most);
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
  return *expression ? S_OK : E_FAIL;
}

HRESULT DrawClass(IHostLabelClass* labels, IEnumSurveyObject* objects, const LabelPass& pass) {
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<LabelFeature> feature;
  com::Ref<IHostTextSymbol> stored;
  com::Ref<IHostLabelExpression> expression;
  com::Ref<IHostClone> copy;
  LabelPass::Placing placing;
  pass.display->get_DisplayTransformation(transformation.Out());
  if (!transformation) return E_FAIL;
  if (!IsInScale(labels, transformation)) return S_OK;
  transformation->get_SpatialReference(reference.Out());
  const auto settings = com::Query<IHostLabelLayerProperties>(labels);
  if (!reference || !settings) return E_FAIL;
  RETURN_IF_FAILED(com::Create(&feature, pass.wording));
  RETURN_IF_FAILED(ParseExpression(settings, &expression));
  settings->get_Symbol(stored.Out());
  if (const auto original = stored.As<IHostClone>()) original->Clone(copy.Out());
  const auto symbol = copy.As<IHostTextSymbol>();
  if (!symbol) return E_FAIL;
  RETURN_IF_FAILED(pass.prepare(labels, symbol, &placing));
  RETURN_IF_FAILED(pass.display->SetSymbol(symbol.As<IHostSymbol>()));
  ForEachUnlessCancelled(objects, pass.tracker, [&](ISurveyObject* object) {
    const auto drawn = com::Query<IGraphicsObject>(object);
    com::Ref<IHostGeometry> shape;
    com::String text;
    if (!drawn || FAILED(drawn->get_GeometryCopy(shape.Out())) || !shape) return false;
    if (FAILED(shape->Project(reference))) return false;
    const com::Ref<IHostGeometry> place = placing(shape);
    if (!place || FAILED(feature->put_SurveyObject(object))) return false;
    if (FAILED(expression->Evaluate(feature, text.Out()))) return false;
    pass.display->DrawText(place, text.get());
    return true;
  });
  return S_OK;
}

bool GoesOn(IHostCancelTracker* tracker) {
  VARIANT_BOOL goesOn = VARIANT_TRUE;
  if (tracker) tracker->Continue(&goesOn);
  return goesOn != VARIANT_FALSE;
}

}  // namespace

HRESULT DrawLabels(ISurveyTextRendererProperties* properties, const LabelPass& pass) {
  com::Ref<IHostAnnotationPropsCollection> classes;
  com::String own;
  VARIANT_BOOL on = VARIANT_FALSE;
  int32_t count = 0;
  if (!properties) return S_OK;
  RETURN_IF_FAILED(properties->get_DisplayText(&on));
  if (!on) return S_OK;
  RETURN_IF_FAILED(properties->get_TextProperties(classes.Out()));
  RETURN_IF_FAILED(classes->get_Count(&count));
  if (pass.filter) pass.filter->get_WhereClause(own.Out());
  return com::Guard([&] {
    for (int32_t i = 0; i < count && GoesOn(pass.tracker); ++i) {
      com::Ref<IHostLabelClass> labels;
      com::Ref<IEnumSurveyObject> objects = pass.objects;
      com::String condition;
      VARIANT_BOOL shown = VARIANT_FALSE;
      if (FAILED(classes->QueryItem(i, labels.Out(), nullptr, nullptr)) || !labels) continue;
      if (FAILED(labels->get_LabelObjects(&shown)) || !shown) continue;
      labels->get_WhereClause(condition.Out());
      if (!condition.empty()) {
        if (!pass.filter || !pass.surveyClass) continue;
        pass.filter->put_WhereClause(com::String(JoinConditions(own, condition)).get());
        const HRESULT result = pass.surveyClass->Search(pass.filter, VARIANT_TRUE, objects.Out());
        pass.filter->put_WhereClause(own.get());
        if (FAILED(result)) continue;
      }
      DrawClass(labels, objects, pass);
    }
  });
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
  RETURN_IF_FAILED(transformation->PointsToMap(x, &x));
  RETURN_IF_FAILED(transformation->PointsToMap(y, &y));
  RETURN_IF_FAILED(symbol->put_Angle(angle));
  *placing = [x, y](IHostGeometry* shape) -> com::Ref<IHostGeometry> {
    const auto point = com::Query<IHostPoint>(shape);
    double atX = 0, atY = 0;
    if (!point || FAILED(point->QueryCoords(&atX, &atY))) return nullptr;
    point->PutCoords(atX + x, atY + y);
    return shape;
  };
  return S_OK;
}

}  // namespace common
