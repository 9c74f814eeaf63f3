#pragma once

#include "com/object.h"
#include "com/stream.h"
#include "com/text.h"
#include "idl/fieldstore.h"
#include "idl/host_geometry.h"
#include "idl/markcraft.h"
#include "idl/survey_editor.h"
#include "markcraft/snapping/snap_cache.h"

namespace markcraft {

// Moves the pointer onto the points that the map shows. Registers itself with the survey editor.
class PointSnapAgent final
    : public com::Object<PointSnapAgent, ISurveySnapAgent, ISurveyClassEvents, IPersistStream> {
 public:
  HRESULT FinalConstruct();
  void FinalRelease();

  HRESULT get_Name(BSTR* Name) override;
  HRESULT Snap(IHostGeometry* Geometry, IHostPoint* Point, double Tolerance, VARIANT_BOOL* Snapped) override;

  HRESULT CanHandle(ISurveyRenderer* Renderer, VARIANT_BOOL* CanHandle) override;
  HRESULT AddRenderer(ISurveyRenderer* Renderer) override;
  HRESULT Clear() override;
  HRESULT get_SnappedSurveyObject(ISurveyObject** SurveyObject) override;
  HRESULT get_MasterSurveyObject(ISurveyObject** Object) override { return get_SnappedSurveyObject(Object); }

  // Rows aren't followed one by one: the next snap reads the region again.
  HRESULT OnCreate(ISurveyObject*) override {
    stale_ = true;
    return S_OK;
  }
  HRESULT OnChange(ISurveyObject*) override {
    stale_ = true;
    return S_OK;
  }
  HRESULT OnDelete(ISurveyObject* Object) override;

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t*) override { return E_NOTIMPL; }

 private:
  struct Source {
    com::Ref<IKVPointRenderer> renderer;
    com::Ref<ISurveyClass> points;
    uint32_t cookie = 0;
    int64_t othersMark = 0;
    com::Ref<IEnumSurvey> surveys = {};  // that the renderer shows
    com::String condition = {};
    bool isEdited = false;
  };
  void FollowOthers();
  void Fill(double tolerance);
  bool Read(std::size_t most);  // false: there are more

  std::vector<Source> sources_;
  std::vector<SnapPoint> points_;
  SnapRegion region_;
  com::Ref<IHostSpatialReference> reference_;  // of region and points
  bool stale_ = true;
  com::Ref<ISurveyObject> snapped_;
};

}  // namespace markcraft
