/*
 * Lets the user choose a survey layer and a kind of search, shows the form of that kind, and turns
 * what it holds into a definition of results. A change runs downwards: ShowLayers fills the layers
 * and calls ShowKinds, which offers the kinds that handle the layer's dataset and calls ShowForm.
 * Search reads the chosen view and layer and hands the definition to find_. The rows of both lists
 * match layers_ and views_ index by index, so each list and its vector must change together. A
 * borrowed form is given back before the views are let go.
 */
#include "survey_editor/explorer/search_pane.h"

#include <algorithm>

#include "com/module.h"
#include "common/categories.h"
#include "common/layers/survey_layers.h"
#include "common/renderers/searches.h"
#include "os/locale.h"
#include "os/resources.h"
#include "survey_editor/definitions.h"
#include "survey_editor/resource_ids.h"
#include "ui/controls/controls.h"

namespace survey_editor {

using namespace ui;

namespace {

// These start well above IDOK, which OnMessage also takes as a command to search.
enum : int { kLayers = 100, kKinds, kSearch };

// Null for -1, when nothing is chosen. The pointer is borrowed and holds only as long as the
// vector keeps its reference.
template <class T>
T* At(const std::vector<com::Ref<T>>& items, int index) {
  return index >= 0 && index < std::ssize(items) ? items[index].get() : nullptr;
}

}  // namespace

bool SearchPane::Open(HWND parent) {
  if (!Create({.style = WS_CHILD | WS_CLIPCHILDREN,
               .exStyle = WS_EX_CONTROLPARENT,
               .parent = parent,
               .background = GetSysColorBrush(COLOR_BTNFACE)})) {
    return false;
  }
  const auto add = [this](std::u16string_view base, std::u16string_view text, uint32_t style, int id) {
    return CreateWindow(
        {.base = base, .text = text, .style = WS_CHILD | WS_VISIBLE | style, .parent = hwnd(), .id = id});
  };
  // The controls are created in the order in which Tab visits them: layers, kinds, form, button.
  constexpr uint32_t kList = static_cast<uint32_t>(CBS_DROPDOWNLIST) | WS_VSCROLL | WS_TABSTOP;
  layersLabel_ = add(u"Static", os::Text(IDS_SEARCH_IN), 0, 0);
  layerList_ = add(u"ComboBox", u"", kList, kLayers);
  kindsLabel_ = add(u"Static", os::Text(IDS_SEARCH_FOR), 0, 0);
  kindList_ = add(u"ComboBox", u"", kList, kKinds);
  if (!form_.Create({.style = WS_CHILD | WS_VISIBLE | WS_HSCROLL | WS_VSCROLL | WS_CLIPCHILDREN,
                     .exStyle = WS_EX_CONTROLPARENT,
                     .parent = hwnd(),
                     .background = GetSysColorBrush(COLOR_BTNFACE)}))
    return false;
  button_ = add(u"Button", os::Text(IDS_SEARCH), WS_TABSTOP, kSearch);
  return button_ != 0;
}

void SearchPane::LayOut() {
  constexpr int kLine = 24, kLabel = 90, kGap = 4, kOpen = 200, kButton = 80;
  const Rect client = GetClientRect(hwnd());
  // In a client area of 300 by 400, right is 296, the lists start at 4 and 32, the form fills 60
  // to 368, and the button stands from 372 to 396. A very narrow pane still leaves the lists 40
  // wide.
  const int right = std::max(kLabel + 40, client.right - kGap);
  int top = kGap;
  for (const auto& [label, list] : {std::pair(layersLabel_, layerList_), std::pair(kindsLabel_, kindList_)}) {
    MoveWindow(label, {kGap, top + 4, kLabel, top + kLine});
    // For a drop-down list the height includes the opened part, hence kOpen and not kLine.
    MoveWindow(list, {kLabel, top, right, top + kOpen});
    top += kLine + kGap;
  }
  const int bottom = std::max(top, client.bottom - kLine - 2 * kGap);
  MoveWindow(form_.hwnd(), {kGap, top, right, bottom});
  MoveWindow(button_, {right - kButton, bottom + kGap, right, bottom + kGap + kLine});
}

ISurveyLayer* SearchPane::Layer() const { return At(layers_, Choices(layerList_).Selected()); }
ISurveyQueryDefView* SearchPane::View() const { return At(views_, Choices(kindList_).Selected()); }

// What one edits comes first, also where a colleague's data lie on top.
void SearchPane::ShowLayers(IHostMap* map) {
  // Holds a reference of its own, because clearing layers_ below may release the last other one.
  const com::Ref<ISurveyLayer> before(Layer());
  std::vector<common::SurveyLayer> layers = common::SurveyLayers(map);
  std::ranges::stable_partition(layers, common::IsEdited, &common::SurveyLayer::dataset);
  Choices rows(layerList_);
  std::ptrdiff_t chosen = 0;
  rows.Clear();
  layers_.clear();
  for (const common::SurveyLayer& each : layers) {
    com::String name;
    each.layer.As<IHostLayer>()->get_Name(name.Out());
    rows.Add(name);
    if (com::SameObject(each.layer, before)) chosen = std::ssize(layers_);
    layers_.push_back(each.layer);
  }
  rows.Select(layers_.empty() ? -1 : static_cast<int>(chosen));
  // Selecting from code sends no CBN_SELCHANGE, so the next step has to be called.
  ShowKinds();
}

void SearchPane::Forget() {
  // Comes before all_ is cleared: without a dataset, ShowKinds passes null to each view, which it
  // could no longer reach afterwards.
  ShowLayers(nullptr);
  all_.clear();
}

void SearchPane::ShowKinds() {
  Choices rows(kindList_);
  const com::Ref<ISurveyQueryDefView> before(View());
  std::ptrdiff_t chosen = 0;
  com::Ref<ISurveyDataset> dataset;
  form_.GiveBack();
  rows.Clear();
  views_.clear();
  if (ISurveyLayer* const layer = Layer()) layer->get_SurveyDataset(dataset.Out());
  // The views are created when a dataset first needs them and then kept, so the former choice can
  // be found again as the same object.
  if (dataset && all_.empty()) {
    common::CategoryEnumerator members(CATID_SurveyQueryDefViews);
    for (com::Ref<ISurveyQueryDefView> view; members.Next(&view);) all_.push_back(view);
  }
  std::vector<std::pair<std::u16string, com::Ref<ISurveyQueryDefView>>> found;
  for (const com::Ref<ISurveyQueryDefView>& view : all_) {
    com::String name;
    VARIANT_BOOL handles = VARIANT_FALSE;
    if (dataset && FAILED(view->CanHandle(dataset, &handles))) handles = VARIANT_FALSE;
    // Those that aren't offered would keep another dataset open.
    if (FAILED(view->putref_SurveyDataset(handles ? dataset.get() : nullptr)) || !handles) continue;
    view->get_Name(name.Out());
    found.emplace_back(name.str(), view);
  }
  std::stable_sort(found.begin(), found.end(), [](const auto& a, const auto& b) {
    return os::UserLocale().Compare(a.first, b.first) < 0;
  });
  for (const auto& [name, view] : found) {
    rows.Add(name);
    if (com::SameObject(view, before)) chosen = std::ssize(views_);
    views_.push_back(view);
  }
  rows.Select(views_.empty() ? -1 : static_cast<int>(chosen));
  ShowForm();
}

void SearchPane::ShowForm() {
  int32_t window = 0;
  ISurveyQueryDefView* const view = View();
  form_.GiveBack();
  // Without a kind there is nothing to search for. A kind whose form has no window can still be
  // used.
  EnableWindow(button_, view != nullptr);
  if (!view || FAILED(view->get_hWnd(&window)) || !window) return;
  const HWND form = static_cast<HWND>(window);
  form_.Hold(form, GetWindowRect(form).GetSize());
  // Shown without being activated, so the keyboard stays in the list where the kind was chosen.
  ShowWindow(form, SW_SHOWNA);
}

HRESULT SearchPane::Search() {
  ISurveyQueryDefView* const view = View();
  ISurveyLayer* const layer = Layer();
  com::Ref<IEnumSurvey> surveys;
  com::Ref<IIDSet> none;
  com::String name;
  VARIANT_BOOL all = VARIANT_TRUE;
  int32_t count = 0;
  // Enter arrives as IDOK and not through the button, so this can be reached while the button is
  // disabled.
  if (!view || !layer) return E_UNEXPECTED;
  RETURN_IF_FAILED(layer->get_ShowAllSurveys(&all));
  if (!all) RETURN_IF_FAILED(layer->get_Surveys(surveys.Out()));
  // Handing over an empty id set makes the search find nothing, as the layer shows nothing. In the
  // other cases none stays null.
  if (!all && !common::HasSurveys(surveys)) {  // a filter without surveys finds those of all
    com::Ref<ISurveyDataset> dataset;
    RETURN_IF_FAILED(layer->get_SurveyDataset(dataset.Out()));
    RETURN_IF_FAILED(dataset->CreateIDSet(none.Out()));
  }
  RETURN_IF_FAILED(view->get_ClassCount(&count));
  view->get_ObjectName(name.Out());
  const com::Ref<MultiObjectDefinition> definition = com::Make<MultiObjectDefinition>();
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyClass> surveyClass;
    com::Ref<ISurveyObjectFilter> filter;
    com::String clause;
    VARIANT_BOOL referenced = VARIANT_FALSE;
    RETURN_IF_FAILED(view->get_Class(i, surveyClass.Out()));
    RETURN_IF_FAILED(view->GetClassFilter(i, clause.Out(), &referenced));
    RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
    RETURN_IF_FAILED(filter->put_WhereClause(clause.get()));
    RETURN_IF_FAILED(filter->put_IncludeReferenced(referenced));
    if (surveys) {
      // All the filters share one enumerator, so it is rewound for each class.
      surveys->Reset();
      RETURN_IF_FAILED(filter->put_Surveys(surveys));
    }
    // Several classes are told apart by their own names.
    RETURN_IF_FAILED(
        definition->AddDef(count == 1 ? name.get() : nullptr, surveyClass, filter, none, VARIANT_FALSE));
  }
  // Reached only when each class has its definition; a failure on the way leaves the present
  // results as they are.
  find_(name, definition);
  return S_OK;
}

LRESULT SearchPane::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_SIZE:
      // The first WM_SIZE can come while the pane is being created, before the form's holder
      // exists.
      if (form_.hwnd()) LayOut();
      return 0;
    case WM_COMMAND: {
      const int id = LowWord(wParam), code = HighWord(wParam);
      if (id == kLayers && code == CBN_SELCHANGE) ShowKinds();
      if (id == kKinds && code == CBN_SELCHANGE) ShowForm();
      if (id == IDOK || (id == kSearch && code == BN_CLICKED)) {
        const WaitCursor wait;
        if (FAILED(com::Guard([this] { return Search(); }))) MessageBeep();
      }
      return 0;
    }
    case WM_DESTROY:
      // A parent gets WM_DESTROY before its children are destroyed, so the form can still be
      // handed back here and doesn't perish with the pane.
      form_.GiveBack();
      views_.clear();
      all_.clear();
      layers_.clear();
      break;
    default:
      break;
  }
  return Next(message, wParam, lParam);
}

}  // namespace survey_editor
