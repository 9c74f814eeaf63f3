#pragma once

#include "transferdesk/transformation/parameter_grid.h"
#include "ui/dialogs/dialog.h"

struct IUOMSupport;

namespace transferdesk {

// How positions of a file get onto the datum of the other side. A file in an unknown system is moved, turned
// and scaled as a whole.
class TransformationDialog final : public ui::Dialog {
 public:
  // `now` and `formats` may be null.
  TransformationDialog(IHostSpatialReference* file, IHostGeoTransformation* now, IUOMSupport* formats);
  ~TransformationDialog() override;
  const com::Ref<IHostGeoTransformation>& transformation() const { return transformation_; }  // null: none

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  const TransformationMethod* Chosen() const;
  void Show(const TransformationMethod* method, const Parameters& parameters);
  void Load();
  void Save();

  std::span<const TransformationMethod> methods_;
  com::Ref<IHostGeoTransformation> transformation_;
  com::Ref<IUOMSupport> formats_;
  com::Ref<ParameterGrid> grid_;
};

}  // namespace transferdesk
