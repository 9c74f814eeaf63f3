/*
 * Resolves what a two-column ident control holds, the survey in column 0 and the point's name in
 * column 1, to a point of a class. A lookup takes the control's own object first, then the name
 * within the chosen survey, then, where the caller allows it, a full name such as "P12.1001"
 * across surveys. PointIn goes on to make a point when nothing is found, and WhyNoPoint then reads
 * the error that PointIn left behind. PointBox wraps this for dialogs; its filling_ flag keeps
 * changes made by code from counting as typed.
 */
#include "common/tool_forms/point_field.h"

#include "com/errors.h"
#include "com/module.h"
#include "com/text.h"
#include "common/errors.h"
#include "common/objects/survey_search.h"
#include "common/packages/point_prefix.h"
#include "common/raised.h"
#include "idl/markwork.h"
#include "os/resources.h"
#include "os/text.h"
#include "ui/dialogs/hosted_control.h"

namespace common {

// Starts from an empty field, so without a class nothing can be named in it. The columns are
// defined before either Init call fills them. A given point decides the contents by itself, and
// `survey` is then ignored; otherwise the survey's ID is preset and the name stays open.
void PreparePointField(ISurveyObjectIdent* field, ISurveyClass* points, ISurvey* survey, ISurveyObject* point,
                       FieldStyleSettings prefix) {
  int32_t id = -1;
  field->Clear();
  if (!points) return;
  field->AddClass(points, 2, VARIANT_FALSE, fsHidden);
  field->SetFieldDef(points, 0, ftSurveyID, -1, nullptr, prefix);
  field->SetFieldDef(points, 1, ftCustom, voskSurveyKVPointName, nullptr, fsEdit);
  if (point) {
    field->InitByObject(point);
    return;
  }
  field->InitByClass(points);
  if (survey && SUCCEEDED(survey->get_ID(&id))) field->put_FieldData(0, com::Variant(id));
}

namespace {

// "P12.1001", as points of any survey are called wherever they are shown.
HRESULT FindByFullName(ISurveyClass* points, std::u16string_view name, com::Ref<ISurveyObject>* found) {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<IEnumSurvey> surveys;
  // Without a dot this can't be a full name. That is success with nothing found, not an error.
  if (name.find(u'.') == name.npos || !points) return S_OK;
  RETURN_IF_FAILED(points->get_SurveyDataset(dataset.Out()));
  RETURN_IF_FAILED(dataset->SearchSurveys(nullptr, surveys.Out()));
  for (com::Ref<ISurvey> survey;;) {
    com::String prefix;
    com::Ref<ISurveyObject> point;
    VARIANT_BOOL deleted = VARIANT_FALSE;
    RETURN_IF_FAILED(surveys->Next(survey.Out()));
    if (!survey) return S_OK;
    RETURN_IF_FAILED(survey->IsDeleted(&deleted));
    // Deleted surveys and those whose prefix can't be read are passed over, so one of them doesn't
    // end the search.
    if (deleted || FAILED(GetPointPrefix(survey, &prefix))) continue;
    // The whole prefix is compared instead of cutting the name at its first dot, so a prefix may
    // contain dots itself. With prefix "P12", `start` is "P12.", four characters, and "1001" is
    // left as the name to look for.
    const std::u16string start = prefix.str() + u'.';
    if (!os::EqualNoCase(name.substr(0, start.size()), start)) continue;
    RETURN_IF_FAILED(
        FindSurveyObjectByFieldValue(points, u"Name", name.substr(start.size()), &point, survey));
    // Case is ignored when surveys are matched, but the same spelling wins. For "p12.1001" a hit
    // in "P12" is kept while the search goes on; a later hit in "p12" replaces it and ends the
    // loop. Among inexact hits the first one stays.
    const bool isExact = point && name.starts_with(start);
    if (isExact || !*found) *found = point;
    if (isExact) return S_OK;
  }
}

// A null field or a failed read gives an empty name, which callers treat as nothing typed. Blanks
// around the name don't count.
std::u16string NameIn(ISurveyObjectIdent* field) {
  com::String name;
  if (field) field->get_FieldText(1, name.Out());
  return std::u16string(os::Trim(name.view()));
}

// Null when the class, the dataset or the survey column gives nothing; callers then skip the
// search by name within a survey.
com::Ref<ISurvey> SurveyIn(ISurveyObjectIdent* field, ISurveyClass* points) {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurvey> survey;
  com::Variant id;
  if (points && SUCCEEDED(points->get_SurveyDataset(dataset.Out())) &&
      SUCCEEDED(field->get_FieldData(0, id.Out())))
    FindSurveyByID(dataset, id, &survey);
  return survey;
}

// A failure: nobody knows whether there is one.
HRESULT FindNamed(ISurveyObjectIdent* field, ISurveyClass* points, bool mayBeNew,
                  com::Ref<ISurveyObject>* named) {
  // A point that the control has resolved itself wins over its text. A null field is success with
  // nothing found.
  if (!field || (SUCCEEDED(field->get_IdentObject(named->Out())) && *named)) return S_OK;
  // With `mayBeNew`, a name not found in the chosen survey comes back as success and null, so that
  // the caller may create it, and other surveys aren't searched. Names that begin with a dot are
  // the exception.
  const std::u16string name = NameIn(field);
  // The field has looked for it when it was typed. An import, for instance, may have brought it since.
  if (const com::Ref<ISurvey> survey = name.empty() ? nullptr : SurveyIn(field, points))
    FindSurveyObjectByFieldValue(points, u"Name", name, named, survey);
  // ".1001" is no new name: lists show points of a survey without prefix so.
  return *named || (mayBeNew && !name.starts_with(u'.')) ? S_OK : FindByFullName(points, name, named);
}

// Drops the difference between a failed search and no match: both are null. PointIn calls
// FindNamed directly because it needs that difference.
com::Ref<ISurveyObject> NamedIn(ISurveyObjectIdent* field, ISurveyClass* points, bool mayBeNew) {
  com::Ref<ISurveyObject> named;
  FindNamed(field, points, mayBeNew, &named);
  return named;
}

}  // namespace

std::optional<com::Ref<ISurveyObject>> PointIn(ISurveyObjectIdent* field, ISurveyClass* points,
                                               ISurveyObject* former, bool inFull) {
  com::Ref<ISurveyObject> named;
  com::Ref<ISurveyPoint> made;
  com::String text;
  VARIANT_BOOL locked = VARIANT_FALSE, deleted = VARIANT_FALSE;
  // Whatever was typed is lost if the class couldn't be read when the field was prepared.
  if (field && FAILED(field->get_FieldText(1, text.Out()))) {
    // Removes any older error object from the thread, so that WhyNoPoint falls back to its
    // caller's text.
    com::SetErrorInfo(nullptr);
    return std::nullopt;
  }
  // After a failed search the point may exist all the same, so none is made: it could be a
  // duplicate. The error is left for WhyNoPoint.
  if (FAILED(FindNamed(field, points, !inFull, &named))) return std::nullopt;
  if (named) return named;
  const std::u16string name = NameIn(field);
  // `former` may be null. The result then is an optional that holds null, which differs from
  // nullopt: nothing was named, and nothing went wrong.
  if (name.empty()) return former;
  // What the lookups above left behind doesn't explain why a point can't be made, so it is cleared
  // before the steps that can fail for that reason.
  com::SetErrorInfo(nullptr);
  const auto maker = com::Query<ISurveyPointClass>(points);
  const com::Ref<ISurvey> survey = SurveyIn(field, points);
  // No point is made in a locked or deleted survey, nor where its state can't be read.
  if (!maker || !survey || FAILED(survey->IsLocked(&locked)) || locked ||
      FAILED(survey->IsDeleted(&deleted)) || deleted || FAILED(maker->NewSurveyPoint(survey, made.Out())))
    return std::nullopt;
  if (FAILED(made->put_Value(voskSurveyKVPointName, com::Variant(name)))) return std::nullopt;
  return made;
}

// Fetching the error object also takes it off the thread. Call this once, directly after PointIn
// and before other COM calls that could replace it.
std::u16string WhyNoPoint(int otherwise) {
  com::Ref<IErrorInfo> told;
  com::GetErrorInfo(&told);
  const std::u16string why = DescribeErrorInfo(told);
  return why.empty() ? os::Text(otherwise) : why;
}

com::Ref<ISurveyObject> ExistingPointIn(ISurveyObjectIdent* field, ISurveyClass* points) {
  return NamedIn(field, points, false);
}

com::Ref<IGridCellEdit> NewPointEditor() {
  com::Ref<IGridCellEditActiveX> hosted;
  if (FAILED(com::CreateObject(CLSID_GridCellEditActiveX, &hosted))) return nullptr;
  // The cell editor is a generic host; the class ID as text tells it which control to show in the
  // cell.
  hosted->put_ControlID(com::String(com::GuidText(CLSID_SurveyObjectIdent)).get());
  return hosted;
}

// ---- in a form

void PointBox::Attach(ui::HWND dialog, int control, UnitBox::Events events) {
  field_ = ui::GetDlgControl<ISurveyObjectIdent>(dialog, control);
  if (field_) field_->put_BorderStyle(bsFlat);  // as edit fields have it
  // The handler captures `this`, so the box must stay where it is while connected.
  listener_.Connect(field_, [this, events = std::move(events)](int32_t event, auto&&...) {
    if (filling_) return;
    if (event == DISPID_ISurveyObjectIdentEvents_FieldChanged) {
      // Set before the callback runs, so that typed() is already true inside it.
      typed_ = true;
      if (events.typed) events.typed();
    } else if (event == DISPID_ISurveyObjectIdentEvents_EnterFocus) {
      if (events.entered) events.entered();
    } else if (event == DISPID_ISurveyObjectIdentEvents_KillFocus) {
      if (events.left) events.left();
    }
  });
}

// The control itself is kept, but without the class names can't be looked up any more.
void PointBox::Detach() {
  listener_.Disconnect();
  points_.Reset();
}

void PointBox::SetReadOnly(bool readOnly) {
  const Raised filling(&filling_);
  if (field_) field_->put_ReadOnly(readOnly ? VARIANT_TRUE : VARIANT_FALSE);
}

void PointBox::Fill(ISurveyClass* points, ISurvey* survey, ISurveyObject* point, FieldStyleSettings prefix) {
  const Raised filling(&filling_);
  typed_ = false;
  // Kept for the later lookups, which need the same class that the field was prepared with.
  points_ = points;
  if (field_) PreparePointField(field_, points, survey, point, prefix);
}

void PointBox::FillAsTyped(ISurveyClass* points, ISurvey* survey, ISurveyObject* point) {
  Fill(points, survey, point);
  // Has to follow Fill, which resets the flag.
  typed_ = true;
}

void PointBox::Propose(std::u16string_view name) {
  const Raised filling(&filling_);
  if (field_) field_->put_FieldData(1, com::Variant(name));
  // The handler ignores the change while filling_ is up, so the flag is set by hand. The `typed`
  // callback isn't called.
  typed_ = true;
}

void PointBox::Clear() {
  const Raised filling(&filling_);
  typed_ = false;
  points_.Reset();
  if (field_) field_->Clear();
}

com::Ref<ISurveyObject> PointBox::Existing() const { return ExistingPointIn(field_, points_); }

// Unlike Existing, this doesn't look for "P12.1001" in other surveys, since that could be the name
// of a new point.
com::Ref<ISurveyObject> PointBox::Named() const { return NamedIn(field_, points_, true); }

std::u16string PointBox::name() const { return NameIn(field_); }

}  // namespace common
