/*
 * Keeps a row's values by column and, beside them, what a column held before its first change that
 * isn't stored yet. Put and PutShape write through Set, which saves that original; Take brings in
 * database values without losing pending ones, and Stored forgets the originals. The decoded
 * geometry is cached in shape_ and has to go whenever its blob or the output reference changes.
 * Reset or Clear must come first, because most members use table_ unchecked.
 */
#include "geodb/record.h"

#include <algorithm>

#include "geodb/data_table.h"
#include "geodb/values.h"

namespace geodb {

void Record::Reset(DataTable* table) {
  table_ = table;
  values_ = table->emptyRow();
  originals_.clear();
  shape_.Reset();
}

void Record::Clear(DataTable* table) {
  table_ = table;
  values_.assign(table->info().columns.size(), Null());
  originals_.clear();
  shape_.Reset();
}

bool Record::Fits() const { return values_.size() == table_->info().columns.size(); }

// Once the table's column count differs from the row's, every field is refused, since values and
// columns no longer line up. Take or Reset makes the row fit again.
bool Record::IsField(int32_t field) const {
  return table_ && field >= 0 && static_cast<std::size_t>(field) < table_->info().fields.size() && Fits();
}

HRESULT Record::Get(int32_t field, VARIANT* value) {
  if (!value) return E_POINTER;
  if (!IsField(field)) return E_INVALIDARG;
  const TableInfo& info = table_->info();
  if (field == info.shapeField) {
    com::Ref<IHostGeometry> shape;
    // Goes through GetShape, so both ways lead to the same cached object.
    RETURN_IF_FAILED(GetShape(&shape));
    return (shape ? com::Variant(shape.get()) : com::Variant::Null()).CopyTo(value);
  }
  return ToVariant(values_[info.ColumnOf(field)], info.fields[field].type, value);
}

HRESULT Record::Put(int32_t field, const VARIANT& value) {
  if (!IsField(field)) return E_INVALIDARG;
  const TableInfo& info = table_->info();
  if (field == info.idField) return E_INVALIDARG;  // the table gives it
  if (field == info.shapeField) {
    if (value.vt == VT_NULL || value.vt == VT_EMPTY) return PutShape(nullptr);
    const com::Ref<IHostGeometry> shape =
        value.vt == VT_UNKNOWN ? com::Query<IHostGeometry>(value.punkVal) : nullptr;
    return shape ? PutShape(shape) : DISP_E_TYPEMISMATCH;
  }
  Value converted;
  RETURN_IF_FAILED(FromVariant(value, info.fields[field], &converted));
  Set(info.ColumnOf(field), std::move(converted));
  return S_OK;
}

HRESULT Record::GetShape(com::Ref<IHostGeometry>* shape) {
  const TableInfo& info = table_->info();
  if (!IsField(info.shapeField)) return E_NOTIMPL;
  // Decoded at first use only, as many rows are read without anybody asking for their shape.
  if (!shape_)
    RETURN_IF_FAILED(table_->shapes().Decode(values_[info.ColumnOf(info.shapeField)], output_, &shape_));
  *shape = shape_;
  return S_OK;
}

HRESULT Record::PutShape(IHostGeometry* shape) {
  const TableInfo& info = table_->info();
  if (!IsField(info.shapeField)) return E_NOTIMPL;
  Value blob, extent[4];
  // Encoding comes before the first Set, so a shape that fails to encode leaves the row as it was.
  RETURN_IF_FAILED(table_->shapes().Encode(shape, &blob, extent));
  Set(info.ColumnOf(info.shapeField), std::move(blob));
  const std::size_t count = info.extentColumns.size();
  // The extent stands in the last columns: with 10 values and 4 extent columns these are 6 to 9.
  for (std::size_t i = 0; i < count; ++i)
    Set(static_cast<int>(values_.size() - count + i), std::move(extent[i]));
  shape_ = shape;
  return S_OK;
}

const std::vector<Value>& Record::ToInsert() {
  const TableInfo& info = table_->info();
  if (!IsField(info.shapeField)) return values_;
  const Value blob = values_[info.ColumnOf(info.shapeField)];
  // The extent is last, so a null at the end beside a shape means that it wasn't read and has to
  // be worked out.
  if (!IsNull(blob) && IsNull(values_.back())) {
    // PutShape records originals. Restoring the list afterwards keeps the filled-in extent from
    // counting as a change.
    const std::vector<std::pair<int, Value>> originals = originals_;
    com::Ref<IHostGeometry> shape;
    com::ThrowIfFailed(table_->shapes().Decode(blob, nullptr, &shape));
    com::ThrowIfFailed(PutShape(shape));
    originals_ = originals;
  }
  return values_;
}

// Only the first original is kept: 5 changed to 7 and then to 9 still has 5 as its original.
void Record::Set(int column, Value value) {
  Value& place = values_[column];
  if (!OriginalOf(column)) originals_.emplace_back(column, std::move(place));
  place = std::move(value);
}

// The pointer leads into originals_ and is good only until that list changes.
const Value* Record::OriginalOf(int column) const {
  const auto found = std::find_if(originals_.begin(), originals_.end(),
                                  [&](const auto& item) { return item.first == column; });
  return found == originals_.end() ? nullptr : &found->second;
}

// For a pending column the database value becomes the new original: with 5 changed to 7 and 6 now
// stored, the original is 6 and the value stays 7. The old contents are swapped into the caller's
// vector.
void Record::Take(std::span<const int> columns, std::vector<Value>* values) {
  if (!Fits()) Reset(table_);
  bool shape = false;
  for (std::size_t i = 0; i < columns.size(); ++i) {
    const int column = columns[i];
    auto changed = std::find_if(originals_.begin(), originals_.end(),
                                [&](const auto& item) { return item.first == column; });
    if (changed != originals_.end() && SameValue(changed->second, values_[column])) {  // put back
      originals_.erase(changed);
      changed = originals_.end();
    }
    Value& place = changed != originals_.end() ? changed->second : values_[column];
    // Compared before the swap, while the old blob is still in place. An unchanged blob keeps the
    // cached geometry, so callers go on seeing the same object.
    if (table_->info().shapeField >= 0 && column == table_->info().ColumnOf(table_->info().shapeField))
      shape = changed == originals_.end() && !SameValue(place, (*values)[i]);
    std::swap(place, (*values)[i]);
  }
  if (shape) shape_.Reset();
}

HRESULT Record::Original(int32_t field, VARIANT* value) {
  if (!IsField(field)) return E_INVALIDARG;
  const Value* original = OriginalOf(table_->info().ColumnOf(field));
  if (!original) return Get(field, value);
  if (field != table_->info().shapeField)
    return ToVariant(*original, table_->info().fields[field].type, value);
  // Decoded apart from shape_, which belongs to the current value.
  com::Ref<IHostGeometry> shape;
  RETURN_IF_FAILED(table_->shapes().Decode(*original, output_, &shape));
  return (shape ? com::Variant(shape.get()) : com::Variant::Null()).CopyTo(value);
}

bool Record::IsChanged(int32_t field) const {
  if (!IsField(field) || field == table_->info().idField) return false;
  const int column = table_->info().ColumnOf(field);
  const Value* original = OriginalOf(column);
  return original && !SameValue(*original, values_[column]);
}

// Lists also columns that were put back to their original value, for which IsChanged says false.
std::vector<int> Record::ChangedColumns() const {
  std::vector<int> columns;
  for (const auto& [column, original] : originals_) columns.push_back(column);
  return columns;
}

void Record::PutOutputReference(IHostSpatialReference* reference) {
  if (output_.get() == reference) return;
  output_ = reference;
  // The cached geometry was decoded for the previous reference.
  shape_.Reset();
}

}  // namespace geodb
