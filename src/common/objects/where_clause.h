// What the page for conditions edits: a condition on the objects of a survey class, with the values of its
// fields; or of several classes at once, with the fields that they have in common.
#pragma once

#include <vector>

#include "com/errors.h"
#include "com/object.h"
#include "com/text.h"
#include "com/variant.h"
#include "idl/fieldpages.h"
#include "idl/fieldstore.h"

namespace common {

using SurveyClasses = std::vector<com::Ref<ISurveyClass>>;

class SchemaWhereClauseDef final
    : public com::Object<SchemaWhereClauseDef, ISchemaWhereClauseDef, com::ReportsErrors<>> {
 public:
  // `includeReferenced`: the values offered are also those of objects that other surveys lend.
  HRESULT FinalConstruct(std::u16string_view objectName, SurveyClasses classes, std::u16string_view clause,
                         bool includeReferenced = true);
  HRESULT FinalConstruct(std::u16string_view objectName, ISurveyClass* surveyClass,
                         std::u16string_view clause, bool includeReferenced = true) {
    return FinalConstruct(objectName, SurveyClasses{surveyClass}, clause, includeReferenced);
  }

  HRESULT get_ObjectName(BSTR* ObjectName) override;
  HRESULT get_Schema(ISchema** Schema) override;
  HRESULT get_Workspace(IHostWorkspace** Workspace) override;
  HRESULT get_WhereClause(BSTR* WhereClause) override;
  HRESULT put_WhereClause(BSTR WhereClause) override;
  HRESULT Verify(BSTR WhereClause, VARIANT_BOOL* OK) override;
  HRESULT GetUniqueValues(IHostField* Field, IUnknown** DomainOrStrings) override;

 private:
  SurveyClasses classes_;
  com::Ref<ISchema> schema_;
  com::String clause_, objectName_;
  bool includeReferenced_ = true;
};

// The texts of one field over the objects of one or more classes, repeated as they occur.
class FieldValueEnumerator final : public com::Object<FieldValueEnumerator, IHostEnumStrings> {
 public:
  // `exact`: for conditions, numbers have as many digits as it takes to find them. People read 15.
  HRESULT FinalConstruct(bool exact = false) {
    exact_ = exact;
    return S_OK;
  }
  // `filter` may be null.
  void AddSource(ISurveyClass* surveyClass, ISurveyObjectFilter* filter, int32_t field);

  HRESULT Next(BSTR* Text) override;
  HRESULT Reset() override;

 private:
  struct Source {
    com::Ref<ISurveyClass> surveyClass;
    com::Ref<ISurveyObjectFilter> filter;
    int32_t field;
  };
  std::u16string TextOf(com::Variant value) const;  // empty: none to show

  bool exact_ = false;
  std::vector<Source> sources_;
  std::size_t current_ = 0;
  com::Ref<IEnumSurveyObject> objects_;
};

}  // namespace common
