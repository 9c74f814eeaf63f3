// The survey explorer's form: whose it is, what stands in it, and whether something waits there.
#pragma once

#include "common/commands/survey_extensions.h"
#include "common/map/snapping.h"
#include "common/objects/survey_objects.h"
#include "idl/inputkit.h"
#include "idl/survey_editor.h"
#include "program/testing/person.h"
#include "ui/dialogs/hosted_control.h"

namespace program {

namespace actions {

// In the map's window, or beyond.
inline std::optional<ui::Point> PlaceOf(Person& person, ISurveyObject* point) {
  com::Ref<IHostScreenDisplay> display;
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostGeometry> shape;
  ui::Point at;
  // Goes from the drawn geometry through the display's transformation to pixels. Each step needs
  // the one before it, and the first that fails gives no place, as does a geometry that isn't a
  // point.
  const auto drawn = com::Query<IGraphicsObject>(point);
  if (!drawn || FAILED(drawn->get_GeometryCopy(shape.Out())) || !shape.As<IHostPoint>() ||
      FAILED(person.editor().application().get_Display(display.Out())) ||
      FAILED(display->get_DisplayTransformation(transformation.Out())) ||
      FAILED(transformation->FromMapPoint(shape.As<IHostPoint>(), &at.x, &at.y)))
    return {};
  return at;
}

}  // namespace actions

// Keeps just the person and the extension. Tool, window and object are asked for anew at each
// call, so one `Form` can be used on while the form shows one object after the other.
class Form {
 public:
  explicit Form(Person& person) : person_(person) {
    // `surveys_` stays null if the extension isn't found, so the methods check it before they call
    // it.
    common::FindSurveyExtension(person.editor().application().Unknown(), CLSID_SurveyEditor, &surveys_);
  }

  const com::Ref<ISurveyEditor>& surveys() const { return surveys_; }
  com::Ref<ISurveyEditorTool> tool() const {
    com::Ref<ISurveyEditorTool> active;
    if (surveys_) surveys_->get_ActiveTool(active.Out());
    return active;
  }
  ui::HWND hwnd() const {
    int32_t window = 0;
    // Stays 0 if there is no active tool or it has no detail view; `IsSeen()` is then false.
    if (const auto view = tool().As<ISurveyExplorerDetailView>()) view->get_hWnd(&window);
    return static_cast<ui::HWND>(window);
  }
  bool IsSeen() const { return ui::IsWindowVisible(hwnd()); }
  bool IsInHand() const {  // what is clicked on the map goes into the form
    com::Ref<IHostFrameworkFacet> inHand;
    com::String caption;
    person_.editor().application().get_CurrentTool(inHand.Out());
    // Without a current tool the caption stays empty, and the answer is false.
    if (inHand) inHand->get_Caption(caption.Out());
    return IsSeen() && caption == u"Edit on Map";
  }
  // Null: a new one, which isn't stored.
  com::Ref<ISurveyObject> StoredObject() const {
    com::Ref<ISurveyObject> object;
    int32_t id = -1;
    if (surveys_) surveys_->get_ActiveObject(object.Out());
    // The id starts at -1, so a failed call and a negative id both give null; 0 counts as stored.
    return object && SUCCEEDED(object->get_ID(&id)) && id >= 0 ? object : nullptr;
  }
  std::pair<voskSurveyObjectEditingState, voskSurveyObjectDataState> State() const {
    // These stand if the tool doesn't tell its state: a form that can't be asked counts as in sync
    // and valid.
    std::pair state = {voskSurveyObjectEditingInSync, voskSurveyObjectDataValid};
    if (const auto editing = tool().As<IActiveObjectEditingState>()) editing->get_EditingState(&state.first);
    if (const auto data = tool().As<IActiveObjectDataState>()) data->get_DataState(&state.second);
    return state;
  }
  void Show(ISurveyObject* object, voskSurveyResultSetViewMode how = voskSurveyRSViewDetail) {
    com::Ref<ISingleObjectResultSetDef> definition;
    if (!surveys_ || !object || FAILED(com::CreateObject(CLSID_SingleObjectResultSetDef, &definition)))
      return;
    // The explorer shows sets, not single objects, so the object is wrapped in a set of one. With
    // the list as view mode it becomes a single row, which `ListFormAndMapAgree` reads.
    definition->SetObject(nullptr, object);
    surveys_->NewResultSet(nullptr, definition, how, nullptr);
    surveys_.As<ISurveyExplorer>()->Open();
    // Lets the windows catch up, since callers read the form or press keys in it right after this.
    person_.driver.Idle();
  }

  // All of a class, in a list.
  void ShowAll(ISurveyClass* kind) {
    com::Ref<IMultiObjectResultSetDef> definition;
    if (!surveys_ || FAILED(com::CreateObject(CLSID_MultiObjectResultSetDef, &definition))) return;
    // The set is defined by the class here instead of by one object.
    definition->AddDef(nullptr, kind, nullptr, nullptr, VARIANT_FALSE);
    surveys_->NewResultSet(nullptr, definition, voskSurveyRSViewList, nullptr);
    surveys_.As<ISurveyExplorer>()->Open();
    person_.driver.Idle();
  }

  // On the map.
  com::Ref<ISurveyObject> AtPointer() const {
    com::Ref<IHostPoint> place;
    com::Ref<ISurveyObject> object;
    // The pointer has to be moved to the place first, as `ClicksLeadToWhatIsClicked` does. The
    // snapped place itself isn't needed.
    common::GetSnappedPointer(surveys_, &place, &object);
    return object;
  }

  // What keys go to, if it is a field of the form.
  ui::HWND Field() const { return ui::IsChild(hwnd(), ui::GetFocus()) ? ui::GetFocus() : 0; }
  // The control around a field: a number with its unit, or a name.
  static com::Ref<IUnknown> ControlAround(ui::HWND field) {
    // Starts at the field itself and climbs through its parents to the nearest one that hosts a
    // control. Null if there is none up to the top.
    for (ui::HWND window = field; window; window = ui::GetParent(window)) {
      if (const auto* host = ui::FindHandler<ui::ControlHost>(window)) return host->control();
    }
    return nullptr;
  }
  // Nothing: it is no number.
  static std::optional<voskSurveyUOMType> UnitOf(const com::Ref<IUnknown>& control) {
    const auto number = control.As<IUOMControl>();
    com::Ref<IUOMFormat> format;
    // A number whose format can't be had counts as a length, so that it still differs from a
    // control that is no number.
    voskSurveyUOMType type = voskSurveyUOMLength;
    if (!number) return {};
    if (SUCCEEDED(number->get_Format(format.Out())) && format) format->get_FormatType(&type);
    return type;
  }

 private:
  Person& person_;
  com::Ref<ISurveyEditor> surveys_;
};

}  // namespace program
