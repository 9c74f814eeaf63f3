// The host applications as the system's servers see them: extensions, application, document, windows.
#pragma once

#include "idl/host_commands.h"
#include "idl/host_editor.h"

struct IHostDisplay;
struct IHostLayer;
struct IHostMap;
struct IHostMapView;
struct IHostPoint;
struct IHostScreenDisplay;

// ---- answered by the servers

struct IHostExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7F657EC9-DBF1-11D2-9F2F-00C04F6BC69E}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  // VT_UNKNOWN: the application; for extensions of the editor, the editor.
  virtual HRESULT Startup(VARIANT* InitializationData) = 0;
  virtual HRESULT Shutdown() = 0;
};

enum HostExtensionState : int32_t { hostExtensionEnabled = 1, hostExtensionDisabled = 2 };

// Extensions that the user can switch off.
struct IHostExtensionConfig : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{12A4C258-CC9D-4CA7-9F29-79DED88DD45F}"_guid;
  virtual HRESULT get_ProductName(BSTR* Name) = 0;
  virtual HRESULT get_Description(BSTR* Description) = 0;
  virtual HRESULT get_State(HostExtensionState* State) = 0;
  virtual HRESULT put_State(HostExtensionState State) = 0;
};

struct IHostExtensionManager : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{05C71634-D9D5-4D6F-B68E-D7661142FA06}"_guid;
  virtual HRESULT get_ExtensionCount(int32_t* Count) = 0;
  virtual HRESULT get_Extension(int32_t Index, IHostExtension** Extension) = 0;
  virtual HRESULT get_ExtensionCLSID(int32_t Index, IHostIdentifier** Identifier) = 0;
  // VT_DISPATCH or VT_UNKNOWN: an IHostIdentifier; VT_BSTR: the extension's name.
  virtual HRESULT FindExtension(VARIANT NameOrID, IHostExtension** Extension) = 0;
};

// Fired by the document.
struct IHostDocumentEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6DB7C4BD-0A7C-11D1-86AA-0000F8751720}"_guid;
  virtual HRESULT ActiveViewChanged() = 0;
  virtual HRESULT MapsChanged() = 0;  // never fired
  virtual HRESULT OnContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) = 0;
  virtual HRESULT NewDocument() = 0;
  virtual HRESULT OpenDocument() = 0;
  virtual HRESULT BeforeCloseDocument(VARIANT_BOOL* Cancel) = 0;
  virtual HRESULT CloseDocument() = 0;
};

// What property pages of layers, maps and survey objects tell about themselves. `Objects` is an array of
// VT_UNKNOWN.
struct IHostPropertyPageExt : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0C3FEB49-8507-48DE-A1B9-EC420D36D2AE}"_guid;
  virtual HRESULT get_Priority(int32_t* Priority) = 0;  // pages stand in ascending order
  virtual HRESULT Applies(VARIANT Objects, VARIANT_BOOL* Applies) = 0;
  virtual HRESULT CreateCompatibleObject(VARIANT Kind, VARIANT* Object) = 0;
  virtual HRESULT QueryObject(VARIANT Object) = 0;
  virtual HRESULT get_HelpFile(int32_t ControlID, BSTR* HelpFile) = 0;
  virtual HRESULT get_HelpContextID(int32_t ControlID, int32_t* HelpContextID) = 0;
  virtual HRESULT Cancel() = 0;
};

// ---- answered by the host

struct IHostDocument;

struct IHostStatusBar : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{51FA7EC9-77B4-4C4C-B8FA-71371672184F}"_guid;
  virtual HRESULT put_Message(int32_t Pane, BSTR Text) = 0;  // pane 0
};

struct IHostApplication : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8E52B9A5-307B-11D2-94C9-080009EEBECB}"_guid;
  virtual HRESULT get_Document(IHostDocument** Document) = 0;
  virtual HRESULT get_hWnd(int32_t* hWnd) = 0;  // the main window
  virtual HRESULT FindExtension(IHostIdentifier* Identifier,
                                IHostExtension** Extension) = 0;  // null when absent
  virtual HRESULT get_CurrentTool(IHostFrameworkFacet** Item) = 0;
  // Null only forgets the current one: who puts it has deactivated the tool.
  virtual HRESULT put_CurrentTool(IHostFrameworkFacet* Item) = 0;
  virtual HRESULT get_StatusBar(IHostStatusBar** StatusBar) = 0;
};

// The map editor answers it, the catalog doesn't.
struct IHostMapApplication : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{AE8FA289-0443-4BE4-BF0A-531198699ACF}"_guid;
  virtual HRESULT get_Display(IHostScreenDisplay** Display) = 0;
};

enum HostPaneSide : int32_t { hostPaneLeft = 0, hostPaneRight = 1, hostPaneBottom = 2 };

// Told when the user closes a pane; its window is hidden then and can be shown again.
struct IHostPaneOwner : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{99B9C53E-5FC8-47EF-99ED-BD699267C19E}"_guid;
  virtual HRESULT OnPaneClosed(int32_t hWnd) = 0;
};

// Places beside the map (answered by the application). A pane is named by the window that it holds.
struct IHostPanes : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{A22C4D04-3BBB-434F-9ED1-398C9A33850A}"_guid;
  // Takes the window in, hidden. `Owner` may be null; it isn't counted and must call `Remove`.
  virtual HRESULT Add(BSTR Title, int32_t hWnd, HostPaneSide Side, IHostPaneOwner* Owner) = 0;
  virtual HRESULT Remove(int32_t hWnd) = 0;
  virtual HRESULT Show(int32_t hWnd) = 0;
  virtual HRESULT Hide(int32_t hWnd) = 0;
  virtual HRESULT IsVisible(int32_t hWnd, VARIANT_BOOL* Visible) = 0;
};

// One object from the application's start to its end; New and Open fill it anew. Fires IHostDocumentEvents.
struct IHostDocument : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CFD92BA9-60D0-44EB-A6DE-C249FE4BAC12}"_guid;
  virtual HRESULT get_CommandBars(IHostCommandBars** CommandBars) = 0;
  virtual HRESULT get_PathName(BSTR* PathName) = 0;  // empty until it was saved
};

struct IHostMaps : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{028C2457-1E4C-4C2F-805F-F5A1877D40A5}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_Item(int32_t Index, IHostMap** Map) = 0;
};

// What the document can undo.
struct IHostOperationStack : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B5923CF5-F793-4BA4-8C2D-A38AA3B605AF}"_guid;
  virtual HRESULT Do(IHostOperation* Operation) = 0;  // calls its `Do` and keeps it when that succeeded
  virtual HRESULT Undo() = 0;                         // S_FALSE: there is nothing
  virtual HRESULT Redo() = 0;
  virtual HRESULT get_UndoOperation(IHostOperation** Operation) = 0;  // the next one, or null
  virtual HRESULT get_RedoOperation(IHostOperation** Operation) = 0;
};

struct IHostContentsView : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C30C46DE-3C5F-48E8-A9B2-E9099B505F8C}"_guid;
  virtual HRESULT Refresh(VARIANT Item) = 0;  // VT_UNKNOWN: a layer; else everything
};

struct IHostMapDocument : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{1A342623-DD0F-4E8A-8B51-E6C422C360A0}"_guid;
  virtual HRESULT get_ActiveView(IHostMapView** View) = 0;
  virtual HRESULT get_FocusMap(IHostMap** Map) = 0;
  virtual HRESULT get_Maps(IHostMaps** Maps) = 0;
  virtual HRESULT get_SelectedLayer(
      IHostLayer** Layer) = 0;  // chosen in the contents list, sublayers included
  virtual HRESULT putref_SelectedLayer(IHostLayer* Layer) = 0;
  // Where the pointer was at the last mouse event: one object in the map's reference, to be cloned.
  virtual HRESULT get_CurrentLocation(IHostPoint** Point) = 0;
  virtual HRESULT UpdateContents() = 0;
  virtual HRESULT get_OperationStack(IHostOperationStack** Stack) = 0;
  virtual HRESULT get_RelativePaths(VARIANT_BOOL* RelativePaths) = 0;
  virtual HRESULT put_RelativePaths(VARIANT_BOOL RelativePaths) = 0;
  virtual HRESULT get_ContentsView(IHostContentsView** View) = 0;  // null without a window
};

// ---- categories

inline constexpr CATID CATID_HostMapExtensions = "{B56A7C45-83D4-11D2-A2E9-080009B6F22B}"_guid;
inline constexpr CATID CATID_HostEditorExtensions = "{58122E51-D89C-11D2-9F25-00C04F6BC979}"_guid;
inline constexpr CATID CATID_HostPropertyPages = "{C899AE27-E515-11D1-877C-0000F8751720}"_guid;
inline constexpr CATID CATID_HostLayerPages = "{1476C782-6F57-11D2-A2C6-080009B6F22B}"_guid;
inline constexpr CATID CATID_HostMapPages = "{AE76C8D2-A58A-11D2-A2FE-080009B6F22B}"_guid;
