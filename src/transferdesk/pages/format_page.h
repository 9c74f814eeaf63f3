#pragma once

#include <vector>

#include "idl/transfercore.h"
#include "transferdesk/pages/exchange_page.h"

namespace transferdesk {

// The templates of a format, and the handler for the codes in its files. New templates and changed ones are
// stored at once; what is chosen or deleted counts when the page is applied.
class FormatPage final : public ExchangePage<FormatPage> {
 public:
  FormatPage();
  HRESULT Apply() override;

 private:
  void Open() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  voskSurveyFormatTemplateUsageType Usage() const {
    return IsImport() ? voskSurveyImportTemplate : voskSurveyExportTemplate;
  }
  void ReadTemplates();
  void ReadHandlers();
  void ShowTemplates(int chosen);  // their position in the list; -1: none
  void ShowTemplate();
  void ShowHandler();
  com::Ref<ISurveyFormatTemplate> Template() const;
  com::Ref<IOperationCodeHandler> Handler() const;
  int32_t PlaceInContainer(ISurveyFormatTemplate* one) const;  // -1: it isn't there
  void NewTemplate();
  void DeleteTemplate();
  void EditTemplate();

  com::Ref<IFormatTemplateContainer> container_;
  com::Ref<IOperationCodeHandlerContainer> handlerContainer_;
  std::vector<com::Ref<ISurveyFormatTemplate>> templates_, deleted_;
  std::vector<com::Ref<IOperationCodeHandler>> handlers_;
};

}  // namespace transferdesk
