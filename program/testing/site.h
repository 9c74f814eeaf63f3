// A small site in a coordinate system that the sample doesn't have, or in a workspace of many users, with the
// map that shows it.
#pragma once

#include "common/packages/install.h"
#include "common/packages/model_classes.h"
#include "common/packages/model_order.h"
#include "common/packages/testing/package_dataset.h"
#include "host/map_window/map_editor.h"
#include "os/numbers.h"
#include "program/testing/workspace_contents.h"

namespace program {

// By EPSG numbers; 0: none.
struct Site {
  int32_t dataset, project;
  // The workspace is then made by a command instead of the local factory, the project is locked
  // before points are added, and the classes are registered as versioned.
  bool shared = false;
  // A second dataset, "Harbour", goes into the same workspace and onto the same map.
  bool twoDatasets = false;
};
inline constexpr int32_t kDegrees = 4269, kFeet = 2230, kMetres = 26911, kNone = 0;
// Dataset first, then project. They often differ, so that places have to be converted between the
// two; the pair without any system covers unknown coordinates.
inline constexpr Site kSites[] = {
    {kFeet, kFeet},   {kFeet, kMetres}, {kDegrees, kMetres},      {kDegrees, kFeet},
    {kMetres, kFeet}, {kNone, kNone},   {kMetres, kMetres, true}, {kMetres, kFeet, false, true}};

// The constructor does all the work, and each step builds on the members that earlier ones have
// set: workspace, dataset with its project, points, house, map. A step that fails is reported as a
// test failure, but the next ones still run.
class SiteMaker {
 public:
  SiteMaker(const os::Path& file, const Site& site)
      : dataset_(ReferenceOf(site.dataset)), project_(ReferenceOf(site.project)) {
    if (site.shared) {
      // The path stands in single quotes for the shell, so it must not contain one itself.
      EXPECT_EQ(std::system((CREATE_SERVER_WORKSPACE " '" + file.Native() + "'").c_str()), 0);
      workspace_ = OpenAnyWorkspace(file);
    } else {
      EXPECT_EQ(New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                    ->Create(String(file.text()).get(), nullptr, workspace_.Out()),
                S_OK);
    }
    if (site.twoDatasets) {
      constexpr double kBeside = 12;  // metres
      // MakeDataset and AddPoint work on surveys_ and survey_, which the call for "Site" replaces.
      // So the harbour is filled first and then kept in harbour_. Its points don't go into
      // points_, and the house is linked to those of the site only.
      MakeDataset(u"Harbour", u"Quay");
      // Moved 12 metres to the east: the harbour's points have the same names as the site's, but
      // stand at 12, 42 and 72 instead of 0, 30 and 60.
      for (int i = 0; i < 9; ++i) AddPoint(i, kBeside);
      harbour_ = surveys_;
    }
    MakeDataset(u"Site", u"Main Street");
    if (site.shared) {
      EXPECT_EQ(survey_.As<ISurveyLock>()->Lock(), S_OK);
    }
    for (int i = 0; i < 9; ++i) points_.push_back(AddPoint(i));
    AddHouse();
    // Only now, since houses_ is set by AddHouse, and the points and the house are stored by then.
    if (site.shared) {
      EXPECT_EQ(surveys_.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
      EXPECT_EQ(houses_.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
    }
    SaveMap(file.WithExtension(u".bwmap"));
  }

 private:
  template <class T>
  using Ref = com::Ref<T>;
  using String = com::String;
  using Variant = com::Variant;
  template <class I>
  static Ref<I> New(const CLSID& clsid) {
    return geodb::testing::New<I>(clsid);
  }

  // Every code except kNone and kDegrees is taken as a projected system, so another geographic one
  // would need a case of its own. Static, as the constructor calls it before the members are
  // there.
  static Ref<IHostSpatialReference> ReferenceOf(int32_t code) {
    Ref<IHostSpatialReference> reference;
    if (code == kNone) return New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem);
    if (code != kDegrees) return package_testing::ProjectedReference(code);
    EXPECT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                  ->CreateGeographicCoordinateSystem(code, reference.Out()),
              S_OK);
    return reference;
  }
  // A place in metres from the middle of the site.
  Ref<IHostPoint> At(double east, double north, const Ref<IHostSpatialReference>& reference) {
    const auto point = New<IHostPoint>(CLSID_HostPoint);
    point->PutCoords(484000 + east, 3620000 + north);
    // Project converts from the reference that the point has, so this must be set first. The
    // numbers above are metres in kMetres; afterwards the point has the units of `reference`.
    point->put_SpatialReference(ReferenceOf(kMetres));
    EXPECT_EQ(point->Project(reference), S_OK);
    return point;
  }

  // Leaves the new dataset in surveys_ and its project in survey_, in place of any earlier ones.
  void MakeDataset(const char16_t* name, const char16_t* project) {
    constexpr double kReach = 5000;
    constexpr common::InstallTexts kNoTexts = {};
    Ref<IHostIdentifier> clsid;
    Ref<IUnknown> extension;
    const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    double left = 0, bottom = 0, right = 0, top = 0;
    // Two opposite corners, 5000 metres from the middle each way, are converted and span the
    // extent. The points lie at most 72 metres east and 40 north of the middle, so a slight turn
    // between the systems doesn't matter.
    At(-kReach, -kReach, dataset_)->QueryCoords(&left, &bottom);
    At(kReach, kReach, dataset_)->QueryCoords(&right, &top);
    extent->PutCoords(left, bottom, right, top);
    common::CreateUID(CLSID_SurveyDatasetExtension, &clsid);
    workspace_.As<IHostWorkspaceExtensions>()->FindExtension(clsid, extension.Out());
    EXPECT_EQ(extension.As<ISurveyDatasetExtension>()->CreateSurveyDataset(
                  String(name).get(), dataset_, extent, nullptr, nullptr, surveys_.Out()),
              S_OK);
    common::PackageContent content;
    const std::vector<Ref<ISurveyModel>> models = common::InstalledModels();
    // All models put their share into one content, which is installed once. This comes before the
    // first point, which looks up its classes by name.
    for (const Ref<ISurveyModel>& model : models) {
      content.TakeExtensions(model);
      content.TakeSurveyFields(model);
    }
    EXPECT_EQ(common::BuildClassDefinitions(models, &content.classes), S_OK);
    EXPECT_EQ(
        common::InstallPackages(surveys_, content, kNoTexts,
                                [](const std::u16string& problem) { ADD_FAILURE() << os::ToUtf8(problem); }),
        S_OK);
    EXPECT_EQ(surveys_->CreateSurvey(String(project).get(), project_, nullptr, survey_.Out()), S_OK);
  }

  template <class I>
  Ref<I> Class(const char16_t* name) {
    Ref<ISurveyClass> found;
    surveys_.As<ISurveyClassContainer>()->get_SurveyClassByName(String(name).get(), found.Out());
    return found.As<I>();
  }
  Ref<ISurveyPoint> AddPoint(int number, double beside = 0) {
    Ref<ISurveyPoint> point;
    Ref<ICoordinate> coordinate;
    Ref<ISurveyObjectSketch> sketch;
    double x = 0, y = 0;
    // Three in a row, 30 metres apart, with 20 metres between rows: number 5 stands 60 east and 20
    // north. The place is in the project's system, while the house uses the dataset's.
    At(30 * (number % 3) + beside, 20 * (number / 3), project_)->QueryCoords(&x, &y);
    const std::u16string name = u"CP" + os::Digits(number);
    EXPECT_EQ(Class<ISurveyPointClass>(u"Point")->NewSurveyPoint(survey_, point.Out()), S_OK);
    EXPECT_EQ(Class<ICoordinateClass>(u"Coordinate")->NewCoordinate(survey_, coordinate.Out()), S_OK);
    // The height is the same number in each system; only x and y are converted.
    EXPECT_EQ(coordinate->SetPosition(Variant(x), Variant(y), Variant(100.0)), S_OK);
    // The coordinate is stored before the point takes it, and the point before the sketch does.
    EXPECT_EQ(coordinate->Store(), S_OK);
    EXPECT_EQ(point.As<IKVPoint>()->put_Name(String(name).get()), S_OK);
    EXPECT_EQ(point.As<IKVPoint>()->AddCoordinate(coordinate.As<IKVCoordinate>()), S_OK);
    EXPECT_EQ(point->Store(), S_OK);
    EXPECT_EQ(surveys_->CreateSketch(sketch.Out()), S_OK);
    EXPECT_EQ(sketch->AddObject(point), S_OK);
    EXPECT_EQ(sketch->Update(nullptr), S_OK);
    return point;
  }

  // Between four of the points, and linked to them.
  void AddHouse() {
    using namespace geodb::testing;
    const auto definition = geodb::testing::New<IHostGeometryDefEdit>(CLSID_HostGeometryDef);
    const auto shape = NewField(u"Shape", hostFieldGeometry);
    definition->put_GeometryType(hostGeometryPolygon);
    definition->putref_SpatialReference(dataset_);
    shape.As<IHostFieldEdit>()->putref_GeometryDef(definition.As<IHostGeometryDef>());
    Ref<IHostObjectClass> made;
    Ref<IHostFeature> house;
    EXPECT_EQ(workspace_.As<IHostFeatureWorkspace>()->CreateFeatureClass(
                  String(u"Buildings").get(), FieldsOf({NewField(u"ID", hostFieldOID), shape}), nullptr,
                  nullptr, 1, String(u"Shape").get(), nullptr, made.Out()),
              S_OK);
    houses_ = made.As<IHostFeatureClass>();
    EXPECT_EQ(surveys_.As<IFeatureClassConnectivity>()->Add(houses_), S_OK);
    const auto ring = geodb::testing::New<IHostPointCollection>(CLSID_HostRing);
    ring.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    // Point numbers, round a rectangle of 30 by 20 metres: (0, 0), (30, 0), (30, 20), (0, 20) and
    // back to the first, which closes the ring.
    for (const int corner : {0, 1, 4, 3, 0}) {
      int32_t id = 0;
      const Ref<IHostPoint> at = At(30 * (corner % 3), 20 * (corner / 3), dataset_);
      points_[static_cast<std::size_t>(corner)]->get_UniqueID(&id);
      at.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
      // The vertex carries the id of the survey point at the same place, which is what links the
      // two. Ids are switched on for the ring and for each vertex.
      at->put_ID(id);
      EXPECT_EQ(ring->AddPoint(at), S_OK);
    }
    EXPECT_EQ(houses_->CreateFeature(house.Out()), S_OK);
    EXPECT_EQ(house->putref_Shape(ring.As<IHostGeometry>()), S_OK);
    EXPECT_EQ(house->Store(), S_OK);
  }

  void SaveMap(const os::Path& document) {
    host::MapEditor editor;
    EXPECT_EQ(editor.Start(), S_OK);
    for (const Ref<IHostDataset>& data :
         {houses_.As<IHostDataset>(), harbour_.As<IHostDataset>(), surveys_.As<IHostDataset>()}) {
      // There is no harbour in sites with one dataset.
      if (!data) continue;
      Ref<IHostName> name;
      data->GetFullName(name.Out());
      EXPECT_EQ(editor.AddData(name), S_OK);
    }
    // Counts on the survey layers standing at the top of the map, above the houses: layer 0, and
    // layer 1 too if there is a harbour.
    for (int32_t i = 0; i < (harbour_ ? 2 : 1); ++i) {
      Ref<IHostLayer> surveys;
      EXPECT_EQ(editor.application().document().map()->get_Layer(i, surveys.Out()), S_OK);
      EXPECT_EQ(surveys.As<ISurveyLayer>()->put_ShowAllSurveys(VARIANT_TRUE), S_OK);  // colleagues make some
    }
    editor.ZoomToAll();
    EXPECT_EQ(editor.application().document().Save(document), S_OK);
    editor.Stop();
  }

  Ref<IHostSpatialReference> dataset_, project_;
  Ref<IHostWorkspace> workspace_;
  Ref<ISurveyDataset> surveys_, harbour_;
  Ref<ISurvey> survey_;
  Ref<IHostFeatureClass> houses_;
  // The place in this list is the number in the name: points_[4] is CP4. AddHouse relies on that.
  std::vector<Ref<ISurveyPoint>> points_;
};

}  // namespace program
