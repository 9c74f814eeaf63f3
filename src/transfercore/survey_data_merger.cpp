/*
 * Collects survey objects of one class and one survey and stores them together. AddObject fills
 * the entries; Merge first lets KeyMatching replace new objects by stored ones with the same key,
 * then stores the rest and, if wanted, updates the matched ones. After that the getters return the
 * stored objects under the IDs that AddObject gave out. Objects that are repeated or can't be
 * stored don't stop the merge but go to the log, if there is one. Progress runs to 15 per cent
 * while matching and to 90 while storing.
 */
#include "transfercore/survey_data_merger.h"

#include "common/editing/edit_bracket.h"
#include "common/points/points_in_bounds.h"
#include "idl/fieldstore_private.h"
#include "idl/host_geometry.h"
#include "os/numbers.h"
#include "os/resources.h"
#include "transfercore/resource_ids.h"

namespace transfercore {
namespace {

// Objects of a merge have been compared with all others already.
class WithoutKeyCheck {
 public:
  // A class without the internal interface gives null here, and then nothing is switched.
  explicit WithoutKeyCheck(ISurveyClass* surveyClass)
      : class_(com::Query<ISurveyClassInternal>(surveyClass)) {
    if (class_) class_->SetSkipKeyCheck(VARIANT_TRUE);
  }
  // Runs on every way out of the scope, exceptions included, so the class doesn't stay without its
  // check.
  ~WithoutKeyCheck() {
    if (class_) class_->SetSkipKeyCheck(VARIANT_FALSE);
  }
  WithoutKeyCheck(const WithoutKeyCheck&) = delete;
  WithoutKeyCheck& operator=(const WithoutKeyCheck&) = delete;

 private:
  com::Ref<ISurveyClassInternal> class_;
};

// The first interface that answers decides, so the order of the tests matters for an object with
// several of them. Others get an empty text.
std::u16string_view KindOf(ISurveyObject* object) {
  if (com::Query<ICompositeMeasurement>(object)) return u" - CompositeMeasurement";
  if (com::Query<ISimpleMeasurement>(object)) return u" - SimpleMeasurement";
  if (com::Query<IComputation>(object)) return u" - Computation";
  if (com::Query<ICoordinate>(object)) return u" - Coordinate";
  return com::Query<ISurveyPoint>(object) ? u" - SurveyPoint" : u"";
}

}  // namespace

HRESULT SurveyDataMerger::get_SurveyClass(ISurveyClass** SurveyClass) {
  if (!SurveyClass) return E_INVALIDARG;
  *SurveyClass = nullptr;
  return class_ ? class_.CopyTo(SurveyClass) : E_FAIL;
}

HRESULT SurveyDataMerger::get_Count(int32_t* Count) {
  if (!Count) return E_INVALIDARG;
  *Count = static_cast<int32_t>(entries_.size());
  return S_OK;
}

HRESULT SurveyDataMerger::get_LogFile(ILogFile** LogFile) {
  if (!LogFile) return E_INVALIDARG;
  *LogFile = nullptr;
  return log_ ? log_.CopyTo(LogFile) : E_FAIL;
}

HRESULT SurveyDataMerger::AddObject(ISurveyObject* Object, int32_t* ID) {
  if (!Object || !ID) return E_INVALIDARG;
  *ID = 0;
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<ISurvey> survey;
  RETURN_IF_FAILED(Object->get_SurveyClass(surveyClass.Out()));
  RETURN_IF_FAILED(Object->get_Survey(survey.Out()));
  // The first object sets class and survey for the whole merge; a later one that differs in either
  // is refused with E_FAIL and ID 0.
  if (!class_) {
    class_ = surveyClass;
    survey_ = survey;
  }
  if (!com::SameObject(class_, surveyClass) || !com::SameObject(survey_, survey)) return E_FAIL;
  return com::Guard([&] {
    entries_.push_back({.object = com::Ref(Object)});
    *ID = static_cast<int32_t>(entries_.size());
  });
}

HRESULT SurveyDataMerger::GetObjectByIndex(int32_t Index, ISurveyObject** Object) {
  if (!Object || Index < 0 || static_cast<std::size_t>(Index) >= entries_.size()) return E_INVALIDARG;
  return entries_[Index].object.CopyTo(Object);
}

HRESULT SurveyDataMerger::GetObjectByID(int32_t ID, ISurveyObject** Object) {
  if (!Object) return E_INVALIDARG;
  *Object = nullptr;
  // IDs start at 1 and are places in the list: ID 3 is index 2.
  return ID < 1 || static_cast<std::size_t>(ID) > entries_.size() ? E_FAIL : GetObjectByIndex(ID - 1, Object);
}

HRESULT SurveyDataMerger::Merge(VARIANT_BOOL UpdateExisting, VARIANT_BOOL ManageGeometry,
                                IHostCancelTracker* CancelTracker) {
  if (!CancelTracker) return E_INVALIDARG;
  if (entries_.empty()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    common::Progress progress(CancelTracker);
    com::Ref<ISurveyDataset> dataset;
    com::Ref<IStoreSurveyObjects> store;
    com::Ref<ISurveyObjectSketch> sketch;
    if (FAILED(class_->get_SurveyDataset(dataset.Out())) || !dataset) return E_FAIL;
    if (FAILED(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out())) || !store) return E_UNEXPECTED;
    if (FAILED(dataset->CreateSketch(sketch.Out())) || !sketch) return E_FAIL;
    // Matching has to come before storing, which tells new objects from stored ones by the
    // `matched` mark it leaves.
    RETURN_IF_FAILED(KeyMatching(class_, survey_, &entries_, UpdateExisting != VARIANT_FALSE).Run(&progress));

    HRESULT result = S_OK;
    {
      // The key check is off just for this block, which covers the flush and the update of the
      // matched objects as well.
      const WithoutKeyCheck without(class_);
      result = StoreEntries(UpdateExisting != VARIANT_FALSE, ManageGeometry != VARIANT_FALSE, &progress,
                            store, sketch);
      // Flushes even after a failure, so that what was handed to the store before it is written
      // out. The earlier error is the one that is returned.
      const HRESULT flushed = store->Flush();
      if (SUCCEEDED(result) && FAILED(flushed)) result = flushed;
      std::vector<com::Ref<ISurveyObject>> known;
      for (const MergeEntry& entry : entries_) {
        if (entry.matched) known.push_back(entry.object);
      }
      const HRESULT updated = common::UpdateInBounds(sketch, known);
      // Compared with S_OK and not by FAILED, because S_FALSE counts as success and has to be
      // carried on: it becomes the out-of-bounds error at the end.
      if (SUCCEEDED(result) && updated != S_OK) result = updated;
    }
    RETURN_IF_FAILED(result);
    progress.Show(100);
    return result == S_FALSE ? HOST_E_COORDINATES_OUT_OF_BOUNDS : S_OK;
  });
}

// S_FALSE: some are outside the dataset's bounds, but stored.
HRESULT SurveyDataMerger::StoreEntries(bool update, bool manageGeometry, common::Progress* progress,
                                       IStoreSurveyObjects* store, ISurveyObjectSketch* sketch) {
  constexpr std::size_t kFrom = 15, kTo = 90;  // per cent of all
  HRESULT result = S_OK;
  const auto add = [&](std::size_t i) -> HRESULT {
    const MergeEntry& entry = entries_[i];
    RETURN_IF_FAILED(progress->GoOn());
    // Integer arithmetic: entry 50 of 100 shows 15 + 75 * 50 / 100 = 52.
    progress->Show(static_cast<int>(kFrom + (kTo - kFrom) * i / entries_.size()));
    if (!entry.object) return E_FAIL;
    if (!entry.matched) {
      // Being out of bounds is noted in `result` and the loop goes on; returning it here would
      // keep the other entries from being stored.
      if (StoreNew(entry, i, manageGeometry, store) == HOST_E_COORDINATES_OUT_OF_BOUNDS) result = S_FALSE;
    } else if (update) {
      // Without `update` the sketch would store them, too.
      if (FAILED(entry.object->Store()) || FAILED(sketch->AddObject(entry.object))) return E_FAIL;
    }
    return S_OK;
  };
  com::Ref<IHostWorkspace> workspace;
  RETURN_IF_FAILED(survey_->GetWorkspace(workspace.Out()));
  RETURN_IF_FAILED(common::StoreTogether(workspace, entries_.size(), add));
  return result;
}

// The result is that of making the shape: an object that can't be stored is told to the log.
HRESULT SurveyDataMerger::StoreNew(const MergeEntry& entry, std::size_t place, bool manageGeometry,
                                   IStoreSurveyObjects* store) {
  HRESULT managed = S_OK;
  // The entry before it with the same key stands for both. The key check is off during the merge,
  // so this test is what keeps the second one out.
  if (entry.repeated) {
    Report(entry.object, place);
    return S_OK;
  }
  // Coordinates and shape are made before the object is stored, so that they are stored with it.
  if (const auto point = entry.object.As<ISurveyPoint>()) point->ManageCoordinates(nullptr);
  if (manageGeometry) {
    if (const auto shape = entry.object.As<IGraphicsObject>()) managed = shape->ManageGeometry(nullptr);
  }
  if (FAILED(store->Store(entry.object))) Report(entry.object, place);
  return managed;
}

void SurveyDataMerger::Report(ISurveyObject* object, std::size_t place) {
  if (!log_) return;
  // The heading is written once, before the first error.
  if (errors_++ == 0) {
    log_->WriteMessage(com::String(u"Survey Object Merge Failure:\n\r").get(), voskSurveyLFMError);
  }
  com::String alias, values;
  // Stays -1 if the object gives no ID; the line then says that creating it failed.
  int32_t id = -1;
  class_->get_AliasName(alias.Out());
  object->get_ID(&id);
  std::u16string line(KindOf(object));
  // `place` counts from 0, so the object that AddObject gave ID 5 is logged as #[4].
  line += u'(' + alias.str() + u"): #[" + os::Digits(place) + u"] ";
  line += id == -1 ? u"There was an error creating this SurveyObject ::  " : u"::  ";
  if (const auto inside = com::Query<ISurveyObjectInternal>(object)) inside->DumpValues(values.Out());
  log_->WriteMessage(com::String(line + values.str()).get(), voskSurveyLFMError);
}

// The text is a general one from the resources, while the single objects are named in the log.
// Without errors it is null.
HRESULT SurveyDataMerger::GetErrorInfo(int32_t* pErrorCount, BSTR* ErrorInfo) {
  if (!pErrorCount || !ErrorInfo) return E_POINTER;
  *pErrorCount = errors_;
  *ErrorInfo = nullptr;
  return errors_ == 0 ? S_OK : com::CopyText(os::Text(IDS_MERGE_ERRORS), ErrorInfo);
}

}  // namespace transfercore
