// What all parts of a report share while it is written, and the sections that several reports have.
#pragma once

#include <functional>
#include <vector>

#include "common/surveys/survey_prefix.h"
#include "idl/fieldstore.h"
#include "idl/markwork.h"
#include "idl/survey_engine.h"
#include "reports/document.h"
#include "reports/values.h"

namespace reports {

// A field of a survey class, with what its values need to be shown.
struct Column {
  std::u16string name;
  int32_t kind = -1;            // a voskSurveyUOMType; below 0: plain text
  com::Ref<IUnitbase> unit;     // that values are stored in
  com::Ref<IHostDomain> codes;  // may be null
};
using Columns = std::vector<Column>;

struct Writing {
  com::Ref<ISurveyObject> source;  // the computation
  com::Ref<ISurvey> survey;        // null: none
  int title = 0;
  Document document;
  Values values;
  common::ModelSurveyFieldValue prefix{CLSID_PointModel, 0, u"."};

  CoordinateUnits Units() const;              // of the survey
  com::Variant NameOf(ISurveyObject* point);  // "RO.1001"; empty for a missing point or name
  // A value as it is stored in the column's field.
  com::Variant Text(const Column& column, const VARIANT& value, bool codesByName);
};

// The survey's class of that name, if it belongs to the model; null else.
com::Ref<ISurveyClass> FindClass(ISurvey* survey, std::u16string_view name, const CLSID& model);
Columns ColumnsOf(IUnknown* classOrObject, const std::function<int32_t(int32_t field)>& kindOf = {});
Columns CoordinateColumns(ISurvey* survey);
com::Variant ValueOf(ISurveyObject* object, int32_t field);

// Survey, kind of computation and its fields as they are stored.
HRESULT WriteGeneral(Writing& report);
// Position, its standard deviations, and the fields. Nothing for a missing coordinate.
void WriteCoordinate(Writing& report, Group& group, ISurveyCoordinate* coordinate, const Columns& columns);

}  // namespace reports
