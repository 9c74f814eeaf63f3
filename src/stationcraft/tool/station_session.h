// What the pages of a total-station tool share: the computation that is shown, and how it is changed.
#pragma once

#include <functional>

#include "common/surveys/survey_prefix.h"
#include "common/tool_forms/field_cell.h"
#include "common/tool_forms/tool_link.h"
#include "idl/markwork.h"
#include "idl/stationwork.h"
#include "os/resources.h"
#include "stationcraft/resource_ids.h"

namespace stationcraft {

enum class Mode { kTacheometry, kTraverse, kFreeStation, kResection, kAdjustment };

struct ToolKind {
  Mode mode;
  CLSID surveyClass;  // the extension that makes a class one of these computations
  CLSID report;
  int name, bitmap;
  bool HasManySetups() const { return mode == Mode::kTraverse || mode == Mode::kAdjustment; }
};

// What pages are told to have changed, beside ToolPage::kEverything.
enum Change : uint32_t {
  kResults = 2,
  kSetup = 4,  // which it is, or its values
  kSetupOrder = 8,
  kSights = 16,
  kActiveSetup = 32,  // the one that the Measurements page shows
  kSettings = 64,
  kReferencePoints = 128,
  kUnits = 256,
  kSwitched = 512,  // sights on or off, by another page than theirs
};

// What a step is called in the list of what can be undone: one text, or two such as "Modify" and "Setup".
struct StepText {
  StepText(int text, int what = 0) : text(text), what(what) {}
  int text, what;
};

struct StationSession : common::ToolLink {
  struct Owner {
    // `outdates`: the computation's input is another one now. Never for what the program writes by itself.
    virtual void Changed(uint32_t what, bool outdates) = 0;
    virtual void CheckState() = 0;        // after what was typed was taken back
    virtual bool HasResults() const = 0;  // also such as are beyond limits

   protected:
    ~Owner() = default;
  };

  Owner* owner = nullptr;
  const ToolKind* kind = nullptr;
  com::Ref<ITacmoComputation> parts;  // of the computation; null: none is shown
  int32_t activeSetup = -1;
  common::CellRefusal refusal{IDS_NO_VALUE, IDS_LIMITS};  // of what was typed last in a list

  com::Ref<ISurveyObject> computation() const { return parts.As<ISurveyObject>(); }
  int32_t id() const;
  com::Ref<ISurvey> survey() const;
  com::Ref<IUOMSupport> formats() const { return editor.As<IUOMSupport>(); }
  // With the prefix of its survey.
  std::u16string NameOf(ISurveyObject* point);
  void ForgetPrefix() { prefix_.Refresh(); }  // its survey would stay open
  // What another project computes with stays as it is: its results would change.
  bool MayChange(ISurveyObject* setup) const;

  // One step that the user can undo. False: it was refused and taken back, the user was told, and all pages
  // read again soon: nothing that was read before may be used.
  bool Edit(StepText step, const std::function<HRESULT(ISurveyEditorSketch* sketch)>& edit);
  com::Ref<IHostOperation> LastStep() const;  // null: nothing can be undone
  // What belongs to a step but isn't one itself is stored with it.
  HRESULT StoreComputation(ISurveyEditorSketch* sketch) const { return sketch->StoreObject(computation()); }

 private:
  common::ModelSurveyFieldValue prefix_{CLSID_PointModel, voskSurveyPointModelPrefix, u"."};
};

// Boxes over the active window. Never while an operation is open: the editor goes on behind them.
int32_t Tell(std::u16string_view text, uint32_t flags);
int32_t Tell(int text, uint32_t flags);

std::u16string TextIn(ISurveyObject* object, int32_t field);
std::vector<com::Ref<ISurveyObject>> ListOf(IEnumSurveyObject* objects);
int32_t SurveyOf(ISurveyObject* object);  // its ID; -1: none

}  // namespace stationcraft
