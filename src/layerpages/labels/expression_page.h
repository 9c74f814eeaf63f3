#pragma once

#include "common/pages/property_page.h"
#include "idl/fieldstore.h"
#include "idl/host_fields.h"
#include "idl/host_labels.h"

namespace layerpages {

// The text of a class of labels: fields joined by an operator, or code that makes it of them. Each form is
// kept while the other one is shown.
class ExpressionPage final : public common::PropertyPage<ExpressionPage> {
 public:
  ExpressionPage();
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;

  void ListParsers();
  void ListFields();
  bool IsListed(HostFieldType type) const;
  bool IsCode() const;
  std::u16string Text() const;
  void ShowForm(bool code);  // the other one is kept as it stands
  std::u16string Concatenation() const;
  std::u16string Separator() const;
  std::u16string CodeFor(std::u16string_view simple) const;

  void AddField();
  void ChooseType();
  void ChooseParser();
  void ShowValues();
  void SaveFile();
  void LoadFile();
  HRESULT Parse(com::Ref<IHostLabelExpression>* parsed) const;
  com::Ref<ISurveyObject> FirstSurveyObject() const;
  struct Sample {
    bool hasObject = false, lacksValues = false, fits = true;
    std::u16string text;
  };
  Sample SampleOf(IHostLabelExpression* parsed) const;
  bool Check();  // false: the user was told what is wrong
  void ShowSample();

  com::Ref<IHostLabelLayerProperties> labels_;
  com::Ref<ISurveyClass> class_;
  com::Ref<IHostLabelExpressionParser> parser_;
  std::u16string simple_, code_;
  int types_ = 0;  // the row of the menu of field types
  bool filling_ = false;
};

}  // namespace layerpages
