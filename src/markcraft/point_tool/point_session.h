// What the pages of the point tool share.
#pragma once

#include <functional>

#include "common/unit_converter.h"
#include "idl/markcraft.h"
#include "markcraft/point_tool/active_point.h"

namespace markcraft {

struct PointSession {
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
  com::Ref<ISurveyEditor> editor;
  com::Ref<IMarkcraftSurveyEditorExtension> naming;  // null: new points are named by hand
  ActivePoint point;
  common::UnitConverter units;
  bool readOnly = false;
  bool hadPosition = false;  // when the point became active

  bool refused = false;  // the editor is going to tell that an operation was taken back

  // One step that the user can undo: `change`, then the coordinate (null: none, `added`: one that the point
  // hasn't yet) and the point are stored. A failure is shown; the point then has what it had, or a successor
  // when it had a row for a moment.
  bool Store(ICoordinate* coordinate, bool added, int textId, const std::function<HRESULT()>& change);

  com::Ref<IUOMFormat> FormatOf(int32_t kind) {
    com::Ref<IUOMFormat> format;
    units.GetUnitFormat(kind, &format);
    return format;
  }
  bool CompletesPoints() const {
    VARIANT_BOOL completes = VARIANT_FALSE;
    if (naming) naming->get_AutoComplete(&completes);
    return completes != VARIANT_FALSE;
  }
};

}  // namespace markcraft
