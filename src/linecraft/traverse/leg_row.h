// The rows of a traverse's legs and sideshots. What is typed goes into the leg in memory at once, and into
// the database when the row is left.
#pragma once

#include "common/controls/grid_combos.h"
#include "common/tool_forms/edited_row.h"
#include "common/tool_forms/number_cell.h"
#include "idl/linecraft.h"
#include "linecraft/tools/linked_shapes.h"
#include "linecraft/traverse/leg_kinds.h"
#include "linecraft/traverse/traverse_session.h"

namespace linecraft {

class LegRow final : public common::EditedRow<LegRow, ICOGOTraverseMeasurementGridRow> {
 public:
  enum Column { kType, kTarget, kReference, kAngle, kSize1, kValue1, kSize2, kValue2, kSide, kColumnCount };

  HRESULT FinalConstruct(TraverseSession* session, ICOGOTraverseMeasurement* leg);

  const com::Ref<ICOGOTraverseMeasurement>& leg() const { return leg_; }
  LegKinds kinds() const;
  bool IsChanged() const { return changed_; }
  bool IsValid() const;
  bool IsNew() const;  // not stored yet
  const DrawnPart& drawn() const { return drawn_; }
  com::Ref<ISurveyObject> target() const;
  int32_t LastColumn() const { return kinds().IsArc() ? kSide : kValue1; }

  bool SetTarget(ISurveyObject* point);  // false: refused, with a reason
  void ProposeName();                    // anew: another tool may have taken the one of a leg that waits
  // In an operation that stores the traverse at its end.
  HRESULT StoreIn(ISurveyEditorSketch* sketch);
  void Stored(int32_t next);  // the corner behind the leg's; 0: none
  void UpdateFeature(int32_t next);
  void LeaveFeature() { drawn_.TakeOut(common::FindEditSketch(session_->tool->editor)); }

  HRESULT get_State(GridRowState* state) override;
  HRESULT get_Text(int32_t column, BSTR* text) override;
  HRESULT get_EditInfo(int32_t column, IGridCellEdit** edit) override;
  HRESULT Store(IHostEnvelope* InvalidArea) override;

 private:
  HRESULT Open(int32_t column, IDispatch* control) override;
  bool Take(int32_t column, IDispatch* control) override;

  bool TakeTarget(ISurveyObjectIdent* field);

  com::Ref<ISurveyObject> start() const;
  com::Ref<ISurveyObject> HolderAt(std::size_t place) const;  // of a size
  int32_t CodeIn(int32_t column) const;
  bool IsLeg() const { return CodeIn(kType) == voskSurveyCOGOTraverseMeasTypeTraverse; }  // no sideshot
  int32_t UnitTypeOf(int32_t column) const;
  com::Variant NumberIn(int32_t column) const;  // in the user's unit
  HRESULT PutNumber(int32_t column, const com::Variant& inUI);
  HRESULT PutCode(int32_t column, int32_t code);
  std::vector<common::GridChoice> ChoicesIn(int32_t column) const;
  HRESULT ChangeKinds(const LegKinds& changed);

  TraverseSession* session_ = nullptr;
  com::Ref<ICOGOTraverseMeasurement> leg_;
  // The target that was typed. The leg gets it when the row is stored: the former one loses its coordinate
  // then, in the database.
  com::Ref<ISurveyObject> next_;
  std::vector<com::Ref<ISurveyObject>>
      replaced_;                               // measurements to delete once the traverse has let go of them
  std::vector<com::Ref<ISurveyObject>> left_;  // former targets
  common::NumberCell number_;
  DrawnPart drawn_;
  bool changed_ = false;
};

}  // namespace linecraft
