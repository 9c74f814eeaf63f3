/*
 * Finds the running survey editor and, from an editor, the application around it with its undo
 * stack and status bar. What is missing on the way isn't reported: the result is null, a message
 * isn't shown, or a length comes out in metres. RunningSurveyEditor needs no more than class IDs,
 * while StepsOf and ShowStatus start from the editor they are given.
 */
#include "common/editing/running_editor.h"

#include <utility>

#include "com/module.h"
#include "com/variant.h"
#include "common/identifiers.h"
#include "common/map/map_document.h"
#include "common/values/unit_converter.h"
#include "idl/host_application.h"
#include "idl/layerhost.h"
#include "idl/survey_editor.h"
#include "os/locale.h"

namespace common {

com::Ref<IUnknown> RunningSurveyEditor() {
  com::Ref<IHostExtensionManager> manager;
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IHostExtension> editor;
  if (SUCCEEDED(com::CreateObject(CLSID_CorvaneSurveyExtension, &manager)) &&
      SUCCEEDED(CreateUID(CLSID_SurveyEditor, &clsid)))
    manager->FindExtension(com::Variant(clsid.get()), editor.Out());
  return editor;
}

std::u16string LengthText(double metres) {
  UnitConverter units;
  com::Ref<IUnitbase> metre;
  com::Variant text(metres);
  units.SetSurveyEditor(RunningSurveyEditor());
  units.GetUnitFromSI(voskSurveyUOMLength, &metre);
  // Without a usable unit 12.5 becomes 12.500 m, with the decimal sign of the user's locale.
  if (FAILED(units.FormatInUIUnit(metre, voskSurveyUOMLength, &text, -1)))
    return os::UserLocale().FormatFixed(metres, 3) + u" m";
  return std::u16string(text.Text());
}

com::Ref<IHostOperationStack> StepsOf(ISurveyEditor* editor) {
  com::Ref<IHostApplication> application;
  com::Ref<IHostOperationStack> steps;
  if (editor) editor->get_Parent(application.Out());
  if (const auto document = MapDocumentOf(application)) document->get_OperationStack(steps.Out());
  return steps;
}

void ShowStatus(ISurveyEditor* editor, std::u16string_view message) {
  com::Ref<IHostApplication> application;
  com::Ref<IHostStatusBar> bar;
  if (editor && SUCCEEDED(editor->get_Parent(application.Out())) && application &&
      SUCCEEDED(application->get_StatusBar(bar.Out())) && bar)
    bar->put_Message(0, com::String(message).get());
}

void StatusNote::Show(ISurveyEditor* editor, std::u16string_view message) {
  // The exchange yields the old state and sets the new one, so an empty message is passed on once,
  // to clear the note. Of "A", "", "" the third call leaves the bar alone.
  if (std::exchange(isShown_, !message.empty()) || isShown_) ShowStatus(editor, message);
}

}  // namespace common
