// Attribute domains: a list of coded values, or a range.
#pragma once

#include <vector>

#include "com/object.h"
#include "com/variant.h"
#include "geodb/core/schema.h"
#include "idl/host_fields.h"

namespace geodb {

// One class for both kinds; each answers the interface of its own. Codes and limits keep the type with which
// they were put, as long as they aren't read from a workspace, which gives them that of the domain's fields.
template <bool kRange>
class DomainOf final
    : public com::Object<DomainOf<kRange>, IHostDomainKind, IHostDomain, IHostRangeDomain, IHostClone> {
 public:
  bool Answers(const GUID& iid) const { return iid != (kRange ? IHostDomain::iid : IHostRangeDomain::iid); }
  HRESULT FinalConstruct() { return S_OK; }
  HRESULT FinalConstruct(const DomainInfo& info);

  HRESULT get_DomainID(int32_t* ID) override;
  HRESULT put_DomainID(int32_t ID) override;
  HRESULT get_Name(BSTR* Name) override;
  HRESULT put_Name(BSTR Name) override;
  HRESULT get_Description(BSTR* Description) override;
  HRESULT put_Description(BSTR Description) override;
  HRESULT get_FieldType(HostFieldType* Type) override;
  HRESULT put_FieldType(HostFieldType Type) override;

  HRESULT get_CodeCount(int32_t* Count) override;
  HRESULT get_Name(int32_t Index, BSTR* Name) override;
  HRESULT get_Value(int32_t Index, VARIANT* Value) override;
  HRESULT AddCode(VARIANT Value, BSTR Name) override;
  HRESULT DeleteCode(VARIANT Value) override;

  HRESULT get_MinValue(VARIANT* Value) override;
  HRESULT put_MinValue(VARIANT Value) override;
  HRESULT get_MaxValue(VARIANT* Value) override;
  HRESULT put_MaxValue(VARIANT Value) override;

  HRESULT Clone(IHostClone** Copy) override;
  HRESULT Assign(IHostClone* Source) override;
  HRESULT IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) override;
  HRESULT IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) override;

 private:
  int32_t id_ = 0;
  com::String name_, description_;
  HostFieldType type_ = hostFieldSmallInteger;
  struct Code {
    com::Variant value;
    com::String name;
  };
  std::vector<Code> codes_;
  com::Variant minimum_, maximum_;
};
using CodedValueDomain = DomainOf<false>;
using RangeDomain = DomainOf<true>;

HRESULT NewDomain(const DomainInfo& info, com::Ref<IHostDomainKind>* domain);
HRESULT DescribeDomain(IHostDomainKind* domain, DomainInfo* info);  // of any object that is a domain

}  // namespace geodb
