/*
 * Holds bases for the dialogs to work on: one class a whole choice of them, the other a single
 * base. Both store a base together with a type ID that the caller passes along, and neither
 * compares that text with the base's own type ID.
 */
#pragma once

#include <vector>

#include "com/object.h"
#include "com/text.h"
#include "idl/unitpages.h"

namespace unitpages {

// The bases that the base page offers, and the one chosen there.
class BaseChoice final : public com::Object<BaseChoice, IUnitbaseDef> {
 public:
  HRESULT get_ReadOnlyBaseCount(int32_t* Count) override;
  HRESULT get_ReadOnlyBase(int32_t Index, IUnitbaseBase** ReadOnlyBase) override;
  HRESULT get_ReadWriteBase(IUnitbaseBase** ReadWriteBase) override {
    return editable_.CopyTo(ReadWriteBase);
  }
  HRESULT putref_ReadWriteBase(IUnitbaseBase* ReadWriteBase) override;
  HRESULT get_SelectedBase(IUnitbaseBase** SelectedBase) override { return selected_.CopyTo(SelectedBase); }
  HRESULT get_SelectedBaseTypeID(BSTR* TypeID) override { return selectedTypeId_.CopyTo(TypeID); }
  HRESULT SetSelectedBase(IUnitbaseBase* SelectedBase, BSTR TypeID) override;
  HRESULT AddReadOnlyBase(IUnitbaseBase* ReadOnlyBase) override;
  HRESULT AddReadOnlyBases(IEnumUnitbaseBase* ReadOnlyBases) override;

 private:
  // Whether a base with this type ID is on offer; also when that can't be read.
  bool Lists(IUnitbaseBase* base) const;

  std::vector<com::Ref<IUnitbaseBase>> readOnly_;
  // Null when no base may be edited. It is kept out of readOnly_, so the count and the indexes of
  // the read-only bases leave it out.
  com::Ref<IUnitbaseBase> editable_;
  com::Ref<IUnitbaseBase> selected_;
  // The text given to SetSelectedBase, not one read from selected_.
  com::String selectedTypeId_;
};

// A single base and its type ID. There is no list to check against, so SetBase takes what it gets,
// null included.
class NamedBase final : public com::Object<NamedBase, IUnitbaseBaseDef> {
 public:
  HRESULT get_Base(IUnitbaseBase** SelectedBase) override { return base_.CopyTo(SelectedBase); }
  HRESULT get_BaseTypeID(BSTR* TypeID) override { return typeId_.CopyTo(TypeID); }
  HRESULT SetBase(IUnitbaseBase* Base, BSTR TypeID) override {
    base_ = Base;
    typeId_ = com::View(TypeID);
    return S_OK;
  }

 private:
  com::Ref<IUnitbaseBase> base_;
  com::String typeId_;
};

}  // namespace unitpages
