// What a tool of this package shows in its form and does on the map. CogoTool is its door to the survey
// editor, the same for all.
#pragma once

#include "common/tool_forms/tabbed_tool.h"
#include "idl/host_rows.h"
#include "linecraft/tools/map_pick.h"
#include "linecraft/tools/tool_session.h"

namespace linecraft {

struct ToolKind {
  CLSID object, surveyClass;  // of the computations: their rows, and the extension of their class
  int name, bitmap;
  int category, categoryPriority, priority;  // in the menu of new objects
  bool bareKeys = false;                     // access keys work on the map without Alt, too
};

// On the map, in the plane of the computation's survey.
struct Pointer {
  Vec place;                                     // snapped
  com::Ref<ISurveyObject> point;                 // the survey point it snapped to
  std::optional<common::PlacedSegment> segment;  // the segment of a feature
  com::Ref<IHostFeature> feature = {};
  com::Ref<IHostPoint> onMap = {};  // the place, in the map's reference
  bool shift = false;
};

class ToolContent {
 public:
  virtual ~ToolContent() = default;

  virtual void AddPages(common::TabbedTool* form) = 0;
  virtual std::u16string AccessKeys() const { return {}; }

  // The session has another computation, or what it had has been read again.
  virtual void Show(bool another) = 0;
  virtual void Clear() = 0;       // lets go of all survey objects
  virtual void StateChanged() {}  // whether the computation is valid
  virtual void ReadOnlyChanged() = 0;
  virtual void UnitsChanged() = 0;
  virtual void TargetChanged() {}  // the survey of new points
  virtual std::vector<com::Ref<ISurveyObject>> Results() const { return {}; }
  // The computation has been run. False: there is nothing typed that reading it again would take away.
  virtual bool Computed() { return false; }
  virtual bool PressControl() { return false; }  // the key by itself

  // ---- on the map. None while the computation can't be edited.
  virtual void Press(const Pointer& /*pointer*/) {}
  virtual void Move(const Pointer& /*pointer*/) {}
  virtual void Release(const Pointer& /*pointer*/) {}
  virtual void SetDisplay(IHostScreenDisplay* /*display*/) {}
  virtual void Draw() {}  // after the map has been shown anew
  virtual void Hide() {}
};

}  // namespace linecraft
