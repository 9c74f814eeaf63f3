// The values of a row as rows and row buffers hold them, in the order of the table's columns.
#pragma once

#include "geodb/core/schema.h"
#include "geodb/shape_column.h"

namespace geodb {

class DataTable;

class Record {
 public:
  // Everything not put is what the table gives by itself: null, 0, an empty text or the field's default
  // value.
  void Reset(DataTable* table);

  HRESULT Get(int32_t field, VARIANT* value);
  HRESULT Put(int32_t field, const VARIANT& value);
  HRESULT GetShape(com::Ref<IHostGeometry>* shape);  // the same object until another one is put
  HRESULT PutShape(IHostGeometry* shape);

  const std::vector<Value>& values() const { return values_; }
  const std::vector<Value>& ToInsert();  // with the shape's extent, which rows that were read don't have

  // ---- of a stored row
  void Clear(DataTable* table);  // for another row: everything null, nothing changed
  // What the database holds now; what was put and not stored yet stays.
  void Take(std::span<const int> columns, std::vector<Value>* values);
  HRESULT Original(int32_t field, VARIANT* value);
  bool IsChanged(int32_t field) const;
  std::vector<int> ChangedColumns() const;
  bool Fits() const;                     // no field came or went since the values were taken
  void Stored() { originals_.clear(); }  // what was put is in the database
  void PutOutputReference(IHostSpatialReference* reference);

 private:
  bool IsField(int32_t field) const;
  void Set(int column, Value value);
  const Value* OriginalOf(int column) const;

  com::Borrowed<DataTable> table_;  // the owner keeps it
  std::vector<Value> values_;
  std::vector<std::pair<int, Value>> originals_;  // of changed columns
  com::Ref<IHostGeometry> shape_;
  com::Ref<IHostSpatialReference> output_;
};

}  // namespace geodb
