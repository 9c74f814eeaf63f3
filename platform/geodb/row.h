// Rows and features. There is one live object for each row that was fetched without recycling, so that others
// may bind things to it. Tables can name a class of their own for their rows: its objects aggregate a Row,
// which is told its table and identifier through IRowInside.
#pragma once

#include "com/object.h"
#include "geodb/record.h"
#include "idl/host_rows.h"

namespace geodb {

class Row;

// Answered by rows and buffers.
struct IRecordInside : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3A0F6E3C-90C5-4C6B-8E0D-2F5E6BB6B1A7}"_guid;
  virtual Record& Values() = 0;
};

struct IRowInside : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B5C55B5E-1F0B-49C4-9B1E-6D5B7A8B2C11}"_guid;
  virtual Row* Self() = 0;
};

class Row final
    : public com::Object<Row, IHostFeature, IHostFeatureBuffer, IHostRowChanges, IRecordInside, IRowInside> {
 public:
  bool Answers(const GUID& iid) const;
  void FinalRelease();

  static constexpr int32_t kNew = -1;
  void Bind(DataTable* table, int32_t id, bool registered);
  void Refill(int32_t id, std::span<const int> columns, std::vector<Value>* values);  // with recycling
  void Take(std::span<const int> columns, std::vector<Value>* values) { record_.Take(columns, values); }
  void PutStale() { stale_ = id_ != kNew; }  // reads the database again at the next use
  void PutOutputReference(IHostSpatialReference* reference) { record_.PutOutputReference(reference); }
  int32_t id() const { return id_; }
  DataTable* table() const { return table_; }

  Record& Values() override;
  Row* Self() override { return this; }

  HRESULT get_Value(int32_t Index, VARIANT* Value) override;
  HRESULT put_Value(int32_t Index, VARIANT Value) override;
  HRESULT get_Fields(IHostFields** Fields) override;
  HRESULT get_HasOID(VARIANT_BOOL* HasOID) override;
  HRESULT get_OID(int32_t* OID) override;
  HRESULT get_Table(IHostTable** Table) override;
  HRESULT Store() override;
  HRESULT Delete() override;
  HRESULT get_Class(IHostObjectClass** Class) override;

  HRESULT get_ShapeCopy(IHostGeometry** Shape) override;
  HRESULT get_Shape(IHostGeometry** Shape) override;
  HRESULT putref_Shape(IHostGeometry* Shape) override;
  HRESULT get_Extent(IHostEnvelope** Extent) override;
  HRESULT get_FeatureType(int32_t* Type) override;

  HRESULT get_OriginalValue(int32_t Index, VARIANT* Value) override;
  HRESULT get_ValueChanged(int32_t Index, VARIANT_BOOL* Changed) override;

 private:
  com::Ref<DataTable> table_;  // null until bound
  int32_t id_ = kNew;
  bool registered_ = false;  // the table finds this object by its identifier
  bool stale_ = false;
  Record record_;
};

class RowBuffer final : public com::Object<RowBuffer, IHostRowBuffer, IHostFeatureBuffer, IRecordInside> {
 public:
  HRESULT FinalConstruct(DataTable* table);
  bool Answers(const GUID& iid) const;
  Record& Values() override { return record_; }

  HRESULT get_Value(int32_t Index, VARIANT* Value) override;
  HRESULT put_Value(int32_t Index, VARIANT Value) override;
  HRESULT get_Fields(IHostFields** Fields) override;
  HRESULT get_Shape(IHostGeometry** Shape) override;
  HRESULT putref_Shape(IHostGeometry* Shape) override;

 private:
  com::Ref<DataTable> table_;
  Record record_;
};

}  // namespace geodb
