// What a tool and its pages have of the survey editor.
#pragma once

#include "common/values/unit_converter.h"
#include "idl/markcraft.h"
#include "idl/survey_editor.h"

namespace common {

struct ToolLink {
  com::Ref<ISurveyEditor> editor;
  com::Ref<ISurveyEditorToolSite> site;
  com::Ref<IMarkcraftSurveyEditorExtension> naming;  // null: new points are named by hand
  UnitConverter units;
  bool readOnly = false;
  bool createsFeatures = false;

  HRESULT Connect(ISurveyEditorToolSite* itsSite, ISurveyEditor* itsEditor);

  bool IsExplorerActive() const;
  bool CompletesObjects() const;  // once a new one has all that it needs, the editor begins the next
  com::Ref<IUOMFormat> FormatOf(int32_t kind);
  // Where new objects go. No dataset: nowhere, since tools don't work with longitudes and latitudes.
  HRESULT FindTarget(com::Ref<ISurvey>* survey, com::Ref<ISurveyDataset>* dataset) const;
};

}  // namespace common
