#pragma once

#include <vector>

#include "common/pages/property_page.h"
#include "idl/fieldpages.h"
#include "ui/controls/image_list.h"
#include "ui/controls/list_view.h"

namespace fieldpages {

// The feature classes whose vertices may be linked to points of a survey dataset. A class has one dataset
// only.
class DatasetClassesPage final : public common::EditablePage<DatasetClassesPage> {
 public:
  DatasetClassesPage();
  ~DatasetClassesPage();
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void Load() override;
  void ApplyReadOnly() override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  struct FeatureClass {
    com::Ref<IHostDatasetName> name;
    std::u16string featureDataset;
    std::u16string dataset;  // that it is linked to; empty: none
    bool own = false;        // to this one
    bool checked = false;
  };
  HRESULT ReadClasses();
  HRESULT Add(ISurveyDatasetExtension* database, IHostDatasetName* name,
              const std::u16string& featureDataset);
  com::Ref<IHostWorkspace> FindWorkspace(IHostDataset* dataset) const;
  bool IsOfOneFile() const;
  void ShowRow(std::size_t row);
  void Toggle(int row);

  HRESULT ApplyTo(ISurveyDatasetDefEdit* definition);
  HRESULT ApplyTo(IFeatureClassConnectivity* dataset);
  bool MayUnlink();
  ui::ListView* List() const;

  ui::HIMAGELIST pictures_ = 0;
  std::u16string datasetName_;  // empty: it is yet to be created
  std::vector<FeatureClass> classes_;
};

}  // namespace fieldpages
