// The text converter and its import templates.
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "common/field_files/testing/converter_test.h"
#include "idl/textport.h"

namespace textport_testing {

using namespace package_testing;

// Reaches the templates as an application would, through the converter's COM interfaces.
// AddImportTemplate therefore goes through the container and stores a template in the registry,
// too.
struct Converter : ConverterTest {
  explicit Converter(int32_t reference = 26943)
      : ConverterTest(CLSID_AsciiConverter, {CLSID_PointModel}, reference) {}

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
    // CreateTemplate only makes the template; this lists it. The definition is filled in
    // afterwards, on the listed template.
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
    // The columns given replace whatever the definition had, instead of following it.
    columns->RemoveAllColumnData();
    // Columns adjoin: widths of 3 and 4 give the starts 0 and 3. Without widths each is 1 wide, so
    // the starts are 0, 1, 2.
    for (int32_t i = 0, start = 0; i < std::ssize(types); ++i) {
      // A stand-alone column whose values can be read but not set through the interface. The test
      // fills the fields directly.
      struct Data final : com::Object<Data, IAsciiWizardColumnData> {
        HRESULT get_Type(int32_t* out) override { return com::Answer(type, out); }
        HRESULT put_Type(int32_t) override { return E_NOTIMPL; }
        HRESULT get_StartPosition(int32_t* out) override { return com::Answer(start, out); }
        HRESULT put_StartPosition(int32_t) override { return E_NOTIMPL; }
        HRESULT get_Width(int32_t* out) override { return com::Answer(width, out); }
        HRESULT put_Width(int32_t) override { return E_NOTIMPL; }
        int32_t type, start, width;
      };
      const auto data = com::Make<Data>();
      data->type = types[i];
      data->start = start;
      // Widths, if there are any, have to be at least as many as the types.
      data->width = widths.empty() ? 1 : widths[i];
      start += data->width;
      EXPECT_EQ(columns->AddColumnData(data), S_OK);
    }
  }
};

}  // namespace textport_testing
