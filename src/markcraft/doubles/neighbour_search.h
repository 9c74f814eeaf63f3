#pragma once

#include <map>
#include <optional>
#include <vector>

#include "idl/markcraft.h"
#include "markcraft/commands/editor_parts.h"
#include "markcraft/doubles/near_points.h"
#include "markcraft/doubles/survey_sources.h"

namespace markcraft {

// Finds out which survey points have another one near them. Distances are those in `reference`, heights are
// compared in its unit. A UTM zone (`isZone`) stands in for surveys in degrees, however far they reach: there
// distances are those on the ground.
class NeighbourSearch {
 public:
  // Whose points count as neighbours: those of surveys that the layers show, of the point's own dataset only,
  // or of its own survey whether it is shown or not.
  NeighbourSearch(voskSurveyPointInToleranceCriteria among, const NearLimits& limits,
                  com::Ref<IHostSpatialReference> reference, bool isZone,
                  const std::vector<common::SurveyLayer>& layers);
  // With what the user has set, near a point; nothing when that has no place.
  static std::optional<NeighbourSearch> Around(const EditorParts& parts,
                                               ISurveyPointInToleranceCommandExtension* settings,
                                               ISurveyPoint* point);

  // Quick for many points: what is near them is read once and for all.
  bool HasNeighbour(ISurveyPoint* point);
  // Looks around this one only, as things are now.
  bool HasNeighbourNow(ISurveyPoint* point);
  // Within the vertical limit, which the plan doesn't show. Points without height are as high as any.
  bool AreAsHigh(ISurveyPoint* a, ISurveyPoint* b);
  // The nearest neighbour that it can be merged with, within so many metres; null: none.
  com::Ref<ISurveyPoint> NearestNow(ISurveyPoint* point, double reach);

 private:
  std::vector<SurveySource> SourcesFor(ISurveyPoint* point) const;
  com::Ref<IHostGeometry> AreaAround(IHostPoint* place) const;
  std::vector<NearPoint> Read(const std::vector<SurveySource>& sources, IHostGeometry* area);
  bool ToNumbers(ISurveyObject* object, ISurveyDataset* dataset, IHostGeometry* shape, NearPoint* numbers);
  double HeightFactor(ISurveyObject* object, ISurveyDataset* dataset);

  voskSurveyPointInToleranceCriteria among_;
  NearLimits limits_;
  com::Ref<IHostSpatialReference> reference_;
  bool isZone_;
  std::vector<SurveySource> shown_;
  std::map<std::pair<const void*, int32_t>, NearPoints>
      read_;  // by dataset and survey, as far as they matter
  std::map<std::pair<const void*, int32_t>, double> heightFactors_;  // by dataset and survey
};

}  // namespace markcraft
