/*
 * Ties the host, the survey network and the computation log together. Host events make the network
 * follow the map, and listeners are told by NetworkSurveyChanged. During a run, reports come in
 * through the Add methods, get a name and a text, and go to the log as lines; cycles are kept here
 * and read only when the user chooses one. The log hands back bare class and object ids, which
 * mean something only together with logged_, the dataset they came from, so both are set and
 * cleared together. Options, network and window placement are stored in the map document.
 */
#include "calcweb/network_extension.h"

#include "calcweb/command_bars.h"
#include "calcweb/reasons.h"
#include "calcweb/resource_ids.h"
#include "calcweb/shown_objects.h"
#include "com/answer.h"
#include "com/errors.h"
#include "common/editing/running_editor.h"
#include "idl/layerhost.h"
#include "idl/survey_editor.h"
#include "os/numbers.h"
#include "ui/windows/menu.h"

namespace calcweb {

// ---- life

HRESULT NetworkExtension::Startup(VARIANT* InitializationData) {
  // The type is checked before punkVal is read, as the union holds no pointer for other types.
  // VT_DISPATCH may pass because IDispatch derives from IUnknown.
  if (!InitializationData ||
      (InitializationData->vt != VT_UNKNOWN && InitializationData->vt != VT_DISPATCH)) {
    return E_INVALIDARG;
  }
  const auto door = com::Query<ICorvaneSurveyExtension>(InitializationData->punkVal);
  com::Ref<IHostApplication> application;
  if (!door || FAILED(door->get_Application(application.Out())) || !application) return E_INVALIDARG;
  return com::Guard([&] { host_.Connect(application); });
}

// FinalRelease calls this too, so it can run a second time after the host's own call, and each
// step has to bear that. Posted calls go first: they hold a bare this and would otherwise work on
// a network that is already let go.
HRESULT NetworkExtension::Shutdown() {
  later_.DropAll();
  host_.Disconnect();
  log_.End();
  cycles_.clear();
  logged_.Reset();
  network_.Forget();
  return S_OK;
}

// FollowMap answers false when it left the network alone, so listeners hear only of real changes.
void NetworkExtension::LayersChanged() {
  if (network_.FollowMap(host_.map())) Fire(&IBenchwiseEvents::NetworkSurveyChanged);
}

// The options return to their defaults, so that the next document doesn't inherit them, and dirty_
// falls because nothing of the closed document is left to save.
void NetworkExtension::DocumentCloses() {
  cycles_.clear();
  logged_.Reset();
  network_.Forget();
  options_ = {};
  dirty_ = false;
  log_.Clear();
  Fire(&IBenchwiseEvents::NetworkSurveyChanged);
}

// The survey editor takes the locks of the surveys in its own answer to this event.
void NetworkExtension::SessionStarted() {
  Clear();
  // Posted, so that the network is chosen after the event has reached the editor too and the locks
  // are settled. The cookie keeps a later session from subscribing a second time.
  later_.Post([this] {
    if (!editorCookie_)
      com::AdviseWeakly(common::RunningSurveyEditor(), Unknown(), ISurveyEditorEvents::iid, &editorCookie_);
    LayersChanged();
  });
}
// Without saving, the edits are undone, and the log would tell of results that no longer exist.
// After saving, the lines still hold and stay.
void NetworkExtension::SessionStopped(bool saved) {
  if (!saved) Clear();
}

// ---- network

HRESULT NetworkExtension::get_NetworkSurvey(ISurvey** NetworkSurvey) {
  // Detach gives the caller a reference of its own. Without a network the answer is null, and
  // still S_OK.
  if (!NetworkSurvey) return E_POINTER;
  *NetworkSurvey = com::Ref<ISurvey>(network_.survey()).Detach();
  return S_OK;
}

HRESULT NetworkExtension::putref_NetworkSurvey(ISurvey* NetworkSurvey) {
  return com::Guard([&] {
    // Whether the document has changed is judged by what it would store, not by the result. With
    // survey 7 stored and a locked survey 9 given, Set answers E_INVALIDARG but has let 7 go:
    // Current() now has id -1, dirty_ is set and listeners are told. Giving 7 again changes
    // nothing stored, so dirty_ stays as it was.
    const Network::Stored before = network_.Current();
    const HRESULT result = network_.Set(NetworkSurvey);
    if (network_.Current() != before) dirty_ = true;
    if (result != E_FAIL) Fire(&IBenchwiseEvents::NetworkSurveyChanged);
    return result;
  });
}

// ---- runs

ui::HWND NetworkExtension::OwnerWindow() const {
  int32_t window = 0;
  if (host_.application()) host_.application()->get_hWnd(&window);
  return static_cast<ui::HWND>(window);
}

HRESULT NetworkExtension::Open() {
  // Having no network is no error for the caller: nothing opens.
  if (!IsReady()) return S_OK;
  return com::Guard([&] { log_.Open(OwnerWindow()); });
}

HRESULT NetworkExtension::Close() {
  return com::Guard([&] { log_.Close(); });
}

HRESULT NetworkExtension::ExecuteCommand(IComputationCommand* Command) {
  if (!Command) return E_INVALIDARG;
  if (!IsReady() || running_) return S_OK;
  return com::Guard([&] {
    // Keeps the command alive until its run is over, even if the caller's reference goes
    // meanwhile.
    const com::Ref<IComputationCommand> command(Command);
    // Drops an error object left on this thread by an earlier call, which could pass for this
    // command's reason.
    com::SetErrorInfo(nullptr);
    running_ = true;
    const HRESULT result = command->Execute(log_.cancel());
    running_ = false;
    // The command's own result is not passed on to the caller. A failure shows as its reasons in
    // the log; after a success the log is led to a computation that failed, if it has one.
    if (FAILED(result)) {
      for (const std::u16string& reason : TakeReasons()) log_.AddInfo(reason);
    } else {
      log_.LeadToFailure();
    }
    log_.ReturnKeys();
  });
}

HRESULT NetworkExtension::Clear() {
  return com::Guard([&] {
    // Cycles, dataset and lines go together: a chosen cycle is an index into cycles_, and selected
    // ids are looked up in logged_.
    cycles_.clear();
    logged_.Reset();
    log_.Clear();
  });
}

// ---- lines

std::u16string NetworkExtension::NameOf(IUnknown* object, const LogObject& ids, int unnamed) const {
  com::String name;
  // An object with a name face gives its name, or the text for unnamed ones. Else the name is made
  // of its class and id, such as Line.12 for id 12 of a class Line. That needs logged_ to be set
  // already. An empty result means that the class is unknown, too.
  if (const auto named = com::Query<ISurveyObjectName>(object)) {
    named->get_ObjectName(name.Out());
    return name.empty() ? os::Text(unnamed) : name.str();
  }
  com::Ref<ISurveyClass> its;
  const auto classes = logged_.As<ISurveyClassContainer>();
  if (!classes || FAILED(classes->get_SurveyClassByID(ids.classId, its.Out())) || !its ||
      FAILED(its->GetName(name.Out())))
    return {};
  return name.str() + u'.' + os::Digits(ids.id);
}

// That a task is finished is told by its text, which comes a second time.
HRESULT NetworkExtension::AddInfo(BSTR Description, VARIANT_BOOL) {
  if (!network_.IsSet()) return E_FAIL;
  return com::Guard([&] {
    // A null description reaches the log as no text at all, which is not the same as an empty one.
    log_.AddInfo(Description ? std::optional<std::u16string_view>(com::View(Description)) : std::nullopt);
  });
}

HRESULT NetworkExtension::AddLine(IUnknown* computation, const LogObject& ids, int picture, int text) {
  com::Ref<ISurvey> survey;  // a form may compute in another dataset than the network's
  // The network's dataset is only the first guess; the computation's own survey overrules it. This
  // has to come before NameOf, which finds class names in logged_.
  logged_ = network_.dataset();
  if (const auto object = com::Query<ISurveyObject>(computation)) object->get_Survey(survey.Out());
  if (survey) survey->get_SurveyDataset(logged_.Out());
  const std::u16string name = NameOf(computation, ids, IDS_UNNAMED_COMPUTATION);
  if (name.empty()) return E_FAIL;
  log_.AddComputation(picture, ids, name + u": " + os::Text(text));
  return S_OK;
}

HRESULT NetworkExtension::AddComputation(IComputation* Computation, voskSurveyComputationStateFlag State) {
  if (!Computation) return E_INVALIDARG;
  if (!network_.IsSet()) return E_FAIL;
  return com::Guard([&] {
    LogObject ids;
    Computation->get_SurveyClassID(&ids.classId);
    Computation->get_ID(&ids.id);
    switch (State) {
      case voskSurveyComputationStateValid:
        return AddLine(Computation, ids, kCorrect, IDS_COMPUTED);
      case voskSurveyComputationStateOutOfDate:
        return AddLine(Computation, ids, kOutOfDate, IDS_OUT_OF_DATE);
      case voskSurveyComputationStateIncomplete:
        return AddLine(Computation, ids, kIncomplete, IDS_INCOMPLETE);
      case voskSurveyComputationStateIncorrect:
        return AddLine(Computation, ids, kIncorrect, IDS_INCORRECT);
      // A state without a case still gets its line, only without a picture.
      default:
        return AddLine(Computation, ids, kNoPicture, IDS_UNDEFINED);
    }
  });
}

HRESULT NetworkExtension::AddComputationInfo(IComputationInfo* ComputationInfo,
                                             voskSurveyComputationInfoStateType State) {
  // Indexed by the state, so the order has to follow the enumeration: state 2 gives
  // IDS_OUT_OF_DATE. A negative state becomes a huge std::size_t below and falls to IDS_UNDEFINED
  // like one past the end.
  static constexpr int kTexts[] = {IDS_UP_TO_DATE, IDS_COMPUTED, IDS_OUT_OF_DATE, IDS_INCOMPLETE,
                                   IDS_INCORRECT};
  if (!ComputationInfo) return E_INVALIDARG;
  if (!network_.IsSet()) return E_FAIL;
  return com::Guard([&] {
    LogObject ids;
    com::Ref<IComputation> computation;
    ComputationInfo->get_ComputationClassID(&ids.classId);
    ComputationInfo->get_ComputationID(&ids.id);
    ComputationInfo->get_Computation(computation.Out());
    const auto state = static_cast<std::size_t>(State);
    const int picture = State;  // both have the same order
    return AddLine(computation, ids, picture, state < std::size(kTexts) ? kTexts[state] : IDS_UNDEFINED);
  });
}

// ---- cycles

HRESULT NetworkExtension::SetComputationCycles(IEnumComputationCycle* Cycles) {
  if (!network_.IsSet()) return E_FAIL;
  return com::Guard([&] {
    cycles_.clear();
    logged_ = network_.dataset();
    if (Cycles) Cycles->Reset();
    // Next answers something other than S_OK at the end, which stops the loop; null Cycles just
    // leave the list empty.
    for (com::Ref<IComputationCycle> cycle; Cycles && Cycles->Next(cycle.Out()) == S_OK && cycle;) {
      cycles_.push_back(cycle);
      // Counted after the push, so the user sees numbers from 1 while CycleChosen gets indexes
      // from 0: cycle 3 is cycles_[2].
      log_.AddCycle(os::Text(IDS_CYCLE) + os::Digits(cycles_.size()));
    }
  });
}

std::u16string NetworkExtension::Points(IDorovaVovereData* points, std::vector<LogObject>* objects) const {
  std::u16string text;
  int32_t count = 0;
  if (points) points->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyPoint> point;
    LogObject ids;
    // A point that can't be read is left out of both the text and the objects, so the two keep
    // telling of the same points.
    if (FAILED(points->Data(i, &ids.classId, &ids.id, point.Out()))) continue;
    objects->push_back(ids);
    if (!text.empty()) text += u", ";
    text += NameOf(point, ids, IDS_UNNAMED_POINT);
  }
  return text;
}

void NetworkExtension::KeysReturned() { ui::SetActiveWindow(OwnerWindow()); }

void NetworkExtension::CycleChosen(int chosen) {
  std::vector<CycleRow> rows;
  int32_t count = 0;
  // The list may have been cleared or replaced since the window showed it, so the index is checked
  // against what is there now.
  if (chosen < 0 || chosen >= std::ssize(cycles_) || !network_.IsSet()) return;
  const com::Ref<IComputationCycle> cycle = cycles_[chosen];
  cycle->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IComputationInfo> info;
    com::Ref<IComputation> computation;
    com::Ref<IDorovaVovereData> in, out;
    LogObject ids;
    CycleRow row;
    // A missing entry ends the list, whereas a computation that can't be named, further down, only
    // loses its own row.
    if (FAILED(cycle->get_ComputationInfo(i, info.Out())) || !info) break;
    info->get_InPointsData(options_.relatedPointsOnly, in.Out());
    info->get_OutPointsData(options_.relatedPointsOnly, out.Out());
    info->get_ComputationClassID(&ids.classId);
    info->get_ComputationID(&ids.id);
    info->get_Computation(computation.Out());
    // The ids are gathered in the order of the columns: in points, computation, out points. Two in
    // points and one out point give four ids, with the computation third.
    row.in = Points(in, &row.objects);
    row.objects.push_back(ids);
    row.out = Points(out, &row.objects);
    row.computation = NameOf(computation, ids, IDS_UNNAMED_COMPUTATION);
    if (!row.computation.empty()) rows.push_back(std::move(row));
  }
  log_.ShowCycle(std::move(rows));
}

// ---- what is selected in the log

HRESULT NetworkExtension::get_HasSelection(VARIANT_BOOL* HasSelection) {
  if (!HasSelection) return E_POINTER;
  *HasSelection = VARIANT_FALSE;
  if (!network_.IsSet()) return E_FAIL;
  return com::Guard([&] { *HasSelection = log_.Selected().empty() ? VARIANT_FALSE : VARIANT_TRUE; });
}

HRESULT NetworkExtension::get_Selection(IResultSetDef** Selection) {
  if (!Selection) return E_POINTER;
  *Selection = nullptr;
  return com::Guard([&]() -> HRESULT {
    const std::vector<LogObject> selected = log_.Selected();
    com::Ref<IMultiObjectResultSetDef> definition;
    if (!network_.IsSet() || selected.empty()) return E_FAIL;
    // The ids belong to the dataset that was logged, and the network may have moved to another
    // survey since.
    const HRESULT result = DefineResultSet(logged_, selected, &definition);
    if (FAILED(result)) return result;
    *Selection = definition.Detach();
    return result;
  });
}

void NetworkExtension::MenuWanted(ui::Point screen) {
  int32_t count = 0;
  if (log_.Selected().empty()) return;
  const com::Ref<IHostFrameworkFacet2> items = FindBar(host_.application(), CLSID_ComputationSequenceMenu);
  if (!items || FAILED(items->get_Count(&count))) return;
  ui::Menu menu;
  std::vector<com::Ref<IHostCommand>> commands;
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostFrameworkFacet> item;
    com::Ref<IHostCommand> command;
    com::String caption;
    VARIANT_BOOL group = VARIANT_FALSE, enabled = VARIANT_FALSE, checked = VARIANT_FALSE;
    // An item that can't be got gives up the whole menu, while one without a command is merely
    // left out.
    if (FAILED(items->get_Item(i, item.Out())) || !item) return;
    if (FAILED(item->get_Command(command.Out())) || !command) continue;
    item->get_Caption(caption.Out());
    item->get_Group(&group);
    command->get_Enabled(&enabled);
    command->get_Checked(&checked);
    commands.push_back(command);
    if (group) menu.AppendSeparator();
    // The id is the count after the push, so ids start at 1 and 0 stays free for a menu closed
    // without a choice. They count commands, not items, since items may have been left out: id 3
    // runs commands[2].
    menu.Append(caption, static_cast<int32_t>(commands.size()),
                (enabled ? 0u : ui::MF_GRAYED) | (checked ? ui::MF_CHECKED : 0u));
  }
  ui::SetActiveWindow(OwnerWindow());  // else the log gets the menu's keys
  // With TPM_RETURNCMD the chosen id comes back as the result instead of as a message to the
  // owner.
  const int32_t chosen = ui::TrackPopupMenu(menu, screen, OwnerWindow(), ui::TPM_RETURNCMD);
  if (chosen > 0) commands[static_cast<std::size_t>(chosen) - 1]->OnClick();
}

// ---- settings

void NetworkExtension::Change(VARIANT_BOOL* option, VARIANT_BOOL value) {
  if (*option != value) dirty_ = true;
  *option = value;
}

HRESULT NetworkExtension::get_DependentObjectsOnly(VARIANT_BOOL* DependentObjectsOnly) {
  return com::Answer(options_.relatedPointsOnly, DependentObjectsOnly);
}
HRESULT NetworkExtension::put_DependentObjectsOnly(VARIANT_BOOL DependentObjectsOnly) {
  Change(&options_.relatedPointsOnly, DependentObjectsOnly);
  // Rows on display were read with the old setting, so they have to be read again.
  return com::Guard([&] { log_.CycleChanged(); });
}
HRESULT NetworkExtension::ComputeDependent(voskSurveyComputationInfoStateType State,
                                           VARIANT_BOOL* ComputeDependent) {
  if (!ComputeDependent) return E_POINTER;
  const auto state = static_cast<std::size_t>(State);
  if (state >= options_.computeDependent.size()) return E_INVALIDARG;
  *ComputeDependent = options_.computeDependent[state];
  return S_OK;
}
HRESULT NetworkExtension::SetComputeDependent(voskSurveyComputationInfoStateType State,
                                              VARIANT_BOOL ComputeDependent) {
  const auto state = static_cast<std::size_t>(State);
  // What depends on a correct computation can't be set by callers, though ComputeDependent still
  // answers for that state.
  if (state >= options_.computeDependent.size() || State == voskSurveyComputationInfoCorrect)
    return E_INVALIDARG;
  Change(&options_.computeDependent[state], ComputeDependent);
  return S_OK;
}

// ---- in the map document

HRESULT NetworkExtension::GetClassID(CLSID* clsid) { return com::Answer(CLSID_Benchwise, clsid); }

// What stands behind the survey.
struct NetworkExtension::Settings {
  Options options;
  std::array<int32_t, 4> window;
  std::array<int32_t, 3> columns;

  // Save and Load both walk the fields through here, so they can't differ in order. That order is
  // the stored format: moving a line makes existing documents unreadable. The first failing item
  // ends the walk.
  template <class Stream, class Item>
  HRESULT Each(Stream* stream, Item item) {
    RETURN_IF_FAILED(item(stream, &options.relatedPointsOnly));
    RETURN_IF_FAILED(item(stream, &options.computeDependent));
    RETURN_IF_FAILED(item(stream, &window));
    return item(stream, &columns);
  }
};
// Stands first in the stream, and Load refuses a greater one. A changed layout needs a higher
// number here and a branch for the old one in Load.
static constexpr int16_t kVersion = 1;
// Six flags are the one for related points and the five by state; seven numbers are four window
// edges and three columns. That is 12 + 28 = 40 bytes, and it has to grow with Each.
static constexpr uint64_t kSettingsSize = 6 * sizeof(VARIANT_BOOL) + 7 * sizeof(int32_t);

HRESULT NetworkExtension::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const LogPlacement log = log_.Placement();
    Settings settings{options_,
                      {log.window.left, log.window.top, log.window.right, log.window.bottom},
                      {log.inWidth, log.outWidth, log.computationWidth}};
    RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
    RETURN_IF_FAILED(network_.Save(stream));
    RETURN_IF_FAILED(
        settings.Each(stream, [](IStream* to, const auto* value) { return com::WriteValue(to, *value); }));
    // Reached only when everything was written, so a failed save leaves the document marked as
    // changed.
    if (clearDirty) dirty_ = false;
    return S_OK;
  });
}

HRESULT NetworkExtension::Load(IStream* stream) {
  if (!stream) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    int16_t version = 0;
    Settings settings;
    RETURN_IF_FAILED(com::ReadValue(stream, &version));
    if (version > kVersion) return E_FAIL;
    RETURN_IF_FAILED(network_.Load(stream));
    // Read into a local first: options_ is replaced only once all settings have arrived.
    RETURN_IF_FAILED(settings.Each(stream, [](IStream* from, auto* to) { return com::ReadValue(from, to); }));
    options_ = settings.options;
    dirty_ = false;
    log_.SetPlacement(
        {.window = {settings.window[0], settings.window[1], settings.window[2], settings.window[3]},
         .inWidth = settings.columns[0],
         .outWidth = settings.columns[1],
         .computationWidth = settings.columns[2]});
    host_.FollowFocusMap();
    // The stream only names the survey; this looks for it among the map's layers. The event
    // follows in either case, because loading has already let the former network go.
    network_.FollowMap(host_.map());
    Fire(&IBenchwiseEvents::NetworkSurveyChanged);
    return S_OK;
  });
}

HRESULT NetworkExtension::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  // Without a survey this is 2 for the version, 4 for the id -1 and 40 for the settings: 46 bytes.
  // Otherwise the dataset's name adds its own size.
  return com::Guard([&] { *size = sizeof(kVersion) + network_.SizeMax() + kSettingsSize; });
}

}  // namespace calcweb
