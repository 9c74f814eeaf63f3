// The survey editor's search for objects of one class or two: a condition, and a button that builds it. A
// deliverable offers its own by a table:
//
//   constexpr common::QueryViewSpec kPointQuery = {.name = IDS_POINTS, .objectName = IDS_XY_POINT,
//                                                  .title = IDS_SEARCH, .findClass = &common::FindPointClass,
//                                                  ...};
//   com::Class<common::QueryView<kPointQuery>>(CLSID_KVPointQueryDefView, u"...")
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "com/text.h"
#include "common/objects/where_clause.h"
#include "common/packages/find_class.h"
#include "idl/survey_editor.h"
#include "ui/dialogs/dialog.h"

namespace common {

// Numbers in the deliverable's resources. The dialog has a read-only text and a button.
struct QueryViewSpec {
  using FindClassIn = com::Ref<ISurveyClass> (*)(IUnknown* dataset);

  // The two with defaults are filled in by For, so a table that is only a pattern for others can
  // leave them out.
  int name = 0, objectName = 0, title;
  int dialog, text, button;
  int helpFile, bitmap = 0;
  // Called for each dataset, both to test whether it can be searched and to get the class; null
  // means that the dataset has none.
  FindClassIn findClass = nullptr;
  FindClassIn findSecondClass = nullptr;  // with the same condition
  bool includeReferenced = true;

  // The same form for other objects.
  constexpr QueryViewSpec For(int itsName, int itsObjectName, int picture, FindClassIn find,
                              FindClassIn findSecond = nullptr) const {
    // The dialog, its controls, the title, the help file and `includeReferenced` carry over; only
    // the arguments replace anything.
    QueryViewSpec other = *this;
    other.name = itsName;
    other.objectName = itsObjectName;
    other.bitmap = picture;
    other.findClass = find;
    other.findSecondClass = findSecond;
    return other;
  }
  template <const CLSID& extension>
  constexpr QueryViewSpec ForComputations(int itsName, int picture) const {
    // The name serves as the object's name too. The extension is a template argument, so the
    // finder is a plain function pointer and the table can stay a constant.
    return For(itsName, itsName, picture, &FindPackageClass<voskSurveySOComputation, extension>);
  }

  // Depends on the table alone, so it is the same with no dataset or an unsuitable one.
  int32_t Count() const { return findSecondClass ? 2 : 1; }
  // Empty unless the dataset has them all.
  SurveyClasses FindClasses(IUnknown* dataset) const;
};

// Keeps the classes and the condition apart from the window, so they can be set and read while
// none is open.
class QueryForm final : public ui::Dialog {
 public:
  QueryForm(const QueryViewSpec& spec, const os::Resources& resources)
      : Dialog(spec.dialog, resources), spec_(spec), resources_(resources) {}
  ~QueryForm() override;

  void SetDataset(ISurveyDataset* dataset);
  // Loads the picture when first asked and keeps it; the form deletes it in its destructor, so the
  // handle is good only as long as the form.
  ui::HBITMAP Bitmap();
  const SurveyClasses& classes() const { return classes_; }
  const com::String& clause() const { return clause_; }

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void LayOut();

  // Kept as references: both have to outlive the form.
  const QueryViewSpec& spec_;
  const os::Resources& resources_;
  SurveyClasses classes_;
  com::String clause_;
  ui::HBITMAP bitmap_ = 0;
};

// Answers the survey editor's calls from the table and the form. The editor gives it a dataset,
// shows its window, and then fetches classes and condition by index.
template <const QueryViewSpec& spec>
class QueryView final : public com::Object<QueryView<spec>, ISurveyQueryDefView> {
 public:
  HRESULT get_Name(BSTR* Name) override { return Text(spec.name, Name); }
  HRESULT get_ObjectName(BSTR* ObjectName) override { return Text(spec.objectName, ObjectName); }
  HRESULT get_hWnd(int32_t* hWnd) override {
    if (!hWnd) return E_POINTER;
    // The window is created by the first call, and later calls return the same one. If that fails,
    // the handle is 0 with E_FAIL, and the next call tries again.
    if (!form_.hwnd()) form_.Open(0);
    *hWnd = static_cast<int32_t>(form_.hwnd());
    return form_.hwnd() ? S_OK : E_FAIL;
  }
  HRESULT get_Bitmap(uint32_t* Bitmap) override { return com::Answer(form_.Bitmap(), Bitmap); }
  HRESULT put_ReadOnly(VARIANT_BOOL) override { return S_OK; }
  HRESULT CanHandle(ISurveyDataset* SurveyDataset, VARIANT_BOOL* CanHandle) override {
    // Looks the classes up without storing anything, so asking about another dataset leaves the
    // current search as it is.
    return com::Answer(spec.FindClasses(SurveyDataset).empty() ? VARIANT_FALSE : VARIANT_TRUE, CanHandle);
  }
  HRESULT putref_SurveyDataset(ISurveyDataset* SurveyDataset) override {
    dataset_ = SurveyDataset;
    // Looks the classes up at once; get_Class later answers from what was found here.
    form_.SetDataset(SurveyDataset);
    return S_OK;
  }
  HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) override {
    return dataset_.CopyTo(SurveyDataset);
  }
  HRESULT get_ClassCount(int32_t* Count) override { return com::Answer(spec.Count(), Count); }
  HRESULT get_Class(int32_t Index, ISurveyClass** Class) override {
    if (!Class) return E_POINTER;
    *Class = nullptr;
    if (Index < 0 || Index >= spec.Count()) return E_INVALIDARG;
    // A valid index without classes gives S_OK and null. With two finders of which one found
    // nothing, that goes for both indexes.
    return form_.classes().empty() ? S_OK : form_.classes()[Index].CopyTo(Class);
  }
  HRESULT GetClassFilter(int32_t Index, BSTR* WhereClause, VARIANT_BOOL* IncludeReferenced) override {
    if (!WhereClause || !IncludeReferenced) return E_POINTER;
    if (Index < 0 || Index >= spec.Count()) return E_INVALIDARG;
    *IncludeReferenced = spec.includeReferenced ? VARIANT_TRUE : VARIANT_FALSE;
    // The index is only checked: both classes get the same condition.
    return form_.clause().CopyTo(WhereClause);
  }

 private:
  static HRESULT Text(int id, BSTR* out) { return com::CopyText(os::Text(id), out); }
  com::Ref<ISurveyDataset> dataset_;
  QueryForm form_{spec, os::ModuleResources()};
};

}  // namespace common
