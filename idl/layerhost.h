// The survey layer on the map, its sublayers, and the links between features and survey points.
#pragma once

#include "idl/host_editor.h"
#include "idl/host_layers.h"

// Declares the COM interfaces and ids through which the map host, the survey layer and its helpers
// work together. A layer shows one dataset and holds an indexed list of sublayers, and each
// sublayer gets its renderer through Init. Sublayers reach back to their layer through
// ISurveySubLayerParent, and changes of look or data go out to listeners as ILayerEventsEx. A
// second group draws and controls the links between feature vertices and survey points. The
// interfaces are pure virtual, so the order of methods is their binary layout: moving or inserting
// one breaks callers that aren't rebuilt.
struct IEnumSurvey;
struct IEnumSurveyClass;
struct IFeatureSurveyLinkCache;
struct IHostMapDocument;
struct ISurvey;
struct ISurveyDataset;
struct ISurveyObject;
struct ISurveyRenderer;

// The system's extensions in the map editor, started by CorvaneSurveyExtension, which they get at their
// start: VT_UNKNOWN. It is their IHostExtensionManager.
inline constexpr CATID CATID_MxExtensions = "{19A8A221-140A-11D6-9269-00508B48AE82}"_guid;

// Items that others add to the menus of survey layers, of their sublayers and of a layer's data.
inline constexpr CATID CATID_LayerMenuItems = "{B3F24957-266F-11D4-BA34-00508BA0C8DD}"_guid;
// A component category is matched by its exact GUID, so an item meant for several of these menus
// has to be registered under each of their categories.
inline constexpr CATID CATID_SubLayerMenuItems = "{6ECAFB01-10E5-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CATID CATID_DataMenuItems = "{BA5D278B-05AF-4BAA-A5CB-86475E7603A4}"_guid;
inline constexpr CATID CATID_RendererPages = "{F4BB3A51-FC71-11D4-BACB-BCF0C1000000}"_guid;

struct ICorvaneSurveyExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B679B849-13FC-11D6-9269-00508B48AE82}"_guid;
  // The failure is an ordinary answer here, so test the result before using Application.
  virtual HRESULT get_Application(IHostApplication** Application) = 0;  // E_FAIL while it isn't running
};

// Differs from the interface's iid only in the last digit of the first group, 84A against 849.
// Both are plain GUIDs to the compiler, so mixing them up still builds and fails only at run time.
inline constexpr CLSID CLSID_CorvaneSurveyExtension = "{B679B84A-13FC-11D6-9269-00508B48AE82}"_guid;

// Tells IFeatureVertexRenderer which symbol, label or description a call means. Zero stands for
// none of the three kinds, so a variable that was only zeroed doesn't pick one by accident.
enum voskSurveyFeatureVertexSymbolType : int32_t {
  voskSurveyFeatureVertexSymbolUnknown = 0,
  voskSurveyLinkedFeatureVertexSymbol = 1,
  voskSurveySnappedFeatureVertexSymbol = 2,
  voskSurveyLinkLineSymbol = 3,
};

// Tells how the offsets of a label are measured. An offset of 5 is 5 map units with type 0, so the
// gap on the screen changes with the map scale; with type 1 it is 5 pixels at each scale.
enum voskSurveyTextPosOffsetType : int32_t {
  voskSurveyPosOffsetTypeMapUnits = 0,
  voskSurveyPosOffsetTypePixels = 1,
};

using voskSurveyTextPositionType = voskSurveyTextPosOffsetType;

// ---- layers

// What one renderer draws.
struct ISurveySubLayer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CA9FF398-D1C7-4244-A7BF-91BF824209F9}"_guid;
  // The interface has no other way to set the renderer, so drawing with a different one takes a
  // new sublayer.
  virtual HRESULT Init(ISurveyRenderer* Renderer) = 0;  // once
  virtual HRESULT get_Renderer(ISurveyRenderer** Renderer) = 0;
  virtual HRESULT put_Selectable(VARIANT_BOOL Selectable) = 0;
  virtual HRESULT get_Selectable(VARIANT_BOOL* Selectable) = 0;
  // Called on the sublayer by whoever changed its look. The method of the same name in
  // ILayerEventsEx is the other end, called on the listener.
  virtual HRESULT DrawingPropsChanged() = 0;  // tells the listeners
  virtual HRESULT get_ScaleSymbols(VARIANT_BOOL* ScaleSymbols) = 0;
  virtual HRESULT put_ScaleSymbols(VARIANT_BOOL ScaleSymbols) = 0;
};

// Shows one survey dataset: all its surveys, or those of a list.
struct ISurveyLayer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{ECE6FB71-FB7F-11D4-BACB-BCF0C1000000}"_guid;
  // There is no setter, so clients of this interface can read the dataset but not exchange it.
  virtual HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) = 0;
  virtual HRESULT get_Surveys(IEnumSurvey** Surveys) = 0;  // follows changes of the list
  virtual HRESULT put_Surveys(IEnumSurvey* Surveys) = 0;
  // VARIANT_TRUE shows the whole dataset, VARIANT_FALSE the list that put_Surveys, AddSurvey and
  // RemoveSurvey work on. VARIANT_TRUE is -1, so pass the constant and not 1.
  virtual HRESULT put_ShowAllSurveys(VARIANT_BOOL ShowAllSurveys) = 0;
  virtual HRESULT get_ShowAllSurveys(VARIANT_BOOL* ShowAllSurveys) = 0;
  virtual HRESULT AddSurvey(ISurvey* Survey) = 0;
  virtual HRESULT RemoveSurvey(ISurvey* Survey) = 0;
  virtual HRESULT get_SubLayerCount(int32_t* Count) = 0;
  // ShowInComposite comes from the layer because ISurveySubLayer has no member for it. The caller
  // releases the returned sublayer.
  virtual HRESULT GetSubLayer(int32_t Index, ISurveySubLayer** SubLayer, VARIANT_BOOL* ShowInComposite) = 0;
  virtual HRESULT AddSubLayer(ISurveySubLayer* SubLayer, VARIANT_BOOL ShowInComposite) = 0;
  // To move a sublayer, read its ShowInComposite with GetSubLayer before deleting it, as the flag
  // has to be given again here.
  virtual HRESULT InsertSubLayer(int32_t Index, ISurveySubLayer* SubLayer, VARIANT_BOOL ShowInComposite) = 0;
  // Takes the object and not its index, so the caller needn't know its place. Counts and indexes
  // read earlier no longer hold afterwards.
  virtual HRESULT DeleteSubLayer(ISurveySubLayer* SubLayer) = 0;
  virtual HRESULT ClearSubLayers() = 0;
  virtual HRESULT put_Selectable(VARIANT_BOOL Selectable) = 0;
  virtual HRESULT get_Selectable(VARIANT_BOOL* Selectable) = 0;
  virtual HRESULT DrawingPropsChanged() = 0;  // tells the listeners
};

// Between a survey layer and its sublayers, which don't count their parent.
struct ISurveySubLayerParent : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E7D7CFB1-DE53-11D4-BAAD-2E4AF0000000}"_guid;
  // The pointer isn't counted, because the layer holds its sublayers and a counted way back would
  // be a cycle that keeps both alive. It is therefore valid only while the layer lives, and has to
  // be reset before the layer goes.
  virtual HRESULT put_ParentLayer(ISurveyLayer* Layer) = 0;
  // An exception to the COM rule for returned interfaces: the caller must not release Layer. A
  // smart pointer has to add its own reference here, not attach to the pointer.
  virtual HRESULT get_ParentLayer(ISurveyLayer** Layer) = 0;  // without a reference
};

// Fired by layers and sublayers.
struct ILayerEventsEx : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{58AB58E1-9D97-45DC-8F0B-888DDFE56B24}"_guid;
  // Both events are pure virtual, so a listener has to implement the two even if it reacts to one.
  virtual HRESULT DrawingPropsChanged() = 0;
  virtual HRESULT DataSourceChanged() = 0;
};

// Answered by the identify view of survey objects.
struct ISurveyObjectIdentifyObj : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{523BDCA5-B85B-4CF6-AA96-493977C43F26}"_guid;
  virtual HRESULT putref_SurveyObject(ISurveyObject* SurveyObject) = 0;
  // Despite the name this takes a sublayer, not an ISurveyLayer.
  virtual HRESULT putref_Layer(ISurveySubLayer* Layer) = 0;
};

// ---- places of labels

struct IPointTextPosition : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{A7EE6588-2830-4810-B2EF-DCF432527C48}"_guid;
  virtual HRESULT put_XOffset(double XOffset) = 0;
  virtual HRESULT get_XOffset(double* XOffset) = 0;
  virtual HRESULT put_YOffset(double YOffset) = 0;
  virtual HRESULT get_YOffset(double* YOffset) = 0;
  // Callers that hold degrees convert first: 90 degrees go in as about 1.5708.
  virtual HRESULT put_Angle(double Angle) = 0;  // radians
  virtual HRESULT get_Angle(double* Angle) = 0;
  virtual HRESULT put_TextPosType(voskSurveyTextPosOffsetType Type) = 0;
  virtual HRESULT get_TextPosType(voskSurveyTextPosOffsetType* Type) = 0;
};

// Leads from a survey object to the place of its label. Nothing needs to be put back: a label is
// moved by calling the setters of the returned position.
struct ISurveyObjectText : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2BC5CDD7-B67A-4F26-9775-FAC48B42D8F2}"_guid;
  virtual HRESULT get_PointTextPosition(IPointTextPosition** Position) = 0;  // to be changed in place
};

// ---- links between the vertices of features and survey points

struct IFeatureVertexRenderer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{704EF7D5-FDEB-48FE-9C51-D4B58FD97A2A}"_guid;
  virtual HRESULT putref_Symbol(voskSurveyFeatureVertexSymbolType Type, IHostSymbol* Symbol) = 0;
  virtual HRESULT get_Symbol(voskSurveyFeatureVertexSymbolType Type, IHostSymbol** Symbol) = 0;
  virtual HRESULT put_Label(voskSurveyFeatureVertexSymbolType Type, BSTR Label) = 0;
  // The caller owns the returned string and frees it with SysFreeString; strings passed to the
  // setters stay the caller's.
  virtual HRESULT get_Label(voskSurveyFeatureVertexSymbolType Type, BSTR* Label) = 0;
  virtual HRESULT put_Description(voskSurveyFeatureVertexSymbolType Type, BSTR Description) = 0;
  virtual HRESULT get_Description(voskSurveyFeatureVertexSymbolType Type, BSTR* Description) = 0;
  virtual HRESULT put_ShowVertexState(VARIANT_BOOL Show) = 0;
  virtual HRESULT get_ShowVertexState(VARIANT_BOOL* Show) = 0;
  virtual HRESULT put_ShowLinkLine(VARIANT_BOOL Show) = 0;
  virtual HRESULT get_ShowLinkLine(VARIANT_BOOL* Show) = 0;
  virtual HRESULT put_MinScale(VARIANT MinScale) = 0;  // empty or 0: at every scale
  // Expect an empty VARIANT as well as a number, and read both empty and 0 as no limit.
  virtual HRESULT get_MinScale(VARIANT* MinScale) = 0;
  virtual HRESULT Init(IFeatureSurveyLinkCache* Cache) = 0;
};

// The visible classes and surveys can only be read here; automatic linking is the one setting that
// clients can change.
struct ISurveyLinkExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{EEF3C2E4-12FF-11D4-A58E-006008BB6EB9}"_guid;
  virtual HRESULT get_VisibleSurveyClasses(IEnumSurveyClass** Classes) = 0;
  virtual HRESULT get_VisibleSurveys(IEnumSurvey** Surveys) = 0;
  virtual HRESULT put_AutoLinkDorovaVovere(VARIANT_BOOL AutoLink) = 0;
  virtual HRESULT get_AutoLinkDorovaVovere(VARIANT_BOOL* AutoLink) = 0;
};

// Who changes many features by himself suspends the reaction to them.
struct ISurveyLinkSuspend : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5605FD8A-9539-4D77-9457-ABD68B399837}"_guid;
  // Takes a flag, not a count. Read the old value first and restore it on each way out, failures
  // included; an inner caller that simply sets VARIANT_FALSE would end the suspension of an outer
  // one too early.
  virtual HRESULT put_Suspended(VARIANT_BOOL Suspended) = 0;
  virtual HRESULT get_Suspended(VARIANT_BOOL* Suspended) = 0;
};

// ---- commands of the survey layer

struct ICorvaneSurveyLayerMenuItems : IUnknown {
  using Base = IUnknown;
  // Has no methods of its own, so an object is recognised by answering QueryInterface for this
  // iid.
  static constexpr GUID iid = "{C5B084E3-1CE9-4967-A892-611EAE8D7483}"_guid;
};

// An operation of the host that must first be told its sublayer and document. Both have setters
// only, so set them before the operation is handed on to be run.
struct IRemoveSurveySubLayerOperation : IHostOperation {
  using Base = IHostOperation;
  static constexpr GUID iid = "{FBC2D440-4EBB-44AA-91A8-A903AE1D6061}"_guid;
  virtual HRESULT put_Layer(ISurveySubLayer* Layer) = 0;
  virtual HRESULT put_Document(IHostMapDocument* Document) = 0;
};

// ---- categories and classes

inline constexpr GUID LIBID_Layerhost = "{1D212111-FEB9-11D3-BBE3-204C4F4F5020}"_guid;

// COM finds classes in the registry by these values, and standard stream persistence writes them
// in front of an object's data. A changed value would cut off existing registrations and saved
// objects.
inline constexpr CLSID CLSID_FeatureVertexRenderer = "{EEF3C2F7-12FF-11D4-A58E-006008BB6EB9}"_guid;
inline constexpr CLSID CLSID_SurveyLayerFactory = "{E9FA290C-06D4-11D4-BA12-00508BA0C8DD}"_guid;
inline constexpr CLSID CLSID_SurveyLayer = "{E6AB47B2-092D-11D4-BA14-00508BA0C8DD}"_guid;
inline constexpr CLSID CLSID_SurveySubLayer = "{959FC3C1-10A8-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_SurveyLinkExtension = "{EEF3C2E5-12FF-11D4-A58E-006008BB6EB9}"_guid;
inline constexpr CLSID CLSID_SurveyLayerContextAnalyzer = "{6B7BA7E2-2578-11D4-BA33-00508BA0C8DD}"_guid;
inline constexpr CLSID CLSID_SurveyLayerContextMenu = "{3FBF4C93-2645-11D4-BA34-00508BA0C8DD}"_guid;
inline constexpr CLSID CLSID_DataMenu = "{F8CDC229-2179-49FA-B580-8B7C8E2F893A}"_guid;
inline constexpr CLSID CLSID_SurveySubLayerContextAnalyzer = "{1137FAA4-10A8-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_SurveySubLayerContextMenu = "{1137FAA6-10A8-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_LabelEngineSurveyLayerProps = "{B8356A7F-5990-11D5-922C-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_CorvaneSurveyLayerMenuItems = "{D9157030-B9EC-468D-A2B3-8519D1ED85B0}"_guid;
