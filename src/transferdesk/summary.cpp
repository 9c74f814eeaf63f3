#include "transferdesk/summary.h"

#include <cmath>

#include "common/field_files/position_projection.h"
#include "common/values/filled_text.h"
#include "common/values/spatial_units.h"
#include "idl/fieldstore.h"
#include "idl/host_geometry.h"
#include "idl/jobport.h"
#include "idl/survey_editor.h"
#include "idl/textport.h"
#include "idl/transfercore.h"
#include "idl/unitbase.h"
#include "os/files.h"
#include "os/numbers.h"
#include "os/paths.h"
#include "os/resources.h"
#include "transferdesk/coordinate_systems.h"
#include "transferdesk/core/unit_choices.h"
#include "transferdesk/exchange_definition.h"
#include "transferdesk/resource_ids.h"

namespace transferdesk {
namespace {

// The unit of positions in this system; empty: none was chosen, or only measurements are exported.
std::u16string UnitText(IDataExchangeDef* definition, IHostSpatialReference* reference) {
  com::Ref<IUnitbase> unit;
  com::String name;
  int32_t decimals = 0;
  voskSurveyExportDataType data = voskSurveyExportPointData;
  if (const auto exported = com::Query<IDataExchangeDef2>(definition)) exported->get_ExportDataType(&data);
  if (!(data & voskSurveyExportPointData)) return {};
  if (FAILED(definition->GetUnit(PositionsIn(reference), unit.Out(), &decimals)) ||
      FAILED(unit->get_Name(name.Out()))) {
    return {};
  }
  return common::FilledText(IDS_SUMMARY_UNIT, {name, RoundingText(decimals)});
}

// What a job file without units is read in, which only a page behind a button shows. A wrong guess would pass
// for a success. Empty: the format doesn't guess.
std::u16string UsualUnitsText(IDataExchangeDef* definition, IHostSpatialReference* reference) {
  com::Ref<ISurveyConverter> converter;
  com::Ref<IUnitbase> length, angle, ofSystem;
  com::String lengthName, angleName;
  int32_t decimals = 0;
  definition->get_SurveyConverter(converter.Out());
  const auto units = converter.As<IGeodimeterUnitDefinition>();
  if (!units || FAILED(units->GetUnit(voskSurveyUOMLength, length.Out(), &decimals)) ||
      FAILED(units->GetUnit(voskSurveyUOMAngle, angle.Out(), &decimals))) {
    return {};
  }
  // The one foot that can be chosen means that of the system.
  common::CreateUnitOfMeasureReference(reference, false, &ofSystem);
  const double ratio = ofSystem ? common::UnitRatio(length, ofSystem).value_or(0) : 0;
  if (ratio != 1 && std::fabs(ratio - 1) < kBetweenFeet) length = ofSystem;
  if (FAILED(length->get_Name(lengthName.Out())) || FAILED(angle->get_Name(angleName.Out()))) return {};
  return common::FilledText(IDS_SUMMARY_USUAL_UNITS, {lengthName, angleName});
}

// What tells columns and units of text files; empty: this format needs none.
com::Ref<ISurveyFormatTemplate> TemplateOf(IDataExchangeDef* definition, voskTransfercoreType type) {
  com::Ref<ISurveyConverter> converter;
  com::Ref<ISurveyFormat> format;
  com::Ref<ISurveyFormatTemplate> current;
  definition->get_SurveyConverter(converter.Out());
  if (converter) converter->get_SurveyFormat(format.Out());
  if (const auto templates = format.As<IFormatTemplateContainer>())
    templates->get_CurrentTemplate(type, current.Out());
  return current;
}

// The template is the one used last, and the next office may write the northing first. Points that lie
// elsewhere, or are missing, are a success to the import.
std::u16string LinesOfFile(const com::Ref<IAsciiImportWizardDefinition>& lines) {
  const auto columns = lines.As<IAsciiImportWizardColumnsDefinition>();
  std::u16string text;
  int32_t count = 0, top = 0, end = 0;
  bool hasComments = false;
  if (!columns) return text;
  columns->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IAsciiWizardColumnData> column;
    int32_t type = voskSurveyAIWColumnUnused;
    if (SUCCEEDED(columns->get_ColumnData(i, column.Out())) && column) column->get_Type(&type);
    hasComments |= type == voskSurveyAIWColumnComment;
    if (!text.empty()) continue;
    if (type == voskSurveyAIWColumnEastingX) text = os::Text(IDS_SUMMARY_EASTING_FIRST);
    if (type == voskSurveyAIWColumnNorthingY) text = os::Text(IDS_SUMMARY_NORTHING_FIRST);
  }
  lines->get_IgnoreAtTop(&top);
  lines->get_IgnoreAtBottom(&end);
  if (top > 0 || end > 0)
    text += common::FilledText(IDS_SUMMARY_LINES_LEFT_OUT, {os::Digits(top), os::Digits(end)});
  if (hasComments) text += os::Text(IDS_SUMMARY_COMMENTS_LEFT_OUT);
  return text;
}

// One foot looks like another, and the template's needn't be that of the project: it may come from another
// job.
std::u16string UnitOfFile(const com::Ref<IAsciiImportWizardDefinition>& lines,
                          IHostSpatialReference* reference) {
  constexpr double kRounding = 1e-9;  // of units in coordinate systems
  com::Ref<IUnitbase> unit, ofSystem;
  com::String name, systemName;
  if (!lines || FAILED(lines->get_LinearUnit(unit.Out())) || FAILED(unit->get_Name(name.Out()))) return {};
  common::CreateUnitOfMeasureReference(reference, false, &ofSystem);
  const double ratio = ofSystem ? common::UnitRatio(unit, ofSystem).value_or(1) : 1;
  if (std::fabs(ratio - 1) < kRounding || FAILED(ofSystem->get_Name(systemName.Out())))
    return common::FilledText(IDS_SUMMARY_UNIT_OF_FILE, {name});
  return common::FilledText(IDS_SUMMARY_OTHER_UNIT, {name, systemName});
}

}  // namespace

std::u16string Summary(IDataExchangeDef* definition, bool selected) {
  com::Ref<ISurvey> survey;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostGeoTransformation> transformation;
  com::String path, surveyName;
  voskTransfercoreType type = voskSurveyDataImport;
  const auto format = com::Query<IChosenFormat>(definition);
  definition->get_DataExchangeType(&type);
  definition->get_Survey(survey.Out());
  definition->get_Filename(path.Out());
  definition->get_SpatialReference(reference.Out());
  definition->get_GeoTransformation(transformation.Out());
  if (survey) survey->GetName(surveyName.Out());
  // Whoever typed a bare name wants to know where that is.
  const os::Path typed(path.view());
  const std::u16string file(typed.IsAbsolute() ? typed.Name() : typed.Absolute().text());
  std::u16string formatName = format ? format->formatName() : std::u16string();
  const com::Ref<ISurveyFormatTemplate> used = TemplateOf(definition, type);
  com::String usedName;
  if (used) used->get_Name(usedName.Out());
  if (!usedName.view().empty()) formatName += u", " + usedName.str();
  const bool import = type == voskSurveyDataImport;
  const auto target = ReferenceOf(survey);

  std::u16string text;
  if (selected) {
    text = common::FilledText(IDS_SUMMARY_SELECTED, {file, formatName});
  } else if (import) {
    com::Ref<IAsciiImportWizardDefinition> lines;
    if (const auto read = used.As<IAsciiFormatTemplate>()) read->get_AsciiImportWizardDefinition(lines.Out());
    text = common::FilledText(IDS_SUMMARY_IMPORT, {file, formatName, surveyName}) + LinesOfFile(lines) +
           UnitOfFile(lines, reference);
  } else {
    text = common::FilledText(IDS_SUMMARY_EXPORT, {surveyName, file, formatName});
  }
  // The file dialog has asked about that, but names can be typed, too.
  if (!import && os::FileExists(typed)) text += os::Text(IDS_SUMMARY_REPLACES);
  text += u"\n\n";
  if (!target || SameReference(reference, target)) {
    text += common::FilledText(IDS_SUMMARY_SAME_SYSTEM, {NameOf(reference)});
  } else {
    const std::u16string ofFile = NameOf(reference), ofProject = NameOf(target);
    text += common::FilledText(IDS_SUMMARY_OTHER_SYSTEM, {ofFile, ofProject});
    if (transformation) {
      text +=
          common::FilledText(IDS_SUMMARY_SHIFT, {import ? ofFile : ofProject, import ? ofProject : ofFile});
    } else {
      // An export goes on without one, by a shift that is known for both datums or by none.
      const bool missing =
          NeedsTransformation(Compare(target, reference)) && (import || !HasKnownShift(target, reference));
      text += os::Text(missing ? IDS_SUMMARY_NEEDS_SHIFT : IDS_SUMMARY_NO_SHIFT);
    }
  }
  const std::u16string unit =
      import ? UsualUnitsText(definition, reference) : UnitText(definition, reference);
  if (!unit.empty()) text += u"\n\n" + unit;
  return text;
}

}  // namespace transferdesk
