// Commands, tools, menus and bars: what the system's servers answer, and what the host applications make of
// it. Windows, pictures and pointers are handles of the window system.
#pragma once

#include "idl/types.h"

struct IHostIdentifier;

// ---- answered by the servers

struct IHostCommand : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{36B06538-4437-11D1-B970-080009EE4E51}"_guid;
  virtual HRESULT get_Enabled(VARIANT_BOOL* Enabled) = 0;  // a failure: not enabled
  virtual HRESULT get_Checked(VARIANT_BOOL* Checked) = 0;
  virtual HRESULT get_Name(BSTR* Name) = 0;  // not unique; the class ID is the key
  virtual HRESULT get_Caption(BSTR* Caption) = 0;
  virtual HRESULT get_Tooltip(BSTR* Tooltip) = 0;
  virtual HRESULT get_Message(BSTR* Message) = 0;
  virtual HRESULT get_HelpFile(BSTR* HelpFile) = 0;
  virtual HRESULT get_HelpContextID(int32_t* HelpContextID) = 0;
  virtual HRESULT get_Bitmap(uint32_t* Bitmap) = 0;  // stays the command's
  virtual HRESULT get_Category(BSTR* Category) = 0;
  virtual HRESULT OnCreate(IUnknown* Hook) = 0;  // the application
  virtual HRESULT OnClick() = 0;
};

// A command that takes the mouse on the map while it is the current tool. `OnClick` activates it.
// Button: 1 left, 2 right, 4 middle. Shift: 1 Shift, 2 Ctrl, 4 Alt. Places are pixels of the map window.
struct IHostTool : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2A6B0172-4ED2-11D0-98BE-00805F7CED21}"_guid;
  virtual HRESULT get_Cursor(uint32_t* Cursor) = 0;
  virtual HRESULT OnMouseDown(int32_t Button, int32_t Shift, int32_t X, int32_t Y) = 0;
  virtual HRESULT OnMouseMove(int32_t Button, int32_t Shift, int32_t X, int32_t Y) = 0;
  virtual HRESULT OnMouseUp(int32_t Button, int32_t Shift, int32_t X, int32_t Y) = 0;
  virtual HRESULT OnDblClick() = 0;
  virtual HRESULT OnKeyDown(int32_t KeyCode, int32_t Shift) = 0;
  virtual HRESULT OnKeyUp(int32_t KeyCode, int32_t Shift) = 0;
  virtual HRESULT OnContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) = 0;
  virtual HRESULT Refresh(uint32_t hDC) = 0;               // after the map was shown anew
  virtual HRESULT Deactivate(VARIANT_BOOL* Complete) = 0;  // false: it stays the current tool
};

// For tools that mark something under the pointer.
struct IHostPointerTool : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BCD2AA03-CA60-4EDA-9ADF-82ABBCEA65E2}"_guid;
  virtual HRESULT OnMouseLeave() = 0;  // the pointer has left the map
};

// For tools that act on several clicks.
struct IHostPendingClicks : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{9A9B56DD-F0D6-4557-A6D9-D9B5CCEE5A47}"_guid;
  // Whether something has been clicked that waits for another click. An undo takes back only that, as Escape
  // does.
  virtual HRESULT get_Waits(VARIANT_BOOL* Waits) = 0;
};

// Handed to a control that got the focus; it reports when the focus may go back to the map.
struct IHostCompletion : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BFBCFEC7-A0DE-442B-9BB9-12097926B012}"_guid;
  virtual HRESULT SetComplete() = 0;
};

enum HostBarKind : int32_t { hostBarToolbar = 0, hostBarMenu = 1, hostBarShortcutMenu = 2 };

// A command that shows a window of its own in a bar.
struct IHostToolControl : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E101A838-0F5A-4935-80E3-A658787E7871}"_guid;
  virtual HRESULT get_hWnd(int32_t* hWnd) = 0;
  virtual HRESULT OnFocus(IHostCompletion* Completion) = 0;
  virtual HRESULT OnDrop(HostBarKind Kind, VARIANT_BOOL* MayStand) = 0;
};

// A class that stands for several commands. The sub-type comes before any other call.
struct IHostMenuItemFacet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5A141A5B-D096-11D1-B9A9-080009EE4E51}"_guid;
  virtual HRESULT put_SubType(int32_t SubType) = 0;
  virtual HRESULT get_SubTypeCount(int32_t* Count) = 0;
};

// One entry of a bar or menu, filled in by its definition.
struct IHostItemDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{88E01A3B-0BD7-4B67-9B3F-E871465255F0}"_guid;
  virtual HRESULT put_ID(BSTR ClassID) = 0;           // braced
  virtual HRESULT put_Group(VARIANT_BOOL Group) = 0;  // a separator stands before it
  virtual HRESULT put_SubType(int32_t SubType) = 0;
};

// The items belong to the latest count.
struct IHostToolbarDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8094C94C-8F7F-4F8C-8637-8630A72F9290}"_guid;
  virtual HRESULT get_ItemCount(int32_t* Count) = 0;
  virtual HRESULT GetItemInfo(int32_t Index, IHostItemDef* Item) = 0;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Caption(BSTR* Caption) = 0;
};

struct IHostMenuDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{58E2C6A1-CD8D-11D1-91A7-0080C718DF97}"_guid;
  virtual HRESULT get_ItemCount(int32_t* Count) = 0;
  virtual HRESULT GetItemInfo(int32_t Index, IHostItemDef* Item) = 0;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Caption(BSTR* Caption) = 0;
};

// Marks menus that open at the pointer and never stand in the menu bar.
struct IHostShortcutMenu : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{68E13AF7-F1BF-11D1-949F-080009EEBECB}"_guid;
};

// Names the menu of an object that was clicked in the contents list.
struct IHostContextAnalyzer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8CF59A77-3BF9-4979-8AE9-6D1A32EE3571}"_guid;
  virtual HRESULT get_Rank(int32_t* Rank) = 0;  // the highest that answers wins
  virtual HRESULT put_Rank(int32_t Rank) = 0;
  virtual HRESULT Analyze(IUnknown* Object, IHostIdentifier** Menu) = 0;  // S_FALSE and null: not mine
};

// ---- answered by the host

// An item of a bar or menu.
struct IHostFrameworkFacet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{423B7723-B858-11D1-947B-080009EEBECB}"_guid;
  virtual HRESULT get_Command(IHostCommand** Command) = 0;  // null for a submenu
  virtual HRESULT get_Group(VARIANT_BOOL* Group) = 0;
  virtual HRESULT get_Caption(BSTR* Caption) = 0;
};

inline constexpr int32_t hostDockHide = 0, hostDockShow = 0x40;

// A bar or menu. It is an item, too, as it can stand in another one.
struct IHostFrameworkFacet2 : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{32E9D003-B867-11D1-947B-080009EEBECB}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_Item(int32_t Index, IHostFrameworkFacet** Item) = 0;
  virtual HRESULT Dock(int32_t Flags, IHostFrameworkFacet2* Neighbour) = 0;  // all but hostDockHide show it
  virtual HRESULT IsVisible(VARIANT_BOOL* Visible) = 0;
};

struct IHostCommandBars : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B9D52A51-BA15-4A95-9519-F96A817DE276}"_guid;
  // Bars and menus by the class ID of their definition, commands by their own, also when they stand on no
  // bar. `Identifier` holds an IHostIdentifier. The flags have no effect. Null when there is none.
  virtual HRESULT Find(VARIANT Identifier, VARIANT_BOOL Recursive, VARIANT_BOOL Create,
                       IHostFrameworkFacet** Item) = 0;
};

// ---- categories

inline constexpr CATID CATID_HostMapCommands = "{B56A7C42-83D4-11D2-A2E9-080009B6F22B}"_guid;
inline constexpr CATID CATID_HostMapBars = "{B56A7C4A-83D4-11D2-A2E9-080009B6F22B}"_guid;
inline constexpr CATID CATID_HostContextAnalyzers = "{0C452011-84CB-11D2-AE68-080009EC732A}"_guid;

// ---- commands of the host that menus of the servers list

// By sub-type: 3 removes the selected layer, 9 shows its properties.
inline constexpr CLSID CLSID_HostLayerMenuItems = "{18DF94D9-0F8A-11D2-94B1-080009EEBECB}"_guid;
// Zooms to where the selected layer is drawn.
inline constexpr CLSID CLSID_HostZoomToLayerScale = "{2CB757F8-D42A-11D2-AAFF-000000000000}"_guid;
