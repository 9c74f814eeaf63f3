// Labels beside the objects that a renderer has drawn.
#pragma once

#include <functional>

#include "com/object.h"
#include "idl/fieldstore.h"
#include "idl/host_labels.h"
#include "idl/host_rows.h"
#include "idl/kitbench.h"
#include "idl/survey_renderer.h"

namespace common {

// A survey object as label expressions read it.
class LabelFeature final : public com::Object<LabelFeature, IFeatureEmulator, IHostFeature> {
 public:
  // May replace a field's value by the text that the user shall read.
  using Wording = std::function<void(ISurveyObject* object, int32_t field, VARIANT* value)>;

  HRESULT FinalConstruct(Wording wording);
  auto Parts() { return std::array{&emulator_}; }

  HRESULT put_SurveyObject(ISurveyObject* SurveyObject) override;
  HRESULT get_SurveyObject(ISurveyObject** SurveyObject) override {
    return object_->get_SurveyObject(SurveyObject);
  }
  HRESULT get_Value(int32_t Index, VARIANT* Value) override;
  HRESULT put_Value(int32_t Index, VARIANT Value) override { return feature_->put_Value(Index, Value); }
  HRESULT get_Fields(IHostFields** Fields) override { return feature_->get_Fields(Fields); }
  HRESULT get_HasOID(VARIANT_BOOL* HasOID) override { return feature_->get_HasOID(HasOID); }
  HRESULT get_OID(int32_t* OID) override { return feature_->get_OID(OID); }
  HRESULT get_Table(IHostTable** Table) override { return feature_->get_Table(Table); }
  HRESULT Store() override { return feature_->Store(); }
  HRESULT Delete() override { return feature_->Delete(); }
  HRESULT get_Class(IHostObjectClass** Class) override { return feature_->get_Class(Class); }
  HRESULT get_ShapeCopy(IHostGeometry** Shape) override { return feature_->get_ShapeCopy(Shape); }
  HRESULT get_Shape(IHostGeometry** Shape) override { return feature_->get_Shape(Shape); }
  HRESULT putref_Shape(IHostGeometry* Shape) override { return feature_->putref_Shape(Shape); }
  HRESULT get_Extent(IHostEnvelope** Extent) override { return feature_->get_Extent(Extent); }
  HRESULT get_FeatureType(int32_t* Type) override { return feature_->get_FeatureType(Type); }

 private:
  com::Aggregated emulator_;
  com::Borrowed<IHostFeature> feature_;
  com::Borrowed<IFeatureEmulator> object_;
  com::Ref<ISurveyObject> current_;
  Wording wording_;
};

struct LabelPass {
  IHostDisplay* display;
  IHostCancelTracker* tracker;  // may be null
  ISurveyClass* surveyClass;    // searched again for labels with a condition
  ISurveyObjectFilter* filter;  // what `objects` were searched with
  IEnumSurveyObject* objects;
  LabelFeature::Wording wording;

  // Where the label of an object goes. It gets a copy of the shape, as the display shows it; null: no label.
  using Placing = std::function<com::Ref<IHostGeometry>(IHostGeometry* shape)>;
  // Reads the class's placement and sets up the symbol, a copy that is drawn with.
  std::function<HRESULT(IHostLabelClass* labels, IHostTextSymbol* symbol, Placing* placing)> prepare;
};

// A class of labels that can't be used is left out.
HRESULT DrawLabels(ISurveyTextRendererProperties* properties, const LabelPass& pass);

// Labels of points: the class's offsets and angle.
HRESULT PreparePointLabels(IHostDisplay* display, IHostLabelClass* labels, IHostTextSymbol* symbol,
                           LabelPass::Placing* placing);

}  // namespace common
