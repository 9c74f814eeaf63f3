// Constructions typed and clicked in the running survey editor. Directions and angles are in gons.
#pragma once

#include "common/editing/feature_vertices.h"
#include "common/tool_forms/sketch_vertices.h"
#include "common/tool_forms/testing/tool_test.h"
#include "linework/testing/cogo_computations.h"

namespace linecraft {

using namespace package_testing;

// The feature that is being drawn: "ID x y; ..."
inline std::string VerticesDrawnIn(ISurveyEditor* editor) {
  std::string text;
  Ref<IHostGeometry> shape;
  std::vector<common::FeatureVertex> vertices;
  EXPECT_EQ(common::FindEditSketch(editor)->get_Geometry(shape.Out()), S_OK);
  if (!shape) return text;
  EXPECT_EQ(common::ReadVertices(shape, &vertices), S_OK);
  for (const auto& vertex : vertices)
    text += std::to_string(vertex.id) + " " + std::to_string(std::lround(vertex.x)) + " " +
            std::to_string(std::lround(vertex.y)) + "; ";
  return text;
}
inline std::string IdOf(const Ref<IKVPoint>& point) {
  int32_t id = 0;
  EXPECT_EQ(point.As<ISurveyPoint>()->get_UniqueID(&id), S_OK);
  return std::to_string(id);
}

struct ConstructionTest : editor_testing::ToolTest<CogoDataset> {
  explicit ConstructionTest(int32_t reference = 26943) : ToolTest(reference) {
    for (const auto type : {voskSurveyUOMDirection, voskSurveyUOMAngle})
      ChooseUnit(type, ui::VK_DOWN);  // gon
  }
  // The last steps that the document can undo, in their order.
  std::string Last(int count) {
    std::string steps;
    for (int i = 0; i < count; ++i) {
      const std::u16string step = Steps();
      steps = os::ToUtf8(step.substr(0, step.find(u'|'))) + (i ? "; " : "") + steps;
      Undo();
    }
    for (int i = 0; i < count; ++i) Redo();
    return steps;
  }
  // Fields in the order of the form; Tab leaves the last one, too.
  void Fill(std::initializer_list<const char16_t*> texts) {
    for (const char16_t* text : texts) {
      driver.Type(text);
      Tab();
    }
  }
  void Move(double x, double y) {
    application->document().SetLocation(x, y);
    EXPECT_EQ(map()->OnMouseMove(0, 0, 0, 0), S_OK);
    driver.Idle();
  }
  void Click(double x, double y) {
    Move(x, y);
    EXPECT_EQ(map()->OnMouseDown(1, 0, 0, 0), S_OK);
    EXPECT_EQ(map()->OnMouseUp(1, 0, 0, 0), S_OK);
    driver.Idle();
  }
  void Drag(double x, double y, double toX, double toY) {
    Move(x, y);
    EXPECT_EQ(map()->OnMouseDown(1, 0, 0, 0), S_OK);
    Move(toX, toY);
    EXPECT_EQ(map()->OnMouseUp(1, 0, 0, 0), S_OK);
    driver.Idle();
  }
  Ref<IMapTool> map() { return tool.As<IMapTool>(); }
};

}  // namespace linecraft
