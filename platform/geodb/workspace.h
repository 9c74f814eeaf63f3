// A workspace: an open file, its tables, its extensions and its edit session. One live object per file.
#pragma once

#include "com/object.h"
#include "geodb/data_table.h"
#include "geodb/sql_syntax.h"
#include "geodb/workspace_state.h"
#include "idl/host_edit_transaction.h"
#include "idl/host_edited_rows.h"
#include "idl/host_others_changes.h"
#include "idl/host_workspace.h"

namespace geodb {

class PropertySet;

// Leads from an interface pointer back to the C++ object behind it. An object that some other code
// implements doesn't answer to this interface, so the query tells whether a workspace is one of
// ours before Self is used.
struct IWorkspaceInside : IUnknown {
  using Base = IUnknown;
  // Identifies the implementation and not just a set of methods: no other class may answer to it,
  // or Self would be trusted to give a Workspace where there is none.
  static constexpr GUID iid = "{E2F5B6A3-7F52-4B61-9C0E-6F5C0B8D3E21}"_guid;
  virtual Workspace* Self() = 0;
};

// Get one through Open or Of, not by creating it directly, or a state could end up with two
// workspaces. What must survive the object, such as the database and the open tables, is in the
// shared state; what ends with it, such as the extensions, is in its own fields.
class Workspace final
    : public com::Object<Workspace, IHostWorkspace, IHostFeatureWorkspace, IHostWorkspaceEditOperation,
                         IHostWorkspaceEdit, IHostWorkspaceEdit2, IHostWorkspaceExtensions,
                         IHostWorkspaceDomains, IHostVersionedWorkspace, IHostVersion, IHostVersionEdit,
                         IHostVersionedTables, IHostOthersChanges, IHostEditTransaction, IHostEditCheck,
                         SqlSyntax, IWorkspaceInside> {
 public:
  // The live object for a file, or a new one. `user` is a name for the locks of a server workspace; empty:
  // the one under which the process runs.
  static HRESULT Open(const std::string& path, const std::string& user, com::Ref<Workspace>* workspace);
  // The live object of tables that are still open, or a new one.
  static HRESULT Of(const StateRef& state, com::Ref<Workspace>* workspace);

  // Called once, by com::Create. `state` must already have its database, because the session's
  // callbacks are set here.
  HRESULT FinalConstruct(const StateRef& state);
  void FinalRelease();
  // Says whether an interface may be had from this object at all, although the class derives from
  // it.
  bool Answers(const GUID& iid) const;
  // Adds no reference, so the caller has to hold on to the interface it came from.
  Workspace* Self() override { return this; }
  const StateRef& state() const { return state_; }
  // The database is reached through the shared state, so even const methods can change it. The
  // reference holds as long as somebody keeps the state.
  Database& database() const { return *state_->database; }
  // Decides whether names have three parts, whether version interfaces are offered and what the
  // connection properties say.
  bool isServer() const { return database().kind() == FileKind::kShared; }

  // The event's parameters and the values are deduced separately, so a value may convert on the
  // call: Create passes a DataTable pointer where the event takes an interface. Extensions without
  // the notify interface are passed over, and what the others return is ignored, so none of them
  // can stop the operation.
  template <class... Parameters, class... Values>
  void TellOfDataset(HRESULT (IHostWorkspaceExtensionNotify::*event)(Parameters...), Values... values) {
    for (const Extension& extension : extensions_) {
      if (const auto notify = extension.object.As<IHostWorkspaceExtensionNotify>())
        (notify.get()->*event)(values...);
    }
  }
  // The tables that extensions keep for themselves, or don't want listed.
  std::vector<std::string> HiddenTables(HostDatasetType type) const;

  // IHostWorkspace
  HRESULT get_ConnectionProperties(IHostPropertySet** Properties) override;
  HRESULT get_PathName(BSTR* PathName) override;
  HRESULT get_WorkspaceFactory(IHostWorkspaceFactory** Factory) override;
  HRESULT get_DatasetNames(HostDatasetType Type, IHostEnumDatasetName** Names) override;
  HRESULT get_FullName(IHostName** Name) override;
  HRESULT get_Type(HostWorkspaceType* Type) override;
  HRESULT get_Datasets(HostDatasetType Type, IHostEnumDataset** Datasets) override;
  HRESULT ExecuteSQL(BSTR Statement) override;

  // IHostFeatureWorkspace
  HRESULT OpenTable(BSTR Name, IHostTable** Table) override;
  HRESULT OpenFeatureClass(BSTR Name, IHostFeatureClass** Class) override;
  HRESULT CreateTable(BSTR Name, IHostFields* Fields, IHostIdentifier* RowClass, IHostIdentifier* Extension,
                      BSTR Keyword, IHostObjectClass** Table) override;
  HRESULT CreateFeatureClass(BSTR Name, IHostFields* Fields, IHostIdentifier* RowClass,
                             IHostIdentifier* Extension, int32_t FeatureType, BSTR ShapeFieldName,
                             BSTR Keyword, IHostObjectClass** Class) override;
  HRESULT CreateQueryDef(IHostQueryDef** QueryDef) override;

  // IHostWorkspaceDomains
  HRESULT AddDomain(IHostDomainKind* Domain, int32_t* ID) override;
  HRESULT get_DomainByName(BSTR Name, IHostDomainKind** Domain) override;
  HRESULT get_DomainCount(int32_t* Count) override;
  HRESULT get_Domain(int32_t Index, IHostDomainKind** Domain) override;

  // IHostWorkspaceExtensions
  HRESULT FindExtension(IHostIdentifier* Clsid, IUnknown** Extension) override;

  // IHostOthersChanges
  HRESULT get_Mark(int64_t* Mark) override;

  // ---- workspace_editing.cpp: IHostEditTransaction, IHostWorkspaceEditOperation, IHostWorkspaceEdit,
  // IHostWorkspaceEdit2, IHostEditCheck
  HRESULT StartEditTransaction() override;
  HRESULT EndEditTransaction() override;
  HRESULT InTransaction(VARIANT_BOOL* InTransaction) override;
  HRESULT StartTransaction() override;
  HRESULT CommitTransaction() override;
  HRESULT AbortTransaction() override;
  HRESULT IsBeingEdited(VARIANT_BOOL* IsBeingEdited) override;
  HRESULT StartEditing(VARIANT_BOOL WithUndoRedo) override;
  HRESULT StopEditing(VARIANT_BOOL Save) override;
  HRESULT StartEditOperation() override;
  HRESULT StopEditOperation() override;
  HRESULT AbortEditOperation() override;
  HRESULT UndoEditOperation() override;
  HRESULT RedoEditOperation() override;
  HRESULT HasEdits(VARIANT_BOOL* HasEdits) override;
  HRESULT HasUndos(VARIANT_BOOL* HasUndos) override;
  HRESULT HasRedos(VARIANT_BOOL* HasRedos) override;
  HRESULT IsInEditOperation(VARIANT_BOOL* InOperation) override;
  HRESULT get_UndoCount(int32_t* Count) override;
  HRESULT CheckEdits() override;

  // IHostVersionedWorkspace, IHostVersion, IHostVersionEdit, IHostVersionedTables
  HRESULT get_DefaultVersionName(BSTR* Name) override;
  HRESULT get_IsDefault(VARIANT_BOOL* IsDefault) override;
  HRESULT get_ParentName(BSTR* Name) override;
  HRESULT get_VersionName(BSTR* Name) override;
  HRESULT put_VersionName(BSTR Name) override;
  HRESULT get_Description(BSTR* Description) override;
  HRESULT Reconcile(BSTR VersionName, VARIANT_BOOL* Conflicts) override;
  HRESULT get_HasVersionedTables(VARIANT_BOOL* Has) override;
  HRESULT IsRegisteredAsVersioned(IHostName* TableName, VARIANT_BOOL* IsRegistered) override;

 private:
  // The class id is kept beside the object because FindExtension searches by it. An entry stands
  // for an extension whose Init succeeded and that is owed a Shutdown.
  struct Extension {
    CLSID clsid;
    com::Ref<IHostWorkspaceExtension> object;
  };
  HRESULT LoadExtensions();
  void TellSave();
  // Also called by the database session, through its takenBack callback.
  void TellAborted();
  template <class... Parameters, class... Values>
  void Tell(HRESULT (IHostWorkspaceExtensionSchema::*event)(Parameters...), Values... values);
  // Throws when there is no such table and returns other failures, so it belongs inside Run.
  HRESULT OpenData(BSTR name, com::Ref<DataTable>* table);
  // Does the work of CreateTable and CreateFeatureClass; `features` makes a shape field
  // compulsory, and `shapeField` may be empty.
  HRESULT Create(BSTR name, IHostFields* fields, IHostIdentifier* rowClass, BSTR keyword, bool features,
                 std::string_view shapeField, IHostObjectClass** table);
  std::string QualifiedName(BSTR name) const;  // as the file has it

  // Keeps the file open. It is not let go in FinalRelease, which needs the database up to its last
  // steps.
  StateRef state_;
  // In the order in which they were loaded, which is also the order in which they are asked, told
  // and shut down.
  std::vector<Extension> extensions_;
  int64_t othersMark_ = 0;  // that was given last
  bool checking_ = false;   // extensions mend the edits
};

}  // namespace geodb
