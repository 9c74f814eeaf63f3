// What an identification line names: one of some classes, and values of its fields. From them the object is
// found; nothing here knows about windows.
#pragma once

#include <vector>

#include "common/controls/code_list.h"
#include "idl/fieldstore.h"
#include "idl/inputkit.h"
#include "inputkit/domains/survey_list_domain.h"
#include "inputkit/ident/ident_line.h"

namespace inputkit {

class IdentFields {
 public:
  struct Definition {
    FieldTypeSettings type = ftCustom;
    int32_t customIndex = -1;
    FieldStyleSettings style = fsLocked;
    com::Ref<IValueDomain> domain;  // null until the field is defined
    bool domainGiven = false;
    std::u16string name, alias;  // of the class's field; people read the second
    int32_t varType = 0;
    bool nullable = true;
  };
  struct Value {
    com::Variant code = com::Variant::Null();
    std::u16string text;
    bool wrong = false;  // the text denotes no value
  };

  // ---- classes and their fields
  HRESULT AddClass(ISurveyClass* surveyClass, int32_t fieldCount, bool alias, FieldStyleSettings style);
  HRESULT DefineField(ISurveyClass* surveyClass, int32_t field, FieldTypeSettings type, int32_t customIndex,
                      IValueDomain* domain, FieldStyleSettings style);
  void Clear();
  bool HasClasses() const { return !classes_.empty(); }
  bool HasClass(ISurveyClass* surveyClass) const { return IndexOf(surveyClass) >= 0; }
  const common::CodeList& classNames() const { return names_; }

  int32_t MostShown() const;  // fields of a class, its name included

  // ---- the chosen class
  HRESULT ChooseClass(ISurveyClass* surveyClass);  // with empty fields
  void Choose(int32_t index);  // -1: none. Texts stay, as far as the class has fields for them.
  HRESULT ChooseObject(ISurveyObject* object);  // with its values
  int32_t chosenIndex() const { return chosen_; }
  ISurveyClass* chosen() const { return chosen_ < 0 ? nullptr : classes_[chosen_].surveyClass.get(); }
  const std::vector<Definition>& definitions() const;
  const std::vector<Value>& values() const { return values_; }
  FieldStyleSettings StyleOf(int field) const;  // 0: the class's name, as in IdentLine
  std::u16string TextOf(int field) const { return field == 0 ? className_ : values_[field - 1].text; }

  HRESULT PutValue(int32_t field, const VARIANT& code);
  // What somebody typed, and what becomes of it. S_FALSE: it can't stand there.
  HRESULT Type(int32_t field, const FieldEdit& edit, bool complete, std::u16string* text, bool* changed);
  // The same for the class's name, which may choose another class.
  HRESULT TypeClass(const FieldEdit& edit, std::u16string* text, bool* changed);

  // ---- the object
  bool HasError() const;
  // -1: none has these values, not even without the blanks around them, which nobody sees.
  int32_t FindObject() const;
  // The condition for objects whose field has this value.
  static HRESULT Equals(const Definition& field, com::Variant value, std::u16string* where);

 private:
  struct Class {
    com::Ref<ISurveyClass> surveyClass;
    FieldStyleSettings nameStyle = fsEdit;
    std::vector<Definition> fields;
  };
  struct Surveys {
    com::Ref<ISurveyDataset> dataset;
    com::Ref<SurveyListDomain> domain;
  };

  int32_t IndexOf(ISurveyClass* surveyClass) const;  // -1: unknown
  com::Ref<SurveyListDomain> SurveysOf(ISurveyClass* surveyClass, bool refresh);
  void Reread(Value* value, const Definition& definition) const;
  static bool Denotes(const Value& value, const Definition& definition);
  HRESULT Condition(bool trims, std::u16string* where) const;
  int32_t Search(bool trims) const;
  bool IsAsTyped(ISurveyObject* object) const;

  std::vector<Class> classes_;
  common::CodeList names_;
  std::vector<Surveys> surveys_;
  int32_t chosen_ = -1;
  std::u16string className_;
  std::vector<Value> values_;
};

// The field of a class that a definition shows, and its value in an object.
HRESULT FindClassField(ISurveyClass* surveyClass, FieldTypeSettings type, int32_t customIndex,
                       com::Ref<IHostField>* field);
HRESULT ReadFieldValue(ISurveyObject* object, const IdentFields::Definition& field, com::Variant* value);

}  // namespace inputkit
