/*
 * Numbers for the text and bitmaps of the layer commands, menus and factory; the survey extension
 * hands the first two to os::Text for its product name and description. Being inline constexpr,
 * they have one definition however many sources include them. The values are distinct but not in
 * ascending order, so check a new one against the whole list, not just its neighbours.
 */
#pragma once

namespace layerhost {

inline constexpr int IDS_PRODUCT = 101;
inline constexpr int IDS_PRODUCT_DESCRIPTION = 102;

inline constexpr int IDS_FACTORY_NAME = 1501;
inline constexpr int IDS_FACTORY_CATEGORY = 1502;

inline constexpr int IDB_LAYER_SMALL = 1567;
inline constexpr int IDB_LAYER_LARGE = 1568;

inline constexpr int IDS_LAYER_MENU = 1508;
inline constexpr int IDS_SUBLAYER_MENU = 1529;
inline constexpr int IDS_DATA_MENU = 1554;

inline constexpr int IDS_LAYER_COMMANDS = 1540;
inline constexpr int IDS_SUBLAYER_COMMANDS = 1562;
inline constexpr int IDS_COPY = 1539;
inline constexpr int IDS_COPY_MESSAGE = 1537;
inline constexpr int IDB_COPY = 1573;
inline constexpr int IDS_REMOVE = 1560;
inline constexpr int IDS_REMOVE_MESSAGE = 1561;
inline constexpr int IDS_REMOVE_OPERATION = 1564;
inline constexpr int IDB_REMOVE = 1577;
inline constexpr int IDS_ZOOM = 1541;
inline constexpr int IDS_ZOOM_MESSAGE = 1542;
inline constexpr int IDB_ZOOM = 1574;
inline constexpr int IDS_SAVE = 1543;
inline constexpr int IDS_SAVE_MESSAGE = 1544;
inline constexpr int IDS_SAVE_TITLE = 1545;
inline constexpr int IDS_SET_SOURCE = 1548;
inline constexpr int IDS_SET_SOURCE_MESSAGE = 1547;
inline constexpr int IDS_SOURCE_TITLE = 1549;

}  // namespace layerhost
