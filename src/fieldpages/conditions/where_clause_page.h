// Lets the user write a condition on survey objects: fields, operators and the values that occur are at hand.
#pragma once

#include <set>
#include <vector>

#include "com/text.h"
#include "common/pages/property_page.h"
#include "idl/fieldpages.h"
#include "ui/controls/list_view.h"

namespace fieldpages {

class WhereClausePage final : public common::PropertyPage<WhereClausePage> {
 public:
  WhereClausePage();
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  void Load();
  void ListFields();
  void ShowExpression(const std::u16string& expression);
  void NameWildcards();

  std::u16string Expression() const;
  void Insert(std::u16string_view text, bool spaced);
  void InsertOperator(std::u16string_view text);
  void PutIntoParentheses();
  void ExpressionChanged();
  void Clear();

  int Verify();  // the text that tells the result
  void ShowResult(int text);
  void VerifyNow();
  void LoadExpression();
  void SaveExpression();
  void ShowSqlInfo();

  // The values of the field selected in the list.
  struct Value {
    std::u16string sql, shown;
  };
  void FieldSelected();
  void ClearValues();
  void FetchValues();
  void AlignValues();
  void TakeDomain(IHostDomain* domain);
  void TakeSomeValues();
  bool AddValue(std::u16string_view text, std::u16string_view name);
  void ListValues();
  void UpdateValueControls();

  ui::ListView* Fields() const;
  ui::ListView* Values() const;

  com::Ref<ISchemaWhereClauseDef> definition_;
  com::Ref<ISchema> schema_;
  com::Ref<IHostWorkspace> workspace_;
  bool marks_ = false;  // behind operators: the user reads from right to left
  bool verified_ = false;

  int field_ = -1;  // row whose values are shown
  HostFieldType fieldType_ = hostFieldString;
  std::vector<Value> values_;
  std::set<std::u16string> known_;
  com::Ref<IHostEnumStrings> moreValues_;  // while there may be some
  bool complete_ = false;
};

}  // namespace fieldpages
