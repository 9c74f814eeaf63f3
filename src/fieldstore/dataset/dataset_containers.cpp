/*
 * Finds a dataset's classes, surveys and points for clients, and keeps the limits for relations
 * held in memory. Check turns down calls on a deleted dataset and missing out pointers. Classes
 * come from rows of a system table, which the registries turn into objects; points take one step
 * more, from the unique ID to a pair of class and object ID and then to the object. An unknown
 * index or point ID gives E_INVALIDARG, but a class that isn't found by ID or name gives S_OK with
 * null.
 */
#include "fieldstore/dataset/dataset_containers.h"

#include "common/identifiers.h"
#include "common/objects/database_failure.h"
#include "common/sql.h"
#include "fieldstore/relations/internal_enumerators.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/surveys/dataset_enumerators.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

namespace {

constexpr int32_t kTop = -1, kAnywhere = -2;

// Points that are fetched as they are asked for, some at a time.
class PointEnumerator final : public com::Object<PointEnumerator, IEnumSurveyObject> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(SurveyDataset* dataset, std::vector<IDPair> points) {
    dataset_ = com::Ref(dataset);
    points_ = std::move(points);
    return S_OK;
  }

  HRESULT Next(ISurveyObject** Object) override {
    if (!Object) return E_POINTER;
    *Object = nullptr;
    // Goes round again because a page may give no object at all, which isn't yet the end of the
    // points. With 120 points, pages of 50, 50 and 20 are read, and `next_` stands at 50, 100 and
    // 120 before S_FALSE follows.
    for (;;) {
      if (page_) {
        // A page at its end may succeed with null, so the object and not the answer tells whether
        // to go on.
        RETURN_IF_FAILED(page_->Next(Object));
        if (*Object) return S_OK;
      }
      if (next_ == points_.size()) return S_FALSE;
      RETURN_IF_FAILED(com::Guard([&] { return ReadPage(); }));
    }
  }

  HRESULT Reset() override {
    // The page has to go too, or the rest of it would come before the first point.
    page_.Reset();
    next_ = 0;
    return S_OK;
  }

 private:
  HRESULT ReadPage() {
    constexpr std::size_t kPage = 50;
    com::Ref<IDPairList> ids;
    RETURN_IF_FAILED(com::Create(&ids));
    RETURN_IF_FAILED(com::Create(&page_));
    // Next calls this only while points are left, so a page takes at least one and the loop there
    // comes to an end. In each pair the object ID is first and the class ID second.
    for (std::size_t i = 0; i < kPage && next_ < points_.size(); ++i, ++next_)
      ids->Insert(points_[next_].first, points_[next_].second);
    return dataset_->internal().FetchObjects(ids, page_);
  }

  com::Ref<SurveyDataset> dataset_;
  std::vector<IDPair> points_;
  std::size_t next_ = 0;
  com::Ref<SurveyObjectMap> page_;
};

}  // namespace

DatasetContainers::DatasetContainers(SurveyDataset& dataset)
    : ItemContainer(dataset.Unknown()), dataset_(dataset) {}

HRESULT DatasetContainers::Check(const void* out) const {
  // `out` is only compared with null, so methods without an out pointer pass `this`. A deleted
  // dataset is reported first, even if the pointer is null too.
  return dataset_.id() < 0 ? E_SDB_OBJECTDELETED : out ? S_OK : E_POINTER;
}

// ---- classes

std::u16string DatasetContainers::ClassesWhere(voskSurveyObjectType type) const {
  const std::u16string own = sql::Equals(u"SDID", dataset_.id());
  // get_SurveyClass and get_SurveyClassCount share this condition, so that valid indexes run from
  // 0 to the count less one.
  return type == voskSurveySOAny ? own : sql::And(own, sql::Equals(u"SOType", type));
}

HRESULT DatasetContainers::get_SurveyClass(voskSurveyObjectType Type, int32_t Index,
                                           ISurveyClass** SurveyClass) {
  RETURN_IF_FAILED(Check(SurveyClass));
  *SurveyClass = nullptr;
  if (Index < 0) return E_INVALIDARG;
  com::Ref<IHostCursor> rows;
  RETURN_IF_FAILED(SearchRowsWhere(dataset_.internal().GetSystemTable(table::SurveyClasses),
                                   ClassesWhere(Type), false, &rows));
  com::Ref<IHostRow> row;
  // The index is found by walking: index 2 takes three steps and keeps the third row. Running out
  // of rows before that means that the index is too high.
  for (int32_t i = 0; i <= Index; ++i) {
    RETURN_IF_FAILED(rows->NextRow(row.Out()));
    if (!row) return E_INVALIDARG;
  }
  com::Ref<IUnknown> object;
  RETURN_IF_FAILED(dataset_.registries().ObjectFromRow(table::SurveyClasses, row, &object));
  return object.As<ISurveyClass>().CopyTo(SurveyClass);
}

namespace {

HRESULT ClassWhere(SurveyDataset& dataset, std::u16string_view where, ISurveyClass** surveyClass) {
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(FindFirstRowWhere(dataset.internal().GetSystemTable(table::SurveyClasses),
                                     sql::And(sql::Equals(u"SDID", dataset.id()), where), &row));
  // No such class is no error here. The out pointer isn't touched, so callers must have set it to
  // null.
  if (!row) return S_OK;
  com::Ref<IUnknown> object;
  RETURN_IF_FAILED(dataset.registries().ObjectFromRow(table::SurveyClasses, row, &object));
  return object.As<ISurveyClass>().CopyTo(surveyClass);
}

}  // namespace

HRESULT DatasetContainers::get_SurveyClassByID(int32_t ID, ISurveyClass** SurveyClassByID) {
  RETURN_IF_FAILED(Check(SurveyClassByID));
  *SurveyClassByID = nullptr;
  com::Ref<IUnknown> open;
  RETURN_IF_FAILED(dataset_.registries().FindOpenObject(table::SurveyClasses, ID, &open));
  if (open) return open.As<ISurveyClass>().CopyTo(SurveyClassByID);
  return ClassWhere(dataset_, sql::Equals(u"ID", ID), SurveyClassByID);
}

HRESULT DatasetContainers::get_SurveyClassByName(BSTR Name, ISurveyClass** SurveyClassByName) {
  RETURN_IF_FAILED(Check(SurveyClassByName));
  *SurveyClassByName = nullptr;
  return ClassWhere(dataset_, sql::Equals(u"Name", com::View(Name)), SurveyClassByName);
}

HRESULT DatasetContainers::get_SurveyClassCount(voskSurveyObjectType Type, int32_t* SurveyClassCount) {
  RETURN_IF_FAILED(Check(SurveyClassCount));
  return CountRowsWhere(dataset_.internal().GetSystemTable(table::SurveyClasses), ClassesWhere(Type),
                        SurveyClassCount);
}

HRESULT DatasetContainers::get_SurveyClasses(voskSurveyObjectType Type, IEnumSurveyClass** SurveyClasses) {
  RETURN_IF_FAILED(Check(SurveyClasses));
  return EnumerateClasses(&dataset_, ClassesWhere(Type), SurveyClasses);
}

// ---- folders and surveys at the top

HRESULT DatasetContainers::Open(const void* out, DatasetRegistries** registries, int32_t* id) {
  *registries = &dataset_.registries();
  *id = kTop;
  // Both values are filled in even when the check fails, so the caller has to look at the answer
  // before using them.
  return Check(out);
}

HRESULT DatasetContainers::get_SystemFields(IHostFields** SystemFields) {
  RETURN_IF_FAILED(Check(SystemFields));
  return dataset_.folderSchema().get_SystemFields(SystemFields);
}

HRESULT DatasetContainers::FindSystemField(int32_t Field, int32_t* Index) {
  RETURN_IF_FAILED(Check(Index));
  return dataset_.folderSchema().FindSystemField(Field, Index);
}

// In any folder.
HRESULT DatasetContainers::get_SurveyByID(int32_t ID, ISurvey** SurveyByID) {
  RETURN_IF_FAILED(Check(SurveyByID));
  com::Ref<ISurvey> survey;
  RETURN_IF_FAILED(dataset_.registries().SurveyByID(kAnywhere, ID, &survey));
  return survey.CopyTo(SurveyByID);
}

HRESULT DatasetContainers::get_SurveySchema(ISchema** SurveySchema) {
  RETURN_IF_FAILED(Check(SurveySchema));
  *SurveySchema = nullptr;
  // The namespace is needed because the parameter of the same name hides the class. While
  // `schema_` still has a schema, callers get that one and no second is made.
  com::Ref<fieldstore::SurveySchema> schema(schema_.get());
  if (!schema) {
    RETURN_IF_FAILED(com::Create(&schema, &dataset_));
    schema_.Set(schema);
  }
  return schema.CopyTo(SurveySchema);
}

HRESULT DatasetContainers::RegisterSurveyExtension(IHostIdentifier* ExtClsid) {
  RETURN_IF_FAILED(Check(this));
  return ExtClsid ? dataset_.surveyExtensions().Register(common::GuidFromUID(ExtClsid)) : E_INVALIDARG;
}

HRESULT DatasetContainers::UnRegisterSurveyExtension(IHostIdentifier*) { return E_NOTIMPL; }

// ---- points by their unique ID

HRESULT DatasetContainers::get_Point(int32_t UniqueID, ISurveyPoint** Point) {
  RETURN_IF_FAILED(Check(Point));
  *Point = nullptr;
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(FindFirstRowWhere(dataset_.internal().GetSystemTable(table::SPID),
                                     sql::Equals(u"UniqueID", UniqueID), &row));
  if (!row) return E_INVALIDARG;
  int32_t classID = 0, objectID = 0;
  RETURN_IF_FAILED(ReadInteger(row, SPIDField::ClassID, &classID));
  RETURN_IF_FAILED(ReadInteger(row, SPIDField::ObjectID, &objectID));
  com::Ref<ISurveyObject> object;
  const HRESULT read = dataset_.internal().GetObject(objectID, classID, object.Out());
  // Such a failure doesn't tell whether the point exists, so it is passed on and not turned into
  // E_INVALIDARG as below.
  if (common::MayBeReadLater(read)) return read;
  if (FAILED(read) || !object) return E_INVALIDARG;  // older versions left rows of deleted points
  const com::Ref<ISurveyPoint> point = object.As<ISurveyPoint>();
  return point ? point.CopyTo(Point) : E_NOINTERFACE;
}

HRESULT DatasetContainers::get_Points(IUnknown* UniqueIDs, VARIANT_BOOL Recycling,
                                      IEnumSurveyObject** Points) {
  RETURN_IF_FAILED(Check(Points));
  *Points = nullptr;
  com::Ref<IIDSet> ids = com::Query<IIDSet>(UniqueIDs);
  // Anything that isn't a set of IDs has to be an enumerator. Its IDs are put into a set first, up
  // to the end or the first negative one.
  if (!ids) {
    const com::Ref<IHostEnumIDs> list = com::Query<IHostEnumIDs>(UniqueIDs);
    if (!list) return E_INVALIDARG;
    RETURN_IF_FAILED(dataset_.CreateIDSet(ids.Out()));
    for (int32_t id; list->Next(&id) == S_OK && id >= 0;) RETURN_IF_FAILED(ids->AddID(id, nullptr));
  }
  com::String in;
  RETURN_IF_FAILED(ids->get_QueryString(800, in.Out()));
  // For an empty set `Points` stays null although the answer is S_OK.
  if (in.empty()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    std::vector<IDPair> points;
    const auto note = [&](IHostRow* row) {
      IDPair& point = points.emplace_back();
      RETURN_IF_FAILED(ReadInteger(row, SPIDField::ObjectID, &point.first));
      return ReadInteger(row, SPIDField::ClassID, &point.second);
    };
    // Only the ID pairs are read here; the enumerator fetches the objects page by page. The points
    // follow the rows as the table gives them, not the IDs as passed in, and an ID without a row
    // is left out without an error.
    RETURN_IF_FAILED(
        ForEachRowWhere(dataset_.internal().GetSystemTable(table::SPID), sql::InList(u"UniqueID", in), note));
    com::Ref<PointEnumerator> enumerator;
    RETURN_IF_FAILED(com::Create(&enumerator, &dataset_, std::move(points)));
    return enumerator.CopyTo(Points);
  });
}

// ---- relations kept in memory

HRESULT DatasetContainers::put_NetworkPageSize(int32_t NetworkPageSize) {
  RETURN_IF_FAILED(Check(this));
  // The threshold must not exceed the page size. To go from 1000 and 500 to 400 and 200, set the
  // threshold first, since 400 < 500 would be refused here; to go back up, set the page size
  // first.
  if (NetworkPageSize < 1 || NetworkPageSize < releaseThreshold_) return E_INVALIDARG;
  pageSize_ = NetworkPageSize;
  // A negative threshold means that none was set, as its setter refuses such values. The graph
  // then gets the page size together with the first threshold.
  if (releaseThreshold_ >= 0) dataset_.graph().SetLimits(pageSize_, releaseThreshold_);
  return S_OK;
}

HRESULT DatasetContainers::get_NetworkPageSize(int32_t* NetworkPageSize) {
  RETURN_IF_FAILED(Check(NetworkPageSize));
  *NetworkPageSize = pageSize_;
  return S_OK;
}

HRESULT DatasetContainers::put_NetworkReleaseThreshold(int32_t NetworkReleaseThreshold) {
  RETURN_IF_FAILED(Check(this));
  if (NetworkReleaseThreshold < 0 || NetworkReleaseThreshold > pageSize_) return E_INVALIDARG;
  releaseThreshold_ = NetworkReleaseThreshold;
  dataset_.graph().SetLimits(pageSize_, releaseThreshold_);
  return S_OK;
}

HRESULT DatasetContainers::get_NetworkReleaseThreshold(int32_t* NetworkReleaseThreshold) {
  RETURN_IF_FAILED(Check(NetworkReleaseThreshold));
  *NetworkReleaseThreshold = releaseThreshold_;
  return S_OK;
}

HRESULT DatasetContainers::Compact() { return Check(this); }

}  // namespace fieldstore
