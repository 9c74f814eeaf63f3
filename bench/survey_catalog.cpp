// The catalog with a folder of many surveys: how the time to open it grows with them.
#include <chrono>
#include <cstdio>

#include "os/numbers.h"
#include "treehost/testing/survey_catalog.h"

namespace treehost::testing {
namespace {

// Makes a folder with a given number of surveys and times how long the catalog takes to list its
// children. The test does so for 1,000 and then for 10,000 surveys, in two folders of one dataset.
struct Bench : SurveyCatalog {
  double SecondsToOpen(const char16_t* name, int surveys) {
    Ref<ISurveyFolder> folder;
    Ref<ISurvey> survey;
    const auto edit = workspace.As<IHostWorkspaceEdit>();
    EXPECT_EQ(edit->StartEditing(VARIANT_FALSE), S_OK);
    EXPECT_EQ(dataset->CreateSurveyFolder(String(name).get(), folder.Out()), S_OK);
    for (int i = 0; i < surveys; ++i) {
      const String text(name + os::Digits(i));
      EXPECT_EQ(folder->CreateSurvey(text.get(), nullptr, nullptr, survey.Out()), S_OK);
    }
    EXPECT_EQ(edit->StopEditing(VARIANT_TRUE), S_OK);
    // Refreshed from the top, so that the catalog looks again and can find the new folder.
    At(u"")->Refresh();
    const Ref<IHostCatalogObject> entry = At(std::u16string(u"Demo/") + name);
    // The surveys are made and the entry is found by now; the timing takes in the listing and the
    // check of its count.
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(host::ChildrenOf(entry).size(), static_cast<std::size_t>(surveys));
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  }
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
};

TEST_F(Bench, Folder) {
  const double few = SecondsToOpen(u"Few", 1'000);
  const double many = SecondsToOpen(u"Many", 10'000);
  std::printf("10,000 surveys opened: %.3f s, %.1f times as long as 1,000\n", many, many / few);
}

}  // namespace
}  // namespace treehost::testing
