// Pointers to components. The type of a pointer says who owns: `Ref` holds
// a reference, `Borrowed` and `WeakBack` don't.
#pragma once

#include <cassert>
#include <concepts>
#include <cstddef>
#include <utility>

#include "idl/types.h"

namespace com {

template <class T>
class Ref {
 public:
  constexpr Ref() = default;
  constexpr Ref(std::nullptr_t) {}
  Ref(T* object) : object_(object) {
    if (object_) object_->AddRef();
  }
  Ref(const Ref& other) : Ref(other.object_) {}
  Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  template <class U>
  requires std::convertible_to<U*, T*> Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.get())) {}
  template <class U>
  requires std::convertible_to<U*, T*> Ref(Ref<U>&& other)
  noexcept : object_(other.Detach()) {}
  ~Ref() {
    if (object_) object_->Release();
  }

  Ref& operator=(Ref other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }

  // Takes over a reference that the caller holds.
  static Ref Adopt(T* object) {
    Ref ref;
    ref.object_ = object;
    return ref;
  }

  T* get() const { return object_; }
  T* operator->() const {
    assert(object_);
    return object_;
  }
  T& operator*() const { return *operator->(); }
  explicit operator bool() const { return object_ != nullptr; }
  operator T*() const { return object_; }

  void Reset() { *this = nullptr; }
  T* Detach() { return std::exchange(object_, nullptr); }

  // For out-arguments: drops what is held and hands out the place.
  T** Out() {
    Reset();
    return &object_;
  }
  void** OutVoid() { return reinterpret_cast<void**>(Out()); }

  // The usual end of a getter: E_POINTER without a place, else a counted copy (or null) and S_OK.
  template <class U>
  requires std::convertible_to<T*, U*> HRESULT CopyTo(U** out)
  const {
    if (!out) return E_POINTER;
    if (object_) object_->AddRef();
    *out = object_;
    return S_OK;
  }

  // Another interface of the same object; null when it doesn't answer.
  template <class U>
  Ref<U> As() const {
    Ref<U> other;
    if (object_) object_->QueryInterface(U::iid, other.OutVoid());
    return other;
  }

 private:
  T* object_ = nullptr;
};

template <class T>
Ref(T*) -> Ref<T>;

// Another interface of an object held by a plain pointer; null when it has none.
template <class U>
Ref<U> Query(IUnknown* object) {
  Ref<U> other;
  if (object) object->QueryInterface(U::iid, other.OutVoid());
  return other;
}

// Whether two interface pointers belong to one object.
inline bool SameObject(IUnknown* a, IUnknown* b) {
  return a == b || (a && b && Query<IUnknown>(a).get() == Query<IUnknown>(b).get());
}

// A pointer into an object that somebody else keeps alive for longer than this pointer: an aggregated part, a
// container's element, a table of a workspace.
template <class T>
class Borrowed {
 public:
  constexpr Borrowed() = default;
  constexpr Borrowed(T* object) : object_(object) {}
  T* get() const { return object_; }
  T* operator->() const {
    assert(object_);
    return object_;
  }
  T& operator*() const { return *operator->(); }
  explicit operator bool() const { return object_ != nullptr; }
  operator T*() const { return object_; }

 private:
  T* object_ = nullptr;
};

// A part's pointer to its owner. The owner clears it in its final release; using it
// later is a fault of the program, testing it isn't.
template <class T>
class WeakBack {
 public:
  constexpr WeakBack() = default;
  explicit WeakBack(T* owner) : owner_(owner) {}
  void Set(T* owner) { owner_ = owner; }
  void Clear() { owner_ = nullptr; }
  T* get() const { return owner_; }
  T* operator->() const {
    assert(owner_ && "the owner is gone");
    return owner_;
  }
  explicit operator bool() const { return owner_ != nullptr; }

 private:
  T* owner_ = nullptr;
};

}  // namespace com
