// Controls for survey objects, values with units, properties and surveys.
#pragma once

#include "idl/control_styles.h"

// Declares the COM contracts of four survey controls and of the value domains that supply and
// check what is typed into them. A client creates a domain by its CLSID, sets it up through the
// most derived interface, and hands it as a plain IValueDomain to ISurveyObjectIdent::SetFieldDef
// or IPropertyEdit::AddProperty. IUOMControl takes a unit format instead, and ISurveyTree takes
// enumerations of surveys. Changes come back as events, identified by the DIIDs and DISPIDs near
// the end. The order of the virtual methods fixes the vtable, so moving, inserting or removing one
// breaks clients that are already compiled.
struct IEnumSurvey;
struct IFontDisp;
struct IHostDataset;
struct ISurveyClass;
struct ISurveyDataset;
struct ISurveyObject;
struct IUOMFormat;

// The fixed int32_t base keeps the enum 32 bits wide where it is passed or written through a
// pointer, as in get_ControlStyle.
enum ControlStyleSettings : int32_t {
  csDropDown = 0,
};

// ssText goes with put_SeparatorText, which supplies the string; the other two values carry no
// text of their own.
enum SeparatorStyleSettings : int32_t {
  ssNone = 0,
  ssText = 1,
  ssTick = 2,
};

// The one value is 1, so a zeroed variable holds no valid method and has to be set before it is
// passed on.
enum IdentMethodSettings : int32_t {
  imExact = 1,
};

// Numbering starts at 1, so 0 names no style. The values are alternatives and not bits: fsHidden |
// fsLocked gives 3, which is fsEdit.
enum FieldStyleSettings : int32_t {
  fsHidden = 1,
  fsLocked = 2,
  fsEdit = 3,
};

// Says where a field of an ident gets its value. ftCustom is the case for which SetFieldDef and
// GetFieldDef carry a CustomFieldIdx.
enum FieldTypeSettings : int32_t {
  ftID = 1,
  ftSurveyID = 2,
  ftCustom = 3,
};

// issNew is 0, so a zeroed variable reads as a real state. Check the HRESULT of get_IdentState
// before trusting the value it was to fill.
enum IdentStateSettings : int32_t {
  issNew = 0,
  issExisting = 1,
  issError = 2,
};

// Alternatives and not a bit mask: vsMarked | vsUnmarked gives 3, which is vsUnmarked and not
// vsAll.
enum VisibleSurveysSettings : int32_t {
  vsAll = 1,
  vsMarked = 2,
  vsUnmarked = 3,
};

// The values (codes) that a field may take, and their texts. A search that finds nothing answers S_FALSE, a
// code of VT_NULL and no text. With a wildcard, anything may stand between StartText and EndText.
struct IValueDomain : IUnknown {
  using Base = IUnknown;
  // Base of the domains, and the type that the controls accept. A control therefore needs no
  // knowledge of whether the codes come from a list, from surveys or from a bare type.
  static constexpr GUID iid = "{852CE261-A066-11D4-BA62-E41870000000}"_guid;
  // As null is a regular answer here, test the pointer before using the text. SysFreeString
  // accepts null, so the caller can free it either way.
  virtual HRESULT FormatTip(BSTR* Tip) = 0;  // an example of what may be typed; null: none
  virtual HRESULT get_VarType(int32_t* VarType) = 0;
  // Starts a search that GetNextCode continues. With UseWildcard, StartText "Ma" and EndText "7"
  // find "Main 7". S_FALSE is a success code, so SUCCEEDED alone doesn't tell a hit from an empty
  // result: compare with S_OK or look for VT_NULL in Code.
  virtual HRESULT GetFirstCode(VARIANT StartCode, BSTR StartText, BSTR EndText, VARIANT_BOOL UseWildcard,
                               VARIANT* Code, BSTR* ExpandedText) = 0;
  // Takes no search terms, so the domain object itself remembers those of GetFirstCode. Two
  // searches interleaved on one object would share that state, which matters when several fields
  // are given the same domain.
  virtual HRESULT GetNextCode(VARIANT* Code, BSTR* ExpandedText) = 0;
  virtual HRESULT GetText(VARIANT Code, BSTR* Text) = 0;
  // For a list domain the answer also depends on get_DomainFixed: while that is false, a code that
  // isn't in the list still counts as valid.
  virtual HRESULT CodeValid(VARIANT Code, VARIANT_BOOL* CodeValid) = 0;
};

// All values of one type.
struct ISimpleValueDomain : IValueDomain {
  using Base = IValueDomain;
  // Adds only the setter; the type is read back through get_VarType of the base.
  static constexpr GUID iid = "{C0637BD1-A1C3-11D4-BA67-E0A071000000}"_guid;
  virtual HRESULT put_VarType(int32_t VarType) = 0;
};

// Values that can be listed.
struct IListValueDomain : IValueDomain {
  using Base = IValueDomain;
  // Adds a plain walk over the entries to the search of the base. Next and Reset take no search
  // terms, so they serve to show the whole list, while GetFirstCode and GetNextCode serve what was
  // typed.
  static constexpr GUID iid = "{5075F8C7-A53B-11D4-BA77-144918000000}"_guid;
  virtual HRESULT Next(VARIANT* Code, BSTR* Text) = 0;
  virtual HRESULT Reset() = 0;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  // False: values that aren't listed are valid, too.
  virtual HRESULT get_DomainFixed(VARIANT_BOOL* DomainFixed) = 0;
};

// A list that its client fills.
struct ISimpleListValueDomain : IListValueDomain {
  using Base = IListValueDomain;
  // The getters for VarType and DomainFixed are inherited, so only their setters stand here.
  static constexpr GUID iid = "{BA261D61-ABF6-11D4-BA7C-FAD3D6000000}"_guid;
  virtual HRESULT put_VarType(int32_t VarType) = 0;
  // There is no getter for this one, so a client that needs the setting later has to remember it.
  virtual HRESULT put_CompareCase(VARIANT_BOOL CompareCase) = 0;
  virtual HRESULT put_DomainFixed(VARIANT_BOOL DomainFixed) = 0;
  // Entries can only be added: the interface has no call to remove or replace one. A list with
  // different content calls for a new object.
  virtual HRESULT Add(VARIANT Code, BSTR Text) = 0;
};

// The surveys of a dataset by name (TextFldIdx -1) or by a field of theirs. Lists of at most CacheSize
// surveys are read once (-1: 50).
struct ISurveyListValueDomain : IListValueDomain {
  using Base = IListValueDomain;
  static constexpr GUID iid = "{5075F8D1-A53B-11D4-BA77-144918000000}"_guid;
  // With CacheSize -1 the limit is 50: a list of 50 surveys is read once, one of 51 isn't kept
  // that way. Where narrows the surveys, and TextFldIdx chooses the text by which they are found
  // and shown.
  virtual HRESULT SetSearchParm(ISurveyDataset* SurveyDataset, BSTR Where, int32_t TextFldIdx,
                                int32_t CacheSize) = 0;
};

// A survey object named in one line of text: the name of its class and the values of some of its fields.
// Clear, then AddClass, SetFieldDef for each field, then InitByClass or InitByObject.
struct ISurveyObjectIdent : IDispatch {
  using Base = IDispatch;
  static constexpr GUID iid = "{01CFDD7F-A019-11D4-BA62-E41870000000}"_guid;
  // Windows handles have 32 significant bits in 64-bit processes too, so int32_t loses nothing.
  // Widen it with sign extension when turning it back into an HWND.
  virtual HRESULT get_Window(int32_t* Window) = 0;  // a window handle
  // VARIANT_TRUE is -1 and not 1. Pass the VARIANT_ constants, and test results against
  // VARIANT_FALSE, here and for the other flags in these interfaces.
  virtual HRESULT put_TabStop(VARIANT_BOOL TabStop) = 0;
  virtual HRESULT get_TabStop(VARIANT_BOOL* TabStop) = 0;
  virtual HRESULT put_Enabled(VARIANT_BOOL Enabled) = 0;
  virtual HRESULT get_Enabled(VARIANT_BOOL* Enabled) = 0;
  virtual HRESULT put_Appearance(AppearanceSettings Appearance) = 0;
  virtual HRESULT get_Appearance(AppearanceSettings* Appearance) = 0;
  // Automation clients reach this one by plain assignment and putref_Font by assigning a reference
  // (Set in Visual Basic), so both have to be there.
  virtual HRESULT put_Font(IFontDisp* Font) = 0;
  virtual HRESULT putref_Font(IFontDisp* Font) = 0;
  virtual HRESULT get_Font(IFontDisp** Font) = 0;
  virtual HRESULT put_Locked(VARIANT_BOOL Locked) = 0;
  virtual HRESULT get_Locked(VARIANT_BOOL* Locked) = 0;
  virtual HRESULT put_ReadOnly(VARIANT_BOOL ReadOnly) = 0;  // another name of Locked
  virtual HRESULT get_ReadOnly(VARIANT_BOOL* ReadOnly) = 0;
  virtual HRESULT put_TabNavigation(VARIANT_BOOL TabNavigation) = 0;  // Tab moves between the fields
  virtual HRESULT get_TabNavigation(VARIANT_BOOL* TabNavigation) = 0;
  virtual HRESULT put_VisibleListItems(int32_t VisibleListItems) = 0;
  virtual HRESULT get_VisibleListItems(int32_t* VisibleListItems) = 0;
  virtual HRESULT put_MaxListItems(int32_t MaxListItems) = 0;
  virtual HRESULT get_MaxListItems(int32_t* MaxListItems) = 0;
  virtual HRESULT put_ControlStyle(ControlStyleSettings ControlStyle) = 0;
  virtual HRESULT get_ControlStyle(ControlStyleSettings* ControlStyle) = 0;
  virtual HRESULT put_SeparatorStyle(SeparatorStyleSettings SeparatorStyle) = 0;
  virtual HRESULT get_SeparatorStyle(SeparatorStyleSettings* SeparatorStyle) = 0;
  // The getter comes before the setter here, unlike in the pairs above. That order is part of the
  // vtable, so don't tidy it; the same goes for MiniBrowser at the end.
  virtual HRESULT get_BorderStyle(BorderStyleSettings* BorderStyle) = 0;
  virtual HRESULT put_BorderStyle(BorderStyleSettings BorderStyle) = 0;
  virtual HRESULT put_SeparatorText(BSTR SeparatorText) = 0;
  virtual HRESULT get_SeparatorText(BSTR* SeparatorText) = 0;
  virtual HRESULT put_SyntaxColoring(VARIANT_BOOL SyntaxColoring) = 0;
  virtual HRESULT get_SyntaxColoring(VARIANT_BOOL* SyntaxColoring) = 0;
  virtual HRESULT put_LockedColor(uint32_t LockedColor) = 0;
  virtual HRESULT get_LockedColor(uint32_t* LockedColor) = 0;
  virtual HRESULT put_ErrorColor(uint32_t ErrorColor) = 0;
  virtual HRESULT get_ErrorColor(uint32_t* ErrorColor) = 0;
  virtual HRESULT put_ToolTip(VARIANT_BOOL ToolTip) = 0;
  virtual HRESULT get_ToolTip(VARIANT_BOOL* ToolTip) = 0;
  // Identifies after every change and shows the state.
  virtual HRESULT put_ObjectFeedback(VARIANT_BOOL ObjectFeedback) = 0;
  virtual HRESULT get_ObjectFeedback(VARIANT_BOOL* ObjectFeedback) = 0;
  virtual HRESULT put_IdentMethod(IdentMethodSettings IdentMethod) = 0;
  virtual HRESULT get_IdentMethod(IdentMethodSettings* IdentMethod) = 0;
  virtual HRESULT put_AutoExpandField(VARIANT_BOOL AutoExpandField) = 0;
  virtual HRESULT get_AutoExpandField(VARIANT_BOOL* AutoExpandField) = 0;
  // Closes the setup without an object, while InitByObject closes it with one. Classes and field
  // definitions have to be in place before either call.
  virtual HRESULT InitByClass(ISurveyClass* Class) = 0;
  virtual HRESULT InitByObject(ISurveyObject* Object) = 0;
  virtual HRESULT Clear() = 0;
  virtual HRESULT RefreshText() = 0;
  // FieldCount announces how many fields the class shows: with 2, two SetFieldDef calls for the
  // same class follow. Style here belongs to the class entry, as each field gets its own in
  // SetFieldDef.
  virtual HRESULT AddClass(ISurveyClass* Class, int32_t FieldCount, VARIANT_BOOL UseAliasName,
                           FieldStyleSettings Style) = 0;
  // Class is passed again because several classes can be added, and FieldIdx counts within that
  // one class. Domain is what offers and checks the codes of this field.
  virtual HRESULT SetFieldDef(ISurveyClass* Class, int32_t FieldIdx, FieldTypeSettings FieldType,
                              int32_t CustomFieldIdx, IValueDomain* Domain, FieldStyleSettings Style) = 0;
  virtual HRESULT GetSelectedClass(ISurveyClass** Class, int32_t* FieldCount) = 0;
  // Takes no class, unlike SetFieldDef; GetSelectedClass gives the class that is chosen and its
  // field count. The Style of a field isn't handed back.
  virtual HRESULT GetFieldDef(int32_t FieldIdx, FieldTypeSettings* FieldType, int32_t* CustomFieldIdx,
                              IValueDomain** Domain) = 0;
  // The interface has no setter for a field's text, so a client changes a field through its value
  // and reads the text with get_FieldText.
  virtual HRESULT put_FieldData(int32_t FieldIdx, VARIANT FieldData) = 0;
  virtual HRESULT get_FieldData(int32_t FieldIdx, VARIANT* FieldData) = 0;
  virtual HRESULT get_FieldText(int32_t FieldIdx, BSTR* FieldText) = 0;
  virtual HRESULT get_FieldTextValid(int32_t FieldIdx, VARIANT_BOOL* FieldTextValid) = 0;
  virtual HRESULT get_IdentState(IdentStateSettings* IdentState) = 0;
  virtual HRESULT get_IdentObject(ISurveyObject** IdentObject) = 0;
  virtual HRESULT get_IdentObjectID(int32_t* IdentObjectID) = 0;  // -1: none
  // IncludeHiddenFields concerns the fields defined as fsHidden, which don't show in the control
  // but can still be part of the text.
  virtual HRESULT get_Text(VARIANT_BOOL IncludeHiddenFields, BSTR* Text) = 0;
  virtual HRESULT get_MiniBrowser(VARIANT_BOOL* MiniBrowser) = 0;
  virtual HRESULT put_MiniBrowser(VARIANT_BOOL MiniBrowser) = 0;
};

// A number with its unit, written as a format tells. Value is VT_R8, or VT_EMPTY without a number; reading it
// fails while something else is typed. A new format converts value and limits (VT_EMPTY: none).
struct IUOMControl : IDispatch {
  using Base = IDispatch;
  // Format, value and limits depend on each other, so the order of calls counts: numbers are
  // understood in the unit of the format that is set at that moment.
  static constexpr GUID iid = "{BFE8D967-95A8-11D5-9937-00105A904F94}"_guid;
  virtual HRESULT get_BorderStyle(BorderStyleSettings* BorderStyle) = 0;
  virtual HRESULT put_BorderStyle(BorderStyleSettings BorderStyle) = 0;
  // Here putref_Font stands before put_Font, the reverse of ISurveyObjectIdent. The two have the
  // same signature, so a swap would compile and yet send old clients to the wrong method.
  virtual HRESULT putref_Font(IFontDisp* Font) = 0;
  virtual HRESULT put_Font(IFontDisp* Font) = 0;
  virtual HRESULT get_Font(IFontDisp** Font) = 0;
  virtual HRESULT put_Enabled(VARIANT_BOOL Enabled) = 0;
  virtual HRESULT get_Enabled(VARIANT_BOOL* Enabled) = 0;
  virtual HRESULT put_ReadOnly(VARIANT_BOOL ReadOnly) = 0;
  virtual HRESULT get_ReadOnly(VARIANT_BOOL* ReadOnly) = 0;
  virtual HRESULT get_Window(int32_t* Window) = 0;  // a window handle
  virtual HRESULT put_TabStop(VARIANT_BOOL TabStop) = 0;
  virtual HRESULT get_TabStop(VARIANT_BOOL* TabStop) = 0;
  virtual HRESULT put_Appearance(AppearanceSettings Appearance) = 0;
  virtual HRESULT get_Appearance(AppearanceSettings* Appearance) = 0;
  virtual HRESULT put_InvalidTextColor(uint32_t InvalidTextColor) = 0;
  virtual HRESULT get_InvalidTextColor(uint32_t* InvalidTextColor) = 0;
  virtual HRESULT put_InvalidBkgndColor(uint32_t InvalidBkgndColor) = 0;
  virtual HRESULT get_InvalidBkgndColor(uint32_t* InvalidBkgndColor) = 0;
  // Set the format before value and limits that are meant in its unit. A limit of 1000 set under a
  // format in metres reads back from GetLimits as 1 after a change to kilometres.
  virtual HRESULT putref_Format(IUOMFormat* Format) = 0;
  virtual HRESULT get_Format(IUOMFormat** Format) = 0;
  virtual HRESULT put_Value(VARIANT Value) = 0;
  // Three outcomes need handling: a VT_R8 number, VT_EMPTY with success when there is no number,
  // and a failure when the typed text isn't one. get_Text shows what was typed in the last case.
  virtual HRESULT get_Value(VARIANT* Value) = 0;
  virtual HRESULT put_Text(BSTR Text) = 0;
  virtual HRESULT get_Text(BSTR* Text) = 0;
  // Either end can be left open by passing VT_EMPTY for it, so a lower limit alone is possible.
  virtual HRESULT SetLimits(VARIANT MinValue, VARIANT MaxValue) = 0;
  virtual HRESULT GetLimits(VARIANT* MinValue, VARIANT* MaxValue) = 0;
  virtual HRESULT Clear() = 0;
};

// Named properties in two columns, edited as their domains tell. Index is a number or a name.
struct IPropertyEdit : IDispatch {
  using Base = IDispatch;
  // Properties are added one at a time and taken away only together, by Clear. Values go in
  // through AddProperty and are read back with get_Value, as there is no put_Value.
  static constexpr GUID iid = "{B53948D6-A9E6-11D4-BA7C-FAD3D6000000}"_guid;
  virtual HRESULT get_Window(int32_t* Window) = 0;  // a window handle
  virtual HRESULT put_TabStop(VARIANT_BOOL TabStop) = 0;
  virtual HRESULT get_TabStop(VARIANT_BOOL* TabStop) = 0;
  virtual HRESULT put_Enabled(VARIANT_BOOL Enabled) = 0;
  virtual HRESULT get_Enabled(VARIANT_BOOL* Enabled) = 0;
  virtual HRESULT put_Appearance(AppearanceSettings Appearance) = 0;
  virtual HRESULT get_Appearance(AppearanceSettings* Appearance) = 0;
  virtual HRESULT put_Font(IFontDisp* Font) = 0;
  virtual HRESULT putref_Font(IFontDisp* Font) = 0;
  virtual HRESULT get_Font(IFontDisp** Font) = 0;
  virtual HRESULT put_Locked(VARIANT_BOOL Locked) = 0;
  virtual HRESULT get_Locked(VARIANT_BOOL* Locked) = 0;
  virtual HRESULT put_TabNavigation(VARIANT_BOOL TabNavigation) = 0;
  virtual HRESULT get_TabNavigation(VARIANT_BOOL* TabNavigation) = 0;
  virtual HRESULT get_BorderStyle(BorderStyleSettings* BorderStyle) = 0;
  virtual HRESULT put_BorderStyle(BorderStyleSettings BorderStyle) = 0;
  virtual HRESULT put_SyntaxColoring(VARIANT_BOOL SyntaxColoring) = 0;
  virtual HRESULT get_SyntaxColoring(VARIANT_BOOL* SyntaxColoring) = 0;
  virtual HRESULT put_LockedColor(uint32_t LockedColor) = 0;
  virtual HRESULT get_LockedColor(uint32_t* LockedColor) = 0;
  virtual HRESULT put_ErrorColor(uint32_t ErrorColor) = 0;
  virtual HRESULT get_ErrorColor(uint32_t* ErrorColor) = 0;
  virtual HRESULT put_ToolTip(VARIANT_BOOL ToolTip) = 0;
  virtual HRESULT get_ToolTip(VARIANT_BOOL* ToolTip) = 0;
  virtual HRESULT put_HeaderVisible(VARIANT_BOOL HeaderVisible) = 0;
  virtual HRESULT get_HeaderVisible(VARIANT_BOOL* HeaderVisible) = 0;
  virtual HRESULT put_ResizeColumns(VARIANT_BOOL ResizeColumns) = 0;
  virtual HRESULT get_ResizeColumns(VARIANT_BOOL* ResizeColumns) = 0;
  virtual HRESULT put_GridLines(VARIANT_BOOL GridLines) = 0;
  virtual HRESULT get_GridLines(VARIANT_BOOL* GridLines) = 0;
  virtual HRESULT put_RowHeight(int32_t RowHeight) = 0;
  virtual HRESULT get_RowHeight(int32_t* RowHeight) = 0;
  virtual HRESULT put_LeftColumnWidth(int32_t LeftColumnWidth) = 0;
  virtual HRESULT get_LeftColumnWidth(int32_t* LeftColumnWidth) = 0;
  virtual HRESULT put_RightColumnWidth(int32_t RightColumnWidth) = 0;
  virtual HRESULT get_RightColumnWidth(int32_t* RightColumnWidth) = 0;
  virtual HRESULT put_LeftColumnCaption(BSTR LeftColumnCaption) = 0;
  virtual HRESULT get_LeftColumnCaption(BSTR* LeftColumnCaption) = 0;
  virtual HRESULT put_RightColumnCaption(BSTR RightColumnCaption) = 0;
  virtual HRESULT get_RightColumnCaption(BSTR* RightColumnCaption) = 0;
  // Index receives the number of the new property, which later calls accept in a VARIANT just as
  // they accept its name. Domain decides how the value is edited and checked, and IsNullable
  // whether it may be left without one.
  virtual HRESULT AddProperty(BSTR Name, IValueDomain* Domain, VARIANT Value, VARIANT_BOOL IsNullable,
                              int32_t* Index) = 0;
  virtual HRESULT get_Domain(VARIANT Index, IValueDomain** Domain) = 0;
  virtual HRESULT get_Value(VARIANT Index, VARIANT* Value) = 0;
  virtual HRESULT get_Text(VARIANT Index, BSTR* Text) = 0;
  virtual HRESULT Clear() = 0;
  // Tells whether an edit is still open, so that a client can find out before it reads values or
  // clears the properties.
  virtual HRESULT IsBeingEdited(VARIANT_BOOL* IsBeingEdited) = 0;
  virtual HRESULT get_EatEscRet(VARIANT_BOOL* EatEscRet) = 0;
  virtual HRESULT put_EatEscRet(VARIANT_BOOL EatEscRet) = 0;
};

// Surveys with their folders and datasets. GetSurveys follows marks that change while it is read, unless it
// is asked to clone.
struct ISurveyTree : IDispatch {
  using Base = IDispatch;
  static constexpr GUID iid = "{F3D64793-1E05-11D5-BAF7-B48B8E000000}"_guid;
  virtual HRESULT get_Window(int32_t* Window) = 0;  // a window handle
  virtual HRESULT put_TabStop(VARIANT_BOOL TabStop) = 0;
  virtual HRESULT get_TabStop(VARIANT_BOOL* TabStop) = 0;
  virtual HRESULT put_Enabled(VARIANT_BOOL Enabled) = 0;
  virtual HRESULT get_Enabled(VARIANT_BOOL* Enabled) = 0;
  virtual HRESULT put_Appearance(AppearanceSettings Appearance) = 0;
  virtual HRESULT get_Appearance(AppearanceSettings* Appearance) = 0;
  virtual HRESULT put_Font(IFontDisp* Font) = 0;
  virtual HRESULT putref_Font(IFontDisp* Font) = 0;
  virtual HRESULT get_Font(IFontDisp** Font) = 0;
  virtual HRESULT get_BorderStyle(BorderStyleSettings* BorderStyle) = 0;
  virtual HRESULT put_BorderStyle(BorderStyleSettings BorderStyle) = 0;
  virtual HRESULT get_Checkmarks(VARIANT_BOOL* Checkmarks) = 0;
  virtual HRESULT put_Checkmarks(VARIANT_BOOL Checkmarks) = 0;
  virtual HRESULT get_ShowSelAlways(VARIANT_BOOL* ShowSelAlways) = 0;
  virtual HRESULT put_ShowSelAlways(VARIANT_BOOL ShowSelAlways) = 0;
  virtual HRESULT get_ListMode(VARIANT_BOOL* ListMode) = 0;  // always false
  // Whatever is put here, get_ListMode answers false. The pair still has to stay, because the
  // slots of the methods after it depend on it; the same is true of EnableMoveItems.
  virtual HRESULT put_ListMode(VARIANT_BOOL ListMode) = 0;
  virtual HRESULT get_VisibleSurveys(VisibleSurveysSettings* VisibleSurveys) = 0;
  virtual HRESULT put_VisibleSurveys(VisibleSurveysSettings VisibleSurveys) = 0;
  virtual HRESULT get_EnableMoveItems(VARIANT_BOOL* EnableMoveItems) = 0;  // always false
  virtual HRESULT put_EnableMoveItems(VARIANT_BOOL EnableMoveItems) = 0;
  virtual HRESULT get_ShowAllFolders(VARIANT_BOOL* ShowAllFolders) = 0;  // also those without surveys to show
  virtual HRESULT put_ShowAllFolders(VARIANT_BOOL ShowAllFolders) = 0;
  virtual HRESULT put_ToolTip(VARIANT_BOOL ToolTip) = 0;
  virtual HRESULT get_ToolTip(VARIANT_BOOL* ToolTip) = 0;
  // Takes two enumerations: the surveys to show and those of them that start out marked.
  virtual HRESULT SetSurveys(IEnumSurvey* Surveys, IEnumSurvey* MarkedSurveys) = 0;
  // Ask for a clone when the loop over the result changes marks itself, or the enumeration shifts
  // under it. Both Include flags set gives marked and unmarked surveys alike; with only
  // IncludeMarked, a survey that is unmarked midway drops out of an uncloned result.
  virtual HRESULT GetSurveys(VARIANT_BOOL DoClone, VARIANT_BOOL IncludeMarked, VARIANT_BOOL IncludeUnmarked,
                             IEnumSurvey** Surveys) = 0;
  // Folders and datasets can be selected as well as surveys, so the item comes as the general
  // IHostDataset. Find out what it is before treating it as a survey.
  virtual HRESULT GetSelectedItem(IHostDataset** Item) = 0;
  virtual HRESULT SelectAllItems(VARIANT_BOOL Select) = 0;
};

// These name the classes to create, while the iid members name the interfaces to ask for. Both are
// GUIDs, so a mix-up compiles and fails only at run time. IValueDomain and IListValueDomain have
// no class of their own here, as they are only bases.
inline constexpr CLSID CLSID_SurveyObjectIdent = "{01CFDD83-A019-11D4-BA62-E41870000000}"_guid;
inline constexpr CLSID CLSID_PropertyEdit = "{B53948D7-A9E6-11D4-BA7C-FAD3D6000000}"_guid;
inline constexpr CLSID CLSID_SurveyTree = "{F3D64794-1E05-11D5-BAF7-B48B8E000000}"_guid;
inline constexpr CLSID CLSID_SimpleValueDomain = "{2C008ED1-AA66-11D4-BA7C-FAD3D6000000}"_guid;
inline constexpr CLSID CLSID_SimpleListValueDomain = "{5075F8C8-A53B-11D4-BA77-144918000000}"_guid;
inline constexpr CLSID CLSID_SurveyListValueDomain = "{5075F8D2-A53B-11D4-BA77-144918000000}"_guid;
inline constexpr CLSID CLSID_UOMControl = "{BFE8D968-95A8-11D5-9937-00105A904F94}"_guid;
inline constexpr GUID LIBID_Inputkit = "{EC280131-A018-11D4-BA62-E41870000000}"_guid;

// The event interfaces have an identifier but no struct, because a sink receives events through
// IDispatch::Invoke. The DIID finds the connection point, and the matching Events enum gives the
// number of each event.
inline constexpr GUID DIID_ISurveyObjectIdentEvents = "{01CFDD81-A019-11D4-BA62-E41870000000}"_guid;
inline constexpr GUID DIID_IUOMControlEvents = "{6622020A-A1C1-11D5-9240-00508B48AE82}"_guid;
inline constexpr GUID DIID_IPropertyEditEvents = "{A024F261-A9F8-11D4-BA7C-FAD3D6000000}"_guid;
inline constexpr GUID DIID_ISurveyTreeEvents = "{75D1ED91-1E08-11D5-BAF7-B48B8E000000}"_guid;

// Numbers by which late-bound clients call the control. A getter and its setter share one number,
// and the numbers don't follow the vtable order. Clients store them, so give a new member an
// unused number and leave the existing ones alone.
enum DISPID_ISurveyObjectIdent : int32_t {
  DISPID_ISurveyObjectIdent_BorderStyle = 1,
  DISPID_ISurveyObjectIdent_ControlStyle = 2,
  DISPID_ISurveyObjectIdent_MaxListItems = 3,
  DISPID_ISurveyObjectIdent_VisibleListItems = 4,
  DISPID_ISurveyObjectIdent_Locked = 5,
  DISPID_ISurveyObjectIdent_TabNavigation = 6,
  DISPID_ISurveyObjectIdent_SeparatorStyle = 7,
  DISPID_ISurveyObjectIdent_SeparatorText = 8,
  DISPID_ISurveyObjectIdent_SyntaxColoring = 9,
  DISPID_ISurveyObjectIdent_LockedColor = 10,
  DISPID_ISurveyObjectIdent_ErrorColor = 11,
  DISPID_ISurveyObjectIdent_ToolTip = 12,
  DISPID_ISurveyObjectIdent_ObjectFeedback = 13,
  DISPID_ISurveyObjectIdent_IdentMethod = 14,
  DISPID_ISurveyObjectIdent_AutoExpandField = 15,
  DISPID_ISurveyObjectIdent_InitByClass = 16,
  DISPID_ISurveyObjectIdent_InitByObject = 17,
  DISPID_ISurveyObjectIdent_Clear = 18,
  DISPID_ISurveyObjectIdent_RefreshText = 19,
  DISPID_ISurveyObjectIdent_AddClass = 20,
  DISPID_ISurveyObjectIdent_SetFieldDef = 21,
  DISPID_ISurveyObjectIdent_GetSelectedClass = 22,
  DISPID_ISurveyObjectIdent_GetFieldDef = 23,
  DISPID_ISurveyObjectIdent_FieldData = 24,
  DISPID_ISurveyObjectIdent_FieldText = 25,
  DISPID_ISurveyObjectIdent_FieldTextValid = 26,
  DISPID_ISurveyObjectIdent_IdentState = 27,
  DISPID_ISurveyObjectIdent_IdentObject = 28,
  DISPID_ISurveyObjectIdent_IdentObjectID = 29,
  DISPID_ISurveyObjectIdent_Text = 30,
  DISPID_ISurveyObjectIdent_MiniBrowser = 31,
  // Locked and ReadOnly are one setting under two names, yet each needs its own number: 5 and 32.
  DISPID_ISurveyObjectIdent_ReadOnly = 32,
};

enum DISPID_ISurveyObjectIdentEvents : int32_t {
  DISPID_ISurveyObjectIdentEvents_ClassSelectionChanged = 1,
  DISPID_ISurveyObjectIdentEvents_FieldChanged = 2,
  DISPID_ISurveyObjectIdentEvents_EnterFocus = 3,
  DISPID_ISurveyObjectIdentEvents_KillFocus = 4,
};

// Numbers count per interface: Text is 5 here, 30 in ISurveyObjectIdent and 19 in IPropertyEdit.
// The long prefixes are needed because unscoped enums put their names into the surrounding scope.
enum DISPID_IUOMControl : int32_t {
  DISPID_IUOMControl_BorderStyle = 1,
  DISPID_IUOMControl_Appearance = 2,
  DISPID_IUOMControl_Format = 3,
  DISPID_IUOMControl_Value = 4,
  DISPID_IUOMControl_Text = 5,
  DISPID_IUOMControl_SetLimits = 6,
  DISPID_IUOMControl_GetLimits = 7,
  DISPID_IUOMControl_InvalidTextColor = 8,
  DISPID_IUOMControl_InvalidBkgndColor = 9,
  DISPID_IUOMControl_ReadOnly = 10,
  DISPID_IUOMControl_Clear = 11,
};

// Separate from the numbers of the control's own members: 1 is ValueChanged when it reaches a
// sink, but BorderStyle when the control is called.
enum DISPID_IUOMControlEvents : int32_t {
  DISPID_IUOMControlEvents_ValueChanged = 1,
  DISPID_IUOMControlEvents_EnterFocus = 2,
  DISPID_IUOMControlEvents_KillFocus = 3,
};

enum DISPID_IPropertyEdit : int32_t {
  DISPID_IPropertyEdit_SyntaxColoring = 1,
  DISPID_IPropertyEdit_LockedColor = 2,
  DISPID_IPropertyEdit_ErrorColor = 3,
  DISPID_IPropertyEdit_Locked = 4,
  DISPID_IPropertyEdit_BorderStyle = 5,
  DISPID_IPropertyEdit_TabNavigation = 6,
  DISPID_IPropertyEdit_ToolTip = 7,
  DISPID_IPropertyEdit_HeaderVisible = 8,
  DISPID_IPropertyEdit_ResizeColumns = 9,
  DISPID_IPropertyEdit_GridLines = 10,
  DISPID_IPropertyEdit_RowHeight = 11,
  DISPID_IPropertyEdit_LeftColumnWidth = 12,
  DISPID_IPropertyEdit_RightColumnWidth = 13,
  DISPID_IPropertyEdit_LeftColumnCaption = 14,
  DISPID_IPropertyEdit_RightColumnCaption = 15,
  DISPID_IPropertyEdit_AddProperty = 16,
  DISPID_IPropertyEdit_Domain = 17,
  DISPID_IPropertyEdit_Value = 18,
  DISPID_IPropertyEdit_Text = 19,
  DISPID_IPropertyEdit_Clear = 20,
  DISPID_IPropertyEdit_IsBeingEdited = 21,
  // Has the highest number and the last two slots in the vtable, so the members before it keep
  // both number and position.
  DISPID_IPropertyEdit_EatEscRet = 22,
};

enum DISPID_IPropertyEditEvents : int32_t {
  DISPID_IPropertyEditEvents_PropertyModified = 1,
  DISPID_IPropertyEditEvents_ValidateProperty = 2,
};

enum DISPID_ISurveyTree : int32_t {
  DISPID_ISurveyTree_BorderStyle = 1,
  DISPID_ISurveyTree_Checkmarks = 2,
  DISPID_ISurveyTree_ShowSelAlways = 3,
  DISPID_ISurveyTree_ShowAllFolders = 4,
  DISPID_ISurveyTree_ListMode = 5,
  DISPID_ISurveyTree_VisibleSurveys = 6,
  DISPID_ISurveyTree_EnableMoveItems = 7,
  DISPID_ISurveyTree_ToolTip = 8,
  DISPID_ISurveyTree_SetSurveys = 9,
  DISPID_ISurveyTree_GetSurveys = 10,
  DISPID_ISurveyTree_GetSelectedItem = 11,
  DISPID_ISurveyTree_SelectAllItems = 12,
};

// SurveyMarkChanged concerns the marks that GetSurveys sorts by; a handler that walks an uncloned
// enumeration sees such changes in it.
enum DISPID_ISurveyTreeEvents : int32_t {
  DISPID_ISurveyTreeEvents_OnDblclckItem = 1,
  DISPID_ISurveyTreeEvents_SelectedItemChanged = 2,
  DISPID_ISurveyTreeEvents_SurveyMarkChanged = 3,
};

using voskBenchwiseCtrlsError = HRESULT;
// The top bit makes it a failure, and facility 4 is FACILITY_ITF, whose codes have a meaning only
// together with the interface that returned them. Compare with 0x80040300 only for results of this
// control.
inline constexpr HRESULT E_UOMCTRL_OUTOFLIMITS = MakeResult(0x80040300);
// Differs from the limits error only in the code, 0x301 against 0x300, so FAILED can't tell them
// apart; compare the whole value.
inline constexpr HRESULT E_UOMCTRL_SYNTAXERROR = MakeResult(0x80040301);
