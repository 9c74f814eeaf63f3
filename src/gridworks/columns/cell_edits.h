// How a cell is edited: the kind of editor and its limits. They hold no values and know no grid.
#pragma once

#include <vector>

#include "com/answer.h"
#include "com/variant.h"
#include "gridworks/columns/stored_object.h"
#include "idl/gridworks.h"

namespace gridworks {

// What the descriptors of plain fields have in common. Stored: i32 editor, and of all but the basic one
// i32 kind of value; limits follow.
template <class Self, const CLSID& clsid, class Interface, InPlaceCtlType editor, InPlaceEditCtlSubType kind>
class FieldEdit : public StoredObject<Self, clsid, Interface> {
 public:
  HRESULT get_CtlType(InPlaceCtlType* type) override { return com::Answer(type_, type); }
  // Of the editors, a plain field can be given these three. Any other is refused and the current
  // one stays.
  HRESULT put_CtlType(InPlaceCtlType type) override {
    if (type != ipStatic && type != ipEditBox && type != ipSheetboxColor) return E_INVALIDARG;
    type_ = type;
    return S_OK;
  }
  // The kind is fixed by the class and has no setter; a different kind of value needs a different
  // descriptor.
  HRESULT get_CtlSubType(InPlaceEditCtlSubType* type) override { return com::Answer(kind, type); }

 protected:
  // The kind is read to move the stream past it and then dropped, since the class already settles
  // it. Without this step the limits of the derived classes would be read 4 bytes too early.
  HRESULT Read(IStream* stream) override {
    int32_t type = 0, stored = 0;
    RETURN_IF_FAILED(com::ReadValue(stream, &type));
    type_ = static_cast<InPlaceCtlType>(type);
    return kBasic ? S_OK : com::ReadValue(stream, &stored);
  }
  HRESULT Write(IStream* stream, bool) override {
    RETURN_IF_FAILED(com::WriteValue(stream, int32_t{type_}));
    return kBasic ? S_OK : com::WriteValue(stream, int32_t{kind});
  }
  // Adds to the total, as the overrides do, so it doesn't matter whether they add their own bytes
  // before or after calling this.
  HRESULT AddSize(uint64_t* size) override {
    *size += kBasic ? 4 : 8;
    return S_OK;
  }

 private:
  // Told by the interface and not by the kind, because the basic and the text editor both have
  // ipeText.
  static constexpr bool kBasic = std::is_same_v<Interface, IGridCellEditBase>;
  // Starts with the class's usual editor, until put_CtlType or Read replaces it.
  InPlaceCtlType type_ = editor;
};

// Adds nothing to the shared part, so 4 bytes for the editor are all that is stored.
class BasicEdit final
    : public FieldEdit<BasicEdit, CLSID_GridCellEditBasic, IGridCellEditBase, ipStatic, ipeText> {};

// i32 longest text
class TextEdit final
    : public FieldEdit<TextEdit, CLSID_GridCellEditText, IGridCellEditText, ipEditBox, ipeText> {
 public:
  HRESULT get_MaxLength(int32_t* length) override { return com::Answer(maxLength_, length); }
  // The least is 1. Zero and negative lengths are refused, and the former length stays.
  HRESULT put_MaxLength(int32_t length) override {
    if (length < 1) return E_INVALIDARG;
    maxLength_ = length;
    return S_OK;
  }

 private:
  HRESULT Read(IStream* stream) override;
  HRESULT Write(IStream* stream, bool clearDirty) override;
  // 4 bytes for the length and 8 from the shared part make 12.
  HRESULT AddSize(uint64_t* size) override {
    *size += 4;
    return FieldEdit::AddSize(size);
  }

  int32_t maxLength_ = 256;
};

// Bounds of one type, VT_EMPTY while there are none. Stored as two values.
class ValueRange {
 public:
  // The type is what Set converts both bounds to. It is chosen by the owning descriptor and isn't
  // stored as a value of its own.
  explicit ValueRange(VARTYPE type) : type_(type) {}
  HRESULT Set(const VARIANT& min, const VARIANT& max);
  HRESULT Get(VARIANT* min, VARIANT* max) const;
  HRESULT Read(IStream* stream);
  HRESULT Write(IStream* stream) const;
  HRESULT AddSize(uint64_t* size) const;

 private:
  VARTYPE type_;
  com::Variant min_, max_;
};

class IntegerEdit final
    : public FieldEdit<IntegerEdit, CLSID_GridCellEditInteger, IGridCellEditInteger, ipEditBox, ipeInteger> {
 public:
  // Bounds may come in as another type if they can be converted; E_INVALIDARG is the answer if one
  // can't.
  HRESULT SetRange(VARIANT min, VARIANT max) override { return range_.Set(min, max); }
  HRESULT GetRange(VARIANT* min, VARIANT* max) override { return range_.Get(min, max); }

 private:
  HRESULT Read(IStream* stream) override;
  HRESULT Write(IStream* stream, bool clearDirty) override;
  HRESULT AddSize(uint64_t* size) override;

  // Bounds are 32-bit integers, so 3000000000 is too large for one.
  ValueRange range_{VT_I4};
};

// the range, i32 decimals, i16 with exponent
class DecimalEdit final
    : public FieldEdit<DecimalEdit, CLSID_GridCellEditDecimal, IGridCellEditDecimal, ipEditBox, ipeDecimal> {
 public:
  HRESULT SetRange(VARIANT min, VARIANT max) override { return range_.Set(min, max); }
  HRESULT GetRange(VARIANT* min, VARIANT* max) override { return range_.Get(min, max); }
  HRESULT get_Precision(int32_t* precision) override { return com::Answer(precision_, precision); }
  // Values below -1 are raised to -1 instead of being refused: -5 becomes -1, while 0 and 4 stay
  // as they are.
  HRESULT put_Precision(int32_t precision) override {
    precision_ = std::max(precision, -1);
    return S_OK;
  }
  HRESULT get_ScientificFormat(VARIANT_BOOL* on) override { return com::Answer(scientific_, on); }
  HRESULT put_ScientificFormat(VARIANT_BOOL on) override {
    scientific_ = on;
    return S_OK;
  }

 private:
  HRESULT Read(IStream* stream) override;
  HRESULT Write(IStream* stream, bool clearDirty) override;
  HRESULT AddSize(uint64_t* size) override;

  // Bounds are doubles, so fractions are kept.
  ValueRange range_{VT_R8};
  int32_t precision_ = 2;
  // A VARIANT_BOOL has 16 bits and its true value is -1. This is why the flag takes 2 bytes in the
  // stream.
  VARIANT_BOOL scientific_ = VARIANT_FALSE;
};

// Stored: text control.
class ControlEdit final : public StoredObject<ControlEdit, CLSID_GridCellEditActiveX, IGridCellEditActiveX> {
 public:
  // Fixed, and not stored either: this class doesn't build on FieldEdit, so its stream begins with
  // the control's text.
  HRESULT get_CtlType(InPlaceCtlType* type) override { return com::Answer(ipActiveX, type); }
  HRESULT put_ControlID(BSTR id) override;
  HRESULT get_ControlID(BSTR* id) override { return id_.CopyTo(id); }

 private:
  HRESULT Read(IStream* stream) override { return common::ReadBSTRFromStream(stream, &id_); }
  HRESULT Write(IStream* stream, bool) override { return common::WriteBSTRToStream(stream, id_); }
  HRESULT AddSize(uint64_t* size) override {
    *size += common::GetBSTRStreamSize(id_);
    return S_OK;
  }

  // Text form of the control's class ID, empty while none is chosen.
  com::String id_;
};

// Stored: i16 to open, text title, extension, name, i32 number of filters, each a description and a pattern.
class FileEdit final : public StoredObject<FileEdit, CLSID_GridCellEditFileDialog, IGridCellEditFileDialog> {
 public:
  HRESULT get_CtlType(InPlaceCtlType* type) override { return com::Answer(ipSheetboxFile, type); }
  HRESULT put_DialogType(VARIANT_BOOL open) override {
    open_ = open;
    return S_OK;
  }
  HRESULT get_DialogType(VARIANT_BOOL* open) override { return com::Answer(open_, open); }
  HRESULT put_Title(BSTR title) override { return Keep(&title_, title); }
  HRESULT get_Title(BSTR* title) override { return title_.CopyTo(title); }
  HRESULT put_DefaultExtension(BSTR extension) override { return Keep(&extension_, extension); }
  HRESULT get_DefaultExtension(BSTR* extension) override { return extension_.CopyTo(extension); }
  HRESULT put_DefaultFileName(BSTR name) override { return Keep(&name_, name); }
  HRESULT get_DefaultFileName(BSTR* name) override { return name_.CopyTo(name); }
  HRESULT get_FileFilterCount(int32_t* count) override {
    return com::Answer(static_cast<int32_t>(filters_.size()), count);
  }
  HRESULT GetFileFilter(int32_t index, BSTR* description, BSTR* pattern) override;
  // Appends at the end, so the indexes of earlier filters stay valid. The same description or
  // pattern may be added twice.
  HRESULT AddFileFilter(BSTR description, BSTR pattern) override;

 private:
  struct Filter {
    com::String description, pattern;
  };
  // Shared by the setters of the three texts. Empty text is accepted here, unlike in the parts of
  // a filter.
  static HRESULT Keep(com::String* member, BSTR text) {
    *member = com::View(text);
    return S_OK;
  }
  HRESULT Read(IStream* stream) override;
  HRESULT Write(IStream* stream, bool clearDirty) override;
  HRESULT AddSize(uint64_t* size) override;

  // A new descriptor stands for a dialog that opens files.
  VARIANT_BOOL open_ = VARIANT_TRUE;
  com::String title_, extension_, name_;
  // The order of adding is the order of the indexes and of the stream, so it survives saving and
  // loading.
  std::vector<Filter> filters_;
};

}  // namespace gridworks
