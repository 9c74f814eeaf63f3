#pragma once

#include <map>

#include "linecraft/tools/construction.h"
#include "linecraft/tools/tool_session.h"

namespace linecraft {

// The objects that hold a construction in the database. What is set here is written with the next step.
//
// With the first one the measurements are made and stored, then the computation; each later step stores what
// has changed and computes. Only stored objects can be related, and the computation takes over the points of
// its measurements when it gets them: so all points go into all measurements first.
class ConstructionStore {
 public:
  ConstructionStore(ToolSession* session, const Construction* construction)
      : session_(session), construction_(construction), spec_(construction->spec()) {}

  void Read();  // from the session's computation
  void ReadNumbers();
  void Forget();

  // Nobody has measured anything for it yet.
  bool IsEmpty() const {
    return SUCCEEDED(parts_.unread) && (parts_.measurements.empty() || !parts_.measurements.front());
  }
  // A stored one may have been given up before.
  bool IsNew() const {
    return IsEmpty() &&
           common::GetSurveyObjectPersistState(session_->computation) != common::PersistState::kStored;
  }
  const com::Ref<ISurveyObject>& point(int input) const { return parts_.points[input]; }
  void SetPoint(int input, ISurveyObject* point) {
    if (parts_.points[input]) left_.push_back(parts_.points[input]);
    parts_.points[input] = point;
  }
  // In the user's unit.
  std::optional<double> number(int input) const { return numbers_[input].value; }
  void SetNumber(int input, std::optional<double> value) { numbers_[input] = {value, true}; }
  int choice(int input) const { return parts_.choices[input]; }
  void SetChoice(int input, int choice);
  const std::vector<int>& choices() const { return parts_.choices; }

  // The step is named after this input as long as there is no result. False: it was refused, the user was
  // told, and all has been read again.
  bool Store(int input);

 private:
  struct Number {
    std::optional<double> value;
    bool changed = false;
  };

  const MeasurementSpec& measurement(std::size_t index) const {
    return construction_->Measurement(index, parts_.choices);
  }
  const InputSpec& input(std::size_t index) const {
    return construction_->Input(static_cast<int>(index), parts_.choices);
  }
  HRESULT Create(ISurveyEditorSketch* sketch);  // the measurements that are missing
  HRESULT DeleteUnneeded(ISurveyEditorSketch* sketch);
  HRESULT WriteNumbers();
  HRESULT WritePoints();
  HRESULT Compute(ISurveyEditorSketch* sketch, std::u16string* told);
  HRESULT TakeBackResult(ISurveyEditorSketch* sketch, ISurveyObject* former);
  std::u16string TellHeldOnMap();
  void ReadPoint(int input, HRESULT (ICOGOSimpleMeas::*get)(ISurveyPoint**), ICOGOSimpleMeas* segment);
  bool LeadsToEnd(const MeasurementSpec& measurement) const;
  std::vector<int> Results() const;  // inputs

  ToolSession* session_;
  const Construction* construction_;
  const Construction::Spec& spec_;
  Parts parts_;
  std::vector<com::Ref<ISurveyObject>> left_;  // former points
  std::vector<Number> numbers_;
  std::map<int, int> kept_;  // options that new constructions begin with, as they were shown last
};

}  // namespace linecraft
