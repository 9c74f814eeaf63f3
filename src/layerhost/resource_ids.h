#pragma once

namespace layerhost {

inline constexpr int IDS_PRODUCT = 101;
inline constexpr int IDS_PRODUCT_DESCRIPTION = 102;

}  // namespace layerhost
