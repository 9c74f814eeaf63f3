/*
 * Keeps the fields of a construction's form, its stored computation and the sketch in step. Typing
 * and picking leave text in the boxes; Commit goes through them in the order of the form, puts
 * what it accepts into store_ and stores it as one step, after which Stored refills the form and
 * updates map and feature. Show goes the other way, from the computation to the fields. Boxes,
 * inputs and store_ share one index. Until a step is stored, `emptied` marks a field whose old
 * value was dropped, and committing_ keeps a Commit from starting another.
 */
#include "linecraft/tools/construction_page.h"

#include <algorithm>

#include "com/module.h"
#include "common/objects/survey_objects.h"
#include "common/points/point_names.h"
#include "common/raised.h"
#include "common/tool_forms/sketch_vertices.h"
#include "linecraft/resource_ids.h"
#include "linecraft/tools/linked_shapes.h"
#include "ui/controls/controls.h"

namespace linecraft {

using common::Raised;

namespace {

bool IsSame(ISurveyObject* a, ISurveyObject* b) {
  // Two missing points count as the same: TakePoint relies on that for a field that was empty and
  // still is.
  return a && b ? common::IsSameSurveyObject(a, b) : !a && !b;
}

}  // namespace

// ---- the form

std::vector<common::ToolForm::Field> ConstructionPage::FieldsOf(const Construction& construction) {
  std::vector<Field> fields;
  for (const InputSpec& input : construction.spec().inputs) fields.push_back({input.label, input.control});
  return fields;
}

// The base is built first, so it reads the parameter before construction_ takes the pointer over.
// From then on the parameter is null, and spec_ and store_ must be declared after construction_.
ConstructionPage::ConstructionPage(ToolSession* session, std::unique_ptr<const Construction> construction)
    : ToolForm(construction->spec().dialog, FieldsOf(*construction), os::Text(IDS_HELP_FILE)),
      session_(session),
      construction_(std::move(construction)),
      spec_(construction_->spec()),
      store_(session, construction_.get()) {
  for (int i = 0; i < count(); ++i) boxes_.push_back(std::make_unique<Box>());
  store_.Forget();
}

ConstructionPage::~ConstructionPage() {
  // The events capture `this`. Detached before the window goes, the boxes don't answer a lost
  // focus with a Commit on a page that is being taken down.
  for (const auto& box : boxes_) {
    box->number.Detach();
    box->point.Detach();
  }
  Destroy();
}

ui::HWND ConstructionPage::OpenIn(ui::HWND parent) {
  if (!hwnd()) Open(parent);
  return hwnd();
}

bool ConstructionPage::OnInitDialog() {
  for (int i = 0; i < count(); ++i) {
    const common::UnitBox::Events events{
        .entered = [this, i] { Entered(i); }, .typed = [this] { Typed(); }, .left = [this] { Commit(); }};
    if (IsPoint(input(i).kind)) box(i).point.Attach(hwnd(), input(i).control, events);
    if (IsNumber(input(i).kind)) box(i).number.Attach(hwnd(), input(i).control, events);
  }
  for (const ui::HWND control : ui::ChildWindows(hwnd()))
    template_.emplace_back(control, ui::GetRectInParent(control));
  return ToolForm::OnInitDialog();
}

ui::LRESULT ConstructionPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const ui::LRESULT result = ToolForm::OnMessage(message, wParam, lParam);
  if (message == ui::WM_SIZE) Widen();
  return result;
}

// Long names get the room there is.
void ConstructionPage::Widen() {
  constexpr int kMostPercent = 170;
  const int percent = std::clamp(100 * ui::GetClientRect(hwnd()).Width() / LeastSize().cx, 100, kMostPercent);
  // Reckoned from the template and not from where the control is now, else each resizing would
  // stretch it further. With a least width of 300 and a client width of 450, percent is 150 and an
  // edge at 20 goes to 30.
  for (const auto& [control, rect] : template_)
    ui::MoveWindow(control, {rect.left * percent / 100, rect.top, rect.right * percent / 100, rect.bottom});
}

void ConstructionPage::OnCommand(int id, int code) {
  if (id == ui::IDOK) Commit();
  if (id == ui::IDCANCEL && session_->computation) session_->owner->ReadAgain();
  for (int i = 0; i < count(); ++i) {
    if (input(i).control != id) continue;
    const bool isList = input(i).kind == InputKind::kList;
    if (code == (isList ? int{ui::CBN_SETFOCUS} : int{ui::BN_SETFOCUS})) Entered(i);
    if (code != (isList ? int{ui::CBN_SELCHANGE} : int{ui::BN_CLICKED})) continue;
    Choose(i, isList ? static_cast<int>(ui::Choices(Item(id)).SelectedData()) : int{ui::IsChecked(Item(id))});
  }
}

void ConstructionPage::Choose(int index, int choice) {
  if (!session_->computation || session_->readOnly || choice == store_.choice(index)) return;
  // Comes first, since the kind of an input, its faults and the entries of other lists may depend
  // on the choices.
  store_.SetChoice(index, choice);
  if (const int emptied = TellFault(index, Numbers()); emptied >= 0) store_.SetNumber(emptied, {});
  SetFormats();
  Fill();
  // No box holds a choice as typed text: this is how Commit learns that there is something to
  // store.
  chosen_ = index;
  Commit();
}

void ConstructionPage::Entered(int index) {
  if (index != context()) {
    EndPick();
    SetContext(index);
    Draw();  // without what the pointer has shown
  }
  if (input(index).kind == InputKind::kResult) Propose(index);
}

void ConstructionPage::Typed() {
  if (!session_->computation || committing_) return;
  proposed_ = waits_ = false;
  SetTyping(true);
  session_->owner->StateChanged(true);
  const Values values = Gather();
  if (firstLeg_) {  // the second one follows
    const auto& angle = values.numbers[context()];
    leg_ = angle ? std::optional(*firstLeg_ + *angle) : std::nullopt;
  }
  DrawFigures(values);
}

// ---- showing

void ConstructionPage::Show(bool another) {
  EndPick();
  store_.Read();
  ForgetEmptied();
  const auto arc = construction_->Arc(Gather());
  if (another) {
    isNew_ = store_.IsNew();
    SetContext(0);
    drawn_.assign(boxes_.size(), {});
    drawnArc_ = {};
  }
  // After an undo these may be others.
  for (int i = 0; i < std::ssize(drawn_); ++i) {
    if (input(i).kind == InputKind::kResult && store_.point(i)) drawn_[i].Know(nullptr, store_.point(i));
    drawn_[i].PointGone(!store_.point(i));
  }
  const bool hasArc = arc && store_.point(arc->from) && store_.point(arc->to);
  if (hasArc) drawnArc_.Know(store_.point(arc->from), store_.point(arc->to));
  drawnArc_.PointGone(!hasArc);
  // selected_ says that the selected point stands in no step yet. Reading the computation may have
  // dropped it from the store, so it is taken again.
  if (another || selected_) TakeSelected();
  if (!hwnd()) return;
  UnitsChanged();
  Draw();
}

void ConstructionPage::Clear() {
  preview_.Hide();
  store_.Forget();
  ForgetEmptied();
  proposed_ = false;
  chosen_ = -1;
  for (const auto& box : boxes_) {
    box->point.Clear();
    box->number.Fill({});
  }
}

// What can't be read stays as it was typed.
void ConstructionPage::Fill() {
  for (int i = 0; i < count(); ++i) {
    if (IsPoint(input(i).kind) && !box(i).point.typed()) FillPoint(i);
    if (IsNumber(input(i).kind) && !box(i).number.unreadable()) box(i).number.Fill(store_.number(i));
  }
  FillChoices();
}

// A point whose option is off stays in the computation, which takes its place back.
void ConstructionPage::FillPoint(int index) {
  box(index).point.Fill(session_->points(), session_->target(),
                        IsOpen(index) ? store_.point(index) : nullptr);
}

void ConstructionPage::TargetChanged() {
  for (int i = 0; i < count() && session_->computation; ++i) {
    // A proposed name was made for the old target and is withdrawn; what the user typed stays.
    if (input(i).kind == InputKind::kResult && !store_.point(i) && (proposed_ || !box(i).point.typed()))
      FillPoint(i);
  }
  proposed_ = false;
}

void ConstructionPage::FillChoices() {
  for (int i = 0; i < count(); ++i) {
    if (input(i).kind == InputKind::kList) FillList(i);
    if (input(i).kind == InputKind::kOption) ui::Check(Item(input(i).control), store_.choice(i) != 0);
  }
  ReadOnlyChanged();
}

// An open list stays as it is, unless it gets other entries.
void ConstructionPage::FillList(int index) {
  ui::Choices list(Item(input(index).control));
  std::vector<int> offered, shown;
  for (int i = 0; i < std::ssize(input(index).choices); ++i) {
    if (construction_->Offers(index, i, store_.choices())) offered.push_back(i);
  }
  // A row's number isn't the choice's: with entries 0, 1 and 2, of which 1 isn't offered, the
  // second row stands for 2. So the choice is kept as the row's data.
  for (int row = 0; row < list.Count(); ++row) shown.push_back(static_cast<int>(list.Data(row)));
  if (shown != offered) {
    list.Clear();
    for (const int i : offered) list.Add(os::Text(input(index).choices[i]), i);
  }
  list.SelectData(store_.choice(index));
}

void ConstructionPage::UnitsChanged() {
  store_.ReadNumbers();
  SetFormats();
  Fill();
}

void ConstructionPage::SetFormats() {
  const auto formats = session_->editor.As<IUOMSupport>();
  for (int i = 0; i < count(); ++i) {
    com::Ref<IUOMFormat> format;
    if (!IsNumber(input(i).kind)) continue;
    if (formats) formats->GetFormat(UnitOf(input(i).kind), format.Out());
    box(i).number.SetFormat(format);
    box(i).number.SetLeast(input(i).negative ? std::nullopt : std::optional(0.0));
  }
}

// A field that its option has closed is passed over by Tab.
void ConstructionPage::ReadOnlyChanged() {
  for (int i = 0; i < count(); ++i) {
    const bool open = IsOpen(i);
    const ui::HWND control = Item(input(i).control);
    if (!control) continue;
    if (IsPoint(input(i).kind)) {
      box(i).point.SetReadOnly(session_->readOnly || !open);
    } else if (IsNumber(input(i).kind)) {
      box(i).number.SetReadOnly(session_->readOnly || !open);
    } else {
      ui::EnableWindow(control, !session_->readOnly);
    }
    ui::ModifyStyle(control, ui::WS_TABSTOP, ui::FlagIf(open, ui::WS_TABSTOP));
  }
}

bool ConstructionPage::Computed() {
  if (IsStored()) return false;
  Draw();
  return true;
}

// What leads on. Nobody wants to go on from a centre.
std::vector<com::Ref<ISurveyObject>> ConstructionPage::Results() const {
  std::vector<com::Ref<ISurveyObject>> results;
  for (int i = 0; i < count(); ++i) {
    if (input(i).kind == InputKind::kResult && input(i).option < 0 && store_.point(i))
      results.push_back(store_.point(i));
  }
  return results;
}

// ---- taking over what was typed

// What stays unread, stays as it was typed.
bool ConstructionPage::Commit() {
  SetTyping(false);
  if (committing_ || !session_->computation || session_->readOnly) return true;
  // A message box or a moved focus makes fields report that they were left, which leads here
  // again; the raised flag ends that second call at once.
  const Raised committing(&committing_);
  // `changed` names the step, and the last changed input wins. If input 2 takes a length and input
  // 3 refuses its name, the step is stored under input 2, and then the focus is led to 3.
  int changed = std::exchange(chosen_, -1), refused = -1;
  std::u16string unknown;
  for (int i = 0; i < count(); ++i) {
    const Taken taken = IsNumber(input(i).kind)               ? TakeNumber(i)
                        : input(i).kind == InputKind::kPoint  ? TakePoint(i)
                        : input(i).kind == InputKind::kResult ? TakeResult(i, changed < 0)
                                                              : Taken::kNothing;
    if (taken == Taken::kLost) return false;
    if (taken == Taken::kChange) changed = i;
    if (taken == Taken::kRefused) refused = i;
    if (input(i).kind == InputKind::kPoint && box(i).point.typed()) unknown = box(i).point.name();
  }
  session_->TellUnknown(unknown);
  if (changed < 0) {
    if (refused >= 0 || IsStored()) session_->owner->TypedWaits(!IsStored());
    return refused < 0 || CallBack(refused);
  }
  // Without its coordinate in this survey the selected point would leave the computation incomplete.
  if (std::exchange(selected_, false) && !session_->GiveCoordinate(store_.point(0), spec_.texts.name))
    return false;
  if (!store_.Store(changed)) return false;
  Stored();
  return refused < 0 || CallBack(refused);
}

// Who was told that a name or value can't be taken types another one, which is meant for this field.
bool ConstructionPage::CallBack(int refused) {
  // If the focus is outside the form, a click on the map may be under way: Release brings the
  // focus back itself and uses waits_ to stay at this input.
  waits_ = !ui::IsChild(hwnd(), ui::GetFocus());  // for the end of a click
  if (!waits_) ui::FocusControl(Item(input(refused).control));
  return false;
}

void ConstructionPage::Stored() {
  // The step has taken the emptied values out of the computation, so the marks go before IsStored
  // is asked below.
  ForgetEmptied();
  Fill();
  session_->owner->StateChanged(false);
  // Without an offset there is a result, too: not the one that was meant, if it can't be read.
  if (session_->owner->IsValid() && !IsStored()) session_->owner->StateChanged(true);
  Draw();
  UpdateFeature();
  bool isNamed = true;
  // Complete means that each open result has its point; one closed by its option isn't waited for.
  // isNew_ is cleared before the owner is told, so that a later change of the same construction
  // isn't reported as another completion.
  for (int i = 0; i < count(); ++i)
    isNamed = isNamed && (input(i).kind != InputKind::kResult || !IsOpen(i) || store_.point(i));
  if (isNamed && isNew_ && session_->owner->IsValid()) {
    isNew_ = false;
    session_->owner->Completed();
  }
}

// What was there before doesn't enter the next feature.
void ConstructionPage::UpdateFeature() {
  if (!session_->createsFeatures) return;
  const auto arc = construction_->Arc(Gather());
  const com::Ref<IHostEditSketch> sketch = common::FindEditSketch(session_->editor);
  const bool isValid = session_->owner->IsValid();
  // An arc is tied to two points. It is taken out when the computation is no longer valid and the
  // arc leads to none of the points that are still there.
  bool hasLeftArc = !isValid;
  for (int i = 0; i < std::ssize(drawn_); ++i) {
    hasLeftArc = hasLeftArc && !drawnArc_.LeadsTo(store_.point(i));
    if (!isValid || !store_.point(i)) drawn_[i].TakeOut(sketch, store_.point(i));
  }
  if (hasLeftArc) drawnArc_.TakeOut(sketch);
  if (!isValid) return;
  if (arc) {
    const com::Ref<ISurveyObject>&from = store_.point(arc->from), &to = store_.point(arc->to);
    return drawnArc_.PutArc(
        sketch, from, to,
        LinkedArc(common::SurveyPlane(session_->survey()), from, to, arc->centre, arc->clockwise));
  }
  std::vector<DrawnPoint> results;
  for (int i = 0; i < count(); ++i) {
    if (input(i).kind == InputKind::kResult && store_.point(i))
      results.push_back({&drawn_[i], store_.point(i)});
  }
  PutVertices(sketch, results);
}

void ConstructionPage::Empty(int index) {
  if (IsNumber(input(index).kind)) {
    store_.SetNumber(index, {});
    box(index).number.ForgetShown();
  } else {
    store_.SetPoint(index, nullptr);
  }
  if (index == 0) selected_ = false;
  // The store has lost the value, but the computation has it until the next step: the mark makes
  // IsStored say so even if the field is blank.
  box(index).emptied = true;
}

void ConstructionPage::ForgetEmptied() {
  for (const auto& box : boxes_) box->emptied = false;
}

bool ConstructionPage::IsStored(bool besidesResults) const {
  for (int i = 0; i < count(); ++i) {
    const Box& box = *boxes_[i];
    if (besidesResults && input(i).kind == InputKind::kResult) continue;
    // Text in a closed field doesn't count: TakeResult passes over it, and the form would look
    // unstored for as long as the option is off.
    if (IsOpen(i) && (box.emptied || box.number.typed() || box.point.typed())) return false;
  }
  return true;
}

// A proposed name isn't typed.
bool ConstructionPage::KeepsTyped() const {
  return session_->computation && !session_->readOnly && !IsStored(proposed_);
}

ConstructionPage::Taken ConstructionPage::TakeNumber(int index) {
  std::optional<double> value;
  if (!box(index).number.Read(&value)) {
    // The text stays for the user to mend, but the old number mustn't be computed with any longer.
    if (box(index).number.unreadable()) Empty(index);
    return Taken::kNothing;
  }
  std::vector<std::optional<double>> numbers = Numbers();
  // Tried out in a copy: the new number reaches the store only if it goes together with the
  // others.
  numbers[index] = value;
  if (const int emptied = TellFault(index, numbers); emptied >= 0) {
    Empty(emptied);
    return Taken::kRefused;
  }
  store_.SetNumber(index, value);
  return Taken::kChange;
}

std::vector<std::optional<double>> ConstructionPage::Numbers() const {
  std::vector<std::optional<double>> numbers;
  for (int i = 0; i < count(); ++i) numbers.push_back(store_.number(i));
  return numbers;
}

int ConstructionPage::TellFault(int index, const std::vector<std::optional<double>>& numbers) {
  // The result is the input whose number has to go, or -1. Its field is cleared here, but the
  // store is left to the caller: TakeNumber does it with Empty, Choose with SetNumber.
  const Construction::Fault fault = construction_->FindFault(index, numbers, store_.choices());
  if (!fault.text) return -1;
  box(fault.input).number.Fill({});
  ui::MessageBox(hwnd(), os::Text(fault.text), os::Text(IDS_WARNING), ui::MB_OK);
  return fault.input;
}

ConstructionPage::Taken ConstructionPage::TakePoint(int index) {
  common::PointBox& field = box(index).point;
  if (!field.typed()) return Taken::kNothing;
  const com::Ref<ISurveyObject> named = field.Existing();
  // This is no refusal: the point may be made later, so the name stays in the field as typed, and
  // Commit hands it to TellUnknown.
  if (!named && !field.name().empty()) {  // nobody has this name (yet)
    Empty(index);
    return Taken::kNothing;
  }
  field.Forget();
  const bool stays = IsSame(named, store_.point(index)) && !box(index).emptied;
  // The same point again is no change, unless it still lacks a coordinate in this survey: then it
  // goes on, gets one, and a step is stored though the point itself isn't set anew.
  if (stays && (!named || session_->HasCoordinate(named))) {
    FillPoint(index);  // named in full, it would look like a new one
    return Taken::kNothing;
  }
  if (index == 0) selected_ = false;
  if (named) {
    if (IsUsedElsewhere(index, named))
      return Refuse(index, os::Text(spec_.texts.samePoint), spec_.texts.samePointCaption);
    if (!session_->GiveCoordinate(named, spec_.texts.name)) return Taken::kLost;
  }
  if (!stays) store_.SetPoint(index, named);
  return Taken::kChange;
}

// `untouched`: nothing else has been typed. A proposed name alone makes no computation.
ConstructionPage::Taken ConstructionPage::TakeResult(int index, bool untouched) {
  common::PointBox& field = box(index).point;
  if (!field.typed() || !IsOpen(index)) return Taken::kNothing;
  const com::Ref<ISurveyObject> old = store_.point(index);
  com::Ref<ISurveyObject> named = field.Named();
  // The flag is cleared whatever comes of it. A name that was merely proposed in an untouched,
  // empty form is withdrawn, so that looking into the field doesn't make a point.
  if (std::exchange(proposed_, false) && untouched && store_.IsEmpty()) {
    FillPoint(index);
    return Taken::kNothing;
  }
  field.Forget();
  if ((named ? IsSame(named, old) : !old && field.name().empty()) && !box(index).emptied)
    return Taken::kNothing;
  if (named && IsUsedElsewhere(index, named))
    return Refuse(index, os::Text(spec_.texts.samePoint), spec_.texts.samePointCaption);
  if (named && !ToolSession::ReusesPoint()) return Refuse(index);
  if (!named && !field.name().empty()) {
    // Left to the end, when nothing but the making itself can refuse the name any more: a point is
    // created here, and `made` keeps account of it.
    named = field.NewPoint();
    if (!named) return Refuse(index, common::WhyNoPoint(IDS_NO_NEW_POINTS), spec_.texts.name);
    session_->made.push_back(named);
  }
  store_.SetPoint(index, named);
  return Taken::kChange;
}

// The input has no point then: the next step takes the old one out of the computation. The refusal itself
// stores nothing.
ConstructionPage::Taken ConstructionPage::Refuse(int index, std::u16string_view text, int caption) {
  Empty(index);
  FillPoint(index);
  if (!text.empty()) ui::MessageBox(hwnd(), text, os::Text(caption), ui::MB_ICONWARNING);
  return Taken::kRefused;
}

bool ConstructionPage::IsUsedElsewhere(int index, ISurveyObject* point) const {
  // Compares with the store, into which a field's point goes as soon as it is taken. So of two
  // fields given the same name in one Commit, the first gets it and the second is refused.
  for (int i = 0; i < count(); ++i) {
    if (i != index && store_.point(i) && IsSame(store_.point(i), point)) return true;
  }
  return false;
}

// After an undo a name is typed: passing through the form leaves what can be done again.
void ConstructionPage::Propose(int index) {
  common::PointBox& field = box(index).point;
  if (committing_ || !session_->computation || session_->readOnly || !IsOpen(index) || store_.point(index) ||
      field.typed() || session_->CanRedo())
    return;
  if (box(index).emptied) return;  // who goes on without another name hasn't asked for a new point
  const std::u16string name = common::NextPointName(session_->naming, session_->target());
  if (name.empty()) return;
  field.Propose(name);
  // With this flag the name counts as untyped: KeepsTyped ignores it, TargetChanged withdraws it,
  // and TakeResult drops it if it stands alone.
  proposed_ = true;
}

// A new construction goes on from the point that was selected or computed last.
void ConstructionPage::TakeSelected() {
  selected_ = false;
  if (!isNew_ || store_.point(0) || input(0).kind != InputKind::kPoint) return;
  store_.SetPoint(0, session_->SelectedPoint());
  // The point is in the store but in no step: Commit sees to its coordinate with the first change,
  // and nothing is stored for the selection alone.
  selected_ = store_.point(0) != nullptr;
}

}  // namespace linecraft
