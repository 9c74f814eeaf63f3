// Import and export in the map editor. Both work on the dataset of the selected survey layer.
#pragma once

#include "com/errors.h"
#include "common/commands/command.h"
#include "common/commands/survey_extensions.h"
#include "common/layers/survey_layers.h"
#include "common/objects/database_failure.h"
#include "idl/fieldstore.h"
#include "idl/host_application.h"
#include "idl/layerhost.h"
#include "idl/survey_editor.h"
#include "idl/transferdesk.h"
#include "transferdesk/survey_set.h"
#include "ui/types.h"

namespace transferdesk {

template <class Self, class... More>
class MapCommand : public common::Command<Self, More...> {
 public:
  using common::Command<Self, More...>::Command;

  HRESULT OnCreate(IUnknown* Hook) override {
    if (!Hook) return E_INVALIDARG;
    application_ = com::Query<IHostApplication>(Hook);
    return S_OK;
  }

 protected:
  IHostApplication* application() const { return application_; }
  ui::HWND Window() const {
    int32_t window = 0;
    application_->get_hWnd(&window);
    return static_cast<ui::HWND>(window);
  }
  // S_FALSE: neither a survey layer nor a part of one is selected, or its data can't be reached now.
  HRESULT SelectedDataset(com::Ref<ISurveyDataset>* dataset) const {
    com::Ref<IHostDocument> document;
    com::Ref<IHostLayer> layer;
    VARIANT_BOOL valid = VARIANT_FALSE;
    if (!application_) return E_UNEXPECTED;
    application_->get_Document(document.Out());
    const auto maps = document.As<IHostMapDocument>();
    if (!maps) return E_UNEXPECTED;
    maps->get_SelectedLayer(layer.Out());
    const auto surveys = common::SurveyLayerOf(layer);
    if (!surveys || FAILED(surveys.As<IHostLayer>()->get_Valid(&valid)) || !valid) return S_FALSE;
    surveys->get_SurveyDataset(dataset->Out());
    return *dataset ? S_OK : E_UNEXPECTED;
  }
  // Those for which `canUse` answers S_OK. The one that is edited comes first, since wizards propose the
  // first: while it can't be read, nothing is proposed.
  HRESULT ListSurveys(ISurveyDataset* dataset, HRESULT (*canUse)(ISurvey*),
                      com::Ref<SurveySet>* surveys) const {
    com::Ref<ISurveyEditor> editor;
    com::Ref<ISurvey> edited;
    com::Ref<IEnumSurvey> all;
    *surveys = com::Make<SurveySet>();
    if (SUCCEEDED(common::FindSurveyExtension(application_, CLSID_SurveyEditor, &editor)) && editor)
      editor->get_TargetSurvey(edited.Out());
    for (const bool first : {true, false}) {
      RETURN_IF_FAILED(dataset->SearchSurveys(nullptr, all.Out()));
      for (;;) {
        com::Ref<ISurvey> survey;
        const HRESULT read = all->Next(survey.Out());
        if (common::MayBeReadLater(read)) return read;
        if (!survey) break;
        const HRESULT use = canUse(survey);
        if (common::MayBeReadLater(use)) return use;
        if (use == S_OK && (!first || common::IsSameSurvey(survey, edited))) (*surveys)->Add(survey);
      }
    }
    return (*surveys)->Reset();
  }

 private:
  com::Ref<IHostApplication> application_;
};

class MapImportCommand final
    : public MapCommand<MapImportCommand, ICorvaneImportCommand, com::ReportsErrors<ICorvaneImportCommand>> {
 public:
  MapImportCommand();
  HRESULT get_Message(BSTR* Message) override;
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT OnCreate(IUnknown* Hook) override;
  HRESULT OnClick() override;

 private:
  HRESULT MayImport(VARIANT_BOOL* may) const;
  HRESULT Show();

  com::Ref<IHostEditor> hostEditor_;
  com::Ref<ISurveyEditor> surveyEditor_;
  com::Ref<IDataExchangeDef> definition_;  // of the last click
};

// Offers the choices of its last export again.
class MapExportCommand final : public MapCommand<MapExportCommand, ICorvaneExportCommand> {
 public:
  MapExportCommand();
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT OnClick() override;

 private:
  HRESULT MayExport(VARIANT_BOOL* may) const;
  HRESULT Show();

  com::Ref<IDataExchangeDef> definition_;
};

}  // namespace transferdesk
