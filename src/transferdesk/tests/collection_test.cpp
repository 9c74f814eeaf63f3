#include "transferdesk/collection/export_collection.h"

#include "os/locale.h"
#include "os/text.h"
#include "stationwork/tests/stations.h"

namespace transferdesk {
namespace {

using namespace station_testing;

struct Collection : StationDataset {
  Collection() {
    EXPECT_EQ(collection.Begin(), S_OK);
    EXPECT_EQ(collection.BeginDataset(Class<ISurveyClass>(u"Point")), S_OK);
  }
  Ref<IHostSpatialReference> Reference() { return ProjectedReference(26943); }
  // "A < B C; ": each object of the set by its name or date, and its parents by role.
  std::u16string Set(int32_t index) {
    Ref<IDXDataObjectSet> set;
    int32_t count = 0;
    std::u16string text;
    EXPECT_EQ(collection.container()->get_ObjectSet(index, set.Out()), S_OK);
    set->get_Count(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<IDXDataObject> object;
      int32_t parents = 0;
      set->get_Object(i, object.Out());
      text += Name(object) + u" <";
      object->get_NumberOfParentObjects(&parents);
      for (int32_t parent = 0; parent < parents; ++parent) {
        Ref<IDXDataObject> owner;
        int32_t role = 0;
        object->GetParentObjectByIndex(parent, owner.Out(), &role);
        text += u" " + Name(owner) + os::UserLocale().FormatNumber(role);
      }
      text += u"; ";
    }
    return text;
  }
  static std::u16string Name(const Ref<IDXDataObject>& object) {
    Variant value;
    String name;
    if (const auto point = object.As<IKVPoint>()) {
      point->get_Name(name.Out());
      return name.str();
    }
    if (const auto setup = object.As<IInstrumentSetup>()) {
      setup->get_InstrumentHeight(value.Out());
    } else if (const auto sight = object.As<IPolarMeasurement>()) {
      sight->get_HzAngle(value.Out());
    } else {
      object->get_Value(1, value.Out());
      return std::u16string(value.Text());
    }
    return os::UserLocale().FormatNumber(value.dblVal);
  }
  ExportCollection collection;
};

// Converters write what belongs together in this order.
TEST_F(Collection, SetupsStandByDateWithTheirSights) {
  const auto a = Known(u"A", 1000, 1000), b = Known(u"B", 1100, 1000);
  const auto late = NewSetup(a, 1.5), early = NewSetup(b, 1.25);
  Measure(late, b, {100});
  Measure(early, a, {300});
  Measure(late, b, {50});
  early.As<IInstrumentSetup>()->put_Date(Variant::Date(40000));
  early.As<ISurveyObject>()->Store();
  ASSERT_EQ(collection.AddSetups(Class<ISurveyClass>(u"TacmoSetup"),
                                 New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter), Reference()),
            S_OK);
  EXPECT_EQ(os::ToUtf8(Set(0)), "B <; A <; ");
  EXPECT_EQ(os::ToUtf8(Set(1)), "1.25 < B1; 1.5 < A1; ");
  EXPECT_EQ(os::ToUtf8(Set(2)), "300 < B1 A2 1.252; 100 < A1 B2 1.52; 50 < A1 B2 1.52; ");
}

TEST_F(Collection, PointsBringTheirCoordinatesAndFeatures) {
  const auto trees = NewTable(workspace, u"SFPNT_Trees", hostGeometryPoint, GUID_NULL, u"", Reference());
  const auto point = Known(u"A", 1000, 1000);
  Known(u"B", 1100, 1000);
  point->AddCoordinate(NewCoordinate(1000.01, 1000));
  Store(point);
  ASSERT_EQ(dataset.As<IFeatureClassConnectivity>()->Add(trees.As<IHostFeatureClass>()), S_OK);
  const auto add = [&](const char16_t* name, double x, int32_t link) {
    const auto place = geodb::testing::NewPoint(x, 1000);
    place.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    place->put_ID(link);
    Add(trees, name, 0, place);
  };
  int32_t id = 0;
  point.As<ISurveyPoint>()->get_UniqueID(&id);
  add(u"Oak", 1000, id);
  add(u"Beech", 1000, 0);
  add(u"Elm", 1001, 999);
  const auto points = Class<ISurveyClass>(u"Point");
  const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  ASSERT_EQ(collection.AddPoints(points, filter, voskSurveyExportedCoordCurrent, Reference()), S_OK);
  ASSERT_EQ(collection.AddLinkedFeatures(dataset), S_OK);
  EXPECT_EQ(os::ToUtf8(Set(0)), "A < Oak-1; B <; ");
  EXPECT_EQ(os::ToUtf8(Set(2)), "Oak <; ");
  Ref<IDXDataObjectSet> coordinates, features;
  String name;
  int32_t count = 0;
  collection.container()->get_ObjectSet(1, coordinates.Out());
  coordinates->get_Count(&count);
  EXPECT_EQ(count, 2);
  collection.container()->get_ObjectSet(2, features.Out());
  features->get_Name(name.Out());
  EXPECT_EQ(name, u"Trees");

  ASSERT_EQ(collection.Begin(), S_OK);
  ASSERT_EQ(collection.BeginDataset(points), S_OK);
  ASSERT_EQ(collection.AddPoints(points, filter, voskSurveyExportedCoordAll, Reference()), S_OK);
  collection.container()->get_ObjectSet(1, coordinates.Out());
  coordinates->get_Count(&count);
  EXPECT_EQ(count, 4) << "two of the point, and their mean";
}

}  // namespace
}  // namespace transferdesk
