// Survey points named in forms and in cells of grids.
#pragma once

#include <optional>
#include <string>

#include "common/tool_forms/unit_box.h"
#include "idl/fieldstore.h"
#include "idl/gridworks.h"

namespace common {

// Lets the user name a point of the class: at first this one, or one of the survey (`point` is null then).
void PreparePointField(ISurveyObjectIdent* field, ISurveyClass* points, ISurvey* survey, ISurveyObject* point,
                       FieldStyleSettings prefix = fsEdit);
// What was named; a point that doesn't exist is made, but not stored. Without a name `former`, which may be
// null. Nothing: nobody has the name, and it can't be given to a new point. `inFull`: it may be the name of
// an existing one as below.
std::optional<com::Ref<ISurveyObject>> PointIn(ISurveyObjectIdent* field, ISurveyClass* points,
                                               ISurveyObject* former, bool inFull = false);

// Why that was nothing. Unless the name is to blame, the text with this number.
std::u16string WhyNoPoint(int otherwise);

// Where no new point can be meant, "P12.1001" is also the one that lists and the map call so, in any survey.
// Null: nobody has the name.
com::Ref<ISurveyObject> ExistingPointIn(ISurveyObjectIdent* field, ISurveyClass* points);

// Of a cell in which a point is named.
com::Ref<IGridCellEdit> NewPointEditor();

// A point in a tool's form. Tells apart what a person has typed from what the form has filled in.
class PointBox {
 public:
  void Attach(ui::HWND dialog, int control, UnitBox::Events events);
  void Detach();

  void SetReadOnly(bool readOnly);
  void Fill(ISurveyClass* points, ISurvey* survey, ISurveyObject* point, FieldStyleSettings prefix = fsEdit);
  void FillAsTyped(ISurveyClass* points, ISurvey* survey, ISurveyObject* point);
  void Propose(std::u16string_view name);  // counts as typed
  void Clear();                            // lets go of the class, too

  bool typed() const { return typed_; }
  void Forget() { typed_ = false; }
  com::Ref<ISurveyObject> Existing() const;  // as ExistingPointIn
  com::Ref<ISurveyObject> Named() const;     // where a new one may be meant; null: nobody has this name
  std::u16string name() const;
  com::Ref<ISurveyObject> NewPoint() const { return PointIn(field_, points_, nullptr).value_or(nullptr); }

 private:
  com::Ref<ISurveyObjectIdent> field_;
  com::Ref<ISurveyClass> points_;
  com::Listener listener_;
  bool filling_ = false, typed_ = false;
};

}  // namespace common
