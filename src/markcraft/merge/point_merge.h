#pragma once

#include <string_view>
#include <vector>

#include "com/ref.h"
#include "com/variant.h"
#include "common/objects/survey_objects.h"
#include "idl/host_editor.h"
#include "idl/linework.h"
#include "idl/markcraft.h"
#include "idl/markwork.h"
#include "idl/survey_editor.h"
#include "markcraft/merge/merge_plan.h"
#include "markcraft/merge/starting_points.h"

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
  // An object that the vanishing point is a part of. Lines and traverses know it by more than relations.
  struct Use {
    com::Ref<ISurveyObject> object;
    bool usesBoth = false;
    com::Ref<IHostPolyline> line;  // of stations, when it leads through the point: then through the other one
    std::vector<Station> stations;
    std::vector<int32_t> legs;  // that lead there
  };

  static HRESULT Read(ISurveyPoint* point, Coordinates* coordinates);
  HRESULT ReadUses(std::vector<Use>* uses, std::vector<Check>* checks) const;
  HRESULT AddUse(ISurveyObject* object, std::vector<Use>* uses) const;
  HRESULT MoveCoordinates(ISurveyEditorSketch* sketch, ISurveyPointMergeToolData* record) const;
  HRESULT Copy(ISurveyObject* coordinate, bool included, com::Ref<IKVCoordinate>* copy) const;
  HRESULT ApplyChoices(const std::vector<MergePlan::Choice>& choices,
                       const std::vector<com::Ref<IKVCoordinate>>& copies) const;
  HRESULT MeanPosition() const;
  HRESULT MoveUse(const Use& use) const;
  HRESULT ReadLine(Use* use) const;
  HRESULT ReadStations(Use* use) const;
  HRESULT ReadLegs(Use* use) const;
  static HRESULT PutStations(const Use& use, ISurveyPoint* point);
  static HRESULT PutLegs(const Use& use, ISurveyPoint* point);
  HRESULT MoveLinks(int32_t from, int32_t to) const;  // by the points' IDs

  com::Ref<ISurveyPoint> from_, to_;
  common::SurveyObjectIDs fromIDs_, toIDs_;
};

}  // namespace markcraft
