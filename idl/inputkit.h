// Controls for survey objects, values with units, properties and surveys.
#pragma once

#include "idl/control_styles.h"

enum ControlStyleSettings : int32_t {
  csDropDown = 0,
};

enum SeparatorStyleSettings : int32_t {
  ssNone = 0,
  ssText = 1,
  ssTick = 2,
};

enum IdentMethodSettings : int32_t {
  imExact = 1,
};

enum FieldStyleSettings : int32_t {
  fsHidden = 1,
  fsLocked = 2,
  fsEdit = 3,
};

enum FieldTypeSettings : int32_t {
  ftID = 1,
  ftSurveyID = 2,
  ftCustom = 3,
};

enum IdentStateSettings : int32_t {
  issNew = 0,
  issExisting = 1,
  issError = 2,
};

enum VisibleSurveysSettings : int32_t {
  vsAll = 1,
  vsMarked = 2,
  vsUnmarked = 3,
};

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
  DISPID_ISurveyObjectIdent_ReadOnly = 32,
};

enum DISPID_ISurveyObjectIdentEvents : int32_t {
  DISPID_ISurveyObjectIdentEvents_ClassSelectionChanged = 1,
  DISPID_ISurveyObjectIdentEvents_FieldChanged = 2,
  DISPID_ISurveyObjectIdentEvents_EnterFocus = 3,
  DISPID_ISurveyObjectIdentEvents_KillFocus = 4,
};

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

enum DISPID_ISurveyTreeEvents : int32_t {
  DISPID_ISurveyTreeEvents_OnDblclckItem = 1,
  DISPID_ISurveyTreeEvents_SelectedItemChanged = 2,
  DISPID_ISurveyTreeEvents_SurveyMarkChanged = 3,
};

using voskBenchwiseCtrlsError = HRESULT;
inline constexpr HRESULT E_UOMCTRL_OUTOFLIMITS = MakeResult(0x80040300);
inline constexpr HRESULT E_UOMCTRL_SYNTAXERROR = MakeResult(0x80040301);
