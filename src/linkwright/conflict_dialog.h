/*
 * Puts an interface that callers can use in front of the shared conflict window, which in turn
 * gets its answers through the privately inherited ConflictList.
 */
#pragma once

#include "com/object.h"
#include "common/conflicts/conflict_window.h"
#include "idl/linkwright.h"

namespace linkwright {

class LinkCommands;

// The window with the conflicts of the last link run.
class ConflictDialog final : public com::Object<ConflictDialog, ILinkConflictDlg>,
                             private common::ConflictList {
 public:
  ConflictDialog();
  HRESULT FinalConstruct(LinkCommands* owner);
  void Forget();  // the owner ends: so does the window

  HRESULT get_Application(IHostApplication** Application) override {
    return application_.CopyTo(Application);
  }
  HRESULT put_Application(IHostApplication* Application) override;
  HRESULT get_ScreenDisplay(IHostScreenDisplay** ScreenDisplay) override;
  HRESULT get_hWnd(int32_t* hWnd) override;
  HRESULT get_IsVisible(VARIANT_BOOL* IsVisible) override;
  HRESULT Show(int16_t ShowCmd) override;
  HRESULT Refresh() override;
  // For a list that was replaced as a whole; Refresh is for conflicts that merely need drawing
  // again.
  void Restart();
  // Unlike Forget, keeps the owner and the application, so the window can be shown again.
  void Close() { window_.Close(); }

 private:
  int Count() override;
  bool Resolve(int index) override;
  com::Ref<IHostPoint> Place(int index) override;
  double Radius(IHostPoint* place) override;
  common::ConflictZoomSettings Zoom() override;
  IUnknown* Settings() override;
  void Tell(const common::ConflictWindowEvent& event) override;

  // The owner holds this dialog by a Ref, so a counted reference back would keep both alive for
  // good.
  com::WeakBack<LinkCommands> owner_;
  com::Ref<IHostApplication> application_;
  // Declared last, so it is destroyed first, while the members that its callbacks use still exist.
  common::ConflictWindow window_;
};

}  // namespace linkwright
