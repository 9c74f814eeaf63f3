#pragma once

#include "com/object.h"
#include "common/conflicts/conflict_window.h"
#include "idl/markcraft.h"

namespace markcraft {

class DoubledPoints;

// The window with the doubled points that were found. They are settled by merging them, in it or on the map.
class DoublesDialog final : public com::Object<DoublesDialog, IPointInToleranceCommandDlg>,
                            private common::ConflictList {
 public:
  DoublesDialog();
  HRESULT FinalConstruct(DoubledPoints* owner);
  void Forget();  // the owner ends: so does the window
  void Restart() { window_.Restart(); }
  void Close() { window_.Close(); }

  HRESULT Show(int32_t ShowCmd) override;
  HRESULT Refresh() override;
  HRESULT get_Application(IHostApplication** Application) override {
    return application_.CopyTo(Application);
  }
  HRESULT putref_Application(IHostApplication* Application) override;
  HRESULT get_ScreenDisplay(IHostScreenDisplay** ScreenDisplay) override;
  HRESULT get_IsVisible(VARIANT_BOOL* IsVisible) override;

 private:
  int Count() override;
  bool Remains(int index) override;
  bool Resolve(int index) override;
  com::Ref<IHostPoint> Place(int index) override;
  double Radius(IHostPoint* place) override;
  common::ConflictZoomSettings Zoom() override;
  IUnknown* Settings() override;
  void Tell(const common::ConflictWindowEvent& event) override;

  com::WeakBack<DoubledPoints> owner_;
  com::Ref<IHostApplication> application_;
  common::ConflictWindow window_;
};

}  // namespace markcraft
