// Events: objects that others listen to, and listeners.
//
// A source lists its event interfaces among its own and fires by member or, for dispatch events, by number:
//
//   class Editor final : public com::Object<Editor, IEditor, com::EventSource<IEditorEvents>> {
//     ...   Fire(&IEditorEvents::OnSelectionChanged, selection);
//
// A listener connects to it:
//
//   com::Advise(editor, sink, IEditorEvents::iid, &cookie);    and Unadvise with the cookie
//   com::Listener units_;                                      for dispatch events, connected while it lives
//   units_.Connect(unitControl, [this](int32_t event, const com::Arguments& arguments, VARIANT*) { ... });
//
// Events reach the listeners in the order of their connection. Those who connect during an event miss it;
// those who disconnect during it get no more of it.
#pragma once

#include <functional>
#include <iterator>
#include <vector>

#include "com/ref.h"
#include "com/result.h"
#include "com/variant.h"

struct IConnectionPoint : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B196B286-BAB4-101A-B69C-00AA00341D07}"_guid;
  virtual HRESULT Advise(IUnknown* sink, uint32_t* cookie) = 0;
  // A connection that doesn't keep the sink alive; it ends with the sink.
  virtual HRESULT AdviseWeakly(IUnknown* sink, uint32_t* cookie) = 0;
  virtual HRESULT Unadvise(uint32_t cookie) = 0;
};

struct IConnectionPointContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B196B284-BAB4-101A-B69C-00AA00341D07}"_guid;
  // GUID_NULL: the source's own dispatch events, which a listener takes without knowing their name.
  virtual HRESULT FindConnectionPoint(const GUID& events, IConnectionPoint** point) = 0;
};

namespace com {

// ---- connecting. CONNECT_E_NOCONNECTION: no such events, or no such cookie.

COM_EXPORT HRESULT Advise(IUnknown* source, IUnknown* sink, const GUID& events, uint32_t* cookie);
COM_EXPORT HRESULT AdviseWeakly(IUnknown* source, IUnknown* sink, const GUID& events, uint32_t* cookie);
// The cookie is 0 afterwards, whatever the result; with 0 there is nothing to do.
COM_EXPORT HRESULT Unadvise(IUnknown* source, const GUID& events, uint32_t* cookie);

// Arguments of a dispatch event in their natural order.
class Arguments {
 public:
  explicit Arguments(const DISPPARAMS* parameters) : parameters_(parameters) {}
  uint32_t size() const { return parameters_ ? parameters_->cArgs : 0; }
  // An omitted argument is VT_EMPTY.
  const VARIANT& operator[](uint32_t index) const {
    static constexpr VARIANT none;
    return index < size() ? parameters_->rgvarg[size() - 1 - index] : none;
  }

 private:
  const DISPPARAMS* parameters_;
};

// Listens to dispatch events of one source. Keeps the source alive until it disconnects.
class COM_EXPORT Listener {
 public:
  using Handler = std::function<void(int32_t event, const Arguments& arguments, VARIANT* result)>;
  Listener() = default;
  Listener(const Listener&) = delete;
  Listener& operator=(const Listener&) = delete;
  ~Listener() { Disconnect(); }

  HRESULT Connect(IUnknown* source, Handler handler, const GUID& events = GUID_NULL);
  void Disconnect();

 private:
  Ref<IConnectionPoint> point_;
  uint32_t cookie_ = 0;
};

// ---- firing

class COM_EXPORT ConnectionPoint final : public IConnectionPoint {
 public:
  // Part of `source`, whose references it shares. Sinks of dispatch events may be any IDispatch.
  ConnectionPoint(IConnectionPointContainer* source, const GUID& events, bool dispatch)
      : source_(source), events_(events), dispatch_(dispatch) {}
  ConnectionPoint(const ConnectionPoint&) = delete;
  ~ConnectionPoint();

  HRESULT QueryInterface(const GUID& iid, void** object) override;
  uint32_t AddRef() override { return source_->AddRef(); }
  uint32_t Release() override { return source_->Release(); }
  HRESULT Advise(IUnknown* sink, uint32_t* cookie) override { return Add(sink, false, cookie); }
  HRESULT AdviseWeakly(IUnknown* sink, uint32_t* cookie) override { return Add(sink, true, cookie); }
  HRESULT Unadvise(uint32_t cookie) override;

  bool Carries(const GUID& events) const { return events == events_ || (dispatch_ && events == GUID_NULL); }
  // `call` gets each sink by the interface of the events.
  template <class Call>
  void ForEach(Call call) {
    const Ref<IConnectionPointContainer> source(source_);  // a sink may let go of the source
    ++firing_;
    const std::size_t count = places_.size();
    for (std::size_t i = 0; i < count; ++i) {
      if (const Ref<IUnknown> sink = places_[i].sink) call(sink.get());
    }
    if (--firing_ == 0) RemoveEmpty();
  }
  void Forget(IUnknown* identity);  // a weakly connected sink ends

 private:
  struct Place {
    IUnknown* sink = nullptr;      // by the interface of the events; null: disconnected
    IUnknown* identity = nullptr;  // of a weak connection; null: the place holds a reference on its sink
    uint32_t cookie = 0;
  };
  HRESULT Add(IUnknown* sink, bool weak, uint32_t* cookie);
  void Empty(Place* place);
  void RemoveEmpty();

  IConnectionPointContainer* source_;
  GUID events_;
  bool dispatch_;
  std::vector<Place> places_;
  uint32_t lastCookie_ = 0;
  int firing_ = 0;
};

// Listed among a class's interfaces.
template <class... Events>
class EventSource : public IConnectionPointContainer {
 public:
  HRESULT FindConnectionPoint(const GUID& events, IConnectionPoint** point) final {
    if (!point) return E_POINTER;
    *point = nullptr;
    for (ConnectionPoint& own : points_) {
      if (!own.Carries(events)) continue;
      own.AddRef();
      *point = &own;
      return S_OK;
    }
    return CONNECT_E_NOCONNECTION;
  }

 protected:
  template <class E, class Result, class... Parameters, class... Values>
  void Fire(Result (E::*event)(Parameters...), const Values&... values) {
    Point<E>().ForEach([&](IUnknown* sink) { (static_cast<E*>(sink)->*event)(values...); });
  }

  // Calls the dispatch sinks of `E`. The last one's answer wins; VT_EMPTY when nobody gave one.
  template <class E, class... Values>
  Variant FireNumber(int32_t event, const Values&... values) {
    return FireNumberWhile<E>([] { return true; }, event, values...);
  }
  // The same, as long as `more` is true after a sink's turn.
  template <class E, class More, class... Values>
  Variant FireNumberWhile(More more, int32_t event, const Values&... values) {
    constexpr std::size_t count = sizeof...(Values);
    Variant arguments[count + 1];
    [[maybe_unused]] std::size_t place = count;
    ((arguments[--place] = Variant(values)), ...);
    DISPPARAMS parameters{.rgvarg = arguments, .cArgs = count};
    Variant result;
    bool wanted = true;
    Point<E>().ForEach([&](IUnknown* sink) {
      if (!wanted) return;
      static_cast<IDispatch*>(sink)->Invoke(event, DISPATCH_METHOD, &parameters, result.Out());
      wanted = more();
    });
    return result;
  }

 private:
  template <class E>
  ConnectionPoint& Point() {
    static_assert((std::is_same_v<E, Events> || ...), "not among the events of this source");
    std::size_t index = 0;
    (void)((std::is_same_v<E, Events> || (++index, false)) || ...);
    return points_[index];
  }

  ConnectionPoint points_[sizeof...(Events)] = {{this, Events::iid, std::is_base_of_v<IDispatch, Events>}...};
};

}  // namespace com
