#include "markcraft/point_tool/general_page.h"

#include "com/errors.h"
#include "com/module.h"
#include "common/message_box.h"
#include "common/points/point_classes.h"
#include "common/tool_forms/object_edit.h"
#include "common/values.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"
#include "ui/dialogs/hosted_control.h"

namespace markcraft {

namespace {

class Flag {
 public:
  explicit Flag(bool* flag) : flag_(flag), before_(std::exchange(*flag, true)) {}
  ~Flag() { *flag_ = before_; }
  Flag(const Flag&) = delete;
  Flag& operator=(const Flag&) = delete;

 private:
  bool* flag_;
  bool before_;
};

std::u16string TextOf(int id) { return std::u16string(os::ModuleResources().String(id)); }

com::Variant VariantOf(std::optional<double> number) {
  return number ? com::Variant(*number) : com::Variant::Null();
}

// All that a point without a row holds: one that was refused can't be stored any more.
std::vector<com::Variant> ValuesOf(const ActivePoint& point) {
  std::vector<com::Variant> values;
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  const auto schema = com::Query<ISchema>(point.surveyClass());
  if (schema && SUCCEEDED(schema->get_Fields(fields.Out())) && fields) fields->get_FieldCount(&count);
  for (int32_t i = 0; i < count; ++i) point.object()->get_Value(i, values.emplace_back().Out());
  return values;
}

}  // namespace

GeneralPage::GeneralPage(PointSession* session)
    : ToolForm(IDD_POINT_GENERAL,
               {{IDC_NAME_LABEL, IDC_NAME},
                {IDC_EASTING_LABEL, IDC_EASTING},
                {IDC_NORTHING_LABEL, IDC_NORTHING},
                {IDC_ELEVATION_LABEL, IDC_ELEVATION}},
               TextOf(IDS_HELP_FILE)),
      session_(session) {}

GeneralPage::~GeneralPage() {
  nameEvents_.Disconnect();
  for (Box& box : boxes_) box.events.Disconnect();
  Destroy();
}

bool GeneralPage::OnInitDialog() {
  ToolForm::OnInitDialog();
  name_ = ui::GetDlgControl<ISurveyObjectIdent>(hwnd(), IDC_NAME);
  nameEvents_.Connect(name_, [this](int32_t event, auto&&...) { OnNameEvent(event); });
  for (const auto& [field, id] :
       {std::pair(kEasting, IDC_EASTING), {kNorthing, IDC_NORTHING}, {kHeight, IDC_ELEVATION}}) {
    box(field).control = ui::GetDlgControl<IUOMControl>(hwnd(), id);
    box(field).events.Connect(box(field).control,
                              [this, field = field](int32_t event, auto&&...) { OnBoxEvent(field, event); });
  }
  return true;
}

// ---- showing

void GeneralPage::Start() {
  if (!hwnd()) return;
  Clear();
  UnitsChanged();
  const bool byPlace = session_->point.IsNew() && session_->CompletesPoints();
  if (session_->point.IsNew()) SetContext(byPlace ? kEasting : kName);
  Show();
}

void GeneralPage::Clear() {
  if (!hwnd()) return;
  const Flag filling(&filling_);
  if (name_) name_->Clear();
  for (Box& box : boxes_) {
    if (box.control) box.control->Clear();
    box.typed = box.unreadable = false;
    box.shown.clear();
  }
  nameTyped_ = fresh_ = refused_ = false;
}

void GeneralPage::UnitsChanged() {
  const Flag filling(&filling_);
  for (const Field field : {kEasting, kNorthing, kHeight}) {
    const int32_t kind = field == kHeight ? int32_t{voskSurveyUOMHeight} : session_->point.planarKind();
    const com::Ref<IUOMFormat> format = session_->FormatOf(kind);
    if (!format || !box(field).control) continue;
    box(field).control->putref_Format(format);
    com::String text;
    if (!box(field).typed && SUCCEEDED(box(field).control->get_Text(text.Out()))) box(field).shown = text.str();
  }
}

void GeneralPage::Show() {
  if (!hwnd() || !session_->point) return;
  if (std::exchange(refused_, false)) return;  // the editor tells that the operation was taken back
  fresh_ = false;
  FillName();
  const Position position = session_->point.position();
  for (const auto& [field, value] : {std::pair(kEasting, position.easting),
                                     {kNorthing, position.northing},
                                     {kHeight, position.height}}) {
    box(field).unreadable = false;
    FillBox(field, value);
  }
  ApplyReadOnly();
}

void GeneralPage::FillName() {
  const Flag filling(&filling_);
  ISurveyClass* const points = session_->point.surveyClass();
  nameTyped_ = false;
  if (!name_ || !points) return;
  name_->Clear();
  name_->AddClass(points, 2, VARIANT_FALSE, fsHidden);
  name_->SetFieldDef(points, 0, ftSurveyID, -1, nullptr, fsLocked);
  name_->SetFieldDef(points, 1, ftCustom, voskSurveyKVPointName, nullptr, fsEdit);
  name_->InitByObject(session_->point.object());
}

// A number that nobody has typed over isn't written again: that would undo what a person has marked.
void GeneralPage::FillBox(Field field, std::optional<double> value) {
  const Flag filling(&filling_);
  Box& box = this->box(field);
  if (!box.control) return;
  const bool isHeight = field == kHeight;
  com::Variant number = VariantOf(value), before;
  com::String text;
  if (value) {
    session_->units.ConvertToUIUnit(isHeight ? session_->point.heightUnit() : session_->point.planarUnit(),
                                    isHeight ? int32_t{voskSurveyUOMHeight} : session_->point.planarKind(),
                                    &number);
  }
  const bool known = !std::exchange(box.typed, false) && SUCCEEDED(box.control->get_Value(before.Out()));
  if (!known || NumberIn(before) != NumberIn(number)) {
    if (value) {
      box.control->put_Value(number);
    } else {
      box.control->put_Text(nullptr);
    }
  }
  box.control->get_Text(text.Out());
  box.shown = text.str();
}

void GeneralPage::ApplyReadOnly() {
  if (!hwnd()) return;
  const Flag filling(&filling_);
  const VARIANT_BOOL all = session_->readOnly ? VARIANT_TRUE : VARIANT_FALSE;
  const VARIANT_BOOL position = session_->readOnly || !session_->point.IsEditable() ? VARIANT_TRUE : VARIANT_FALSE;
  if (name_) name_->put_ReadOnly(all);
  for (Box& box : boxes_) {
    if (box.control) box.control->put_ReadOnly(position);
  }
}

// ---- what the user does

void GeneralPage::Typed() {
  fresh_ = true;
  session_->owner->StateChanged(voskSurveyObjectDataOutOfDate);
}

void GeneralPage::OnNameEvent(int32_t event) {
  if (filling_) return;
  if (event == DISPID_ISurveyObjectIdentEvents_EnterFocus) SetContext(kName);
  if (event == DISPID_ISurveyObjectIdentEvents_KillFocus) Commit();
  if (event != DISPID_ISurveyObjectIdentEvents_FieldChanged) return;
  nameTyped_ = true;
  Typed();
}

void GeneralPage::OnBoxEvent(Field field, int32_t event) {
  if (filling_) return;
  if (event == DISPID_IUOMControlEvents_EnterFocus) SetContext(field);
  if (event == DISPID_IUOMControlEvents_KillFocus) Commit();
  if (event != DISPID_IUOMControlEvents_ValueChanged) return;
  box(field).typed = true;
  Typed();
}

// Enter stores what was typed, Escape takes it back.
void GeneralPage::OnCommand(int id, int) {
  if (id == ui::IDOK) Commit();
  if (id == ui::IDCANCEL) session_->owner->ReadPoint();
}

bool GeneralPage::TakesPlace() const {
  return !session_->readOnly && (context() == kEasting || context() == kNorthing) &&
         session_->point.IsEditable() && !session_->hadPosition;
}

bool GeneralPage::TakePlace(IHostPoint* place) {
  com::Ref<IHostSpatialReference> reference;
  double x = 0, y = 0;
  if (!TakesPlace() || !place) return false;
  session_->point.edited()->get_SpatialReference(reference.Out());
  if (FAILED(place->Project(reference)) || FAILED(place->QueryCoords(&x, &y))) return false;
  FillBox(kEasting, x);
  FillBox(kNorthing, y);
  box(kEasting).typed = box(kNorthing).typed = fresh_ = true;
  box(kEasting).shown.clear();
  box(kNorthing).shown.clear();
  if (!Commit()) return true;
  SetContext(kHeight);
  FocusContext();
  return true;
}

// ---- storing

// The same text as before is nothing new: storing it would put everything that was computed from the point out
// of date.
bool GeneralPage::ReadBox(Field field, std::optional<double>* value) {
  Box& box = this->box(field);
  com::String text;
  com::Variant number;
  if (!box.typed || !box.control) return false;
  box.unreadable = false;
  if (SUCCEEDED(box.control->get_Text(text.Out())) && text == box.shown) return box.typed = false;
  if (FAILED(box.control->get_Value(number.Out()))) {
    box.unreadable = true;
    return false;
  }
  if (NumberIn(number)) {
    const bool isHeight = field == kHeight;
    session_->units.ConvertToUIUnit(isHeight ? session_->point.heightUnit() : session_->point.planarUnit(),
                                    isHeight ? int32_t{voskSurveyUOMHeight} : session_->point.planarKind(),
                                    &number, true);
  }
  *value = NumberIn(number);
  return true;
}

PointForm GeneralPage::ReadForm(com::String* name) {
  const ActivePoint& point = session_->point;
  PointForm form{.isNew = point.IsNew(), .hasCoordinate = point.hasCoordinate(), .position = point.position()};
  com::String stored;
  point.point()->get_Name(stored.Out());
  *name = stored;
  if (nameTyped_ && name_) name_->get_FieldText(1, name->Out());
  form.nameTyped = !(*name == stored);
  form.nameUsable = point.IsUsableName(*name);
  const bool easting = ReadBox(kEasting, &form.position.easting);
  const bool northing = ReadBox(kNorthing, &form.position.northing);
  const bool height = ReadBox(kHeight, &form.position.height);
  form.positionTyped = easting || northing || height;
  for (const Box& box : boxes_) form.unreadable = form.unreadable || box.unreadable;
  return form;
}

bool GeneralPage::Commit() {
  if (committing_ || !fresh_ || session_->readOnly || !session_->point) return true;
  const Flag committing(&committing_);
  fresh_ = false;
  com::String name;
  const PointForm form = ReadForm(&name);
  int text = IDS_STORE_POINT;
  if (form.positionTyped) {
    for (const auto& [field, id] : {std::pair(kEasting, IDS_STORE_EASTING),
                                    {kNorthing, IDS_STORE_NORTHING},
                                    {kHeight, IDS_STORE_ELEVATION}}) {
      if (box(field).typed && !box(field).unreadable) text = id;
    }
  }
  // Other tools and the editor see what a new point is going to be.
  if (form.isNew) {
    IKVPoint* const point = session_->point.point();
    if (form.positionTyped) {
      point->put_Easting(VariantOf(form.position.easting));
      point->put_Northing(VariantOf(form.position.northing));
      point->put_Height(VariantOf(form.position.height));
    }
    text = IDS_CREATE_POINT;
  }
  const Step step = form.Next();
  if (step == Step::kRefuseName) {
    RefuseName(form.isNew);
    session_->owner->StateChanged(form.State(false));
    return false;
  }
  const bool stores = step == Step::kStore || step == Step::kCreate;
  if (form.isNew && form.nameTyped && !stores) session_->point.point()->put_Name(name.get());
  if (stores && FAILED(Store(form, name, text))) return false;
  session_->owner->StateChanged(form.State(session_->point.IsOutOfDate()));
  return true;
}

void GeneralPage::RefuseName(bool isNew) {
  ui::MessageBox(hwnd(), TextOf(IDS_INVALID_NAME), TextOf(IDS_INVALID_NAME_CAPTION), ui::MB_ICONWARNING);
  if (!isNew) FillName();
}

HRESULT GeneralPage::Store(const PointForm& form, const com::String& name, int textId) {
  const com::Ref<IKVPoint> point(session_->point.point());
  const com::Ref<ICoordinate> stored(session_->point.coordinate());
  const com::Ref<ISurveyCoordinate> edited(session_->point.edited());
  const Position before = session_->point.position();
  const auto put = [&](const Position& position) {
    edited->put_Easting(VariantOf(position.easting));
    edited->put_Northing(VariantOf(position.northing));
    edited->put_Height(VariantOf(position.height));
  };
  com::String nameBefore;
  point->get_Name(nameBefore.Out());
  if (form.nameTyped) RETURN_IF_FAILED(point->put_Name(name.get()));
  const std::vector<com::Variant> values = form.isNew ? ValuesOf(session_->point) : std::vector<com::Variant>();

  com::Ref<ICoordinate> made;
  HRESULT result = S_OK;
  if (form.Next() == Step::kCreate) {
    result = common::NewCoordinateIn(session_->point.survey(), &made);
    const auto target = made.As<ISurveyCoordinate>();
    if (SUCCEEDED(result)) result = target ? target->Assign(point) : E_UNEXPECTED;
    if (SUCCEEDED(result) && !form.isNew) {
      target->put_Easting(VariantOf(form.position.easting));
      target->put_Northing(VariantOf(form.position.northing));
      target->put_Height(VariantOf(form.position.height));
    }
  } else if (form.TakesPosition()) {
    put(form.position);
  }
  if (SUCCEEDED(result)) {
    result = common::EditObjects(session_->editor, TextOf(textId), [&](ISurveyEditorSketch* sketch) -> HRESULT {
      if (made) {
        RETURN_IF_FAILED(sketch->StoreObject(made));
        RETURN_IF_FAILED(point->AddCoordinate(made.As<IKVCoordinate>()));
      } else if (stored && form.TakesPosition()) {
        RETURN_IF_FAILED(sketch->StoreObject(stored));
      }
      return sketch->StoreObject(point.As<ISurveyObject>());
    });
  }
  if (FAILED(result)) {
    com::Ref<IErrorInfo> error;
    com::GetErrorInfo(&error);
    if (!form.isNew) {
      point->put_Name(nameBefore.get());
      if (form.TakesPosition()) put(before);
    }
    OnRefused(form, values);  // before the message: the editor goes on while it stands
    com::SetErrorInfo(error);
    common::ShowResourceMessageBox(os::ModuleResources(), 0, IDS_STORE_FAILED, true, hwnd());
    return result;
  }
  session_->point.Read(session_->editor);
  if (form.isNew || form.nameTyped) FillName();
  const Position position = session_->point.position();
  for (const auto& [field, value] : {std::pair(kEasting, position.easting),
                                     {kNorthing, position.northing},
                                     {kHeight, position.height}}) {
    if (!box(field).unreadable) FillBox(field, value);
  }
  ApplyReadOnly();
  if (form.isNew) session_->owner->PointCreated();
  return S_OK;
}

// What was typed stays, for another attempt. A new point lets go of the coordinate that was taken back; one that
// had a row for a moment can't be stored any more and has a successor.
void GeneralPage::OnRefused(const PointForm& form, const std::vector<com::Variant>& values) {
  refused_ = true;
  if (!form.isNew) return;
  com::Ref<ISurveyObject> active;
  if (const auto relations = session_->point.object().As<IRelsEdit>())
    relations->ResetRels(voskSurveySOCoordinate);
  session_->editor->get_ActiveObject(active.Out());
  if (active) return;
  com::Ref<ISurveyPoint> successor;
  const auto points = com::Query<ISurveyPointClass>(session_->point.surveyClass());
  if (!points || FAILED(points->NewSurveyPoint(session_->point.survey(), successor.Out()))) return;
  for (std::size_t i = 0; i < values.size(); ++i) {
    if (!common::IsMissing(values[i])) successor->put_Value(static_cast<int32_t>(i), values[i]);
  }
  refused_ = false;
  session_->owner->ShowSuccessor(successor);
}

}  // namespace markcraft
