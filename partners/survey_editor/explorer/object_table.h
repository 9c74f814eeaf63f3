// How the objects of one class are listed: the columns that their row class gives, and texts in the user's
// units.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "com/text.h"
#include "com/variant.h"
#include "idl/fieldstore.h"
#include "idl/survey_editor.h"
#include "idl/unitbase.h"
#include "survey_editor/core/id_lists.h"

namespace survey_editor {

class ObjectTable {
 public:
  explicit ObjectTable(IUOMSupport* units) : units_(units) {}

  HRESULT Open(const com::String& objectName, ISurveyClass* surveyClass);
  void Close();
  bool Shows(ISurveyClass* surveyClass) const { return surveyClass && com::SameObject(class_, surveyClass); }

  struct Column {
    std::u16string title;
    com::Ref<ISurveyExplorerListColumn> column;  // null: the object's survey
    com::Ref<IUnitbase> unit;
    GUID category;
  };
  const std::vector<Column>& columns() const { return columns_; }

  std::u16string Text(int32_t id, int column);  // empty for an object that is gone
  std::u16string Text(ISurveyObject* object, int column);
  // Objects are read once, until `Forget`: who holds an object keeps its old values alive.
  void Forget() { rows_.clear(); }

  // By the values of a column; missing ones come first.
  void Sort(IDs* ids, int column, bool descending);

 private:
  struct Row {
    com::Ref<ISurveyObject> object;
    com::Ref<ISurveyExplorerListRow> row;
  };
  com::Ref<ISurveyExplorerListRow> NewRow() const;
  Row MakeRow(ISurveyObject* object) const;
  const Row& Read(int32_t id);
  std::u16string TextOf(const Row& row, int column) const;
  com::Variant ValueOf(const Row& row, int column) const;
  com::Ref<IUnitbase> UnitOf(const Column& column, ISurveyObject* object) const;

  IUOMSupport* units_;
  com::String objectName_;
  com::Ref<ISurveyClass> class_;
  CLSID rowClass_;  // null: the plain row
  std::vector<Column> columns_;
  std::map<int32_t, Row> rows_;
};

}  // namespace survey_editor
