// The converter for text files.
#pragma once

#include "idl/types.h"

struct IHostFields;
struct IUnitbase;

enum voskSurveyAsciiExportDelimiterType : int32_t {
  voskSurveyAE_DT_Point = 0,
  voskSurveyAE_DT_Semikolon = 1,
  voskSurveyAE_DT_Space = 2,
  voskSurveyAE_DT_Tabulator = 3,
};

enum voskSurveyAsciiLinearUnit : int32_t {
  voskSurveyAscii_LU_Foot = 0,
  voskSurveyAscii_LU_USFoot = 1,
  voskSurveyAscii_LU_Inch = 2,
  voskSurveyAscii_LU_Kilometer = 3,
  voskSurveyAscii_LU_Meter = 4,
  voskSurveyAscii_LU_Mile = 5,
  voskSurveyAscii_LU_Milimeter = 6,
  voskSurveyAscii_LU_NauticalMile = 7,
  voskSurveyAscii_LU_Yard = 8,
};

enum voskSurveyAIWColumnID : int32_t {
  voskSurveyAIWColumnUnused = 0,
  voskSurveyAIWColumnPointID = 1,
  voskSurveyAIWColumnEastingX = 2,
  voskSurveyAIWColumnNorthingY = 3,
  voskSurveyAIWColumnHeightZ = 4,
  voskSurveyAIWColumnDate = 5,
  voskSurveyAIWColumnComment = 6,
  voskSurveyAIWColumnM0 = 7,
  voskSurveyAIWColumnQxx = 8,
  voskSurveyAIWColumnQxy = 9,
  voskSurveyAIWColumnQxz = 10,
  voskSurveyAIWColumnQyy = 11,
  voskSurveyAIWColumnQyz = 12,
  voskSurveyAIWColumnQzz = 13,
  voskSurveyAIWColumnRa = 14,
  voskSurveyAIWColumnRl = 15,
  voskSurveyAIWColumnRw = 16,
  voskSurveyAIWColumnRh = 17,
};

enum voskSurveyAIWDelimiterTypes : int32_t {
  voskSurveyAIW_DT_Character = 0,
  voskSurveyAIW_DT_Position = 1,
};

enum voskSurveyAIWCoordinateTypes : int32_t {
  voskSurveyAIW_CT_Cartesian = 0,
  voskSurveyAIW_CT_Geodetic = 1,
  voskSurveyAIW_CT_Grid = 2,
};

enum voskSurveyAIWLinearUnits : int32_t {
  voskSurveyAIW_LU_Meter = 0,
  voskSurveyAIW_LU_FeetUS = 1,
  voskSurveyAIW_LU_FeetInt = 2,
};

enum voskSurveyAIWDefaultCoordClass : int32_t {
  voskSurveyAIW_DCC_Estimated = 0,
  voskSurveyAIW_DCC_Control = 1,
};

enum voskSurveyAIWHeightMode : int32_t {
  voskSurveyAIW_HM_Ellipsoidal = 0,
  voskSurveyAIW_HM_Orthometric = 1,
};

// Marks the converter.
struct IAsciiConverter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{79A3323C-D68A-11D4-A970-0050043026D0}"_guid;
};

// ---- how a file is read

// A column of a line, in characters. Readers go by the widths alone.
struct IAsciiWizardColumnData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B4CB1788-EE0D-11D4-A977-0050043026D0}"_guid;
  virtual HRESULT get_Type(int32_t* Type) = 0;  // voskSurveyAIWColumnID
  virtual HRESULT put_Type(int32_t Type) = 0;
  virtual HRESULT get_StartPosition(int32_t* StartPosition) = 0;
  virtual HRESULT put_StartPosition(int32_t StartPosition) = 0;
  virtual HRESULT get_Width(int32_t* Width) = 0;
  virtual HRESULT put_Width(int32_t Width) = 0;
};

struct IAsciiImportWizardDefinition : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2477BCAB-E624-11D4-A974-0050043026D0}"_guid;
  virtual HRESULT get_DelimiterType(int32_t* DelimiterType) = 0;  // voskSurveyAIWDelimiterTypes
  virtual HRESULT put_DelimiterType(int32_t DelimiterType) = 0;   // removes all columns when it changes
  virtual HRESULT get_IgnoreAtTop(int32_t* IgnoreAtTop) = 0;      // blank lines don't count
  virtual HRESULT put_IgnoreAtTop(int32_t IgnoreAtTop) = 0;
  virtual HRESULT get_IgnoreAtBottom(int32_t* IgnoreAtBottom) = 0;
  virtual HRESULT put_IgnoreAtBottom(int32_t IgnoreAtBottom) = 0;
  virtual HRESULT get_StartAtKeyword(
      BSTR* StartAtKeyword) = 0;  // only what stands behind it in a line is read
  virtual HRESULT put_StartAtKeyword(BSTR StartAtKeyword) = 0;
  virtual HRESULT PositionArrayBeginChanges() = 0;
  virtual HRESULT PositionArrayEndChanges() = 0;               // then listeners hear of all changes at once
  virtual HRESULT get_LinearUnit(IUnitbase** LinearUnit) = 0;  // none: E_FAIL
  virtual HRESULT put_LinearUnit(IUnitbase* LinearUnit) = 0;
};

struct IAsciiImportWizardDelimiterDefinition : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2477BCAC-E624-11D4-A974-0050043026D0}"_guid;
  virtual HRESULT get_TreatConsecutiveDelimitersAsOne(VARIANT_BOOL* AsOne) = 0;
  virtual HRESULT put_TreatConsecutiveDelimitersAsOne(VARIANT_BOOL AsOne) = 0;
  virtual HRESULT get_AttributeSeparator(BSTR* AttributeSeparator) = 0;
  virtual HRESULT put_AttributeSeparator(BSTR AttributeSeparator) = 0;
  virtual HRESULT get_DelimitedByTab(VARIANT_BOOL* Delimited) = 0;
  virtual HRESULT put_DelimitedByTab(VARIANT_BOOL Delimited) = 0;
  virtual HRESULT get_DelimitedBySemicolon(VARIANT_BOOL* Delimited) = 0;
  virtual HRESULT put_DelimitedBySemicolon(VARIANT_BOOL Delimited) = 0;
  virtual HRESULT get_DelimitedByComma(VARIANT_BOOL* Delimited) = 0;
  virtual HRESULT put_DelimitedByComma(VARIANT_BOOL Delimited) = 0;
  virtual HRESULT get_DelimitedBySpace(VARIANT_BOOL* Delimited) = 0;
  virtual HRESULT put_DelimitedBySpace(VARIANT_BOOL Delimited) = 0;
  virtual HRESULT get_DelimitedByCharacters(BSTR* Characters) = 0;
  virtual HRESULT put_DelimitedByCharacters(BSTR Characters) = 0;
};

struct IAsciiImportWizardTypeDefinition : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2477BCAE-E624-11D4-A974-0050043026D0}"_guid;
};

// Column i belongs to value i of a line.
struct IAsciiImportWizardColumnsDefinition : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2477BCB0-E624-11D4-A974-0050043026D0}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_ColumnData(int32_t Index, IAsciiWizardColumnData** ColumnData) = 0;  // a copy
  virtual HRESULT put_ColumnData(int32_t Index, IAsciiWizardColumnData* ColumnData) = 0;
  virtual HRESULT AddColumnData(
      IAsciiWizardColumnData* ColumnData) = 0;          // S_FALSE: a column starts there already
  virtual HRESULT RemoveColumnData(int32_t Index) = 0;  // its width goes to the column before
  virtual HRESULT RemoveAllColumnData() = 0;
  virtual HRESULT LabelColumn(int32_t Index, int32_t Type) = 0;
  virtual HRESULT RemoveLabelAtColumn(int32_t Index) = 0;
  virtual HRESULT RemoveAllLabels() = 0;
};

struct IAsciiImportWizardDefinitionEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B4CB1789-EE0D-11D4-A977-0050043026D0}"_guid;
  virtual HRESULT DelimiterTypeChanged(voskSurveyAIWDelimiterTypes NewType) = 0;
  virtual HRESULT IgnoreAtTopChanged(int32_t NewIgnoreAtTop) = 0;
  virtual HRESULT IgnoreAtBottomChanged(int32_t NewIgnoreAtBottom) = 0;
  virtual HRESULT StartAtKeywordChanged(BSTR NewKeyword) = 0;
};

struct IAsciiImportWizardDelimiterDefinitionEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B4CB178A-EE0D-11D4-A977-0050043026D0}"_guid;
  virtual HRESULT TreatConsecutiveDelimitersAsOneChanged(VARIANT_BOOL NewVal) = 0;
  virtual HRESULT AttributeSeparatorChanged(BSTR NewSeparator) = 0;
  virtual HRESULT DelimitedByTabChanged(VARIANT_BOOL NewVal) = 0;
  virtual HRESULT DelimitedBySemicolonChanged(VARIANT_BOOL NewVal) = 0;
  virtual HRESULT DelimitedByCommaChanged(VARIANT_BOOL NewVal) = 0;
  virtual HRESULT DelimitedBySpaceChanged(VARIANT_BOOL NewVal) = 0;
  virtual HRESULT DelimitedByCharactersChanged(BSTR NewCharacters) = 0;
  virtual HRESULT PositionArrayChanged() = 0;
};

// ---- how a file is written

// Field lists are held and handed out themselves: who changes one changes the definition.
struct IAsciiExportDefinition : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{639C85C8-F2FD-4DC7-8F94-BF39613B2E13}"_guid;
  virtual HRESULT put_SortByField(IHostFields* Fields) = 0;
  virtual HRESULT get_SortByField(IHostFields** Fields) = 0;
  virtual HRESULT put_DelimiterType(voskSurveyAsciiExportDelimiterType DelimiterType) = 0;
  virtual HRESULT get_DelimiterType(voskSurveyAsciiExportDelimiterType* DelimiterType) = 0;
  virtual HRESULT put_LinearUnitType(voskSurveyAsciiLinearUnit LinearUnitType) = 0;
  virtual HRESULT get_LinearUnitType(voskSurveyAsciiLinearUnit* LinearUnitType) = 0;
  virtual HRESULT put_ExportColumnHeader(VARIANT_BOOL ExportColumnHeader) = 0;
  virtual HRESULT get_ExportColumnHeader(VARIANT_BOOL* ExportColumnHeader) = 0;
  virtual HRESULT put_ExportHeaderFooter(VARIANT_BOOL ExportHeaderFooter) = 0;
  virtual HRESULT get_ExportHeaderFooter(VARIANT_BOOL* ExportHeaderFooter) = 0;
  virtual HRESULT put_Header(BSTR Header) = 0;  // not empty
  virtual HRESULT get_Header(BSTR* Header) = 0;
  virtual HRESULT put_Footer(BSTR Footer) = 0;  // not empty
  virtual HRESULT get_Footer(BSTR* Footer) = 0;
  virtual HRESULT put_ExportedFieldColumn(IHostFields* Fields) = 0;
  virtual HRESULT get_ExportedFieldColumn(IHostFields** Fields) = 0;
};

// ---- templates

// The preview that the pages of the import wizard share.
struct IWizardListView : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D80F1130-0507-4778-8EBF-84205349DB32}"_guid;
  virtual HRESULT put_WizardDefinition(IAsciiImportWizardDefinition* Definition) = 0;
  virtual HRESULT get_WizardDefinition(IAsciiImportWizardDefinition** Definition) = 0;
  virtual HRESULT put_FileName(BSTR FileName) = 0;  // the first readable file counts
  virtual HRESULT get_FileName(BSTR* FileName) = 0;
  virtual HRESULT get_hWnd(int32_t* hWnd) = 0;  // 0: none
  virtual HRESULT get_LinesInFile(int32_t* LinesInFile) = 0;
  virtual HRESULT Create(int32_t hWnd) = 0;
  virtual HRESULT DisplayRowNumbers(VARIANT_BOOL Show) = 0;
  virtual HRESULT DisplayColumnLabels(VARIANT_BOOL Show) = 0;
  virtual HRESULT PositionToColumn(int32_t X, int32_t* ColumnIndex) = 0;
  virtual HRESULT PositionToCharacter(int32_t X, int32_t* CharIndex) = 0;
  virtual HRESULT
  UpdatePositionArray() = 0;  // the columns that separators make become those of the definition
  virtual HRESULT Repaint() = 0;
};

struct IAsciiFormatTemplate : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{30D86C9A-17D5-4A33-82A7-E9107FDA3A8E}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT get_FileName(BSTR* FileName) = 0;
  virtual HRESULT put_FileName(BSTR FileName) = 0;
  virtual HRESULT put_Description(BSTR Description) = 0;
  virtual HRESULT put_AsciiImportWizardDefinition(IAsciiImportWizardDefinition* Definition) = 0;
  virtual HRESULT get_AsciiImportWizardDefinition(IAsciiImportWizardDefinition** Definition) = 0;
  virtual HRESULT put_AsciiExportDefinition(IAsciiExportDefinition* Definition) = 0;
  virtual HRESULT get_AsciiExportDefinition(IAsciiExportDefinition** Definition) = 0;
  virtual HRESULT get_WizardListView(IWizardListView** WizardListView) = 0;
};

struct IAsciiFormatTemplateContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CF368186-1D81-4F5A-B21F-FC87430095F1}"_guid;
  virtual HRESULT SaveFormatTemplates() = 0;
  virtual HRESULT CommunicateFilename(BSTR FileName) = 0;  // to all templates
};

inline constexpr GUID LIBID_Textport = "{79A33230-D68A-11D4-A970-0050043026D0}"_guid;
inline constexpr CLSID CLSID_AsciiConverter = "{79A3323D-D68A-11D4-A970-0050043026D0}"_guid;
inline constexpr CLSID CLSID_AsciiImportWizardDefinition = "{2D2115C8-E611-11D4-A974-0050043026D0}"_guid;
// General settings: format and lines.
inline constexpr CLSID CLSID_AsciiImportWizardDelimiterDefinitionPP =
    "{2477BCB5-E624-11D4-A974-0050043026D0}"_guid;
// Columns settings: separators or positions.
inline constexpr CLSID CLSID_AsciiImportWizardTypeDefinitionPP =
    "{2477BCB6-E624-11D4-A974-0050043026D0}"_guid;
inline constexpr CLSID CLSID_AsciiImportWizardColumnsDefinitionPP =
    "{2477BCB7-E624-11D4-A974-0050043026D0}"_guid;
inline constexpr CLSID CLSID_AsciiExportGeneralPP = "{8A189D37-6EF3-11D5-A060-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_AsciiExportSettingsPP = "{8A189D39-6EF3-11D5-A060-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_AsciiExportPointAttributesPP = "{9453B1E7-6F6D-11D5-A061-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_AsciiExportDefinition = "{26FB32A4-71C8-11D5-A064-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_AsciiExportHeaderFooterPP = "{129FA737-7434-11D5-A06A-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_AsciiFormatTemplateGeneralPP = "{64B928E0-F2B5-11D5-9257-00508B48AE82}"_guid;

// Handlers of operation codes (IOperationCodeHandler) for this format.
inline constexpr CATID CATID_AsciiFormatCodeHandlers = "{5F2F1176-A455-11D5-9954-00105A904F94}"_guid;
