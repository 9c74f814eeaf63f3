/*
 * Runs the merger against a package dataset and checks what ends up stored. Add makes a point with
 * one coordinate and hands it to the merger; nothing of it counts as stored until Merge has run.
 * Merged then fetches the stored object by its ID, which follows from the order of the Add calls,
 * beginning at 1.
 */
#include "com/testing/host.h"
#include "common/packages/testing/package_dataset.h"
#include "idl/host_display.h"
#include "idl/transfercore.h"
#include "os/files.h"

namespace {

using namespace package_testing;

struct Merging : PackageDataset {
  Ref<ISurveyPoint> Add(const char16_t* name, double x, double y) {
    Ref<ISurveyPoint> point;
    int32_t id = 0;
    EXPECT_EQ(Class<ISurveyPointClass>(u"Point")->NewSurveyPoint(survey, point.Out()), S_OK);
    point.As<IKVPoint>()->put_Name(String(name).get());
    EXPECT_EQ(point.As<IKVPoint>()->AddCoordinate(NewCoordinate(x, y)), S_OK);
    EXPECT_EQ(merger->AddObject(point, &id), S_OK);
    return point;
  }
  Ref<IKVPoint> Merged(int32_t id) {
    Ref<ISurveyObject> object;
    EXPECT_EQ(merger->GetObjectByID(id, object.Out()), S_OK);
    return object.As<IKVPoint>();
  }
  Ref<ISurveyDataMerger> merger = New<ISurveyDataMerger>(CLSID_SurveyDataMerger);
  Ref<IHostCancelTracker> tracker = New<IHostCancelTracker>(CLSID_HostCancelTracker);
};

TEST_F(Merging, ObjectsWithTheSameKeyAreStoredOnce) {
  const auto log = New<ILogFile>(CLSID_LogFile);
  const os::Path path = com::testing::CaseFolder() / u"merge.log";
  log->put_LogFilename(String(path.text()).get());
  log->OpenLogFile();
  merger->putref_LogFile(log);
  const auto stored = NewPoint(u"P'1", 10, 10);
  Add(u"P'1", 20, 20);
  Add(u"P2", 30, 30);
  Add(u"P2", 40, 40);
  // The call succeeds as a whole although one entry fails. The first entry matches the stored
  // point, the second makes P2, and the third has the key of the second. So the error count is 1,
  // and the log names place 2, counted from 0.
  EXPECT_EQ(merger->Merge(VARIANT_FALSE, VARIANT_TRUE, tracker), S_OK);

  int32_t errors = 0;
  String text;
  EXPECT_EQ(merger->GetErrorInfo(&errors, text.Out()), S_OK);
  EXPECT_EQ(errors, 1);
  EXPECT_EQ(text,
            u"\nSome processing errors occured.\nPlease check the Import LOG file for more information.");
  // The log is closed before it is read, as lines may reach the file only then.
  log->CloseLogFile();
  std::string lines;
  EXPECT_TRUE(os::ReadFile(path, &lines).ok());
  EXPECT_NE(lines.find("ERROR:  - SurveyPoint(SDB_1__Point): #[2] There was an error creating"),
            std::string::npos)
      << lines;

  EXPECT_EQ(Count(u"Point"), 2);
  EXPECT_TRUE(com::SameObject(Merged(1), stored));
  // Without UpdateExisting the stored point keeps its 10 and takes nothing from the 20. P2 has 30,
  // so the earlier entry wins and not the later one with 40.
  EXPECT_EQ(Number(stored, &IKVPoint::get_Easting), 10);
  EXPECT_EQ(Number(Merged(2), &IKVPoint::get_Easting), 30);
}

TEST_F(Merging, ExistingObjectsAreUpdatedOnDemand) {
  const auto stored = NewPoint(u"P1", 10, 10);
  Variant date, kept;
  stored->get_Date(date.Out());
  Add(u"P1", 20, 20);
  EXPECT_EQ(merger->Merge(VARIANT_TRUE, VARIANT_TRUE, tracker), S_OK);
  EXPECT_EQ(Number(stored, &IKVPoint::get_Easting), 15);  // the mean of both
  EXPECT_EQ(Count(u"Coordinate"), 3);
  stored->get_Date(kept.Out());
  EXPECT_EQ(kept.date, date.date);  // the new point had none
}

TEST_F(Merging, GoesOnWithMoreObjects) {
  const auto first = Add(u"P1", 10, 10);
  EXPECT_EQ(merger->Merge(VARIANT_FALSE, VARIANT_TRUE, tracker), S_OK);
  Add(u"P2", 20, 20);
  EXPECT_EQ(merger->Merge(VARIANT_TRUE, VARIANT_TRUE, tracker), S_OK);
  EXPECT_TRUE(com::SameObject(Merged(1), first));
  // UpdateExisting is on in the second call, yet P1 keeps its 10: an entry that an earlier call
  // has stored isn't treated as a new match.
  EXPECT_EQ(Number(Merged(1), &IKVPoint::get_Easting), 10);
  EXPECT_EQ(Number(Merged(2), &IKVPoint::get_Easting), 20);
  EXPECT_EQ(Count(u"Point"), 2);
}

TEST_F(Merging, CanBeCancelled) {
  // A missing tracker is refused even with no entries, while an empty merge with one succeeds.
  EXPECT_EQ(merger->Merge(VARIANT_FALSE, VARIANT_TRUE, nullptr), E_INVALIDARG);
  EXPECT_EQ(merger->Merge(VARIANT_FALSE, VARIANT_TRUE, tracker), S_OK);
  Add(u"P1", 1, 1);
  tracker->Cancel();
  EXPECT_EQ(merger->Merge(VARIANT_FALSE, VARIANT_TRUE, tracker), E_ABORT);
  EXPECT_EQ(Count(u"Point"), 0);
}

}  // namespace
