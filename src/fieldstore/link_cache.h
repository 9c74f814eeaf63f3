// Links between the vertices of features and survey points.
#pragma once

#include "com/object.h"
#include "fieldstore/internal.h"

// The class below keeps no more than a reference, so this declaration is enough; the source file
// includes the full class to call it.
class SurveyDataset;

// Built on the dataset's Unknown, which the constructor hands to Face, so the cache is a part of
// the dataset rather than an object of its own.
class LinkCache final : public com::Face<IFeatureSurveyLinkCache> {
 public:
  explicit LinkCache(SurveyDataset& dataset);

  // IFeatureSurveyLinkCache
  HRESULT get_LinkedSurveyDataset(IHostFeatureClass* Class, ISurveyDataset** LinkedSurveyDataset) override;
  HRESULT InitCache() override;
  HRESULT DisconnectCache() override;
  HRESULT PrepareCache(IHostFeatureClass* Class, IHostSpatialFilter* Filter) override;
  HRESULT RebuildCache(IHostEnvelope* Extent) override;
  HRESULT GetLinksByFeature(IHostFeature* Feature, IEnumLinkInfo** Links) override;
  HRESULT GetLinksBySurveyPoint(int32_t UniqueID, IEnumLinkInfo** Links) override;
  HRESULT GetLinksByShape(IHostGeometry* Shape, IEnumLinkInfo** Links) override;
  HRESULT OnSurveyPointDeleted(int32_t UniqueID) override;
  HRESULT OnSurveyPointChanged(ISurveyObject* Point) override;
  HRESULT OnFeatureClassDeleted(IHostFeatureClass* Class, int32_t FeatureID,
                                IHostInvalidArea* InvalidArea) override;
  HRESULT get_IDSet(IIDSet** IDSet) override;
  HRESULT UpdateLinkVisibility(int32_t UniqueID, VARIANT_BOOL Visible) override;
  HRESULT UpdateLinkCache(IHostFeature* Feature, IHostInvalidArea* InvalidArea) override;
  HRESULT UpdateCacheSpatialRef(IHostSpatialReference* SpatialReference) override;
  HRESULT DeleteSurveyClassLinks(ISurvey* Survey) override;
  HRESULT DeleteLink(int32_t UniqueID) override;

 private:
  // Not owned and not counted: the dataset has to outlive the cache.
  SurveyDataset& dataset_;
};
