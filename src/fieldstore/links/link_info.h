// A link between a vertex of a feature and a survey point, as clients see it.
#pragma once

#include <vector>

#include "com/object.h"
#include "idl/fieldstore.h"
#include "idl/host_geometry.h"
#include "idl/host_tables.h"

namespace fieldstore {

struct LinkValues {
  com::Ref<IHostFeatureClass> featureClass;
  int32_t featureID = 0;
  int32_t vertex = 0;
  com::Ref<IHostPolyline> line;  // from the vertex to the point
  bool visible = false;
  voskSurveyFeatureVertexState state = voskSurveyVertexStateUnknown;
};

class LinkInfo final : public com::Object<LinkInfo, ILinkInfo> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(LinkValues values);

  // ILinkInfo
  HRESULT get_Feature(IHostFeature** Feature) override;
  HRESULT get_VertexIndex(int32_t* VertexIndex) override;
  HRESULT get_LinkLine(IHostPolyline** LinkLine) override;
  HRESULT get_IsVisible(VARIANT_BOOL* IsVisible) override;
  HRESULT get_VertexState(voskSurveyFeatureVertexState* VertexState) override;

 private:
  LinkValues values_;
};

class EnumLinkInfo final : public com::Object<EnumLinkInfo, IEnumLinkInfo> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(std::vector<com::Ref<ILinkInfo>> links);

  // IEnumLinkInfo
  HRESULT Next(ILinkInfo** Link) override;
  HRESULT Reset() override;

 private:
  std::vector<com::Ref<ILinkInfo>> links_;
  std::size_t next_ = 0;
};

}  // namespace fieldstore
