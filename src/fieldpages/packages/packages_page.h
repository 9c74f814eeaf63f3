#pragma once

#include <vector>

#include "common/packages/model_classes.h"
#include "common/packages/model_order.h"
#include "common/pages/property_page.h"
#include "idl/fieldpages.h"
#include "ui/controls/image_list.h"
#include "ui/controls/list_view.h"

namespace fieldpages {

// Chooses the packages of a survey dataset. One that exists already can get more, but none is ever taken
// away.
class PackagesPage final : public common::EditablePage<PackagesPage> {
 public:
  PackagesPage();
  ~PackagesPage();
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void Load() override;
  void ApplyReadOnly() override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  struct Package {
    com::Ref<ISurveyModel> model;
    common::ModelNode node;
    bool chosen = false;
    bool fixed = false;  // the dataset has it
  };
  HRESULT ListPackages();
  void ShowDescription(int row);
  void Toggle(int row);
  // Those that it builds on, or that build on it, over all levels.
  void Choose(std::size_t package);
  void Drop(std::size_t package);
  bool BuildsOn(const Package& package, const Package& parent) const;
  void ShowStates();

  HRESULT ApplyTo(ISurveyDatasetDefEdit* definition);
  HRESULT ApplyTo(ISurveyDataset* dataset);
  ui::ListView* List() const;

  ui::HIMAGELIST pictures_ = 0;
  std::vector<Package> packages_;
};

}  // namespace fieldpages
