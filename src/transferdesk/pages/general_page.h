#pragma once

#include <vector>

#include "idl/transfercore.h"
#include "transferdesk/pages/exchange_page.h"

namespace transferdesk {

// The format and the file. The converter chosen last is proposed again, for imports and exports on their own.
class GeneralPage final : public ExchangePage<GeneralPage> {
 public:
  GeneralPage();
  ~GeneralPage() { ui::DeleteObject(browse_); }
  HRESULT Apply() override;

 private:
  void Open() override;
  void OnLeave() override { Write(); }
  bool MayGoOn() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  com::Ref<ISurveyConverterName> Chosen() const;
  void TakeConverter();
  void Browse();
  void ShowProperties();
  bool DescribeColumns();
  void Write();
  std::u16string File() const;

  ui::HBITMAP browse_;
  std::vector<com::Ref<ISurveyConverterName>> names_;
  com::Ref<ISurveyConverter> converter_;  // null: the chosen one isn't there
  std::u16string folder_;                 // of the last file that was looked for
};

}  // namespace transferdesk
