#pragma once

#include "idl/fieldstore.h"
#include "idl/host_names.h"
#include "layerpages/layer_page.h"

namespace layerpages {

// Where a layer's surveys come from, and the way to another dataset.
class SourcePage final : public LayerPage<SourcePage, ISurveyLayer> {
 public:
  SourcePage();
  HRESULT Apply() override;
  HRESULT Cancel() override { return E_NOTIMPL; }

 private:
  void Load() override;
  void OnCommand(int id, int code) override;
  void Show(ISurveyDataset* dataset);

  com::Ref<IHostName> chosen_;  // null: the layer keeps its own
};

// "Survey Dataset: Demo", a line for each thing that is known.
std::u16string DescribeSource(ISurveyDataset* dataset);

}  // namespace layerpages
