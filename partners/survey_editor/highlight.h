// Shows on the map what the explorer shows: the active object, or the selected ones, in a colour of their
// own.
#pragma once

#include "com/object.h"
#include "common/host_link.h"
#include "idl/host_display.h"
#include "idl/host_symbols.h"
#include "idl/survey_editor.h"
#include "survey_editor/shown_objects.h"

namespace survey_editor {

class Highlight final : public com::Face<IHighlightSurveyObject> {
 public:
  Highlight(IUnknown* editor, const common::HostLink* host, const ShownObjects* shown)
      : Face(editor), host_(host), shown_(shown) {}

  HRESULT get_HighlightOption(voskSurveyHighlightOption* HighlightOption) override;
  HRESULT put_HighlightOption(voskSurveyHighlightOption HighlightOption) override;
  HRESULT get_HighlightColor(IHostColor** HighlightColor) override;
  HRESULT putref_HighlightColor(IHostColor* HighlightColor) override;

  void Draw(IHostDisplay* display);  // on top of all layers
  void Refresh();                    // other objects are to be shown
  void Close() { color_.Reset(); }

 private:
  const common::HostLink* host_;
  const ShownObjects* shown_;
  voskSurveyHighlightOption option_ = voskSurveyHighlightActiveObject;
  com::Ref<IHostColor> color_;
  bool drawn_ = false;  // something is on the map
};

}  // namespace survey_editor
