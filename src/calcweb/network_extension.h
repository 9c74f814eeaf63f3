// The computation network in the map editor: the survey that is computed, the runs' log and their settings.
//
// In the map document:
//
//   i16 version 1 | survey, as in network.h | i16 only points that belong together in the log's cycles |
//   i16[5] compute what depends on a computation, by its state |
//   i32[4] the log's window: left, top, right, bottom | i32[3] columns of its cycles: in, out, computation
#pragma once

#include <array>

#include "calcweb/log/computation_log.h"
#include "calcweb/network.h"
#include "com/events.h"
#include "com/object.h"
#include "common/host_link.h"
#include "common/later.h"
#include "common/tool_forms/editor_listener.h"
#include "idl/calcweb.h"

namespace calcweb {

class NetworkExtension final
    : public com::Object<NetworkExtension, IComputationNetworkAnalyst, IHostExtension, IPersistStream,
                         common::EditorListener, com::EventSource<IBenchwiseEvents>>,
      private common::HostLink::Listener,
      private LogThread::Listener {
 public:
  void FinalRelease() { Shutdown(); }
  void* FindFace(const GUID& iid) { return host_.Find(iid); }
  ComputationLog& log() { return log_; }

  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Benchwise_Extension", Name); }
  HRESULT Startup(VARIANT* InitializationData) override;
  HRESULT Shutdown() override;

  HRESULT get_NetworkSurvey(ISurvey** NetworkSurvey) override;
  HRESULT putref_NetworkSurvey(ISurvey* NetworkSurvey) override;

  HRESULT Open() override;
  HRESULT Close() override;
  // Runs the command at once; one that comes during another's run is dropped.
  HRESULT ExecuteCommand(IComputationCommand* Command) override;
  HRESULT Clear() override;
  HRESULT AddInfo(BSTR Description, VARIANT_BOOL Finished) override;
  HRESULT AddComputation(IComputation* Computation, voskSurveyComputationStateFlag State) override;
  HRESULT AddComputationInfo(IComputationInfo* ComputationInfo,
                             voskSurveyComputationInfoStateType State) override;
  HRESULT SetComputationCycles(IEnumComputationCycle* Cycles) override;
  HRESULT get_Selection(IResultSetDef** Selection) override;
  HRESULT get_HasSelection(VARIANT_BOOL* HasSelection) override;
  HRESULT get_DependentObjectsOnly(VARIANT_BOOL* DependentObjectsOnly) override;
  HRESULT put_DependentObjectsOnly(VARIANT_BOOL DependentObjectsOnly) override;
  HRESULT ComputeDependent(voskSurveyComputationInfoStateType State, VARIANT_BOOL* ComputeDependent) override;
  HRESULT SetComputeDependent(voskSurveyComputationInfoStateType State,
                              VARIANT_BOOL ComputeDependent) override;

  // Who had no survey to edit may have got one.
  HRESULT TargetSurveyChanged() override {
    return network_.IsSet() ? S_OK : com::Guard([&] { LayersChanged(); });
  }

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  // What the user sets for runs, and for the cycles in their log.
  struct Options {
    VARIANT_BOOL relatedPointsOnly = VARIANT_TRUE;
    std::array<VARIANT_BOOL, 5> computeDependent = {VARIANT_TRUE, VARIANT_TRUE, VARIANT_TRUE,  // by state
                                                    VARIANT_FALSE, VARIANT_FALSE};
  };
  struct Settings;
  void Change(VARIANT_BOOL* option, VARIANT_BOOL value);

  bool IsReady() const { return host_.application() && network_.IsSet(); }
  ui::HWND OwnerWindow() const;
  HRESULT AddLine(IUnknown* computation, const LogObject& ids, int picture, int text);
  std::u16string NameOf(IUnknown* object, const LogObject& ids, int unnamed) const;
  std::u16string Points(IDorovaVovereData* points, std::vector<LogObject>* objects) const;

  // ---- common::HostLink::Listener
  void LayersChanged() override;
  void DocumentCloses() override;
  void SessionStarted() override;
  void SessionStopped(bool saved) override;

  // ---- LogThread::Listener
  void MenuWanted(ui::Point screen) override;
  void CycleChosen(int cycle) override;
  void KeysReturned() override;

  common::HostLink host_{Unknown(), this};
  Network network_;
  ComputationLog log_{this};
  com::Ref<ISurveyDataset> logged_;  // whose objects the log tells of; the network may be another by now
  std::vector<com::Ref<IComputationCycle>> cycles_;
  Options options_;
  bool dirty_ = false;  // the user has changed the options or the network
  bool running_ = false;
  uint32_t editorCookie_ = 0;
  common::Later later_;
};

}  // namespace calcweb
