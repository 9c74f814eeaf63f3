// Points that lie by longitude and latitude: metres added to them would be nonsense.
#include "linework/testing/cogo_computations.h"

namespace {

using namespace package_testing;

struct Degrees : Traverses {
  Degrees() {
    Ref<IHostIdentifier> clsid;
    Ref<IUnknown> extension;
    const Ref<IHostSpatialReference> degrees = GeographicReference(4326);
    const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    extent->PutCoords(-180, -90, 180, 90);
    EXPECT_EQ(common::CreateUID(CLSID_SurveyDatasetExtension, &clsid), S_OK);
    EXPECT_EQ(workspace.As<IHostWorkspaceExtensions>()->FindExtension(clsid, extension.Out()), S_OK);
    EXPECT_EQ(extension.As<ISurveyDatasetExtension>()->CreateSurveyDataset(
                  String(u"Globe").get(), degrees, extent, nullptr, nullptr, dataset.Out()),
              S_OK);
    for (const CLSID& model : {CLSID_PointModel, CLSID_COGOModel}) InstallModel(dataset, model);
    survey = NewSurvey(u"Islands");
  }
};

TEST_F(Degrees, HoldNoConstructions) {
  const auto a = NewPoint(u"A", -120, 38), b = NewPoint(u"B");
  const auto computation = NewComputation<ICOGODirDist>(u"COGO_DirDist");
  EXPECT_EQ(computation->put_DirectionDistance(Measure(a, b, 100, 100)), S_OK);
  EXPECT_EQ(Compute(computation, b), E_COGO_INCOMPLETE);
  EXPECT_EQ(StateOf(computation, voskSurveyComputationStateIncomplete), voskSurveyComputationStateIncomplete);
  EXPECT_FALSE(CurrentOf(b));
}

TEST_F(Degrees, HoldNoTraverses) {
  const auto a = NewPoint(u"A", -120, 38), b = NewPoint(u"B", -119, 38), c = NewPoint(u"C");
  const auto traverse = Begin(a, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  EXPECT_EQ(traverse->put_EndPoint(b.As<ISurveyPoint>()), S_OK);
  const auto leg = Go(traverse, b, 100, 50);
  EXPECT_EQ(Compute(traverse), E_FAIL);
  EXPECT_EQ(leg->put_ToPoint(c.As<ISurveyPoint>()), S_OK);
  EXPECT_EQ(leg->Compute(), E_FAIL);
  EXPECT_EQ(Compute(traverse), E_FAIL);
  EXPECT_FALSE(CurrentOf(c));
}

}  // namespace
