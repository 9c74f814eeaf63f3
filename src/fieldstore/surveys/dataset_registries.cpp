/*
 * Finds the classes, folders and surveys of a dataset through its system tables and keeps track of
 * which of them are open. A folder or survey wanted by index, ID or name is searched for as a row,
 * and `ObjectFromRow` turns that row into the object already open under its ID or opens and enters
 * a new one. The maps of open objects hold no references, while the maps of class data are filled
 * together by `Load`. `FollowOthers` compares a stored mark with the current one and reads open
 * folders and surveys again when they differ.
 */
#include "fieldstore/surveys/dataset_registries.h"

#include "com/module.h"
#include "com/stream.h"
#include "common/errors.h"
#include "common/objects/database_failure.h"
#include "common/objects/others_mark.h"
#include "common/sql.h"
#include "fieldstore/classes/survey_class.h"
#include "fieldstore/relations/role_domain.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/surveys/dataset_enumerators.h"
#include "fieldstore/surveys/survey.h"
#include "fieldstore/surveys/survey_folder.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

namespace {

// Drops the parent from a search. -1 has no such role in `In`: it is compared with the stored
// parent like an ordinary folder ID.
constexpr int32_t kAnywhere = -2;
// Stored in `othersMark_` in place of a real mark, so that the comparison in `FollowOthers` fails
// and the next call reads again.
constexpr int64_t kUnread = -1;

// The condition shared by searches, counts and enumerators, so that they agree on what a parent
// contains. Parent 5 gives "parent equals 5" joined with `Existing()`; `kAnywhere` gives
// `Existing()` alone.
template <class Item>
std::u16string In(int32_t parent) {
  const std::u16string existing = Items<Item>::Existing();
  return parent == kAnywhere ? existing : sql::And(sql::Equals(Items<Item>::kParent, parent), existing);
}

}  // namespace

DatasetRegistries::DatasetRegistries(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

// ---- what is known of classes

HRESULT DatasetRegistries::Load() {
  // All three reads go into local maps, and the members are replaced only after the last one has
  // succeeded. `LoadClasses` also looks into the old `classes_` while it fills the new map, so the
  // old one must stay in place until then.
  return com::Guard([&]() -> HRESULT {
    std::map<int32_t, ClassEntry> classes;
    std::map<std::pair<int32_t, int32_t>, com::Ref<IRoleDomain>> relations;
    std::map<int32_t, com::Ref<IUnitbase>> references;
    RETURN_IF_FAILED(LoadClasses(&classes));
    RETURN_IF_FAILED(LoadClassRelations(&relations));
    RETURN_IF_FAILED(LoadScalarReferences(&references));
    classes_ = std::move(classes);
    classRelations_ = std::move(relations);
    scalarReferences_ = std::move(references);
    return S_OK;
  });
}

// Reads each open object again from its row, or detaches it when the row is gone. The first
// failure ends the loop, and the objects after it keep their earlier state.
template <class Own, class Item>
HRESULT DatasetRegistries::ReadOpen(const std::map<int32_t, com::Borrowed<Item>>& open,
                                    HRESULT (Own::*read)(SurveyDataset*, IHostRow*)) {
  // Counted references also keep every object alive until the loop is over, which the borrowed
  // pointers in `open` would not do.
  std::vector<std::pair<int32_t, com::Ref<Own>>> items;  // those that end leave `open`
  // The cast holds because `ObjectFromRow` and the two create methods enter only `SurveyFolder`
  // and `Survey` objects in these maps.
  for (const auto& [id, item] : open) items.emplace_back(id, static_cast<Own*>(item.get()));
  for (const auto& [id, item] : items) {
    com::Ref<IHostRow> row;
    RETURN_IF_FAILED(FindFirstRowWhere(dataset_.internal().GetSystemTable(Items<Item>::kTable),
                                       sql::Equals(Items<Item>::kID, id), &row));
    if (row) {
      RETURN_IF_FAILED((item.get()->*read)(&dataset_, row));
    } else {
      item->Detach();
    }
  }
  return S_OK;
}

HRESULT DatasetRegistries::LoadOpen() {
  // Taken before the rows are read. If others change something during the read, the current mark
  // then differs from this one and the next `FollowOthers` reads again; a mark taken afterwards
  // would hide that change.
  const int64_t mark = common::OthersMark(dataset_.workspace());
  const HRESULT result = com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(ReadOpen(openFolders_, &SurveyFolder::InitFromRow));
    return ReadOpen(openSurveys_, &Survey::OpenFromRow);
  });
  // Only a failure that may pass later forces another read. After any other result the mark counts
  // as seen, so the same state isn't read over and over.
  othersMark_ = common::MayBeReadLater(result) ? kUnread : mark;
  return result;
}

HRESULT DatasetRegistries::FollowOthers() {
  if (othersMark_ == common::OthersMark(dataset_.workspace())) return S_OK;
  const HRESULT result = LoadOpen();
  // Other failures of `LoadOpen` are not passed on, so a single unreadable row doesn't block a
  // caller who only wants to be up to date.
  return common::MayBeReadLater(result) ? result : S_OK;
}

HRESULT DatasetRegistries::LoadClasses(std::map<int32_t, ClassEntry>* classes) {
  IHostTable* const rows = dataset_.internal().GetSystemTable(table::SurveyClasses);
  return ForEachRowWhere(rows, sql::Equals(u"SDID", dataset_.id()), [&](IHostRow* row) -> HRESULT {
    int32_t id = 0, type = 0;
    ClassEntry entry;
    RETURN_IF_FAILED(ReadInteger(row, SurveyClassesField::ID, &id));
    RETURN_IF_FAILED(ReadInteger(row, SurveyClassesField::SOType, &type));
    RETURN_IF_FAILED(ReadText(row, SurveyClassesField::Name, &entry.name));
    // One row with a type outside 0 to `voskSurveySOAny` - 1 fails the whole read, and `Load` then
    // keeps the earlier maps.
    if (type < 0 || type >= voskSurveySOAny) return E_UNEXPECTED;
    entry.type = static_cast<voskSurveyObjectType>(type);
    // Carries over a class table that is already open, since the new entry would otherwise start
    // with a null table after each `Load`.
    if (const auto known = classes_.find(id); known != classes_.end()) entry.table = known->second.table;
    classes->emplace(id, std::move(entry));
    return S_OK;
  });
}

HRESULT DatasetRegistries::LoadClassRelations(
    std::map<std::pair<int32_t, int32_t>, com::Ref<IRoleDomain>>* relations) {
  IHostTable* const rows = dataset_.internal().GetSystemTable(table::SCConn);
  return ForEachRowWhere(rows, sql::Equals(u"SDID", dataset_.id()), [&](IHostRow* row) -> HRESULT {
    int32_t owner = 0, owned = 0;
    com::Variant stored;
    com::Ref<IRoleDomain> roleDomain;
    RETURN_IF_FAILED(ReadInteger(row, SCConnField::OrigID, &owner));
    RETURN_IF_FAILED(ReadInteger(row, SCConnField::DestID, &owned));
    RETURN_IF_FAILED(row->get_Value(SCConnField::RoleDomain, stored.Out()));
    // A value without a stream is no error: the relation is still entered, with a null role
    // domain. The key is the pair of owner and owned, so (3, 8) and (8, 3) are different
    // relations.
    if (const com::Ref<IStream> stream = stored.Object<IStream>()) {
      com::Ref<StoredRoleDomain> roles;
      RETURN_IF_FAILED(com::Create(&roles));
      RETURN_IF_FAILED(roles->Load(stream));
      roleDomain = roles;
    }
    relations->emplace(std::pair(owner, owned), std::move(roleDomain));
    return S_OK;
  });
}

HRESULT DatasetRegistries::LoadScalarReferences(std::map<int32_t, com::Ref<IUnitbase>>* references) {
  com::Ref<IUnitbaseEnvironment> units;
  IHostTable* const rows = dataset_.internal().GetSystemTable(table::ScalarRefs);
  // The empty condition takes every row of the table; unlike classes and relations, these rows are
  // not chosen by dataset ID.
  return ForEachRowWhere(rows, {}, [&](IHostRow* row) -> HRESULT {
    int32_t id = 0;
    com::Variant text;
    com::Ref<IUnitbase> reference;
    RETURN_IF_FAILED(ReadInteger(row, ScalarRefsField::RID, &id));
    RETURN_IF_FAILED(row->get_Value(ScalarRefsField::SRText, text.Out()));
    if (text.vt != VT_BSTR) return E_UNEXPECTED;
    // Created at the first row and shared by the following ones, so an empty table needs no units
    // environment at all.
    if (!units) RETURN_IF_FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &units));
    RETURN_IF_FAILED(units->CreateUnitbaseFromWKT(text.bstrVal, reference.Out()));
    references->emplace(id, std::move(reference));
    return S_OK;
  });
}

// ---- open objects

HRESULT DatasetRegistries::FindOpenObject(int32_t Table, int32_t id, com::Ref<IUnknown>* object) {
  // Works on any of the three maps. An ID that isn't open gives null and S_OK; only an unknown
  // table is an error.
  const auto find = [&](const auto& open) {
    const auto found = open.find(id);
    *object = found == open.end() ? nullptr : com::Ref<IUnknown>(found->second.get());
    return S_OK;
  };
  switch (Table) {
    case table::SurveyClasses:
      return find(openClasses_);
    case table::SurveyFolders:
      return find(openFolders_);
    case table::Surveys:
      return find(openSurveys_);
    default:
      return E_INVALIDARG;
  }
}

void DatasetRegistries::Forget(int32_t Table, int32_t id, IUnknown* object) {
  const auto forget = [&](auto& open) {
    const auto found = open.find(id);
    // The ID may meanwhile belong to a newer object, whose entry must survive the end of the older
    // one. Addresses are compared, so the caller has to pass the `IUnknown` base of the same
    // interface that the map holds.
    if (found != open.end() && static_cast<IUnknown*>(found->second.get()) == object) open.erase(found);
  };
  if (Table == table::SurveyClasses) forget(openClasses_);
  if (Table == table::SurveyFolders) forget(openFolders_);
  if (Table == table::Surveys) forget(openSurveys_);
}

// The result holds counted references, so the caller can go through it even if objects end and
// leave the maps meanwhile.
std::vector<com::Ref<IUnknown>> DatasetRegistries::OpenObjects() const {
  std::vector<com::Ref<IUnknown>> objects;
  for (const auto& [id, surveyClass] : openClasses_) objects.emplace_back(surveyClass.get());
  for (const auto& [id, folder] : openFolders_) objects.emplace_back(folder.get());
  for (const auto& [id, survey] : openSurveys_) objects.emplace_back(survey.get());
  return objects;
}

void DatasetRegistries::Clear() {
  openClasses_.clear();
  openFolders_.clear();
  openSurveys_.clear();
  classes_.clear();
  classRelations_.clear();
}

// Opens at most what the row names: an open class or survey is returned as it is, an open folder
// is first read again from the row.
HRESULT DatasetRegistries::ObjectFromRow(int32_t Table, IHostRow* row, com::Ref<IUnknown>* object) {
  object->Reset();
  int32_t id = 0;
  // Field 0 has to be the ID in all three tables, so a row passed in must include it at that
  // position.
  RETURN_IF_FAILED(ReadInteger(row, 0, &id));
  RETURN_IF_FAILED(FindOpenObject(Table, id, object));
  if (*object && Table == table::SurveyFolders)  // others may have renamed it
    return static_cast<SurveyFolder*>(openFolders_[id].get())->InitFromRow(&dataset_, row);
  if (*object) return S_OK;
  return com::Guard([&]() -> HRESULT {
    if (Table == table::SurveyClasses) {
      int32_t type = 0;
      if (!classes_.contains(id)) RETURN_IF_FAILED(Load());  // another process made it
      RETURN_IF_FAILED(ReadInteger(row, SurveyClassesField::SOType, &type));
      com::Ref<ISurveyClass> opened;
      RETURN_IF_FAILED(CreateSurveyClassObject(static_cast<voskSurveyObjectType>(type), &opened));
      const com::Ref<ISurveyClassInternal> internal = opened.As<ISurveyClassInternal>();
      IHostTable* classTable = nullptr;
      const HRESULT found = dataset_.internal().OpenClassTable(id, &classTable);
      // Keeps a passing database failure recognizable to callers. Other failures to open the table
      // end as E_UNEXPECTED below, because `classTable` is then null.
      if (common::MayBeReadLater(found)) return found;
      if (!internal || !classTable) return E_UNEXPECTED;
      openClasses_[id] = opened.get();  // its extension may ask for it
      if (const HRESULT result = internal->OpenFromRow(&dataset_, row, classTable); FAILED(result)) {
        // The entry holds no reference, and `opened` releases the object on return. Without this
        // the map would keep a pointer to an object that has ended.
        openClasses_.erase(id);
        return result;
      }
      *object = opened;
    } else if (Table == table::SurveyFolders) {
      com::Ref<SurveyFolder> opened;
      RETURN_IF_FAILED(com::Create(&opened));
      RETURN_IF_FAILED(opened->InitFromRow(&dataset_, row));
      // Entered only after the row was read, so a failure above leaves nothing to undo.
      openFolders_[id] = opened.get();
      *object = com::Ref<ISurveyFolder>(opened);
    } else {
      com::Ref<Survey> opened;
      RETURN_IF_FAILED(com::Create(&opened));
      RETURN_IF_FAILED(opened->OpenFromRow(&dataset_, row));
      // Entered before the extensions load, so that one asking for this ID gets this survey and
      // doesn't open a second. Failures of extensions that wouldn't pass later are ignored, and
      // the survey is handed out.
      openSurveys_[id] = opened.get();
      const HRESULT result = opened->LoadSurveyExtensions();
      if (common::MayBeReadLater(result)) return result;  // it would go on with other corrections
      *object = com::Ref<ISurvey>(opened);
    }
    return S_OK;
  });
}

// ---- folders and surveys

template <class Item>
HRESULT DatasetRegistries::ItemFromRow(IHostRow* row, com::Ref<Item>* item) {
  com::Ref<IUnknown> object;
  // A null row leaves `object` null and gives S_OK, which is how `ItemByName` says that nothing
  // was found.
  if (row) RETURN_IF_FAILED(ObjectFromRow(Items<Item>::kTable, row, &object));
  *item = object.template As<Item>();
  return S_OK;
}

// Walks the rows from the start, so the cost grows with the index, and the position is simply the
// order in which the cursor delivers rows.
template <class Item>
HRESULT DatasetRegistries::ItemByIndex(int32_t parent, int32_t index, com::Ref<Item>* item) {
  item->Reset();
  if (index < 0) return E_INVALIDARG;
  com::Ref<IHostCursor> rows;
  RETURN_IF_FAILED(SearchRowsWhere(dataset_.internal().GetSystemTable(Items<Item>::kTable), In<Item>(parent),
                                   false, &rows));
  com::Ref<IHostRow> row;
  // Index 2 reads three rows and keeps the third. If there are only two, the third read gives no
  // row and the index is refused.
  for (int32_t i = 0; i <= index; ++i) {
    RETURN_IF_FAILED(rows->NextRow(row.Out()));
    if (!row) return E_INVALIDARG;
  }
  return ItemFromRow(row, item);
}

// An open object is returned without a search only when any parent will do; otherwise the row is
// needed for its stored parent. An ID without a row gives null and S_OK.
template <class Item>
HRESULT DatasetRegistries::ItemByID(int32_t parent, int32_t id, com::Ref<Item>* item) {
  item->Reset();
  com::Ref<IHostRow> row;
  com::Ref<IUnknown> open;
  RETURN_IF_FAILED(FindOpenObject(Items<Item>::kTable, id, &open));
  if (open && parent == kAnywhere) {
    *item = open.template As<Item>();
    return S_OK;
  }
  RETURN_IF_FAILED(FindFirstRowWhere(dataset_.internal().GetSystemTable(Items<Item>::kTable),
                                     sql::Equals(Items<Item>::kID, id), &row));
  if (!row) return S_OK;
  int32_t itsParent = 0;
  RETURN_IF_FAILED(ReadInteger(row, Items<Item>::kParentField, &itsParent));
  // With parent 3 asked for and 7 stored, the result depends on whether the object is open: null
  // with S_OK if it is, E_INVALIDARG if not.
  if (parent != kAnywhere && parent != itsParent) return open ? S_OK : E_INVALIDARG;
  return ItemFromRow(row, item);
}

// Takes the first match. `CreateFolder` compares names only within one parent, so with `kAnywhere`
// several folders can fit and the one found first is returned.
template <class Item>
HRESULT DatasetRegistries::ItemByName(int32_t parent, std::u16string_view name, com::Ref<Item>* item) {
  item->Reset();
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(FindFirstRowWhere(dataset_.internal().GetSystemTable(Items<Item>::kTable),
                                     sql::And(In<Item>(parent), sql::Equals(Items<Item>::kName, name)),
                                     &row));
  return ItemFromRow(row, item);
}

// Uses the same condition as `ItemByIndex`, so indexes from 0 to count - 1 are valid as long as
// the table doesn't change in between.
template <class Item>
HRESULT DatasetRegistries::CountItems(int32_t parent, int32_t* count) {
  return CountRowsWhere(dataset_.internal().GetSystemTable(Items<Item>::kTable), In<Item>(parent), count);
}

// The type of the out parameter selects the template for folders or surveys. The counts have no
// such parameter and must name the interface.
HRESULT DatasetRegistries::FolderByIndex(int32_t parent, int32_t index, com::Ref<ISurveyFolder>* folder) {
  return ItemByIndex(parent, index, folder);
}
HRESULT DatasetRegistries::FolderByID(int32_t parent, int32_t id, com::Ref<ISurveyFolder>* folder) {
  return ItemByID(parent, id, folder);
}
HRESULT DatasetRegistries::FolderByName(int32_t parent, std::u16string_view name,
                                        com::Ref<ISurveyFolder>* folder) {
  return ItemByName(parent, name, folder);
}
HRESULT DatasetRegistries::FolderCount(int32_t parent, int32_t* count) {
  return CountItems<ISurveyFolder>(parent, count);
}
HRESULT DatasetRegistries::FolderEnumerator(int32_t parent, IEnumSurveyFolder** folders) {
  return EnumerateFolders(&dataset_, In<ISurveyFolder>(parent), folders);
}

HRESULT DatasetRegistries::SurveyByIndex(int32_t parent, int32_t index, com::Ref<ISurvey>* survey) {
  return ItemByIndex(parent, index, survey);
}
HRESULT DatasetRegistries::SurveyByID(int32_t parent, int32_t id, com::Ref<ISurvey>* survey) {
  return ItemByID(parent, id, survey);
}
HRESULT DatasetRegistries::SurveyByName(int32_t parent, std::u16string_view name, com::Ref<ISurvey>* survey) {
  return ItemByName(parent, name, survey);
}
HRESULT DatasetRegistries::SurveyCount(int32_t parent, int32_t* count) {
  return CountItems<ISurvey>(parent, count);
}
HRESULT DatasetRegistries::SurveyEnumerator(int32_t parent, IEnumSurvey** surveys) {
  return EnumerateSurveys(&dataset_, In<ISurvey>(parent), surveys);
}

HRESULT ReportMissingFolder() {
  return common::ReportErrorWithProgID(E_SDB_OBJECTDELETED, GUID_NULL, ISurveyFolder::iid,
                                       IDS_FOLDER_DELETED);
}

HRESULT DatasetRegistries::CheckParent(int32_t parent) {
  int32_t count = 0;
  // Negative parents name no folder row, so they pass without a search.
  if (parent < 0) return S_OK;
  RETURN_IF_FAILED(CountRowsWhere(dataset_.internal().GetSystemTable(table::SurveyFolders),
                                  sql::Equals(u"ObjectID", parent), &count));
  return count > 0 ? S_OK : ReportMissingFolder();
}

HRESULT DatasetRegistries::CreateFolder(int32_t parent, std::u16string_view name,
                                        com::Ref<ISurveyFolder>* folder) {
  folder->Reset();
  RETURN_IF_FAILED(CheckParent(parent));
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(FindFirstRowWhere(dataset_.internal().GetSystemTable(table::SurveyFolders),
                                     sql::And(In<ISurveyFolder>(parent), sql::Equals(u"Name", name)), &row));
  if (row) {
    int32_t id = 0;
    com::Ref<IUnknown> open;
    RETURN_IF_FAILED(ReadInteger(row, voskSurveyFolderSFID, &id));
    RETURN_IF_FAILED(FindOpenObject(table::SurveyFolders, id, &open));
    // A taken name is reported in two ways: E_FAIL when that folder is open here,
    // E_SDB_DUPLICATEOBJECTNAME when it is only stored.
    return open ? E_FAIL : E_SDB_DUPLICATEOBJECTNAME;
  }
  com::Ref<SurveyFolder> created;
  RETURN_IF_FAILED(com::Create(&created));
  RETURN_IF_FAILED(created->InitNew(&dataset_, name, parent));
  int32_t id = 0;
  RETURN_IF_FAILED(created->get_ID(&id));
  return com::Guard([&] {
    // Has to come before the move, which leaves `created` empty.
    openFolders_[id] = created.get();
    *folder = std::move(created);
  });
}

// Names of surveys are unique in the whole dataset.
HRESULT DatasetRegistries::CreateSurveyRecord(int32_t parent, std::u16string_view name,
                                              IHostSpatialReference* spatialReference, IHostEnvelope* extent,
                                              com::Ref<ISurvey>* survey) {
  survey->Reset();
  RETURN_IF_FAILED(CheckParent(parent));
  com::Ref<IHostRow> row;
  // `kAnywhere` makes the name count across all folders, whereas `CreateFolder` searches only the
  // given parent.
  RETURN_IF_FAILED(FindFirstRowWhere(dataset_.internal().GetSystemTable(table::Surveys),
                                     sql::And(In<ISurvey>(kAnywhere), sql::Equals(u"SDB_Name", name)), &row));
  if (row) return E_SDB_DUPLICATEOBJECTNAME;
  com::Ref<Survey> created;
  RETURN_IF_FAILED(com::Create(&created));
  RETURN_IF_FAILED(created->CreateNew(&dataset_, spatialReference, extent, name, parent));
  int32_t id = 0;
  RETURN_IF_FAILED(created->get_ID(&id));
  return com::Guard([&] {
    openSurveys_[id] = created.get();
    created->LoadSurveyExtensions();
    *survey = std::move(created);
  });
}

HRESULT DatasetRegistries::AddClass(int32_t id, const ClassEntry& entry, ISurveyClass* surveyClass) {
  return com::Guard([&] {
    classes_.insert_or_assign(id, entry);
    openClasses_.insert_or_assign(id, surveyClass);
  });
}

// ---- for classes, folders and surveys

void DatasetRegistries::DropClass(int32_t id) {
  openClasses_.erase(id);
  classes_.erase(id);
  // The class can stand on either side of a relation: dropping 4 removes (4, 9) and (2, 4) but
  // keeps (2, 9).
  std::erase_if(classRelations_, [&](const auto& relation) {
    return relation.first.first == id || relation.first.second == id;
  });
}

HRESULT DatasetRegistries::ForgetSurvey(int32_t SurveyID) {
  openSurveys_.erase(SurveyID);
  return S_OK;
}

HRESULT DatasetRegistries::LookupSurvey(int32_t ParentFolderID, int32_t SurveyID, ISurvey** Survey) {
  if (!Survey) return E_POINTER;
  *Survey = nullptr;
  com::Ref<ISurvey> survey;
  RETURN_IF_FAILED(SurveyByID(kAnywhere, SurveyID, &survey));
  int32_t parent = ParentFolderID;
  // The parent comes from the survey object, not from a row. If no survey is found, `parent` still
  // equals `ParentFolderID` and the caller gets null; a survey found in folder 7 when 3 was asked
  // for gives E_INVALIDARG.
  if (survey && ParentFolderID != kAnywhere) RETURN_IF_FAILED(survey->get_ParentFolderID(&parent));
  return parent == ParentFolderID ? survey.CopyTo(Survey) : E_INVALIDARG;
}

}  // namespace fieldstore
