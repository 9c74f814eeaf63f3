// Finding survey objects: a survey dataset of the map, a kind of objects, and the form in which the package
// for these lets the user say what he looks for.
#pragma once

#include <functional>
#include <vector>

#include "com/ref.h"
#include "com/text.h"
#include "idl/fieldstore.h"
#include "idl/host_map.h"
#include "idl/layerhost.h"
#include "idl/survey_editor.h"
#include "survey_editor/explorer/detail_area.h"

namespace survey_editor {

class SearchPane final : public ui::Window {
 public:
  // `find` gets what the user asked for.
  using Find = std::function<void(const com::String& name, IResultSetDef* definition)>;
  explicit SearchPane(Find find) : find_(std::move(find)) {}
  ~SearchPane() override { Destroy(); }

  bool Open(ui::HWND parent);
  void ShowLayers(IHostMap* map);  // before it is shown, and when there are others
  void Forget();                   // the document closes
  void TakeFocus() { ui::SetFocus(kindList_); }

 private:
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void LayOut();
  void ShowKinds();
  void ShowForm();
  HRESULT Search();
  ISurveyLayer* Layer() const;
  ISurveyQueryDefView* View() const;

  Find find_;
  ui::HWND layersLabel_ = 0, layerList_ = 0, kindsLabel_ = 0, kindList_ = 0, button_ = 0;
  DetailArea form_;
  std::vector<com::Ref<ISurveyLayer>> layers_;
  std::vector<com::Ref<ISurveyQueryDefView>> all_;    // keep the conditions for the next search
  std::vector<com::Ref<ISurveyQueryDefView>> views_;  // for the chosen dataset
};

}  // namespace survey_editor
