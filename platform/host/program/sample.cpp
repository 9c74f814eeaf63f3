#include "host/program/sample.h"

#include <map>
#include <vector>

#include "com/module.h"
#include "com/variant.h"
#include "host/program/workspace_file.h"
#include "idl/host_fields.h"
#include "idl/host_geometry.h"
#include "idl/host_identifier.h"
#include "idl/host_spatial_reference.h"
#include "idl/markwork.h"
#include "idl/unitbase.h"
#include "os/files.h"
#include "os/process.h"
#include "os/text.h"

namespace host {

namespace {

using com::Ref;
using com::String;

template <class I>
Ref<I> New(const CLSID& clsid) {
  Ref<I> object;
  Do("A component is missing", com::CreateObject(clsid, &object));
  return object;
}

class Sample {
 public:
  explicit Sample(ISurveyDatasetExtension* database) {
    const auto reference = New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem);
    const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    Do("The domain is refused", reference->SetDomain(0, 10000, 0, 10000));
    Do("The extent is refused", extent->PutCoords(0, 0, 10000, 10000));
    Do("The sample can't be created",
       database->CreateSurveyDataset(String(u"TownSurvey").get(), reference, extent, nullptr, nullptr,
                                     dataset_.Out()));
    InstallPoints();
    distances_ = NewClass(u"Distances", voskSurveySOSimpleMeasurement).As<ISimpleMeasurementClass>();
    computations_ = NewClass(u"Computations", voskSurveySOComputation).As<IComputationClass>();
    Connect(distances_, points_);
    Connect(computations_, points_);
  }

  Ref<ISurvey> NewSurvey(const char16_t* name) {
    Do("A survey can't be created",
       dataset_->CreateSurvey(String(name).get(), nullptr, nullptr, survey_.Out()));
    return survey_;
  }
  Ref<ISurvey> NewSurvey(const char16_t* name, ISurveyFolder* folder) {
    Do("A survey can't be created",
       folder->CreateSurvey(String(name).get(), nullptr, nullptr, survey_.Out()));
    return survey_;
  }
  Ref<ISurveyFolder> NewFolder(const char16_t* name, ISurveyFolder* parent = nullptr) {
    Ref<ISurveyFolder> folder;
    Do("A folder can't be created", parent ? parent->CreateSurveyFolder(String(name).get(), folder.Out())
                                           : dataset_->CreateSurveyFolder(String(name).get(), folder.Out()));
    return folder;
  }

  // Points, measurements and computations belong to the survey made last.
  void AddPoint(const char16_t* name, double x, double y, double z) {
    Ref<ICoordinate> coordinate;
    Do("A coordinate can't be created", coordinates_->NewCoordinate(survey_, coordinate.Out()));
    Do("A coordinate is refused", coordinate->SetPosition(com::Variant(x), com::Variant(y), com::Variant(z)));
    Do("A coordinate can't be stored", coordinate->Store());
    Ref<ISurveyPoint> point;
    Ref<ISurveyObjectSketch> sketch;
    Do("A point can't be created", points_->NewSurveyPoint(survey_, point.Out()));
    const auto named = point.As<IKVPoint>();
    Do("A name is refused", named->put_Name(String(name).get()));
    Do("A point can't be stored", point->Store());
    Do("A coordinate is refused", named->AddCoordinate(coordinate.As<IKVCoordinate>()));
    Do("A point can't be stored", point->Store());
    Do("A point can't be placed", dataset_->CreateSketch(sketch.Out()));
    Do("A point can't be placed", sketch->AddObject(point));
    Do("A point can't be placed", sketch->Update(nullptr));
    named_[name] = point;
  }
  void AddDistance(const char16_t* name, const char16_t* from, const char16_t* to) {
    Ref<ISimpleMeasurement> distance;
    Do("A measurement can't be created", distances_->NewSimpleMeasurement(survey_, distance.Out()));
    Relate(distance, named_.at(from), 0);
    Relate(distance, named_.at(to), 1);
    Store(distance, name);
  }
  void AddComputation(const char16_t* name, std::vector<const char16_t*> from, const char16_t* to) {
    Ref<IComputation> computation;
    Do("A computation can't be created", computations_->NewComputation(survey_, computation.Out()));
    for (const char16_t* point : from) Relate(computation, named_.at(point), voskSurveyPointRoleInput);
    Relate(computation, named_.at(to), voskSurveyPointRoleOutput);
    Store(computation, name);
  }

 private:
  // Those of a package, which the map can draw.
  void InstallPoints() {
    const auto package = New<ISurveyModel>(CLSID_PointModel);
    int32_t count = 0;
    Do("The points' package can't be read", package->get_SurveyExtensionCount(&count));
    for (int32_t i = 0; i < count; ++i) {
      Ref<IHostIdentifier> extension;
      package->get_SurveyExtensionClsid(i, extension.Out());
      Do("The points' package can't be added",
         dataset_.As<ISurveyContainer>()->RegisterSurveyExtension(extension));
    }
    Do("The points' package can't be read", package->get_SurveyClassDefCount(&count));
    for (int32_t i = 0; i < count; ++i) {
      Ref<ISurveyClassDef> definition;
      Do("The points' package can't be read", package->get_SurveyClassDef(i, definition.Out()));
      const Ref<ISurveyClass> created = NewClass(definition);
      if (const auto points = created.As<ISurveyPointClass>()) points_ = points;
      if (const auto coordinates = created.As<ICoordinateClass>()) coordinates_ = coordinates;
    }
    Connect(points_, coordinates_);
  }
  Ref<ISurveyClass> NewClass(ISurveyClassDef* definition) {
    String name;
    voskSurveyObjectType type = voskSurveySOAny;
    Ref<IHostIdentifier> extension, object, package;
    Ref<IHostFields> fields;
    Ref<IHostGeometryDef> shape;
    Ref<ISurveyClass> created;
    int32_t count = 0;
    definition->get_Name(name.Out());
    definition->get_SurveyObjectType(&type);
    definition->get_ExtensionClsid(extension.Out());
    definition->get_ObjectClsid(object.Out());
    definition->get_ModelID(package.Out());
    definition->get_Fields(fields.Out());
    definition->get_GeometryDef(shape.Out());
    Do("A survey class can't be created",
       dataset_->CreateSurveyClass(name.get(), type, extension, object, fields, shape, nullptr, package,
                                   created.Out()));
    const auto schema = created.As<ISchema>();
    definition->get_FieldCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<IUnitbase> unit;
      Ref<IHostIdentifier> category;
      definition->GetFieldSR(i, unit.Out(), category.Out());
      if (unit) Do("A unit is refused", schema->SetUnitbase(i, unit, category));
    }
    definition->get_IndexCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<IHostIndex> index;
      definition->get_Index(i, index.Out());
      Do("An index is refused", schema->AddIndex(index));
    }
    return created;
  }
  Ref<ISurveyClass> NewClass(const char16_t* name, voskSurveyObjectType type) {
    const auto field = New<IHostFieldEdit>(CLSID_HostField);
    field->put_Name(String(u"Name").get());
    field->put_Type(hostFieldString);
    field->put_Length(64);
    const auto fields = New<IHostFieldsEdit>(CLSID_HostFields);
    fields->AddField(field.As<IHostField>());
    Ref<ISurveyClass> created;
    Do("A survey class can't be created",
       dataset_->CreateSurveyClass(String(name).get(), type, nullptr, nullptr, fields.As<IHostFields>(),
                                   nullptr, nullptr, nullptr, created.Out()));
    return created;
  }
  static void Connect(ISurveyClass* owner, ISurveyClass* part) {
    Do("Survey classes can't be related", com::Query<ISurveyClassConnectivity>(owner)->Add(part, nullptr));
  }
  static void Relate(IUnknown* owner, ISurveyObject* part, int32_t role) {
    Do("A relation is refused", com::Query<IRelsEdit>(owner)->AddRel(part, role, VARIANT_TRUE));
  }
  static void Store(ISurveyObject* object, const char16_t* name) {
    Do("A name is refused", object->put_Value(0, com::Variant(name)));
    Do("A survey object can't be stored", object->Store());
  }

  Ref<ISurveyDataset> dataset_;
  Ref<ISurvey> survey_;
  Ref<ISurveyPointClass> points_;
  Ref<ICoordinateClass> coordinates_;
  Ref<ISimpleMeasurementClass> distances_;
  Ref<IComputationClass> computations_;
  std::map<std::u16string, Ref<ISurveyPoint>> named_;
};

}  // namespace

void CreateSampleDataset(ISurveyDatasetExtension* database) {
  Sample sample(database);
  sample.NewSurvey(u"Control Network");
  sample.AddPoint(u"Church", 2310.42, 4105.18, 61.20);
  sample.AddPoint(u"Water Tower", 3874.05, 4420.77, 74.85);
  sample.AddPoint(u"Lighthouse", 3120.66, 1988.31, 38.40);

  const auto harbour = sample.NewFolder(u"Harbour");
  sample.NewSurvey(u"Quay Wall", harbour);
  sample.AddPoint(u"Q1", 3015.20, 2540.11, 4.12);
  sample.AddPoint(u"Q2", 3068.94, 2531.60, 4.15);
  sample.AddPoint(u"Q3", 3121.07, 2522.87, 4.09);
  sample.AddPoint(u"Crane Rail", 3070.15, 2548.02, 4.31);
  sample.AddDistance(u"Q1 to Q2", u"Q1", u"Q2");
  sample.AddDistance(u"Q2 to Q3", u"Q2", u"Q3");
  // Entered as they came to mind; the database finds the order.
  sample.AddComputation(u"Crane rail offset", {u"Q2", u"Q3"}, u"Crane Rail");
  sample.AddComputation(u"Second quay point", {u"Q1", u"Lighthouse"}, u"Q2");
  sample.AddComputation(u"Free station at the quay", {u"Church", u"Water Tower", u"Lighthouse"}, u"Q1");
  sample.AddComputation(u"Third quay point", {u"Q2"}, u"Q3");

  sample.NewSurvey(u"Breakwater", sample.NewFolder(u"2026", harbour));
  sample.AddPoint(u"B1", 3420.00, 2110.50, 2.80);
  sample.AddPoint(u"B2", 3466.30, 2074.25, 2.77);
  sample.AddComputation(u"B1 from B2", {u"B2"}, u"B1");
  sample.AddComputation(u"B2 from B1", {u"B1"}, u"B2");
}

void CreateSample(const os::Path& file) {
  const os::Path part(file.text() + u".new" + os::FromUtf8(std::to_string(os::ProcessId())));
  try {
    CreateSampleDataset(SurveyDatabaseOf(CreateWorkspace(part)));
    if (const os::Status moved = os::MoveFile(part, file, false); !moved.ok())
      throw std::runtime_error(os::ToUtf8(moved.message()));
  } catch (const std::exception& problem) {
    (void)os::DeleteFile(part);
    throw std::runtime_error("'" + file.Native() + "' can't be created: " + problem.what());
  }
}

}  // namespace host
