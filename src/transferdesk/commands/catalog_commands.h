// Import and export in the catalog, for the survey that is selected there.
#pragma once

#include "com/errors.h"
#include "common/commands/command.h"
#include "idl/fieldstore.h"
#include "idl/host_catalog.h"
#include "idl/transferdesk.h"

namespace transferdesk {

// The user hasn't switched the system off in the catalog.
bool SurveysAreEnabledInCatalog();
// S_FALSE: it can't be opened.
HRESULT FindSelectedSurvey(IHostCatalogApplication* application, com::Ref<ISurvey>* survey);

template <class Self, class... More>
class CatalogCommand : public common::Command<Self, More...> {
 public:
  using common::Command<Self, More...>::Command;

  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override {
    if (!Enabled) return E_POINTER;
    *Enabled = SurveysAreEnabledInCatalog() ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  }
  HRESULT OnCreate(IUnknown* Hook) override {
    if (!Hook) return E_POINTER;
    application_ = com::Query<IHostCatalogApplication>(Hook);
    return S_OK;
  }
  HRESULT OnClick() override {
    return com::Guard([&]() -> HRESULT {
      com::Ref<ISurvey> survey;
      FindSelectedSurvey(application_, &survey);
      return survey ? Run(survey) : E_FAIL;
    });
  }

 protected:
  virtual HRESULT Run(const com::Ref<ISurvey>& survey) = 0;

 private:
  com::Ref<IHostCatalogApplication> application_;
};

// Holds the survey while the wizard is open, so that nobody else changes it.
class CatalogImportCommand final
    : public CatalogCommand<CatalogImportCommand, IPellionImportCommand, com::ReportsErrors<>> {
 public:
  CatalogImportCommand();

 private:
  HRESULT Run(const com::Ref<ISurvey>& survey) override;
  com::Ref<IDataExchangeDef> definition_;  // of the last click
};

class CatalogExportCommand final : public CatalogCommand<CatalogExportCommand, IPellionExportCommand> {
 public:
  CatalogExportCommand();

 private:
  HRESULT Run(const com::Ref<ISurvey>& survey) override;
  com::Ref<IDataExchangeDef> definition_;  // of the last click
};

}  // namespace transferdesk
