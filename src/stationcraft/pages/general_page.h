#pragma once

#include "stationcraft/pages/settings_page.h"

namespace stationcraft {

// Name and comment of a computation; below them the page with its settings.
class GeneralPage final : public StationPage {
 public:
  GeneralPage(StationSession* session, SettingsPage* settings);

  void ApplyReadOnly() override;
  ui::HWND OpenIn(ui::HWND parent) override;
  ui::Size LeastSize() const override;
  void Enter() override;
  bool Leave() override;
  bool FocusContext() override;
  bool PressAccessKey(char16_t key) override;

 private:
  void Read() override;
  void Clear() override;
  bool Store() override;
  void Committed() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void LayOut();
  bool OfferOther(std::u16string_view name, ISurveyObject* other);

  SettingsPage* settings_;
  std::u16string name_, comment_;  // as they are stored
};

}  // namespace stationcraft
