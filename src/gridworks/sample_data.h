/*
 * Offers one fixed text as a data object, in the single format CF_UNICODETEXT. GetData asks
 * QueryGetData first, so both refuse the same formats, and then copies the text into the caller's
 * vector.
 */
#pragma once

#include <cstring>

#include "com/object.h"
#include "idl/gridworks.h"
#include "ui/windows/clipboard.h"
#include "ui/windows/drag_drop.h"

namespace gridworks {

// A text to drag, for clients without data of their own: to try things out.
class SampleData final : public com::Object<SampleData, IUltraGridDataObject, IDataObject> {
 public:
  HRESULT Invoke(int32_t, uint16_t, DISPPARAMS*, VARIANT*) override { return DISP_E_MEMBERNOTFOUND; }
  HRESULT QueryGetData(ui::UINT format) override {
    return format == ui::CF_UNICODETEXT ? S_OK : E_INVALIDARG;
  }
  HRESULT GetData(ui::UINT format, std::vector<uint8_t>* data) override {
    if (!data) return E_POINTER;
    RETURN_IF_FAILED(QueryGetData(format));
    static constexpr std::u16string_view kText = u"This is data from the UltraGrid";
    return com::Guard([&] {
      // The vector counts bytes, two for each char16_t, so the copy below takes its length from
      // it.
      data->resize(kText.size() * sizeof(char16_t));
      std::memcpy(data->data(), kText.data(), data->size());
    });
  }
};

}  // namespace gridworks
