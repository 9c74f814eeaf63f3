// What the pages of the traverse tool share: the traverse that is shown, and how it is changed.
#pragma once

#include "common/tool_forms/tool_page.h"
#include "idl/linework.h"
#include "idl/markwork.h"
#include "linecraft/resource_ids.h"
#include "linecraft/tools/tool_session.h"

namespace linecraft {

// What pages are told to have changed, beside ToolPage::kEverything.
enum TraverseChange : uint32_t {
  kAngleFormat = 2,
  kLegs = 4,  // from none to some
  kEndPoint = 8,
};

struct TraverseSession {
  ToolSession* tool = nullptr;
  com::Ref<ICOGOTraverse> traverse;  // null: none is shown
  std::function<void(uint32_t what)> changed;
  voskSurveyCOGOTraverseType lastType =
      voskSurveyCOGOTraverseTypeBearing;  // chosen for a traverse without legs

  bool IsAngleRight() const;
  int32_t LegCount() const;
  bool IsEnd(ISurveyObject* point) const;  // or the start: they keep their places
  com::Ref<IUOMFormat> FormatOf(int32_t type);
  std::optional<double> ToUI(const VARIANT& si, int32_t type);
  com::Variant ToSI(std::optional<double> inUI, int32_t type);

  // In memory; an angle without its legs.
  HRESULT NewMeasurement(voskSurveyCOGOMeasurementType type, com::Ref<ISurveyObject>* made) const;

  // Of its legs and sights, stored ones; `LetGo`: those of them that are no longer its.
  std::vector<com::Ref<ISurveyObject>> Measurements() const;
  std::vector<com::Ref<ISurveyObject>> LetGo(std::vector<com::Ref<ISurveyObject>> before) const;

  // One that the traverse has let go of; an angle with its legs.
  static HRESULT Delete(ISurveyEditorSketch* sketch, const com::Ref<ISurveyObject>& measurement);

  // One step that the user can undo; the traverse is stored at its end. False: see ToolSession::Edit.
  bool Edit(int stepText, const std::function<HRESULT(ISurveyEditorSketch* sketch)>& edit);
  void WriteDefaults() const;  // where the traverse has no value
};

class TraversePage : public common::ToolPage {
 public:
  TraversePage(TraverseSession* session, int id, std::vector<Field> fields, uint32_t readsOn)
      : ToolPage(id, std::move(fields), os::Text(IDS_HELP_FILE), readsOn, readsOn | kEverything),
        session_(session) {}

 protected:
  bool HasComputation() const override { return session_->traverse != nullptr; }
  bool IsReadOnly() const override { return session_->tool->readOnly; }

  TraverseSession* session_;
};

}  // namespace linecraft
