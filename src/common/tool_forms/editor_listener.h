/*
 * Answers the survey editor's events with S_OK and does nothing else, so that a derived class
 * overrides just the ones it acts on.
 */
#pragma once

#include "idl/survey_editor.h"

namespace common {

// Hears of the editor's events; a class overrides those that concern it.
struct EditorListener : ISurveyEditorEvents {
  using Base = ISurveyEditorEvents::Base;
  // This struct adds no interface of its own, so its id is that of the editor's events.
  static constexpr GUID iid = ISurveyEditorEvents::iid;
  HRESULT TargetSurveyChanged() override { return S_OK; }
  HRESULT ActiveResultSetChanged() override { return S_OK; }
  HRESULT ActiveObjectChanged() override { return S_OK; }
  HRESULT ResultSetStackChanged() override { return S_OK; }
  HRESULT OnStartEditing() override { return S_OK; }
  // The flag, dropped here, tells whether the edits were saved.
  HRESULT OnStopEditing(VARIANT_BOOL) override { return S_OK; }
  HRESULT OnSaveEdits() override { return S_OK; }
  HRESULT OnUndo() override { return S_OK; }
  HRESULT OnRedo() override { return S_OK; }
  HRESULT OnAbort() override { return S_OK; }
  HRESULT ExplorerStateChanged() override { return S_OK; }
  HRESULT UOMFormatChanged(voskSurveyUOMType) override { return S_OK; }
  HRESULT SpatialReferenceChanged() override { return S_OK; }
};

}  // namespace common
