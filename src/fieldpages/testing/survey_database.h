// A workspace with a survey dataset, and pages in a sheet.
#pragma once

#include "com/variant.h"
#include "common/identifiers.h"
#include "geodb/testing/workspace.h"
#include "idl/fieldpages.h"
#include "idl/sheetbox.h"
#include "os/paths.h"
#include "ui/controls/controls.h"
#include "ui/controls/list_view.h"
#include "ui/dialogs/dialog.h"
#include "ui/windows/driver.h"

namespace fieldpages::testing {

using namespace geodb::testing;

// The workspace finds its extensions by class identifier, which has to be wrapped in an object
// first. Failures are recorded without ending the test.
inline Ref<ISurveyDatasetExtension> ExtensionOf(IHostWorkspace* workspace) {
  Ref<IHostIdentifier> clsid;
  Ref<IUnknown> extension;
  EXPECT_EQ(common::CreateUID(CLSID_SurveyDatasetExtension, &clsid), S_OK);
  EXPECT_EQ(com::Query<IHostWorkspaceExtensions>(workspace)->FindExtension(clsid, extension.Out()), S_OK);
  return extension.As<ISurveyDatasetExtension>();
}

// A workspace of many users, where surveys have locks.
inline Ref<IHostWorkspace> OpenServerWorkspace() {
  const Ref<IHostPropertySet> properties = New<IHostPropertySet>(CLSID_HostPropertySet);
  // The server workspace is opened under a user's name, so that locks have an owner.
  properties->SetProperty(String(u"USER").get(), Variant(u"anna"));
  Ref<IHostWorkspace> workspace;
  EXPECT_EQ(New<IHostWorkspaceFactory>(CLSID_HostServerWorkspaceFactory)
                ->Open(FilePath().get(), properties, workspace.Out()),
            S_OK);
  return workspace;
}

inline Ref<IHostWorkspace> NewServerWorkspace() {
  // The shell command needs the path as a native narrow string, while Open takes it as a wide one.
  const std::string file = os::Path(FilePath().str()).Native();
  // CREATE_SERVER_WORKSPACE is a string literal from the build that names the program to run. It
  // has to finish with status 0 before the file can be opened.
  EXPECT_EQ(std::system((CREATE_SERVER_WORKSPACE " " + file + " > /dev/null").c_str()), 0);
  return OpenServerWorkspace();
}

inline Ref<ISurveyDataset> NewDataset(IHostWorkspace* workspace, const char16_t* name = u"Demo",
                                      IHostFields* surveyFields = nullptr) {
  const Ref<IHostSpatialReference> reference = New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem);
  const Ref<IHostEnvelope> extent = New<IHostEnvelope>(CLSID_HostEnvelope);
  // Domain and extent both reach from 0 to 1000 in x and y, so coordinates in tests have to stay
  // within that square.
  reference->SetDomain(0, 1000, 0, 1000);
  extent->PutCoords(0, 0, 1000, 1000);
  Ref<ISurveyDataset> dataset;
  EXPECT_EQ(ExtensionOf(workspace)->CreateSurveyDataset(String(name).get(), reference, extent, surveyFields,
                                                        nullptr, dataset.Out()),
            S_OK);
  return dataset;
}

// The survey gets neither of the two optional arguments, only its name.
inline Ref<ISurvey> NewSurvey(ISurveyDataset* dataset, const char16_t* name) {
  Ref<ISurvey> survey;
  EXPECT_EQ(dataset->CreateSurvey(String(name).get(), nullptr, nullptr, survey.Out()), S_OK);
  return survey;
}

inline std::u16string NameOf(IHostDataset* dataset) {
  String name;
  EXPECT_EQ(dataset->GetName(name.Out()), S_OK);
  return name.str();
}

// Buttons of the sheet.
constexpr int kOk = 201, kCancel = 202, kBack = 203, kNext = 204, kApply = 209;

// Pages in the system's own sheet, used as a person does.
class Sheets : public ::testing::Test {
 protected:
  // A fixture that overrides this must call it first, or its tests have no sheet.
  void SetUp() override { ASSERT_EQ(com::CreateObject(CLSID_PropertyDlg, &sheet), S_OK); }

  // Whether it was confirmed.
  bool Show(std::initializer_list<CLSID> pages, std::initializer_list<IUnknown*> objects,
            voskSurveyPropertyDlgStyle style = voskSurveyPropertyDlgTabbed) {
    // Objects and pages add up in the sheet, so a test that shows one repeatedly needs a new sheet
    // each time.
    for (IUnknown* object : objects) EXPECT_EQ(sheet->AddObject(object), S_OK);
    for (const CLSID& page : pages) EXPECT_EQ(sheet->AppendPage(page, VARIANT_FALSE), S_OK);
    VARIANT_BOOL ok = VARIANT_FALSE;
    // Doesn't return until the sheet is closed. What the user is to do must be queued with
    // driver.Next before the call.
    EXPECT_EQ(sheet->DoModal(style, 0, String(u"Test").get(), voskSurveyDlgStartupCenterScreen, 0, 0, &ok),
              S_OK);
    return ok != VARIANT_FALSE;
  }
  // For people to look at, when they name a folder.
  void Picture(const std::string& name) { driver.Picture(name, driver.Active()); }
  ui::ListView* List(int id) const { return ui::FindHandler<ui::ListView>(driver.Control(id)); }
  void ClickRow(int list, int row) {
    // The click lands 20 to the right of the row's edge and halfway down: a row from 40 to 56 is
    // hit at 48.
    const ui::Rect place = List(list)->RowRect(row);
    driver.Click(List(list)->hwnd(), {place.left + 20, (place.top + place.bottom) / 2});
  }
  void DoubleClickRow(int list, int row) {
    const ui::Rect place = List(list)->RowRect(row);
    driver.DoubleClick(List(list)->hwnd(), {place.left + 8, (place.top + place.bottom) / 2});
  }
  void Replace(int id, std::u16string_view text) {
    ui::FocusControl(driver.Control(id));
    ui::SelectAllText(driver.Control(id));
    // Typing overwrites the selection, but an empty text types nothing, so the old one has to be
    // deleted by key.
    if (text.empty()) driver.Key(ui::VK_DELETE);
    driver.Type(text);
  }
  // Keys go to whatever has the focus, not to a certain button.
  void PressEnter() { driver.Key(ui::VK_RETURN); }
  void PressEscape() { driver.Key(ui::VK_ESCAPE); }

  // Declared before the sheet and therefore destroyed after it.
  ui::Driver driver;
  Ref<IPropertyDlg> sheet;
};

}  // namespace fieldpages::testing
