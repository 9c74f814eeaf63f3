/*
 * Writes a converter's current import template, code handler and units to a stream and restores
 * them. WriteFormat and ReadFormat must keep one order: template name, handler name, a flag for
 * units, then each unit with its decimals. ReadFormat sets the units on the converter at once but
 * only notes the two names in ChosenFormat; UseFormat selects them later. Names are stored instead
 * of places, and PlaceOf finds them again in the converter's lists.
 */
#include "transferdesk/last_format.h"

#include "com/persist.h"
#include "idl/jobport.h"
#include "idl/survey_editor.h"
#include "idl/transfercore.h"
#include "idl/unitbase.h"

namespace transferdesk {
namespace {

// One constant for both directions, so that texts are read in the form in which they were written.
constexpr auto kForm = com::TextForm::kCharacters;

// Its place in the container, the import template of this name; -1: there is none.
int32_t PlaceOf(IFormatTemplateContainer* templates, std::u16string_view name) {
  int32_t count = 0;
  templates->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyFormatTemplate> one;
    com::String own;
    voskSurveyFormatTemplateUsageType usage = voskSurveyExportTemplate;
    // An entry that can't be read is passed over but still counted, as the place is the
    // container's own index. Of equal names the first wins.
    if (SUCCEEDED(templates->get_Template(i, one.Out())) && one && SUCCEEDED(one->get_UsageType(&usage)) &&
        usage != voskSurveyExportTemplate && SUCCEEDED(one->get_Name(own.Out())) && own == name) {
      return i;
    }
  }
  return -1;
}

// The same search among handlers, which have no usage to tell apart.
int32_t PlaceOf(IOperationCodeHandlerContainer* handlers, std::u16string_view name) {
  int32_t count = 0;
  handlers->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IOperationCodeHandler> one;
    com::String own;
    if (SUCCEEDED(handlers->get_OperationCodeHandler(i, one.Out())) && one &&
        SUCCEEDED(one->get_Name(own.Out())) && own == name) {
      return i;
    }
  }
  return -1;
}

com::Ref<ISurveyFormat> FormatOf(ISurveyConverter* converter) {
  com::Ref<ISurveyFormat> format;
  // The format stays null without a converter or if the converter gives none.
  if (converter) converter->get_SurveyFormat(format.Out());
  return format;
}

// The order is part of the stream. Whoever adds or swaps a kind can no longer read what was
// written before.
constexpr voskSurveyUOMType kUsualUnits[] = {voskSurveyUOMLength, voskSurveyUOMAngle};

}  // namespace

HRESULT WriteFormat(ISurveyConverter* converter, IStream* stream) {
  com::Ref<ISurveyFormatTemplate> current;
  com::Ref<IOperationCodeHandler> handler;
  com::String templateName, handlerName;
  const auto format = FormatOf(converter);
  if (const auto templates = format.As<IFormatTemplateContainer>())
    templates->get_CurrentTemplate(voskSurveyDataImport, current.Out());
  if (const auto handlers = format.As<IOperationCodeHandlerContainer>())
    handlers->get_CurrentOperationCodeHandler(handler.Out());
  // A name stays empty if there is nothing current, and ReadFormat then looks for nothing.
  if (current) current->get_Name(templateName.Out());
  if (handler) handler->get_Name(handlerName.Out());
  RETURN_IF_FAILED(com::WriteText(stream, templateName, kForm));
  RETURN_IF_FAILED(com::WriteText(stream, handlerName, kForm));
  const auto units = com::Query<IGeodimeterUnitDefinition>(converter);
  // Tells the reader whether units follow; without them the data ends here.
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<bool>(units)));
  for (const voskSurveyUOMType type : kUsualUnits) {
    com::Ref<IUnitbase> unit;
    int32_t decimals = 0;
    if (!units) break;
    RETURN_IF_FAILED(units->GetUnit(type, unit.Out(), &decimals));
    RETURN_IF_FAILED(com::WriteObject(stream, unit));
    RETURN_IF_FAILED(com::WriteValue(stream, decimals));
  }
  return S_OK;
}

HRESULT ReadFormat(IStream* stream, ISurveyConverter* converter, ChosenFormat* chosen) {
  com::String templateName, handlerName;
  bool hasUnits = false;
  const auto format = FormatOf(converter);
  const auto templates = format.As<IFormatTemplateContainer>();
  const auto handlers = format.As<IOperationCodeHandlerContainer>();
  const auto units = com::Query<IGeodimeterUnitDefinition>(converter);
  RETURN_IF_FAILED(com::ReadText(stream, &templateName, kForm));
  RETURN_IF_FAILED(com::ReadText(stream, &handlerName, kForm));
  // A name that this converter doesn't have fails the whole read. Both names are checked before
  // either is put into `chosen`.
  if (!templateName.empty() && (!templates || PlaceOf(templates, templateName) < 0)) return E_FAIL;
  if (!handlerName.empty() && (!handlers || PlaceOf(handlers, handlerName) < 0)) return E_FAIL;
  chosen->importTemplate = templateName.str();
  chosen->codeHandler = handlerName.str();
  RETURN_IF_FAILED(com::ReadValue(stream, &hasUnits));
  // Stream and converter must agree: units without a place to put them are as wrong as a converter
  // whose units are missing from the stream.
  if (hasUnits != static_cast<bool>(units)) return E_FAIL;
  for (const voskSurveyUOMType type : kUsualUnits) {
    com::Ref<IUnitbase> unit;
    int32_t decimals = 0;
    if (!hasUnits) break;
    RETURN_IF_FAILED(com::ReadObject(stream, &unit));
    RETURN_IF_FAILED(com::ReadValue(stream, &decimals));
    RETURN_IF_FAILED(units->SetUnit(type, unit, decimals));
  }
  return S_OK;
}

void UseFormat(const ChosenFormat& chosen, ISurveyConverter* converter) {
  // An empty name leaves the converter's current choice alone. The place is looked up only now,
  // because it belongs to this converter's list and may differ from the one at the time of
  // writing.
  const auto format = FormatOf(converter);
  if (const auto templates = format.As<IFormatTemplateContainer>();
      templates && !chosen.importTemplate.empty())
    templates->SetCurrentTemplate(PlaceOf(templates, chosen.importTemplate));
  if (const auto handlers = format.As<IOperationCodeHandlerContainer>();
      handlers && !chosen.codeHandler.empty())
    handlers->SetCurrentOperationCodeHandler(PlaceOf(handlers, chosen.codeHandler));
}

}  // namespace transferdesk
