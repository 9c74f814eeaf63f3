// What a survey layer asks of the renderers registered in their category.
#pragma once

#include "idl/types.h"

struct IEnumSurvey;
struct IEnumSurveyObject;
struct IHostAnnotationPropsCollection;
struct IHostCancelTracker;
struct IHostColor;
struct IHostDisplay;
struct IHostIdentifier;
struct ISurveyClass;
struct ISurveyDataset;
struct ISurveyObject;
struct ISurveyObjectFilter;
enum HostDrawPhase : int32_t;

inline constexpr CATID CATID_SurveyRenderers = "{115FC081-FC2F-11D4-BACB-BCF0C1000000}"_guid;

// Draws the survey objects of some classes on the map. `Index` counts these classes.
struct ISurveyRenderer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{24074041-FB55-11D4-BACB-BCF0C1000000}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_ObjectName(BSTR* ObjectName) = 0;
  virtual HRESULT CanHandle(ISurveyDataset* SurveyDataset, VARIANT_BOOL* CanRender) = 0;
  virtual HRESULT Init(ISurveyDataset* SurveyDataset, VARIANT_BOOL ShowAllSurveys, IEnumSurvey* Surveys) = 0;
  virtual HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) = 0;
  virtual HRESULT get_Surveys(IEnumSurvey** Surveys) = 0;
  virtual HRESULT get_SupportedDrawPhases(int32_t* DrawPhases) = 0;  // HostDrawPhase flags
  virtual HRESULT Draw(int32_t Index, HostDrawPhase DrawPhase, IHostDisplay* Display,
                       IHostCancelTracker* TrackCancel) = 0;
  virtual HRESULT DrawHighlighted(int32_t Index, IHostColor* HighlightColor, ISurveyObjectFilter* Filter,
                                  IHostDisplay* Display, IHostCancelTracker* TrackCancel) = 0;
  virtual HRESULT get_DisplayText(ISurveyObject* Object, BSTR* DisplayText) = 0;
  virtual HRESULT get_ClassCount(int32_t* Count) = 0;
  virtual HRESULT get_Class(int32_t Index, ISurveyClass** Class) = 0;
  virtual HRESULT GetClassFilter(int32_t Index, BSTR* WhereClause, VARIANT_BOOL* IncludeReferenced) = 0;
  virtual HRESULT Search(int32_t Index, ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling,
                         IHostCancelTracker* TrackCancel, IEnumSurveyObject** Objects) = 0;
};

// Marks renderers that get a sublayer each in a new survey layer; the others are added by hand.
struct IPrimarySurveyRenderer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F4DEE871-15A6-11D5-BAEE-9C87E3000000}"_guid;
};

struct ISurveyRendererPropertyPage : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5AF89CC1-FCF2-11D4-BACB-BCF0C1000000}"_guid;
  virtual HRESULT get_RendererClsid(IHostIdentifier** CLSID) = 0;
  virtual HRESULT get_PreviewImage(uint32_t* Bitmap) = 0;  // a picture handle
};

struct ISurveyTextRendererProperties : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B8356A84-5990-11D5-922C-00508B48AE82}"_guid;
  virtual HRESULT get_DisplayText(VARIANT_BOOL* DisplayText) = 0;
  virtual HRESULT put_DisplayText(VARIANT_BOOL DisplayText) = 0;
  virtual HRESULT get_TextProperties(IHostAnnotationPropsCollection** TextProps) = 0;
  virtual HRESULT putref_TextProperties(IHostAnnotationPropsCollection* TextProperties) = 0;
};
