// What the parts of a tool share: the computation that is shown, and how it is changed.
#pragma once

#include <functional>
#include <optional>
#include <string_view>

#include "common/editing/running_editor.h"
#include "common/objects/survey_objects.h"
#include "common/tool_forms/tool_link.h"
#include "idl/inputkit.h"
#include "os/resources.h"
#include "ui/windows/menu.h"

namespace linecraft {

struct ToolSession : common::ToolLink {
  struct Owner {
    virtual void StateChanged(bool typed) = 0;  // typed: something that isn't stored yet
    virtual void TypedWaits(bool waits) = 0;    // the same, told as often as one likes
    virtual bool IsValid() const = 0;           // what is stored, computed as it stands
    virtual void Stored() = 0;                  // by this tool
    virtual void ReadAgain() = 0;               // from the database, all of it
    virtual void Completed() = 0;               // a new computation has its result
    // In the status bar, of the computation as it is now. Empty: nothing.
    virtual void Tell(std::u16string_view text) = 0;

   protected:
    ~Owner() = default;
  };

  Owner* owner = nullptr;
  com::Ref<ISurveyObject> computation;  // null: none is shown
  // New points that the tool has made. Who names another one instead isn't left with them.
  std::vector<com::Ref<ISurveyObject>> made;
  std::vector<common::SurveyObjectIDs> madeBefore;  // the computation was read again since
  common::StatusNote unknownNote;

  com::Ref<ISurvey> survey() const;  // of the computation
  com::Ref<ISurvey> target() const;  // where new points go: the editor's, if it is of this dataset
  com::Ref<ISurveyClass> points() const;

  com::Ref<ISurveyObject> SelectedPoint() const;  // the last one, or the last result; null: none that fits
  bool IsOfDataset(ISurveyObject* point) const;   // that of the computation
  // False, and the user is told, for a point of another dataset.
  bool AcceptsPoint(ISurveyObject* point, int caption) const;
  // As common::PointIn. Nothing: the user was told why not.
  std::optional<com::Ref<ISurveyObject>> PointIn(ISurveyObjectIdent* field, ISurveyObject* former);
  void LetGoOfMade();  // who holds an object keeps what it had before an undo
  // Once the computation has let go of it. What has coordinates of its own or is used elsewhere stays.
  void DropMade(ISurveyEditorSketch* sketch, const com::Ref<ISurveyObject>& point);
  // When the user goes on after an undo: what was made before, and isn't `used` any more.
  void DropLeftBehind(ISurveyEditorSketch* sketch, const std::vector<com::Ref<ISurveyObject>>& used);
  bool CanRedo() const;  // until the next step is stored
  // Asked before an existing point gets a computed place.
  static bool ReusesPoint();

  // In the status bar: a known point was asked for, and nobody has this name. Empty takes it back.
  void TellUnknown(std::u16string_view name);

  // In the computation's survey. Who names a point again that has none there is asked again.
  bool HasCoordinate(ISurveyObject* point) const;
  // In the computation's survey, as the user has chosen for points that have none there. False: what was
  // read before may no longer be used.
  bool GiveCoordinate(ISurveyObject* point, int toolName);

  // A menu's choice; 0: none. Its access keys don't go to the explorer.
  int32_t Choose(const ui::Menu& menu, ui::HWND window, ui::Point screen) const;

  // Why there is no solution, or what else it tells. While something is missing, the form shows what.
  std::u16string Compute() const;

  // One step that the user can undo. After a failure nothing of it stays, all is read again, and the user is
  // told: whatever was read before may no longer be used.
  bool Edit(int stepText, int caption, int toolName,
            const std::function<HRESULT(ISurveyEditorSketch* sketch)>& edit);
};

}  // namespace linecraft
