// Legends: groups of symbols with their texts.
#pragma once

#include "idl/host_symbols.h"
#include "map/stored_object.h"

namespace map {

// The symbol is stored as an object within this one, so a clone gets a symbol of its own, and
// IsDirty also notices a symbol that was changed directly.
struct StoredLegendClass {
  com::Ref<IHostSymbol> symbol;
  com::String label, description;
  void Fields(StoredFields& fields) { fields(symbol)(label)(description); }
};

class LegendClass final : public StoredObject<LegendClass, StoredLegendClass, IHostLegendClass> {
 public:
  static constexpr CLSID kClass = CLSID_HostLegendClass;
  HRESULT get_Symbol(IHostSymbol** Symbol) override { return value_.symbol.CopyTo(Symbol); }
  // Keeps a reference, not a copy: later changes to the caller's symbol show in this legend class
  // too.
  HRESULT putref_Symbol(IHostSymbol* Symbol) override {
    return Set(&value_.symbol, com::Ref<IHostSymbol>(Symbol));
  }
  HRESULT get_Label(BSTR* Label) override { return value_.label.CopyTo(Label); }
  HRESULT put_Label(BSTR Label) override { return SetText(&value_.label, Label); }
  HRESULT get_Description(BSTR* Description) override { return value_.description.CopyTo(Description); }
  HRESULT put_Description(BSTR Description) override { return SetText(&value_.description, Description); }
};

// The list is stored last, as a count and then its classes, each with its own symbol and texts.
struct StoredLegendGroup {
  com::String heading;
  VARIANT_BOOL visible = VARIANT_TRUE;
  std::vector<com::Ref<IHostLegendClass>> classes;
  void Fields(StoredFields& fields) { fields(heading)(visible)(classes); }
};

class LegendGroup final : public StoredObject<LegendGroup, StoredLegendGroup, IHostLegendGroup> {
 public:
  static constexpr CLSID kClass = CLSID_HostLegendGroup;
  HRESULT get_ClassCount(int32_t* Count) override {
    return Put(static_cast<int32_t>(value_.classes.size()), Count);
  }
  HRESULT get_Class(int32_t Index, IHostLegendClass** Class) override {
    if (!Class) return E_POINTER;
    *Class = nullptr;
    // The negative check comes first, since -1 cast to size_t would be a huge number. Valid
    // indexes run from 0 to the count less one; for others the caller gets null, set above.
    if (Index < 0 || static_cast<std::size_t>(Index) >= value_.classes.size()) return E_INVALIDARG;
    return value_.classes[Index].CopyTo(Class);
  }
  HRESULT AddClass(IHostLegendClass* Class) override {
    if (!Class) return E_POINTER;
    // Growing the list can throw, hence the Guard. The same class may be added twice and then
    // counts twice.
    return com::Guard([&] {
      value_.classes.emplace_back(Class);
      Changed();
    });
  }
  HRESULT ClearClasses() override {
    value_.classes.clear();
    Changed();
    return S_OK;
  }
  HRESULT get_Heading(BSTR* Heading) override { return value_.heading.CopyTo(Heading); }
  HRESULT put_Heading(BSTR Heading) override { return SetText(&value_.heading, Heading); }
  HRESULT get_Visible(VARIANT_BOOL* Visible) override { return Put(value_.visible, Visible); }
  HRESULT put_Visible(VARIANT_BOOL Visible) override {
    // Visible = 1 is stored as VARIANT_TRUE (-1), so that two groups that are both visible have
    // the same bytes for IsEqual.
    return Set(&value_.visible, Visible ? VARIANT_TRUE : VARIANT_FALSE);
  }
};

}  // namespace map
