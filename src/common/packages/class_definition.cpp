/*
 * Turns a package's constant tables into the objects that the host works with: fields, domains,
 * roles, indexes and geometry definitions. The free functions answer for class extensions directly
 * from a ClassSpec, while ClassDefinition presents the same table to whoever creates a dataset.
 * Both get their fields through GetRequiredFields, which the definition calls once, at
 * construction; its indexes and geometry definition are made anew at each call. The definition
 * keeps only a pointer to the table, so the table has to outlive it.
 */
#include "common/packages/class_definition.h"

#include "com/answer.h"
#include "com/module.h"
#include "com/variant.h"
#include "common/identifiers.h"
#include "common/values/units.h"
#include "idl/host_geometry.h"
#include "idl/unitbase.h"
#include "os/resources.h"

namespace common {

namespace {

// Sets the optional parts only where the row has them. The first failing call ends the work before
// *field is touched.
HRESULT CreateField(const FieldSpec& spec, com::Ref<IHostField>* field) {
  com::Ref<IHostFieldEdit> edit;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostField, &edit));
  RETURN_IF_FAILED(edit->put_Name(com::String(spec.name).get()));
  // A row without an alias has number 0 and is turned away here; a number whose text turns out
  // empty sets no alias either.
  if (const com::String alias = os::Text(spec.alias); spec.alias > 0 && !alias.empty()) {
    RETURN_IF_FAILED(edit->put_AliasName(alias.get()));
  }
  RETURN_IF_FAILED(edit->put_Type(spec.type));
  RETURN_IF_FAILED(edit->put_IsNullable(spec.nullable ? VARIANT_TRUE : VARIANT_FALSE));
  // `size` goes to a different property for each type: 32 on a text field becomes its length,
  // while 38 with scale 20 on a double becomes precision 38 and scale 20. For other types both are
  // ignored.
  if (spec.type == hostFieldString) RETURN_IF_FAILED(edit->put_Length(spec.size));
  if (spec.type == hostFieldDouble) {
    RETURN_IF_FAILED(edit->put_Scale(spec.scale));
    RETURN_IF_FAILED(edit->put_Precision(spec.size));
  }
  RETURN_IF_FAILED(edit->put_Required(VARIANT_TRUE));
  // Two rows that point to the same DomainSpec get separate domain objects with the same name and
  // codes.
  if (spec.domain) {
    com::Ref<IHostDomainKind> domain;
    RETURN_IF_FAILED(CreateDomain(*spec.domain, &domain));
    RETURN_IF_FAILED(edit->putref_Domain(domain));
  }
  *field = edit.As<IHostField>();
  return *field ? S_OK : E_UNEXPECTED;
}

// Sets the number of codes first and then fills them by position, unlike CreateDomain, which
// appends them one by one.
HRESULT CreateRoles(std::span<const CodeSpec> codes, IRoleDomain** roles) {
  com::Ref<IRoleDomainEdit> edit;
  RETURN_IF_FAILED(com::CreateObject(CLSID_RoleDomainEdit, &edit));
  RETURN_IF_FAILED(edit->put_CodeCount(static_cast<int32_t>(codes.size())));
  for (int32_t i = 0; i < std::ssize(codes); ++i) {
    const CodeSpec& code = codes[i];
    RETURN_IF_FAILED(edit->put_Value(i, code.value));
    RETURN_IF_FAILED(edit->put_Name(i, com::String(os::Text(code.name)).get()));
  }
  return com::Ref<IRoleDomain>(edit).CopyTo(roles);
}

// Both ids have to match: the same object class with another extension is no partner. Of two equal
// rows the first one counts, with its roles. The result points into the table and is not the
// caller's to free.
const PartnerSpec* FindPartner(const ClassSpec& spec, const CLSID& object, IHostIdentifier* extension) {
  for (const PartnerSpec& partner : spec.partners) {
    if (partner.object == object && partner.extension == GuidFromUID(extension)) return &partner;
  }
  return nullptr;
}

HRESULT HandOutID(const GUID& guid, IHostIdentifier** out) {
  if (!out) return E_POINTER;
  com::Ref<IHostIdentifier> identifier;
  RETURN_IF_FAILED(CreateUID(guid, &identifier));
  return identifier.CopyTo(out);
}

}  // namespace

// The type is fixed as small integer, which fits the int16_t values of CodeSpec. `codes` and
// `kind` are two interfaces of one object: the first takes the values, the second the name and
// type. The name is used as written in the table, while the description and the names of codes are
// looked up as texts. *domain is set only when all codes are in.
HRESULT CreateDomain(const DomainSpec& spec, com::Ref<IHostDomainKind>* domain) {
  com::Ref<IHostDomain> codes;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostCodedValueDomain, &codes));
  const auto kind = codes.As<IHostDomainKind>();
  if (!kind) return E_UNEXPECTED;
  RETURN_IF_FAILED(kind->put_FieldType(hostFieldSmallInteger));
  RETURN_IF_FAILED(kind->put_Name(com::String(spec.name).get()));
  RETURN_IF_FAILED(kind->put_Description(com::String(os::Text(spec.description)).get()));
  for (const CodeSpec& code : spec.codes) {
    RETURN_IF_FAILED(codes->AddCode(com::Variant(code.value), com::String(os::Text(code.name)).get()));
  }
  *domain = kind;
  return S_OK;
}

// Keeps the order of the table. ClassDefinition relies on it, since one index has to lead to the
// same field in spec_->fields and in fields_.
HRESULT CreateFields(std::span<const FieldSpec> specs, com::Ref<IHostFields>* fields) {
  com::Ref<IHostFieldsEdit> edit;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &edit));
  for (const FieldSpec& spec : specs) {
    com::Ref<IHostField> field;
    RETURN_IF_FAILED(CreateField(spec, &field));
    RETURN_IF_FAILED(edit->AddField(field));
  }
  *fields = edit.As<IHostFields>();
  return *fields ? S_OK : E_UNEXPECTED;
}

// ---- what class extensions answer

HRESULT GetText(int text, BSTR* out) { return com::CopyText(os::Text(text), out); }

HRESULT GetRequiredFields(const ClassSpec& spec, IHostFields** RequiredFields) {
  if (!RequiredFields) return E_POINTER;
  *RequiredFields = nullptr;
  com::Ref<IHostFields> fields;
  // An empty table makes no field list at all, so the answer is null and not a list without
  // fields.
  if (!spec.fields.empty()) RETURN_IF_FAILED(CreateFields(spec.fields, &fields));
  return fields.CopyTo(RequiredFields);
}

HRESULT GetSupportedRoles(const ClassSpec& spec, IHostIdentifier* OtherObjectClsid,
                          IHostIdentifier* OtherExtensionClsid, IRoleDomain** SupportedRoles) {
  if (!SupportedRoles) return E_POINTER;
  *SupportedRoles = nullptr;
  const PartnerSpec* partner = FindPartner(spec, GuidFromUID(OtherObjectClsid), OtherExtensionClsid);
  // No partner and a partner without roles look the same to the caller: S_OK with a null domain.
  return partner && !partner->roles.empty() ? CreateRoles(partner->roles, SupportedRoles) : S_OK;
}

HRESULT GetIsConnectable(const ClassSpec& spec, IHostIdentifier* OtherObjectClsid,
                         IHostIdentifier* OtherExtensionClsid, VARIANT_BOOL* IsConnectable) {
  if (!IsConnectable) return E_POINTER;
  *IsConnectable = VARIANT_FALSE;
  const CLSID other = GuidFromUID(OtherObjectClsid);
  // Comes before the table and before the creation of an object, neither of which can use an empty
  // class id.
  if (other == GUID_NULL) return S_OK;
  if (FindPartner(spec, other, OtherExtensionClsid)) {
    *IsConnectable = VARIANT_TRUE;
  } else if (spec.partnersOnly != kAllTypes) {
    // For a class that is no partner, its type decides. Each bit of partnersOnly closes one type
    // to others: with TypeBit(2), which is 4, type 2 gives 4 & 4 and is refused, and type 3 gives
    // 4 & 8 = 0 and is allowed. With kAllTypes the answer is no whatever the type, so no object is
    // created for it.
    com::Ref<ISurveyObject> object;
    voskSurveyObjectType type = voskSurveySOAny;
    // The other class has to be creatable on this machine; if not, the error is returned and
    // IsConnectable stays false.
    RETURN_IF_FAILED(com::CreateObject(other, &object));
    RETURN_IF_FAILED(object->get_SurveyObjectType(&type));
    if (!(spec.partnersOnly & TypeBit(type))) *IsConnectable = VARIANT_TRUE;
  }
  return S_OK;
}

// ---- the definition

HRESULT ClassDefinition::FinalConstruct(const ClassSpec* spec, const CLSID& model) {
  // `spec` must not be null: it is read at once, and the other methods use spec_ without a test.
  spec_ = spec;
  model_ = model;
  return GetRequiredFields(*spec, fields_.Out());
}

HRESULT ClassDefinition::get_Name(BSTR* Name) { return com::CopyText(spec_->name, Name); }

HRESULT ClassDefinition::get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) {
  return com::Answer(spec_->type, SurveyObjectType);
}

HRESULT ClassDefinition::get_ExtensionClsid(IHostIdentifier** ExtensionClsid) {
  return HandOutID(spec_->extension, ExtensionClsid);
}
HRESULT ClassDefinition::get_ObjectClsid(IHostIdentifier** ObjectClsid) {
  return HandOutID(spec_->object, ObjectClsid);
}
HRESULT ClassDefinition::get_ModelID(IHostIdentifier** ModelID) { return HandOutID(model_, ModelID); }

// Counts the rows of the table and not fields_, which may be null.
HRESULT ClassDefinition::get_FieldCount(int32_t* FieldCount) {
  return com::Answer(spec_->fields.size(), FieldCount);
}

HRESULT ClassDefinition::get_Field(int32_t Index, IHostField** Field) {
  if (!Field) return E_POINTER;
  *Field = nullptr;
  // The range test also protects fields_: where it is null the table is empty, and no index gets
  // through.
  return Index >= 0 && Index < std::ssize(spec_->fields) ? fields_->get_Field(Index, Field) : E_INVALIDARG;
}

HRESULT ClassDefinition::get_Fields(IHostFields** Fields) { return fields_.CopyTo(Fields); }

// Agrees with GetRel, which refuses every index.
HRESULT ClassDefinition::get_RelCount(int32_t* RelCount) { return com::Answer(0, RelCount); }

HRESULT ClassDefinition::GetFieldSR(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) {
  if (!Unitbase || !Category) return E_POINTER;
  *Unitbase = nullptr;
  *Category = nullptr;
  if (Index < 0 || Index >= std::ssize(spec_->fields)) return E_INVALIDARG;
  const FieldSpec& field = spec_->fields[Index];
  // A negative unit means that the field has none; both answers stay null with S_OK, and a
  // category in such a row is not looked at. In a table where X has a unit and a category and Name
  // has neither, X gets both objects and Name gets two nulls.
  if (field.unit < 0) return S_OK;
  com::Ref<IUnitbase> unit;
  RETURN_IF_FAILED(CreatePredefinedUnit(field.unit, &unit));
  *Unitbase = unit.Detach();
  return field.category == GUID_NULL ? S_OK : HandOutID(field.category, Category);
}

HRESULT ClassDefinition::get_IndexCount(int32_t* IndexCount) {
  return com::Answer(spec_->indexes.size(), IndexCount);
}

// The order of the columns is that of the two lists, system fields before the class's own.
HRESULT ClassDefinition::get_Index(int32_t Position, IHostIndex** Index) {
  if (!Index) return E_POINTER;
  *Index = nullptr;
  if (Position < 0 || Position >= std::ssize(spec_->indexes)) return E_INVALIDARG;
  const IndexSpec& spec = spec_->indexes[Position];
  com::Ref<IHostFieldsEdit> fields;
  com::Ref<IHostIndexEdit> index;
  com::Ref<IFieldstoreEnvironment> environment;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &fields));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostIndex, &index));
  RETURN_IF_FAILED(com::CreateObject(CLSID_FieldstoreEnvironment, &environment));
  // System fields are not in the package's table, so their names and types are asked of the
  // environment for this type of class. The fields made here carry only those two properties.
  for (const int32_t systemField : spec.systemFields) {
    com::Ref<IHostFieldEdit> field;
    com::String name;
    HostFieldType type = hostFieldInteger;
    RETURN_IF_FAILED(environment->SurveyClassFieldDesc(spec_->type, systemField, name.Out(), &type));
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostField, &field));
    RETURN_IF_FAILED(field->put_Name(name.get()));
    RETURN_IF_FAILED(field->put_Type(type));
    RETURN_IF_FAILED(fields->AddField(field.As<IHostField>()));
  }
  for (const int32_t ownField : spec.fields) {
    com::Ref<IHostField> field;
    // The number is a position in spec_->fields. Going through get_Field means that one out of
    // range ends in E_INVALIDARG.
    RETURN_IF_FAILED(get_Field(ownField, field.Out()));
    RETURN_IF_FAILED(fields->AddField(field));
  }
  RETURN_IF_FAILED(index->put_Name(com::String(spec.name).get()));
  // Unique for the columns together: two rows may agree in one column as long as they differ in
  // another.
  RETURN_IF_FAILED(index->put_IsUnique(VARIANT_TRUE));
  RETURN_IF_FAILED(index->putref_Fields(fields.As<IHostFields>()));
  return index.As<IHostIndex>().CopyTo(Index);
}

HRESULT ClassDefinition::get_GeometryDef(IHostGeometryDef** GeometryDef) {
  if (!GeometryDef) return E_POINTER;
  *GeometryDef = nullptr;
  // A class without lines answers null with S_OK, so the result code alone does not tell whether
  // there is a geometry.
  if (!spec_->hasLines) return S_OK;
  com::Ref<IHostGeometryDefEdit> edit;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostGeometryDef, &edit));
  RETURN_IF_FAILED(edit->put_AvgNumPoints(4));
  RETURN_IF_FAILED(edit->put_GeometryType(hostGeometryPolyline));
  RETURN_IF_FAILED(edit->put_GridCount(1));
  // There is one grid, so 0 is the only position that gets a size.
  RETURN_IF_FAILED(edit->put_GridSize(0, 1000));
  RETURN_IF_FAILED(edit->put_HasM(VARIANT_FALSE));
  RETURN_IF_FAILED(edit->put_HasZ(VARIANT_FALSE));
  return edit.As<IHostGeometryDef>().CopyTo(GeometryDef);
}

HRESULT ClassDefinition::get_ConfigKeyword(BSTR* ConfigKeyword) { return com::CopyText(u"", ConfigKeyword); }

}  // namespace common
