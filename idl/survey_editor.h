// The survey editor inside the map editor: result sets and the active object, its explorer, sketch and
// snapping, the formats of shown values, and what tools, views and rows plugged into it answer.
#pragma once

#include "idl/host_editor.h"

// Declares the contracts between a survey editor and its plug-ins; there are only pure virtual
// methods, enums and identifiers, no behaviour. Work to be shown is described by a result set
// definition, which ISurveyEditor takes in, keeps by position and ID, and reduces to one active
// object. A tool receives a site and the editor in Create and reports changes back through the
// site, while listeners hear argument-light events and then ask the editor for the new state.
// Changes to objects go through the sketch between a start and a stop or abort. Shown values are
// formatted separately, by category and unit format.
struct IHostApplication;
struct IHostArray;
struct IHostColor;
struct IHostExtension;
struct IHostIdentifier;
struct IHostSpatialReference;
struct IHostWorkspace;
struct IIDSet;
struct ISurvey;
struct ISurveyClass;
struct ISurveyDataset;
struct ISurveyEditorTool;
struct ISurveyEditorToolSite;
struct ISurveyExplorerListColumn;
struct ISurveyObject;
struct ISurveyObjectFilter;
struct ISurveyRenderer;
struct ISurveySnapAgent;
struct IUOMFormatCategory;
struct IUnitbase;

// Categories that the editor takes its parts from.
inline constexpr CATID CATID_SurveyEditorTools = "{5BCE3B12-DB2E-11D4-BAAC-705471000000}"_guid;
// Component categories are matched by value against what a class was registered under, so altering
// one of these would leave classes registered under the old value unfound, without any compile
// error.
inline constexpr CATID CATID_SurveyEditorExtensions = "{5406EE51-F23A-11D4-BAC0-106938000000}"_guid;
inline constexpr CATID CATID_SurveyEditorPages = "{F6076CA1-F27D-11D4-BAC0-106938000000}"_guid;
inline constexpr CATID CATID_SurveyExplorerListRows = "{D8C75791-1C40-11D5-BAF5-CAD001000000}"_guid;
inline constexpr CATID CATID_SurveyExplorerCommands = "{ED1F64A1-E0F0-11D4-BAAD-2E4AF0000000}"_guid;
inline constexpr CATID CATID_SurveyComputeCommands = "{4ABAE651-ED86-11D4-BABB-88A42E000000}"_guid;
inline constexpr CATID CATID_SurveyQueryDefViews = "{6EEF7701-15FD-11D5-BAEF-507629000000}"_guid;

// What values are, for choosing how they are written: unit format categories.
inline constexpr GUID UOMCategory_Length = "{95EC97C6-B588-4F54-BE84-259CBE434EE9}"_guid;
// An IHostIdentifier carrying one of these GUIDs is how categories travel through the methods
// below; voskSurveyUOMType is the numeric form of the same choice, and IUOMSupport translates
// between the two.
inline constexpr GUID UOMCategory_Angle = "{E7E74855-9826-4830-ABE3-434FDB22ABA3}"_guid;
inline constexpr GUID UOMCategory_Direction = "{1DAD2395-284D-4C52-92D5-79ED02374545}"_guid;
inline constexpr GUID UOMCategory_Temperature = "{F5491894-A98F-43E4-ADAA-D20C972D1A57}"_guid;
inline constexpr GUID UOMCategory_Pressure = "{CF093407-E332-4890-9D0E-1F9A0B182F6E}"_guid;
inline constexpr GUID UOMCategory_GCSCoordinate = "{C9A880E0-9402-4E31-A7AB-E81743980896}"_guid;
inline constexpr GUID UOMCategory_PCSCoordinate = "{84114549-D597-46FF-A480-A22F8ADB91E2}"_guid;
inline constexpr GUID UOMCategory_Height = "{09DFDB07-5875-4DD0-B04D-ADF852CAE3A4}"_guid;
// X and Y as survey points store them; written as plane coordinates.
inline constexpr GUID UOMCategory_PointPosition = "{A8BA983D-C7A3-4914-9E76-7299B70ACDFD}"_guid;

// Tells which derived definition interface to query for after get_Type. Single object is 0, so a
// variable that was merely zeroed looks like a valid answer; look at the HRESULT before trusting
// it.
enum voskSurveyResultSetType : int32_t {
  voskSurveyRSSingleObject = 0,
  voskSurveyRSMultiObject = 1,
  voskSurveyRSMemoryObject = 2,
};

// Numbering starts at 1, so 0 names no kind. There are eight numbers for nine category GUIDs, as
// UOMCategory_PointPosition has none of its own; going from category to number and back therefore
// cannot keep all nine apart. Hold on to the category where that difference matters.
enum voskSurveyUOMType : int32_t {
  voskSurveyUOMLength = 1,
  voskSurveyUOMAngle = 2,
  voskSurveyUOMDirection = 3,
  voskSurveyUOMTemperature = 4,
  voskSurveyUOMPressure = 5,
  voskSurveyUOMGCSCoordinate = 6,
  voskSurveyUOMPCSCoordinate = 7,
  voskSurveyUOMHeight = 8,
};

// Zero is not a mode, so a zeroed argument to NewResultSet is not a request for the list. The mode
// is given there and read back by index; ISurveyEditor has no setter for it.
enum voskSurveyResultSetViewMode : int32_t {
  voskSurveyRSViewList = 1,
  voskSurveyRSViewDetail = 2,
};

// Three of the four values are forms of editing. A test for "is an edit session open" should
// compare against voskSurveyStateNotEditing: with state 3, a comparison with
// voskSurveyStateEditing is false although the state is not 0.
enum voskSurveyEditState : int32_t {
  voskSurveyStateNotEditing = 0,
  voskSurveyStateEditing = 1,
  voskSurveyStateEditingUnfocused = 2,
  voskSurveyStateEditingLocked = 3,
};

// A choice of one, not a set of bits: 1 | 2 gives 3, which is no option here.
enum voskSurveyHighlightOption : int32_t {
  voskSurveyHighlightNone = 0,
  voskSurveyHighlightActiveObject = 1,
  voskSurveyHighlightListSelection = 2,
};

// Zero means valid, so a state that was never filled in reads as good data. Initialise to another
// value, or check the HRESULT, before relying on it.
enum voskSurveyObjectDataState : int32_t {
  voskSurveyObjectDataValid = 0,
  voskSurveyObjectDataOutOfDate = 1,
  voskSurveyObjectDataIncomplete = 2,
  voskSurveyObjectDataIncorrect = 3,
  voskSurveyObjectDataDeleted = 4,
};

// Unlike the data states, zero here is not the settled case: it means a new object, and being in
// sync is 2. Testing the value as a boolean gives the wrong idea.
enum voskSurveyObjectEditingState : int32_t {
  voskSurveyObjectEditingNew = 0,
  voskSurveyObjectEditingPendingChanges = 1,
  voskSurveyObjectEditingInSync = 2,
  voskSurveyObjectEditingError = 3,
};

// Lies just below the first zero-based position, so it can't collide with a real index. Compare
// the result of get_ActiveResultSetIndex with it before passing that result on to methods that
// take an Index.
enum voskSurveyResultSetStackPos : int32_t {
  voskSurveyActiveRSBlank = -1,  // none is active
};

// Bits to be combined: Shift with Ctrl is 1 | 2 = 3, so test with a mask and not with equality.
// The numbers are not those of the Windows hot key flags, where MOD_ALT is 1 and MOD_SHIFT is 4;
// passing one set for the other swaps Alt and Shift.
enum voskSurveyModifierKeyFlags : int32_t {
  voskSurveyModifierKeyShift = 1,
  voskSurveyModifierKeyCtrl = 2,
  voskSurveyModifierKeyAlt = 4,
};

// As in every COM interface, callers reach methods by their place in the virtual table.
// Reordering, inserting or changing a method here breaks components built against the old layout
// while the iid still matches; additions belong in a new interface with its own iid.
struct ISurveyEditorMenuItem : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8906AA21-1868-11D5-BAF3-7E38D9000000}"_guid;
  // By COM convention a returned BSTR belongs to the caller, who frees it with SysFreeString, and
  // a returned interface pointer carries a reference that the caller releases. The same goes for
  // the other getters below.
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Description(BSTR* Description) = 0;
  virtual HRESULT get_ID(int32_t* ID) = 0;
};

// Simpler than the usual COM enumerator: Next has no requested or fetched count, so it yields one
// column a call, and there is no Clone, so holders of the same enumerator share one position.
struct IEnumSurveyExplorerListColumn : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D5C6ED41-1C9F-11D5-BAF5-CAD001000000}"_guid;
  virtual HRESULT Next(ISurveyExplorerListColumn** Column) = 0;
  virtual HRESULT Reset() = 0;
};

// Describes a column without holding any row's value. The row is handed the column again in
// GetText and GetValue, where get_ID lets it recognise which one is meant without comparing names.
struct ISurveyExplorerListColumn : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3B996DA1-1C47-11D5-BAF5-CAD001000000}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Unitbase(IUnitbase** Unitbase) = 0;
  virtual HRESULT get_UOMCategory(IHostIdentifier** Category) = 0;
  virtual HRESULT get_ID(int32_t* ID) = 0;
};

// The collection is its own enumerator, so filling and walking go through one object with one
// position. Call Reset before reading a list that someone else may have walked. A row can fill it
// with Add and return it from GetColumns as the parent interface.
struct ISurveyExplorerListColumns : IEnumSurveyExplorerListColumn {
  using Base = IEnumSurveyExplorerListColumn;
  static constexpr GUID iid = "{E1151A61-1C9F-11D5-BAF5-CAD001000000}"_guid;
  // ID is the number that later comes back through the column's get_ID; give each column of a list
  // a different one, or the row can't tell them apart when asked for text.
  virtual HRESULT Add(BSTR Name, IUnitbase* Unitbase, IHostIdentifier* UOMCategory, int32_t ID) = 0;
};

struct ISurveyExplorerListRow : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6B299ED1-1C3F-11D5-BAF5-CAD001000000}"_guid;
  // CanHandle false: not a class for this row.
  virtual HRESULT GetColumns(ISurveyClass* Class, IEnumSurveyExplorerListColumn** Columns,
                             VARIANT_BOOL* CanHandle) = 0;
  // Binds the row to one object, on which the text and value that follow depend. GetColumns takes
  // only a class, so the columns can be settled before there is an object to show.
  virtual HRESULT Init(BSTR ObjectName, ISurveyObject* Object) = 0;
  virtual HRESULT GetText(ISurveyExplorerListColumn* Column, BSTR* Text) = 0;
  // Gives the typed value beside the written one. Sorting needs it: as text "10" comes before "9",
  // as numbers it does not. The caller clears the VARIANT with VariantClear.
  virtual HRESULT GetValue(ISurveyExplorerListColumn* Column, VARIANT* Value) = 0;
};

// Has no methods of its own; that an object answers QueryInterface for this iid is the whole
// information.
struct ISurveyEditorMemoryObject : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F21FAD71-17D0-11D5-BAF3-7E38D9000000}"_guid;
};

// What a result set of the editor holds.
struct IResultSetDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{DD901101-D64B-11D4-BAAA-D6DC01000000}"_guid;
  // Lets a holder of the general pointer choose the derived interface. The methods of that one are
  // reached by QueryInterface or a cast to the matching type, never by assuming a type unseen.
  virtual HRESULT get_Type(voskSurveyResultSetType* Type) = 0;
};

// Holds a list of definitions, each pairing an object name and class with optional limits. An
// implementation has to answer for the iid of IResultSetDef as well, since the editor's methods
// take and return that parent type.
struct IMultiObjectResultSetDef : IResultSetDef {
  using Base = IResultSetDef;
  static constexpr GUID iid = "{F2F0D023-D5EF-11D4-BAAA-D6DC01000000}"_guid;
  // VARIANT_TRUE is -1, not 1. Compare with VARIANT_FALSE, or pass the two constants, here and for
  // the other VARIANT_BOOL arguments.
  virtual HRESULT put_CombinedResult(VARIANT_BOOL CombinedResult) = 0;
  virtual HRESULT get_CombinedResult(VARIANT_BOOL* CombinedResult) = 0;
  virtual HRESULT get_DefCount(int32_t* DefCount) = 0;
  // Filter and IDSet may be null.
  virtual HRESULT AddDef(BSTR ObjectName, ISurveyClass* Class, ISurveyObjectFilter* Filter, IIDSet* IDSet,
                         VARIANT_BOOL Exclude) = 0;
  // The counterpart of AddDef, with the same five parts. As AddDef accepts a null Filter and
  // IDSet, test both pointers before using or releasing them.
  virtual HRESULT GetDef(int32_t Index, BSTR* ObjectName, ISurveyClass** Class, ISurveyObjectFilter** Filter,
                         IIDSet** IDSet, VARIANT_BOOL* Exclude) = 0;
  // To remove several, work from the highest index down; that is right whether or not later
  // definitions move up to close the gap.
  virtual HRESULT RemoveDef(int32_t Index) = 0;
};

struct ISingleObjectResultSetDef : IResultSetDef {
  using Base = IResultSetDef;
  static constexpr GUID iid = "{F2F0D025-D5EF-11D4-BAAA-D6DC01000000}"_guid;
  // Name and object are set in one call, and neither has a setter of its own, so a name can't be
  // left standing beside another object's data.
  virtual HRESULT SetObject(BSTR ObjectName, ISurveyObject* Object) = 0;
  virtual HRESULT get_Object(ISurveyObject** Object) = 0;
  virtual HRESULT get_ObjectName(BSTR* ObjectName) = 0;
};

// Adds no methods to its parent, so there is no object or name to read from it; the iid and
// get_Type are what set it apart.
struct IMemoryObjectResultSetDef : IResultSetDef {
  using Base = IResultSetDef;
  static constexpr GUID iid = "{A4AE6AD1-17D0-11D5-BAF3-7E38D9000000}"_guid;
};

struct ISurveySnapAgentManager : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F1B3C264-2371-11D5-BAFD-00D05910D896}"_guid;
  virtual HRESULT AddSnapAgent(ISurveySnapAgent* SnapAgent) = 0;
  // Takes the agent itself, not an index or key, so whoever adds an agent has to keep its pointer
  // to be able to take it out again.
  virtual HRESULT RemoveSnapAgent(ISurveySnapAgent* SnapAgent) = 0;
};

struct ISurveySnapAgent : IHostSnapAgent {
  using Base = IHostSnapAgent;
  static constexpr GUID iid = "{398D0DA1-14A5-11D5-BAED-50A205000000}"_guid;
  // Asked for a renderer before AddRenderer is called with it, so an agent only gets renderers it
  // understands. Clear takes no argument and so cannot drop a single renderer.
  virtual HRESULT CanHandle(ISurveyRenderer* Renderer, VARIANT_BOOL* CanHandle) = 0;
  virtual HRESULT AddRenderer(ISurveyRenderer* Renderer) = 0;
  virtual HRESULT Clear() = 0;
  virtual HRESULT get_SnappedSurveyObject(ISurveyObject** SurveyObject) = 0;
  virtual HRESULT get_MasterSurveyObject(ISurveyObject** SurveyObject) = 0;
};

// How values of one kind are written: in one unit, or in fields such as degrees, minutes and seconds.
struct IUOMFormat : IUnknown {
  using Base = IUnknown;
  // Has no setters: a format is read and applied through this interface. Changing one means
  // querying for another, such as ISimpleUOMFormat, which does not derive from this one.
  static constexpr GUID iid = "{FA7C83E1-4199-11D5-BB16-483FCD000000}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_FormatType(voskSurveyUOMType* Type) = 0;
  virtual HRESULT get_FormatID(IHostIdentifier** FmtID) = 0;
  virtual HRESULT get_FormatCategory(IUOMFormatCategory** Category) = 0;
  virtual HRESULT get_Unitbase(IUnitbase** Unitbase) = 0;
  virtual HRESULT get_SubFieldCount(int32_t* SubFieldCount) = 0;
  virtual HRESULT get_SubFieldUnitAbbreviation(int32_t Index, BSTR* UnitAbbr) = 0;
  virtual HRESULT get_Precision(int32_t* Precision) = 0;
  // How many units of field Index make one master unit. With degrees as the master unit, the
  // fields degrees, minutes and seconds have 1, 60 and 3600: 12.5125 degrees leaves 0.5125 * 60 =
  // 30.75 minutes, and 0.75 * 60 = 45 seconds, so 12 30 45.
  virtual HRESULT get_SubFieldUnitsPerMasterUnit(int32_t Index, double* UnitsPerMasterUnit) = 0;
  // The precision comes with each call, apart from the format's own; pass what get_Precision
  // returns to write a value as the format is set up.
  virtual HRESULT ToString(double Number, int32_t Precision, BSTR* String) = 0;
  // Success false: not a value of this format.
  virtual HRESULT ToNumber(BSTR String, VARIANT_BOOL* Success, double* Number) = 0;
  // For short ways of typing; SimpleUOMFormat has none and reads as above.
  virtual HRESULT ShortTermToNumber(BSTR String, VARIANT_BOOL* Success, double* Number) = 0;
  // Formats can be changeable and shared, so edit a clone when other holders must not see
  // half-made changes.
  virtual HRESULT Clone(IUOMFormat** ClonedFormat) = 0;
  // Needed because a clone is a different object: comparing pointers would call two formats
  // unequal that write values alike.
  virtual HRESULT IsEqual(IUOMFormat* OtherFormat, VARIANT_BOOL* IsEqual) = 0;
};

// Pairs a readable name with the identifier that lookups use. IUOMFormatEnvironment is asked by
// identifier, so the name can change without affecting which formats are found.
struct IUOMFormatCategory : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C3B24355-263D-4379-AD4D-1FC1CC674420}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT get_ID(IHostIdentifier** CatID) = 0;
  virtual HRESULT putref_ID(IHostIdentifier* ID) = 0;
};

struct IUOMFormatRenderer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{35FD6742-3A81-11D6-9271-00508B48AE82}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Description(BSTR* Description) = 0;
};

struct IEnumUOMFormat : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FDCABB52-7A7E-11D5-9234-00508B48AE82}"_guid;
  virtual HRESULT Next(IUOMFormat** UOMFormat) = 0;
  virtual HRESULT Reset() = 0;
};

struct ISimpleUOMFormat : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{AE2E1C71-4943-11D5-BB21-061EE5000000}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT put_FormatType(voskSurveyUOMType FormatType) = 0;
  virtual HRESULT putref_FormatID(IHostIdentifier* FormatID) = 0;
  virtual HRESULT putref_FormatCategory(IUOMFormatCategory* FormatCategory) = 0;
  virtual HRESULT putref_Unitbase(IUnitbase* Unitbase) = 0;
  // Set the count before the two indexed properties: an Index has a meaning only within a number
  // of fields. Degrees, minutes and seconds need 3, with indexes 0 to 2 when counted from zero.
  virtual HRESULT put_SubFieldCount(int32_t SubFieldCount) = 0;
  virtual HRESULT put_SubFieldUnitAbbreviation(int32_t Index, BSTR SubFieldUnitAbbreviation) = 0;
  virtual HRESULT put_Precision(int32_t Precision) = 0;
  virtual HRESULT put_SubFieldUnitsPerMasterUnit(int32_t Index, double SubFieldUnitsPerMasterUnit) = 0;
};

struct IEnumUOMFormatCategory : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4BB2A34F-0D0B-4972-9559-96DE9FE4302E}"_guid;
  // What comes back is a category, not a format; its get_ID gives the CatID that get_Formats and
  // GetDefaultFormat take.
  virtual HRESULT Next(IUOMFormatCategory** UOMFormat) = 0;
  virtual HRESULT Reset() = 0;
};

// Looks formats up by two keys, the category and then the format within it, with a default asked
// for by category alone.
struct IUOMFormatEnvironment : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0FD019F9-947D-4CCA-B92A-A1EEA67443B3}"_guid;
  virtual HRESULT get_FormatCategories(IEnumUOMFormatCategory** Categories) = 0;
  virtual HRESULT get_Formats(IHostIdentifier* CatID, VARIANT_BOOL ExcludeDefaultFormat,
                              IEnumUOMFormat** UOMFormats) = 0;
  virtual HRESULT get_Format(IHostIdentifier* CatID, IHostIdentifier* FmtID, IUOMFormat** UOMFormat) = 0;
  virtual HRESULT GetDefaultFormat(IHostIdentifier* CatID, IUOMFormat** UOMFormat) = 0;
  // Takes no category, so the format itself has to say which category it becomes the default of.
  // Set its category before calling; the same holds for StoreFormat and DeleteFormat, which also
  // get nothing but the format.
  virtual HRESULT SetDefaultFormat(IUOMFormat* UOMFormat) = 0;
  virtual HRESULT StoreFormat(IUOMFormat* UOMFormat) = 0;
  virtual HRESULT DeleteFormat(IUOMFormat* UOMFormat) = 0;
  virtual HRESULT SaveFormatToFile(BSTR FileName, IUOMFormat* UOMFormat) = 0;
  virtual HRESULT LoadFormatFromFile(BSTR FileName, IUOMFormat** UOMFormat) = 0;
  // Worth asking before DeleteFormat or before overwriting a format, to tell those that come
  // predefined from those people have added.
  virtual HRESULT IsPredefinedFormat(IUOMFormat* UOMFormat, VARIANT_BOOL* IsPredefined) = 0;
};

// Result sets are addressed in two ways: most methods take an index, a position among the sets,
// while the ID stays with one set. Keep the ID for later and turn it into an index just before
// use, since adding or removing sets can change positions.
struct ISurveyEditor : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CBE2AE81-CF35-11D4-947B-009027BE2299}"_guid;
  virtual HRESULT get_Parent(IHostApplication** Application) = 0;
  virtual HRESULT putref_TargetSurvey(ISurvey* TargetSurvey) = 0;
  virtual HRESULT get_TargetSurvey(ISurvey** TargetSurvey) = 0;
  // Hands back an ID, not an index, whereas OpenResultSet wants an index. The route is
  // NewResultSet, then FindResultSet with that ID, then OpenResultSet with the index found;
  // passing the ID directly may open another set or fail.
  virtual HRESULT NewResultSet(BSTR Name, IResultSetDef* ResultSetDef, voskSurveyResultSetViewMode ViewMode,
                               int32_t* ID) = 0;
  virtual HRESULT OpenResultSet(int32_t NewIndex) = 0;
  virtual HRESULT RemoveResultSet(int32_t Index) = 0;
  virtual HRESULT FindResultSet(int32_t ID, int32_t* Index) = 0;
  virtual HRESULT StopOp() = 0;
  virtual HRESULT get_ActiveResultSetIndex(int32_t* ActiveResultSetIndex) = 0;
  virtual HRESULT get_ActiveResultSetSize(int32_t* ActiveResultSetSize) = 0;
  virtual HRESULT get_ResultSetCount(int32_t* ResultSetCount) = 0;
  virtual HRESULT put_MaxResultSets(int32_t MaxResultSets) = 0;
  virtual HRESULT get_MaxResultSets(int32_t* MaxResultSets) = 0;
  virtual HRESULT ClearResultSets() = 0;
  virtual HRESULT get_ResultSetDef(int32_t Index, IResultSetDef** ResultSetDef) = 0;
  virtual HRESULT get_ResultSetID(int32_t Index, int32_t* ID) = 0;
  virtual HRESULT get_ResultSetName(int32_t Index, BSTR* ResultSetName) = 0;
  virtual HRESULT get_ResultSetViewMode(int32_t Index, voskSurveyResultSetViewMode* ResultSetViewMode) = 0;
  virtual HRESULT get_ActiveObjectIndex(int32_t* ActiveObjectIndex) = 0;
  virtual HRESULT get_ActiveObject(ISurveyObject** ActiveObject) = 0;
  virtual HRESULT get_ActiveObjectName(BSTR* ActiveObjectName) = 0;
  // Takes a position like the one from get_ActiveObjectIndex, not an object's ID. For the ID, ask
  // the object itself.
  virtual HRESULT ActivateObject(int32_t NewIndex) = 0;
  virtual HRESULT get_ToolCount(int32_t* ToolCount) = 0;
  virtual HRESULT get_Tool(int32_t Index, ISurveyEditorTool** Tool) = 0;
  virtual HRESULT get_ActiveTool(ISurveyEditorTool** ActiveTool) = 0;
  virtual HRESULT get_EditState(voskSurveyEditState* State) = 0;
};

// A tool for one kind of survey object, created by the editor through its category.
struct ISurveyEditorTool : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{A5693321-DB30-11D4-BAAC-705471000000}"_guid;
  // Comes before the other calls, as it supplies the only two links the tool has to the editor. If
  // the tool holds counted references on them while the editor holds the tool, release them in
  // Shutdown; otherwise the cycle keeps every count above zero.
  virtual HRESULT Create(ISurveyEditorToolSite* Site, ISurveyEditor* Editor) = 0;
  virtual HRESULT put_ReadOnly(VARIANT_BOOL ReadOnly) = 0;
  virtual HRESULT Init() = 0;
  virtual HRESULT Shutdown() = 0;
  virtual HRESULT Refresh() = 0;
  virtual HRESULT get_ObjectName(BSTR* ObjectName) = 0;
  virtual HRESULT SupportsNewObject(VARIANT_BOOL* SupportsNewObject) = 0;
  virtual HRESULT CanHandle(ISurveyObject* Object, VARIANT_BOOL* CanHandle) = 0;
  // Separate from SupportsNewObject, so a tool that makes new objects in principle can still
  // refuse at a given moment. Ask both before CreateNewObject.
  virtual HRESULT CanCreateNewObject(VARIANT_BOOL* CanCreate) = 0;
  virtual HRESULT CreateNewObject(ISurveyObject** NewObject) = 0;
  virtual HRESULT CanCreateFeature(VARIANT_BOOL* CanCreateFeature) = 0;
  // Only meaningful when CanCreateFeature has answered true; the getter below gives the present
  // choice.
  virtual HRESULT put_CreateFeature(VARIANT_BOOL CreateFeature) = 0;
  virtual HRESULT get_CreateFeature(VARIANT_BOOL* CreateFeature) = 0;
  virtual HRESULT Output(IHostArray** Output) = 0;  // what the object has computed
};

// The editor, as its active tool sees it.
struct ISurveyEditorToolSite : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{AB854E81-EC60-11D4-BAB9-A08BA2000000}"_guid;
  virtual HRESULT MapToolActivated() = 0;
  virtual HRESULT MapToolDeactivated() = 0;
  virtual HRESULT AccelKeysChanged() = 0;
  virtual HRESULT EditSupportChanged() = 0;
  virtual HRESULT EditingStateChanged() = 0;
  // Like the other notices here it carries no value, so the editor learns the new state only by
  // asking, for example through IActiveObjectDataState::get_DataState. Change the state first and
  // notify after, or the old one is read.
  virtual HRESULT DataStateChanged() = 0;
  virtual HRESULT Completed() = 0;
  virtual HRESULT Input(IHostArray** Input) = 0;  // what is selected
};

struct ISurveyExplorer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{557F7921-CF3A-11D4-947B-009027BE2299}"_guid;
  virtual HRESULT get_IsOpen(VARIANT_BOOL* Open) = 0;
  virtual HRESULT get_IsActive(VARIANT_BOOL* Active) = 0;
  virtual HRESULT Open() = 0;
  virtual HRESULT Activate() = 0;
  virtual HRESULT Close() = 0;
  virtual HRESULT Refresh() = 0;
  virtual HRESULT HasSelection(VARIANT_BOOL* HasSelection) = 0;
  // Returns a definition of the selection and not the objects, in the same type that NewResultSet
  // takes, so a selection can be opened as a result set of its own. Ask HasSelection first.
  virtual HRESULT get_Selection(IResultSetDef** Selection) = 0;
  // One method both suspends and resumes. Pair each call with true with one with false on every
  // way out, early returns included, so that the keys don't stay untracked.
  virtual HRESULT SuspendAcceleratorTracking(VARIANT_BOOL DoSuspend) = 0;
  virtual HRESULT put_ToolbarVisible(VARIANT_BOOL ToolbarVisible) = 0;
  virtual HRESULT get_ToolbarVisible(VARIANT_BOOL* Visible) = 0;
};

// Edits on survey objects, one operation after the other.
struct ISurveyEditorSketch : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D52D05C1-CF3A-11D4-947B-009027BE2299}"_guid;
  virtual HRESULT get_EditWorkspace(IHostWorkspace** EditWorkspace) = 0;
  // Opens a bracket that either StopOperation or AbortOperation closes. Store and add objects
  // inside it, and abort on failure, so that a half-done change is not kept as a step that can be
  // undone.
  virtual HRESULT StartOperation() = 0;
  virtual HRESULT AbortOperation() = 0;
  virtual HRESULT StopOperation(BSTR Description) = 0;
  virtual HRESULT UndoOperation() = 0;
  virtual HRESULT RedoOperation() = 0;
  virtual HRESULT StoreObject(ISurveyObject* Object) = 0;
  virtual HRESULT AddObject(ISurveyObject* Object) = 0;
  virtual HRESULT UpdateObjects() = 0;
};

struct ISurveySnapEnvironment : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{A331DC81-14AC-11D5-BAED-50A205000000}"_guid;
  // A successful HRESULT does not mean that something was hit; Snapped says so. Object and
  // Geometry come as IUnknown, so query them for the interface needed, and only after Snapped is
  // true.
  virtual HRESULT SnapObject(IHostPoint* Point, IUnknown** Object, IUnknown** Geometry,
                             VARIANT_BOOL* Snapped) = 0;
};

struct IHighlightSurveyObject : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B6047B91-F069-11D4-BABD-960414000000}"_guid;
  virtual HRESULT get_HighlightOption(voskSurveyHighlightOption* HighlightOption) = 0;
  virtual HRESULT put_HighlightOption(voskSurveyHighlightOption HighlightOption) = 0;
  virtual HRESULT get_HighlightColor(IHostColor** HighlightColor) = 0;
  virtual HRESULT putref_HighlightColor(IHostColor* HighlightColor) = 0;
};

// Bridges code that works with type numbers and code that works with category identifiers.
// GetFormat takes the number, whereas IUOMFormatEnvironment takes the identifier.
struct IUOMSupport : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{00287301-419C-11D5-BB16-483FCD000000}"_guid;
  virtual HRESULT GetFormat(voskSurveyUOMType Type, IUOMFormat** Format) = 0;
  virtual HRESULT GetUOMTypeByCategory(IHostIdentifier* Category, voskSurveyUOMType* Type) = 0;
  virtual HRESULT GetCategoryByUOMType(voskSurveyUOMType Type, IHostIdentifier** Category) = 0;
  virtual HRESULT ActiveUOMFormatChanged(IHostIdentifier* Category) = 0;
  // Height: the unit of heights, else of positions.
  virtual HRESULT UnitbaseFromSpatialReference(IHostSpatialReference* SpatialReference, VARIANT_BOOL Height,
                                               IUnitbase** Unitbase) = 0;
};

// Sent by the editor; results are ignored.
struct ISurveyEditorEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{571139F1-CF39-11D4-947B-009027BE2299}"_guid;
  virtual HRESULT TargetSurveyChanged() = 0;
  virtual HRESULT ActiveResultSetChanged() = 0;
  // Doesn't say which object; a handler calls get_ActiveObject on the editor, and should be ready
  // for none to be active.
  virtual HRESULT ActiveObjectChanged() = 0;
  virtual HRESULT ResultSetStackChanged() = 0;
  virtual HRESULT OnStartEditing() = 0;
  // With Save false the edits are dropped, so anything a listener has cached from the session
  // should be thrown away. As results are ignored, a listener can't stop the session from ending
  // by returning a failure.
  virtual HRESULT OnStopEditing(VARIANT_BOOL Save) = 0;
  virtual HRESULT OnSaveEdits() = 0;
  virtual HRESULT OnUndo() = 0;
  virtual HRESULT OnRedo() = 0;
  virtual HRESULT OnAbort() = 0;
  virtual HRESULT ExplorerStateChanged() = 0;
  // Passes the type number and not the category, so a listener that needs the format fetches it
  // anew, for example with IUOMSupport::GetFormat.
  virtual HRESULT UOMFormatChanged(voskSurveyUOMType Type) = 0;
  virtual HRESULT SpatialReferenceChanged() = 0;
};

// Adds nothing to the host's operation but an iid, by which survey edits can be told from other
// operations through QueryInterface.
struct ISurveyEditOperation : IHostOperation {
  using Base = IHostOperation;
  static constexpr GUID iid = "{B8C3FB3B-E855-40DD-A8F7-66784309CFC1}"_guid;
};

struct IMapTool : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{54DB2EC1-E872-11D4-BAB7-AAC199000000}"_guid;
  virtual HRESULT GetMapToolCategory(BSTR* Category, int32_t* Priority) = 0;
  virtual HRESULT GetMapToolPriority(int32_t* ToolPriority) = 0;
  virtual HRESULT Activate() = 0;
  // Complete is an answer apart from the HRESULT, so the caller has to read both: the call can
  // succeed while Complete is false.
  virtual HRESULT Deactivate(VARIANT_BOOL* Complete) = 0;
  virtual HRESULT get_AccelKeyCount(int32_t* AccelKeyCount) = 0;
  // Read for each Index below get_AccelKeyCount. When the set of keys changes, the count does too,
  // so a tool tells its site with AccelKeysChanged and both are read again.
  virtual HRESULT GetAccelKey(int32_t Index, int32_t* VirtKeyCode, int32_t* Modifiers) = 0;
  virtual HRESULT get_Bitmap(uint32_t* Bitmap) = 0;  // a picture handle
  virtual HRESULT get_Cursor(uint32_t* Cursor) = 0;  // a pointer handle
  virtual HRESULT OnMouseDown(int32_t Button, int32_t Modifiers, int32_t X, int32_t Y) = 0;
  virtual HRESULT OnMouseMove(int32_t Button, int32_t Modifiers, int32_t X, int32_t Y) = 0;
  virtual HRESULT OnMouseUp(int32_t Button, int32_t Modifiers, int32_t X, int32_t Y) = 0;
  virtual HRESULT OnDblClick() = 0;
  virtual HRESULT OnKeyDown(int32_t VirtKeyCode, int32_t Modifiers) = 0;
  virtual HRESULT OnKeyUp(int32_t VirtKeyCode, int32_t Modifiers) = 0;
  // Handled tells the caller whether the tool has dealt with the click; leave it false for what
  // the tool ignores, so that another menu can still be shown.
  virtual HRESULT OnContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) = 0;
  virtual HRESULT Refresh(uint32_t hDC) = 0;  // DC is a drawing surface's handle
};

// Windows are handles of the window system.
struct ISurveyExplorerDetailView : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2B9DBF71-CF40-11D4-947B-009027BE2299}"_guid;
  // A window handle in 32 bits. On 64-bit Windows handles keep 32 significant bits, so widening
  // this one by sign extension restores it; a plain cast through an unsigned type may not.
  virtual HRESULT get_hWnd(int32_t* hWnd) = 0;
  virtual HRESULT GetInitialSize(int32_t* Width, int32_t* Height) = 0;
  virtual HRESULT SetFocusFromContext(VARIANT_BOOL* Success) = 0;
  virtual HRESULT TranslateMnemonic(int32_t KeyCode, int32_t Modifiers, VARIANT_BOOL* Handled) = 0;
  virtual HRESULT HasSelection(VARIANT_BOOL* HasSelection) = 0;
  virtual HRESULT get_Selection(IResultSetDef** Selection) = 0;
};

// An optional addition to a list row, which doesn't derive from ISurveyExplorerListRow. Query the
// row for it and take a refusal as a row without a menu of its own.
struct ISurveyExplorerActiveListRow : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{69345C11-1867-11D5-BAF3-7E38D9000000}"_guid;
  virtual HRESULT OnListContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) = 0;
};

struct IActiveObjectDataState : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4EFA1981-6CDC-11D5-BB3D-24634E000000}"_guid;
  virtual HRESULT get_DataState(voskSurveyObjectDataState* DataState) = 0;
  virtual HRESULT get_DataStateText(BSTR* DataStateText) = 0;
  // Returns the state after the update, so the caller needs no second get_DataState; the text is
  // not returned and has to be read again.
  virtual HRESULT UpdateData(voskSurveyObjectDataState* NewDataState) = 0;
};

struct IActiveObjectEditingState : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E47BB151-6CDB-11D5-BB3D-24634E000000}"_guid;
  virtual HRESULT get_EditingState(voskSurveyObjectEditingState* EditingState) = 0;
  virtual HRESULT get_EditingStateText(BSTR* EditingStateText) = 0;
  // Works like UpdateData but for the object's edits; the two states are independent, so data can
  // be valid while changes are still pending.
  virtual HRESULT UpdateEditing(voskSurveyObjectEditingState* NewEditingState) = 0;
};

// Has only what IUnknown gives; the iid serves to recognise the object.
struct INOPEditTask : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4F51A299-2805-11D5-BB05-8A5257000000}"_guid;
};

struct ISurveyObjectGridRow : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C8D7B3EE-28FF-4D7C-8F7B-04548C0518BC}"_guid;
  // With get_SurveyClassID it identifies the row without fetching the object. Keep both numbers
  // together: the object ID alone doesn't say which class to look in.
  virtual HRESULT get_SurveyObjectID(int32_t* ID) = 0;
  virtual HRESULT get_SurveyClassID(int32_t* ID) = 0;
  virtual HRESULT get_SurveyObject(ISurveyObject** SurveyObject) = 0;
  virtual HRESULT get_SurveyClass(ISurveyClass** SurveyClass) = 0;
};

struct ISurveyEditorExtensionManager : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FF403041-F23D-11D4-BAC0-106938000000}"_guid;
  virtual HRESULT get_ExtensionCount(int32_t* Count) = 0;
  virtual HRESULT get_Extension(int32_t Index, IHostExtension** Extension) = 0;
  // Finds an extension by identifier where the caller knows which one it wants; the count and
  // index are for going through them all.
  virtual HRESULT FindExtension(IHostIdentifier* UID, IHostExtension** Extension) = 0;
};

struct ISurveyQueryDefView : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CEB099E1-15FB-11D5-BAEF-507629000000}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_hWnd(int32_t* hWnd) = 0;
  virtual HRESULT get_Bitmap(uint32_t* Bitmap) = 0;
  virtual HRESULT put_ReadOnly(VARIANT_BOOL ReadOnly) = 0;
  virtual HRESULT get_ObjectName(BSTR* ObjectName) = 0;
  // Asked before putref_SurveyDataset, so that a view is only given a dataset it can present. The
  // classes and filters below depend on that dataset and should be read after it is set.
  virtual HRESULT CanHandle(ISurveyDataset* SurveyDataset, VARIANT_BOOL* CanHandle) = 0;
  virtual HRESULT putref_SurveyDataset(ISurveyDataset* SurveyDataset) = 0;
  virtual HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) = 0;
  virtual HRESULT get_ClassCount(int32_t* Count) = 0;
  virtual HRESULT get_Class(int32_t Index, ISurveyClass** Class) = 0;
  // Index is the same as for get_Class, so one loop up to get_ClassCount yields matching pairs.
  // The clause is text, while AddDef of a result set wants an ISurveyObjectFilter, so it has to be
  // put into a filter first.
  virtual HRESULT GetClassFilter(int32_t Index, BSTR* WhereClause, VARIANT_BOOL* IncludeReferenced) = 0;
};

// Class identifiers are for creating objects, interface identifiers for querying them. Some differ
// in a single digit: this one begins F2F0D024, the iid of IMultiObjectResultSetDef F2F0D023.
// Giving the iid to CoCreateInstance as the class fails at run time, not when compiling.
inline constexpr GUID CLSID_MultiObjectResultSetDef = "{F2F0D024-D5EF-11D4-BAAA-D6DC01000000}"_guid;
inline constexpr GUID CLSID_SingleObjectResultSetDef = "{F2F0D026-D5EF-11D4-BAAA-D6DC01000000}"_guid;
inline constexpr GUID CLSID_SurveyEditor = "{CBE2AE96-CF35-11D4-947B-009027BE2299}"_guid;
inline constexpr GUID CLSID_ListViewLeftColMenu = "{EBF689EA-DDC8-11D4-BAAD-2E4AF0000000}"_guid;
inline constexpr GUID CLSID_SurveyExplorerTbr = "{42A897DC-ED2A-11D4-BABB-88A42E000000}"_guid;
inline constexpr GUID CLSID_SurveyExplorerListColumns = "{92813793-1AFE-11D5-BAF5-CAD001000000}"_guid;
inline constexpr GUID CLSID_SimpleSurveyObjectListRow = "{92813795-1AFE-11D5-BAF5-CAD001000000}"_guid;
inline constexpr GUID CLSID_SurveySnapAgentManager = "{F1B3C265-2371-11D5-BAFD-00D05910D896}"_guid;
// Created first, then filled in through ISimpleUOMFormat and queried for IUOMFormat, the type that
// the format environment takes.
inline constexpr GUID CLSID_SimpleUOMFormat = "{3299D4B5-491C-11D5-BB21-061EE5000000}"_guid;
inline constexpr GUID CLSID_UOMFormatCategory = "{ADB8F32C-BC9D-404D-98DF-8B9CBCF93D38}"_guid;
inline constexpr GUID CLSID_UOMFormatEnvironment = "{E585486E-A890-4044-B2AF-8AAAE286761B}"_guid;
// Quadrant bearings count from north or south towards east or west, at most 90 degrees: an azimuth
// of 200 degrees is S 20 W, as 200 - 180 = 20.
inline constexpr GUID CLSID_QuadrantBearingUOMFormat = "{238FAC14-9DD7-11D5-9943-00105A904F94}"_guid;
inline constexpr GUID CLSID_SurveyEditorToolbar = "{2BC6E9C2-CF6E-11D4-947B-009027BE2299}"_guid;
inline constexpr GUID CLSID_OptionsCommand = "{8138B834-A536-4994-9E0D-F7E1B84A9434}"_guid;
inline constexpr GUID CLSID_SurveyEditorMenu = "{2BC6E9C4-CF6E-11D4-947B-009027BE2299}"_guid;
inline constexpr GUID CLSID_SelectTool = "{D28CD4ED-DB5E-11D4-BAAC-705471000000}"_guid;
inline constexpr GUID CLSID_SurveyEditorGeneralPP = "{610C7FE3-E5A0-11D4-BAB0-8CE666000000}"_guid;
inline constexpr GUID CLSID_SurveyEditorHighlightingPP = "{B31B82B4-F04E-11D4-BABD-960414000000}"_guid;
inline constexpr GUID CLSID_SurveyEditorUOMFormatsPP = "{8E8461D2-4A99-11D5-BB22-2E0A0B000000}"_guid;
inline constexpr GUID CLSID_SimpleSurveyObjectSETool = "{1A27F184-172F-11D5-BAF3-7E38D9000000}"_guid;
inline constexpr GUID CLSID_NOPEditTask = "{4F51A29A-2805-11D5-BB05-8A5257000000}"_guid;
