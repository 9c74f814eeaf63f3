/*
 * Keeps a feature vertex, the kind of its conflict and its position together as a COM object,
 * which callers may read and change, and which can be turned into plain numbers for the document.
 */
#pragma once

#include "com/answer.h"
#include "com/errors.h"
#include "idl/host_geometry.h"
#include "idl/linkwright.h"
#include "linkwright/link_settings.h"

namespace linkwright {

class LinkConflict final : public com::Object<LinkConflict, ILinkConflict, com::ReportsErrors<>> {
 public:
  // The type comes as a plain number because that is what both a run's report and a StoredConflict
  // carry; the cast doesn't check it.
  HRESULT FinalConstruct(const VertexKey& key, int32_t type, com::Ref<IHostPoint> position) {
    key_ = key;
    type_ = static_cast<voskSurveyLinkConflictType>(type);
    position_ = std::move(position);
    return S_OK;
  }
  HRESULT get_Position(IHostPoint** Position) override { return position_.CopyTo(Position); }
  HRESULT put_Position(IHostPoint* Position) override {
    position_ = Position;
    return S_OK;
  }
  HRESULT get_Type(voskSurveyLinkConflictType* Type) override { return com::Answer(type_, Type); }
  HRESULT put_Type(voskSurveyLinkConflictType Type) override {
    type_ = Type;
    return S_OK;
  }
  // The map may have got another reference since the run. Null: it can't be shown there.
  com::Ref<IHostPoint> PositionIn(IHostSpatialReference* map) const;
  StoredConflict Stored(IHostSpatialReference* map) const;

 private:
  // Has no getter or setter; it leaves the object as part of what Stored returns.
  VertexKey key_;
  voskSurveyLinkConflictType type_ = voskSurveySeveralTypes;
  com::Ref<IHostPoint> position_;
};

}  // namespace linkwright
