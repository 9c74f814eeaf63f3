/*
 * Runs a control that shows a survey object as a line of fields and tells its host what the line
 * denotes. fields_ holds the classes and values and is what counts; text_ only shows it, written
 * as a whole by ShowText or one field at a time by Edit. A change goes to fields_ first, then to
 * found_, then to the text and the caret, and the event that tells of it comes last. found_ keeps
 * the object's ID for the mark and is -1 without feedback. Methods that fire events hold a
 * reference to the control, since a handler may release the last one.
 */
#include "inputkit/ident/survey_object_ident.h"

#include <algorithm>

#include "common/registry_values.h"
#include "common/values/values.h"
#include "inputkit/resource_ids.h"
#include "os/resources.h"
#include "ui/drawing/resource_picture.h"

namespace inputkit {

namespace {

constexpr int kMarkWidth = 14;
constexpr std::size_t kLongestTip = 160;
constexpr int kMarkTool = 1, kFieldTool = 2;
constexpr int kTextId = 5518, kButtonId = 5519;

std::u16string Resource(int id) { return os::Text(id); }

// People have to ask for tips about fields.
bool ExplainsFields() {
  const os::RegistryKey settings(HKEY_CURRENT_USER, u"Software\\Vosk\\Benchwise\\SurveyEditor");
  constexpr std::u16string_view name = u"Use Survey Editor Tool Tips";
  int32_t wanted = 0;
  if (!common::RegReadDWORD(settings, name, 0, &wanted)) common::RegWriteDWORD(settings, name, 0);
  return wanted != 0;
}

}  // namespace

SurveyObjectIdent::~SurveyObjectIdent() {
  // The window goes first: painting needs marks_, and WM_DESTROY still runs CloseList on the
  // members.
  Destroy();
  ui::DestroyImageList(marks_);
}

// ---- what is named

void SurveyObjectIdent::Refresh(bool identify) {
  if (identify) found_ = feedback_ ? fields_.FindObject() : -1;
  ShowText();
}

HRESULT SurveyObjectIdent::AddClass(ISurveyClass* Class, int32_t FieldCount, VARIANT_BOOL UseAliasName,
                                    FieldStyleSettings Style) {
  return com::Guard(
      [&] { return fields_.AddClass(Class, FieldCount, UseAliasName != VARIANT_FALSE, Style); });
}

HRESULT SurveyObjectIdent::SetFieldDef(ISurveyClass* Class, int32_t FieldIdx, FieldTypeSettings FieldType,
                                       int32_t CustomFieldIdx, IValueDomain* Domain,
                                       FieldStyleSettings Style) {
  return com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(fields_.DefineField(Class, FieldIdx, FieldType, CustomFieldIdx, Domain, Style));
    // Only the chosen class is on the line; a definition for another one changes neither the text
    // nor what is found.
    if (com::SameObject(Class, fields_.chosen())) Refresh(true);
    return S_OK;
  });
}

HRESULT SurveyObjectIdent::InitByClass(ISurveyClass* Class) {
  const com::Ref<ISurveyObjectIdent> keep(this);
  RETURN_IF_FAILED(com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(fields_.ChooseClass(Class));
    CloseList();
    Refresh(true);
    // After Refresh, since it selects within the text that was just written.
    ReturnCaret();
    return S_OK;
  }));
  FireNumber<IdentSink>(DISPID_ISurveyObjectIdentEvents_ClassSelectionChanged);
  return S_OK;
}

// The object needs no search: it is at hand.
HRESULT SurveyObjectIdent::ShowObject(ISurveyObject* object) {
  return com::Guard([&]() -> HRESULT {
    com::Ref<ISurveyClass> surveyClass;
    RETURN_IF_FAILED(object->get_SurveyClass(surveyClass.Out()));
    if (!fields_.HasClass(surveyClass)) return E_INVALIDARG;  // the line still names the one before
    CloseList();
    // The result is returned only when found_ and the text have followed, so the line shows what
    // fields_ holds even after a failure.
    const HRESULT result = fields_.ChooseObject(object);
    found_ = -1;
    if (SUCCEEDED(result) && feedback_ && !fields_.HasError()) object->get_ID(&found_);
    ShowText();
    ReturnCaret();
    return result;
  });
}

HRESULT SurveyObjectIdent::InitByObject(ISurveyObject* Object) {
  if (!Object) return E_INVALIDARG;
  const com::Ref<ISurveyObjectIdent> keep(this);
  RETURN_IF_FAILED(ShowObject(Object));
  FireNumber<IdentSink>(DISPID_ISurveyObjectIdentEvents_ClassSelectionChanged);
  return S_OK;
}

// Reads the object's values anew. A line that names no object keeps what was typed, and no event
// tells of a change, as the object is the same.
HRESULT SurveyObjectIdent::RefreshText() {
  com::Ref<ISurveyObject> object;
  RETURN_IF_FAILED(get_IdentObject(object.Out()));
  return object ? ShowObject(object) : S_OK;
}

HRESULT SurveyObjectIdent::Clear() {
  const com::Ref<ISurveyObjectIdent> keep(this);
  CloseList();
  // Noted while the line still has fields; ReturnCaret enters the same number in the next line. An
  // empty line gives kNoField and leaves an earlier note alone, so a second call in a row doesn't
  // lose it. CloseList comes before because it may end the focus, and then there is no place to
  // return to.
  if (const int field = text_.CaretField(); focused_ && field != kNoField) left_ = field;
  fields_.Clear();
  found_ = -1;
  ShowText();
  FireNumber<IdentSink>(DISPID_ISurveyObjectIdentEvents_ClassSelectionChanged);
  return S_OK;
}

// Cleared and filled anew while a person is in one of its fields: what he types next replaces that.
void SurveyObjectIdent::ReturnCaret() {
  // Emptied as it is read: one Clear brings the caret back once.
  if (const int field = std::exchange(left_, kNoField); field != kNoField) text_.Enter(field);
}

HRESULT SurveyObjectIdent::GetSelectedClass(ISurveyClass** Class, int32_t* FieldCount) {
  if (!Class || !FieldCount) return E_POINTER;
  *FieldCount = static_cast<int32_t>(fields_.values().size());
  return com::Ref(fields_.chosen()).CopyTo(Class);
}

HRESULT SurveyObjectIdent::GetFieldDef(int32_t FieldIdx, FieldTypeSettings* FieldType,
                                       int32_t* CustomFieldIdx, IValueDomain** Domain) {
  if (!FieldType || !CustomFieldIdx || !Domain) return E_POINTER;
  IdentFields::Definition definition;
  if (fields_.chosen()) {
    if (!IsField(FieldIdx)) return E_INVALIDARG;
    definition = fields_.definitions()[FieldIdx];
  }
  *FieldType = definition.type;
  *CustomFieldIdx = definition.customIndex;
  // A domain not marked as given is kept back. This resets the copy; the field keeps its own.
  if (!definition.domainGiven) definition.domain.Reset();
  return definition.domain.CopyTo(Domain);
}

// What is proposed where a person is about to type gets typed over.
HRESULT SurveyObjectIdent::put_FieldData(int32_t FieldIdx, VARIANT FieldData) {
  if (!IsField(FieldIdx)) return E_INVALIDARG;
  const com::Ref<ISurveyObjectIdent> keep(this);
  RETURN_IF_FAILED(com::Guard([&]() -> HRESULT {
    const int field = text_.CaretField();
    // ShowText drops the selection when the text changes, so it is noted here and made again for
    // the new length.
    const bool entered = focused_ && text_.IsEntered(field);
    RETURN_IF_FAILED(fields_.PutValue(FieldIdx, FieldData));
    Refresh(true);
    if (entered) text_.Enter(field);
    return S_OK;
  }));
  FireNumber<IdentSink>(DISPID_ISurveyObjectIdentEvents_FieldChanged, FieldIdx);
  return S_OK;
}

HRESULT SurveyObjectIdent::get_FieldData(int32_t FieldIdx, VARIANT* FieldData) {
  if (!FieldData) return E_POINTER;
  if (!IsField(FieldIdx)) return E_INVALIDARG;
  return fields_.values()[FieldIdx].code.CopyTo(FieldData);
}

HRESULT SurveyObjectIdent::get_FieldText(int32_t FieldIdx, BSTR* FieldText) {
  if (!FieldText) return E_POINTER;
  if (!IsField(FieldIdx)) return E_INVALIDARG;
  return com::CopyText(fields_.values()[FieldIdx].text, FieldText);
}

HRESULT SurveyObjectIdent::get_FieldTextValid(int32_t FieldIdx, VARIANT_BOOL* FieldTextValid) {
  if (!FieldTextValid) return E_POINTER;
  if (!IsField(FieldIdx)) return E_INVALIDARG;
  const auto place = static_cast<std::size_t>(FieldIdx);
  const IdentFields::Value& value = fields_.values()[place];
  // Two things make it invalid: text that denotes no value, and no value where the field needs
  // one.
  return Get(!value.wrong && (!value.code.IsNull() || fields_.definitions()[place].nullable), FieldTextValid);
}

IdentStateSettings SurveyObjectIdent::State(int32_t found) const {
  return !fields_.chosen() || fields_.HasError() ? issError : found >= 0 ? issExisting : issNew;
}

HRESULT SurveyObjectIdent::get_IdentState(IdentStateSettings* IdentState) {
  return com::Guard([&] { return Get(State(Identify()), IdentState); });
}

HRESULT SurveyObjectIdent::get_IdentObjectID(int32_t* IdentObjectID) {
  return com::Guard([&] { return Get(Identify(), IdentObjectID); });
}

HRESULT SurveyObjectIdent::get_IdentObject(ISurveyObject** IdentObject) {
  if (!IdentObject) return E_POINTER;
  *IdentObject = nullptr;
  return com::Guard([&]() -> HRESULT {
    const int32_t id = Identify();
    // No object is no failure: the caller gets S_OK and null, which RefreshText relies on.
    return id < 0 ? S_OK : fields_.chosen()->GetSurveyObject(id, IdentObject);
  });
}

HRESULT SurveyObjectIdent::get_Text(VARIANT_BOOL IncludeHiddenFields, BSTR* Text) {
  if (!Text) return E_POINTER;
  *Text = nullptr;
  if (!fields_.chosen()) return S_OK;
  return com::Guard([&] {
    // A copy, so hidden fields are shown in this text alone and the line stays as it is.
    std::vector<IdentLine::Field> all = Line().fields();
    for (IdentLine::Field& field : all) field.shown = field.shown || IncludeHiddenFields;
    return com::CopyText(IdentLine(std::move(all), separatorText_).Text(), Text);
  });
}

// ---- typing

IdentLine SurveyObjectIdent::Line() const {
  std::vector<IdentLine::Field> fields;
  if (fields_.chosen()) {
    // Up to and including size(): 0 is the class's name, and value i - 1 is field i. Hidden fields
    // stay in, marked, so the numbers match those of fields_.
    for (int i = 0; i <= std::ssize(fields_.values()); ++i)
      fields.push_back({fields_.TextOf(i), fields_.StyleOf(i) != fsHidden});
  }
  return IdentLine(std::move(fields), Separator());
}

std::u16string SurveyObjectIdent::Separator() const {
  // Never empty: with no character between them, the end of one field would be the start of the
  // next, and FieldAt could not tell them apart.
  return separatorStyle_ == ssText && !separatorText_.empty() ? separatorText_ : std::u16string(u" ");
}

bool SurveyObjectIdent::MayEdit(int field) const {
  return enabled_ && !locked_ && fields_.StyleOf(field) == fsEdit;
}

// One field is replaced, and what was added to the typed text is selected: the next key takes its place.
void SurveyObjectIdent::Edit(EditKey key, char16_t character) {
  const com::Ref<ISurveyObjectIdent> keep(this);
  const int field = text_.CaretField();
  const FieldRange range = Line().RangeOf(field);
  const ui::EditText& content = text_.Content();
  // RangeOf gives -1 for what isn't shown; 0 keeps the cast from wrapping until the range is
  // tested below.
  const auto start = static_cast<std::size_t>(std::max(range.start, 0));
  const auto end = static_cast<std::size_t>(std::max(range.end, 0));
  if (!range || !MayEdit(field) || content.SelectionStart() < start || content.SelectionEnd() > end) return;
  const std::u16string former = fields_.TextOf(field);
  FieldEdit edit;
  std::u16string text;
  bool changed = false;
  if (!EditField(former, content.SelectionStart() - start, content.SelectionEnd() - start, key, character,
                 &edit))
    return;
  const HRESULT result = com::Guard([&] {
    return field == 0 ? fields_.TypeClass(edit, &text, &changed)
                      : fields_.Type(field - 1, edit, autoExpand_, &text, &changed);
  });
  // S_FALSE ends here too: the text can't stand in the field, and the line stays as it was.
  if (result != S_OK) return;
  const bool classChanged = changed && field == 0;
  if (changed) found_ = feedback_ ? fields_.FindObject() : -1;
  if (classChanged) {
    ShowText();
  } else {
    text_.Replace(start, end, text, ColorsOf(field));
    ui::InvalidateRect(hwnd());
  }
  // Say P is typed into an empty field at 6 and completed to P12: before has 1 character, so the
  // caret is 7 and the anchor 7 + 3 - 1 - 0 = 9. "12" is selected, and the next character replaces
  // it. Without completion both are the same place.
  const std::size_t caret = start + edit.before.size();
  text_.Select(caret + text.size() - edit.before.size() - edit.after.size(), caret);
  if (classChanged) FireNumber<IdentSink>(DISPID_ISurveyObjectIdentEvents_ClassSelectionChanged);
  // Hosts count fields from 0 without the class's name, hence the 1 less.
  if (changed && field > 0) FireNumber<IdentSink>(DISPID_ISurveyObjectIdentEvents_FieldChanged, field - 1);
}

HRESULT SurveyObjectIdent::TranslateAccelerator(const ui::Msg* msg) {
  // S_FALSE leaves the key to the caller, so that Tab can go on to another control from the last
  // shown field, and backwards from the first.
  if (!msg || msg->message != ui::WM_KEYDOWN || msg->wParam != ui::VK_TAB || msg->hwnd != text_.hwnd() ||
      !tabNavigation_ || ui::IsKeyDown(ui::VK_CONTROL))
    return S_FALSE;
  const int next = Line().NextField(text_.CaretField(), ui::IsKeyDown(ui::VK_SHIFT));
  return next != kNoField && text_.Enter(next) ? S_OK : S_FALSE;
}

// Who comes backwards begins at the end. What can't be edited is passed over, and so is a survey that is
// chosen already, with or without a prefix: people type the object's own name.
int SurveyObjectIdent::EntryField() const {
  const IdentLine line = Line();
  // 0 is hidden, 1 locked, 2 a survey that has a value, 3 open for typing. With a locked class
  // name, an editable survey already chosen and an editable name the ranks are 1, 2, 3, and typing
  // begins at field 2. Of equal ranks the first met wins.
  const auto rank = [&](int field) {
    if (!line.RangeOf(field)) return 0;
    if (!MayEdit(field)) return 1;
    const bool isSurvey = field > 0 && fields_.definitions()[field - 1].type == ftSurveyID;
    return isSurvey && !fields_.values()[field - 1].code.IsNull() ? 2 : 3;
  };
  const bool backwards = tabNavigation_ && ui::IsKeyDown(ui::VK_SHIFT);
  const int count = static_cast<int>(line.fields().size());
  int entered = kNoField, best = 0;
  for (int i = 0; i < count; ++i) {
    const int field = backwards ? count - 1 - i : i;
    if (rank(field) <= best) continue;
    best = rank(field);
    entered = field;
  }
  return entered;
}

void SurveyObjectIdent::FocusChanged(bool gained, ui::HWND other) {
  const com::Ref<ISurveyObjectIdent> keep(this);
  if (gained) {
    // Coming back from the list or the button, the focus had never left by this count; the caret
    // stays and no event is sent.
    if (std::exchange(focused_, true)) return;
    const int entered = EntryField();
    if (entered != kNoField) text_.Enter(entered);
    FireNumber<IdentSink>(DISPID_ISurveyObjectIdentEvents_EnterFocus);
  } else if (!Holds(other) && !(IsListOpen() && ui::GetTopLevel(other) == browser_->hwnd())) {
    focused_ = false;
    left_ = kNoField;
    FireNumber<IdentSink>(DISPID_ISurveyObjectIdentEvents_KillFocus);
  }
}

// ---- the list of objects

bool SurveyObjectIdent::Browse() {
  if (!miniBrowser_) return false;
  const com::Ref<ISurveyObjectIdent> keep(this);
  ui::SetFocus(text_.hwnd());
  // Asked after SetFocus, because a handler of EnterFocus may have locked or destroyed the
  // control. True all the same: the key counts as used.
  if (!enabled_ || locked_ || !text_.hwnd()) return true;
  if (!browser_)
    browser_ = std::make_unique<BrowseWindow>([this](ISurveyObject* object) { TakeListed(object); });
  const ui::Rect own = ui::GetWindowRect(hwnd());
  browser_->Show({.owner = hwnd(),
                  .font = font_,
                  .place = own.Offset(0, own.Height()),
                  .visibleItems = visibleListItems_,
                  .mostItems = maxListItems_,
                  .fields = fields_});
  if (button_) ui::InvalidateRect(button_->hwnd());
  return true;
}

// The list belongs to the line: the focus has left when it is in neither.
void SurveyObjectIdent::CloseList() {
  if (!IsListOpen()) return;
  browser_->Destroy();
  if (button_) ui::InvalidateRect(button_->hwnd());
  // Asked after Destroy: while the list is open, FocusChanged counts it as part of the control.
  if (focused_ && hwnd() && !Holds(ui::GetFocus())) FocusChanged(false, ui::GetFocus());
}

// As if it had been typed.
void SurveyObjectIdent::TakeListed(ISurveyObject* object) {
  const com::Ref<ISurveyObjectIdent> keep(this);
  const com::Ref<ISurveyClass> formerClass(fields_.chosen());
  // Copies, since ShowObject overwrites fields_ and sends no event for them; which ones are due is
  // found by comparing.
  const std::vector<IdentFields::Value> former = fields_.values();
  CloseList();
  if (FAILED(ShowObject(object))) return;
  text_.MoveTo(static_cast<int>(text_.Content().Length()));
  // Again a copy: a handler may change fields_ while the loop runs.
  const std::vector<IdentFields::Value> taken = fields_.values();
  if (!com::SameObject(formerClass, fields_.chosen()))
    FireNumber<IdentSink>(DISPID_ISurveyObjectIdentEvents_ClassSelectionChanged);
  for (std::size_t i = 0; i < taken.size(); ++i) {
    // Fields are compared by their place, across classes too. One is left out only if text and
    // code are both the same; one beyond the former count gets its event in any case.
    if (i < former.size() && taken[i].text == former[i].text &&
        common::SameValue(taken[i].code, former[i].code))
      continue;
    FireNumber<IdentSink>(DISPID_ISurveyObjectIdentEvents_FieldChanged, static_cast<int32_t>(i));
  }
}

// ---- its window

bool SurveyObjectIdent::CreateParts() {
  if (!marks_) {
    const ui::HBITMAP strip = ui::LoadBitmap(IDB_IDENT_STATES);
    marks_ = ui::CreateImageList(strip, kMarkWidth);
    ui::DeleteObject(strip);
  }
  // Read-only towards the system's own editing: text gets in through ShowText and Edit.
  if (!text_.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_CLIPSIBLINGS | ui::ES_AUTOHSCROLL |
                              ui::ES_READONLY,
                     .parent = hwnd(),
                     .id = kTextId,
                     .classStyle = ui::CS_DBLCLKS | ui::CS_HREDRAW | ui::CS_VREDRAW}))
    return false;
  ui::SendMessage(text_.hwnd(), ui::WM_SETFONT, font());
  tip_.Add(hwnd(), kMarkTool, {}, [this] { return MarkTip(); });
  // The setting is read here only, so a change shows with the next window.
  if (ExplainsFields()) tip_.Add(text_.hwnd(), kFieldTool, {}, [this] { return FieldTip(hovered_); });
  tip_.Activate(toolTip_);
  PlaceParts();
  ShowText();
  return true;
}

void SurveyObjectIdent::PlaceParts() {
  if (!hwnd()) return;
  if (!miniBrowser_) {
    button_.reset();
  } else if (!button_) {
    button_ = std::make_unique<BrowseButton>(
        [this] {
          return BrowseButton::Look{enabled_ && !locked_, IsListOpen(), appearance_, border_};
        },
        [this] {
          if (IsListOpen()) {
            CloseList();
          } else {
            Browse();
          }
        });
    button_->Create({.style = ui::WS_CHILD | ui::WS_VISIBLE, .parent = hwnd(), .id = kButtonId});
  }
  const ui::Rect client = ui::GetClientRect(hwnd());
  // With a mark the text begins at 14, else at 0, and then the tip's rectangle for the mark has no
  // width.
  const int left = feedback_ ? kMarkWidth : 0, right = client.right - (button_ ? BrowseButton::Width() : 0);
  ui::MoveWindow(text_.hwnd(), {left, 0, right, client.bottom});
  if (button_) ui::MoveWindow(button_->hwnd(), {right, 0, client.right, client.bottom});
  tip_.SetRect(hwnd(), kMarkTool, {0, 0, left, client.bottom});
  tip_.SetRect(text_.hwnd(), kFieldTool, ui::GetClientRect(text_.hwnd()));
  ui::InvalidateRect(hwnd());
}

void SurveyObjectIdent::PaintMark() {
  // Comes before the early return: painting has to be begun and ended, or Windows sends WM_PAINT
  // again and again.
  ui::PaintDC dc(hwnd());
  ui::Canvas canvas(dc);
  const ui::Rect client = ui::GetClientRect(hwnd());
  canvas.Fill(client, ui::GetSysColor(ui::COLOR_BTNFACE));
  if (!feedback_ || !fields_.HasClasses()) return;
  const ui::Size size = ui::GetImageSize(marks_);
  // The state is the picture's number, so the strip has to follow the order of IdentStateSettings.
  ui::DrawImage(dc, {0, (client.bottom - size.cy) / 2}, marks_, State(found_),
                enabled_ && !locked_ ? ui::DP_NORMAL : ui::DP_DISABLED);
}

void SurveyObjectIdent::EnabledChanged() {
  if (!enabled_ || locked_) CloseList();
  ShowText();
  AppearanceChanged();
}

void SurveyObjectIdent::AppearanceChanged() {
  if (button_) ui::InvalidateRect(button_->hwnd());
}

void SurveyObjectIdent::FontChanged() {
  if (hwnd()) ui::SendMessage(text_.hwnd(), ui::WM_SETFONT, cellFont_ ? cellFont_ : font(), 1);
}

ui::TextColors SurveyObjectIdent::ColorsOf(int field) const {
  // The first match counts: grey while disabled, plain without colouring, black where nothing can
  // be edited, and only then the colour for a wrong value.
  if (!enabled_) return {.text = ui::GetSysColor(ui::COLOR_GRAYTEXT)};
  if (!syntaxColoring_) return {};
  if (locked_ || fields_.StyleOf(field) != fsEdit) return {.text = ui::Rgb(0, 0, 0)};
  const bool wrong = field > 0 && fields_.values()[field - 1].wrong;
  return wrong ? ui::TextColors{.text = errorColor_} : ui::TextColors{};
}

void SurveyObjectIdent::ShowText() {
  if (!text_.hwnd()) return;
  const IdentLine line = Line();
  const std::size_t caret = text_.Content().Caret();
  // The selection outlives a change of colours only. With other text the anchor joins the caret,
  // and both are cut to the new length below.
  const std::size_t anchor = text_.Content().Text() == line.Text() ? text_.Content().Anchor() : caret;
  ui::SetWindowText(text_.hwnd(), u"");
  text_.marksGaps = separatorStyle_ == ssTick;
  text_.SetBackground(ui::GetSysColor(locked_ ? ui::COLOR_BTNFACE : ui::COLOR_WINDOW));
  for (int i = 0; i < std::ssize(line.fields()); ++i) {
    const FieldRange range = line.RangeOf(i);
    if (!range) continue;
    // The first shown field starts at 0; a later one starts at 1 or more even behind an empty
    // field, as a separator is never empty.
    if (range.start > 0) text_.Append(Separator(), ColorsOf(kNoField));
    text_.Append(line.fields()[i].text, ColorsOf(i));
  }
  text_.Select(std::min(anchor, text_.Content().Length()), std::min(caret, text_.Content().Length()));
  ui::InvalidateRect(hwnd());
}

ui::LRESULT SurveyObjectIdent::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const com::Ref<ISurveyObjectIdent> keep(this);
  switch (message) {
    case ui::WM_CREATE:
      // -1 makes the creation of the window fail.
      return CreateParts() ? 0 : -1;
    case ui::WM_SIZE:
      PlaceParts();
      return 0;
    case ui::WM_PAINT:
      PaintMark();
      return 0;
    case ui::WM_SETFONT:
      cellFont_ = static_cast<ui::HFONT>(wParam);
      FontChanged();
      return 0;
    case BrowseWindow::kLeft:
      CloseList();
      return 0;
    case ui::WM_DESTROY:
      CloseList();
      return Next(message, wParam, lParam);
    case ui::WM_LBUTTONDOWN:  // on the mark
    case ui::WM_SETFOCUS:
      ui::SetFocus(text_.hwnd());
      return 0;
    default:
      return Next(message, wParam, lParam);
  }
}

// ---- tips

std::u16string SurveyObjectIdent::MarkTip() const {
  if (!fields_.HasClasses()) return Resource(IDS_NO_CLASSES);
  const IdentStateSettings state = State(found_);
  return Resource(state == issNew        ? IDS_NEW_OBJECT
                  : state == issExisting ? IDS_EXISTING_OBJECT
                                         : IDS_SYNTAX_ERROR);
}

void SurveyObjectIdent::Hover(int field) {
  // Comes with each mouse move; only another field takes the old tip away.
  if (std::exchange(hovered_, field) != field) tip_.Hide();
}

// What the field is, and what may stand in it.
std::u16string SurveyObjectIdent::FieldTip(int field) const {
  std::u16string tip;
  // `first` lives in the lambda: the first value brings the heading, later ones a comma. With 155
  // characters so far, comma included, a value of 8 would make 163, more than 160; it becomes
  // "..." and the list ends.
  auto add = [&, first = true](std::u16string_view value) mutable {  // false: no more values fit
    tip += std::exchange(first, false) ? u". " + Resource(IDS_VALID_VALUES) + u": " : u", ";
    const bool fits = tip.size() + value.size() <= kLongestTip;
    tip += fits ? value : u"...";
    return fits;
  };
  if (field == 0) {
    tip = Resource(IDS_CLASS_NAME);
    for (const auto& [code, name] : fields_.classNames()) {
      if (!add(name)) break;
    }
    return tip;
  }
  if (!IsField(field - 1)) return tip;
  const IdentFields::Definition& definition = fields_.definitions()[field - 1];
  com::String text;
  tip = definition.alias;
  if (const auto list = definition.domain.As<IListValueDomain>()) {
    com::Variant code;
    // The domain keeps its place between calls, so each tip starts anew. The loop ends at a null
    // code, a failure, or when add says no.
    list->Reset();
    while (list->Next(code.Out(), text.Out()) == S_OK && !code.IsNull() && add(text)) continue;
    return tip;
  }
  tip +=
      u". " + Resource(IDS_TYPE) + u": " + Resource(definition.varType == VT_BSTR ? IDS_TEXT : IDS_NUMERIC);
  if (definition.domain && SUCCEEDED(definition.domain->FormatTip(text.Out())) && !text.empty())
    tip += u": " + text.str();
  return tip;
}

}  // namespace inputkit
