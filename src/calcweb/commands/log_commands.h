// Commands that show something: the log, what is selected in it, the network's datum points, the survey
// editor's toolbar and the network's options.
#pragma once

#include "calcweb/commands/network_command.h"

namespace calcweb {

class LogCommand final : public NetworkCommand<LogCommand> {
 public:
  LogCommand();
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT OnClick() override;
};

// Shows what is selected in the log in the survey explorer.
struct SelectionView {
  common::CommandTexts texts;
  voskSurveyResultSetViewMode mode;
};
extern const SelectionView kShowDetails, kShowList;

HRESULT ShowLogSelection(ISurveyEditor* editor, IComputationNetworkAnalyst* network,
                         voskSurveyResultSetViewMode mode);

template <const SelectionView& kView>
class ShowSelectionCommand final : public NetworkCommand<ShowSelectionCommand<kView>> {
  using Command = NetworkCommand<ShowSelectionCommand<kView>>;

 public:
  ShowSelectionCommand() : Command(kView.texts) {}
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override {
    if (!Enabled) return E_POINTER;
    *Enabled = VARIANT_FALSE;
    return this->network() ? this->network()->get_HasSelection(Enabled) : S_OK;
  }
  HRESULT OnClick() override {
    return com::Guard([&] { return ShowLogSelection(this->editor(), this->network(), kView.mode); });
  }
};

// The points that the network's computations only read.
class DatumPointsCommand final : public NetworkCommand<DatumPointsCommand> {
 public:
  DatumPointsCommand();
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT OnClick() override;

 private:
  HRESULT ShowDatumPoints();
  bool showing_ = false;
};

class EditorBarCommand final : public NetworkCommand<EditorBarCommand> {
 public:
  EditorBarCommand();
  HRESULT get_Checked(VARIANT_BOOL* Checked) override;
  HRESULT OnClick() override;
};

class OptionsCommand final : public NetworkCommand<OptionsCommand> {
 public:
  OptionsCommand();
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT OnClick() override;
};

}  // namespace calcweb
