// The computation network: the survey whose computations are computed in order, and the log of these runs.
#pragma once

#include "idl/fieldstore.h"

struct IResultSetDef;

// Categories of host commands that others add to the network's log menu and toolbar.
inline constexpr CATID CATID_NetworkToolbarItems = "{2FF7E1A1-4F8B-11D5-B390-009027BE2299}"_guid;
inline constexpr CATID CATID_NetworkMenuItems = "{92D886A1-50D7-11D5-B391-009027BE2299}"_guid;

// A run of computations. `Cancel` may become true at any time, set by another thread.
struct IComputationCommand : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3F47CD31-5114-11D5-B391-009027BE2299}"_guid;
  virtual HRESULT Execute(VARIANT_BOOL* Cancel) = 0;
};

struct IBenchwise : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{A45A527E-170C-11D6-9269-00508B48AE82}"_guid;
  virtual HRESULT get_NetworkSurvey(ISurvey** NetworkSurvey) = 0;
  // E_INVALIDARG: the survey is locked.
  virtual HRESULT putref_NetworkSurvey(ISurvey* NetworkSurvey) = 0;
};

struct IBenchwiseEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4D160C1B-04EC-4BE0-9CC6-3494F1BDC8DE}"_guid;
  virtual HRESULT NetworkSurveyChanged() = 0;  // sent inside the put, also when the survey was refused
};

// The log of the network's runs, and the settings that runs follow.
struct IComputationNetworkAnalyst : IBenchwise {
  using Base = IBenchwise;
  static constexpr GUID iid = "{CA0D0C59-50D2-11D5-B391-009027BE2299}"_guid;
  virtual HRESULT Open() = 0;
  virtual HRESULT Close() = 0;
  virtual HRESULT ExecuteCommand(IComputationCommand* Command) = 0;
  virtual HRESULT Clear() = 0;
  virtual HRESULT AddInfo(BSTR Description, VARIANT_BOOL Finished) = 0;
  virtual HRESULT AddComputation(IComputation* Computation, voskSurveyComputationStateFlag State) = 0;
  virtual HRESULT AddComputationInfo(IComputationInfo* ComputationInfo,
                                     voskSurveyComputationInfoStateType State) = 0;
  virtual HRESULT SetComputationCycles(IEnumComputationCycle* Cycles) = 0;
  // S_FALSE: objects that don't belong to a survey were left out.
  virtual HRESULT get_Selection(IResultSetDef** Selection) = 0;
  virtual HRESULT get_HasSelection(VARIANT_BOOL* HasSelection) = 0;
  virtual HRESULT get_DependentObjectsOnly(VARIANT_BOOL* DependentObjectsOnly) = 0;
  virtual HRESULT put_DependentObjectsOnly(VARIANT_BOOL DependentObjectsOnly) = 0;
  // Whether what depends on a computation in this state is computed.
  virtual HRESULT ComputeDependent(voskSurveyComputationInfoStateType State,
                                   VARIANT_BOOL* ComputeDependent) = 0;
  virtual HRESULT SetComputeDependent(voskSurveyComputationInfoStateType State,
                                      VARIANT_BOOL ComputeDependent) = 0;
};

inline constexpr CLSID CLSID_Benchwise = "{42A84FA4-5B4F-11D5-B397-009027BE2299}"_guid;
inline constexpr CLSID CLSID_ComputationNetworkTbr = "{3602E930-4F61-11D5-B390-009027BE2299}"_guid;
inline constexpr CLSID CLSID_ComputeAllCmd = "{D2F5CA58-485E-11D5-B38A-009027BE2299}"_guid;
inline constexpr CLSID CLSID_ComputeSelectionCmd = "{35D64244-4DAD-11D5-B38D-009027BE2299}"_guid;
inline constexpr CLSID CLSID_ComputeCmd = "{80E10FAB-653E-11D5-B3A4-009027BE2299}"_guid;
inline constexpr CLSID CLSID_ComputeDependentCmd = "{EFDCA37F-E58C-4A8A-9FCF-43FE5DFEC6D0}"_guid;
inline constexpr CLSID CLSID_ComputationSequenceMenu = "{CA0D0C54-50D2-11D5-B391-009027BE2299}"_guid;
inline constexpr CLSID CLSID_ComputationNetworkGeneralPP = "{D564F51C-3C69-45CD-9A78-2AD17EDFF8AE}"_guid;
inline constexpr CLSID CLSID_ComputationNetworkMenu = "{50B2C859-928A-462B-964C-19F6EB9EAAB2}"_guid;
inline constexpr CLSID CLSID_ComputationNetworkPropertiesCmd = "{82369C57-6436-492C-B651-6B3AA1EE43D2}"_guid;
inline constexpr CLSID CLSID_ShowDetailsMenuItem = "{CA0D0C58-50D2-11D5-B391-009027BE2299}"_guid;
inline constexpr CLSID CLSID_ShowListMenuItem = "{7DCBD0C4-54BF-11D5-B392-009027BE2299}"_guid;
inline constexpr CLSID CLSID_SurveyNetworkCtrl = "{9E9E1916-5A3B-11D5-B396-009027BE2299}"_guid;
inline constexpr CLSID CLSID_ShowDatumPointsCmd = "{53AFED44-5EF6-11D5-B39C-009027BE2299}"_guid;
inline constexpr CLSID CLSID_ShowComputationLogCmd = "{16E63E78-4A54-4AC7-B779-A85259AA4B87}"_guid;
inline constexpr CLSID CLSID_SurveyEditorToolBarCommand = "{A471303B-162F-4153-BA1C-D6C2E4C27760}"_guid;
