// Commands that compute. A click hands the command to the network, which runs it with its log.
#pragma once

#include <atomic>

#include "calcweb/choice.h"
#include "calcweb/commands/network_command.h"
#include "calcweb/resource_ids.h"
#include "calcweb/runs/computation_run.h"
#include "common/map/map_document.h"
#include "os/resources.h"
#include "ui/dialogs/dialog.h"

namespace calcweb {

struct ComputeKind {
  common::CommandTexts texts;
  bool (*isEnabled)(ISurveyEditor* editor, bool hasNetwork);  // while objects can be edited
  HRESULT (*execute)(ComputationRun& run, ISurveyEditor* editor);
  bool logShowsDetails = true;  // the log opens also when it is about the one object that shows
  int cancelled = IDS_CANCELLED_PART;
};
extern const ComputeKind kComputeAll, kCompute, kComputeDependent, kComputeParents;

template <const ComputeKind& kKind>
class ComputeCommand final : public NetworkCommand<ComputeCommand<kKind>, IComputationCommand> {
  using Command = NetworkCommand<ComputeCommand<kKind>, IComputationCommand>;

 public:
  ComputeCommand() : Command(kKind.texts) {}

  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override {
    return com::Guard([&] {
      return com::Answer(
          this->network() && CanEdit(this->editor()) && kKind.isEnabled(this->editor(), this->HasNetwork()),
          Enabled);
    });
  }
  HRESULT OnClick() override {
    if (!this->network()) return S_OK;
    return com::Guard([&] {
      StoreTyped(this->editor());
      if (OpensLog()) this->network()->Open();
      this->network()->ExecuteCommand(this);
    });
  }
  HRESULT Execute(VARIANT_BOOL* Cancel) override {
    if (!Cancel) return E_POINTER;
    if (!this->network()) return E_FAIL;
    return com::Guard([&] {
      ComputationRun run(this->editor(), this->network(), Cancel);
      int32_t window = 0;
      this->application()->get_hWnd(&window);
      // A refused cell is red, but its reason has gone, and the computation will say that it is valid. The
      // form that is shown may have more to tell.
      const bool lacksTyped = ShowsDetails(this->editor()) && ui::HoldsTyped(static_cast<ui::HWND>(window));
      this->ShowMessage(lacksTyped ? os::Text(IDS_WITHOUT_TYPED) : std::u16string());
      const HRESULT result = kKind.execute(run, this->editor());
      com::Ref<IHostMapView> view;
      const auto document = run.hasFailed() ? common::MapDocumentOf(this->application()) : nullptr;
      if (document && SUCCEEDED(document->get_ActiveView(view.Out())) && view) view->Refresh();
      // After a cancel the log reads as if all had been kept.
      const bool cancelled = FAILED(result) && std::atomic_ref(*Cancel).load();
      const std::u16string message = cancelled    ? os::Text(kKind.cancelled)
                                     : OpensLog() ? std::u16string()
                                                  : run.reason();
      if (FAILED(result) || !message.empty()) this->ShowMessage(message);
      return result;
    });
  }

 private:
  bool OpensLog() const { return kKind.logShowsDetails || !ShowsDetails(this->editor()); }
};

}  // namespace calcweb
