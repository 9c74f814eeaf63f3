/*
 * Builds, edits, copies and compares attribute domains, and converts them from and to DomainInfo.
 * One template serves both kinds: lists work with codes_, ranges with minimum_ and maximum_.
 * NewDomain picks the kind by info.range and hands the info to FinalConstruct, which turns its
 * values into variants. DescribeDomain goes the other way through the interfaces alone, so IsEqual
 * works with any object that is a domain. Setters change the object in memory and store nothing
 * elsewhere.
 */
#include "geodb/domain.h"

#include "geodb/result.h"
#include "geodb/values.h"

namespace geodb {

template <bool kRange>
HRESULT DomainOf<kRange>::FinalConstruct(const DomainInfo& info) {
  id_ = info.id;
  name_ = ToText(info.name);
  description_ = ToText(info.description);
  // The cast keeps the number, so FieldType and HostFieldType have to number their types alike;
  // DescribeDomain relies on this when it casts back.
  type_ = static_cast<HostFieldType>(info.type);
  for (const auto& [value, name] : info.codes) {
    // The entry goes in with an empty value first, and ToVariant then fills that value in place.
    codes_.push_back({{}, ToText(name)});
    RETURN_IF_FAILED(ToVariant(value, info.type, codes_.back().value.Out()));
  }
  RETURN_IF_FAILED(ToVariant(info.minimum, info.type, minimum_.Out()));
  return ToVariant(info.maximum, info.type, maximum_.Out());
}

template <bool kRange>
HRESULT DomainOf<kRange>::get_DomainID(int32_t* ID) {
  return Put(id_, ID);
}
template <bool kRange>
HRESULT DomainOf<kRange>::put_DomainID(int32_t ID) {
  id_ = ID;
  return S_OK;
}
template <bool kRange>
HRESULT DomainOf<kRange>::get_Name(BSTR* Name) {
  return name_.CopyTo(Name);
}
template <bool kRange>
HRESULT DomainOf<kRange>::put_Name(BSTR Name) {
  name_ = com::View(Name);
  return S_OK;
}
template <bool kRange>
HRESULT DomainOf<kRange>::get_Description(BSTR* Description) {
  return description_.CopyTo(Description);
}
template <bool kRange>
HRESULT DomainOf<kRange>::put_Description(BSTR Description) {
  description_ = com::View(Description);
  return S_OK;
}
template <bool kRange>
HRESULT DomainOf<kRange>::get_FieldType(HostFieldType* Type) {
  return Put(type_, Type);
}
template <bool kRange>
HRESULT DomainOf<kRange>::put_FieldType(HostFieldType Type) {
  type_ = Type;
  return S_OK;
}

template <bool kRange>
HRESULT DomainOf<kRange>::get_CodeCount(int32_t* Count) {
  return Put(codes_.size(), Count);
}
// With three codes, 0 to 2 are good, while 3 or -1 give E_INVALIDARG.
template <bool kRange>
HRESULT DomainOf<kRange>::get_Name(int32_t Index, BSTR* Name) {
  if (Index < 0 || static_cast<std::size_t>(Index) >= codes_.size()) return E_INVALIDARG;
  return codes_[Index].name.CopyTo(Name);
}
template <bool kRange>
HRESULT DomainOf<kRange>::get_Value(int32_t Index, VARIANT* Value) {
  if (Index < 0 || static_cast<std::size_t>(Index) >= codes_.size()) return E_INVALIDARG;
  return codes_[Index].value.CopyTo(Value);
}
// Doesn't look for a code of the same value, so duplicates can stand in the list; DeleteCode
// removes them together.
template <bool kRange>
HRESULT DomainOf<kRange>::AddCode(VARIANT Value, BSTR Name) {
  return com::Guard([&] { codes_.push_back({com::Variant(Value), com::View(Name)}); });
}
// Removes every code whose value compares equal: from 1, 2, 2, deleting 2 leaves 1 and gives S_OK;
// deleting 2 again gives E_INVALIDARG, as nothing was erased.
template <bool kRange>
HRESULT DomainOf<kRange>::DeleteCode(VARIANT Value) {
  const auto same = [&](const Code& code) {
    return com::CompareVariants(code.value, Value) == com::Order::kEqual;
  };
  return std::erase_if(codes_, same) > 0 ? S_OK : E_INVALIDARG;
}

template <bool kRange>
HRESULT DomainOf<kRange>::get_MinValue(VARIANT* Value) {
  return minimum_.CopyTo(Value);
}
template <bool kRange>
HRESULT DomainOf<kRange>::put_MinValue(VARIANT Value) {
  return com::CopyVariant(&minimum_, &Value);
}
template <bool kRange>
HRESULT DomainOf<kRange>::get_MaxValue(VARIANT* Value) {
  return maximum_.CopyTo(Value);
}
template <bool kRange>
HRESULT DomainOf<kRange>::put_MaxValue(VARIANT Value) {
  return com::CopyVariant(&maximum_, &Value);
}

// The new object starts empty and gets its contents from Assign. *Copy is written last, when
// nothing can fail any more, and Detach passes the reference on to the caller.
template <bool kRange>
HRESULT DomainOf<kRange>::Clone(IHostClone** Copy) {
  if (!Copy) return E_POINTER;
  com::Ref<DomainOf> copy;
  RETURN_IF_FAILED(com::Create(&copy));
  RETURN_IF_FAILED(copy->Assign(this));
  *Copy = copy.Detach();
  return S_OK;
}

template <bool kRange>
HRESULT DomainOf<kRange>::Assign(IHostClone* Source) {
  const com::Ref<IHostDomainKind> source = com::Query<IHostDomainKind>(Source);
  // Both kinds answer IHostDomainKind, so it takes this second query to keep a range from being
  // assigned to a list of codes, or the reverse.
  if (!source || !com::Query<std::conditional_t<kRange, IHostRangeDomain, IHostDomain>>(Source))
    return E_INVALIDARG;
  auto* const other = static_cast<DomainOf*>(source.get());
  return com::Guard([&] {
    id_ = other->id_;
    name_ = other->name_;
    description_ = other->description_;
    type_ = other->type_;
    // The list is copied whole before it replaces the old one, so an exception on the way leaves
    // the old codes in place.
    codes_ = std::vector<Code>(other->codes_);
    minimum_ = other->minimum_;
    maximum_ = other->maximum_;
  });
}

// Compares contents by way of DomainInfo. Id and description don't count, but the order of the
// codes does: 1, 2 is not equal to 2, 1.
template <bool kRange>
HRESULT DomainOf<kRange>::IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) {
  DomainInfo mine, others;
  const com::Ref<IHostDomainKind> other = com::Query<IHostDomainKind>(Other);
  if (!other) return PutBool(false, Equal);
  RETURN_IF_FAILED(DescribeDomain(this, &mine));
  RETURN_IF_FAILED(DescribeDomain(other, &others));
  return PutBool(mine.name == others.name && mine.type == others.type && mine.range == others.range &&
                     mine.codes == others.codes && mine.minimum == others.minimum &&
                     mine.maximum == others.maximum,
                 Equal);
}

template <bool kRange>
HRESULT DomainOf<kRange>::IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) {
  return PutBool(com::SameObject(static_cast<IHostClone*>(this), Other), Identical);
}

// The members are defined in this source file, so both kinds have to be instantiated here for
// other files to link against them.
template class DomainOf<false>;
template class DomainOf<true>;

HRESULT NewDomain(const DomainInfo& info, com::Ref<IHostDomainKind>* domain) {
  if (info.range) {
    com::Ref<RangeDomain> range;
    RETURN_IF_FAILED(com::Create(&range, info));
    *domain = range;
  } else {
    com::Ref<CodedValueDomain> codes;
    RETURN_IF_FAILED(com::Create(&codes, info));
    *domain = codes;
  }
  return S_OK;
}

// Info should come in fresh: codes are appended, and range is set for a range but not cleared for
// a list. After a failure it may be partly filled.
HRESULT DescribeDomain(IHostDomainKind* domain, DomainInfo* info) {
  return com::Guard([&]() -> HRESULT {
    com::String text;
    HostFieldType type = hostFieldInteger;
    RETURN_IF_FAILED(domain->get_Name(text.Out()));
    info->name = ToUtf8(text);
    RETURN_IF_FAILED(domain->get_Description(text.Out()));
    info->description = ToUtf8(text);
    RETURN_IF_FAILED(domain->get_DomainID(&info->id));
    RETURN_IF_FAILED(domain->get_FieldType(&type));
    // put_FieldType takes any type, so the limits are tested here, before values are read by that
    // type.
    if (type < hostFieldSmallInteger || type > hostFieldDate) return E_INVALIDARG;
    info->type = static_cast<FieldType>(type);
    FieldInfo field;
    field.type = info->type;
    com::Variant value;
    if (const com::Ref<IHostRangeDomain> range = com::Query<IHostRangeDomain>(domain)) {
      info->range = true;
      RETURN_IF_FAILED(range->get_MinValue(value.Out()));
      RETURN_IF_FAILED(FromVariant(value, field, &info->minimum));
      RETURN_IF_FAILED(range->get_MaxValue(value.Out()));
      return FromVariant(value, field, &info->maximum);
    }
    const com::Ref<IHostDomain> codes = com::Query<IHostDomain>(domain);
    if (!codes) return E_NOINTERFACE;
    int32_t count = 0;
    RETURN_IF_FAILED(codes->get_CodeCount(&count));
    for (int32_t i = 0; i < count; ++i) {
      RETURN_IF_FAILED(codes->get_Value(i, value.Out()));
      RETURN_IF_FAILED(codes->get_Name(i, text.Out()));
      info->codes.emplace_back(Null(), ToUtf8(text));
      RETURN_IF_FAILED(FromVariant(value, field, &info->codes.back().first));
    }
    return S_OK;
  });
}

}  // namespace geodb
