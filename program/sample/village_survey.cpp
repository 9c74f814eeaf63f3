/*
 * Enters the village's survey into a new dataset, has it computed, and draws buildings, roads, the
 * plot and trees over the resulting points. SurveyVillage creates the dataset, runs EnterSurvey
 * inside one edit operation, and calls DrawFeatures once the edits are saved. Office does the
 * entering; its map from names to survey points is the shared state, so a mark has to be added
 * before an observation, a computation or a vertex can refer to it. The computations build on one
 * another, from control marks to stations to details, and drawing reads their results.
 */
#include "program/sample/village_survey.h"

#include <map>
#include <numbers>

#include "com/module.h"
#include "com/variant.h"
#include "common/identifiers.h"
#include "common/packages/install.h"
#include "common/packages/model_classes.h"
#include "common/packages/model_order.h"
#include "idl/host_fields.h"
#include "idl/host_geometry.h"
#include "idl/host_spatial_reference.h"
#include "idl/linework.h"
#include "idl/markwork.h"
#include "idl/stationwork.h"
#include "os/text.h"
#include "program/resource_ids.h"
#include "program/sample/village.h"
#include "program/workspace_file.h"

namespace program {

namespace {

using com::Ref;
using com::String;
using com::Variant;
using village::Instrument;
using village::Mark;
using village::Place;

// A full circle has 400 gon or 2π radians, so multiplying by kGon turns gon into radians. kRod, in
// metres, goes both into the simulated sight and into the stored rod height; the two must agree,
// or computed heights shift by the difference.
constexpr double kGon = std::numbers::pi / 200, kRod = 1.6;

template <class I>
Ref<I> New(const CLSID& clsid) {
  Ref<I> object;
  Do("A component is missing", com::CreateObject(clsid, &object));
  return object;
}

// The dataset and the shape field of the feature classes both get their system here, so survey
// coordinates can be used as vertices without a conversion.
Ref<IHostSpatialReference> Reference() {
  constexpr int32_t kUtm32 = 25832;
  Ref<IHostSpatialReference> reference;
  Do("The coordinate system is missing", New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                                             ->CreateProjectedCoordinateSystem(kUtm32, reference.Out()));
  return reference;
}

Ref<ISurveyDataset> NewDataset(IHostWorkspace* workspace, const Place& centre) {
  constexpr double kReach = 5000;
  constexpr common::InstallTexts kTexts = {.classFailed = kTextClassFailed,
                                           .unitFailed = kTextUnitFailed,
                                           .domainFailed = kTextDomainFailed,
                                           .indexFailed = kTextIndexFailed,
                                           .relationFailed = kTextRelationFailed};
  // The extent is a square of 10 km around the centre: a centre at x = 3000 gives -2000 to 8000.
  // SurveyVillage passes the first control mark as the centre.
  const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
  Ref<ISurveyDataset> dataset;
  Do("The extent is refused",
     extent->PutCoords(centre.x - kReach, centre.y - kReach, centre.x + kReach, centre.y + kReach));
  Do("The survey dataset can't be created",
     SurveyDatabaseOf(workspace)->CreateSurveyDataset(String(u"Village").get(), Reference(), extent, nullptr,
                                                      nullptr, dataset.Out()));
  common::PackageContent content;
  // The same list serves the extensions, the survey fields and the class definitions below, so the
  // three parts of the content describe the same packages.
  const std::vector<Ref<ISurveyModel>> models = common::InstalledModels();
  for (const Ref<ISurveyModel>& model : models) {
    content.TakeExtensions(model);
    content.TakeSurveyFields(model);
  }
  Do("The packages' classes can't be read", common::BuildClassDefinitions(models, &content.classes));
  // The callback throws, so the first problem reported ends the installation with its own text,
  // and no dataset is returned.
  Do("The packages can't be installed",
     common::InstallPackages(dataset, content, kTexts, [](const std::u16string& problem) {
       throw std::runtime_error(os::ToUtf8(problem));
     }));
  return dataset;
}

// Enters what a crew brings home, and computes it.
class Office {
 public:
  // LeaveOutPrefix asks survey_ for an extension, so it can only follow CreateSurvey. It also
  // comes before the first point gets a name.
  explicit Office(ISurveyDataset* dataset) : dataset_(dataset) {
    Do("The survey can't be created",
       dataset->CreateSurvey(String(u"Main Street").get(), nullptr, nullptr, survey_.Out()));
    LeaveOutPrefix();
  }

  // For marks whose position is given. AddPoint alone stores no position, so a computation that
  // starts from a mark needs it to have come through here or to have been placed by an earlier
  // computation.
  void AddKnown(const Mark& mark) {
    Ref<ICoordinate> coordinate;
    AddPoint(mark);
    Do("A coordinate can't be created",
       Class<ICoordinateClass>(u"Coordinate")->NewCoordinate(survey_, coordinate.Out()));
    Do("A coordinate is refused",
       coordinate->SetPosition(Variant(mark.at.x), Variant(mark.at.y), Variant(mark.at.z)));
    Do("A coordinate can't be stored", coordinate->Store());
    // AddPoint has just entered the name, so this lookup finds the new point. The coordinate is
    // stored on its own first and then attached; Update stores the point again with it.
    const Ref<IKVPoint>& point = points_.at(mark.name);
    Do("A coordinate can't be used", point->AddCoordinate(coordinate.As<IKVCoordinate>()));
    Update({point.As<ISurveyObject>()});
  }
  // Only the name is used, not mark.at: the position has to come from a coordinate or a
  // computation. Names must be unique, because a second mark of the same name would take over the
  // entry in points_ while the earlier point stays stored.
  void AddPoint(const Mark& mark) {
    Ref<ISurveyPoint> point;
    Do("A point can't be created", Class<ISurveyPointClass>(u"Point")->NewSurveyPoint(survey_, point.Out()));
    const auto named = point.As<IKVPoint>();
    Do("A name is refused", named->put_Name(String(mark.name).get()));
    Do("A point can't be stored", point->Store());
    points_[mark.name] = named;
  }

  // The instrument over `at`, and everything that is seen from there.
  Ref<ITacmoSetup> Observe(const Mark& at, const std::vector<Mark>& targets) {
    // The number is raised first, so it starts at 1. It seeds the instrument's errors and varies
    // its height: setup 1 stands at 1.53 m, setup 8 at 1.60 m, setup 9 at 1.52 m again. Adding or
    // moving a call of Observe therefore changes the readings of the setups after it.
    ++setups_;
    Instrument instrument(at.at, 1.52 + 0.01 * (setups_ % 9), setups_);
    Ref<ICompositeMeasurement> made;
    Do("A setup can't be created",
       Class<ICompositeMeasurementClass>(u"TacmoSetup")->NewCompositeMeasurement(survey_, made.Out()));
    const auto setup = made.As<ITacmoSetup>();
    Do("A setup is refused", setup->put_Name(String(at.name).get()));
    Do("A setup is refused", setup->put_SetupPoint(PointOf(at)));
    Do("A setup is refused", made.As<IInstrumentSetup>()->put_InstrumentHeight(Variant(instrument.height())));
    // The setup is stored before measurements are added to it, and once more after the loop, when
    // they are attached.
    Do("A setup can't be stored", made->Store());
    for (const Mark& target : targets) {
      const Instrument::Reading reading = instrument.Sight(target.at, kRod);
      Ref<ISimpleMeasurement> sight;
      Do("A measurement can't be created",
         Class<ISimpleMeasurementClass>(u"TacmoMeasurement")->NewSimpleMeasurement(survey_, sight.Out()));
      const auto ends = sight.As<ITacmoMeasurement>();
      const auto values = sight.As<IPolarMeasurement>();
      // The list is built in full, from left to right, before the loop looks at a result. The
      // order counts, as the sight is stored before it joins the setup; a failure doesn't stop the
      // later calls, and the first one in the list is reported.
      for (const HRESULT result :
           {ends->put_Point(voskSurveyTacmoMeasurementRoleOriginPoint, PointOf(at)),
            ends->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, PointOf(target)),
            values->put_HzAngle(Variant(reading.direction)),
            values->put_SlopeDistance(Variant(reading.distance)), values->put_VAngle(Variant(reading.zenith)),
            values->put_RodHeight(Variant(kRod)), sight.As<IGraphicsObject>()->ManageGeometry(nullptr),
            sight->Store(), setup->AddMeasurement(sight)})
        Do("A measurement is refused", result);
    }
    Do("A setup can't be stored", made->Store());
    return setup;
  }

  // `method` in the field of that number, where there is a choice.
  void ComputeStations(const char16_t* className, const char16_t* name,
                       const std::vector<Ref<ITacmoSetup>>& setups, const std::vector<Mark>& known,
                       int32_t methodField = -1, int16_t method = 0) {
    // The setups, the usage of points and the settings must be in place before Compute at the end.
    // Optional interfaces are asked for one by one, so one method serves the different classes of
    // computation.
    const Ref<IComputation> computation = NewComputation(className);
    const auto parts = computation.As<ITacmoComputation>();
    if (const auto named = computation.As<ITacmoObjectName>())
      Do("A name is refused", named->put_Name(String(name).get()));
    for (const Ref<ITacmoSetup>& setup : setups)
      Do("A setup can't be used", parts->AddSetup(setup.As<ISurveyObject>()));
    // These points are held where they are; the remaining points of the setups are what the
    // computation has to place. They need coordinates by now.
    for (const Mark& point : known)
      Do("A point can't be used",
         parts->put_PointUsage(points_.at(point.name).As<ISurveyObject>(), voskSurveyPointUsageFixed));
    // The method field is written only for classes with a sequence of setups. Callers that leave
    // methodField at -1 count on their class not having this interface.
    if (const auto several = computation.As<IMultiSetupTacmoComputation>()) {
      const auto sequence = New<IMultiSetupContainer>(CLSID_MultiSetupContainer);
      // Setups enter the sequence in the order of the argument. For a traverse that is the route,
      // from the first known mark to the last.
      for (const Ref<ITacmoSetup>& setup : setups) {
        Ref<ISurveyPoint> point;
        setup->get_SetupPoint(point.Out());
        Do("A setup has no place", sequence->Insert(-1, point, setup.As<ICompositeMeasurement>()));
      }
      Do("The order of setups is refused", several->put_SetupSequence(sequence));
      Do("A method is refused", computation->put_Value(methodField, Variant(method)));
    }
    if (const auto accuracies = computation.As<IAdjustmentSettings>()) Expect(accuracies);
    if (const auto limits = computation.As<ITacmoComputationLimits>()) Limit(limits);
    Compute(computation, name);
  }

  // What a new computation in the form begins with, but for the 2 cm along and across a traverse.
  static void Limit(ITacmoComputationLimits* limits) {
    using L = ITacmoComputationLimits;
    // The first pair fixes the type for the list, so the setters named here must share one
    // signature. Angles are multiplied by kGon and lengths stay in metres: 0.0085 gon becomes
    // about 0.000134 radians.
    for (const auto& [put, value] : {std::pair{&L::put_StdDevOrientatn, 0.0085 * kGon},
                                     {&L::put_StdDevPosition, 0.02},
                                     {&L::put_StdDevElevation, 0.05},
                                     {&L::put_LatitudeMisc, 0.02},
                                     {&L::put_DepartureMisc, 0.02},
                                     {&L::put_AngleMisc, 0.03 * kGon}})
      Do("A limit is refused", (limits->*put)(Variant(value)));
  }
  static void Expect(IAdjustmentSettings* accuracies) {
    using A = IAdjustmentSettings;
    // A thousandth of a gon in radians, about 0.0000157.
    constexpr double kMilligon = kGon / 1000;
    // The distance has a constant part of 3 mm and one that grows with length: 2 ppm of 100 m are
    // 0.2 mm. The centring and height values are in metres too.
    for (const auto& [put, value] : {std::pair{&A::put_StdDevHzAngle, kMilligon},
                                     {&A::put_StdDevVAngle, kMilligon},
                                     {&A::put_StdDevDistance, 0.003},
                                     {&A::put_StdDevDistancePpm, 2.0},
                                     {&A::put_StdDevSetupCenteringError, 0.0005},
                                     {&A::put_StdDevTargetCenteringError, 0.0005},
                                     {&A::put_StdDevInstrHeight, 0.001},
                                     {&A::put_StdDevRodHeight, 0.001},
                                     {&A::put_SignifAlpha, 1.0},
                                     {&A::put_QualityBeta, 80.0}})
      Do("An accuracy is refused", (accuracies->*put)(Variant(value)));
  }

  // Every `step` along the street.
  void StakeOut(const std::vector<Place>& axis, const Mark& from, const Mark& to, double step) {
    // Both end marks must have been added with coordinates; the stations between them are created
    // here and get their places from the computation. `step` has to be positive for the loop to
    // end, and at least a metre, since names carry whole metres and would repeat.
    const Ref<IComputation> computation = NewComputation(u"COGO_StationOffset");
    const auto stations = computation.As<ICOGOStationAndOffset>();
    const auto line = New<IHostPolyline>(CLSID_HostPolyline);
    for (const Place& place : axis) Add(line, place);
    for (const HRESULT result :
         {stations->put_FromPoint(PointOf(from)), stations->put_ToPoint(PointOf(to)),
          stations->put_StationingLine(line), stations->put_Type(voskSurveyCOGOStationAndOffsetFixedDist)})
      Do("The street's axis is refused", result);
    // Stopping half a step before the end keeps the last station from crowding the end mark. With
    // a step of 25 and 110 m between the marks the limit is 97.5, so stations stand at 25, 50 and
    // 75; with 115 m the limit is 102.5 and 100 is added.
    for (double at = step; at < village::Distance(from.at, to.at) - step / 2; at += step) {
      // The place stays at zero because AddPoint doesn't read it. The point must exist before
      // AddSegment can name it.
      const Mark station = {u"0+" + Padded(static_cast<int>(at)), {}};
      AddPoint(station);
      const Ref<ISimpleMeasurement> distance = NewLine(voskSurveyCOGOMeasurementDistance);
      // Holds the single step, not the running value `at`: the third station gets 25 here,
      // although its name is 0+075.
      Do("A distance is refused", distance.As<ICOGOSimpleMeas>()->put_Distance(Variant(step)));
      Do("A distance can't be stored", distance->Store());
      Do("A station is refused",
         stations->AddSegment(-1, voskSurveyCOGOStationAndOffestSegmentDist,
                              Variant(distance.As<IUnknown>().get()), Variant(0.0), PointOf(station)));
    }
    Compute(computation, u"Street axis");
  }

  // As deeds describe it: bearings and lengths from mark to mark.
  void FollowBoundary(const Mark& from, const std::vector<Mark>& corners, const Mark& to) {
    // Both ends must be known points, since PointOf looks them up while the traverse is set up.
    // Corners may be new; the loop adds them.
    const Ref<IComputation> computation = NewComputation(u"COGO_Traverse");
    const auto traverse = computation.As<ICOGOTraverse>();
    // Filled by the last call in the list below, after the traverse has its type, limits and ends.
    Ref<ICOGOTraverseMeasurementSequence> legs;
    for (const HRESULT result :
         {traverse->put_Name(String(u"Plot 27").get()),
          traverse->put_TraverseType(voskSurveyCOGOTraverseTypeBearing),
          traverse->put_AdjustmentMethod(voskSurveyCOGOTraverseAdjustCompass),
          traverse->put_MisclosureLimit(Variant(0.1)), traverse->put_RelErrorLimit(Variant(10.)),
          traverse->put_StartPoint(PointOf(from)), traverse->put_EndPoint(PointOf(to)),
          traverse->get_MeasSequence(legs.Out())})
      Do("The boundary is refused", result);
    // One chain of marks, so that a leg is simply two neighbours: four corners between the ends
    // make six marks and five legs.
    std::vector<Mark> marks = {from};
    marks.insert(marks.end(), corners.begin(), corners.end());
    marks.push_back(to);
    for (std::size_t i = 1; i < marks.size(); ++i) {
      const Place &start = marks[i - 1].at, &end = marks[i].at;
      const Ref<ISimpleMeasurement> length = NewLine(voskSurveyCOGOMeasurementVector);
      Ref<ICOGOTraverseMeasurement> leg;
      // The last mark is an end point that was added earlier; adding it again would replace its
      // entry with a point that has no coordinate.
      if (!points_.contains(marks[i].name)) AddPoint(marks[i]);
      Do("A leg can't be created", legs->NewMeasurement(-1, leg.Out()));
      // Rounded to centimetres and hundredths of a gon, as a deed would give them: 23.4567 m
      // becomes 23.46, and 101.237 gon becomes 101.24, which is stored as about 1.5903 radians.
      // The rounded legs no longer meet the end point exactly; the adjustment set above deals with
      // that gap, within its limits.
      const double metres = std::round(100 * village::Distance(start, end)) / 100;
      const double gons = std::round(100 * village::Direction(start, end)) / 100;
      // The leg gets its end, length and bearing before it is computed and stored. The computation
      // is stored again after each leg.
      for (const HRESULT result : {leg->put_ToPoint(PointOf(marks[i])),
                                   leg->put_MeasurementType(voskSurveyCOGOTraverseMeasTypeTraverse),
                                   length.As<ICOGOSimpleMeas>()->put_Distance(Variant(metres)),
                                   leg->put_RefDirectionType(voskSurveyCOGOTraverseRefDirTypeST),
                                   leg->SetMeasurement1(voskSurveyCOGOTraverseCurveTypeDI, length),
                                   leg->put_RefAngle(Variant(gons * kGon)), leg->Compute(),
                                   leg->Store(nullptr), computation->Store()})
        Do("A leg is refused", result);
    }
    Compute(computation, u"Plot 27");
  }

  // Where the computations put it; a vertex there is linked to it.
  Ref<IHostPoint> VertexAt(const Mark& mark) {
    // Needs a coordinate from AddKnown or from a finished computation, so drawing has to follow
    // EnterSurvey. Only east and north are taken; the vertex has no height.
    Ref<IKVCoordinate> coordinate;
    Variant x, y;
    VARIANT_BOOL fixed = VARIANT_FALSE;
    Do("A point can't be read",
       points_.at(mark.name)->GetCurrentCoordinate(survey_, coordinate.Out(), &fixed));
    // The call can succeed without giving a coordinate, for example for a point that was added and
    // never placed. The name in the message shows which one.
    if (!coordinate) throw std::runtime_error("Point " + os::ToUtf8(mark.name) + " isn't computed.");
    coordinate->get_Easting(x.Out());
    coordinate->get_Northing(y.Out());
    const auto vertex = New<IHostPoint>(CLSID_HostPoint);
    int32_t id = 0;
    Do("A place is refused", vertex->PutCoords(x.dblVal, y.dblVal));
    // The survey point's number becomes the vertex's ID, and this is the link between the two. IDs
    // are switched on before the number is put in.
    Do("A point has no number", PointOf(mark)->get_UniqueID(&id));
    Do("A vertex can't be linked", vertex.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE));
    Do("A vertex can't be linked", vertex->put_ID(id));
    return vertex;
  }
  // Its features follow the points.
  void Relate(IHostFeatureClass* features) {
    // NewFeatures calls this while the class is still empty, so the relation exists before the
    // first feature is stored.
    Do("Features can't be related to the survey", dataset_.As<IFeatureClassConnectivity>()->Add(features));
  }

 private:
  // Names are told apart without one: there is no other survey.
  void LeaveOutPrefix() {
    Ref<IHostIdentifier> clsid;
    Ref<ISurveyExtension> points;
    Do("The survey can't be set up", common::CreateUID(CLSID_SurveyExtensionPointPkg, &clsid));
    Do("The survey can't be set up",
       survey_.As<ISurveyExtensionManager>()->FindExtension(clsid, points.Out()));
    Do("The survey can't be set up", points.As<ISurveyExtensionPointPkg>()->put_Prefix(String(u"").get()));
  }
  // At least three digits, so that names sort along the street: 25 gives 025. The minimum keeps
  // the unsigned subtraction from wrapping for longer numbers; 1250 stays as it is.
  static std::u16string Padded(int metres) {
    const std::string digits = std::to_string(metres);
    return os::FromUtf8(std::string(3 - std::min<std::size_t>(3, digits.size()), '0') + digits);
  }
  static void Add(const Ref<IHostPolyline>& line, const Place& place) {
    const auto point = New<IHostPoint>(CLSID_HostPoint);
    Do("A place is refused", point->PutCoords(place.x, place.y));
    Do("A place is refused", line.As<IHostPointCollection>()->AddPoint(point));
  }
  // Looks a class up once and then keeps it in classes_, under its text rather than its pointer.
  // If the lookup fails, the entry stays empty and the next call tries again.
  template <class I>
  Ref<I> Class(const char16_t* name) {
    Ref<ISurveyClass>& found = classes_[name];
    if (!found)
      Do("A survey class is missing",
         dataset_.As<ISurveyClassContainer>()->get_SurveyClassByName(String(name).get(), found.Out()));
    return found.As<I>();
  }
  // Throws std::out_of_range for a name that was never added. This is what makes the order in
  // EnterSurvey binding.
  Ref<ISurveyPoint> PointOf(const Mark& mark) { return points_.at(mark.name).As<ISurveyPoint>(); }
  // Of the kind that the forms give it: lists and searches tell it.
  Ref<ISimpleMeasurement> NewLine(voskSurveyCOGOMeasurementType kind) {
    // Returned without being stored, because the caller still has to put in the length.
    Ref<ISimpleMeasurement> made;
    Do("A measurement can't be created",
       Class<ISimpleMeasurementClass>(u"COGOSimpleMeas")->NewSimpleMeasurement(survey_, made.Out()));
    Do("A measurement can't be created", made.As<ICOGOSimpleMeas>()->put_SubType(kind));
    return made;
  }
  Ref<IComputation> NewComputation(const char16_t* className) {
    Ref<IComputation> made;
    Do("A computation can't be created",
       Class<IComputationClass>(className)->NewComputation(survey_, made.Out()));
    // Stored while still empty, so that setups, segments and legs are attached to an object that
    // already exists; Compute stores it again with its inputs.
    Do("A computation can't be stored", made->Store());
    return made;
  }

  // Each object is stored and then added to one sketch, which passes the changes on together at
  // the end.
  void Update(const std::vector<Ref<ISurveyObject>>& objects) {
    Ref<ISurveyObjectSketch> sketch;
    Do("Changes can't be collected", dataset_->CreateSketch(sketch.Out()));
    for (const Ref<ISurveyObject>& object : objects) {
      Do("A survey object can't be stored", object->Store());
      Do("Changes can't be collected", sketch->AddObject(object));
    }
    Do("Changes can't be stored", sketch->Update(nullptr));
  }
  // Results belong to the computation, to its new points and to its measurements.
  void Compute(const Ref<IComputation>& computation, std::u16string_view name) {
    // Stores the inputs, computes, and then gathers whatever the computation may have changed for
    // a single Update. Without that last step later computations would not find the new
    // coordinates stored.
    voskSurveyComputationStateFlag state{};
    std::vector<Ref<ISurveyObject>> changed = {computation};
    Do("A computation can't be stored", computation->Store());
    Do(os::ToUtf8(name) + " can't be computed", computation->Compute(nullptr, &state));
    // A call can succeed and still leave a state other than valid; that is turned into a failure
    // here, before results are stored.
    Do(os::ToUtf8(name) + " isn't valid", state == voskSurveyComputationStateValid ? S_OK : E_FAIL);
    for (const auto type :
         {voskSurveySOSurveyPoint, voskSurveySOSimpleMeasurement, voskSurveySOCompositeMeasurement}) {
      Ref<IEnumRel> parts;
      Do("Results can't be read",
         computation.As<IRelsEdit>()->get_ModRels(type, voskSurveyAllRoles, parts.Out()));
      int32_t role = 0;
      for (Ref<ISurveyObject> part; parts && parts->NextRel(part.Out(), &role, nullptr) == S_OK && part;) {
        // Points with a role below the new-point role only went into the computation, such as
        // fixed control marks, and are left out. Measurements and setups are kept whatever their
        // role.
        if (type != voskSurveySOSurveyPoint || role >= voskSurveyComputationRoleNewPoint)
          changed.push_back(part);
      }
    }
    Update(changed);
  }

  Ref<ISurveyDataset> dataset_;
  Ref<ISurvey> survey_;
  std::map<std::u16string, Ref<ISurveyClass>> classes_;
  // The way from a mark to its survey point. Filled by AddPoint alone; entries are never removed.
  std::map<std::u16string, Ref<IKVPoint>> points_;
  unsigned setups_ = 0;
};

// The order is that of the dependencies. Control marks come with coordinates, the other marks by
// name only; then stations and field marks are computed, then the details seen from those
// stations, and last the street axis and the plot.
void EnterSurvey(Office& office, const village::Village& village) {
  const std::vector<Mark>&control = village.control, &stations = village.stations, &fields = village.fields;
  for (const Mark& mark : control) office.AddKnown(mark);
  for (const auto* marks : {&stations, &fields, &village.details}) {
    for (const Mark& mark : *marks) office.AddPoint(mark);
  }
  // The places in `control` carry meaning here: at least six marks, in this order.
  const Mark &west = control[0], &east = control[1], &northWest = control[2], &northEast = control[3],
             &southWest = control[4], &southEast = control[5];

  // The route runs from west over stations 0, 1 and 2 to east. Each setup sights its neighbours on
  // the route, and the two end setups also sight a known mark off it, which gives the traverse its
  // direction at both ends. The braces are evaluated from left to right, so setups are also
  // numbered along the route.
  office.ComputeStations(
      u"Tacmo_Traverse", u"Main street",
      {office.Observe(west, {southWest, stations[0]}), office.Observe(stations[0], {west, stations[1]}),
       office.Observe(stations[1], {stations[0], stations[2]}),
       office.Observe(stations[2], {stations[1], east}), office.Observe(east, {stations[2], southEast})},
      {west, east, southWest, southEast}, voskSurveyTraverseComputMethod,
      voskSurveyTraverseCompassAdjustement);
  // Both field marks are seen from two known points and from each other, so there are more
  // observations than unknowns and something to adjust. FollowBoundary later starts and ends on
  // these marks.
  office.ComputeStations(u"Tacmo_Adjustment", u"Field marks",
                         {office.Observe(northWest, {northEast, fields[0], fields[1]}),
                          office.Observe(northEast, {northWest, fields[0], fields[1]}),
                          office.Observe(fields[0], {northWest, northEast, fields[1]}),
                          office.Observe(fields[1], {northWest, northEast, fields[0]})},
                         {northWest, northEast}, voskSurveyAdjustmentComputMethod,
                         voskSurveyAdjCompAbsolutlyConstraint);
  // Station 3 is placed from inside, by sighting three known marks; nobody observes it from
  // outside. The same goes for station 4 below.
  office.ComputeStations(u"Tacmo_FreeStation", u"South gardens",
                         {office.Observe(stations[3], {southWest, southEast, west})},
                         {southWest, southEast, west});
  office.ComputeStations(u"Tacmo_Resection", u"North gardens",
                         {office.Observe(stations[4], {northWest, northEast, east})},
                         {northWest, northEast, east});

  // By station: the marks that orient its second setup. They are control marks or stations placed
  // by the computations above. There are five entries, so a sixth station needs one here as well.
  const std::vector<Mark> sights[] = {{west, stations[1]},
                                      {stations[0], stations[2]},
                                      {stations[1], east},
                                      {southWest, west},
                                      {northEast, east}};
  for (std::size_t i = 0; i < stations.size(); ++i) {
    // A copy, because the details are added to the targets while sights[i] alone is passed on as
    // known.
    std::vector<Mark> targets = sights[i];
    for (std::size_t detail = 0; detail < village.details.size(); ++detail) {
      // seenFrom runs parallel to details: if seenFrom[7] is 2, detail 7 is observed from station
      // 2 and from no other.
      if (village.seenFrom[detail] == i) targets.push_back(village.details[detail]);
    }
    office.ComputeStations(u"Tacmo_Tacheometry", (u"Details from " + stations[i].name).c_str(),
                           {office.Observe(stations[i], targets)}, sights[i]);
  }

  // The ends of the axis are entered as known, since no computation yields them. The first name
  // continues backwards the pattern that StakeOut uses, 0+025, 0+050 and so on.
  const Mark begin = {u"0+000", village.axis.front()}, end = {u"End", village.axis.back()};
  for (const Mark& mark : {begin, end}) office.AddKnown(mark);
  office.StakeOut(village.axis, begin, end, 25);
  office.FollowBoundary(fields[0], village.plot, fields[1]);
}

// ---- features

Ref<IHostFeatureClass> NewFeatures(IHostWorkspace* workspace, Office& office, const char16_t* name,
                                   int32_t shapeType) {
  const auto fields = New<IHostFieldsEdit>(CLSID_HostFields);
  // Only the geometry field gets a definition with shape type and coordinate system; the ID field
  // needs just name and type.
  const auto add = [&](const char16_t* field, HostFieldType type) {
    const auto made = New<IHostFieldEdit>(CLSID_HostField);
    made->put_Name(String(field).get());
    made->put_Type(type);
    if (type == hostFieldGeometry) {
      const auto shape = New<IHostGeometryDefEdit>(CLSID_HostGeometryDef);
      shape->put_GeometryType(shapeType);
      shape->putref_SpatialReference(Reference());
      made->putref_GeometryDef(shape.As<IHostGeometryDef>());
    }
    Do("A field is refused", fields->AddField(made.As<IHostField>()));
  };
  add(u"ID", hostFieldOID);
  add(u"Shape", hostFieldGeometry);
  Ref<IHostObjectClass> created;
  // The name of the shape field given here must be the one added above.
  Do("A feature class can't be created", com::Query<IHostFeatureWorkspace>(workspace)->CreateFeatureClass(
                                             String(name).get(), fields.As<IHostFields>(), nullptr, nullptr,
                                             1, String(u"Shape").get(), nullptr, created.Out()));
  const auto features = created.As<IHostFeatureClass>();
  office.Relate(features);
  return features;
}

void AddFeature(IHostFeatureClass* features, IHostGeometry* shape) {
  Ref<IHostFeature> feature;
  Do("A feature can't be created", features->CreateFeature(feature.Out()));
  Do("A shape is refused", feature->putref_Shape(shape));
  Do("A feature can't be stored", feature->Store());
}

// Through the computed places of its corners.
void AddArea(IHostFeatureClass* features, Office& office, std::vector<Mark> corners) {
  // `corners` must not be empty, as its first mark is repeated to close the ring: A, B, C become
  // the vertices A, B, C, A. The ring has its IDs switched on before the first vertex arrives, so
  // the links made by VertexAt are kept.
  const auto ring = New<IHostPointCollection>(CLSID_HostRing);
  Do("Corners can't be linked", ring.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE));
  corners.push_back(corners.front());
  for (const Mark& corner : corners) Do("A corner is refused", ring->AddPoint(office.VertexAt(corner)));
  AddFeature(features, ring.As<IHostGeometry>());
}

void DrawFeatures(IHostWorkspace* workspace, Office& office, const village::Village& village) {
  for (const auto& [name, outlines] :
       {std::pair{u"Buildings", &village.buildings}, {u"Roads", &village.roads}}) {
    const Ref<IHostFeatureClass> features = NewFeatures(workspace, office, name, hostGeometryPolygon);
    for (const village::Outline& outline : *outlines) {
      std::vector<Mark> corners;
      // Outlines hold positions in `details`; the mark found there gives the name by which
      // VertexAt gets the computed place. The measured village's own coordinates aren't drawn.
      for (const std::size_t corner : outline) corners.push_back(village.details[corner]);
      AddArea(features, office, std::move(corners));
    }
  }
  // The plot's corners aren't details; FollowBoundary added and placed them.
  AddArea(NewFeatures(workspace, office, u"Plots", hostGeometryPolygon), office, village.plot);
  const Ref<IHostFeatureClass> trees = NewFeatures(workspace, office, u"Trees", hostGeometryPoint);
  for (const std::size_t tree : village.trees)
    AddFeature(trees, office.VertexAt(village.details[tree]).As<IHostGeometry>());
}

}  // namespace

void SurveyVillage(IHostWorkspace* workspace) {
  const village::Village village = village::Build();
  // The dataset and the survey are created before editing starts; only the entering of points,
  // measurements and computations runs inside the session.
  const Ref<ISurveyDataset> dataset = NewDataset(workspace, village.control.front().at);
  const auto session = com::Query<IHostWorkspaceEdit>(workspace);
  Office office(dataset);
  Do("The workspace can't be edited", session->StartEditing(VARIANT_FALSE));
  Do("The workspace can't be edited", session->StartEditOperation());
  EnterSurvey(office, village);
  // The operation is closed before the session that contains it, and the session is ended with
  // saving. DrawFeatures comes after both and reads the coordinates back.
  Do("The survey can't be stored", session->StopEditOperation());
  Do("The survey can't be saved", session->StopEditing(VARIANT_TRUE));
  DrawFeatures(workspace, office, village);
}

}  // namespace program
