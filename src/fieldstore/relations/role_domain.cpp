/*
 * Keeps an ordered list of role values with their names, which is edited by index, combined with
 * other lists as a set and read from or written to a stream. `RoleCodes` does all the work, and
 * the two COM objects at the end each own one and pass their calls on to it. Positions run from 0
 * and shift when codes are removed, so an index is good only until the next such edit. Edits of
 * the COM object that may allocate memory go through `com::Guard`.
 */
#include "fieldstore/relations/role_domain.h"

#include <algorithm>

#include "com/answer.h"
#include "com/persist.h"

namespace fieldstore {

HRESULT RoleCodes::get_CodeCount(int32_t* CodeCount) const { return com::Answer(codes_.size(), CodeCount); }

// The name is set to null before the index is checked, so a caller with a bad index gets null
// along with the error. `get_Value` leaves its output alone in that case.
HRESULT RoleCodes::get_Name(int32_t Index, BSTR* Name) const {
  if (!Name) return E_POINTER;
  *Name = nullptr;
  return Has(Index) ? com::String(At(Index).name).CopyTo(Name) : E_INVALIDARG;
}

HRESULT RoleCodes::get_Value(int32_t Index, int32_t* Value) const {
  if (!Value) return E_POINTER;
  if (!Has(Index)) return E_INVALIDARG;
  *Value = At(Index).value;
  return S_OK;
}

// Gives the first match, or -1 for none. Looking for the value -1 finds the first code that has no
// value yet.
int32_t RoleCodes::Find(int32_t value) const {
  const auto found =
      std::find_if(codes_.begin(), codes_.end(), [&](const Code& c) { return c.value == value; });
  return found == codes_.end() ? -1 : static_cast<int32_t>(found - codes_.begin());
}

// A value that isn't there is no error: the result is S_OK and the index -1.
HRESULT RoleCodes::FindValue(int32_t Value, int32_t* Index) const {
  if (!Index) return E_POINTER;
  *Index = Find(Value);
  return S_OK;
}

// Growing from 3 to 5 appends two codes with value -1 and no name. Shrinking drops codes from the
// end.
HRESULT RoleCodes::put_CodeCount(int32_t CodeCount) {
  if (CodeCount < 0) return E_INVALIDARG;
  codes_.resize(static_cast<std::size_t>(CodeCount));
  return S_OK;
}

HRESULT RoleCodes::put_Name(int32_t Index, BSTR Name) {
  if (!Has(Index)) return E_INVALIDARG;
  At(Index).name = com::View(Name);
  return S_OK;
}

HRESULT RoleCodes::put_Value(int32_t Index, int32_t Value) {
  if (!Has(Index) || Value < -1) return E_INVALIDARG;
  // Keeps the values unique. With the values 1 and 2, putting 2 at index 0 is refused, while
  // putting 1 there again passes because the code already has it.
  if (Value != -1 && Value != At(Index).value && Find(Value) >= 0) return E_INVALIDARG;
  At(Index).value = Value;
  return S_OK;
}

HRESULT RoleCodes::Assign(IRoleDomain* Other) {
  if (!Other) return E_INVALIDARG;
  int32_t count = 0;
  RETURN_IF_FAILED(Other->get_CodeCount(&count));
  RETURN_IF_FAILED(put_CodeCount(count));
  for (int32_t i = 0; i < count; ++i) {
    com::String name;
    int32_t value = -1;
    RETURN_IF_FAILED(Other->get_Name(i, name.Out()));
    RETURN_IF_FAILED(put_Name(i, name.get()));
    RETURN_IF_FAILED(Other->get_Value(i, &value));
    RETURN_IF_FAILED(put_Value(i, value));
  }
  return S_OK;
}

HRESULT RoleCodes::Merge(HostSetOperation Operation, IRoleDomain* Other) {
  // No other domain or an unknown operation means that nothing is merged, which counts as success.
  // `Assign` refuses a null domain instead.
  if (!Other || Operation < hostSetUnion || Operation > hostSetSymmetricDifference) return S_OK;
  // The other domain is copied in full first. If reading it fails, the codes here are still as
  // they were, and merging a domain with itself doesn't change the list that is being read.
  RoleCodes other;
  int32_t count = 0;
  RETURN_IF_FAILED(Other->get_CodeCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::String name;
    int32_t value = -1;
    RETURN_IF_FAILED(Other->get_Name(i, name.Out()));
    RETURN_IF_FAILED(Other->get_Value(i, &value));
    other.Add(value, name);
  }
  // Needed for the symmetric difference, which removes the shared codes and then falls through to
  // the union. For {1, 2} and {2, 3} the removal leaves {1}; 2 isn't added again because `before`
  // has it, and 3 is, which gives {1, 3}.
  const RoleCodes before = *this;
  auto removeIf = [&](auto matches) { std::erase_if(codes_, matches); };
  switch (Operation) {
    case hostSetIntersection:
      removeIf([&](const Code& code) { return other.Find(code.value) < 0; });
      break;
    case hostSetDifference:
      // Each code of the other domain takes away one match at most. That matters for -1, which may
      // repeat: {-1, -1, 4} without {-1} leaves {-1, 4}.
      for (const Code& code : other.codes_) {
        if (const int32_t index = Find(code.value); index >= 0) codes_.erase(codes_.begin() + index);
      }
      break;
    case hostSetSymmetricDifference:
      removeIf([&](const Code& code) { return other.Find(code.value) >= 0; });
      [[fallthrough]];
    case hostSetUnion:
      for (const Code& code : other.codes_) {
        // The second search sees the codes appended by this loop, so a value that repeats in the
        // other domain is added once. For shared values the union keeps the name from here.
        if (before.Find(code.value) < 0 && Find(code.value) < 0) codes_.push_back(code);
      }
      break;
  }
  return S_OK;
}

// Both ends belong to the range. Codes without a value, -1, go as well when `first` is 0 or more.
void RoleCodes::KeepRange(int32_t first, int32_t last) {
  std::erase_if(codes_, [&](const Code& code) { return code.value < first || code.value > last; });
}

// The old codes are dropped at the start and the new ones moved in at the end, so a load that
// fails leaves the list empty, not half filled.
HRESULT RoleCodes::Load(IStream* stream) {
  codes_.clear();
  uint16_t version = 0;
  int32_t count = 0, names = 0;
  RETURN_IF_FAILED(stream->Seek(0, STREAM_SEEK_SET, nullptr));
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version > 1) return E_FAIL;
  RETURN_IF_FAILED(com::ReadValue(stream, &count));
  // Checked before the vector is sized, so that a damaged count can't ask for a huge allocation: a
  // count of 1000 needs 4000 bytes still to come. The product is taken in 64 bits because 2^30
  // values of 4 bytes would wrap to 0 in 32.
  if (count < 0 || static_cast<uint64_t>(count) * sizeof(int32_t) > com::BytesLeft(stream)) return E_FAIL;
  std::vector<Code> codes(static_cast<std::size_t>(count));
  for (Code& code : codes) RETURN_IF_FAILED(com::ReadValue(stream, &code.value));
  RETURN_IF_FAILED(com::ReadValue(stream, &names));
  if (names != count) return E_FAIL;
  for (Code& code : codes) {
    com::String name;
    RETURN_IF_FAILED(com::ReadText(stream, &name, com::TextForm::kCharacters));
    code.name = name.view();
  }
  codes_ = std::move(codes);
  return S_OK;
}

HRESULT RoleCodes::Save(IStream* stream) const {
  const auto count = static_cast<int32_t>(codes_.size());
  // Cuts the stream first, since a shorter domain would otherwise leave the tail of the previous
  // one behind.
  RETURN_IF_FAILED(stream->SetSize(0));
  RETURN_IF_FAILED(stream->Seek(0, STREAM_SEEK_SET, nullptr));
  RETURN_IF_FAILED(com::WriteValue(stream, uint16_t{1}));
  RETURN_IF_FAILED(com::WriteValue(stream, count));
  for (const Code& code : codes_) RETURN_IF_FAILED(com::WriteValue(stream, code.value));
  RETURN_IF_FAILED(com::WriteValue(stream, count));
  for (const Code& code : codes_)
    RETURN_IF_FAILED(com::WriteText(stream, code.name, com::TextForm::kCharacters));
  return S_OK;
}

// ---- the objects

HRESULT RoleDomainEdit::put_CodeCount(int32_t CodeCount) {
  return com::Guard([&] { return codes_.put_CodeCount(CodeCount); });
}
HRESULT RoleDomainEdit::put_Name(int32_t Index, BSTR Name) {
  return com::Guard([&] { return codes_.put_Name(Index, Name); });
}
// Allocates nothing, so unlike its neighbours it needs no guard.
HRESULT RoleDomainEdit::put_Value(int32_t Index, int32_t Value) { return codes_.put_Value(Index, Value); }
HRESULT RoleDomainEdit::Assign(IRoleDomain* Other) {
  return com::Guard([&] { return codes_.Assign(Other); });
}
HRESULT RoleDomainEdit::Merge(int32_t Operation, IRoleDomain* Other) {
  return com::Guard([&] { return codes_.Merge(static_cast<HostSetOperation>(Operation), Other); });
}

HRESULT StoredRoleDomain::Load(IStream* Stream) {
  return Stream ? com::Guard([&] { return codes_.Load(Stream); }) : E_POINTER;
}
HRESULT StoredRoleDomain::Save(IStream* Stream) { return Stream ? codes_.Save(Stream) : E_POINTER; }

}  // namespace fieldstore
