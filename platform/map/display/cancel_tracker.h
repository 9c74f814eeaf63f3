// Whether long work shall go on, and how far it is.
//
// The host that has a window shows the progress there and lets Escape cancel, or the Cancel of the dialog
// that runs the work; without one work always goes on. While a map is being drawn, all trackers follow that
// drawing: whoever draws more on its display ends with it.
#pragma once

#include <functional>

#include "idl/host_display.h"
#include "map/export.h"
#include "map/stored_object.h"

namespace map {

// Where progress is shown; at most one in a process, the host's.
class ProgressView {
 public:
  virtual ~ProgressView() = default;
  virtual void Show(std::u16string_view message, int percent) = 0;
  virtual void Hide() = 0;
};
// Returns the one before; null for none.
MAP_EXPORT ProgressView* SetProgressView(ProgressView* view);

// The drawing that trackers follow, as long as it lives.
class FollowedDrawing {
 public:
  explicit FollowedDrawing(std::function<bool()> goesOn);
  ~FollowedDrawing();
  FollowedDrawing(const FollowedDrawing&) = delete;
  static const FollowedDrawing* Current();
  bool GoesOn() const { return goesOn_(); }

 private:
  std::function<bool()> goesOn_;
  FollowedDrawing* before_;
};

class CancelTracker final : public com::Object<CancelTracker, IHostCancelTracker> {
 public:
  HRESULT FinalConstruct();
  HRESULT Continue(VARIANT_BOOL* Continue) override;
  HRESULT Cancel() override {
    cancelled_ = true;
    return S_OK;
  }
  HRESULT get_Progressor(IUnknown** Progressor) override { return progressor_.CopyTo(Progressor); }
  HRESULT putref_Progressor(IUnknown* Progressor) override {
    progressor_ = Progressor;
    return S_OK;
  }

 private:
  com::Ref<IUnknown> progressor_;
  bool cancelled_ = false;
};

class Progressor final : public com::Object<Progressor, IHostStepProgressor> {
 public:
  void FinalRelease();
  HRESULT get_MinRange(int32_t* Value) override { return Put(low_, Value); }
  HRESULT put_MinRange(int32_t Value) override { return Set(&low_, Value); }
  HRESULT get_MaxRange(int32_t* Value) override { return Put(high_, Value); }
  HRESULT put_MaxRange(int32_t Value) override { return Set(&high_, Value); }
  HRESULT get_StepValue(int32_t* Value) override { return Put(step_, Value); }
  HRESULT put_StepValue(int32_t Value) override {
    step_ = Value;
    return S_OK;
  }
  HRESULT get_Position(int32_t* Value) override { return Put(position_, Value); }
  HRESULT put_Position(int32_t Value) override { return Set(&position_, Value); }
  HRESULT get_Message(BSTR* Message) override { return message_.CopyTo(Message); }
  HRESULT put_Message(BSTR Message) override;
  HRESULT Step() override;

 private:
  HRESULT Set(int32_t* place, int32_t value);
  void Show();

  int32_t low_ = 0, high_ = 100, step_ = 1, position_ = 0;
  com::String message_;
  bool shown_ = false;
};

}  // namespace map
