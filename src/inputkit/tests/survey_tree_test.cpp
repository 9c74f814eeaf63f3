// Surveys chosen in a tree.
#include "common/packages/testing/package_dataset.h"
#include "idl/inputkit.h"
#include "inputkit/tests/control_form.h"
#include "os/numbers.h"
#include "os/text.h"
#include "ui/controls/tree_view.h"

namespace inputkit::testing {
namespace {

using namespace package_testing;

// The fixture for tests of the tree in a form. A test makes its folders and surveys first and then
// calls SetSurveys, which fills the tree with what All finds in the dataset.
struct Tree : PackageDataset {
  Ref<ISurveyFolder> NewFolder(ISurveyDataset* in, const char16_t* name) {
    Ref<ISurveyFolder> folder;
    EXPECT_EQ(in->CreateSurveyFolder(String(name).get(), folder.Out()), S_OK);
    return folder;
  }
  void NewSurveyIn(ISurveyFolder* folder, std::u16string_view name) {
    Ref<ISurvey> made;
    EXPECT_EQ(folder->CreateSurvey(String(name).get(), nullptr, nullptr, made.Out()), S_OK);
  }
  Ref<IEnumSurvey> All() {
    Ref<IEnumSurvey> surveys;
    EXPECT_EQ(dataset->SearchSurveys(nullptr, surveys.Out()), S_OK);
    return surveys;
  }
  // Marked and unmarked are asked for with opposite flags, so both counts together cover the
  // surveys in the tree: 1 and 2 when A is marked and b and Roads are not.
  int Chosen(bool marked, bool clone = false) {
    Ref<IEnumSurvey> surveys;
    EXPECT_EQ(tree->GetSurveys(clone ? VARIANT_TRUE : VARIANT_FALSE, marked ? VARIANT_TRUE : VARIANT_FALSE,
                               marked ? VARIANT_FALSE : VARIANT_TRUE, surveys.Out()),
              S_OK);
    int count = 0;
    // Testing the pointer as well ends the loop if S_OK ever comes without a survey.
    for (Ref<ISurvey> one; surveys->Next(one.Out()) == S_OK && one;) ++count;
    return count;
  }
  ui::TreeView& View() { return *ui::FindHandler<ui::TreeView>(ui::GetFirstChild(form.window())); }
  // An expanded item is followed by its children in parentheses, a closed one by nothing, and a
  // blank ends each item. "Demo(North Roads ) " therefore means that Demo is open and North
  // closed.
  std::string Shown(ui::TreeItem parent = 0) {
    std::string texts;
    for (const ui::TreeItem item : View().Children(parent)) {
      texts += os::ToUtf8(View().Get(item).text);
      if (View().IsExpanded(item)) texts += "(" + Shown(item) + ")";
      texts += ' ';
    }
    return texts;
  }
  // Searches depth first and, unlike Shown, looks below closed items too. 0 means not found; as a
  // parent the same 0 stands for the top level.
  ui::TreeItem Find(std::u16string_view text, ui::TreeItem parent = 0) {
    for (const ui::TreeItem item : View().Children(parent)) {
      if (View().Get(item).text == text) return item;
      if (const ui::TreeItem below = Find(text, item)) return below;
    }
    return 0;
  }

  // Declared in front of the tree pointer, which is taken from the form when the fixture is built.
  ControlForm form{u"voskQuarto.Kelvar.SurveyTree", {5, 20, 150, 110}, DIID_ISurveyTreeEvents};
  Ref<ISurveyTree> tree = form.As<ISurveyTree>();
};

TEST_F(Tree, ShowsSurveysInTheirFolders) {
  const Ref<ISurveyFolder> north = NewFolder(dataset, u"North"), empty = NewFolder(dataset, u"Empty");
  NewSurveyIn(north, u"b");
  NewSurveyIn(north, u"A");
  // Marks are refused as long as there are no checkmarks, so put_Checkmarks has to come first.
  EXPECT_EQ(tree->SetSurveys(All(), All()), E_INVALIDARG) << "nothing can be marked";
  EXPECT_EQ(tree->put_Checkmarks(VARIANT_TRUE), S_OK);
  EXPECT_EQ(tree->SetSurveys(All(), nullptr), S_OK);
  // Empty has no survey to show and stays out until all folders are asked for below.
  EXPECT_EQ(Shown(), "Demo(North Roads ) ");
  form.driver.DoubleClick(View().hwnd(), View().ItemRect(Find(u"North"), true).Center());
  EXPECT_EQ(Shown(), "Demo(North(A b ) Roads ) ");
  form.TakeLog();

  const ui::Rect label = View().ItemRect(Find(u"A"), true);
  form.driver.Click(View().hwnd(), label.Center());
  EXPECT_EQ(Chosen(true), 0);
  Ref<IHostDataset> selected;
  String name;
  EXPECT_EQ(tree->GetSelectedItem(selected.Out()), S_OK);
  EXPECT_EQ(selected->GetName(name.Out()), S_OK);
  EXPECT_EQ(name, u"A");
  // A click on the label only selects; one 26 to the left of it, at the same height, hits the
  // checkmark.
  form.driver.Click(View().hwnd(), {label.left - 26, label.Center().y});
  EXPECT_EQ(Chosen(true), 1);
  EXPECT_EQ(Chosen(false), 2);
  EXPECT_EQ(form.TakeLog(), "2 3 ");
  form.driver.Type(u" ");
  EXPECT_EQ(Chosen(true), 0);
  form.driver.Type(u" ");
  EXPECT_EQ(Chosen(true), 1);
  EXPECT_EQ(form.TakeLog(), "3 3 ");
  form.Save("survey_tree");

  // Closed folders keep their marks, and new trees get them.
  View().Expand(Find(u"North"), false);
  Ref<IEnumSurvey> marked;
  // The clone keeps the marks while SetSurveys fills the tree anew from them.
  EXPECT_EQ(tree->GetSurveys(VARIANT_TRUE, VARIANT_TRUE, VARIANT_FALSE, marked.Out()), S_OK);
  EXPECT_EQ(tree->SetSurveys(All(), marked), S_OK);
  EXPECT_EQ(Chosen(true), 1);
  EXPECT_EQ(tree->put_ShowAllFolders(VARIANT_TRUE), S_OK);
  EXPECT_EQ(Shown(), "Demo(Empty North Roads ) ");
  View().Expand(Find(u"Empty"));
  EXPECT_FALSE(View().Get(Find(u"Empty")).hasChildren);
  EXPECT_EQ(tree->put_Enabled(VARIANT_FALSE), S_OK);
  form.Save("survey_tree_disabled");
}

TEST_F(Tree, ShowsFoldersInFolders) {
  const Ref<ISurveyFolder> north = NewFolder(dataset, u"North");
  Ref<ISurveyFolder> year;
  // An assertion, because the folder is used in the next line.
  ASSERT_EQ(north->CreateSurveyFolder(String(u"2001").get(), year.Out()), S_OK);
  NewSurveyIn(year, u"A");
  // From here on the test itself holds no reference to the inner folder.
  year.Reset();
  EXPECT_EQ(tree->SetSurveys(All(), nullptr), S_OK);
  View().Expand(Find(u"North"));
  View().Expand(Find(u"2001"));
  EXPECT_EQ(Shown(), "Demo(North(2001(A ) ) Roads ) ");
}

TEST_F(Tree, AllMeansThoseInClosedFoldersToo) {
  const Ref<ISurveyFolder> folder = NewFolder(dataset, u"Many");
  for (int i = 0; i < 40; ++i) NewSurveyIn(folder, u"S" + os::Digits(i));
  EXPECT_EQ(tree->put_Checkmarks(VARIANT_TRUE), S_OK);
  EXPECT_EQ(tree->SetSurveys(All(), nullptr), S_OK);
  form.TakeLog();
  Ref<IEnumSurvey> before;
  EXPECT_EQ(tree->GetSurveys(VARIANT_TRUE, VARIANT_TRUE, VARIANT_FALSE, before.Out()), S_OK);
  EXPECT_EQ(tree->SelectAllItems(VARIANT_TRUE), S_OK);
  // The 40 surveys made here and Roads, though the folder was never opened.
  EXPECT_EQ(Chosen(true), 41);
  Ref<ISurvey> none;
  EXPECT_EQ(before->Next(none.Out()), S_FALSE) << "a clone doesn't follow";
  EXPECT_EQ(tree->SelectAllItems(VARIANT_TRUE), S_OK);
  // One event for all 41 marks, and none for the second call, which changes nothing.
  EXPECT_EQ(form.TakeLog(), "3 ");
  EXPECT_EQ(tree->SelectAllItems(VARIANT_FALSE), S_OK);
  EXPECT_EQ(Chosen(true), 0);
  EXPECT_EQ(form.TakeLog(), "3 ");
}

}  // namespace
}  // namespace inputkit::testing
