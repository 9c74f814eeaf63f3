// The map editor with a dataset whose surveys lie in two zones, and people who import and export there.
#pragma once

#include <functional>
#include <limits>

#include "common/packages/testing/package_dataset.h"
#include "host/testing/map_steps.h"
#include "idl/layerhost.h"
#include "idl/transferdesk.h"
#include "map/display/cancel_tracker.h"
#include "os/files.h"
#include "os/registry.h"
#include "os/text.h"
#include "textport/testing/text_converter.h"
#include "transferdesk/resource_ids.h"
#include "ui/controls/controls.h"
#include "ui/controls/tree_view.h"

namespace transferdesk::testing {

using namespace package_testing;

inline constexpr int kFinish = 201, kCancel = 202, kBack = 203, kNext = 204;
// EPSG codes: the first two are WGS 84 / UTM zones 32N and 33N, the last is ED50 / UTM zone 32N,
// which kOldSystem spells out.
inline constexpr int32_t kZone32 = 32632, kZone33 = 32633, kOldZone32 = 23032;

// Several shifts lead from its datum to others, each for a part of the zone.
inline constexpr char kOldSystem[] =
    R"(PROJCS["ED50 / UTM zone 32N",GEOGCS["ED50",DATUM["European Datum 1950",)"
    R"(SPHEROID["International 1924",6378388,297]],PRIMEM["Greenwich",0],)"
    R"(UNIT["degree",0.0174532925199433]],PROJECTION["Transverse_Mercator"],)"
    R"(PARAMETER["latitude_of_origin",0],PARAMETER["central_meridian",9],)"
    R"(PARAMETER["scale_factor",0.9996],PARAMETER["false_easting",500000],)"
    R"(PARAMETER["false_northing",0],UNIT["metre",1]])";

// Has enough when the run has come this far.
struct Impatient : map::ProgressView {
  // The stage is kept as a view, so the text passed in has to outlive this object, as a literal
  // does.
  explicit Impatient(std::u16string_view stage) : stage(stage) {}
  void Show(std::u16string_view message, int) override {
    // The function is taken out before it is called, so the same message shown again, even during
    // the call, doesn't cancel twice.
    if (message == stage && cancel) std::exchange(cancel, nullptr)();
  }
  void Hide() override {}
  std::u16string_view stage;
  std::function<void()> cancel;
};

// What the tests need without a window: a dataset, templates and systems to choose from, and files
// in one folder that Write, Read and InstallCoordinateSystem reach through PathTo.
struct Files : PackageDataset {
  explicit Files(std::initializer_list<CLSID> models = {CLSID_PointModel},
                 const Ref<IHostWorkspace>& in = NewWorkspace())
      : PackageDataset(models, kZone32, in) {
    // Tests point survey at other surveys later on; this keeps the one the dataset began with.
    harbour = survey;
  }
  // Lines as "1001 400000 5500000 10", in metres.
  static void AddImportTemplate() {
    Ref<ISurveyFormat> format;
    Ref<ISurveyFormatTemplate> made;
    Ref<IAsciiImportWizardDefinition> lines;
    EXPECT_EQ(New<ISurveyConverter>(CLSID_AsciiConverter)->get_SurveyFormat(format.Out()), S_OK);
    const auto templates = format.As<IFormatTemplateContainer>();
    // This makes a template but doesn't list it yet. It is set up through its wizard definition
    // first and added to the container at the end.
    EXPECT_EQ(templates->CreateTemplate(voskSurveyImportTemplate, made.Out()), S_OK);
    made.As<IAsciiFormatTemplate>()->get_AsciiImportWizardDefinition(lines.Out());
    lines.As<IAsciiImportWizardDelimiterDefinition>()->put_DelimitedBySpace(VARIANT_TRUE);
    lines->put_LinearUnit(textport_testing::Unit(voskSurveySRLengthMeter));
    textport_testing::Converter::SetColumns(lines, {1, 2, 3, 4}, {});
    EXPECT_EQ(templates->AddTemplate(made), S_OK);
  }
  // The only file in the folder where coordinate systems are looked for.
  static void InstallCoordinateSystem(std::string_view system = kOldSystem) {
    const os::Path folder = PathTo(u"installed");
    EXPECT_TRUE(os::CreateFolders(folder / u"Coordinate Systems").ok());
    EXPECT_TRUE(os::WriteFile(folder / u"Coordinate Systems" / u"Other.prj", system).ok());
    // InstallDir names the folder above "Coordinate Systems", not that folder itself.
    const os::RegistryKey installation(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Quorin\\Desktop\\8.0");
    EXPECT_TRUE(installation.SetText(u"InstallDir", folder.text()).ok());
  }
  static os::Path PathTo(const char16_t* name) { return com::testing::CaseFolder() / name; }
  // Returns the full path, ready for TypeFile.
  static std::u16string Write(const char16_t* name, std::string_view lines) {
    EXPECT_TRUE(os::WriteFile(PathTo(name), lines).ok());
    return PathTo(name).text();
  }
  // The bytes come back with their line ends, so tests can look for "\r\n". If the file can't be
  // read, the test fails but goes on.
  static std::string Read(const char16_t* name) {
    std::string bytes;
    EXPECT_TRUE(os::ReadFile(PathTo(name), &bytes).ok()) << "there is no such file";
    return bytes;
  }
  // Of the point's current coordinate, in its survey's system.
  std::string PlaceOf(std::u16string_view name) {
    // Takes the first point of that name and gives a text such as "400000.000 5500000.000 10.000
    // Roads". Without such a point it is "none", without a current coordinate "nowhere".
    const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
    Ref<IEnumSurveyObject> found;
    Ref<ISurveyObject> object;
    filter->put_WhereClause(String(u"Name = '" + std::u16string(name) + u"'").get());
    EXPECT_EQ(Class<ISurveyClass>(u"Point")->Search(filter, VARIANT_FALSE, found.Out()), S_OK);
    if (found->Next(object.Out()) != S_OK) return "none";
    Ref<ISurvey> owner;
    String survey;
    object->get_Survey(owner.Out());
    owner->GetName(survey.Out());
    const auto current = CurrentOf(object.As<IKVPoint>(), owner);
    if (!current) return "nowhere";
    char text[100];
    std::snprintf(text, sizeof text, "%.3f %.3f %.3f ", Number(current, &IKVCoordinate::get_Easting),
                  Number(current, &IKVCoordinate::get_Northing), Number(current, &IKVCoordinate::get_Height));
    return text + os::ToUtf8(survey);
  }
  Ref<ISurvey> harbour;
};

// Open has to run before Click, which hands the running application to the command. Steps given to
// driver.Next wait until a dialog needs them, so each is queued before the click that opens its
// dialog.
struct ExchangeMap : Files {
  using Files::Files;

  // What a person does in the wizard that a command opens.
  HRESULT Click(const CLSID& command, std::function<void()> person) {
    driver.Next(std::move(person));
    const auto clicked = New<IHostCommand>(command);
    EXPECT_EQ(clicked->OnCreate(editor.application().Unknown()), S_OK);
    const HRESULT result = clicked->OnClick();
    // A step that is left over means that a dialog the test expected didn't appear.
    EXPECT_EQ(driver.StepsLeft(), 0u);
    return result;
  }
  // A failed ASSERT leaves this method, not the test that called it.
  void Open() {
    Ref<IHostName> name;
    Ref<IHostLayer> layer;
    ASSERT_EQ(editor.Start(), S_OK);
    ASSERT_EQ(dataset->GetFullName(name.Out()), S_OK);
    ASSERT_EQ(editor.AddData(name), S_OK);
    driver.Idle();
    ASSERT_EQ(editor.application().document().map()->get_Layer(0, layer.Out()), S_OK);
    editor.application().document().putref_SelectedLayer(layer);
  }
  // Runs before the members and bases are destroyed, so the editor stops while the driver and the
  // dataset still exist.
  ~ExchangeMap() override { editor.Stop(); }
  // On the last page.
  void Finish(std::u16string_view told) {
    // The text told is captured as a view. That holds because the step runs within the click
    // below, while the caller's text still lives.
    driver.Next([=, this] {
      EXPECT_EQ(os::ToUtf8(driver.Text()), os::ToUtf8(told));
      driver.Click(ui::IDOK);
    });
    driver.Click(kFinish);
  }
  void TypeFile(const std::u16string& path) {
    driver.Click(IDC_FILE);
    // Selects what the field already contains, so that the typed path replaces it.
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(path);
  }
  // The file's own system, on another datum.
  void SelectInstalledSystem() {
    driver.Click(IDC_OTHER_SYSTEM);
    driver.Next([&] {
      auto* tree = ui::FindHandler<ui::TreeView>(driver.Control(1052));
      // InstallCoordinateSystem must have run before: its file is alone in the folder, so the
      // first child of the selected node is that system.
      tree->Select(tree->FirstChild(tree->Selected()));
      driver.Click(ui::IDOK);
    });
    driver.Click(IDC_SELECT);
  }
  void Picture(const char* name) { driver.Picture(name, driver.Active()); }

  ui::Driver driver;
  host::MapEditor editor;
};

}  // namespace transferdesk::testing
