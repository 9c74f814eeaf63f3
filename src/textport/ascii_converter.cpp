/*
 * Moves survey data between text files and the host, led by the format template that is current
 * for the direction. Import and Export fetch the template's definition, hand it to a run that is
 * prepared first and then reads or writes, and return its result. Import collects everything in a
 * container of its own and merges that into the survey at the end. DescribeReading tells in words
 * how the current import template will read a file, without reading one.
 */
#include "textport/ascii_converter.h"

#include <cmath>

#include "com/module.h"
#include "common/field_files/position_projection.h"
#include "common/values/filled_text.h"
#include "common/values/spatial_units.h"
#include "os/files.h"
#include "os/numbers.h"
#include "os/resources.h"
#include "textport/export_run.h"
#include "textport/import_run.h"
#include "textport/resource_ids.h"

namespace textport {
namespace {

// One foot looks like another, and the template's needn't be that of the project: it may come from another
// job.
std::u16string LengthsText(IUnitbase* unit, IHostSpatialReference* reference) {
  constexpr double kRounding = 1e-9;  // of units in coordinate systems
  com::Ref<IUnitbase> ofSystem;
  com::String name, systemName;
  unit->get_Name(name.Out());
  common::CreateUnitOfMeasureReference(reference, false, &ofSystem);
  // Units without a known ratio count as equal. The international and the US survey foot differ by
  // about 2e-6, far above the limit, so both names are shown for them.
  if (std::fabs(common::UnitRatio(unit, ofSystem).value_or(1) - 1) < kRounding)
    return common::FilledText(IDS_LENGTHS_READ, {name});
  ofSystem->get_Name(systemName.Out());
  return common::FilledText(IDS_OTHER_LENGTHS, {name, systemName});
}

}  // namespace

// Null if the format holds no templates or none can be had for this direction; callers have to
// check for that.
com::Ref<IAsciiFormatTemplate> AsciiConverter::CurrentTemplate(voskTransfercoreType type) const {
  com::Ref<ISurveyFormatTemplate> current;
  const auto templates = format().As<IFormatTemplateContainer>();
  if (!templates || FAILED(templates->get_CurrentTemplate(type, current.Out()))) return nullptr;
  return current.As<IAsciiFormatTemplate>();
}

HRESULT AsciiConverter::CheckFormat(BSTR Filename, IHostCancelTracker*, VARIANT_BOOL* Ok) {
  // Only tells whether the file exists; its content isn't looked at, so a true answer doesn't
  // promise that an import works.
  if (!Ok) return E_POINTER;
  *Ok = os::FileExists(os::Path(com::View(Filename))) ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT AsciiConverter::Import(BSTR Filename, ISurvey* Survey, IHostCancelTracker* CancelTracker,
                               VARIANT_BOOL UpdateExistingObjects) {
  if (!Survey || !CancelTracker) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IAsciiImportWizardDefinition> definition;
    com::Ref<IDataObjectContainer> container;
    com::String name;
    const auto current = CurrentTemplate(voskSurveyDataImport);
    if (!current) {
      // This goes to the log as something the user can mend, unlike the internal errors below.
      log().Error(u"There is no import template. Create one under Properties.");
      return E_UNEXPECTED;
    }
    // The call may succeed and still give no definition. That must not be returned as success, so
    // E_UNEXPECTED takes its place.
    if (const HRESULT got = current->get_AsciiImportWizardDefinition(definition.Out());
        FAILED(got) || !definition) {
      return log().Internal(u"Could not retrieve Ascii import definition.", FAILED(got) ? got : E_UNEXPECTED);
    }
    // One for each file: nothing of an earlier import may go into another survey.
    RETURN_IF_FAILED(com::CreateObject(CLSID_DataObjectContainer, &container));
    current.As<ISurveyFormatTemplate>()->get_Name(name.Out());
    ImportRun run(log(), container, name);
    // Prepare has to come before Read, and a failure in either ends the import before the merge.
    RETURN_IF_FAILED(run.Prepare(definition, Survey, importSettings()));
    RETURN_IF_FAILED(run.Read(os::Path(com::View(Filename)), Survey, CancelTracker));
    const HRESULT merged = common::MergeContainer(container, importSettings(), log(), Survey, nullptr,
                                                  CancelTracker, UpdateExistingObjects);
    // S_FALSE tells the caller that the merge went well but the run wasn't complete. Any other
    // result of the merge is passed on unchanged.
    return merged == S_OK && !run.complete() ? S_FALSE : merged;
  });
}

HRESULT AsciiConverter::Export(BSTR Filename, IDataObjectContainer* SurveyDataContainer,
                               IHostCancelTracker* CancelTracker) {
  // An empty file name is refused here, before a template is looked for.
  if (com::View(Filename).empty() || !SurveyDataContainer || !CancelTracker) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IAsciiExportDefinition> definition;
    const auto current = CurrentTemplate(voskSurveyDataExport);
    if (!current) return log().Internal(u"No current format template found.", E_FAIL);
    // As in Import, success without a definition becomes a failure, here E_FAIL.
    if (const HRESULT got = current->get_AsciiExportDefinition(definition.Out());
        FAILED(got) || !definition) {
      return log().Internal(u"Could not obtain Ascii export definition.", FAILED(got) ? got : E_FAIL);
    }
    ExportRun run(log());
    // The run needs the definition and the data before it can write, so a failure here means that
    // Write is never called.
    RETURN_IF_FAILED(run.Prepare(definition, SurveyDataContainer, exportSettings()));
    return run.Write(os::Path(com::View(Filename)), CancelTracker);
  });
}

// The template is the one used last, and the next office may write the northing first.
HRESULT AsciiConverter::DescribeReading(IHostSpatialReference* SpatialReference, BSTR* Lines) {
  return com::Guard([&]() -> HRESULT {
    com::Ref<IAsciiImportWizardDefinition> definition;
    com::Ref<IUnitbase> unit;
    FileLayout layout;
    const auto current = CurrentTemplate(voskSurveyDataImport);
    if (!current) return E_FAIL;
    RETURN_IF_FAILED(current->get_AsciiImportWizardDefinition(definition.Out()));
    RETURN_IF_FAILED(ReadLayout(definition, &layout));
    std::u16string columns;
    for (const int32_t type : layout.types) {
      // A column of remarks isn't called by its label but by a text of its own.
      const std::u16string label =
          type == voskSurveyAIWColumnComment ? os::Text(IDS_REMARKS_LEFT_OUT) : ColumnLabel(type);
      // Types without a label are passed over, so no empty place appears between the commas.
      if (!label.empty()) columns += (columns.empty() ? u"" : u", ") + label;
    }
    std::u16string text = common::FilledText(IDS_COLUMNS_READ, {columns});
    // The line appears if lines are left out at either end, and then gives both numbers, so 2 at
    // the top and 0 at the bottom are both told.
    if (const auto [top, end] = std::pair(layout.ignoredAtTop, layout.ignoredAtBottom); top > 0 || end > 0)
      text += u"\n" + common::FilledText(IDS_LINES_LEFT_OUT, {os::Digits(top), os::Digits(end)});
    // A definition that can't give its unit only costs this line; the rest of the description is
    // still returned.
    if (SUCCEEDED(definition->get_LinearUnit(unit.Out())))
      text += u"\n" + LengthsText(unit, SpatialReference);
    return com::CopyText(text, Lines);
  });
}

}  // namespace textport
