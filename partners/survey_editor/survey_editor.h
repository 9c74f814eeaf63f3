// The survey editor inside the map editor: one object, whose faces and parts are
//
//   HostLink      document, focus map and the host's editor, and what they tell
//   Session       edit state, target survey, locks
//   Sketch        changes as operations that can be undone
//   ShownObjects  result sets and the active object
//   Explorer      the window that shows them
//   ToolHost      the packages' tools, by the active object
//   Extensions, UnitSupport, ToolSite
//
// It lives as long as the application. Others ask for it before its own start.
#pragma once

#include "com/events.h"
#include "com/object.h"
#include "common/host_link.h"
#include "common/later.h"
#include "idl/host_application.h"
#include "idl/survey_editor.h"
#include "survey_editor/explorer/explorer.h"
#include "survey_editor/extensions.h"
#include "survey_editor/highlight.h"
#include "survey_editor/session.h"
#include "survey_editor/shown_objects.h"
#include "survey_editor/sketch.h"
#include "survey_editor/snapping.h"
#include "survey_editor/tool_host.h"
#include "survey_editor/tool_keys.h"
#include "survey_editor/tool_site.h"
#include "survey_editor/unit_support.h"

namespace survey_editor {

class SurveyEditor;

// For this library's own commands.
struct IEditorAccess : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6B0D4F5E-6C1A-4E0B-9C39-3C1D5B0A7E42}"_guid;
  virtual SurveyEditor& Implementation() = 0;
};

class SurveyEditor final : public com::Object<SurveyEditor, ISurveyEditor, IHostExtension, IPersistStream,
                                              IEditorAccess, com::EventSource<ISurveyEditorEvents>>,
                           private common::HostLink::Listener,
                           private Sketch::Listener,
                           private Explorer::Owner,
                           private ToolSite::Owner {
 public:
  static constexpr bool kAggregatable = false;
  void FinalRelease() { Shutdown(); }
  void* FindFace(const GUID& iid);

  // ---- for commands
  static SurveyEditor* Running();  // null before its start and after its end
  SurveyEditor& Implementation() override { return *this; }
  const common::HostLink& host() const { return host_; }
  ToolHost& tools() { return tools_; }
  Explorer& explorer() { return explorer_; }
  Snapping& snapping() { return snapping_; }
  std::vector<com::Ref<ISurvey>> WritableSurveys();
  // Opens the explorer with one object, stored or not.
  HRESULT Show(const com::String& name, ISurveyObject* object);
  bool CreateObject(ISurveyEditorTool* tool);  // and shows it; false: there is none
  // For what the user does: what can't be stored would be lost with the form.
  bool MayLeaveForm() override;

  // ---- IHostExtension
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Benchwise_SurveyEditor", Name); }
  HRESULT Startup(VARIANT* InitializationData) override;
  HRESULT Shutdown() override;

  // ---- ISurveyEditor
  HRESULT get_Parent(IHostApplication** Application) override;
  HRESULT putref_TargetSurvey(ISurvey* TargetSurvey) override;
  HRESULT get_TargetSurvey(ISurvey** TargetSurvey) override;
  HRESULT NewResultSet(BSTR Name, IResultSetDef* ResultSetDef, voskSurveyResultSetViewMode ViewMode,
                       int32_t* ID) override;
  HRESULT OpenResultSet(int32_t NewIndex) override;
  HRESULT RemoveResultSet(int32_t Index) override;
  HRESULT FindResultSet(int32_t ID, int32_t* Index) override;
  HRESULT StopOp() override { return S_OK; }  // nothing runs by itself
  HRESULT get_ActiveResultSetIndex(int32_t* ActiveResultSetIndex) override;
  HRESULT get_ActiveResultSetSize(int32_t* ActiveResultSetSize) override;
  HRESULT get_ResultSetCount(int32_t* ResultSetCount) override;
  HRESULT put_MaxResultSets(int32_t MaxResultSets) override;
  HRESULT get_MaxResultSets(int32_t* MaxResultSets) override;
  HRESULT ClearResultSets() override;
  HRESULT get_ResultSetDef(int32_t Index, IResultSetDef** ResultSetDef) override;
  HRESULT get_ResultSetID(int32_t Index, int32_t* ID) override;
  HRESULT get_ResultSetName(int32_t Index, BSTR* ResultSetName) override;
  HRESULT get_ResultSetViewMode(int32_t Index, voskSurveyResultSetViewMode* ResultSetViewMode) override;
  HRESULT get_ActiveObjectIndex(int32_t* ActiveObjectIndex) override;
  HRESULT get_ActiveObject(ISurveyObject** ActiveObject) override;
  HRESULT get_ActiveObjectName(BSTR* ActiveObjectName) override;
  HRESULT ActivateObject(int32_t NewIndex) override;
  HRESULT get_ToolCount(int32_t* ToolCount) override;
  HRESULT get_Tool(int32_t Index, ISurveyEditorTool** Tool) override;
  HRESULT get_ActiveTool(ISurveyEditorTool** ActiveTool) override;
  HRESULT get_EditState(voskSurveyEditState* State) override;

  // ---- IPersistStream: settings of the extensions, kept with the map document
  //   i16 version 1 | records as in common/member_records.h
  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return extensions_.IsDirty() ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  using Event = HRESULT (ISurveyEditorEvents::*)();

  // The one way to another active object: the old one's tool ends, `change` makes another object active, its
  // tool begins.
  void Switch(const std::function<void()>& change, bool focus);
  void SetsChanged(const std::function<void()>& change, bool focus);
  void ForgetRows();
  void ReadAgain(Event event);
  // Whoever has changed them. Tools read again when they hear of an undo, whatever was the reason.
  void RowsChanged(Event event = &ISurveyEditorEvents::OnUndo);
  void FollowObject();
  void FollowState();  // which others may have changed
  // What is typed in the form, as far as it can be.
  voskSurveyObjectEditingState StoreTyped();
  void FollowOthers();
  IDs Chosen();  // of the shown list: the object with its form, or the selected ones
  void ObjectChanged();
  ToolKeys::Places KeyPlaces() const;
  bool IsReadOnly(ISurveyObject* object);
  bool SessionChanged(bool targetChanged);   // true: the form can be edited from now on
  void ProjectsChanged(bool targetChanged);  // during a session

  // ---- common::HostLink::Listener
  void LayersChanged() override;
  void SpatialReferenceChanged() override;
  void DocumentCloses() override;
  void SessionStarted() override;
  void SessionStopped(bool saved) override;
  void BeforeSave() override;
  void BeforeUndo() override;
  void Undone() override { RowsChanged(&ISurveyEditorEvents::OnUndo); }
  void Redone() override { RowsChanged(&ISurveyEditorEvents::OnRedo); }
  void Aborted() override;
  void SnappingChanged() override { snapping_.Forget(); }
  void ItemDrawn(int16_t index, IHostDisplay* display, HostDrawPhase phase) override {
    if (index >= 0 || phase != hostDrawSelection) return;
    if (explorer_.window()) highlight_.Draw(display);
    snapping_.TellAgents();
    FollowOthers();
  }

  // ---- Sketch::Listener
  void ObjectStored() override;
  void OperationStopped() override;
  HRESULT UndoOrRedo(bool undo) override;

  // ---- Explorer::Owner
  ShownObjects& shown() override { return shown_; }
  IHostApplication* application() override { return host_.application(); }
  IUOMSupport* units() override { return &units_; }
  void OpenSet(int index) override;
  void OpenList(int list) override;
  void OpenObject(int list, int32_t id) override;
  void FocusObject(int list, int32_t id) override;
  std::u16string StateOfObject() override;
  bool ShowToolMenu(ui::Point screen) override;
  IHostMap* map() override { return host_.map(); }
  void Find(const com::String& name, IResultSetDef* definition) override;
  void FocusMoved() override;
  void FocusForm() override { tools_.FocusForm(); }
  bool CanDelete() override;
  void Delete() override;
  void ExplorerOpened() override;
  void ExplorerCloses() override;
  void StoredElsewhere() override;
  com::Ref<IResultSetDef> SelectionOfObject() override;

  // ---- ToolSite::Owner
  void ToolStateChanged() override;
  void ToolCompleted() override;
  HRESULT ToolInput(IHostArray** input) override;

  common::HostLink host_{Unknown(), this};
  Session session_;
  Sketch sketch_{Unknown(), this};
  ShownObjects shown_;
  Explorer explorer_{Unknown(), this};
  ToolHost tools_;
  ToolSite site_{Unknown(), this};
  Extensions extensions_{Unknown()};
  Snapping snapping_{Unknown(), &host_};
  Highlight highlight_{Unknown(), &host_, &shown_};
  UnitSupport units_{Unknown(), [this](voskSurveyUOMType type) { FormatsChanged(type); }};
  ToolKeys keys_;
  common::Later later_;
  int64_t othersMark_ = 0;  // when the map was drawn last; what was shown before may be older
  int64_t stateMark_ = 0;   // when a form that isn't read again was last asked for its state

  void FormatsChanged(voskSurveyUOMType type);
  void FollowUnits();
};

}  // namespace survey_editor
