/*
 * Puts a filled definition into a few sentences for the user to check before the run. Summary
 * reads the definition and joins up to four parts: what goes where, whether a file is replaced,
 * how the coordinate systems relate, and how values are read or written. Nothing is changed.
 * Results of most getters are not checked, so a part that can't be found out stays empty or is
 * left out.
 */
#include "transferdesk/summary.h"

#include "common/field_files/file_reading.h"
#include "common/values/filled_text.h"
#include "idl/fieldstore.h"
#include "idl/host_geometry.h"
#include "idl/survey_editor.h"
#include "idl/transfercore.h"
#include "idl/unitbase.h"
#include "os/files.h"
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
  // A definition without the second interface keeps the default above and so counts as one that
  // exports points.
  if (const auto exported = com::Query<IDataExchangeDef2>(definition)) exported->get_ExportDataType(&data);
  // The type is a set of flags: points together with measurements pass this test, measurements
  // alone don't.
  if (!(data & voskSurveyExportPointData)) return {};
  if (FAILED(definition->GetUnit(PositionsIn(reference), unit.Out(), &decimals)) ||
      FAILED(unit->get_Name(name.Out()))) {
    return {};
  }
  return common::FilledText(IDS_SUMMARY_UNIT, {name, RoundingText(decimals)});
}

// The template is the one used last, so its name stands beside that of the format.
std::u16string FormatText(IDataExchangeDef* definition, ISurveyConverter* converter,
                          voskTransfercoreType type) {
  com::Ref<ISurveyFormat> format;
  com::Ref<ISurveyFormatTemplate> used;
  com::String name;
  const auto chosen = com::Query<IChosenFormat>(definition);
  if (converter) converter->get_SurveyFormat(format.Out());
  if (const auto templates = format.As<IFormatTemplateContainer>())
    templates->get_CurrentTemplate(type, used.Out());
  if (used) used->get_Name(name.Out());
  // The comma comes only with a template name: "JEX, Standard", but plain "JEX" without one.
  return (chosen ? chosen->formatName() : u"") + (name.empty() ? u"" : u", " + name.str());
}

std::u16string SystemText(IDataExchangeDef* definition, IHostSpatialReference* file,
                          IHostSpatialReference* project, bool import) {
  com::Ref<IHostGeoTransformation> transformation;
  const std::u16string ofFile = NameOf(file), ofProject = NameOf(project);
  // A project without a system has nothing to compare with, so the text names the file's system
  // alone.
  if (!project || SameReference(file, project)) return common::FilledText(IDS_SUMMARY_SAME_SYSTEM, {ofFile});
  const std::u16string both = common::FilledText(IDS_SUMMARY_OTHER_SYSTEM, {ofFile, ofProject}) + u"\n";
  definition->get_GeoTransformation(transformation.Out());
  if (transformation) {
    // The shift is named in the direction the data take: from the file to the project on import,
    // from the project to the file on export.
    return both +
           common::FilledText(IDS_SUMMARY_SHIFT, {import ? ofFile : ofProject, import ? ofProject : ofFile});
  }
  // Only without a chosen transformation does it matter whether the two systems need one. The user
  // is told in either case.
  return both + os::Text(LacksTransformation(project, file, import) ? IDS_SUMMARY_NEEDS_SHIFT
                                                                    : IDS_SUMMARY_NO_SHIFT);
}

}  // namespace

std::u16string Summary(IDataExchangeDef* definition, bool selected) {
  com::Ref<ISurvey> survey;
  com::Ref<ISurveyConverter> converter;
  com::Ref<IHostSpatialReference> reference;
  com::String path, project, reading;
  voskTransfercoreType type = voskSurveyDataImport;
  definition->get_DataExchangeType(&type);
  definition->get_Survey(survey.Out());
  definition->get_SurveyConverter(converter.Out());
  definition->get_Filename(path.Out());
  definition->get_SpatialReference(reference.Out());
  if (survey) survey->GetName(project.Out());
  // Whoever typed a bare name wants to know where that is.
  const os::Path typed(path.view());
  // An absolute D:\jobs\a.txt is cut to a.txt, while a bare a.txt is shown with its full path.
  const std::u16string file(typed.IsAbsolute() ? typed.Name() : typed.Absolute().text());
  const std::u16string format = FormatText(definition, converter, type);
  const bool import = type == voskSurveyDataImport;

  // The selection is asked first and the type is not looked at then, so callers may set it for
  // exports only. That sentence doesn't name the project.
  std::u16string text = selected ? common::FilledText(IDS_SUMMARY_SELECTED, {file, format})
                        : import ? common::FilledText(IDS_SUMMARY_IMPORT, {file, format, project})
                                 : common::FilledText(IDS_SUMMARY_EXPORT, {project, file, format});
  // The file dialog has asked about that, but names can be typed, too.
  if (!import && os::FileExists(typed)) text += u"\n" + os::Text(IDS_SUMMARY_REPLACES);
  text += u"\n\n" + SystemText(definition, reference, ReferenceOf(survey), import);
  // Not every converter can describe its reading. Without that interface the text stays empty and
  // the last line is dropped below.
  if (const auto reader = converter.As<common::IFileReading>(); import && reader)
    reader->DescribeReading(reference, reading.Out());
  const std::u16string values = import ? reading.str() : UnitText(definition, reference);
  return values.empty() ? text : text + u"\n" + values;
}

}  // namespace transferdesk
