// The columns of a list of survey objects, in the order in which they were added.
#pragma once

#include <vector>

#include "com/answer.h"
#include "com/object.h"
#include "com/text.h"
#include "idl/host_identifier.h"
#include "idl/survey_editor.h"
#include "idl/unitbase.h"

namespace survey_editor {

// A column as plain data, filled once by FinalConstruct; the interface has getters but no setters,
// so a column doesn't change after ListColumns has handed it out.
class ListColumn final : public com::Object<ListColumn, ISurveyExplorerListColumn> {
 public:
  HRESULT FinalConstruct(BSTR name, IUnitbase* unit, IHostIdentifier* category, int32_t id) {
    name_ = com::View(name);
    unit_ = unit;
    category_ = category;
    id_ = id;
    return S_OK;
  }
  HRESULT get_Name(BSTR* Name) override { return name_.CopyTo(Name); }
  HRESULT get_Unitbase(IUnitbase** Unitbase) override { return unit_.CopyTo(Unitbase); }
  HRESULT get_UOMCategory(IHostIdentifier** Category) override { return category_.CopyTo(Category); }
  HRESULT get_ID(int32_t* ID) override { return com::Answer(id_, ID); }

 private:
  com::String name_;
  com::Ref<IUnitbase> unit_;
  com::Ref<IHostIdentifier> category_;
  int32_t id_ = 0;
};

class ListColumns final : public com::Object<ListColumns, ISurveyExplorerListColumns> {
 public:
  // The column is made before the list is touched, so a failure there leaves the list as it was.
  // Equal names or IDs are not checked for and give separate columns.
  HRESULT Add(BSTR Name, IUnitbase* Unitbase, IHostIdentifier* UOMCategory, int32_t ID) override {
    com::Ref<ListColumn> column;
    RETURN_IF_FAILED(com::Create(&column, Name, Unitbase, UOMCategory, ID));
    return com::Guard([&] { columns_.push_back(column); });
  }
  HRESULT Next(ISurveyExplorerListColumn** Column) override {
    if (!Column) return E_POINTER;
    *Column = nullptr;
    // With two columns, the calls give the first, the second, then S_FALSE and null until Reset. A
    // column added after the end is still found by the following call.
    return at_ < columns_.size() ? columns_[at_++].CopyTo(Column) : S_FALSE;
  }
  HRESULT Reset() override {
    at_ = 0;
    return S_OK;
  }

 private:
  std::vector<com::Ref<ISurveyExplorerListColumn>> columns_;
  // One position for the whole object: callers that share the list also share it, so a reader that
  // wants all columns calls Reset first.
  std::size_t at_ = 0;
};

}  // namespace survey_editor
