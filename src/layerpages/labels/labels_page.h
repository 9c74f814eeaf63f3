#pragma once

#include <vector>

#include "common/pages/property_page.h"
#include "idl/fieldpages.h"
#include "idl/fieldstore.h"
#include "idl/host_labels.h"
#include "idl/survey_renderer.h"

namespace layerpages {

// How a renderer labels the objects of one class: all alike, or by classes of labels with conditions. The
// page works on copies, which the renderer gets when they are applied.
class LabelsPage final : public common::PropertyPage<LabelsPage> {
 public:
  LabelsPage();
  HRESULT Apply() override;

 private:
  using Labels = com::Ref<IHostLabelClass>;
  enum Method { kAlike, kByClass };

  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  void CopyLabels();
  void ListClasses(int selected);
  void ListFields();
  void ShowClass();
  Labels Current() const;
  template <class I>
  com::Ref<I> CurrentAs() const {
    return Current().template As<I>();
  }
  std::vector<Labels>& Classes() { return classes_[method_]; }
  const std::vector<Labels>& Classes() const { return classes_[method_]; }
  // Asks for a name that no other class has; false: given up or taken.
  bool AskName(int caption, std::u16string* name) const;
  void PutField(bool onlyIfEmpty);

  void Add();
  void Delete();
  void Rename();
  void EditCondition();
  void EditExpression();
  void ChooseSymbol(const CLSID& selector);
  void EditPlacement();
  void EditScales();

  com::Ref<ISurveyTextRendererProperties> renderer_;
  com::Ref<ISurveyClass> class_;
  com::Ref<ISchemaWhereClauseDef> condition_;
  std::vector<Labels> classes_[2];
  std::vector<std::u16string> fields_;  // names, by the data of the list's rows
  Method method_ = kAlike;
};

}  // namespace layerpages
