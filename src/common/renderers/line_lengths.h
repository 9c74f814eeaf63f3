// How long a renderer draws lines that reach far: whole, or as long as one can see them.
#pragma once

#include "com/answer.h"
#include "com/ref.h"
#include "com/variant.h"
#include "idl/host_display.h"

namespace common {

struct LineLengths {
  // Packages have enumerations of their own with these values.
  enum Type : int32_t { kWhole, kPixels, kMapUnits };

  int32_t type = kWhole;
  int32_t pixels = 100;
  double mapUnits = 10;
  friend bool operator==(const LineLengths&, const LineLengths&) = default;

  bool IsWhole() const { return type != kPixels && type != kMapUnits; }
  // Pixels are a VT_I4, map units a VT_R8, both above 0. True: it has changed.
  bool Put(int32_t which, const VARIANT& value);
  HRESULT Get(int32_t which, VARIANT* value) const;

  // In map units on this view; 0: it can't be told.
  double On(IHostDisplayTransformation* view) const;
};

// The interfaces through which lengths go from renderers to pages and back differ in names only.
template <class I, class Unit>
struct LengthMembers {
  HRESULT (I::*getType)(Unit*);
  HRESULT (I::*putType)(Unit);
  HRESULT (I::*get)(Unit, VARIANT*);
  HRESULT (I::*put)(Unit, VARIANT);

  LineLengths Read(I* from) const {
    LineLengths lengths;
    Unit type{};
    (from->*getType)(&type);
    lengths.type = type;
    for (const auto which : {LineLengths::kPixels, LineLengths::kMapUnits}) {
      com::Variant length;
      (from->*get)(static_cast<Unit>(which), length.Out());
      lengths.Put(which, length);
    }
    return lengths;
  }
  void Write(const LineLengths& lengths, I* to) const {
    (to->*putType)(static_cast<Unit>(lengths.type));
    (to->*put)(static_cast<Unit>(LineLengths::kPixels), com::Variant(lengths.pixels));
    (to->*put)(static_cast<Unit>(LineLengths::kMapUnits), com::Variant(lengths.mapUnits));
  }
};

// The first or last part of a line. Null: it isn't one.
com::Ref<IHostGeometry> StartOfLine(IHostGeometry* line, double length);
com::Ref<IHostGeometry> EndOfLine(IHostGeometry* line, double length);

// Whether an area, in whatever reference, meets a geometry in the view's.
class SeenArea {
 public:
  HRESULT Set(IHostGeometry* area, IHostDisplayTransformation* view);
  bool Meets(IHostGeometry* seen) const;

 private:
  com::Ref<IHostGeometry> area_;
};

}  // namespace common
