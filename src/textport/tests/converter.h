// A converter with a log, an import template and a survey to import into.
#pragma once

#include "com/object.h"
#include "com/testing/host.h"
#include "common/packages/testing/package_dataset.h"
#include "idl/host_display.h"
#include "idl/survey_editor.h"
#include "idl/textport.h"
#include "idl/transfercore.h"
#include "os/files.h"

namespace textport_testing {

using namespace package_testing;

// Makes the unit from its predefined code, with a new environment at each call.
inline Ref<IUnitbase> Unit(int32_t code) {
  Ref<IUnitbase> unit;
  EXPECT_EQ(New<IUnitbaseEnvironment>(CLSID_UnitbaseEnvironment)->CreatePredefinedUnitbase(code, unit.Out()),
            S_OK);
  return unit;
}

// Runs imports and exports on files in the test's folder and keeps the log of the last run.
// Usually a test adds a template, calls Import with the bytes of a file and then looks at `log`
// and at the stored points.
struct Converter : PackageDataset {
  explicit Converter(int32_t reference = 26943) : PackageDataset({CLSID_PointModel}, reference) {
    // The members are initialised before this body runs, so `converter` exists here. It gets the
    // same reference number as the dataset.
    converter.As<ISurveyImportSettings>()->putref_SpatialReference(ProjectedReference(reference));
  }

  Ref<IFormatTemplateContainer> Templates() {
    Ref<ISurveyFormat> format;
    EXPECT_EQ(converter->get_SurveyFormat(format.Out()), S_OK);
    return format.As<IFormatTemplateContainer>();
  }
  // Lines with commas in metres, columns of these kinds.
  Ref<IAsciiImportWizardDefinition> AddImportTemplate(std::initializer_list<int32_t> types,
                                                      int32_t unit = 3) {
    Ref<ISurveyFormatTemplate> added;
    Ref<IAsciiImportWizardDefinition> definition;
    EXPECT_EQ(Templates()->CreateTemplate(voskSurveyImportTemplate, added.Out()), S_OK);
    // Lists the template, which CreateTemplate doesn't do. The settings below are then made on the
    // listed one.
    EXPECT_EQ(Templates()->AddTemplate(added), S_OK);
    EXPECT_EQ(added.As<IAsciiFormatTemplate>()->get_AsciiImportWizardDefinition(definition.Out()), S_OK);
    definition.As<IAsciiImportWizardDelimiterDefinition>()->put_DelimitedByComma(VARIANT_TRUE);
    definition->put_LinearUnit(Unit(unit));
    SetColumns(definition, types, {});
    return definition;
  }
  static void SetColumns(const Ref<IAsciiImportWizardDefinition>& definition, std::vector<int32_t> types,
                         std::vector<int32_t> widths) {
    const auto columns = definition.As<IAsciiImportWizardColumnsDefinition>();
    columns->RemoveAllColumnData();
    // Each column starts where the one before ends: widths of 3, 4 and 2 give the starts 0, 3 and
    // 7.
    for (int32_t i = 0, start = 0; i < std::ssize(types); ++i) {
      // Answers reads from plain fields and refuses to be changed, so a column can be described
      // without the wizard.
      struct Data final : com::Object<Data, IAsciiWizardColumnData> {
        HRESULT get_Type(int32_t* out) override { return *out = type, S_OK; }
        HRESULT put_Type(int32_t) override { return E_NOTIMPL; }
        HRESULT get_StartPosition(int32_t* out) override { return *out = start, S_OK; }
        HRESULT put_StartPosition(int32_t) override { return E_NOTIMPL; }
        HRESULT get_Width(int32_t* out) override { return *out = width, S_OK; }
        HRESULT put_Width(int32_t) override { return E_NOTIMPL; }
        int32_t type, start, width;
      };
      const auto data = com::Make<Data>();
      data->type = types[static_cast<std::size_t>(i)], data->start = start;
      // Width 1 if no widths are given; otherwise there has to be one for each type.
      data->width = widths.empty() ? 1 : widths[static_cast<std::size_t>(i)];
      start += data->width;
      EXPECT_EQ(columns->AddColumnData(data), S_OK);
    }
  }

  // Writes the bytes unchanged, so that a test decides about encoding and line ends, and returns
  // the converter's own result. A failed import is thus for the test to judge.
  HRESULT Import(std::string_view bytes) {
    const os::Path path = com::testing::CaseFolder() / u"points.txt";
    EXPECT_TRUE(os::WriteFile(path, bytes).ok());
    return WithLog([&] {
      return converter.As<ISurveyImport>()->Import(String(path.text()).get(), survey, tracker, VARIANT_FALSE);
    });
  }
  HRESULT Export(const Ref<IDataObjectContainer>& container, std::string* bytes) {
    const os::Path path = com::testing::CaseFolder() / u"exported.txt";
    const HRESULT result = WithLog(
        [&] { return converter.As<ISurveyExport>()->Export(String(path.text()).get(), container, tracker); });
    // A file has to be there exactly when the export succeeded; a failed one must not leave a file
    // behind.
    EXPECT_EQ(os::ReadFile(path, bytes).ok(), SUCCEEDED(result));
    return result;
  }
  // Runs the action while the converter has an open log, then puts the log's text into `log`. The
  // action's result is returned unchanged, so failing runs can be examined, too.
  template <class Action>
  HRESULT WithLog(Action action) {
    const auto file = New<ILogFile>(CLSID_LogFile);
    const os::Path path = com::testing::CaseFolder() / u"run.log";
    file->put_LogFilename(String(path.text()).get());
    file->OpenLogFile();
    converter->putref_LogFile(file);
    const HRESULT result = action();
    // Closed before it is read below, so that the text is complete.
    file->CloseLogFile();
    // Takes the closed log away from the converter; the next run brings its own.
    converter->putref_LogFile(nullptr);
    EXPECT_TRUE(os::ReadFile(path, &log).ok());
    return result;
  }

  Ref<IKVPoint> Stored(std::u16string_view name) {
    const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
    Ref<IEnumSurveyObject> found;
    Ref<ISurveyObject> object;
    // The name stands between apostrophes in the clause, so it must not contain one itself.
    filter->put_WhereClause(String(u"Name = '" + std::u16string(name) + u"'").get());
    EXPECT_EQ(Class<ISurveyClass>(u"Point")->Search(filter, VARIANT_FALSE, found.Out()), S_OK);
    // Takes the first match and doesn't look for a second one.
    EXPECT_EQ(found->Next(object.Out()), S_OK) << "no such point";
    return object.As<IKVPoint>();
  }
  // NaN where a part is missing.
  std::array<double, 3> Place(std::u16string_view name) {
    // One search serves all three numbers. A NaN among them is unequal even to itself, so a
    // missing part has to be tested with std::isnan.
    const auto point = Stored(name);
    return {Number(point, &IKVPoint::get_Easting), Number(point, &IKVPoint::get_Northing),
            Number(point, &IKVPoint::get_Height)};
  }

  Ref<ISurveyConverter> converter = New<ISurveyConverter>(CLSID_AsciiConverter);
  Ref<IHostCancelTracker> tracker = New<IHostCancelTracker>(CLSID_HostCancelTracker);
  std::string log;
};

}  // namespace textport_testing
