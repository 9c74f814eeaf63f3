// What the pages of the point tool share.
#pragma once

#include <functional>

#include "common/tool_forms/tool_link.h"
#include "markcraft/point_tool/active_point.h"

namespace markcraft {

struct PointSession : common::ToolLink {
  struct Owner {
    virtual void ReadPoint() = 0;  // anew from the editor, into all pages
    virtual void StateChanged(voskSurveyObjectDataState state) = 0;
    virtual void EvaluateState() = 0;
    virtual void PointCreated() = 0;
    virtual void ShowSuccessor(ISurveyObject* point) = 0;  // in the place of a refused one

   protected:
    ~Owner() = default;
  };

  Owner* owner = nullptr;
  ActivePoint point;
  bool hadPosition = false;  // when the point became active

  bool refused = false;  // the editor is going to tell that an operation was taken back

  // One step that the user can undo: `change`, then the coordinate (null: none, `added`: one that the point
  // hasn't yet) and the point are stored. A failure is shown; the point then has what it had, or a successor
  // when it had a row for a moment.
  bool Store(ICoordinate* coordinate, bool added, int textId, const std::function<HRESULT()>& change);
};

}  // namespace markcraft
