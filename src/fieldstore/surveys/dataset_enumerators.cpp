#include "fieldstore/surveys/dataset_enumerators.h"

#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

namespace {

// Searches when it is first asked, and again after a reset. Objects that are open are handed out as they are.
template <class Interface, class Item, int32_t systemTable>
class RowEnumerator final : public com::Object<RowEnumerator<Interface, Item, systemTable>, Interface> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(SurveyDataset* dataset, std::u16string_view where) {
    dataset_ = com::Ref(dataset);
    where_ = where;
    return dataset->workspace() ? S_OK : E_UNEXPECTED;
  }

  HRESULT Next(Item** item) override {
    if (!item) return E_POINTER;
    *item = nullptr;
    if (end_ != S_OK) return end_;
    if (!cursor_) {
      RETURN_IF_FAILED(
          SearchRowsWhere(dataset_->internal().GetSystemTable(systemTable), where_, false, &cursor_));
    }
    com::Ref<IHostRow> row;
    const HRESULT result = cursor_->NextRow(row.Out());
    if (result != S_OK || !row) {
      cursor_.Reset();
      end_ = result == S_OK ? S_FALSE : result;
      return end_;
    }
    com::Ref<IUnknown> object;
    RETURN_IF_FAILED(dataset_->registries().ObjectFromRow(systemTable, row, &object));
    return object.As<Item>().CopyTo(item);
  }

  HRESULT Reset() override {
    cursor_.Reset();
    end_ = S_OK;
    return S_OK;
  }

 private:
  com::Ref<SurveyDataset> dataset_;
  std::u16string where_;
  com::Ref<IHostCursor> cursor_;
  HRESULT end_ = S_OK;
};

template <class Enumerator, class Interface>
HRESULT Enumerate(SurveyDataset* dataset, std::u16string_view where, Interface** out) {
  if (!out) return E_POINTER;
  *out = nullptr;
  com::Ref<Enumerator> enumerator;
  RETURN_IF_FAILED(com::Create(&enumerator, dataset, where));
  return enumerator.CopyTo(out);
}

}  // namespace

HRESULT EnumerateClasses(SurveyDataset* dataset, std::u16string_view where, IEnumSurveyClass** classes) {
  return Enumerate<RowEnumerator<IEnumSurveyClass, ISurveyClass, table::SurveyClasses>>(dataset, where,
                                                                                        classes);
}

HRESULT EnumerateFolders(SurveyDataset* dataset, std::u16string_view where, IEnumSurveyFolder** folders) {
  return Enumerate<RowEnumerator<IEnumSurveyFolder, ISurveyFolder, table::SurveyFolders>>(dataset, where,
                                                                                          folders);
}

HRESULT EnumerateSurveys(SurveyDataset* dataset, std::u16string_view where, IEnumSurvey** surveys) {
  return Enumerate<RowEnumerator<IEnumSurvey, ISurvey, table::Surveys>>(dataset, where, surveys);
}

}  // namespace fieldstore
