// Colours as objects.
#pragma once

#include "idl/host_symbols.h"
#include "map/core/colour.h"
#include "map/stored_object.h"
#include "map/symbols/changes.h"

namespace map {

// Holds the colour twice, as parts and packed, and stores both. The order in Fields is the stored
// form, so changing it makes saved colours unreadable.
struct StoredColour {
  HueColour parts;
  ui::Color packed = 0;
  VARIANT_BOOL none = VARIANT_FALSE;
  void Fields(StoredFields& fields) { fields(parts.hue)(parts.saturation)(parts.brightness)(packed)(none); }
};

class ColourObject final : public StoredObject<ColourObject, StoredColour, IHostRgbColor> {
 public:
  static constexpr CLSID kClass = CLSID_HostRgbColor;

  HRESULT put_Value(uint32_t Value) override {
    // The top byte is dropped, so the stored value can't be mistaken for anything but a 24-bit
    // colour.
    value_.packed = Value & 0xFFFFFF;
    value_.parts = UnpackColour(value_.packed);
    Changed();
    return S_OK;
  }
  HRESULT get_Value(uint32_t* Value) override { return Put(value_.packed, Value); }
  HRESULT get_NoColor(VARIANT_BOOL* NoColor) override { return Put(value_.none, NoColor); }
  HRESULT put_NoColor(VARIANT_BOOL NoColor) override {
    // Any nonzero value becomes VARIANT_TRUE, because IsEqual compares stored bytes and 1 would
    // differ from -1.
    return Set(&value_.none, NoColor ? VARIANT_TRUE : VARIANT_FALSE);
  }

  HRESULT get_Hue(int32_t* Degrees) override { return Put(value_.parts.hue, Degrees); }
  HRESULT put_Hue(int32_t Degrees) override { return SetPart(&value_.parts.hue, Degrees, 360); }
  HRESULT get_Saturation(int32_t* Percent) override { return Put(value_.parts.saturation, Percent); }
  HRESULT put_Saturation(int32_t Percent) override { return SetPart(&value_.parts.saturation, Percent, 100); }
  HRESULT get_Brightness(int32_t* Percent) override { return Put(value_.parts.brightness, Percent); }
  HRESULT put_Brightness(int32_t Percent) override { return SetPart(&value_.parts.brightness, Percent, 100); }

 private:
  // Changes one part and packs the colour anew, without working the parts out again from it. A hue
  // of 200 put on a grey is therefore kept, and shows once the saturation is raised. Both limits
  // are allowed, 360 degrees included; outside them nothing changes.
  HRESULT SetPart(int* part, int32_t value, int32_t highest) {
    if (value < 0 || value > highest) return E_INVALIDARG;
    *part = value;
    value_.packed = PackColour(value_.parts);
    Changed();
    return S_OK;
  }
  // Replaces the base's version, so it has to set dirty_ itself; the count makes displays prepare
  // their pens and pictures again.
  void Changed() override {
    dirty_ = true;
    ++symbolChanges;
  }
};

// What is drawn with a colour object; `missing` for none.
ui::Color ColourOf(IHostColor* colour, ui::Color missing);
com::Ref<IHostColor> NewColour(ui::Color packed);

}  // namespace map
