// A dataset with points and COGO, and how people measure in it: directions and angles in gons, lengths in
// metres.
#pragma once

#include <cmath>
#include <numbers>

#include "common/editing/feature_vertices.h"
#include "common/packages/testing/package_dataset.h"
#include "idl/linework.h"
#include "os/text.h"

namespace package_testing {

// NaN compares unequal even to itself, so a left-out value has to be found with std::isnan, as
// ValueOf does, and not with ==.
inline constexpr double kNone = std::numeric_limits<double>::quiet_NaN();

struct CogoDataset : PackageDataset {
  explicit CogoDataset(int32_t reference = 26943, const Ref<IHostWorkspace>& in = NewWorkspace())
      : PackageDataset({CLSID_PointModel, CLSID_COGOModel}, reference, in) {}
  CogoDataset(const Ref<ISurveyDataset>& known, const Ref<ISurvey>& its) : PackageDataset(known, its) {}

  // kNone becomes an empty variant, whereas 0 would be a real direction or length. Detach leaves
  // the contents to the caller; an empty or double variant holds nothing that would have to be
  // freed.
  static VARIANT ValueOf(double value) {
    return std::isnan(value) ? Variant().Detach() : Variant(value).Detach();
  }
  // A null point leaves that end of the measurement open. For a vector, length and offset are the
  // differences in easting and northing, as in PlaceAll with 12.5 and -3. The row is stored last,
  // so that it holds the values and both ends.
  Ref<ICOGOSimpleMeas> Measure(const Ref<IKVPoint>& from, const Ref<IKVPoint>& to, double direction,
                               double length, double offset = kNone,
                               voskSurveyCOGOMeasurementType type = voskSurveyCOGOMeasurementSegment) {
    Ref<ISimpleMeasurement> made;
    EXPECT_EQ(Class<ISimpleMeasurementClass>(u"COGOSimpleMeas")->NewSimpleMeasurement(survey, made.Out()),
              S_OK);
    const auto segment = made.As<ICOGOSimpleMeas>();
    EXPECT_EQ(segment->put_SubType(type), S_OK);
    EXPECT_EQ(
        segment->SetMeasurement(ValueOf(direction), ValueOf(length), ValueOf(offset), VARIANT(), VARIANT()),
        S_OK);
    if (from) {
      EXPECT_EQ(segment->putref_FirstPoint(from.As<ISurveyPoint>()), S_OK);
    }
    if (to) {
      EXPECT_EQ(segment->putref_SecondPoint(to.As<ISurveyPoint>()), S_OK);
    }
    EXPECT_EQ(made->Store(), S_OK);
    return segment;
  }
  // The angle serves deflection and centre angles, the distance serves offsets; the one not needed
  // stays kNone. Both segments come from Measure, so they have rows of their own before the
  // composite refers to them.
  Ref<ICOGOCompositeMeas> Combine(const Ref<ICOGOSimpleMeas>& first, const Ref<ICOGOSimpleMeas>& second,
                                  double angle, double distance = kNone) {
    Ref<ICompositeMeasurement> made;
    EXPECT_EQ(
        Class<ICompositeMeasurementClass>(u"COGOCompositeMeas")->NewCompositeMeasurement(survey, made.Out()),
        S_OK);
    const auto composite = made.As<ICOGOCompositeMeas>();
    EXPECT_EQ(composite->put_SubType(voskSurveyCOGOMeasurementAngle), S_OK);
    EXPECT_EQ(composite->SetAngle(voskSurveyCOGOAnglePlanar, ValueOf(angle)), S_OK);
    EXPECT_EQ(composite->SetDistance(voskSurveyCOGODistPlanar, ValueOf(distance)), S_OK);
    EXPECT_EQ(composite->putref_FirstSegment(first), S_OK);
    EXPECT_EQ(composite->putref_SecondSegment(second), S_OK);
    EXPECT_EQ(made->Store(), S_OK);
    return composite;
  }
  // The computation gets its row before it has any input; Compute stores it again once the
  // measurements are set.
  template <class I>
  Ref<I> NewComputation(const char16_t* className) {
    Ref<IComputation> made;
    EXPECT_EQ(Class<IComputationClass>(className)->NewComputation(survey, made.Out()), S_OK);
    EXPECT_EQ(made->Store(), S_OK);
    return made.As<I>();
  }
  static void Link(const Ref<IHostPolyline>& line, int32_t vertex, const Ref<IKVPoint>& point) {
    common::VertexID linked{vertex, 0};
    EXPECT_EQ(point.As<ISurveyPoint>()->get_UniqueID(&linked.id), S_OK);
    EXPECT_EQ(common::PutVertexIDs(line, {&linked, 1}), S_OK);
  }
  // Read from the database again, as another session does.
  template <class I>
  void Reopen(Ref<I>* object) {
    int32_t id = 0;
    Ref<ISurveyClass> surveyClass;
    // The ID and the class have to be read while a reference is still held. The caller must hold
    // no further reference to the object, or it would live on and nothing would be read afresh.
    Ref<ISurveyObject> row = object->template As<ISurveyObject>();
    EXPECT_EQ(row->get_ID(&id), S_OK);
    EXPECT_EQ(row->get_SurveyClass(surveyClass.Out()), S_OK);
    object->Reset();
    row.Reset();  // the last one: the database forgets the object
    EXPECT_EQ(surveyClass->GetSurveyObject(id, row.Out()), S_OK);
    *object = row.As<I>();
  }
  // One operation of an edit session, and back.
  template <class Action>
  void DoAndUndo(Action action) {
    const auto session = workspace.As<IHostWorkspaceEdit>();
    EXPECT_EQ(session->StartEditing(VARIANT_TRUE), S_OK);
    EXPECT_EQ(session->StartEditOperation(), S_OK);
    action();
    EXPECT_EQ(session->StopEditOperation(), S_OK);
    // Undo works on a finished operation, so the operation is stopped first. The session is then
    // closed with nothing of the action left in it.
    EXPECT_EQ(session->UndoEditOperation(), S_OK);
    EXPECT_EQ(session->StopEditing(VARIANT_TRUE), S_OK);
  }
  // One that is refused before anything is stored.
  template <class Action>
  void DoAndAbort(Action action) {
    const auto session = workspace.As<IHostWorkspaceEdit>();
    EXPECT_EQ(session->StartEditing(VARIANT_TRUE), S_OK);
    EXPECT_EQ(session->StartEditOperation(), S_OK);
    action();
    EXPECT_EQ(session->AbortEditOperation(), S_OK);
    EXPECT_EQ(session->StopEditing(VARIANT_TRUE), S_OK);
  }
  // As the network does: compute, store, update the points.
  template <class I, class... Points>
  HRESULT Compute(const Ref<I>& computation, const Points&... results) {
    // Storing first writes the inputs set since the last call. Result points not passed here stay
    // unstored. The HRESULT is returned unchecked, because callers tell S_OK from S_FALSE, which
    // counts as success here.
    const Ref<IComputation> object = computation.template As<IComputation>();
    voskSurveyComputationStateFlag state = voskSurveyComputationStateValid;
    EXPECT_EQ(object->Store(), S_OK);
    const HRESULT computed = object->Compute(nullptr, &state);
    EXPECT_EQ(state == voskSurveyComputationStateValid, SUCCEEDED(computed));
    EXPECT_EQ(object->Store(), S_OK);
    (Store(results), ...);
    return computed;
  }
  // The mask picks the flags that are asked for; 15 covers the four lowest bits. A success code
  // other than S_OK is accepted, too.
  template <class I>
  int32_t StateOf(const Ref<I>& computation, int32_t mask = 15) {
    int32_t state = -1;
    EXPECT_GE(computation.template As<IComputation>()->CheckState(mask, &state), S_OK);
    return state;
  }
  // This applies to the survey that is current now, so a test that replaces survey has to call it
  // afterwards. Lengths are multiplied by scale; the angle is passed on in radians, 1 gon being pi
  // / 200 = 0.015708.
  void Correct(double scale, double gons) {
    Ref<IHostIdentifier> clsid;
    Ref<ISurveyExtension> extension;
    EXPECT_EQ(common::CreateUID(CLSID_SurveyExtensionCOGOPkg, &clsid), S_OK);
    EXPECT_EQ(survey.As<ISurveyExtensionManager>()->FindExtension(clsid, extension.Out()), S_OK);
    const auto settings = extension.As<ISurveyExtensionCOGOPkg>();
    EXPECT_EQ(settings->put_ScaleCorrection(Variant(scale)), S_OK);
    EXPECT_EQ(settings->SetAngleCorrection(Variant(gons * std::numbers::pi / 200)), S_OK);
  }
  // Coordinates and tolerance are in the survey's own unit. A point without a current coordinate
  // ends this check but not the test that called it, since ASSERT_TRUE returns from the enclosing
  // function alone.
  void ExpectAt(const Ref<IKVPoint>& point, double x, double y, double tolerance = 1e-4) {
    const Ref<IKVCoordinate> current = CurrentOf(point);
    ASSERT_TRUE(current);
    EXPECT_NEAR(Number(current, &ISurveyCoordinate::get_Easting), x, tolerance);
    EXPECT_NEAR(Number(current, &ISurveyCoordinate::get_Northing), y, tolerance);
  }
};

// Beside a test's own, in another workspace.
struct OtherDataset : CogoDataset {
  OtherDataset() : CogoDataset(26943, Workspace()) {}
  // It has to be static: it runs to supply an argument for the base class, before any part of the
  // object exists.
  static Ref<IHostWorkspace> Workspace() {
    Ref<IHostWorkspace> workspace;
    EXPECT_EQ(New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                  ->Create(FilePath(u"other.gdb").get(), nullptr, workspace.Out()),
              S_OK);
    return workspace;
  }
  // The test framework leaves TestBody pure virtual; an empty one lets a test create this dataset
  // as an ordinary object.
  void TestBody() override {}
};

}  // namespace package_testing
