// A dataset with a survey and a class for each kind of object that scenarios need.
#pragma once

#include "fieldstore/testing/survey_workspace.h"

using namespace fieldstore;

namespace survey_testing {

// The members are initialized in the order they are declared, and each needs those above it: the
// dataset needs the workspace, the classes and `roads` need the dataset. Keep that order when
// adding one.
struct SurveyObjects : testing::Test {
  // Lets a derived fixture run the same scenarios on another kind of workspace.
  explicit SurveyObjects(Ref<IHostWorkspace> file = NewWorkspace()) : workspace(std::move(file)) {}

  Ref<IHostWorkspace> workspace;
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<ISurveyClass> points =
      NewClass(dataset, u"Points", voskSurveySOSurveyPoint,
               FieldsOf({NewField(u"Name", hostFieldString, true, 20), NewField(u"Code", hostFieldInteger)}));
  Ref<ISurveyClass> coordinates = NewClass(dataset, u"Coords", voskSurveySOCoordinate);
  Ref<ISurveyClass> computations = NewClass(dataset, u"Comps", voskSurveySOComputation);
  Ref<ISurvey> roads = NewSurvey(u"Roads");

  Ref<ISurvey> NewSurvey(const char16_t* name) {
    Ref<ISurvey> survey;
    EXPECT_EQ(dataset->CreateSurvey(String(name).get(), nullptr, nullptr, survey.Out()), S_OK);
    return survey;
  }
  // Only a named point is stored. Without a name the caller gets a new point that still awaits its
  // Store. Value 0 is Name, the first field given to `points`.
  Ref<ISurveyPoint> NewPoint(const char16_t* name = nullptr, ISurvey* survey = nullptr) {
    Ref<ISurveyPoint> point;
    EXPECT_EQ(points.As<ISurveyPointClass>()->NewSurveyPoint(survey ? survey : roads.get(), point.Out()),
              S_OK);
    if (name) {
      EXPECT_EQ(point->put_Value(0, Variant(name)), S_OK);
      EXPECT_EQ(point->Store(), S_OK);
    }
    return point;
  }
  // Always stored, with an empty VARIANT in the third place. `owner` defaults to `roads`.
  Ref<ICoordinate> NewCoordinate(double x, double y, IUnknown* owner = nullptr) {
    Ref<ICoordinate> coordinate;
    EXPECT_EQ(
        coordinates.As<ICoordinateClass>()->NewCoordinate(owner ? owner : roads.get(), coordinate.Out()),
        S_OK);
    EXPECT_EQ(coordinate->SetPosition(Variant(x), Variant(y), VARIANT()), S_OK);
    EXPECT_EQ(coordinate->Store(), S_OK);
    return coordinate;
  }
  // Returned without a Store, so a case can fill it first.
  Ref<IComputation> NewComputation(ISurvey* survey = nullptr) {
    Ref<IComputation> computation;
    EXPECT_EQ(computations.As<IComputationClass>()->NewComputation(survey ? survey : roads.get(),
                                                                   computation.Out()),
              S_OK);
    return computation;
  }
};

// Hands back the HRESULT instead of expecting S_OK, so cases can check refusals too. The owner
// must support IRelsEdit.
inline HRESULT Relate(IUnknown* owner, ISurveyObject* part, int32_t role, bool active = true) {
  return com::Query<IRelsEdit>(owner)->AddRel(part, role, active ? VARIANT_TRUE : VARIANT_FALSE);
}

// Reads the same position 0 that NewPoint writes.
inline std::u16string NameOf(ISurveyObject* object) {
  Variant name;
  EXPECT_EQ(object->get_Value(0, name.Out()), S_OK);
  return std::u16string(name.Text());
}

inline int32_t UniqueIDOf(ISurveyPoint* point) {
  int32_t id = 0;
  EXPECT_EQ(point->get_UniqueID(&id), S_OK);
  return id;
}

// Takes the getter as a member pointer, as in Number(point, &ISurveyPoint::get_UniqueID). The
// interface may be a base of the object's own. A failing getter is reported and gives 0.
template <class Object, class I>
int32_t Number(const Ref<Object>& object, HRESULT (I::*get)(int32_t*)) {
  int32_t value = 0;
  EXPECT_EQ((object.get()->*get)(&value), S_OK);
  return value;
}

// Like Number, for flags. Only VARIANT_TRUE, which is -1, counts as true.
template <class Object, class I>
bool Is(const Ref<Object>& object, HRESULT (I::*get)(VARIANT_BOOL*)) {
  VARIANT_BOOL value = VARIANT_FALSE;
  EXPECT_EQ((object.get()->*get)(&value), S_OK);
  return value == VARIANT_TRUE;
}

}  // namespace survey_testing
