#pragma once

#include <string_view>
#include <vector>

#include "com/ref.h"
#include "com/variant.h"
#include "idl/host_editor.h"
#include "idl/linework.h"
#include "idl/markcraft.h"
#include "idl/markwork.h"
#include "idl/survey_editor.h"
#include "markcraft/merge/merge_plan.h"

namespace markcraft {

// Makes one survey point of two of a dataset. What hangs on the first one goes over to the second: its
// coordinates, its places in computations and measurements, and the vertices of features that are linked to
// it. Then it is deleted.
class PointMerge {
 public:
  PointMerge(ISurveyPoint* from, ISurveyPoint* to);

  // The surveys that have to be locked by this user and aren't, by the name of who holds them from z to a;
  // free ones come last.
  HRESULT FindLockedSurveys(std::vector<com::Ref<ISurvey>>* surveys) const;

  // One step that the user can undo. After a failure nothing of it stays. `record` may be null.
  HRESULT Run(ISurveyEditor* editor, IHostEditor* host, std::u16string_view name,
              ISurveyPointMergeToolData* record);

 private:
  struct Coordinates {
    MergedPoint plain;
    std::vector<com::Ref<ISurveyObject>> objects;
  };
  // Of a line that has the vanishing point as a station.
  struct Station {
    int32_t index = 0;
    voskSurveyCOGOStationAndOffsetSegmentType type{};
    com::Variant value, offset;
  };
  // An object that the vanishing point is a part of, or a station that checks one point from the other. Lines
  // and traverses know it by more than relations.
  struct Use {
    com::Ref<ISurveyObject> object;
    bool usesBoth = false;
    bool startsThere = false;           // a computation, from one of the two points
    com::Ref<ISurveyPoint> check = {};  // that of the two which a station sights as a check of the other
    std::vector<Station> stations;
    std::vector<int32_t> legs;  // that lead there
  };

  static HRESULT Read(ISurveyPoint* point, Coordinates* coordinates);
  HRESULT ReadUses(std::vector<Use>* uses) const;
  static HRESULT ReadChecks(ISurveyPoint* check, ISurveyPoint* known, std::vector<Use>* uses);

  bool StartsThere(ISurveyObject* computation) const;
  HRESULT KeepKnown(std::vector<Use>* uses);
  static HRESULT DropResults(ISurveyPoint* point, const std::vector<Use>& uses);
  HRESULT MoveCoordinates(const std::vector<Use>& uses, ISurveyEditorSketch* sketch,
                          ISurveyPointMergeToolData* record);
  HRESULT Copy(ISurveyObject* coordinate, bool included, com::Ref<IKVCoordinate>* copy) const;
  HRESULT ApplyChoices(const std::vector<MergePlan::Choice>& choices,
                       const std::vector<com::Ref<IKVCoordinate>>& copies) const;
  HRESULT MeanPosition() const;
  HRESULT MoveUse(const Use& use) const;
  HRESULT ReadStations(Use* use) const;
  HRESULT ReadLegs(Use* use) const;
  static HRESULT PutStations(const Use& use, ISurveyPoint* point);
  static HRESULT PutLegs(const Use& use, ISurveyPoint* point);
  HRESULT MoveLinks(int32_t from, int32_t to) const;  // by the points' IDs

  com::Ref<ISurveyPoint> from_, to_;
  int32_t fromId_ = -1, fromClass_ = -1, toId_ = -1, toClass_ = -1;
};

}  // namespace markcraft
