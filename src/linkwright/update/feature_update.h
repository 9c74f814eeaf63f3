#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "common/points/survey_point_places.h"
#include "idl/host_editor.h"
#include "linkwright/commands/first_failure.h"
#include "linkwright/linkable_features.h"
#include "linkwright/update/transformation_dialog.h"

struct IHostEnumFeature;

namespace linkwright {

// Moves features with their survey points: linked vertices onto their points, all vertices by a
// transformation that the linked ones define.
//
//   FeatureUpdate offered(surveys, features);
//   offered.ReadSome();                       enough to offer the user a choice
//   FeatureUpdate update(surveys, features);  once he has chosen
//   update.ReadAll(step);
//   update.Define(kind);                      fails when the points don't define it
//   update.Store(choice, step, &failure);     in an operation of the host's editor
class FeatureUpdate {
 public:
  using Step = std::function<void()>;  // called for each feature

  FeatureUpdate(common::EditedSurveys* surveys, IHostEnumFeature* features);
  HRESULT ReadSome();                     // fails, and says so, when nothing is linked
  int linked() const { return linked_; }  // vertices whose point exists
  HRESULT ReadAll(const Step& step);
  HRESULT Define(Transformation kind);
  void Store(const UpdateChoice& choice, const Step& step, FirstFailure* failure);

 private:
  struct Features {  // of one class
    com::Ref<IHostSpatialReference> reference;
    common::SurveyPointPlaces* points = nullptr;
    com::Ref<IHostTransformation> transformation;
    const common::SurveyPointPlaces::Places* places = nullptr;
  };
  struct Item {
    com::Ref<IHostFeature> feature;
    Features* its;
    std::vector<common::FeatureVertex> linked;
  };

  HRESULT ReadNext(bool* found, const Item** item);  // null: nothing can be linked in it
  Features* FeaturesOf(const LinkableClass& its, IHostSpatialReference* reference);
  common::SurveyPointPlaces* PointsOf(ISurveyDataset* dataset);
  HRESULT Pairs(IHostSpatialReference* plane, std::vector<HostPointRecord>* from,
                std::vector<HostPointRecord>* to) const;
  HRESULT Update(const Item& item, const UpdateChoice& choice) const;

  com::Ref<IHostEnumFeature> features_;
  LinkableClasses classes_;
  std::vector<std::unique_ptr<common::SurveyPointPlaces>> points_;
  std::map<int32_t, std::unique_ptr<Features>> known_;  // by the class's ID
  std::vector<Item> items_;
  int linked_ = 0;
};

}  // namespace linkwright
