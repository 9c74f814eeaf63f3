// A table of a workspace; with shapes it is a feature class. One live object stands for each table.
#pragma once

#include "com/events.h"
#include "com/object.h"
#include "geodb/fields.h"
#include "geodb/row.h"
#include "geodb/workspace_state.h"
#include "idl/host_edited_rows.h"
#include "idl/host_held_rows.h"
#include "idl/host_tables.h"
#include "idl/host_undone_rows.h"

namespace geodb {

// Tells our own tables from the survey database's classes, which look alike.
struct ITableInside : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7D9E2E55-8F5A-4E0B-9C44-3B0C4E1B7D60}"_guid;
  virtual DataTable* Self() = 0;
};

class DataTable final
    : public com::Object<DataTable, IHostFeatureClass, IHostTable, IHostTableWrite, IHostDataset,
                         IHostSpatialDataset, IHostSchemaLock, IHostVersionRegistration2,
                         IHostClassSchemaEdit, IHostUndoneRows, IHostHeldRows, IHostEditedRows,
                         com::EventSource<IHostFeatureClassEvents>, ITableInside> {
 public:
  // The live object of a table, or a new one.
  static HRESULT Of(const StateRef& state, const Table& info, com::Ref<DataTable>* table);
  HRESULT FinalConstruct(const StateRef& state, const Table& info);
  void FinalRelease();
  bool Answers(const GUID& iid) const;
  DataTable* Self() override { return this; }

  const TableInfo& info() const { return *info_; }
  const Table& infoRef() const { return info_; }
  const StateRef& state() const { return state_; }
  Database& database() const { return *state_->database; }
  ShapeColumn& shapes();
  const std::vector<Value>& emptyRow();
  const std::vector<int>& allColumns();

  // ---- rows
  // The live object of a row, with its values as they are given; else a new one of the table's row class.
  HRESULT RowOf(int32_t id, std::span<const int> columns, std::vector<Value>* values,
                com::Ref<IRowInside>* row);
  HRESULT NewRowObject(int32_t id, bool registered, com::Ref<IRowInside>* row);
  HRESULT Fetch(int32_t id, com::Ref<IRowInside>* row);
  void Register(int32_t id, Row* row) { rows_[id] = row; }
  void Forget(int32_t id, Row* row);
  void RowsChanged();
  void RowChanged(int32_t id, Row* by);  // by another object than the row's own

  enum Event { kCreated, kDeleted, kChanged };
  void Announce(Event event, Row* row);
  void Announce(Event event, int32_t id);  // makes the row object only when somebody listens
  bool HasListeners();
  HRESULT DeleteIds(const std::vector<int32_t>& ids);  // one by one, when somebody listens

  // IHostObjectClass, IHostTable
  HRESULT FindField(BSTR Name, int32_t* Index) override;
  HRESULT get_Fields(IHostFields** Fields) override;
  HRESULT get_Indexes(IHostIndexes** Indexes) override;
  HRESULT AddField(IHostField* Field) override;
  HRESULT DeleteField(IHostField* Field) override;
  HRESULT AddIndex(IHostIndex* Index) override;
  HRESULT DeleteIndex(IHostIndex* Index) override;
  HRESULT get_HasOID(VARIANT_BOOL* HasOID) override;
  HRESULT get_OIDFieldName(BSTR* Name) override;
  HRESULT get_RowClass(IUnknown** Identifier) override;
  HRESULT get_ExtensionClass(IUnknown** Identifier) override;
  HRESULT get_Extension(IUnknown** Extension) override;
  HRESULT get_ExtensionProperties(IUnknown** Properties) override;
  HRESULT get_ObjectClassID(int32_t* ID) override;
  HRESULT get_RelationshipClasses(int32_t Role, IUnknown** Classes) override;
  HRESULT get_AliasName(BSTR* AliasName) override;

  // IHostFeatureClass
  HRESULT get_ShapeType(int32_t* Type) override;
  HRESULT get_FeatureType(int32_t* Type) override;
  HRESULT get_ShapeFieldName(BSTR* Name) override;
  HRESULT get_AreaField(IHostField** Field) override;
  HRESULT get_LengthField(IHostField** Field) override;
  HRESULT get_FeatureDataset(IHostDataset** Dataset) override;
  HRESULT CreateFeature(IHostFeature** Feature) override;
  HRESULT GetFeature(int32_t ID, IHostFeature** Feature) override;
  HRESULT GetFeatures(VARIANT IDs, VARIANT_BOOL Recycling, IHostFeatureCursor** Cursor) override;
  HRESULT get_FeatureClassID(int32_t* ID) override;
  HRESULT CreateFeatureBuffer(IHostRowBuffer** Buffer) override;
  HRESULT FeatureCount(IHostQueryFilter* Filter, int32_t* Count) override;
  HRESULT Search(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostFeatureCursor** Cursor) override;
  HRESULT Update(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostFeatureCursor** Cursor) override;
  HRESULT Insert(VARIANT_BOOL Buffering, IHostInsertCursor** Cursor) override;
  HRESULT Select(IHostQueryFilter* Filter, int32_t Type, int32_t Option, IHostWorkspace* Container,
                 IHostSelectionSet** Selection) override;

  // IHostTable, IHostTableWrite
  HRESULT GetRow(int32_t OID, IHostRow** Row) override;
  HRESULT CreateRow(IHostRow** Row) override;
  HRESULT CreateRowBuffer(IHostRowBuffer** Buffer) override;
  HRESULT RowCount(IHostQueryFilter* Filter, int32_t* Count) override;
  HRESULT Search(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostCursor** Cursor) override;
  HRESULT DeleteSearchedRows(IHostQueryFilter* Filter) override;
  HRESULT DeleteRows(IHostRowSet* Rows) override;
  HRESULT Update(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostCursor** Cursor) override;

  // IHostUndoneRows
  HRESULT GetNumbers(BSTR Field, IHostEnumIDs** Numbers) override;
  // IHostHeldRows
  HRESULT get_HeldRows(IHostEnumIDs** IDs) override;
  // IHostEditedRows
  HRESULT get_Stored(BSTR* List) override;
  HRESULT get_Deleted(BSTR* List) override;
  HRESULT get_Changed(BSTR* List) override;
  HRESULT BringBack(BSTR Where, IHostEnumIDs** IDs) override;

  // IHostDataset
  HRESULT GetName(BSTR* Name) override;
  HRESULT GetFullName(IHostName** FullName) override;
  HRESULT GetBrowseName(BSTR* BrowseName) override;
  HRESULT SetBrowseName(BSTR BrowseName) override;
  HRESULT GetDatasetType(HostDatasetType* Type) override;
  HRESULT GetCategory(BSTR* Category) override;
  HRESULT GetSubsets(IHostEnumDataset** Subsets) override;
  HRESULT GetWorkspace(IHostWorkspace** Workspace) override;
  HRESULT GetPropertySet(IHostPropertySet** PropertySet) override;
  HRESULT CanCopy(VARIANT_BOOL* CanCopy) override;
  HRESULT Copy(BSTR CopyName, IHostWorkspace* CopyWorkspace, IHostDataset** Dataset) override;
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override;
  HRESULT Delete() override;
  HRESULT CanRename(VARIANT_BOOL* CanRename) override;
  HRESULT Rename(BSTR Name) override;

  // IHostSpatialDataset
  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override;
  HRESULT get_Extent(IHostEnvelope** Extent) override;

  // IHostSchemaLock, IHostVersionRegistration2, IHostClassSchemaEdit
  HRESULT ChangeSchemaLock(int32_t Lock) override;
  HRESULT PutOption(int32_t Option) override;
  HRESULT get_RegistrationID(int32_t* ID) override;
  HRESULT get_IsRegisteredAsVersioned(VARIANT_BOOL* IsRegistered) override;
  HRESULT RegisterAsVersioned(VARIANT_BOOL Register) override;
  HRESULT get_HasVersionedEdits(VARIANT_BOOL* HasEdits) override;
  HRESULT PutRowClass(IUnknown* Identifier) override;
  HRESULT PutExtensionClass(IUnknown* Identifier) override;
  HRESULT PutModelName(BSTR Name) override;
  HRESULT PutAliasName(BSTR AliasName) override;

  // The place that a search has to look at: null when it covers all that the class holds, since sorting out
  // the rows takes ten times as long as reading all.
  const Extent* Narrowing(const Extent* wanted);

 private:
  HRESULT MakeFields();
  void FindExtent();
  void KeepUp();  // drops what was derived from an older description

  StateRef state_;
  Table info_;
  std::unordered_map<int32_t, com::Borrowed<Row>> rows_;
  // Derived from the description with this revision:
  int64_t revision_ = -1;
  com::Ref<Fields> fields_;
  std::unique_ptr<ShapeColumn> shapes_;
  std::vector<Value> emptyRow_;
  std::vector<int> allColumns_;

  std::optional<Extent> extent_;  // of all features, as it was at that mark
  bool everywhere_ = false;       // no row was without a shape
  std::pair<int64_t, int64_t> extentMark_{-1, -1};
};

}  // namespace geodb
