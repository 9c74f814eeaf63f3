#include "geodb/row.h"

#include "geodb/core/search.h"
#include "geodb/data_table.h"
#include "geodb/result.h"

namespace geodb {
namespace {

HRESULT ShapeOf(Record& record, IHostGeometry** out) {
  if (!out) return E_POINTER;
  *out = nullptr;
  return Run([&]() -> HRESULT {
    com::Ref<IHostGeometry> shape;
    RETURN_IF_FAILED(record.GetShape(&shape));
    return shape.CopyTo(out);
  });
}

bool HasShape(const DataTable* table) { return !table || table->info().shapeField >= 0; }

}  // namespace

// ---- Row

bool Row::Answers(const GUID& iid) const {
  return (iid != IHostFeature::iid && iid != IHostFeatureBuffer::iid) || HasShape(table_);
}

void Row::FinalRelease() {
  if (registered_) table_->Forget(id_, this);
}

void Row::Bind(DataTable* table, int32_t id, bool registered) {
  table_ = table;
  id_ = id;
  registered_ = registered;
  if (registered) table->Register(id, this);
  if (id == kNew) {
    record_.Reset(table);
  } else {
    record_.Clear(table);
  }
}

void Row::Refill(int32_t id, std::span<const int> columns, std::vector<Value>* values) {
  id_ = id;
  stale_ = false;
  record_.Clear(table_);
  record_.Take(columns, values);
}

Record& Row::Values() {
  if (stale_ || (id_ != kNew && !record_.Fits())) {
    RowSearch search(table_->database(), table_->infoRef(), table_->allColumns(),
                     std::span<const int32_t>(&id_, 1));
    RowSearch::Row found;
    if (search.Next(&found)) record_.Take(table_->allColumns(), &found.values);  // else it keeps what it had
    stale_ = false;  // not when the database has failed
  }
  return record_;
}

HRESULT Row::get_Value(int32_t Index, VARIANT* Value) {
  if (!table_) return E_UNEXPECTED;
  return Run([&]() -> HRESULT {
    if (Index == table_->info().idField && Index >= 0 && Value)
      return (id_ == kNew ? com::Variant::Null() : com::Variant(id_)).CopyTo(Value);
    return Values().Get(Index, Value);
  });
}

HRESULT Row::put_Value(int32_t Index, VARIANT Value) {
  if (!table_) return E_UNEXPECTED;
  return Run([&] { return Values().Put(Index, Value); });
}

HRESULT Row::get_Fields(IHostFields** Fields) { return table_ ? table_->get_Fields(Fields) : E_UNEXPECTED; }
HRESULT Row::get_HasOID(VARIANT_BOOL* HasOID) { return table_ ? table_->get_HasOID(HasOID) : E_UNEXPECTED; }
HRESULT Row::get_OID(int32_t* OID) { return Put(id_, OID); }
HRESULT Row::get_Table(IHostTable** Table) { return com::Ref<IHostTable>(table_.get()).CopyTo(Table); }
HRESULT Row::get_Class(IHostObjectClass** Class) {
  return com::Ref<IHostObjectClass>(table_.get()).CopyTo(Class);
}

HRESULT Row::Store() {
  if (!table_) return E_UNEXPECTED;
  return Run([&] {
    if (!record_.Fits()) throw DatabaseError(Fault::kState, "The fields of the table have changed.");
    Database& database = table_->database();
    const bool isNew = id_ == kNew;
    if (isNew) {
      id_ = static_cast<int32_t>(database.Insert(table_->info(), record_.values()));
      registered_ = true;
      table_->Register(id_, this);
    } else {
      const std::vector<int> columns = Values().ChangedColumns();
      std::vector<Value> values;
      for (const int column : columns) values.push_back(record_.values()[column]);
      if (!database.Update(table_->info(), id_, columns, values))
        throw DatabaseError(Fault::kMissing, "The row has been deleted.");
      table_->RowChanged(id_, this);
    }
    record_.Stored();
    table_->Announce(isNew ? DataTable::kCreated : DataTable::kChanged, this);
  });
}

HRESULT Row::Delete() {
  if (!table_) return E_UNEXPECTED;
  if (id_ == kNew) return E_FAIL;
  return Run([&] {
    if (!table_->database().Delete(table_->info(), id_))
      throw DatabaseError(Fault::kMissing, "The row has been deleted already.");
    table_->Announce(DataTable::kDeleted, this);
  });
}

HRESULT Row::get_Shape(IHostGeometry** Shape) {
  if (!table_) return E_UNEXPECTED;
  return Run([&] { return ShapeOf(Values(), Shape); });
}

HRESULT Row::get_ShapeCopy(IHostGeometry** Shape) {
  if (!Shape) return E_POINTER;
  *Shape = nullptr;
  com::Ref<IHostGeometry> shape;
  RETURN_IF_FAILED(get_Shape(shape.Out()));
  const com::Ref<IHostClone> source = shape.As<IHostClone>();
  com::Ref<IHostClone> copy;
  if (source) RETURN_IF_FAILED(source->Clone(copy.Out()));
  return copy.As<IHostGeometry>().CopyTo(Shape);
}

HRESULT Row::putref_Shape(IHostGeometry* Shape) {
  if (!table_) return E_UNEXPECTED;
  return Run([&] { return Values().PutShape(Shape); });
}

HRESULT Row::get_Extent(IHostEnvelope** Extent) {
  if (!Extent) return E_POINTER;
  *Extent = nullptr;
  com::Ref<IHostGeometry> shape;
  RETURN_IF_FAILED(get_Shape(shape.Out()));
  return shape ? shape->get_Envelope(Extent) : E_FAIL;
}

HRESULT Row::get_FeatureType(int32_t* Type) { return Put(1, Type); }

HRESULT Row::get_OriginalValue(int32_t Index, VARIANT* Value) {
  if (!table_) return E_UNEXPECTED;
  if (Index == table_->info().idField && Index >= 0) return get_Value(Index, Value);
  return Run([&] { return Values().Original(Index, Value); });
}

HRESULT Row::get_ValueChanged(int32_t Index, VARIANT_BOOL* Changed) {
  if (!table_) return E_UNEXPECTED;
  return Run([&] { return PutBool(Values().IsChanged(Index), Changed); });
}

// ---- RowBuffer

HRESULT RowBuffer::FinalConstruct(DataTable* table) {
  table_ = table;
  record_.Reset(table);
  return S_OK;
}

bool RowBuffer::Answers(const GUID& iid) const { return iid != IHostFeatureBuffer::iid || HasShape(table_); }

HRESULT RowBuffer::get_Value(int32_t Index, VARIANT* Value) {
  if (Index == table_->info().idField && Index >= 0) return com::Variant::Null().CopyTo(Value);
  return Run([&] { return record_.Get(Index, Value); });
}
HRESULT RowBuffer::put_Value(int32_t Index, VARIANT Value) {
  return Run([&] { return record_.Put(Index, Value); });
}
HRESULT RowBuffer::get_Fields(IHostFields** Fields) { return table_->get_Fields(Fields); }
HRESULT RowBuffer::get_Shape(IHostGeometry** Shape) { return ShapeOf(record_, Shape); }
HRESULT RowBuffer::putref_Shape(IHostGeometry* Shape) {
  return Run([&] { return record_.PutShape(Shape); });
}

}  // namespace geodb
