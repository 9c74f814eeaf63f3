/*
 * Holds the properties of one field and converts them from and to FieldInfo. FinalConstruct fills
 * the object from such a description, Describe writes one out, and IsEqual compares two of them.
 * Setters change the object in memory, but a new alias or domain first goes through keeper_ if
 * there is one. Clone makes an empty field and lets Assign fill it.
 */
#include "geodb/field.h"

#include "geodb/domain.h"
#include "geodb/result.h"
#include "geodb/values.h"

namespace geodb {

// The domain comes in as an object; its name in info.domain isn't read here. A null default value
// leaves default_ empty, which Describe takes as no default.
HRESULT Field::FinalConstruct(const FieldInfo& info, IHostDomainKind* domain, IHostGeometryDef* geometryDef,
                              Keeper keeper) {
  name_ = ToText(info.name);
  alias_ = ToText(info.alias);
  type_ = static_cast<HostFieldType>(info.type);
  length_ = info.length;
  precision_ = info.precision;
  scale_ = info.scale;
  nullable_ = info.nullable;
  editable_ = info.editable;
  required_ = info.required;
  domain_ = domain;
  geometryDef_ = geometryDef;
  keeper_ = std::move(keeper);
  return IsNull(info.defaultValue) ? S_OK : ToVariant(info.defaultValue, info.type, default_.Out());
}

// Info should come in fresh, since domain and default are written just when the field has them. An
// alias that was not put stays empty here, though get_AliasName would give the name.
HRESULT Field::Describe(FieldInfo* info) const {
  info->name = ToUtf8(name_);
  info->alias = ToUtf8(alias_);
  info->type = static_cast<FieldType>(type_);
  info->length = length_;
  info->precision = precision_;
  info->scale = scale_;
  info->nullable = nullable_;
  info->editable = editable_;
  info->required = required_;
  if (domain_) {
    com::String domain;
    RETURN_IF_FAILED(domain_->get_Name(domain.Out()));
    info->domain = ToUtf8(domain);
  }
  if (default_.IsEmpty() || default_.IsNull()) return S_OK;
  // *info describes the field for the conversion and also receives the result, so its type must be
  // set by now.
  return FromVariant(default_, *info, &info->defaultValue);
}

HRESULT Field::get_Name(BSTR* Name) { return name_.CopyTo(Name); }
HRESULT Field::get_AliasName(BSTR* AliasName) { return alias().CopyTo(AliasName); }
HRESULT Field::get_Type(HostFieldType* Type) { return Put(type_, Type); }
HRESULT Field::get_VarType(int32_t* VarType) {
  return Put(VariantType(static_cast<FieldType>(type_)), VarType);
}
HRESULT Field::get_Precision(int32_t* Precision) { return Put(precision_, Precision); }
HRESULT Field::get_Scale(int32_t* Scale) { return Put(scale_, Scale); }
HRESULT Field::get_IsNullable(VARIANT_BOOL* IsNullable) { return PutBool(nullable_, IsNullable); }
HRESULT Field::get_Editable(VARIANT_BOOL* Editable) { return PutBool(editable_, Editable); }
HRESULT Field::get_Required(VARIANT_BOOL* Required) { return PutBool(required_, Required); }
HRESULT Field::get_Domain(IHostDomainKind** Domain) { return domain_.CopyTo(Domain); }
HRESULT Field::get_GeometryDef(IHostGeometryDef** GeometryDef) { return geometryDef_.CopyTo(GeometryDef); }
HRESULT Field::get_DefaultValue(VARIANT* Value) { return default_.CopyTo(Value); }

// Numbers have the length of their storage when none was put.
HRESULT Field::get_Length(int32_t* Length) {
  // Indexed by the number of the type, so a new type needs its own entry. Type number 3 gives 8
  // when no length was put, and 10 when 10 was put. Zero or less counts as not put.
  constexpr int32_t sizes[] = {2, 4, 4, 8, 0, 8, 4, 0, 0};
  return Put(length_ > 0 ? length_ : sizes[type_], Length);
}

HRESULT Field::put_Name(BSTR Name) {
  name_ = com::View(Name);
  return S_OK;
}

HRESULT Field::put_AliasName(BSTR AliasName) {
  const com::String alias = com::View(AliasName);
  // The keeper gets the new alias with the present domain. It runs first, so that its failure
  // leaves alias_ as it was.
  if (keeper_) RETURN_IF_FAILED(keeper_(alias, domain_));
  alias_ = alias;
  return S_OK;
}

HRESULT Field::put_Type(HostFieldType Type) {
  // get_Length uses the type as an index, so numbers outside the enum must not get in.
  if (Type < hostFieldSmallInteger || Type > hostFieldBlob) return E_INVALIDARG;
  type_ = Type;
  return S_OK;
}
HRESULT Field::put_Length(int32_t Length) {
  length_ = Length;
  return S_OK;
}
HRESULT Field::put_Precision(int32_t Precision) {
  precision_ = Precision;
  return S_OK;
}
HRESULT Field::put_Scale(int32_t Scale) {
  scale_ = Scale;
  return S_OK;
}
HRESULT Field::put_IsNullable(VARIANT_BOOL IsNullable) {
  nullable_ = IsNullable;
  return S_OK;
}
HRESULT Field::put_Editable(VARIANT_BOOL Editable) {
  editable_ = Editable;
  return S_OK;
}
HRESULT Field::put_Required(VARIANT_BOOL Required) {
  required_ = Required;
  return S_OK;
}

HRESULT Field::putref_Domain(IHostDomainKind* Domain) {
  // A null Domain takes the domain away, and the keeper learns of it by the same null.
  if (keeper_) RETURN_IF_FAILED(keeper_(alias_, Domain));
  domain_ = Domain;
  return S_OK;
}

HRESULT Field::putref_GeometryDef(IHostGeometryDef* GeometryDef) {
  geometryDef_ = GeometryDef;
  return S_OK;
}
HRESULT Field::put_DefaultValue(VARIANT Value) { return com::CopyVariant(&default_, &Value); }

HRESULT Field::Clone(IHostClone** Copy) {
  if (!Copy) return E_POINTER;
  com::Ref<Field> copy;
  RETURN_IF_FAILED(com::Create(&copy));
  RETURN_IF_FAILED(copy->Assign(this));
  *Copy = copy.Detach();
  return S_OK;
}

// The copy of a table's field stands alone; the domain stays the same object.
HRESULT Field::Assign(IHostClone* Source) {
  const com::Ref<IFieldInside> source = com::Query<IFieldInside>(Source);
  if (!source) return E_INVALIDARG;
  const Field& other = *source->Self();
  // The geometry definition is cloned before any member changes, so a failing Clone leaves this
  // field as it was. One without IHostClone is shared instead.
  com::Ref<IHostGeometryDef> geometryDef = other.geometryDef_;
  if (const com::Ref<IHostClone> shared = geometryDef.As<IHostClone>()) {
    com::Ref<IHostClone> copy;
    RETURN_IF_FAILED(shared->Clone(copy.Out()));
    geometryDef = copy.As<IHostGeometryDef>();
  }
  // keeper_ is left out on purpose of the copy: changes to a clone's alias or domain must not
  // reach the table's workspace.
  name_ = other.name_;
  alias_ = other.alias_;
  type_ = other.type_;
  length_ = other.length_;
  precision_ = other.precision_;
  scale_ = other.scale_;
  nullable_ = other.nullable_;
  editable_ = other.editable_;
  required_ = other.required_;
  domain_ = other.domain_;
  geometryDef_ = geometryDef;
  default_ = other.default_;
  return S_OK;
}

// Domains count by their names, so two domain objects of the same name make no difference.
// Geometry definitions aren't compared.
HRESULT Field::IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) {
  const com::Ref<IFieldInside> other = com::Query<IFieldInside>(Other);
  if (!other) return PutBool(false, Equal);
  return Run([&]() -> HRESULT {
    FieldInfo mine, others;
    RETURN_IF_FAILED(Describe(&mine));
    RETURN_IF_FAILED(other->Self()->Describe(&others));
    return PutBool(mine == others, Equal);
  });
}

HRESULT Field::IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) {
  return PutBool(com::SameObject(static_cast<IHostClone*>(this), Other), Identical);
}

}  // namespace geodb
