// How failures travel: result codes between members, exceptions never past one.
#pragma once

#include <exception>
#include <new>
#include <utility>

#include "idl/types.h"
#include "os/status.h"

#define COM_EXPORT __attribute__((visibility("default")))

// Leaves the function with the expression's result when that is a failure.
#define RETURN_IF_FAILED(expression)                                              \
  do {                                                                            \
    if (const HRESULT returned = (expression); FAILED(returned)) return returned; \
  } while (false)

namespace com {

inline HRESULT ResultOf(const os::Status& status) { return HRESULT_FROM_WIN32(status.code()); }

// Thrown by code below a member that has no other way to hand a result code up. `Guard` turns it back.
class Failure : public std::exception {
 public:
  explicit Failure(HRESULT result) : result_(result) {}
  HRESULT result() const { return result_; }
  const char* what() const noexcept override { return "a component call failed"; }

 private:
  HRESULT result_;
};

inline void ThrowIfFailed(HRESULT result) {
  if (FAILED(result)) throw Failure(result);
}

// Runs code that may throw inside a member of an interface. `body` returns HRESULT or nothing (S_OK).
template <class Body>
HRESULT Guard(Body&& body) noexcept {
  try {
    if constexpr (std::is_void_v<decltype(body())>) {
      std::forward<Body>(body)();
      return S_OK;
    } else {
      return std::forward<Body>(body)();
    }
  } catch (const Failure& failure) {
    return failure.result();
  } catch (const std::bad_alloc&) {
    return E_OUTOFMEMORY;
  } catch (...) {
    return E_FAIL;
  }
}

}  // namespace com
