// Role domains: the roles, with names, that parts may have in relations between two survey classes.
//
// Stored form, all numbers of 32 bits but the first:
//
//   u16 version (1) | count | values | count | names, each its length and, when that isn't 0, the characters
//   with a zero behind
#pragma once

#include <string>
#include <vector>

#include "com/errors.h"
#include "com/object.h"
#include "fieldstore/internal.h"
#include "idl/host_rows.h"

namespace fieldstore {

// Values are unique, except that -1, "not set yet", may repeat.
class RoleCodes {
 public:
  HRESULT get_CodeCount(int32_t* CodeCount) const;
  HRESULT get_Name(int32_t Index, BSTR* Name) const;
  HRESULT get_Value(int32_t Index, int32_t* Value) const;
  HRESULT FindValue(int32_t Value, int32_t* Index) const;
  HRESULT put_CodeCount(int32_t CodeCount);
  HRESULT put_Name(int32_t Index, BSTR Name);
  HRESULT put_Value(int32_t Index, int32_t Value);
  HRESULT Assign(IRoleDomain* Other);
  HRESULT Merge(HostSetOperation Operation, IRoleDomain* Other);

  std::size_t size() const { return codes_.size(); }
  void Add(int32_t value, std::u16string_view name) { codes_.push_back({value, std::u16string(name)}); }
  void KeepRange(int32_t first, int32_t last);
  HRESULT Load(IStream* stream);
  HRESULT Save(IStream* stream) const;

 private:
  struct Code {
    int32_t value = -1;
    std::u16string name;
  };
  int32_t Find(int32_t value) const;
  bool Has(int32_t index) const { return index >= 0 && static_cast<std::size_t>(index) < codes_.size(); }
  Code& At(int32_t index) { return codes_[index]; }
  const Code& At(int32_t index) const { return codes_[index]; }

  std::vector<Code> codes_;
};

class RoleDomainEdit final : public com::Object<RoleDomainEdit, IRoleDomainEdit, com::ReportsErrors<>> {
 public:
  HRESULT get_CodeCount(int32_t* CodeCount) override { return codes_.get_CodeCount(CodeCount); }
  HRESULT get_Name(int32_t Index, BSTR* Name) override { return codes_.get_Name(Index, Name); }
  HRESULT get_Value(int32_t Index, int32_t* Value) override { return codes_.get_Value(Index, Value); }
  HRESULT FindValue(int32_t Value, int32_t* Index) override { return codes_.FindValue(Value, Index); }
  HRESULT put_CodeCount(int32_t CodeCount) override;
  HRESULT put_Name(int32_t Index, BSTR Name) override;
  HRESULT put_Value(int32_t Index, int32_t Value) override;
  HRESULT Assign(IRoleDomain* Other) override;
  HRESULT Merge(int32_t Operation, IRoleDomain* Other) override;

 private:
  RoleCodes codes_;
};

// What relations of classes are stored with.
class StoredRoleDomain final : public com::Object<StoredRoleDomain, IRoleDomain, IRoleDomainInternal> {
 public:
  static constexpr bool kAggregatable = false;
  RoleCodes& codes() { return codes_; }

  HRESULT get_CodeCount(int32_t* CodeCount) override { return codes_.get_CodeCount(CodeCount); }
  HRESULT get_Name(int32_t Index, BSTR* Name) override { return codes_.get_Name(Index, Name); }
  HRESULT get_Value(int32_t Index, int32_t* Value) override { return codes_.get_Value(Index, Value); }
  HRESULT FindValue(int32_t Value, int32_t* Index) override { return codes_.FindValue(Value, Index); }
  HRESULT Load(IStream* Stream) override;
  HRESULT Save(IStream* Stream) override;

 private:
  RoleCodes codes_;
};

}  // namespace fieldstore
