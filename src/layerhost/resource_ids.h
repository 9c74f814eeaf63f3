#pragma once

namespace layerhost {

inline constexpr int IDS_PRODUCT = 101;
inline constexpr int IDS_PRODUCT_DESCRIPTION = 102;

inline constexpr int IDS_FACTORY_NAME = 1501;
inline constexpr int IDS_FACTORY_CATEGORY = 1502;

inline constexpr int IDB_LAYER_SMALL = 1567;
inline constexpr int IDB_LAYER_LARGE = 1568;

}  // namespace layerhost
