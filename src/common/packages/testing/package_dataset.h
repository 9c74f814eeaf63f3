// A survey dataset with the classes, fields and extensions of packages, as people create them.
#pragma once

#include "common/identifiers.h"
#include "geodb/testing/workspace.h"
#include "idl/fieldstore.h"
#include "idl/markwork.h"
#include "idl/unitbase.h"
#include "os/text.h"

namespace package_testing {

using namespace geodb::testing;

// A failed creation is reported by EXPECT_EQ and the test goes on, so the caller may get an empty
// reference.
inline Ref<IHostSpatialReference> ProjectedReference(int32_t code) {
  Ref<IHostSpatialReference> reference;
  EXPECT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                ->CreateProjectedCoordinateSystem(code, reference.Out()),
            S_OK);
  return reference;
}

inline Ref<IHostSpatialReference> GeographicReference(int32_t code) {
  Ref<IHostSpatialReference> reference;
  EXPECT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                ->CreateGeographicCoordinateSystem(code, reference.Out()),
            S_OK);
  return reference;
}

// The model's parents come first.
inline void InstallModel(ISurveyDataset* dataset, const CLSID& clsid) {
  // Everything comes from the model object: first fields and extensions for the dataset's surveys,
  // then the survey classes. Parents aren't looked up here, so the caller has to install them
  // before.
  const Ref<ISurveyModel> model = New<ISurveyModel>(clsid);
  const Ref<ISurveyContainer> surveys = com::Query<ISurveyContainer>(dataset);
  int32_t count = 0;
  Ref<IHostFields> surveyFields;
  Ref<ISchema> surveySchema;
  CHECK_OK(model->get_SurveyFields(surveyFields.Out()));
  CHECK_OK(surveys->get_SurveySchema(surveySchema.Out()));
  // A model may have no survey fields. The count then stays 0 and the loop below does nothing.
  if (surveyFields) {
    CHECK_OK(surveyFields->get_FieldCount(&count));
  }
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostField> field;
    CHECK_OK(surveyFields->get_Field(i, field.Out()));
    CHECK_OK(surveySchema->AddField(field, nullptr));
  }
  // The count is used again for each list, so it has to be fetched before every loop.
  CHECK_OK(model->get_SurveyExtensionCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostIdentifier> extension;
    CHECK_OK(model->get_SurveyExtensionClsid(i, extension.Out()));
    CHECK_OK(surveys->RegisterSurveyExtension(extension));
  }
  CHECK_OK(model->get_SurveyClassDefCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    // These are declared inside the loop so that each definition starts with empty references and
    // nothing is carried over from the one before.
    Ref<ISurveyClassDef> definition;
    String name;
    Ref<IHostFields> fields;
    voskSurveyObjectType type;
    Ref<IHostIdentifier> extension, object, modelId;
    Ref<IHostGeometryDef> geometry;
    Ref<ISurveyClass> created;
    int32_t fieldCount = 0, indexCount = 0;
    CHECK_OK(model->get_SurveyClassDef(i, definition.Out()));
    CHECK_OK(definition->get_Name(name.Out()));
    CHECK_OK(definition->get_Fields(fields.Out()));
    CHECK_OK(definition->get_SurveyObjectType(&type));
    CHECK_OK(definition->get_ExtensionClsid(extension.Out()));
    CHECK_OK(definition->get_ObjectClsid(object.Out()));
    CHECK_OK(definition->get_ModelID(modelId.Out()));
    CHECK_OK(definition->get_GeometryDef(geometry.Out()));
    // The class has to exist before units and indexes can be set, as both go to the schema of the
    // created class and not to the definition.
    CHECK_OK(dataset->CreateSurveyClass(name.get(), type, extension, object, fields, geometry, nullptr,
                                        modelId, created.Out()));
    const Ref<ISchema> schema = created.As<ISchema>();
    CHECK_OK(definition->get_FieldCount(&fieldCount));
    // The same number addresses the field in the definition and in the new schema. This relies on
    // the created class keeping the fields in the definition's order.
    for (int32_t field = 0; field < fieldCount; ++field) {
      Ref<IUnitbase> unit;
      Ref<IHostIdentifier> category;
      CHECK_OK(definition->GetFieldSR(field, unit.Out(), category.Out()));
      // Fields without a unit are passed over, and their category with them.
      if (unit) {
        CHECK_OK(schema->SetUnitbase(field, unit, category));
      }
    }
    CHECK_OK(definition->get_IndexCount(&indexCount));
    for (int32_t index = 0; index < indexCount; ++index) {
      Ref<IHostIndex> made;
      CHECK_OK(definition->get_Index(index, made.Out()));
      CHECK_OK(schema->AddIndex(made));
    }
  }
}

// Points in surveys of a workspace of the case's own.
struct PackageDataset : testing::Test {
  // `reference` 0: without a coordinate system.
  explicit PackageDataset(std::initializer_list<CLSID> models = {CLSID_PointModel}, int32_t reference = 26943,
                          Ref<IHostWorkspace> in = NewWorkspace())
      : workspace(std::move(in)) {
    Ref<IHostIdentifier> clsid;
    Ref<IUnknown> extension;
    const Ref<IHostEnvelope> extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    // The dataset gets an extent from 0 to 10,000,000 on both axes.
    extent->PutCoords(0, 0, 1e7, 1e7);
    // The workspace looks its extensions up by an identifier object, so the CLSID is wrapped in
    // one first. The extension found then creates the dataset.
    EXPECT_EQ(common::CreateUID(CLSID_SurveyDatasetExtension, &clsid), S_OK);
    EXPECT_EQ(com::Query<IHostWorkspaceExtensions>(workspace)->FindExtension(clsid, extension.Out()), S_OK);
    EXPECT_EQ(extension.As<ISurveyDatasetExtension>()->CreateSurveyDataset(
                  String(u"Demo").get(),
                  reference ? ProjectedReference(reference)
                            : New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem),
                  extent, nullptr, nullptr, dataset.Out()),
              S_OK);
    // Models are installed in the order of the list, so one that builds on another must stand
    // after it. The survey is made last, when the survey fields and extensions of all the models
    // are there.
    for (const CLSID& model : models) InstallModel(dataset, model);
    survey = NewSurvey(u"Roads");
  }
  // The same, for those who do something else in it.
  PackageDataset(const PackageDataset& in)
      : testing::Test(), workspace(in.workspace), dataset(in.dataset), survey(in.survey) {}
  // One that is there, and a survey in it.
  PackageDataset(const Ref<ISurveyDataset>& known, const Ref<ISurvey>& its) : dataset(known), survey(its) {
    // The workspace is taken from the dataset, so the two belong together here as well.
    EXPECT_EQ(dataset->GetWorkspace(workspace.Out()), S_OK);
  }

  // Without a reference, null is handed to the dataset. The survey is returned only and doesn't
  // replace the fixture's own `survey`.
  Ref<ISurvey> NewSurvey(const char16_t* name, IHostSpatialReference* reference = nullptr) {
    Ref<ISurvey> made;
    EXPECT_EQ(dataset->CreateSurvey(String(name).get(), reference, nullptr, made.Out()), S_OK);
    return made;
  }
  template <class I>
  Ref<I> Class(const char16_t* name) {
    // Looks the class up by name and returns the interface asked for. Count uses it as
    // ISurveyClass, while NewPoint asks for ISurveyPointClass to create objects.
    Ref<ISurveyClass> found;
    EXPECT_EQ(dataset.As<ISurveyClassContainer>()->get_SurveyClassByName(String(name).get(), found.Out()),
              S_OK);
    return found.As<I>();
  }
  // Counts in the whole class, not just in the fixture's survey. To count in one survey, the
  // condition has to say so.
  int32_t Count(const char16_t* surveyClass, const char16_t* condition = u"") {
    const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
    int32_t count = 0;
    filter->put_WhereClause(String(condition).get());
    EXPECT_EQ(Class<ISurveyClass>(surveyClass)->ObjectCount(filter, &count), S_OK);
    return count;
  }
  Ref<IKVPoint> Find(std::u16string_view name) {
    // The filter holds the name alone, without a survey. When several surveys have a point of that
    // name, the first one found is returned.
    const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
    Ref<IEnumSurveyObject> found;
    Ref<ISurveyObject> point;
    filter->put_WhereClause(String(u"Name = '" + std::u16string(name) + u"'").get());
    EXPECT_EQ(Class<ISurveyClass>(u"Point")->Search(filter, VARIANT_FALSE, found.Out()), S_OK);
    // An enumerator at its end answers S_FALSE, so a missing point fails the test here and its
    // name is printed with the failure.
    EXPECT_EQ(found->Next(point.Out()), S_OK) << os::ToUtf8(name);
    return point.As<IKVPoint>();
  }
  // Stored, without coordinates.
  Ref<IKVPoint> NewPoint(const char16_t* name, ISurvey* owner = nullptr) {
    Ref<ISurveyPoint> point;
    EXPECT_EQ(Class<ISurveyPointClass>(u"Point")->NewSurveyPoint(owner ? owner : survey.get(), point.Out()),
              S_OK);
    // The name is set before Store, so the row is written with it.
    EXPECT_EQ(point.As<IKVPoint>()->put_Name(String(name).get()), S_OK);
    EXPECT_EQ(point->Store(), S_OK);
    return point.As<IKVPoint>();
  }
  // The coordinate is stored but belongs to no point yet; AddCoordinate does that. Without `z` an
  // empty Variant is passed, which is not the same as a height of 0.
  Ref<IKVCoordinate> NewCoordinate(double x, double y, std::optional<double> z = {},
                                   ISurvey* owner = nullptr) {
    Ref<ICoordinate> coordinate;
    EXPECT_EQ(
        Class<ICoordinateClass>(u"Coordinate")->NewCoordinate(owner ? owner : survey.get(), coordinate.Out()),
        S_OK);
    EXPECT_EQ(coordinate->SetPosition(Variant(x), Variant(y), z ? Variant(*z) : Variant()), S_OK);
    EXPECT_EQ(coordinate->Store(), S_OK);
    return coordinate.As<IKVCoordinate>();
  }
  Ref<IKVPoint> NewPoint(const char16_t* name, double x, double y) {
    // The point is stored twice: first by name alone, then through Store once its coordinate has
    // been added. Both objects belong to the fixture's `survey`.
    const Ref<IKVPoint> point = NewPoint(name);
    EXPECT_EQ(point->AddCoordinate(NewCoordinate(x, y)), S_OK);
    Store(point);
    return point;
  }
  // As the editor does: the point, then what depends on it.
  void Store(const Ref<IKVPoint>& point) {
    Ref<ISurveyObjectSketch> sketch;
    const Ref<ISurveyObject> object = point.As<ISurveyObject>();
    // The object is stored before the sketch is made, so that the update of what depends on it
    // starts from the stored state.
    EXPECT_EQ(object->Store(), S_OK);
    EXPECT_EQ(dataset->CreateSketch(sketch.Out()), S_OK);
    EXPECT_EQ(sketch->AddObject(object), S_OK);
    EXPECT_EQ(sketch->Update(nullptr), S_OK);
  }
  Ref<IKVCoordinate> CurrentOf(const Ref<IKVPoint>& point, ISurvey* in = nullptr) {
    Ref<IKVCoordinate> current;
    VARIANT_BOOL fixed = VARIANT_FALSE;
    // The result isn't checked and `fixed` is dropped. When the call yields no coordinate, the
    // caller gets an empty reference and the test goes on.
    point->GetCurrentCoordinate(in ? in : survey.get(), current.Out(), &fixed);
    return current;
  }

  // Members are released in reverse order: the survey, the dataset and last the workspace that
  // they live in. Copies of the fixture share all three.
  Ref<IHostWorkspace> workspace;
  Ref<ISurveyDataset> dataset;
  Ref<ISurvey> survey;
};

// A property as a number; NaN when it is none.
template <class I, class J>
double Number(const Ref<I>& object, HRESULT (J::*get)(VARIANT*)) {
  // `J` is separate from `I` because a getter may be declared in a base interface of the object's.
  Variant value;
  EXPECT_EQ((object.get()->*get)(value.Out()), S_OK);
  // Only VT_R8 counts, so a long integer 5 gives NaN too. NaN equals nothing, not even itself;
  // test for it with std::isnan.
  return value.vt == VT_R8 ? value.dblVal : std::numeric_limits<double>::quiet_NaN();
}

}  // namespace package_testing
