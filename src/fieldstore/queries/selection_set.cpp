/*
 * Lets callers pick survey objects of a class and go on working with the result as a set.
 * SelectSurveyObjects prepares the filter, has the class's table select, and passes the host's
 * selection to HandOut, which pairs it with its class in a SurveySelectionSet. Combine and Select
 * end in HandOut too, so their results are new sets on the same class, while the count and the
 * edits go straight to the host's selection. GetHostSelection lets one set reach the selection
 * inside another.
 */
#include "fieldstore/queries/selection_set.h"

#include "fieldstore/queries/query_preparation.h"
#include "fieldstore/queries/search_cursor.h"

namespace fieldstore {

namespace {

class SurveySelectionSet final : public com::Object<SurveySelectionSet, ISurveySelectionSet,
                                                    ISurveySelectionSetInternal, com::ReportsErrors<>> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(ISurveyClass* surveyClass, com::Ref<IHostSelectionSet> selection) {
    class_ = surveyClass;
    selection_ = std::move(selection);
    return S_OK;
  }

  HRESULT get_Count(int32_t* Count) override { return selection_->get_Count(Count); }
  HRESULT Add(int32_t ID) override { return selection_->Add(ID); }
  HRESULT get_Target(ISurveyClass** Class) override { return class_.CopyTo(Class); }
  HRESULT Remove(int32_t ID) override { return selection_->Remove(ID); }
  HRESULT AddList(int32_t Count, const int32_t* IDs) override { return selection_->AddList(Count, IDs); }
  HRESULT RemoveList(int32_t Count, const int32_t* IDs) override {
    return selection_->RemoveList(Count, IDs);
  }

  HRESULT Combine(ISurveySelectionSet* Other, HostSetOperation Operation,
                  ISurveySelectionSet** Result) override {
    if (!Result) return E_POINTER;
    *Result = nullptr;
    // The host's Combine takes a selection of its own, so the one inside `Other` is needed; a set
    // without the internal interface ends with E_UNEXPECTED.
    const auto other = com::Query<ISurveySelectionSetInternal>(Other);
    com::Ref<IHostSelectionSet> otherSelection, combined;
    int32_t classID = 0, otherClassID = 0;
    if (!other) return E_UNEXPECTED;
    RETURN_IF_FAILED(other->GetHostSelection(&otherClassID, otherSelection.Out()));
    RETURN_IF_FAILED(class_->get_ID(&classID));
    // An ID names an object only within its class: 7 in class 3 and 7 in class 5 are different
    // objects, so their sets can't be combined.
    if (classID != otherClassID) return E_INVALIDARG;
    RETURN_IF_FAILED(selection_->Combine(otherSelection, Operation, combined.Out()));
    return HandOut(class_, std::move(combined), Result);
  }

  HRESULT Search(ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling, IEnumSurveyObject** Objects) override {
    if (!Objects) return S_OK;
    *Objects = nullptr;
    com::Ref<ClassSearchCursor> cursor;
    // The filter goes to the cursor as it came, without the preparation that Select does in this
    // class.
    RETURN_IF_FAILED(
        com::Create(&cursor, class_.get(), Filter, Recycling != VARIANT_FALSE, selection_.get()));
    return cursor.CopyTo(Objects);
  }

  HRESULT Select(ISurveyObjectFilter* Filter, int32_t Type, int32_t Option, IHostWorkspace* Container,
                 ISurveySelectionSet** Selection) override {
    if (!Selection) return S_OK;
    *Selection = nullptr;
    com::Ref<IHostQueryFilter> query;
    com::Ref<IIDSet> keepAlive;
    com::Ref<IHostSelectionSet> selected;
    RETURN_IF_FAILED(PrepareSurveyClassQuery(class_, Filter, &query, &keepAlive));
    // `keepAlive` lasts until this call has returned, which is enough: the new selection holds IDs
    // and no longer needs the condition in `query`.
    RETURN_IF_FAILED(selection_->Select(query, Type, Option, Container, selected.Out()));
    return HandOut(class_, std::move(selected), Selection);
  }

  HRESULT GetHostSelection(int32_t* ClassID, IHostSelectionSet** Selection) override {
    RETURN_IF_FAILED(class_->get_ID(ClassID));
    return selection_.CopyTo(Selection);
  }

  static HRESULT HandOut(ISurveyClass* surveyClass, com::Ref<IHostSelectionSet> selection,
                         ISurveySelectionSet** out) {
    com::Ref<SurveySelectionSet> created;
    RETURN_IF_FAILED(com::Create(&created, surveyClass, std::move(selection)));
    return created.CopyTo(out);
  }

 private:
  com::Ref<ISurveyClass> class_;
  com::Ref<IHostSelectionSet> selection_;  // has the IDs that were found, so no condition lives on in it
};

}  // namespace

HRESULT SelectSurveyObjects(ISurveyClass* surveyClass, ISurveyObjectFilter* filter, int32_t type,
                            int32_t option, IHostWorkspace* container, ISurveySelectionSet** selection) {
  if (!selection) return E_POINTER;
  *selection = nullptr;
  const auto internal = com::Query<ISurveyClassInternal>(surveyClass);
  com::Ref<IHostQueryFilter> query;
  com::Ref<IIDSet> keepAlive;
  com::Ref<IHostSelectionSet> selected;
  // `internal` is tested first, as the second test calls through it. Both come before the filter
  // is prepared, so a class without a table costs no query.
  if (!internal || !internal->GetClassTable()) return E_UNEXPECTED;
  RETURN_IF_FAILED(PrepareSurveyClassQuery(surveyClass, filter, &query, &keepAlive));
  RETURN_IF_FAILED(internal->GetClassTable()->Select(query, type, option, container, selected.Out()));
  return SurveySelectionSet::HandOut(surveyClass, std::move(selected), selection);
}

}  // namespace fieldstore
