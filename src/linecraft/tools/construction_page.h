// The form of a construction, and the clicks on the map that fill it.
//
// What was typed or clicked is stored when its field is left, and nothing else: looking and tabbing change
// nothing. A text that can't be taken stays in its field, and the next step is computed without a value for
// it. The bold label tells what the next click fills.
#pragma once

#include <memory>

#include "common/packages/ground_to_grid.h"
#include "common/tool_forms/point_field.h"
#include "common/tool_forms/tool_form.h"
#include "idl/host_geometry.h"
#include "linecraft/tools/construction_store.h"
#include "linecraft/tools/linked_shapes.h"
#include "linecraft/tools/tool_content.h"

namespace linecraft {

class ConstructionPage : public common::ToolForm, public common::TabPage, public ToolContent {
 public:
  ConstructionPage(ToolSession* session, std::unique_ptr<const Construction> construction);
  ~ConstructionPage() override;

  // ToolContent
  void AddPages(common::TabbedTool* form) override { form->Add({}, this); }
  std::u16string AccessKeys() const override { return ToolForm::AccessKeys(); }
  void Show(bool another) override;
  void Clear() override;
  void ReadOnlyChanged() override;
  void UnitsChanged() override;
  void TargetChanged() override;
  std::vector<com::Ref<ISurveyObject>> Results() const override;
  bool Computed() override;
  bool PressControl() override;
  void Press(const Pointer& pointer) override;
  void Move(const Pointer& pointer) override;
  void Release(const Pointer& pointer) override;
  void SetDisplay(IHostScreenDisplay* display) override { preview_.SetDisplay(display); }
  void Draw() override;
  void Hide() override { preview_.Hide(); }

  // TabPage
  ui::HWND OpenIn(ui::HWND parent) override;
  ui::Size LeastSize() const override { return ui::DialogPixelSize(description()); }
  bool Leave() override { return Commit(); }
  bool FocusContext() override { return ToolForm::FocusContext(); }
  bool PressAccessKey(char16_t key) override { return ToolForm::PressAccessKey(key); }

 private:
  struct Box {
    common::UnitBox number;
    common::PointBox point;
    bool emptied = false;  // the input has no value any more, which the database doesn't know yet
  };
  static std::vector<Field> FieldsOf(const Construction& construction);
  int count() const { return static_cast<int>(spec_.inputs.size()); }
  const InputSpec& input(int index) const { return construction_->Input(index, store_.choices()); }
  bool IsOpen(int index) const { return input(index).option < 0 || store_.choice(input(index).option) != 0; }
  Box& box(int index) { return *boxes_[index]; }

  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  bool KeepsTyped() const override;
  void Widen();
  void Choose(int index, int choice);
  void Entered(int index);
  void Typed();
  void Fill();
  void FillPoint(int index);
  void FillChoices();
  void FillList(int index);
  void SetFormats();

  // ---- taking over what was typed
  enum class Taken { kNothing, kChange, kRefused, kLost };  // kLost: all has been read again
  bool Commit();
  bool CallBack(int refused);  // false
  void Stored();
  void UpdateFeature();
  Taken TakeNumber(int index);
  int TellFault(int index, const std::vector<std::optional<double>>& numbers);  // the emptied input; -1: none
  std::vector<std::optional<double>> Numbers() const;
  Taken TakePoint(int index);
  Taken TakeResult(int index, bool untouched);
  Taken Refuse(int index, std::u16string_view text = {}, int caption = 0);
  void Empty(int index);  // from the next step on
  void ForgetEmptied();
  bool IsStored(bool besidesResults = false) const;  // what stands in the form
  bool IsUsedElsewhere(int index, ISurveyObject* point) const;
  void Propose(int index);
  void TakeSelected();

  // ---- the map (construction_on_map.cpp)
  common::GroundToGrid Corrections() const;
  std::optional<double> NumberIn(int index);  // the field
  Values Gather();
  void DrawFigures(const Values& values);
  void DrawPick();
  void EndPick();
  Pick PickAt(const Values& values, const Pointer& pointer) const;
  std::optional<double> PickedLeg(const Values& values, const Pointer& pointer) const;
  std::optional<double> PickedValue(const Values& values, const Pointer& pointer) const;
  void ShowValue(int index, double value);

  ToolSession* session_;
  std::unique_ptr<const Construction> construction_;
  const Construction::Spec& spec_;
  ConstructionStore store_;
  std::vector<std::unique_ptr<Box>> boxes_;
  Preview preview_;
  std::vector<std::pair<ui::HWND, ui::Rect>> template_;  // where the template has put the controls
  bool committing_ = false;
  bool isNew_ = false;     // since it was shown, it has had no result
  bool selected_ = false;  // the first point is the one that was selected; it waits for the first change
  bool proposed_ = false;  // the name of the result, which nobody has touched
  bool waits_ = false;     // the field of the next click, for another name than the one that was refused
  int chosen_ = -1;        // a list or an option that waits to be stored
  std::vector<DrawnPart> drawn_;  // results, by input
  DrawnPart drawnArc_;

  std::optional<Vec> pressed_, last_;  // of the pointer
  std::optional<common::PlacedSegment> lastSegment_;
  bool dragged_ = false;
  bool forPoint_ = false;           // the last press
  std::optional<double> firstLeg_;  // of an angle, which takes two clicks
  std::optional<double> leg_;       // the one that leads to the pointer
  bool turned_ = false;             // Ctrl, while there is no value yet
};

}  // namespace linecraft
