// A field of a table, or a description from which one is made.
#pragma once

#include <functional>

#include "com/object.h"
#include "com/variant.h"
#include "geodb/core/schema.h"
#include "idl/host_fields.h"

namespace geodb {

// IFieldInside needs the name before the class is defined.
class Field;

// Tells our own fields from others; collections hold no others.
struct IFieldInside : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6C2BB4D8-5D43-4D21-AE7A-05A3A0D4A5F1}"_guid;
  // Gives the object without adding a reference, so the pointer is good just as long as the caller
  // holds the field.
  virtual Field* Self() = 0;
};

// One field, which callers see through IHostField and IHostFieldEdit and the library's own code as
// the class itself. Made from a FieldInfo, it may carry a Keeper; made empty, it has none.
class Field final : public com::Object<Field, IHostField, IHostFieldEdit, IHostClone, IFieldInside> {
 public:
  // Keeps alias and domain of a table's field in the workspace.
  using Keeper = std::function<HRESULT(const com::String& alias, IHostDomainKind* domain)>;
  // Lets Clone make an empty object, which Assign then fills.
  HRESULT FinalConstruct() { return S_OK; }
  HRESULT FinalConstruct(const FieldInfo& info, IHostDomainKind* domain, IHostGeometryDef* geometryDef,
                         Keeper keeper);

  Field* Self() override { return this; }
  const com::String& name() const { return name_; }
  // A field named ID with an empty alias gives ID here. alias_ itself stays empty, so a later
  // put_Name changes this result too.
  const com::String& alias() const { return alias_.empty() ? name_ : alias_; }
  HRESULT Describe(FieldInfo* info) const;  // with the domain's name
  // Lends the pointer without a new reference, as geometryDef() does; null when there is none.
  IHostDomainKind* domain() const { return domain_; }
  IHostGeometryDef* geometryDef() const { return geometryDef_; }

  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_AliasName(BSTR* AliasName) override;
  HRESULT get_Type(HostFieldType* Type) override;
  HRESULT get_VarType(int32_t* VarType) override;
  HRESULT get_Length(int32_t* Length) override;
  HRESULT get_Precision(int32_t* Precision) override;
  HRESULT get_Scale(int32_t* Scale) override;
  HRESULT get_IsNullable(VARIANT_BOOL* IsNullable) override;
  HRESULT get_Editable(VARIANT_BOOL* Editable) override;
  HRESULT get_Required(VARIANT_BOOL* Required) override;
  HRESULT get_Domain(IHostDomainKind** Domain) override;
  HRESULT get_GeometryDef(IHostGeometryDef** GeometryDef) override;
  HRESULT get_DefaultValue(VARIANT* Value) override;

  HRESULT put_Name(BSTR Name) override;
  HRESULT put_AliasName(BSTR AliasName) override;
  HRESULT put_Type(HostFieldType Type) override;
  HRESULT put_Length(int32_t Length) override;
  HRESULT put_Precision(int32_t Precision) override;
  HRESULT put_Scale(int32_t Scale) override;
  HRESULT put_IsNullable(VARIANT_BOOL IsNullable) override;
  HRESULT put_Editable(VARIANT_BOOL Editable) override;
  HRESULT put_Required(VARIANT_BOOL Required) override;
  HRESULT putref_Domain(IHostDomainKind* Domain) override;
  HRESULT putref_GeometryDef(IHostGeometryDef* GeometryDef) override;
  HRESULT put_DefaultValue(VARIANT Value) override;

  HRESULT Clone(IHostClone** Copy) override;
  HRESULT Assign(IHostClone* Source) override;
  HRESULT IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) override;
  HRESULT IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) override;

 private:
  com::String name_, alias_;
  HostFieldType type_ = hostFieldInteger;
  // A length_ of 0 means that none was put; get_Length then goes by the type.
  int32_t length_ = 0, precision_ = 0, scale_ = 0;
  bool nullable_ = true, editable_ = true, required_ = false;
  // Shared with clones of this field, so a change to the domain object shows in all of them.
  com::Ref<IHostDomainKind> domain_;
  com::Ref<IHostGeometryDef> geometryDef_;
  // Empty or null means that the field has no default value.
  com::Variant default_;
  // May be unset, so it is tested before each call.
  Keeper keeper_;
};

}  // namespace geodb
