// What is particular to one construction: its form, its measurements, and the figures on the map. All else is
// the same for all of them (construction_page.h).
#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "common/objects/database_failure.h"
#include "idl/linework.h"
#include "idl/survey_editor.h"
#include "linecraft/resource_ids.h"
#include "linecraft/tools/preview.h"

namespace linecraft {

enum class InputKind {
  kPoint,
  kDirection,
  kAngle,
  kLength,
  kDifferenceX,
  kDifferenceY,
  kOffset,
  kList,    // of solutions, and the like
  kOption,  // a check box
  kResult,  // a point that gets the computed place
};

constexpr bool IsPoint(InputKind kind) { return kind == InputKind::kPoint || kind == InputKind::kResult; }
constexpr bool IsNumber(InputKind kind) {
  return kind >= InputKind::kDirection && kind <= InputKind::kOffset;
}
constexpr voskSurveyUOMType UnitOf(InputKind kind) {
  return kind == InputKind::kDirection ? voskSurveyUOMDirection
         : kind == InputKind::kAngle   ? voskSurveyUOMAngle
                                       : voskSurveyUOMLength;
}

// In the order of the form. Inputs and measurements are known by their places in their tables.
struct InputSpec {
  struct Held {
    int measurement = -1;
    int32_t field = 0;
  };
  InputKind kind;
  int label, control;
  int step;                               // names the step that stores it while there is no result
  int stored = IDS_RESULT_POINT_CHANGED;  // ... and the one that stores a new result point
  int persistFailed = 0;                  // heads the message when that fails; 0: as the construction has it
  std::array<Held, 2> held = {};          // the fields that the number goes to; it is read from the first
  int origin = -1;                        // the point input that a click on the map counts from
  int along = -1;                         // the direction input that an offset or an angle counts from
  int option = -1;                        // the check box that opens the field; a result needs it
  std::span<const int> choices = {};      // texts of a list
  bool negative = false;                  // may be below 0
  bool turns = false;                     // Ctrl turns a direction round, and an angle to the other side
  bool arrives = false;                   // a line that is clicked leads to the origin
  bool isKept = false;                    // a new construction begins with what was shown last
  bool passesOver = false;                // a clicked point of another field; else it is refused
};

// An angle and a parallel come after their two segments.
struct MeasurementSpec {
  voskSurveyCOGOMeasurementType type;
  int from = -1, to = -1;  // point inputs; of an angle or a parallel: its segments
  int option = -1;         // it leads to `to` only while this option is ...
  bool chosen = true;      // ... on, or off
  bool IsComposite() const {
    return type == voskSurveyCOGOMeasurementAngle || type == voskSurveyCOGOMeasurementParallel;
  }
};

struct ConstructionTexts {
  int name;  // in messages
  int storeMeasurements, storeComputation, compute;
  int persistFailed = IDS_PERSIST_FAILED;
  int samePoint = IDS_USED_POINT, samePointCaption = IDS_USED_POINT_CAPTION;
};

// What stands in the form, by input, as the computation reads it: places and lengths in metres, angles in
// radians, all corrected from ground to grid.
struct Values {
  std::vector<std::optional<Vec>> places;
  std::vector<std::optional<double>> numbers;
  std::vector<int> choices;
};

// What the computation is made of.
struct Parts {
  std::vector<com::Ref<ISurveyObject>> measurements;  // null before the first is stored
  std::vector<int> choices;                           // by input
  std::vector<com::Ref<ISurveyObject>> points;        // by input
  HRESULT unread = S_OK;  // why a part couldn't be read for a moment: it isn't missing

  void Read(HRESULT result) {
    if (common::MayBeReadLater(result)) unread = result;
  }
  template <class I, class Part>
  com::Ref<ISurveyObject> Read(const com::Ref<I>& owner, HRESULT (I::*get)(Part**)) {
    com::Ref<Part> part;
    if (owner) Read((owner.get()->*get)(part.Out()));
    return part.template As<ISurveyObject>();
  }
  template <class I = ICOGOSimpleMeas>
  com::Ref<I> As(std::size_t measurement) const {
    return measurements[measurement].As<I>();
  }
};

class Construction {
 public:
  struct Spec {
    int dialog;
    std::span<const InputSpec> inputs;
    std::span<const MeasurementSpec> measurements;
    ConstructionTexts texts;
    bool isCorrected = true;  // from ground to grid; else it is computed as it was measured
  };
  virtual ~Construction() = default;
  virtual const Spec& spec() const = 0;

  // What an input and a measurement are may depend on what was chosen from lists. A measurement of an unknown
  // type isn't needed.
  virtual const InputSpec& Input(int input, const std::vector<int>& /*choices*/) const {
    return spec().inputs[input];
  }
  virtual const MeasurementSpec& Measurement(std::size_t measurement,
                                             const std::vector<int>& /*choices*/) const {
    return spec().measurements[measurement];
  }
  // Whether a list has the entry.
  virtual bool Offers(int /*input*/, int /*choice*/, const std::vector<int>& /*choices*/) const {
    return true;
  }
  // Why numbers, in the user's units, don't go together after a change of this input. `input`: the one to be
  // given anew.
  struct Fault {
    int text = 0, input = -1;
  };
  virtual Fault FindFault(int /*input*/, const std::vector<std::optional<double>>& /*numbers*/,
                          const std::vector<int>& /*choices*/) const {
    return {};
  }

  // The computation takes over the points that the measurements have at that moment.
  virtual HRESULT Put(const Parts& parts, IUnknown* computation) const = 0;
  virtual void Get(IUnknown* computation, Parts* parts) const = 0;

  // As far as the values reach. `current`: the input that is being typed or picked.
  virtual void Draw(const Values& values, int current, Figures* figures) const = 0;
  // What it gives to a feature that is being drawn, if that is an arc instead of its result points.
  struct DrawnArc {
    int from, to;  // point inputs
    Vec centre;
    bool clockwise;
  };
  virtual std::optional<DrawnArc> Arc(const Values& /*values*/) const { return {}; }
  // The entry of the list that a click means.
  virtual int Choose(int input, const Values& values, Vec /*pointer*/) const { return values.choices[input]; }
  // The input that the next click fills.
  virtual int Next(int input, const std::vector<int>& /*choices*/) const {
    return (input + 1) % static_cast<int>(spec().inputs.size());
  }
};

}  // namespace linecraft
