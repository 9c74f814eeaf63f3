// The survey editor in a running map editor: how the cost of one operation grows with the objects in it, and
// how long a large result set takes to open against reading its IDs alone.
#include <cstdio>

#include "bench/measure.h"
#include "common/editing/testing/survey_editor.h"

namespace survey_editor {

using namespace editor_testing;

namespace {

struct Bench : EditorTest {
  // Points with a coordinate each, stored and updated as computations do it.
  void StorePoints(int count) {
    const auto points = Class<ISurveyPointClass>(u"Point");
    CHECK_OK(sketch->StartOperation());
    for (int i = 0; i < count; ++i) {
      Ref<ISurveyPoint> point;
      const std::string name = std::to_string(++last_);
      CHECK_OK(points->NewSurveyPoint(survey, point.Out()));
      CHECK_OK(point.As<IKVPoint>()->put_Name(String(os::FromUtf8(name)).get()));
      CHECK_OK(sketch->StoreObject(point));
      CHECK_OK(point.As<IKVPoint>()->AddCoordinate(NewCoordinate(1000 + i % 100, 2000 + i / 100.)));
      CHECK_OK(sketch->AddObject(point));
    }
    CHECK_OK(sketch->UpdateObjects());
    CHECK_OK(sketch->StopOperation(String(u"Store").get()));
  }
  int last_ = 0;
};

TEST_F(Bench, Survey) {
  StartEditing();
  const double few = Seconds([&] { StorePoints(2'000); });
  const double many = Seconds([&] { StorePoints(20'000); });
  std::printf("20,000 objects in one operation: %.2f s, %.1f times as long as 2,000\n", many, many / few);

  StorePoints(78'000);
  const auto definition = New<IMultiObjectResultSetDef>(CLSID_MultiObjectResultSetDef);
  CHECK_OK(definition->AddDef(String(u"Point").get(), Class<ISurveyClass>(u"Point"), nullptr, nullptr,
                              VARIANT_FALSE));
  CHECK_OK(explorer->Open());
  Ref<IIDSet> ids;
  CHECK_OK(dataset->CreateIDSet(ids.Out()));
  const double read =
      Seconds([&] { CHECK_OK(ids->AddOIDsByFilter(Class<ISurveyClass>(u"Point"), nullptr)); });
  const double open = Seconds([&] {
    CHECK_OK(editor->NewResultSet(nullptr, definition, voskSurveyRSViewList, nullptr));
    driver.Idle();
  });
  std::printf("100,000 objects listed: %.3f s, %.2f times as long as reading their IDs\n", open, open / read);
}

}  // namespace
}  // namespace survey_editor
