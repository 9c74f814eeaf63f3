// What a search asks for: fields, a clause, and a place.
#pragma once

#include <map>

#include "com/object.h"
#include "geodb/shape_column.h"
#include "idl/host_rows.h"

namespace geodb {

// A pointer is all that is needed here; the source file includes the full class.
class DataTable;

// The members of both filters; `Face` is what one of them answers.
template <class Self, class Face>
class FilterOf : public com::Object<Self, Face, IHostClone> {
 public:
  HRESULT get_SubFields(BSTR* SubFields) override { return subFields_.CopyTo(SubFields); }
  HRESULT put_SubFields(BSTR SubFields) override {
    subFields_ = com::View(SubFields);
    return S_OK;
  }
  HRESULT AddField(BSTR Name) override;
  HRESULT get_WhereClause(BSTR* WhereClause) override { return clause_.CopyTo(WhereClause); }
  HRESULT put_WhereClause(BSTR WhereClause) override {
    clause_ = com::View(WhereClause);
    return S_OK;
  }
  HRESULT get_OutputSpatialReference(BSTR FieldName, IHostSpatialReference** Reference) override;
  HRESULT putref_OutputSpatialReference(BSTR FieldName, IHostSpatialReference* Reference) override;

  HRESULT Clone(IHostClone** Copy) override;
  HRESULT Assign(IHostClone* Source) override;
  HRESULT IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) override;
  HRESULT IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) override;

 protected:
  // As they were put, unchecked. Both start empty, and an empty field list asks for all columns.
  com::String subFields_, clause_;
  std::map<std::u16string, com::Ref<IHostSpatialReference>> outputs_;  // by field names in upper case
};

// Adds nothing, but gives Clone a concrete class to create.
class QueryFilter final : public FilterOf<QueryFilter, IHostQueryFilter> {};

// Query::Read takes the geometry and the relation from here, through the interface.
class SpatialFilter final : public FilterOf<SpatialFilter, IHostSpatialFilter> {
 public:
  HRESULT get_SearchOrder(int32_t* Order) override;
  HRESULT put_SearchOrder(int32_t Order) override;
  HRESULT get_SpatialRel(int32_t* Relation) override;
  HRESULT put_SpatialRel(int32_t Relation) override;
  HRESULT get_Geometry(IHostGeometry** Geometry) override;
  HRESULT putref_Geometry(IHostGeometry* Geometry) override;
  HRESULT get_Option(int32_t* Option) override;
  HRESULT put_Option(int32_t Option) override;
  HRESULT get_GeometryField(BSTR* FieldName) override;
  HRESULT put_GeometryField(BSTR FieldName) override;

  // Takes over what the base doesn't know; FilterOf::Assign calls it after the shared members. It
  // is public because the base class has to reach it.
  HRESULT Copy(const SpatialFilter& other);

 private:
  int32_t order_ = 0, relation_ = 0, option_ = 0;
  com::Ref<IHostGeometry> geometry_;
  com::String geometryField_;
};

// A filter as a table understands it.
struct Query {
  // Column indexes, not field indexes, in the order of the filter's list and without duplicates.
  std::vector<int> columns;
  // In UTF-8, with dates as day numbers; empty without a filter.
  std::string clause;
  // Set only if the filter has a place and the table a shape field.
  SpatialTest spatial;
  // -1 if the shape isn't read. It may also point to a shape that was added just for the exact
  // test.
  int shapeAt = -1;  // where the shape stands among `columns`
  // Null if the filter names none for the shape field.
  com::Ref<IHostSpatialReference> output;

  // Call it on a fresh Query, since members it has no input for keep their values.
  HRESULT Read(DataTable* table, IHostQueryFilter* filter);  // null: everything
};

}  // namespace geodb
