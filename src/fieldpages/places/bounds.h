// The four bounds of an extent while the user edits them. NaN is an empty field.
#pragma once

#include <array>
#include <limits>

#include "com/ref.h"
#include "common/controls/number_edit.h"
#include "idl/host_geometry.h"
#include "idl/host_spatial_reference.h"

namespace fieldpages {

struct Bounds {
  enum Side { kXMin, kXMax, kYMin, kYMax };
  static constexpr double kNone = std::numeric_limits<double>::quiet_NaN();

  std::array<double, 4> values = {kNone, kNone, kNone, kNone};

  // The other bound of the pair gives way, so that the extent keeps its size.
  void Change(Side side, double value);
  bool IsEmpty() const;
  bool IsValid() const;  // all there, the lower ones below the upper ones

  // The extent, else the domain of the reference.
  static Bounds Of(IHostSpatialReference* reference, IHostEnvelope* extent);
  HRESULT WriteTo(IHostEnvelope* extent) const;
};

// As many decimals as the grid on which positions are stored can tell apart, and no more.
int DecimalsOf(IHostSpatialReference* reference);

// The fields of a dialog that edit them, with their labels and units.
class BoundsFields {
 public:
  void Attach(ui::HWND dialog);
  void Show(const Bounds& bounds, IHostSpatialReference* reference);
  void SetReadOnly(bool readOnly);
  // For the notices of the dialog's controls. True: the user has changed a bound.
  bool OnCommand(int id, int code, Bounds* bounds);
  // Also the field that has the focus. False: one holds no number; the user has been told.
  bool Read(Bounds* bounds);

 private:
  struct Field {
    common::NumberEdit edit;
    double shown = Bounds::kNone;  // with the decimals of the screen
  };
  bool ReadField(Bounds::Side side, Bounds* bounds);
  void ShowField(Bounds::Side side, const Bounds& bounds);
  void ShowLabels(IHostSpatialReference* reference);

  ui::HWND dialog_ = 0;
  std::array<Field, 4> fields_;
  int decimals_ = 4;
  bool showing_ = false;    // texts change by program
  bool selectAll_ = false;  // the next field is entered from another one
};

}  // namespace fieldpages
