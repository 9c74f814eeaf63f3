// Where labels stand, at which scales they show, and which values a field has.
#pragma once

#include "com/ref.h"
#include "common/controls/number_edit.h"
#include "idl/fieldstore.h"
#include "idl/host_labels.h"
#include "idl/layerhost.h"
#include "ui/dialogs/dialog.h"

namespace layerpages {

class PointPlacementDialog final : public ui::Dialog {
 public:
  explicit PointPlacementDialog(IPointTextPosition* position);

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;

  com::Ref<IPointTextPosition> position_;
  common::NumberEdit fields_[3];  // x, y, angle
};

class LinePlacementDialog final : public ui::Dialog {
 public:
  explicit LinePlacementDialog(IHostLabelPlacement* placement);
  ~LinePlacementDialog() override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void ShowOrientation();
  bool Store();

  com::Ref<IHostLabelPlacement> placement_;
  ui::HBITMAP pictures_[2];  // as the rows of the orientations
  common::NumberEdit offset_;
};

class LabelValuesDialog final : public ui::Dialog {
 public:
  LabelValuesDialog(ISurveyClass* surveyClass, std::u16string field);

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void Show(int most);  // further values; below 0: all

  com::Ref<ISurveyClass> class_;
  std::u16string field_;
  com::Ref<IHostEnumStrings> values_;
};

}  // namespace layerpages
