// Import and export in the map editor. Both work on the dataset of the selected survey layer.
#pragma once

#include <algorithm>
#include <vector>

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
  HRESULT SelectedLayer(common::SurveyLayer* selected) const {
    com::Ref<IHostDocument> document;
    com::Ref<IHostLayer> layer;
    VARIANT_BOOL valid = VARIANT_FALSE;
    if (!application_) return E_UNEXPECTED;
    application_->get_Document(document.Out());
    const auto maps = document.As<IHostMapDocument>();
    if (!maps) return E_UNEXPECTED;
    maps->get_SelectedLayer(layer.Out());
    selected->layer = common::SurveyLayerOf(layer);
    if (!selected->layer || FAILED(selected->layer.As<IHostLayer>()->get_Valid(&valid)) || !valid)
      return S_FALSE;
    selected->layer->get_SurveyDataset(selected->dataset.Out());
    return selected->dataset ? S_OK : E_UNEXPECTED;
  }
  // Those for which `canUse` answers S_OK. Wizards propose the first: the one that is edited, else one that
  // the layer shows. While the edited one can't be read, nothing is proposed.
  HRESULT ListSurveys(const common::SurveyLayer& selected, HRESULT (*canUse)(ISurvey*),
                      com::Ref<SurveySet>* surveys) const {
    com::Ref<ISurveyEditor> editor;
    com::Ref<ISurvey> edited;
    com::Ref<IEnumSurvey> all;
    std::vector<com::Ref<ISurvey>> ranks[3];
    if (SUCCEEDED(common::FindSurveyExtension(application_, CLSID_SurveyEditor, &editor)) && editor)
      editor->get_TargetSurvey(edited.Out());
    const auto shown = common::ShownSurveys(selected);
    RETURN_IF_FAILED(selected.dataset->SearchSurveys(nullptr, all.Out()));
    for (;;) {
      com::Ref<ISurvey> survey;
      const HRESULT read = all->Next(survey.Out());
      if (common::MayBeReadLater(read)) return read;
      if (!survey) break;
      const HRESULT use = canUse(survey);
      if (common::MayBeReadLater(use)) return use;
      const auto isIt = [&](const com::Ref<ISurvey>& other) { return common::IsSameSurvey(survey, other); };
      if (use == S_OK) ranks[isIt(edited) ? 0 : std::ranges::any_of(shown, isIt) ? 1 : 2].push_back(survey);
    }
    *surveys = com::Make<SurveySet>();
    for (const auto& rank : ranks) {
      for (const com::Ref<ISurvey>& survey : rank) (*surveys)->Add(survey);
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
  bool IsAnotherEdited(ISurveyDataset* dataset) const;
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
