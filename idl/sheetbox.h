// Property dialogs and the pages in them.
#pragma once

#include "idl/types.h"

struct IPropertyPage;
struct ISpecifyPropertyPages;

enum voskSurveyPropertyDlgStyle : int32_t {
  voskSurveyPropertyDlgWizard = 1,
  voskSurveyPropertyDlgTabbed = 2,
  voskSurveyPropertyDlgSinglePage = 3,
  voskSurveyPropertyDlgSinglePageNoOK = 4,
};

enum voskSurveyPropertyDlgControl : int32_t {
  voskSurveyDlgCtrlCancel = 1,
  voskSurveyDlgCtrlApply = 2,
  voskSurveyDlgCtrlNext = 3,
  voskSurveyDlgCtrlBack = 4,
  voskSurveyDlgCtrlFinish = 5,
  voskSurveyDlgCtrlHelp = 6,
};

// Where a dialog opens: at a given point on the screen, in its owner, or on the screen.
enum voskSurveyDlgStartupPosition : int32_t {
  voskSurveyDlgStartupWindowsDefault = 0,
  voskSurveyDlgStartupManualByUL = 1,
  voskSurveyDlgStartupManualByUR = 2,
  voskSurveyDlgStartupManualByLL = 3,
  voskSurveyDlgStartupManualByLR = 4,
  voskSurveyDlgStartupManualByCenter = 5,
  voskSurveyDlgStartupCenterOwner = 6,
  voskSurveyDlgStartupCenterScreen = 7,
  voskSurveyDlgStartupCascaded = 8,
};

// A dialog of property pages that all edit the same objects. Pages and objects are added before it is shown.
struct IPropertyDlg : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2A831D93-4D97-11D4-BA1E-BC7C9D000000}"_guid;
  virtual HRESULT AppendPage(GUID Clsid, VARIANT_BOOL PageReadOnly) = 0;
  virtual HRESULT AppendPageByProgID(BSTR ProgID, VARIANT_BOOL PageReadOnly) = 0;  // or a class id in braces
  virtual HRESULT AddObject(IUnknown* Object) = 0;
  // An object that names its pages.
  virtual HRESULT AddObjectEx(ISpecifyPropertyPages* Pages, VARIANT_BOOL ReadOnly) = 0;
  virtual HRESULT DoModal(voskSurveyPropertyDlgStyle Style, int32_t Window, BSTR Title,
                          voskSurveyDlgStartupPosition StartupPos, int32_t StartupX, int32_t StartupY,
                          VARIANT_BOOL* Ok) = 0;
  virtual HRESULT RefreshPage(int32_t PageIdx) = 0;
  virtual HRESULT Apply() = 0;
  virtual HRESULT ErrorMessage(BSTR ErrorMessage) = 0;
  virtual HRESULT EnableControl(voskSurveyPropertyDlgControl Control, VARIANT_BOOL Enable) = 0;
  virtual HRESULT put_PageReadOnly(int32_t PageIdx, VARIANT_BOOL PageReadOnly) = 0;
  virtual HRESULT get_PageReadOnly(int32_t PageIdx, VARIANT_BOOL* PageReadOnly) = 0;
  virtual HRESULT get_ActivePage(int32_t* ActivePage) = 0;
  virtual HRESULT put_PageTitle(int32_t PageIdx, BSTR PageTitle) = 0;
  virtual HRESULT get_Page(int32_t PageIdx, IPropertyPage** Page) = 0;
  virtual HRESULT get_PageCount(int32_t* PageCount) = 0;
  virtual HRESULT put_InitialPage(int32_t InitialPage) = 0;  // tabbed dialogs only
};

// What a page may answer besides IPropertyPage.
struct IPropertyPageEx : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C547FA31-2947-11D3-BB25-204C4F4F5020}"_guid;
  virtual HRESULT put_ReadOnly(VARIANT_BOOL ReadOnly) = 0;
  virtual HRESULT get_ReadOnly(VARIANT_BOOL* ReadOnly) = 0;
  virtual HRESULT RefreshPage() = 0;
};

struct IPropertyDlgPage : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C0AB9191-133F-11D5-BAE9-C8AA62000000}"_guid;
  virtual HRESULT CreateCompatibleObject(VARIANT Kind, VARIANT* Object) = 0;
  virtual HRESULT QueryObject(VARIANT Object) = 0;
  virtual HRESULT GetHelpFile(int32_t ControlID, BSTR* HelpFile) = 0;
  virtual HRESULT GetHelpId(int32_t ControlID, int32_t* HelpID) = 0;
  virtual HRESULT Applies(VARIANT Objects, VARIANT_BOOL* Applies) = 0;
};

// A dialog to edit a text of several lines.
struct IEditDlg : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{917F1431-2103-11D5-BAFA-46BEA9000000}"_guid;
  virtual HRESULT DoModal(int32_t Window, BSTR Title, voskSurveyDlgStartupPosition StartupPos,
                          int32_t StartupX, int32_t StartupY, BSTR EditText, BSTR* EditedText,
                          VARIANT_BOOL* Ok) = 0;
};

inline constexpr GUID CLSID_PropertyDlg = "{2A831D94-4D97-11D4-BA1E-BC7C9D000000}"_guid;
inline constexpr GUID CLSID_EditDlg = "{917F1432-2103-11D5-BAFA-46BEA9000000}"_guid;

// Events of the property dialog, sent by number. The first and third answer whether to go on.
inline constexpr GUID DIID_IPropertyDlgEvents = "{6760EB41-4DAD-11D4-BA1E-BC7C9D000000}"_guid;
enum : int32_t {
  DISPID_IPropertyDlgEvents_BeforeApplyChanges = 1,  // -> VARIANT_BOOL
  DISPID_IPropertyDlgEvents_AfterApplyChanges = 2,   // VARIANT_BOOL Successful, long ErrPageIdx
  DISPID_IPropertyDlgEvents_Finish = 3,              // -> VARIANT_BOOL
  DISPID_IPropertyDlgEvents_BeforeSwitchPage = 4,    // never sent
  DISPID_IPropertyDlgEvents_StatusChanged = 5,       // long PageIdx
};
