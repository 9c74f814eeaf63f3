#pragma once

#include <functional>
#include <vector>

#include "com/text.h"
#include "common/editing/feature_vertices.h"
#include "idl/host_editor.h"
#include "idl/markcraft.h"
#include "idl/survey_editor.h"
#include "idl/survey_engine.h"
#include "markcraft/vertices/corner_groups.h"

namespace markcraft {

// Makes a survey point at each corner of features that isn't linked to one yet, and links the corner to it.
// Corners in one place get one point.
class VertexPoints {
 public:
  // Points come into the survey, with the accuracy if it has any values.
  VertexPoints(ISurvey* survey, IStdDevSurveyCoordinate* accuracy, IMarkcraftSurveyEditorExtension* naming)
      : survey_(survey), accuracy_(accuracy), naming_(naming) {}

  HRESULT Read(IHostEnumFeature* features);
  bool HasWork() const;  // there are corners without a link
  bool CanLinkAll() const;
  int featureCount() const { return static_cast<int>(features_.size()); }

  // In an open operation of the host's editor. `finished` gets the number of features that are done.
  HRESULT Create(ISurveyEditorSketch* sketch, const std::function<void(int)>& finished);
  const std::vector<com::Ref<IHostFeature>>& features() const { return features_; }

 private:
  struct Vertex {
    std::size_t feature;
    common::FeatureVertex at;  // in the survey's reference
    int32_t newId = 0;
    bool hasPoint = false;
  };
  HRESULT CreatePoint(ISurveyEditorSketch* sketch, const com::String& name, const Vertex& vertex,
                      int32_t* id);

  com::Ref<ISurvey> survey_;
  com::Ref<IStdDevSurveyCoordinate> accuracy_;
  com::Ref<IMarkcraftSurveyEditorExtension> naming_;
  std::vector<com::Ref<IHostFeature>> features_;
  std::vector<bool> isRelated_;  // by feature: its class may be linked to the survey's points
  std::vector<Vertex> vertices_;
  std::vector<std::size_t> firsts_;  // by vertex: the first in its place
};

}  // namespace markcraft
