/*
 * Carries out what callers ask of an open dataset: it shares caches, makes objects that work on
 * the dataset, creates classes, surveys and folders, and counts or searches them. Most calls check
 * the out pointer, empty it, build the result in a local reference and hand it over as the last
 * step, so a failure leaves the caller with null. Creating a class is the long path: its arguments
 * are tried out first, then table and row are made in one edit operation, and only then does the
 * registry learn of it. System tables and time tags are reached through the dataset's internal
 * face.
 */
#include "com/answer.h"
#include "com/module.h"
#include "common/errors.h"
#include "common/identifiers.h"
#include "common/sql.h"
#include "fieldstore/classes/survey_class.h"
#include "fieldstore/dataset/dataset_cache.h"
#include "fieldstore/objects/object_cache.h"
#include "fieldstore/objects/object_sketch.h"
#include "fieldstore/objects/object_store.h"
#include "fieldstore/queries/id_set.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/surveys/dataset_enumerators.h"
#include "fieldstore/tables/failures.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_names.h"

namespace fieldstore {

// ---- caches, which the dataset only knows

HRESULT SurveyDataset::get_DatasetCache(IDatasetCache** DatasetCache) {
  RETURN_IF_FAILED(Check(DatasetCache));
  *DatasetCache = nullptr;
  // A cache that is still known is handed out again, so callers share one; a new one is made only
  // when there is none.
  com::Ref<fieldstore::DatasetCache> cache(datasetCache_.get());
  if (!cache) {
    RETURN_IF_FAILED(com::Create(&cache, this));
    datasetCache_.Set(cache);
  }
  return cache.CopyTo(DatasetCache);
}

HRESULT SurveyDataset::get_ObjectCache(IObjectCache** ObjectCache) {
  RETURN_IF_FAILED(Check(ObjectCache));
  *ObjectCache = nullptr;
  com::Ref<fieldstore::ObjectCache> cache(objectCache_.get());
  if (!cache) {
    RETURN_IF_FAILED(com::Create(&cache));
    // Init comes before Set, so a cache that failed to initialize is not remembered and the next
    // call starts afresh.
    RETURN_IF_FAILED(cache->Init(this, 100, 800));
    objectCache_.Set(cache);
  }
  return cache.CopyTo(ObjectCache);
}

// ---- new objects of the dataset

HRESULT SurveyDataset::StoreSurveyObjects(VARIANT_BOOL UseBuffering, IStoreSurveyObjects** Store) {
  RETURN_IF_FAILED(Check(Store));
  *Store = nullptr;
  com::Ref<SurveyObjectStore> store;
  // Compared with VARIANT_FALSE, so that 1 asks for buffering just as VARIANT_TRUE, which is -1,
  // does.
  RETURN_IF_FAILED(com::Create(&store, this, UseBuffering != VARIANT_FALSE));
  return store.CopyTo(Store);
}

HRESULT SurveyDataset::CreateIDSet(IIDSet** IDSet) {
  RETURN_IF_FAILED(Check(IDSet));
  *IDSet = nullptr;
  com::Ref<fieldstore::IDSet> ids;
  RETURN_IF_FAILED(com::Create(&ids));
  RETURN_IF_FAILED(ids->Init(&internal_));
  return ids.CopyTo(IDSet);
}

HRESULT SurveyDataset::CreateSketch(ISurveyObjectSketch** Sketch) {
  RETURN_IF_FAILED(Check(Sketch));
  *Sketch = nullptr;
  com::Ref<SurveyObjectSketch> sketch;
  RETURN_IF_FAILED(com::Create(&sketch, this));
  return sketch.CopyTo(Sketch);
}

// ---- survey classes

namespace {

// The queried reference is dropped at once; only whether there was one counts.
template <class TypeInterface>
bool Answers(IUnknown* object) {
  return static_cast<bool>(com::Query<TypeInterface>(object));
}

// Whether objects of the class id can stand for survey objects of the type.
HRESULT CheckObjectClass(const CLSID& clsid, voskSurveyObjectType type) {
  // With no class id there is nothing to try, so the type is not looked at here and the caller has
  // to check it.
  if (clsid == GUID_NULL) return S_OK;
  com::Ref<ISurveyObject> object;
  voskSurveyObjectType itsType;
  // Makes one object for trial, which ends with this function. An object without the internal
  // interface or with another type is an invalid argument; one that claims the right type but
  // lacks that type's interface gives E_NOINTERFACE.
  RETURN_IF_FAILED(com::CreateObject(clsid, &object));
  if (!Answers<ISurveyObjectInternal>(object)) return E_INVALIDARG;
  RETURN_IF_FAILED(object->get_SurveyObjectType(&itsType));
  if (itsType != type) return E_INVALIDARG;
  switch (type) {
    case voskSurveySOSurveyPoint:
      return Answers<ISurveyPoint>(object) ? S_OK : E_NOINTERFACE;
    case voskSurveySOSimpleMeasurement:
      return Answers<ISimpleMeasurement>(object) ? S_OK : E_NOINTERFACE;
    case voskSurveySOCompositeMeasurement:
      return Answers<ICompositeMeasurement>(object) ? S_OK : E_NOINTERFACE;
    case voskSurveySOCoordinate:
      return Answers<ICoordinate>(object) ? S_OK : E_NOINTERFACE;
    case voskSurveySOComputation:
      return Answers<IComputation>(object) ? S_OK : E_NOINTERFACE;
    // Reached when the object reports the type asked for, but the type is none of the five above.
    default:
      return E_UNEXPECTED;
  }
}

}  // namespace

HRESULT SurveyDataset::CreateSurveyClass(BSTR Name, voskSurveyObjectType SurveyObjectType,
                                         IHostIdentifier* ExtensionClsid, IHostIdentifier* ObjectClsid,
                                         IHostFields* Fields, IHostGeometryDef* GeometryDef,
                                         BSTR ConfigKeyword, IHostIdentifier* ModelID, ISurveyClass** Class) {
  RETURN_IF_FAILED(Check(Class));
  *Class = nullptr;
  return com::Guard([&]() -> HRESULT {
    // The name becomes a part of a table's.
    if (!IsValidTableName(workspace_, com::View(Name))) return E_SDB_INVALIDOBJECTNAME;
    // Names need to be unique within one dataset only, hence the SDID: the table of classes holds
    // the rows of other datasets too.
    com::Ref<IHostRow> row;
    RETURN_IF_FAILED(
        FindFirstRowWhere(internal_.GetSystemTable(table::SurveyClasses),
                          sql::And(sql::Equals(u"SDID", id_), sql::Equals(u"Name", com::View(Name))), &row));
    // A row with this name ends the call either way. The code tells the two cases apart: E_FAIL
    // when the class is open as an object, E_SDB_DUPLICATEOBJECTNAME when it is only stored.
    if (row) {
      int32_t id = 0;
      com::Ref<IUnknown> open;
      RETURN_IF_FAILED(ReadInteger(row, SurveyClassesField::ID, &id));
      RETURN_IF_FAILED(registries_.FindOpenObject(table::SurveyClasses, id, &open));
      return open ? E_FAIL : E_SDB_DUPLICATEOBJECTNAME;
    }
    const CLSID extensionClsid = common::GuidFromUID(ExtensionClsid);
    const CLSID objectClsid = common::GuidFromUID(ObjectClsid);
    // The extension is created only to learn, before anything is stored, that its class id works;
    // CreateNew gets the id, not this object.
    com::Ref<IUnknown> extension;
    if (extensionClsid != GUID_NULL) RETURN_IF_FAILED(com::CreateObject(extensionClsid, &extension));
    RETURN_IF_FAILED(CheckObjectClass(objectClsid, SurveyObjectType));

    // Needed although the type was compared above: without an object class id that check accepts
    // every type. A type of -1 with a null ObjectClsid gets as far as this line.
    if (SurveyObjectType < 0 || SurveyObjectType >= voskSurveySOAny) return E_UNEXPECTED;
    com::Ref<IHostSpatialReference> spatialReference;
    com::Ref<ISurveyClass> created;
    VARIANT_BOOL versioned = VARIANT_FALSE;
    RETURN_IF_FAILED(get_SpatialReference(spatialReference.Out()));
    RETURN_IF_FAILED(CreateSurveyClassObject(SurveyObjectType, &created));
    const com::Ref<ISurveyClassInternal> internal = created.As<ISurveyClassInternal>();
    if (!internal) return E_UNEXPECTED;
    // Failing to tell counts as not versioned. On a workspace without versions the question is
    // answered with E_FAIL, and that must not keep a class from being created.
    if (FAILED(versioning_.get_IsRegisteredAsVersioned(&versioned))) versioned = VARIANT_FALSE;

    // The table and its row in SDB_SurveyClasses come together or not at all.
    VARIANT_BOOL started = VARIANT_FALSE;
    int32_t id = 0;
    RETURN_IF_FAILED(internal_.BeginEditOperation(&started));
    HRESULT result = internal->CreateNew(this, Name, com::String(tablePrefix_).get(), Fields, objectClsid,
                                         extensionClsid, spatialReference, workspace_,
                                         com::String(name_.database).get(), com::String(name_.owner).get(),
                                         GeometryDef, ConfigKeyword, common::GuidFromUID(ModelID), versioned);
    // The ID is read while the operation is still open, so that a failure here takes the new table
    // and row back as well.
    if (SUCCEEDED(result)) result = created->get_ID(&id);
    if (SUCCEEDED(result)) result = internal_.EndEditOperation(started);
    // This also catches a failed EndEditOperation, which is then followed by an abort with the
    // same started flag.
    if (FAILED(result)) {
      internal_.AbortEditOperation(started);
      return result;
    }
    // The registry hears of the class only after the operation has ended, so it never lists one
    // that was taken back.
    RETURN_IF_FAILED(registries_.AddClass(id,
                                          {.name = std::u16string(com::View(Name)),
                                           .type = SurveyObjectType,
                                           .table = com::Ref(internal->GetClassTable())},
                                          created));
    return created.CopyTo(Class);
  });
}

// ---- surveys and folders

HRESULT ReportSurveyCreation(HRESULT result) {
  const auto report = [&](int textID) {
    return common::ReportErrorWithProgID(result, GUID_NULL, ISurveyDataset::iid, textID);
  };
  // Codes with a text of their own are reported with it; the rest go through the general report.
  switch (result) {
    case E_SDB_OBJECTDELETED:
      return report(IDS_DATASET_DELETED);
    case E_POINTER:
      return report(IDS_INVALID_POINTER);
    case E_SDB_DUPLICATEOBJECTNAME:
      return report(IDS_SURVEY_EXISTS);
    case E_SDB_INVALIDEXTENT:
      return report(IDS_INVALID_SURVEY_EXTENT);
    case E_SDB_INVALIDOBJECTNAME:
      return result;  // told already, with what is wrong with it
    case E_SDB_NODATUMTRANS:
      return report(IDS_NO_DATUM_TRANSFORMATION);
    case E_SDB_INVALIDSPATIALREF:
      return report(IDS_ONE_SYSTEM_UNKNOWN);
    default:
      return ReportComError(result, GUID_NULL, ISurveyDataset::iid);
  }
}

HRESULT SurveyDataset::CreateSurvey(BSTR Name, IHostSpatialReference* SpatialReference, IHostEnvelope* Extent,
                                    ISurvey** Survey) {
  // Clears what an earlier call left as error information, so that a caller doesn't take it for
  // the outcome of this one.
  com::SetErrorInfo(nullptr);
  com::Ref<ISurvey> survey;
  if (Survey) *Survey = nullptr;
  // The first two failures are worked out here and not returned early, so that they get their
  // texts from ReportSurveyCreation too. A deleted dataset goes first: with id_ at -1 and a null
  // Survey the answer is E_SDB_OBJECTDELETED.
  const HRESULT result =
      id_ < 0   ? E_SDB_OBJECTDELETED
      : !Survey ? E_POINTER
                : registries_.CreateSurveyRecord(-1, com::View(Name), SpatialReference, Extent, &survey);
  return FAILED(result) ? ReportSurveyCreation(result) : survey.CopyTo(Survey);
}

HRESULT SurveyDataset::CreateSurveyFolder(BSTR Name, ISurveyFolder** Folder) {
  RETURN_IF_FAILED(Check(Folder));
  *Folder = nullptr;
  com::Ref<ISurveyFolder> folder;
  RETURN_IF_FAILED(registries_.CreateFolder(-1, com::View(Name), &folder));
  return folder.CopyTo(Folder);
}

HRESULT SurveyDataset::SurveyCount(BSTR Where, int32_t* Count) {
  RETURN_IF_FAILED(Check(Count));
  // Needs no condition on the dataset, because each dataset has a table of surveys of its own;
  // compare the SDID in CreateSurveyClass.
  return CountRowsWhere(internal_.GetSystemTable(table::Surveys), com::View(Where), Count);
}

HRESULT SurveyDataset::SearchSurveys(BSTR Where, IEnumSurvey** Surveys) {
  RETURN_IF_FAILED(Check(Surveys));
  return EnumerateSurveys(this, com::View(Where), Surveys);
}

HRESULT SurveyDataset::SurveyFolderCount(BSTR Where, int32_t* Count) {
  RETURN_IF_FAILED(Check(Count));
  return CountRowsWhere(internal_.GetSystemTable(table::SurveyFolders), com::View(Where), Count);
}

HRESULT SurveyDataset::SearchSurveyFolders(BSTR Where, IEnumSurveyFolder** Folders) {
  RETURN_IF_FAILED(Check(Folders));
  return EnumerateFolders(this, com::View(Where), Folders);
}

// ---- numbers

HRESULT SurveyDataset::NextTimeTag(int32_t* TimeTag) {
  if (!TimeTag) return E_POINTER;
  *TimeTag = internal_.NextTimeTag();
  // A negative number means that none could be taken. It stays in TimeTag, so callers must go by
  // the result.
  return *TimeTag < 0 ? E_SDB_NOTIMESTAMP : S_OK;
}

HRESULT SurveyDataset::get_ID(int32_t* ID) { return com::Answer(id_, ID); }

}  // namespace fieldstore
