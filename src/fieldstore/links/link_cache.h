// The links between the vertices of related feature classes and survey points, gathered from the features'
// shapes so that a map can draw them. Nothing of it is stored.
//
// There are links only after a map has said in which spatial reference it wants them. Those whose point
// doesn't exist are known, but not handed out. Without a map, the first point that is deleted has them read.
#pragma once

#include <set>

#include "com/object.h"
#include "fieldstore/internal.h"
#include "fieldstore/links/link_index.h"
#include "idl/host_geometry.h"
#include "idl/host_tables.h"

namespace fieldstore {

class SurveyDataset;

class LinkCache final : public com::Face<IFeatureSurveyLinkCache> {
 public:
  explicit LinkCache(SurveyDataset& dataset);
  ~LinkCache();
  void ClassesChanged() { complete_ = false; }  // another one was related
  bool IsLinked(int32_t uniqueID) const { return links_.FirstOfPoint(uniqueID) != nullptr; }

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

  // After an undo or a redo: what it changed. Fails when all has to be read again.
  HRESULT ReadUndone();

 private:
  class Watch;
  HRESULT FollowOthers();  // reads all again when other programs may have linked features
  HRESULT StartWatch();
  void Forget(int32_t classID, int32_t featureID, IHostInvalidArea* area);
  HRESULT ReadClass(IHostFeatureClass* featureClass);
  HRESULT ReadArea(IHostFeatureClass* featureClass, IHostSpatialFilter* area);
  HRESULT ReadFeature(IHostFeature* feature, IHostInvalidArea* area, std::set<int32_t>* newPoints);
  HRESULT LocatePoints(const std::set<int32_t>& points, IHostInvalidArea* area);
  HRESULT PositionOf(IUnknown* graphicsObject, std::optional<MapPosition>* position) const;
  com::Ref<IHostPolyline> LineOf(const VertexLink& link) const;
  void Invalidate(const VertexLink& link, IHostInvalidArea* area) const;
  HRESULT HandOut(const std::vector<VertexLink>& links, IEnumLinkInfo** out) const;

  SurveyDataset& dataset_;
  com::Ref<IHostSpatialReference> reference_;
  com::Ref<Watch> watch_;
  bool complete_ = false;                                   // all features of the related classes were read
  int64_t othersMark_ = 0;                                  // of others' changes, when they were read
  double tolerance_ = 0;                                    // a vertex that close to its point lies on it
  std::map<int32_t, com::Ref<IHostFeatureClass>> classes_;  // with links
  std::set<int32_t> read_;                                  // classes, with and without links
  LinkIndex links_;
};

}  // namespace fieldstore
