/*
 * Connects sinks to event sources and keeps the places of each point in step with a shared table
 * of weak sinks. The free functions find the point through the source's container, and Add stores
 * the sink, counted or, when weak, with an entry in the table. When an object ends, SinkEnds has
 * the points in that table drop it. Disconnecting blanks a place at once, but the place itself
 * goes only when firing_ is 0.
 */
#include "com/events.h"

#include <unordered_map>

#include "com/object.h"

namespace com {

namespace {

// Which points to tell when a weakly connected object ends, by its identity.
std::unordered_multimap<IUnknown*, ConnectionPoint*>& WeakSinks() {
  // Never deleted, so objects that end during process exit still find the table.
  static auto* sinks = new std::unordered_multimap<IUnknown*, ConnectionPoint*>;
  return *sinks;
}

// Takes out a single entry: a sink connected twice to one point has two places and two entries,
// one for each.
void ForgetWeakSink(IUnknown* identity, ConnectionPoint* point) {
  auto [from, to] = WeakSinks().equal_range(identity);
  for (auto i = from; i != to; ++i) {
    if (i->second != point) continue;
    WeakSinks().erase(i);
    --detail::weakSinks;
    return;
  }
}

HRESULT FindPoint(IUnknown* source, const GUID& events, Ref<IConnectionPoint>* point) {
  if (!source) return E_POINTER;
  Ref<IConnectionPointContainer> container = Query<IConnectionPointContainer>(source);
  if (!container) return E_NOINTERFACE;
  return container->FindConnectionPoint(events, point->Out());
}

class ListenerSink final : public Object<ListenerSink, IDispatch> {
 public:
  HRESULT FinalConstruct(Listener::Handler handler) {
    handler_ = std::move(handler);
    return S_OK;
  }
  HRESULT Invoke(int32_t member, uint16_t, DISPPARAMS* arguments, VARIANT* result) override {
    return Guard([&] { handler_(member, Arguments(arguments), result); });
  }

 private:
  Listener::Handler handler_;
};

}  // namespace

namespace detail {

uint32_t weakSinks = 0;

void SinkEnds(IUnknown* identity) {
  // Forget erases entries and so invalidates the iterator; hence a new search each round. Each
  // round removes at least the entry found, so the loop ends.
  for (;;) {
    const auto found = WeakSinks().find(identity);
    if (found == WeakSinks().end()) return;
    found->second->Forget(identity);
  }
}

}  // namespace detail

HRESULT Advise(IUnknown* source, IUnknown* sink, const GUID& events, uint32_t* cookie) {
  Ref<IConnectionPoint> point;
  RETURN_IF_FAILED(FindPoint(source, events, &point));
  return point->Advise(sink, cookie);
}

HRESULT AdviseWeakly(IUnknown* source, IUnknown* sink, const GUID& events, uint32_t* cookie) {
  Ref<IConnectionPoint> point;
  RETURN_IF_FAILED(FindPoint(source, events, &point));
  return point->AdviseWeakly(sink, cookie);
}

HRESULT Unadvise(IUnknown* source, const GUID& events, uint32_t* cookie) {
  if (!cookie) return E_POINTER;
  const uint32_t connection = std::exchange(*cookie, 0);
  if (connection == 0) return S_OK;
  Ref<IConnectionPoint> point;
  RETURN_IF_FAILED(FindPoint(source, events, &point));
  return point->Unadvise(connection);
}

HRESULT Listener::Connect(IUnknown* source, Handler handler, const GUID& events) {
  Disconnect();
  Ref<IConnectionPoint> point;
  RETURN_IF_FAILED(FindPoint(source, events, &point));
  Ref<ListenerSink> sink;
  RETURN_IF_FAILED(Create(&sink, std::move(handler)));
  RETURN_IF_FAILED(point->Advise(sink->Unknown(), &cookie_));
  // Set only after Advise has succeeded, so Disconnect never undoes a connection that wasn't made.
  point_ = std::move(point);
  return S_OK;
}

void Listener::Disconnect() {
  // Both members are cleared before the call, because letting go of the sink can lead back here.
  if (const Ref<IConnectionPoint> point = std::move(point_)) point->Unadvise(std::exchange(cookie_, 0));
}

ConnectionPoint::~ConnectionPoint() {
  ++firing_;  // places stay where they are while their sinks go
  for (std::size_t i = 0; i < places_.size(); ++i) Empty(&places_[i]);
}

HRESULT ConnectionPoint::QueryInterface(const GUID& iid, void** object) {
  if (!object) return E_POINTER;
  const bool known = iid == IUnknown::iid || iid == IConnectionPoint::iid;
  *object = known ? this : nullptr;
  if (known) AddRef();
  return known ? S_OK : E_NOINTERFACE;
}

HRESULT ConnectionPoint::Add(IUnknown* sink, bool weak, uint32_t* cookie) {
  if (!sink || !cookie) return E_POINTER;
  *cookie = 0;
  Ref<IUnknown> face;
  // A dispatch sink needn't know the id of the events; its IDispatch will do.
  if (FAILED(sink->QueryInterface(events_, face.OutVoid())) && dispatch_) face = Query<IDispatch>(sink);
  if (!face) return CONNECT_E_CANNOTCONNECT;
  try {
    Place& place = places_.emplace_back();
    if (weak) {
      place.identity = Query<IUnknown>(sink);
      WeakSinks().emplace(place.identity, this);
      ++detail::weakSinks;
      // Stored without a reference: the one in face is dropped on return.
      place.sink = face;
    } else {
      place.sink = face.Detach();
    }
    // Cookies start at 1, which leaves 0 to mean no connection.
    place.cookie = ++lastCookie_;
    *cookie = lastCookie_;
  } catch (const std::bad_alloc&) {
    return CONNECT_E_ADVISELIMIT;
  }
  return S_OK;
}

HRESULT ConnectionPoint::Unadvise(uint32_t cookie) {
  for (std::size_t i = 0; i < places_.size(); ++i) {
    if (!places_[i].sink || places_[i].cookie != cookie) continue;
    Empty(&places_[i]);
    // ForEach walks by index. If the first of three sinks left and its place were erased at once,
    // the second would move to index 0 and miss the event.
    if (firing_ == 0) RemoveEmpty();
    return S_OK;
  }
  return CONNECT_E_NOCONNECTION;
}

void ConnectionPoint::Forget(IUnknown* identity) {
  for (std::size_t i = 0; i < places_.size(); ++i) {
    if (places_[i].sink && places_[i].identity == identity) Empty(&places_[i]);
  }
  if (firing_ == 0) RemoveEmpty();
}

void ConnectionPoint::Empty(Place* place) {
  // Cleared before Release, so a nested call skips this place. It may also remove places, so the
  // pointer must not be used afterwards.
  IUnknown* sink = std::exchange(place->sink, nullptr);
  if (!sink) return;
  if (place->identity) {
    ForgetWeakSink(place->identity, this);
  } else {
    sink->Release();  // may lead back here
  }
}

void ConnectionPoint::RemoveEmpty() {
  std::erase_if(places_, [](const Place& place) { return !place.sink; });
}

}  // namespace com
