// Labels beside the objects that a renderer has drawn.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "com/object.h"
#include "com/text.h"
#include "common/renderers/straight_line.h"
#include "idl/fieldstore.h"
#include "idl/host_labels.h"
#include "idl/host_rows.h"
#include "idl/kitbench.h"
#include "idl/survey_renderer.h"

namespace common {

// The objects of a survey class, one after the other, as label expressions read them.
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
  HRESULT get_Fields(IHostFields** Fields) override;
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
  com::Ref<IHostFields> fields_;  // the same for all
  Wording wording_;
};

// The shape that an object is drawn with; null: its own.
using Shaping = std::function<com::Ref<IHostGeometry>(IGraphicsObject* object)>;

// Writes the labels of a renderer: objects are taken while they are drawn, their texts come last. What is
// drawn has been searched for in the display's reference (SearchDrawn). Labels that fail are left out: they
// never keep objects from being drawn.
//
//   LabelPass labels({.display = display, ..., .prepare = ...});
//   labels.Begin(textProperties);
//   for each object: draw it; labels.Take(object);
//   labels.Draw();
class LabelPass {
 public:
  struct Place {
    double x = 0, y = 0;
    std::optional<StraightLine> line = {};  // the text runs along it; none: it stands at the place
    bool turned = false;  // the line runs against the object: its left end is the object's right
  };
  // Where the label of an object goes; false: it has none.
  using Placing = std::function<bool(IHostGeometry* shape, Place* place)>;
  struct Settings {
    IHostDisplay* display;
    IHostCancelTracker* tracker;  // may be null
    ISurveyClass* surveyClass;    // searched again for labels with a condition
    ISurveyObjectFilter* filter;  // what the drawn objects were searched with
    LabelFeature::Wording wording;
    // Reads the class's placement and sets up the symbol, a copy that is drawn with.
    std::function<HRESULT(IHostLabelClass* labels, IHostTextSymbol* symbol, Placing* placing)> prepare;
    Shaping shape = {};
  };
  explicit LabelPass(Settings settings) : settings_(std::move(settings)) {}

  void Begin(ISurveyTextRendererProperties* properties);
  void Take(ISurveyObject* object);
  void Draw();

 private:
  struct Class {
    com::String condition;  // empty: of all objects that are drawn
    com::Ref<IHostTextSymbol> symbol;
    com::Ref<IHostLabelExpression> expression;
    Placing placing;
    std::vector<std::pair<Place, com::String>> texts;
  };
  HRESULT Prepare(IHostLabelClass* labels, Class* prepared) const;
  bool TakeInto(Class* labels, ISurveyObject* object);

  Settings settings_;
  com::Ref<LabelFeature> feature_;
  std::vector<Class> classes_;
};

// Draws objects, and takes their labels if `labels` is not null.
HRESULT DrawObjects(IEnumSurveyObject* objects, HostDrawPhase phase, IHostSymbol* symbol,
                    IHostDisplay* display, IHostCancelTracker* tracker, LabelPass* labels,
                    const Shaping& shape = {});

// Labels of points: the class's offsets and angle.
HRESULT PreparePointLabels(IHostDisplay* display, IHostLabelClass* labels, IHostTextSymbol* symbol,
                           LabelPass::Placing* placing);

// Labels of straight lines: along or across them or level, at an end or in the middle. They are read from
// left to right, whatever way the line runs.
HRESULT PrepareLineLabels(IHostDisplay* display, IHostLabelClass* labels, IHostTextSymbol* symbol,
                          LabelPass::Placing* placing);

}  // namespace common
