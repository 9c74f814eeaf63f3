#pragma once

#include <vector>

#include "com/answer.h"
#include "com/events.h"
#include "com/object.h"
#include "com/stream.h"
#include "common/conflicts/conflict_list.h"
#include "common/host_link.h"
#include "idl/fieldstore.h"
#include "idl/host_application.h"
#include "markcraft/commands/editor_parts.h"
#include "markcraft/doubles/doubles_dialog.h"
#include "markcraft/doubles/neighbour_search.h"
#include "markcraft/doubles/tolerance_conflict.h"

namespace markcraft {

// Searches for doubled points and keeps what was found, with the settings of the search and of the window
// that shows it. Stored with the map document:
//
//   i16 1 | f64 horizontal limit | f64 vertical limit, below 0: none | i32 -1: there was a vertical one |
//   i32 criterion | i32 zoom option | i32 percent | i32 fixed scale | f64 relative scale | i32 count |
//   conflict: i32 point | i32 class | f64 x, y, z | name of the dataset
class DoubledPoints final
    : public com::Object<DoubledPoints, IHostExtension, IPersistStream,
                         ISurveyPointInToleranceCommandExtension, IToleranceConflictDetection,
                         com::EventSource<IPointInToleranceConflictWindowEvents>>,
      private common::HostLink::Listener {
 public:
  void* FindFace(const GUID& iid) { return host_.Find(iid); }
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"PointPkg_PointInTolCmdExtension", Name); }
  HRESULT Startup(VARIANT* InitializationData) override;
  HRESULT Shutdown() override;
  void FinalRelease();

  // ---- the conflicts
  HRESULT get_PointInToleranceConflictDlg(IPointInToleranceCommandDlg** Dlg) override;
  HRESULT get_CountConflicts(int32_t* Count) override;
  HRESULT ResolveConflict(int32_t Index) override;
  HRESULT CheckConflict(int32_t Index, VARIANT_BOOL* Found) override;
  HRESULT ResetConflicts() override;
  HRESULT get_Conflict(int32_t Index, IToleranceConflict** ToleranceConflict) override;
  HRESULT DetectConflicts(IEnumSurveyObject* EnumSurveyPoint) override;
  HRESULT DetectSurveyPointConflicts(ISurveyPoint* SurveyPoint) override;

  // ---- settings
  HRESULT get_HzTolerance(double* HzTolerance) override {
    return com::Answer(settings_.horizontal, HzTolerance);
  }
  HRESULT put_HzTolerance(double HzTolerance) override { return Change(&settings_.horizontal, HzTolerance); }
  HRESULT get_VTolerance(double* VTolerance) override { return com::Answer(settings_.vertical, VTolerance); }
  HRESULT put_VTolerance(double VTolerance) override;
  HRESULT get_ToleranceCriteria(voskSurveyPointInToleranceCriteria* ToleranceCriteria) override;
  HRESULT put_ToleranceCriteria(voskSurveyPointInToleranceCriteria ToleranceCriteria) override;
  HRESULT get_ZoomOption(voskSurveyPointInToleranceConflictZoomOption* ZoomOption) override;
  HRESULT put_ZoomOption(voskSurveyPointInToleranceConflictZoomOption ZoomOption) override;
  HRESULT get_ZoomPercent(int32_t* ZoomPercent) override {
    return com::Answer(settings_.zoom.percent, ZoomPercent);
  }
  HRESULT put_ZoomPercent(int32_t ZoomPercent) override {
    return Change(&settings_.zoom.percent, ZoomPercent);
  }
  HRESULT get_FixedScale(int32_t* FixedScale) override {
    return com::Answer(settings_.zoom.fixedScale, FixedScale);
  }
  HRESULT put_FixedScale(int32_t FixedScale) override {
    return Change(&settings_.zoom.fixedScale, FixedScale);
  }
  HRESULT get_RelativeScale(double* RelativeScale) override {
    return com::Answer(settings_.zoom.relativeScale, RelativeScale);
  }
  HRESULT put_RelativeScale(double RelativeScale) override {
    return Change(&settings_.zoom.relativeScale, RelativeScale);
  }

  // ---- storage
  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

  // For the window.
  void Tell(const common::ConflictWindowEvent& event);
  const EditorParts& parts() const { return parts_; }

 private:
  struct Settings {
    double horizontal = 0, vertical = 0;
    int32_t hadVertical = 0;
    int32_t criterion = voskDorovaVovereInSurveyProject;
    common::ConflictZoomSettings zoom;
  };
  template <class T>
  HRESULT Change(T* place, T value) {
    if (*place != value) dirty_ = true;
    *place = value;
    return S_OK;
  }
  bool HasConflict(int32_t index) const { return index >= 0 && index < std::ssize(conflicts_); }
  void Add(ISurveyPoint* point);
  HRESULT Write(IStream* stream, bool clearDirty) const;
  void DocumentCloses() override;  // its datasets aren't kept open

  common::HostLink host_{Unknown(), this};
  EditorParts parts_;
  Settings settings_;
  std::vector<com::Ref<IToleranceConflict>> conflicts_;
  com::Ref<DoublesDialog> dialog_;  // made when somebody asks for it
  bool dirty_ = false;
};

}  // namespace markcraft
