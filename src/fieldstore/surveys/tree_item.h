// What surveys and folders have in common: both are items in the tree of a dataset, a row of its table each,
// and datasets of the host. Their values are read and written at once.
#pragma once

#include <functional>

#include "com/errors.h"
#include "com/module.h"
#include "common/errors.h"
#include "common/sql.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/folder_paths.h"
#include "fieldstore/tables/metadata.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_names.h"
#include "os/text.h"

namespace fieldstore {

// What sets them apart.
template <class Item>
struct Items;

// With no column here that marks a folder as deleted, Existing() is empty and sets no limit; code
// that joins it to other conditions has to cope with an empty one.
template <>
struct Items<ISurveyFolder> {
  using Name = ISurveyFolderName;
  static constexpr const CLSID& kNameClsid = CLSID_SurveyFolderName;
  static constexpr int kCategory = IDS_SURVEY_FOLDER;
  static constexpr int32_t kTable = table::SurveyFolders;
  static constexpr int32_t kNameField = voskSurveyFolderSFName;
  static constexpr int32_t kParentField = voskSurveyFolderSFParentFolderID;
  static constexpr int32_t kMetadataField = voskSurveyFolderSFCount;  // behind the published ones
  static constexpr std::u16string_view kID = u"ObjectID", kParent = u"PFID", kName = u"Name";
  static std::u16string Existing() { return {}; }
};

// The table also has a place for surveys that are marked as deleted: Existing() admits just the
// rows whose SDB_IsDeleted is 0. The column names differ from the folders' too, so shared code has
// to take them from here.
template <>
struct Items<ISurvey> {
  using Name = ISurveyName;
  static constexpr const CLSID& kNameClsid = CLSID_SurveyName;
  static constexpr int kCategory = IDS_SURVEY;
  static constexpr int32_t kTable = table::Surveys;
  static constexpr int32_t kNameField = voskSurveySFName;
  static constexpr int32_t kParentField = voskSurveySFParentFolderID;
  static constexpr int32_t kMetadataField = voskSurveySFMetadata;
  static constexpr std::u16string_view kID = u"SDB_OID", kParent = u"SDB_PFID", kName = u"SDB_Name";
  static std::u16string Existing() { return sql::Equals(u"SDB_IsDeleted", 0); }
};

// Base of both kinds of item; Self is the final class, and Items<Item> supplies table, fields and
// texts. Name and browse name are kept in memory, while parent and metadata are read from the row
// at each call. A negative id_ marks an item that is gone, and dataset_ may be null in some
// members but not in others. CanDelete() and IsDeleted() are called through this and have to come
// from Self or its interfaces.
template <class Self, class Item, class... More>
class TreeItem : public com::Object<Self, Item, More...> {
 public:
  static constexpr bool kAggregatable = false;

  // Answers from memory without looking at id_, so an item still tells its last name after
  // Detach().
  HRESULT GetName(BSTR* Name) override { return com::CopyText(name_, Name); }
  HRESULT GetFullName(IHostName** FullName) override {
    RETURN_IF_FAILED(Check(FullName));
    *FullName = nullptr;
    return com::Guard([&] { return MakeName(FullName); });
  }
  HRESULT GetBrowseName(BSTR* BrowseName) override { return com::CopyText(browseName_, BrowseName); }
  // Changes this object alone: the browse name isn't written to the row.
  HRESULT SetBrowseName(BSTR BrowseName) override {
    if (id_ < 0) return E_SDB_OBJECTDELETED;
    return com::Guard([&] { browseName_ = com::View(BrowseName); });
  }
  HRESULT GetCategory(BSTR* Category) override {
    return com::Guard([&] {
      // Works without a dataset, too: the text is then formatted for a null workspace.
      IHostWorkspace* const workspace = dataset_ ? dataset_->workspace() : nullptr;
      return com::CopyText(FormatWorkspaceMessage(workspace, Items<Item>::kCategory), Category);
    });
  }
  HRESULT GetWorkspace(IHostWorkspace** Workspace) override {
    RETURN_IF_FAILED(Check(Workspace));
    return dataset_->GetWorkspace(Workspace);
  }
  // Success with a null pointer means that there is no property set, so a caller has to test the
  // pointer as well as the result.
  HRESULT GetPropertySet(IHostPropertySet** PropertySet) override {
    RETURN_IF_FAILED(Check(PropertySet));
    *PropertySet = nullptr;
    return S_OK;
  }
  HRESULT CanCopy(VARIANT_BOOL* CanCopy) override {
    RETURN_IF_FAILED(Check(CanCopy));
    *CanCopy = VARIANT_FALSE;
    return S_OK;
  }
  HRESULT Copy(BSTR, IHostWorkspace*, IHostDataset**) override {
    return id_ < 0 ? E_SDB_OBJECTDELETED : E_FAIL;
  }
  // An item can be renamed exactly when it can be deleted; the checks of id_ and of the pointer
  // are left to CanDelete().
  HRESULT CanRename(VARIANT_BOOL* CanRename) override { return this->CanDelete(CanRename); }

  HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) override {
    RETURN_IF_FAILED(Check(SurveyDataset));
    return dataset_.CopyTo(SurveyDataset);
  }
  HRESULT get_ID(int32_t* ID) override {
    RETURN_IF_FAILED(Check(ID));
    *ID = id_;
    return S_OK;
  }
  HRESULT get_ParentFolderID(int32_t* ParentFolderID) override {
    RETURN_IF_FAILED(Check(ParentFolderID));
    *ParentFolderID = -1;
    com::Variant value;
    RETURN_IF_FAILED(ReadValue(Items<Item>::kParentField, value.Out()));
    // A value of any other type, such as a database null, leaves -1, which stands for the top. A
    // stored 12 gives 12, a null gives -1, both with S_OK.
    if (value.vt == VT_I4) *ParentFolderID = value.lVal;
    return S_OK;
  }
  HRESULT get_ParentFolder(ISurveyFolder** ParentFolder) override {
    RETURN_IF_FAILED(Check(ParentFolder));
    *ParentFolder = nullptr;
    int32_t parent = -1;
    RETURN_IF_FAILED(get_ParentFolderID(&parent));
    // S_FALSE tells the top of the tree from a failure. It passes RETURN_IF_FAILED, so MakeName()
    // goes on with a null parent.
    if (parent == -1) return S_FALSE;
    com::Ref<ISurveyFolder> folder;
    RETURN_IF_FAILED(dataset_->registries().FolderByID(-2, parent, &folder));
    return folder.CopyTo(ParentFolder);
  }

  HRESULT get_Metadata(IHostMetadataDocument** Document) override {
    if (!Document) return E_POINTER;
    *Document = nullptr;
    com::Variant blob;
    RETURN_IF_FAILED(ReadValue(Items<Item>::kMetadataField, blob.Out()));
    return LoadMetadata(blob, Document);
  }
  HRESULT put_Metadata(IHostMetadataDocument* Document) override {
    com::Variant blob;
    // The document is turned into a blob first; if that fails, the row keeps its old metadata.
    RETURN_IF_FAILED(SaveMetadata(Document, &blob));
    return WriteValue(Items<Item>::kMetadataField, blob);
  }
  HRESULT Synchronize(int32_t Action, int32_t Interval) override {
    return SynchronizeMetadata(this->Unknown(), Action, Interval);
  }

  // These are members of ISurveyInternal, too.
  HRESULT Detach() {  // the item no longer exists
    // The registries are told the ID of the item to forget, so this has to come before id_ is
    // reset. The name and the dataset stay as they are.
    if (dataset_) dataset_->registries().Forget(Items<Item>::kTable, id_, static_cast<Item*>(this));
    id_ = -1;
    return S_OK;
  }
  HRESULT ReadValue(int32_t Field, VARIANT* Value) {
    if (!Value) return E_POINTER;
    if (!dataset_) return E_UNEXPECTED;
    // Read into a local first, so that a failure leaves *Value alone. On success *Value is
    // overwritten without being cleared: the caller has to pass a variant that owns nothing, and
    // owns the content afterwards.
    com::Variant value;
    RETURN_IF_FAILED(ReadRowValue(Table(), Field, OwnRow(), &value));
    *Value = value.Detach();
    return S_OK;
  }
  // Writes to the row alone. Whoever stores a new name this way has to set name_ as well, since
  // GetName() doesn't read the row.
  HRESULT WriteValue(int32_t Field, VARIANT Value) {
    return ChangeRow([&](IHostRow* row) { return row->put_Value(Field, Value); });
  }

 protected:
  // What most members begin with: the item exists, and there is a place for the answer.
  HRESULT Check(const void* out) const { return id_ < 0 ? E_SDB_OBJECTDELETED : out ? S_OK : E_POINTER; }

  // Needs a dataset; ReadValue() and ChangeRow() test dataset_ before they get here.
  IHostTable* Table() const { return dataset_->internal().GetSystemTable(Items<Item>::kTable); }
  // Before an item gets a name; one that it has already stays, whatever it is.
  static HRESULT CheckName(std::u16string_view name) {
    // The limit is the width of the column in the table's definition, whose fields are indexed by
    // field number. It applies to the name as given, since trimming serves the test for blanks
    // alone: if the width were 10, nine letters and two spaces would be too long.
    const auto longest =
        static_cast<std::size_t>(SystemTable(Items<Item>::kTable).fields[Items<Item>::kNameField].width);
    const bool isBlank = os::Trim(name).empty();
    if (!isBlank && name.size() <= longest) return S_OK;
    // Both cases give the same error code; what tells them apart is the message.
    return common::ReportErrorWithProgID(E_SDB_INVALIDOBJECTNAME, GUID_NULL, Item::iid,
                                         isBlank ? IDS_INVALID_SURVEY_NAME : IDS_NAME_TOO_LONG);
  }

  // Item 7 is found by SDB_OID 7 among the surveys, but by ObjectID 7 among the folders.
  std::u16string OwnRow() const { return sql::Equals(Items<Item>::kID, id_); }
  HRESULT ChangeRow(const std::function<HRESULT(IHostRow*)>& change) {
    return dataset_ ? ChangeRowWhere(dataset_->workspace(), Table(), OwnRow(), change) : E_UNEXPECTED;
  }

  // The ID to store for a new parent, -1 for the top. A folder of another dataset: E_INVALIDARG.
  HRESULT ParentID(ISurveyFolder* folder, int32_t* id) const {
    *id = -1;
    if (!folder) return S_OK;
    com::Ref<ISurveyDataset> owner;
    RETURN_IF_FAILED(folder->get_SurveyDataset(owner.Out()));
    // An ID means something within its own dataset's table alone; the same number could belong to
    // an unrelated folder here.
    if (owner.get() != dataset_.get()) return E_INVALIDARG;
    RETURN_IF_FAILED(folder->get_ID(id));
    // By now *id holds the folder's ID, even if this check turns it down, so callers have to go by
    // the result before they store it.
    return dataset_->registries().CheckParent(*id);
  }

  com::Ref<SurveyDataset> dataset_;
  int32_t id_ = -1;  // -1: it doesn't exist
  std::u16string name_, browseName_;

 private:
  // The light object that names it.
  HRESULT MakeName(IHostName** fullName) {
    // Built in a local reference and handed over at the end: if a step fails, the caller gets no
    // half-filled name.
    com::Ref<IHostName> name, owner;
    RETURN_IF_FAILED(com::CreateObject(Items<Item>::kNameClsid, &name));
    // The same object has to offer both interfaces, one for what all datasets have and one for the
    // tree. As() gives null for one that is missing.
    const auto datasetName = name.As<IHostDatasetName>();
    const auto itemName = name.As<typename Items<Item>::Name>();
    if (!datasetName || !itemName) return E_UNEXPECTED;
    com::String category;
    RETURN_IF_FAILED(GetCategory(category.Out()));
    RETURN_IF_FAILED(name->put_NameString(com::String(name_).get()));
    RETURN_IF_FAILED(datasetName->put_Name(com::String(name_).get()));
    RETURN_IF_FAILED(datasetName->put_Category(category.get()));
    RETURN_IF_FAILED(dataset_->GetFullName(owner.Out()));
    RETURN_IF_FAILED(itemName->putref_SurveyDatasetName(owner.As<ISurveyDatasetName>()));
    com::Ref<ISurveyFolder> parent;
    std::u16string path;
    // The parent is read from the row now, so the path matches where the item is at this moment.
    // At the top there is no parent, and the path isn't set.
    RETURN_IF_FAILED(get_ParentFolder(parent.Out()));
    RETURN_IF_FAILED(GetFolderPath(parent, &path));
    if (parent) RETURN_IF_FAILED(itemName->put_Path(com::String(path).get()));
    VARIANT_BOOL deleted = VARIANT_FALSE;
    RETURN_IF_FAILED(this->IsDeleted(&deleted));
    RETURN_IF_FAILED(itemName->put_IsDeleted(deleted));
    return name.CopyTo(fullName);
  }
};

}  // namespace fieldstore
