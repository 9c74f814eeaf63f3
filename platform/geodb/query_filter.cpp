/*
 * Holds what a caller asks of a search and turns it into the columns, clause and spatial test that
 * a table works with. FilterOf carries the texts and output references of both filters, and
 * SpatialFilter adds the place. The setters check nothing; Query::Read resolves names against the
 * table, so a wrong field name shows up there. Read expects a fresh Query, because without a
 * filter it sets only the columns and the shape's position.
 */
#include "geodb/query_filter.h"

#include <algorithm>

#include "geodb/core/sql_text.h"
#include "geodb/data_table.h"
#include "geodb/result.h"
#include "os/numbers.h"
#include "os/text.h"

namespace geodb {

// Adding to * starts a new list, so A and then B added to * give A,B. Duplicates stay in the text;
// Query::Read drops them.
template <class Self, class Face>
HRESULT FilterOf<Self, Face>::AddField(BSTR Name) {
  return com::Guard([&] {
    std::u16string fields = subFields_.str();
    if (fields == u"*") fields.clear();
    if (!fields.empty()) fields += u',';
    subFields_ = fields.append(com::View(Name));
  });
}

template <class Self, class Face>
HRESULT FilterOf<Self, Face>::get_OutputSpatialReference(BSTR FieldName, IHostSpatialReference** Reference) {
  if (!Reference) return E_POINTER;
  const auto found = outputs_.find(os::Upper(com::View(FieldName)));
  // A field without a reference is no error: the answer is null with S_OK.
  if (found == outputs_.end()) {
    *Reference = nullptr;
    return S_OK;
  }
  return found->second.CopyTo(Reference);
}

template <class Self, class Face>
HRESULT FilterOf<Self, Face>::putref_OutputSpatialReference(BSTR FieldName,
                                                            IHostSpatialReference* Reference) {
  // Upper case on both ways makes Shape and SHAPE the same entry.
  return com::Guard([&] { outputs_[os::Upper(com::View(FieldName))] = Reference; });
}

template <class Self, class Face>
HRESULT FilterOf<Self, Face>::Clone(IHostClone** Copy) {
  if (!Copy) return E_POINTER;
  // Until Assign has succeeded the copy belongs to this reference, which releases it on failure;
  // Detach then passes ownership to the caller.
  com::Ref<Self> copy;
  RETURN_IF_FAILED(com::Create(&copy));
  RETURN_IF_FAILED(copy->Assign(this));
  *Copy = copy.Detach();
  return S_OK;
}

// Both filters must be of the same kind. A plain source doesn't answer the spatial face and a
// spatial one is turned away by the second test, in both cases before anything has changed.
template <class Self, class Face>
HRESULT FilterOf<Self, Face>::Assign(IHostClone* Source) {
  const com::Ref<Face> source = com::Query<Face>(Source);
  // A spatial filter answers the face of a plain one, too, but is another class.
  if (!source || (std::is_same_v<Face, IHostQueryFilter> && com::Query<IHostSpatialFilter>(Source)))
    return E_INVALIDARG;
  auto& self = static_cast<Self&>(*this);
  auto& other = *static_cast<Self*>(source.get());
  return com::Guard([&]() -> HRESULT {
    subFields_ = other.subFields_;
    clause_ = other.clause_;
    outputs_ = other.outputs_;
    // Only SpatialFilter has Copy, so the call must not even be compiled for QueryFilter.
    if constexpr (std::is_same_v<Face, IHostSpatialFilter>) return self.Copy(other);
    return S_OK;
  });
}

// Equality is identity here: a clone with the same texts is not equal to its source.
template <class Self, class Face>
HRESULT FilterOf<Self, Face>::IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) {
  return IsIdentical(Other, Equal);
}

template <class Self, class Face>
HRESULT FilterOf<Self, Face>::IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) {
  return PutBool(com::SameObject(this->Unknown(), Other), Identical);
}

HRESULT SpatialFilter::get_SearchOrder(int32_t* Order) { return Put(order_, Order); }
HRESULT SpatialFilter::put_SearchOrder(int32_t Order) {
  order_ = Order;
  return S_OK;
}
HRESULT SpatialFilter::get_SpatialRel(int32_t* Relation) { return Put(relation_, Relation); }
HRESULT SpatialFilter::put_SpatialRel(int32_t Relation) {
  relation_ = Relation;
  return S_OK;
}
HRESULT SpatialFilter::get_Geometry(IHostGeometry** Geometry) { return geometry_.CopyTo(Geometry); }
HRESULT SpatialFilter::putref_Geometry(IHostGeometry* Geometry) {
  geometry_ = Geometry;
  return S_OK;
}
HRESULT SpatialFilter::get_Option(int32_t* Option) { return Put(option_, Option); }
HRESULT SpatialFilter::put_Option(int32_t Option) {
  option_ = Option;
  return S_OK;
}
HRESULT SpatialFilter::get_GeometryField(BSTR* FieldName) { return geometryField_.CopyTo(FieldName); }
HRESULT SpatialFilter::put_GeometryField(BSTR FieldName) {
  geometryField_ = com::View(FieldName);
  return S_OK;
}

// A copy shares the geometry, as the original shares it with whoever put it.
HRESULT SpatialFilter::Copy(const SpatialFilter& other) {
  order_ = other.order_;
  relation_ = other.relation_;
  option_ = other.option_;
  geometry_ = other.geometry_;
  geometryField_ = other.geometryField_;
  return S_OK;
}

// The members are defined in this source, so other sources link against these two instantiations.
// A further filter class needs a line of its own.
template class FilterOf<QueryFilter, IHostQueryFilter>;
template class FilterOf<SpatialFilter, IHostSpatialFilter>;

// People write dates as labels show them, programs write numbers. A year alone would be a day of 1905.
static std::optional<double> DayOf(const std::string& text) {
  com::Variant day(os::FromUtf8(text));
  if (const auto number = os::ParseNumber(text)) return text.size() == 4 ? std::nullopt : number;
  return SUCCEEDED(day.ChangeType(VT_DATE)) ? std::optional(day.date) : std::nullopt;
}

// Fails in two ways: with a result code from the filter, or with a DatabaseError for an unknown
// field. Callers therefore need Run or a handler of their own around it.
HRESULT Query::Read(DataTable* table, IHostQueryFilter* filter) {
  const TableInfo& info = table->info();
  const int shape = info.shapeField < 0 ? -1 : info.ColumnOf(info.shapeField);
  columns = table->allColumns();
  if (filter) {
    com::String text;
    RETURN_IF_FAILED(filter->get_WhereClause(text.Out()));
    clause = WithDayNumbers(ToUtf8(text), info, DayOf);
    RETURN_IF_FAILED(filter->get_SubFields(text.Out()));
    std::u16string_view list = os::Trim(text);
    // An empty list means the same as *: all columns stay.
    if (!list.empty() && list != u"*") columns.clear();
    while (!list.empty() && list != u"*") {
      // The last name has no comma after it; the two minimums then take the rest of the list and
      // leave it empty.
      const std::size_t comma = std::min(list.find(u','), list.size());
      std::u16string_view name = os::Trim(list.substr(0, comma));
      list.remove_prefix(std::min(comma + 1, list.size()));
      if (name.size() > 2 && name.front() == u'"' && name.back() == u'"')
        name = name.substr(1, name.size() - 2);
      const int field = info.Find(ToUtf8(name));
      if (field < 0) throw DatabaseError(Fault::kMissing, "There is no field '" + ToUtf8(name) + "'.");
      const int column = info.ColumnOf(field);
      // The id field is accepted but adds no column, and a repeated name adds none either. NAME,
      // "CITY", NAME gives the columns of NAME and CITY.
      if (field != info.idField && std::find(columns.begin(), columns.end(), column) == columns.end())
        columns.push_back(column);
    }
    if (shape >= 0) {
      RETURN_IF_FAILED(
          filter->get_OutputSpatialReference(ToText(info.fields[info.shapeField].name).get(), output.Out()));
    }
    // On a table without a shape field the place is ignored.
    if (const com::Ref<IHostSpatialFilter> place = com::Query<IHostSpatialFilter>(filter);
        place && shape >= 0) {
      com::Ref<IHostGeometry> geometry;
      int32_t relation = 0;
      RETURN_IF_FAILED(place->get_Geometry(geometry.Out()));
      RETURN_IF_FAILED(place->get_SpatialRel(&relation));
      RETURN_IF_FAILED(spatial.Set(geometry, relation, table->shapes().reference()));
    }
  }
  // An exact test needs the shape even if nobody asked for it. It goes last, so the requested
  // columns keep their positions: columns 2 and 3 with the shape in 4 become 2, 3, 4 and shapeAt
  // is 2. Without such a test shapeAt becomes -1.
  shapeAt = static_cast<int>(std::find(columns.begin(), columns.end(), shape) - columns.begin());
  if (shapeAt == static_cast<int>(columns.size())) {
    if (spatial.exact() && spatial.extent()) {
      columns.push_back(shape);
    } else {
      shapeAt = -1;
    }
  }
  return S_OK;
}

}  // namespace geodb
