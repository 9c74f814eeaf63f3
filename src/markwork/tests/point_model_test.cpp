/*
 * Checks what the point package tells about itself before there is any data. The first test walks
 * from the model to its class definitions, fields and indexes; the second asks the point class
 * which objects may be connected and with which roles. Both create their objects by class ID, so
 * they see the specs as a client does.
 */
#include "common/packages/testing/package_dataset.h"
#include "idl/survey_editor.h"

namespace {

using namespace package_testing;

TEST(PointModel, DescribesItsClasses) {
  const Ref<ISurveyModel> model = New<ISurveyModel>(CLSID_PointModel);
  Ref<ISurveyClassDef> points;
  Ref<IUnitbase> unit;
  Ref<IHostIdentifier> category, modelId;
  Ref<IHostIndex> index;
  Ref<IHostFields> fields;
  int32_t count = 0;
  EXPECT_EQ(model->get_SurveyClassDefCount(&count), S_OK);
  EXPECT_EQ(count, 2);
  // Two classes, so 0 and 1 are valid and 2 is the first index refused.
  EXPECT_EQ(model->get_SurveyClassDef(2, points.Out()), E_INVALIDARG);
  ASSERT_EQ(model->get_SurveyClassDef(0, points.Out()), S_OK);
  EXPECT_EQ(points->get_ModelID(modelId.Out()), S_OK);
  EXPECT_TRUE(common::GuidFromUID(modelId) == CLSID_PointModel);
  EXPECT_EQ(points->GetFieldSR(voskSurveyKVPointX, unit.Out(), category.Out()), S_OK);
  EXPECT_TRUE(unit && common::GuidFromUID(category) == UOMCategory_PointPosition);
  EXPECT_EQ(points->get_Index(0, index.Out()), S_OK);
  EXPECT_EQ(index->get_Fields(fields.Out()), S_OK);
  EXPECT_EQ(fields->get_FieldCount(&count), S_OK);
  // The survey ID and the name, because names are unique per survey only.
  EXPECT_EQ(count, 2);
  EXPECT_EQ(points->get_Index(1, index.Out()), E_INVALIDARG);
}

TEST(PointModel, PointsTakeThePackagesCoordinatesOnly) {
  const auto points = New<ISurveyClassConnectivityDescription>(CLSID_KVPointClass);
  // The first two rows differ in the extension alone, which is enough to refuse the second. A
  // measurement is no coordinate, so it may be connected although it has no roles.
  const struct {
    CLSID object, extension;
    VARIANT_BOOL connectable;
    int32_t roles;
  } cases[] = {
      {CLSID_KVCoordinate, CLSID_KVCoordinateClass, VARIANT_TRUE, 2},
      {CLSID_KVCoordinate, CLSID_KVPointClass, VARIANT_FALSE, 0},
      {CLSID_Coordinate, GUID_NULL, VARIANT_FALSE, 0},
      {CLSID_SimpleMeasurement, GUID_NULL, VARIANT_TRUE, 0},
      {GUID_NULL, GUID_NULL, VARIANT_FALSE, 0},
  };
  for (const auto& [object, extension, connectable, roles] : cases) {
    Ref<IHostIdentifier> objectId, extensionId;
    Ref<IRoleDomain> domain;
    // Starts as true, so that a refusal has to be written by the call.
    VARIANT_BOOL answer = VARIANT_TRUE;
    int32_t count = 0;
    common::CreateUID(object, &objectId);
    common::CreateUID(extension, &extensionId);
    EXPECT_EQ(points->IsConnectable(nullptr, objectId, extensionId, &answer), S_OK);
    EXPECT_EQ(answer, connectable);
    // Succeeds without roles, too; the domain may then be empty, which counts as 0.
    EXPECT_EQ(points->get_SupportedRoles(nullptr, objectId, extensionId, domain.Out()), S_OK);
    if (domain) domain->get_CodeCount(&count);
    EXPECT_EQ(count, roles);
  }
  // Coordinates leave the description of the relation to points.
  Ref<ISurveyClassConnectivityDescription> none;
  EXPECT_EQ(com::CreateObject(CLSID_KVCoordinateClass, &none), E_NOINTERFACE);
}

}  // namespace
