// The base of every component class.
//
//   class SurveyFolder final : public com::Object<SurveyFolder, ISurveyFolder, ISurveyContainer> { ... };
//
// lists the most derived interfaces; each answers for all that it extends. What a
// class may add, as public members found by name:
//
//   HRESULT FinalConstruct(...)    The object is complete, nobody has it yet. A failure is the creation's
//                                  result. Takes the further arguments of com::Create.
//   void FinalRelease()            The last reference is gone; those taken and dropped in here do no harm.
//   bool Answers(const GUID& iid)  False: this listed interface isn't there (now).
//   void* FindFace(const GUID&)    Interfaces that the class's members answer for it, see Face.
//   auto Parts()                   An array of Aggregated*, asked blindly for what the class hasn't itself.
//                                  They end after FinalRelease.
//   static constexpr bool kAggregatable = false
//
// One user-interface thread owns the objects, so counts are plain integers.
#pragma once

#include <array>
#include <cassert>
#include <memory>
#include <type_traits>
#include <utility>

#include "com/module_state.h"
#include "com/ref.h"
#include "com/result.h"

namespace com {

namespace detail {

// Weak connections of events (events.h) end with their sink.
COM_EXPORT extern uint32_t weakSinks;
COM_EXPORT void SinkEnds(IUnknown* identity);

template <class I>
constexpr bool ChainHas(const GUID& iid) {
  if (I::iid == iid) return true;
  if constexpr (std::is_void_v<typename I::Base> || std::is_same_v<typename I::Base, IUnknown>) {
    return false;
  } else {
    return ChainHas<typename I::Base>(iid);
  }
}

template <class I>
void* FindInChain(I* self, const GUID& iid) {
  if (I::iid == iid) return self;
  if constexpr (std::is_void_v<typename I::Base> || std::is_same_v<typename I::Base, IUnknown>) {
    return nullptr;
  } else {
    return FindInChain<typename I::Base>(self, iid);
  }
}

// Each interface once: neither listed twice nor hidden in the chain of another.
template <class... I>
constexpr bool AllDistinct() {
  constexpr std::array<GUID, sizeof...(I)> iids{I::iid...};
  for (const GUID& iid : iids) {
    if ((0 + ... + (ChainHas<I>(iid) ? 1 : 0)) != 1) return false;
  }
  return true;
}

template <class First, class...>
struct FirstOf {
  using type = First;
};

}  // namespace detail

// An object that another one has made part of itself. The part answers every question for its owner, except
// those of its own unknown, which is held here.
class Aggregated {
 public:
  // Creates a registered class with `owner` (a com::Object) as its controlling unknown.
  template <class Owner>
  HRESULT Create(const CLSID& clsid, Owner* owner) {
    return CreateWith(clsid, owner->ControllingUnknown());
  }
  COM_EXPORT HRESULT CreateWith(const CLSID& clsid, IUnknown* controlling);

  // An interface of the part, uncounted: a reference on the part is one on the owner, which would never die.
  template <class I>
  HRESULT Query(Borrowed<I>* out) const {
    if (!unknown_) return E_UNEXPECTED;
    I* face = nullptr;
    RETURN_IF_FAILED(unknown_->QueryInterface(I::iid, reinterpret_cast<void**>(&face)));
    face->Release();
    *out = face;
    return S_OK;
  }
  HRESULT QueryInterface(const GUID& iid, void** object) const {
    return unknown_ ? unknown_->QueryInterface(iid, object) : E_NOINTERFACE;
  }
  void Reset() { unknown_.Reset(); }
  explicit operator bool() const { return static_cast<bool>(unknown_); }

 private:
  Ref<IUnknown> unknown_;
};

// A group of an object's interfaces with a class of its own: a member of the object or a further base of it.
//
//   class Containers final : public com::Face<ISurveyContainer, ISurveyFolderContainer> { ... };
//
// and in the object:
//
//   void* FindFace(const GUID& iid) { return containers_.Find(iid); }
//   Containers containers_{Unknown()};
template <class... Interfaces>
class Face : public Interfaces... {
  static_assert(detail::AllDistinct<Interfaces...>(),
                "an interface is listed twice, or extended by another one listed");

 public:
  explicit Face(IUnknown* object) : object_(object) {}
  Face(const Face&) = delete;
  Face& operator=(const Face&) = delete;

  HRESULT QueryInterface(const GUID& iid, void** object) final {
    return object_->QueryInterface(iid, object);
  }
  uint32_t AddRef() final { return object_->AddRef(); }
  uint32_t Release() final { return object_->Release(); }

  void* Find(const GUID& iid) {
    void* found = nullptr;
    (void)((found = detail::FindInChain<Interfaces>(this, iid)) || ...);
    return found;
  }

 private:
  IUnknown* object_;
};

template <class Self, class... Interfaces>
class Object : public Interfaces... {
  static_assert(sizeof...(Interfaces) > 0);
  static_assert(detail::AllDistinct<Interfaces...>(),
                "an interface is listed twice, or extended by another one listed");

 public:
  static constexpr bool kAggregatable = true;

  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;

  // Members of the root interface. Under an owner they are the owner's.
  HRESULT QueryInterface(const GUID& iid, void** object) final {
    return part_ ? part_->controlling->QueryInterface(iid, object) : QueryOwn(iid, object);
  }
  uint32_t AddRef() final { return part_ ? part_->controlling->AddRef() : AddOwnRef(); }
  uint32_t Release() final { return part_ ? part_->controlling->Release() : ReleaseOwn(); }

  // This object's own identity, and that of the object it is a part of (its own when it is none).
  IUnknown* Unknown() { return static_cast<typename detail::FirstOf<Interfaces...>::type*>(this); }
  IUnknown* ControllingUnknown() { return part_ ? part_->controlling : Unknown(); }

  // Creates an object with one reference, the caller's. `outer` makes
  // it a part: then only IUnknown may be asked for.
  static HRESULT CreateInstance(IUnknown* outer, const GUID& iid, void** object) {
    if (!object) return E_POINTER;
    *object = nullptr;
    if (outer && !Self::kAggregatable) return CLASS_E_NOAGGREGATION;
    if (outer && iid != IUnknown::iid) return E_INVALIDARG;
    return Guard([&]() -> HRESULT {
      auto* self = new Self;
      Object* base = self;
      if (outer) base->part_ = std::make_unique<Part>(self, outer);
      HRESULT result = Guard([&] { return base->Construct(); });
      if (SUCCEEDED(result)) {
        if (outer) {
          *object = static_cast<IUnknown*>(base->part_.get());
          return result;
        }
        result = base->QueryOwn(iid, object);
      }
      base->ReleaseOwn();
      return result;
    });
  }

 protected:
  Object() { ++thisModule.liveObjects; }
  ~Object() { --thisModule.liveObjects; }

 private:
  template <class T, class... Args>
  friend HRESULT Create(Ref<T>* out, Args&&... args);

  // The unknown that the owner of a part holds: it counts and answers for the part itself.
  struct Part final : IUnknown {
    Part(Object* self, IUnknown* outer) : self(self), controlling(outer) {}
    HRESULT QueryInterface(const GUID& iid, void** object) override {
      if (!object) return E_POINTER;
      if (iid == IUnknown::iid) {
        AddRef();
        *object = static_cast<IUnknown*>(this);
        return S_OK;
      }
      return self->QueryOwn(iid, object);
    }
    uint32_t AddRef() override { return self->AddOwnRef(); }
    uint32_t Release() override { return self->ReleaseOwn(); }
    Object* self;
    IUnknown* controlling;  // not counted: the owner holds the part
  };

  Self* self() { return static_cast<Self*>(this); }

  template <class... Args>
  HRESULT Construct(Args&&... args) {
    if constexpr (requires { self()->FinalConstruct(std::forward<Args>(args)...); }) {
      return self()->FinalConstruct(std::forward<Args>(args)...);
    } else {
      static_assert(sizeof...(Args) == 0, "FinalConstruct takes other arguments");
      return S_OK;
    }
  }

  HRESULT QueryOwn(const GUID& iid, void** object) {
    if (!object) return E_POINTER;
    *object = nullptr;
    if (iid == IUnknown::iid) {
      AddRef();
      *object = Unknown();
      return S_OK;
    }
    void* found = nullptr;
    (void)((found = detail::FindInChain<Interfaces>(this, iid)) || ...);
    if constexpr (requires { self()->FindFace(iid); }) {
      if (!found) found = self()->FindFace(iid);
    }
    if constexpr (requires { self()->Answers(iid); }) {
      if (found && !self()->Answers(iid)) found = nullptr;
    }
    if (found) {
      AddRef();
      *object = found;
      return S_OK;
    }
    if constexpr (requires { self()->Parts(); }) {
      for (Aggregated* part : self()->Parts()) {
        if (SUCCEEDED(part->QueryInterface(iid, object)) && *object) return S_OK;
      }
      *object = nullptr;
    }
    return E_NOINTERFACE;
  }

  uint32_t AddOwnRef() {
    assert(OnOwnerThread());
    return ++references_;
  }
  uint32_t ReleaseOwn() {
    assert(OnOwnerThread() && references_ > 0);
    if (--references_ > 0) return references_;
    references_ = kDying;
    if (detail::weakSinks > 0) detail::SinkEnds(Unknown());
    if constexpr (requires { self()->FinalRelease(); }) self()->FinalRelease();
    if constexpr (requires { self()->Parts(); }) {
      for (Aggregated* part : self()->Parts()) part->Reset();  // while they can still ask their owner
    }
    delete self();
    return 0;
  }

  static constexpr uint32_t kDying = 1u << 30;  // what the last moments do with references can't kill twice
  uint32_t references_ = 1;                     // the creator's
  std::unique_ptr<Part> part_;
};

// Creates an object inside its own library; `args` go to FinalConstruct.
template <class T, class... Args>
HRESULT Create(Ref<T>* out, Args&&... args) {
  out->Reset();
  return Guard([&]() -> HRESULT {
    Ref<T> object = Ref<T>::Adopt(new T);
    RETURN_IF_FAILED(object->Construct(std::forward<Args>(args)...));
    *out = std::move(object);
    return S_OK;
  });
}

// The same for objects whose construction can't fail; null when memory is out.
template <class T, class... Args>
Ref<T> Make(Args&&... args) {
  Ref<T> object;
  [[maybe_unused]] const HRESULT result = Create(&object, std::forward<Args>(args)...);
  assert(SUCCEEDED(result));
  return object;
}

}  // namespace com
