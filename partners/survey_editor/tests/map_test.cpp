// What the editor does on the map: snapping, and the search for what its layers show.
#include <cmath>

#include "com/answer.h"
#include "common/editing/testing/survey_editor.h"
#include "survey_editor/testing/installed_servers.h"
#include "ui/controls/controls.h"

namespace survey_editor {

using namespace editor_testing;

namespace {

// Snaps to one point, as the agents of packages do: nearer than the tolerance.
class OnePointAgent final : public com::Object<OnePointAgent, ISurveySnapAgent> {
 public:
  // The point is set before the agent is registered, since it may be asked to snap from then on.
  // Here and in FinalRelease the manager is asked for anew, so both calls must reach the same list
  // of agents.
  HRESULT FinalConstruct(ISurveyObject* object, double x, double y) {
    object_ = object;
    x_ = x;
    y_ = y;
    return New<ISurveySnapAgentManager>(CLSID_SurveySnapAgentManager)->AddSnapAgent(this);
  }
  void FinalRelease() { New<ISurveySnapAgentManager>(CLSID_SurveySnapAgentManager)->RemoveSnapAgent(this); }
  HRESULT get_Name(BSTR*) override { return E_NOTIMPL; }
  // Moves the given point in place. Beyond the tolerance it leaves both point and flag as they
  // were, so the flag must be false beforehand.
  HRESULT Snap(IHostGeometry*, IHostPoint* Point, double Tolerance, VARIANT_BOOL* Snapped) override {
    double x = 0, y = 0;
    Point->QueryCoords(&x, &y);
    if (std::hypot(x - x_, y - y_) < Tolerance) {
      Point->PutCoords(x_, y_);
      *Snapped = VARIANT_TRUE;
    }
    return S_OK;
  }
  HRESULT CanHandle(ISurveyRenderer*, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT AddRenderer(ISurveyRenderer*) override { return E_NOTIMPL; }
  HRESULT Clear() override { return S_OK; }
  // Answers whether or not the last call snapped, so the caller has to go by the flag.
  HRESULT get_SnappedSurveyObject(ISurveyObject** Object) override { return object_.CopyTo(Object); }
  HRESULT get_MasterSurveyObject(ISurveyObject** Object) override { return object_.CopyTo(Object); }

 private:
  Ref<ISurveyObject> object_;
  double x_ = 0, y_ = 0;
};

TEST_F(EditorTest, SnapsToWhatIsNearerThanTheTolerance) {
  const Ref<ISurveyObject> point = NewPoint(u"A", 1000, 2000).As<ISurveyObject>();
  const Ref<OnePointAgent> agent = com::Make<OnePointAgent>(point.get(), 1000.0, 2000.0);
  const auto settings = com::Query<IHostEditorSnapping>(static_cast<IHostEditor*>(&application->editor()));
  // In map units the tolerance is compared with the coordinates directly, whatever the scale of
  // the map.
  ASSERT_EQ(settings->put_SnapToleranceUnits(hostSnapMapUnits), S_OK);
  ASSERT_EQ(settings->put_SnapTolerance(3.5), S_OK);
  // 3.5 is exact in binary, so the second distance equals the tolerance to the last bit and shows
  // that the limit itself doesn't count as near. In that case the pointer must keep its place and
  // no object or geometry may come back.
  for (const auto& [distance, near] : {std::pair(3.4, true), std::pair(3.5, false)}) {
    const Ref<IHostPoint> pointer = geodb::testing::NewPoint(1000 + distance, 2000);
    Ref<IUnknown> object, geometry;
    VARIANT_BOOL snapped = VARIANT_FALSE;
    double x = 0, y = 0;
    ASSERT_EQ(
        editor.As<ISurveySnapEnvironment>()->SnapObject(pointer, object.Out(), geometry.Out(), &snapped),
        S_OK);
    EXPECT_EQ(snapped != VARIANT_FALSE, near);
    EXPECT_EQ(com::SameObject(object, point), near);
    EXPECT_EQ(static_cast<bool>(geometry.As<IHostPoint>()), near);
    pointer->QueryCoords(&x, &y);
    EXPECT_EQ(x, near ? 1000 : 1000 + distance);
  }
}

// ---- searching

constexpr CLSID kView = "{A0000000-0000-0000-0000-000000000002}"_guid;

// Looks for points whose names begin with what was typed.
class PointSearch final : public com::Object<PointSearch, ISurveyQueryDefView> {
 public:
  void FinalRelease() { form_.Destroy(); }
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Points by name", Name); }
  // Builds the window on the first call and returns the same one later, which is why the field
  // keeps the last search. WS_EX_CONTROLPARENT lets the Tab key step into the form and reach the
  // field.
  HRESULT get_hWnd(int32_t* hWnd) override {
    if (!form_.hwnd()) {
      form_.Create({.style = ui::WS_POPUP, .exStyle = ui::WS_EX_CONTROLPARENT, .rect = {0, 0, 200, 60}});
      field_ = ui::CreateWindow({.base = u"Edit",
                                 .style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_BORDER | ui::WS_TABSTOP,
                                 .rect = {5, 5, 150, 25},
                                 .parent = form_.hwnd()});
    }
    *hWnd = static_cast<int32_t>(form_.hwnd());
    return S_OK;
  }
  HRESULT get_Bitmap(uint32_t*) override { return E_NOTIMPL; }
  HRESULT put_ReadOnly(VARIANT_BOOL) override { return S_OK; }
  HRESULT get_ObjectName(BSTR* Name) override { return com::CopyText(u"Found points", Name); }
  HRESULT CanHandle(ISurveyDataset*, VARIANT_BOOL* CanHandle) override {
    return com::Answer(VARIANT_TRUE, CanHandle);
  }
  HRESULT putref_SurveyDataset(ISurveyDataset* Dataset) override {
    dataset_ = Dataset;
    return S_OK;
  }
  HRESULT get_SurveyDataset(ISurveyDataset** Dataset) override { return dataset_.CopyTo(Dataset); }
  HRESULT get_ClassCount(int32_t* Count) override { return com::Answer(1, Count); }
  // There is one class, so the index can be ignored. The dataset must have been set before.
  HRESULT get_Class(int32_t, ISurveyClass** Class) override {
    return dataset_.As<ISurveyClassContainer>()->get_SurveyClassByName(String(u"Point").get(), Class);
  }
  HRESULT GetClassFilter(int32_t, BSTR* Where, VARIANT_BOOL* Referenced) override {
    *Referenced = VARIANT_FALSE;
    // Typing N gives Name LIKE 'N%'. The field exists once get_hWnd has been called.
    return com::CopyText(u"Name LIKE '" + ui::GetWindowText(field_) + u"%'", Where);
  }

 private:
  Ref<ISurveyDataset> dataset_;
  ui::Window form_;
  ui::HWND field_ = 0;
};

TEST_F(EditorTest, FindsWhatAPackagesFormAsksFor) {
  static const com::Library views = {
      .classes = {com::Class<PointSearch>(kView, u"Test.PointSearch.1").In({CATID_SurveyQueryDefViews})}};
  ForgetServers(CATID_SurveyQueryDefViews);
  host::testing::Serve(views);
  for (const char16_t* name : {u"N1", u"N2", u"S1"}) NewPoint(name);
  ASSERT_EQ(explorer->Open(), S_OK);
  driver.Idle();
  // Taken while the focus is still in a child of the pane; the search below moves it elsewhere.
  const ui::HWND pane = ui::GetParent(ui::GetFocus());
  // The button, its access key Alt+F and Enter must all start the search.
  const std::function<void()> ways[] = {[&] { driver.Click(Visible(u"Button")); },
                                        [&] { driver.Key('F', {ui::VK_MENU}); },
                                        [&] { driver.Key(ui::VK_RETURN); }};
  // Two names begin with N and one with S. The rounds take turns, 2, then 3 - 2 = 1, then 3 - 1 =
  // 2, so a result left over from the round before would be noticed.
  int32_t wanted = 2;
  std::u16string asked;
  for (const auto& find : ways) {
    ui::SendMessage(pane, ui::WM_COMMAND, 5);  // the button with the lens
    driver.Idle();
    driver.Key(ui::VK_TAB);
    // The field holds nothing at first, then N, then S. Typing has to replace that text: NS would
    // find no point.
    EXPECT_EQ(ui::GetWindowText(ui::GetFocus()), asked) << "the last search can be refined";
    asked = wanted == 2 ? u"N" : u"S";
    driver.Type(asked);
    find();
    int32_t size = 0;
    EXPECT_EQ(editor->get_ActiveResultSetSize(&size), S_OK);
    EXPECT_EQ(size, std::exchange(wanted, 3 - wanted));
    EXPECT_FALSE(Visible(u"Edit"));
    // After a search the form is gone and the list has the focus; one Tab leads on to the tree.
    for (const char16_t* where : {u"SysListView32", u"SysTreeView32"}) {
      EXPECT_EQ(ui::GetFocus(), Visible(where));
      driver.Key(ui::VK_TAB);
    }
  }
  ui::SendMessage(pane, ui::WM_COMMAND, 5);
  driver.Idle();
  driver.Key(ui::VK_TAB);
  driver.Type(u"'");  // no condition that can be searched for
  // The answer to the message box is prepared before Enter is pressed, because the box holds up
  // the test until it is closed. The condition becomes Name LIKE ''%', whose last quote opens a
  // text that doesn't end.
  driver.Next([&] {
    EXPECT_TRUE(driver.Text().starts_with(u"The search has failed.")) << os::ToUtf8(driver.Text());
    driver.Click(ui::IDOK);
  });
  driver.Key(ui::VK_RETURN);
  // A step left over would mean that the box hasn't appeared.
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

}  // namespace
}  // namespace survey_editor
