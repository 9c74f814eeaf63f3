// A small town in plain survey classes, as programs make them that use no packages.
#pragma once

#include <map>
#include <vector>

#include "geodb/testing/workspace.h"
#include "idl/fieldstore.h"
#include "idl/host_geometry.h"
#include "idl/host_spatial_reference.h"

namespace program {

using com::Ref;
using com::String;
using geodb::testing::New;

// Holds the state that the Add methods share: the survey made last, into which they put new
// objects, and the points by name. So a survey has to be made before the first point, and a point
// before the distance or computation that names it; an unknown name makes named_.at throw.
class Town {
 public:
  explicit Town(ISurveyDatasetExtension* database) {
    const auto reference = New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem);
    const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    // Domain and extent cover the same square, from 0 to 10000 both ways. The places in BuildTown
    // have to lie inside it; the largest values there are 3874.05 and 4420.77.
    EXPECT_EQ(reference->SetDomain(0, 10000, 0, 10000), S_OK);
    EXPECT_EQ(extent->PutCoords(0, 0, 10000, 10000), S_OK);
    EXPECT_EQ(database->CreateSurveyDataset(String(u"TownSurvey").get(), reference, extent, nullptr, nullptr,
                                            dataset_.Out()),
              S_OK);
    points_ = NewClass(u"Points", voskSurveySOSurveyPoint).As<ISurveyPointClass>();
    coordinates_ = NewClass(u"Coordinates", voskSurveySOCoordinate).As<ICoordinateClass>();
    distances_ = NewClass(u"Distances", voskSurveySOSimpleMeasurement).As<ISimpleMeasurementClass>();
    computations_ = NewClass(u"Computations", voskSurveySOComputation).As<IComputationClass>();
    // The owner comes first, the part second, in the same direction as Relate links single objects
    // later: points own coordinates, distances and computations own points.
    Connect(points_, coordinates_);
    Connect(distances_, points_);
    Connect(computations_, points_);
  }

  // Makes the new survey the current one, so what is added afterwards goes there until the next
  // call.
  Ref<ISurvey> NewSurvey(const char16_t* name) {
    EXPECT_EQ(dataset_->CreateSurvey(String(name).get(), nullptr, nullptr, survey_.Out()), S_OK);
    return survey_;
  }
  Ref<ISurvey> NewSurvey(const char16_t* name, ISurveyFolder* folder) {
    EXPECT_EQ(folder->CreateSurvey(String(name).get(), nullptr, nullptr, survey_.Out()), S_OK);
    return survey_;
  }
  // Without a parent the folder is made directly in the dataset. The current survey stays as it
  // was.
  Ref<ISurveyFolder> NewFolder(const char16_t* name, ISurveyFolder* parent = nullptr) {
    Ref<ISurveyFolder> folder;
    EXPECT_EQ(parent ? parent->CreateSurveyFolder(String(name).get(), folder.Out())
                     : dataset_->CreateSurveyFolder(String(name).get(), folder.Out()),
              S_OK);
    return folder;
  }

  // Points, measurements and computations belong to the survey made last.
  void AddPoint(const char16_t* name, double x, double y, double z) {
    // The coordinate is stored first, then related to the point, and the point is stored last,
    // together with its name.
    Ref<ICoordinate> coordinate;
    EXPECT_EQ(coordinates_->NewCoordinate(survey_, coordinate.Out()), S_OK);
    EXPECT_EQ(coordinate->SetPosition(com::Variant(x), com::Variant(y), com::Variant(z)), S_OK);
    EXPECT_EQ(coordinate->Store(), S_OK);
    Ref<ISurveyPoint> point;
    EXPECT_EQ(points_->NewSurveyPoint(survey_, point.Out()), S_OK);
    Relate(point, coordinate, 0);
    Store(point, name);
    // Points are found by name across surveys, which lets a computation in one survey use a point
    // of another. A second point of the same name would take the place of the first here.
    named_[name] = point;
  }
  void AddDistance(const char16_t* name, const char16_t* from, const char16_t* to) {
    Ref<ISimpleMeasurement> distance;
    EXPECT_EQ(distances_->NewSimpleMeasurement(survey_, distance.Out()), S_OK);
    // The role tells the two ends apart: 0 is the point the distance starts from, 1 the one it
    // leads to.
    Relate(distance, named_.at(from), 0);
    Relate(distance, named_.at(to), 1);
    Store(distance, name);
  }
  // Takes several input points but one output point; the roles are what gives a computation its
  // place in the order of computing.
  void AddComputation(const char16_t* name, std::vector<const char16_t*> from, const char16_t* to) {
    Ref<IComputation> computation;
    EXPECT_EQ(computations_->NewComputation(survey_, computation.Out()), S_OK);
    for (const char16_t* point : from) Relate(computation, named_.at(point), voskSurveyPointRoleInput);
    Relate(computation, named_.at(to), voskSurveyPointRoleOutput);
    Store(computation, name);
  }

 private:
  // Gives the class a single field of its own, Name, with room for 64 characters. Store writes the
  // name as value 0, so a field added before this one would shift it.
  Ref<ISurveyClass> NewClass(const char16_t* name, voskSurveyObjectType type) {
    const auto field = New<IHostFieldEdit>(CLSID_HostField);
    field->put_Name(String(u"Name").get());
    field->put_Type(hostFieldString);
    field->put_Length(64);
    const auto fields = New<IHostFieldsEdit>(CLSID_HostFields);
    fields->AddField(field.As<IHostField>());
    Ref<ISurveyClass> created;
    EXPECT_EQ(dataset_->CreateSurveyClass(String(name).get(), type, nullptr, nullptr,
                                          fields.As<IHostFields>(), nullptr, nullptr, nullptr, created.Out()),
              S_OK);
    return created;
  }
  static void Connect(ISurveyClass* owner, ISurveyClass* part) {
    EXPECT_EQ(com::Query<ISurveyClassConnectivity>(owner)->Add(part, nullptr), S_OK);
  }
  static void Relate(IUnknown* owner, ISurveyObject* part, int32_t role) {
    EXPECT_EQ(com::Query<IRelsEdit>(owner)->AddRel(part, role, VARIANT_TRUE), S_OK);
  }
  static void Store(ISurveyObject* object, const char16_t* name) {
    EXPECT_EQ(object->put_Value(0, com::Variant(name)), S_OK);
    EXPECT_EQ(object->Store(), S_OK);
  }

  Ref<ISurveyDataset> dataset_;
  Ref<ISurvey> survey_;
  Ref<ISurveyPointClass> points_;
  Ref<ICoordinateClass> coordinates_;
  Ref<ISimpleMeasurementClass> distances_;
  Ref<IComputationClass> computations_;
  std::map<std::u16string, Ref<ISurveyPoint>> named_;
};

// Control points, a quay wall with its computations, and a pair of computations that wait for each other.
inline void BuildTown(ISurveyDatasetExtension* database) {
  Town town(database);
  town.NewSurvey(u"Control Network");
  // No computation has these three as its output. They are the fixed start from which the harbour
  // is computed.
  town.AddPoint(u"Church", 2310.42, 4105.18, 61.20);
  town.AddPoint(u"Water Tower", 3874.05, 4420.77, 74.85);
  town.AddPoint(u"Lighthouse", 3120.66, 1988.31, 38.40);

  const auto harbour = town.NewFolder(u"Harbour");
  town.NewSurvey(u"Quay Wall", harbour);
  town.AddPoint(u"Q1", 3015.20, 2540.11, 4.12);
  town.AddPoint(u"Q2", 3068.94, 2531.60, 4.15);
  town.AddPoint(u"Q3", 3121.07, 2522.87, 4.09);
  town.AddPoint(u"Crane Rail", 3070.15, 2548.02, 4.31);
  town.AddDistance(u"Q1 to Q2", u"Q1", u"Q2");
  town.AddDistance(u"Q2 to Q3", u"Q2", u"Q3");
  // Entered as they came to mind; the database finds the order.
  town.AddComputation(u"Crane rail offset", {u"Q2", u"Q3"}, u"Crane Rail");
  town.AddComputation(u"Second quay point", {u"Q1", u"Lighthouse"}, u"Q2");
  // In order of need this one comes first, as it rests on control alone. It gives Q1, from which
  // Q2 follows, then Q3 from Q2, and at last the crane rail from Q2 and Q3: entries three, two,
  // four, one.
  town.AddComputation(u"Free station at the quay", {u"Church", u"Water Tower", u"Lighthouse"}, u"Q1");
  town.AddComputation(u"Third quay point", {u"Q2"}, u"Q3");

  town.NewSurvey(u"Breakwater", town.NewFolder(u"2026", harbour));
  town.AddPoint(u"B1", 3420.00, 2110.50, 2.80);
  town.AddPoint(u"B2", 3466.30, 2074.25, 2.77);
  // Neither of the two can go first, since each needs the point that the other one yields. No
  // order satisfies both.
  town.AddComputation(u"B1 from B2", {u"B2"}, u"B1");
  town.AddComputation(u"B2 from B1", {u"B1"}, u"B2");
}

}  // namespace program
