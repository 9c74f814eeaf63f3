/*
 * Reads, writes and deletes a coordinate whose data lie in two places. The position and the IDs of
 * its computation are fields of its own row, while its point, role and active flag are looked up
 * in the relation each time they are asked for. Positions must be finite to be written. Deleting
 * first removes the relation, through the point object if that works and in the relation table if
 * not, and then the row.
 */
#include "fieldstore/objects/coordinate.h"

#include <cmath>

#include "common/sql.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

HRESULT Coordinate::Init(ISurveyDataset* Dataset, ISurveyClass* Class, int32_t SurveyID,
                         IComputation* Computation, IHostTable* ClassTable) {
  if (SurveyID == -1) return E_INVALIDARG;
  // A pair of -1 in the row stands for no computation, which ComputationID reads back in the same
  // way.
  int32_t computationID = -1, computationClassID = -1;
  if (Computation) {
    VARIANT_BOOL isNew = VARIANT_TRUE;
    RETURN_IF_FAILED(Computation->IsNew(&isNew));
    // The row refers to the computation by its IDs, so one that is still new is refused.
    if (isNew) return E_INVALIDARG;
    RETURN_IF_FAILED(Computation->get_ID(&computationID));
    RETURN_IF_FAILED(Computation->get_SurveyClassID(&computationClassID));
  }
  // The row buffer has to be set up before the computation's IDs are put into it. MarkNew comes
  // last, so that an error on the way doesn't leave a half filled object marked as new.
  RETURN_IF_FAILED(InitNew(Dataset, Class, SurveyID, ClassTable));
  RETURN_IF_FAILED(PutInteger(buffer_, voskSurveyCoordinateSFComputationObjID, computationID));
  RETURN_IF_FAILED(PutInteger(buffer_, voskSurveyCoordinateSFComputationClassID, computationClassID));
  return MarkNew();
}

// ---- its point

// Without a point the row stays as it was.
HRESULT Coordinate::ReadPoint(RelationRow* point) {
  // A negative ID means not stored yet, so there is no relation to look for. The callers preset
  // the values they want to report in that case.
  if (objectID_ < 0) return S_OK;
  RelationRows rows;
  RETURN_IF_FAILED(ReadRelations(voskSurveySOSurveyPoint, voskSurveyAllRoles, &rows));
  // If there are several relations, the first one read decides about point, role and active flag.
  if (!rows.empty()) *point = rows.front();
  return S_OK;
}

HRESULT Coordinate::get_Point(ISurveyObject** Point) {
  if (!Point) return E_POINTER;
  *Point = nullptr;
  RelationRow point;
  RETURN_IF_FAILED(ReadPoint(&point));
  // No point is not an error: the result is S_OK and a null Point.
  return point.objectID < 0 ? S_OK : database().GetObject(point.objectID, point.classID, Point);
}

HRESULT Coordinate::PointID(int32_t* ObjectID, int32_t* ClassID) {
  if (!ObjectID || !ClassID) return E_POINTER;
  // The class ID is preset, so that without a point the caller gets -1 for it. The out parameters
  // are written even if reading fails, then with the presets.
  RelationRow point{.classID = -1};
  const HRESULT result = ReadPoint(&point);
  *ObjectID = point.objectID;
  *ClassID = point.classID;
  return result;
}

HRESULT Coordinate::get_Role(int32_t* Role) {
  if (!Role) return E_POINTER;
  RelationRow point;
  const HRESULT result = ReadPoint(&point);
  *Role = point.role;
  return result;
}

HRESULT Coordinate::get_Active(VARIANT_BOOL* Active) {
  if (!Active) return E_POINTER;
  // Without a point the coordinate counts as active.
  RelationRow point{.active = VARIANT_TRUE};
  const HRESULT result = ReadPoint(&point);
  *Active = point.active;
  return result;
}

// ---- its computation

HRESULT Coordinate::ComputationID(int32_t* ObjectID, int32_t* ClassID) {
  if (!ObjectID || !ClassID) return E_POINTER;
  *ObjectID = *ClassID = -1;
  com::Variant objectID, classID;
  RETURN_IF_FAILED(ReadField(voskSurveyCoordinateSFComputationObjID, objectID.Out()));
  // A null or negative object ID means that the coordinate was entered and not computed.
  if (objectID.vt != VT_I4 || objectID.lVal < 0) return S_OK;
  RETURN_IF_FAILED(ReadField(voskSurveyCoordinateSFComputationClassID, classID.Out()));
  if (classID.IsNull()) return S_OK;
  // Both IDs are handed over together at the end. If the class ID is missing or of a wrong type,
  // the caller still sees -1 for both.
  if (classID.vt != VT_I4) return E_UNEXPECTED;
  *ObjectID = objectID.lVal;
  *ClassID = classID.lVal;
  return S_OK;
}

HRESULT Coordinate::get_Computation(ISurveyObject** Computation) {
  if (!Computation) return E_POINTER;
  *Computation = nullptr;
  int32_t objectID = -1, classID = -1;
  RETURN_IF_FAILED(ComputationID(&objectID, &classID));
  if (objectID < 0) return S_OK;
  RETURN_IF_FAILED(database().GetObject(objectID, classID, Computation));
  // Here the row names a computation, so finding none is an error, unlike the S_OK and null of an
  // entered coordinate.
  return *Computation ? S_OK : E_UNEXPECTED;
}

// ---- its position

namespace {

bool IsPlace(const VARIANT& value) {
  com::Variant number;
  // What can't be turned into a double, such as null, passes as well. The test is there to keep
  // out infinity and NaN, and leaves other values to WriteField.
  return FAILED(com::ChangeType(&number, &value, VT_R8)) || std::isfinite(number.dblVal);
}

}  // namespace

HRESULT Coordinate::get_SpatialReference(IHostSpatialReference** SpatialReference) {
  if (!SpatialReference) return E_POINTER;
  *SpatialReference = nullptr;
  com::Ref<ISurvey> survey;
  RETURN_IF_FAILED(get_Survey(survey.Out()));
  // The reference is that of the survey; the coordinate keeps none of its own.
  const auto place = survey.As<IHostSpatialDataset>();
  return place ? place->get_SpatialReference(SpatialReference) : E_UNEXPECTED;
}

HRESULT Coordinate::ReadField(int32_t field, VARIANT* value) {
  if (!value) return E_POINTER;
  return values() ? values()->get_Value(field, value) : E_UNEXPECTED;
}

// One infinite position would make its survey's extent infinite for good.
HRESULT Coordinate::WritePosition(int32_t field, const VARIANT& value) {
  return IsPlace(value) ? WriteField(field, value) : E_SDB_INVALIDCOORD;
}

HRESULT Coordinate::put_X(VARIANT X) { return WritePosition(voskSurveyCoordinateSFX, X); }
HRESULT Coordinate::put_Y(VARIANT Y) { return WritePosition(voskSurveyCoordinateSFY, Y); }
HRESULT Coordinate::put_Z(VARIANT Z) { return WritePosition(voskSurveyCoordinateSFZ, Z); }
HRESULT Coordinate::get_X(VARIANT* X) { return ReadField(voskSurveyCoordinateSFX, X); }
HRESULT Coordinate::get_Y(VARIANT* Y) { return ReadField(voskSurveyCoordinateSFY, Y); }
HRESULT Coordinate::get_Z(VARIANT* Z) { return ReadField(voskSurveyCoordinateSFZ, Z); }

HRESULT Coordinate::SetPosition(VARIANT X, VARIANT Y, VARIANT Z) {
  // All three are tested before the first is written. With 1, 2 and an infinite Z, the old
  // position stays whole instead of getting a new X and Y.
  if (!IsPlace(X) || !IsPlace(Y) || !IsPlace(Z)) return E_SDB_INVALIDCOORD;
  RETURN_IF_FAILED(put_X(X));
  RETURN_IF_FAILED(put_Y(Y));
  return put_Z(Z);
}

// Places may be null.
HRESULT Coordinate::GetPosition(VARIANT* X, VARIANT* Y, VARIANT* Z) {
  // Null pointers are skipped, so a caller may ask for Z alone.
  if (X) RETURN_IF_FAILED(get_X(X));
  if (Y) RETURN_IF_FAILED(get_Y(Y));
  return Z ? get_Z(Z) : S_OK;
}

// ---- deleting

namespace {

HRESULT RemoveFromPoint(ISurveyObject* point, IDPair coordinate) {
  const auto relations = com::Query<IRelsEdit>(point);
  if (!relations) return E_UNEXPECTED;
  com::Ref<IEnumRelData> data;
  RETURN_IF_FAILED(relations->get_ModRelsData(voskSurveySOCoordinate, voskSurveyAllRoles, data.Out()));
  bool removed = false;
  VARIANT_BOOL edited = VARIANT_TRUE;
  // This must be asked before RemoveRel, which changes the list itself. It tells whether somebody
  // had unsaved changes there, which a reset after a failed store would throw away.
  RETURN_IF_FAILED(relations->RelsModified(voskSurveySOCoordinate, &edited));
  for (RelationRow row; data->NextRelData(&row.objectID, &row.classID, &row.role, &row.active) == S_OK;) {
    // Object IDs are compared together with class IDs, as the same number may occur in two
    // classes.
    if (row.ids() != coordinate) continue;
    RETURN_IF_FAILED(relations->RemoveRel(row.objectID, row.classID, row.role));
    removed = true;
  }
  if (!removed) return E_FAIL;  // somebody took it out there, and may never store that
  // The removal so far exists in the point object alone; storing the point writes it.
  const HRESULT result = point->Store();
  // The deletion may be taken back. Then the coordinate must not get lost when the point is stored later.
  if (FAILED(result) && !edited) relations->ResetRels(voskSurveySOCoordinate);
  return result;
}

}  // namespace

// Usually there is one point.
HRESULT Coordinate::DeleteRows() {
  RelationRows points;
  RETURN_IF_FAILED(ReadRelations(voskSurveySOSurveyPoint, voskSurveyAllRoles, &points));
  for (const RelationRow& row : points) {
    com::Ref<ISurveyObject> point;
    // The point is asked first, so that its loaded relations agree with the table. If it can't be
    // fetched, no longer lists the coordinate or can't be stored, the rows are deleted directly.
    // For coordinate 12 of class 3 those are the rows with 12 and 3 as part, whichever point they
    // belong to.
    if (SUCCEEDED(database().GetObject(row.objectID, row.classID, point.Out())) && point &&
        SUCCEEDED(RemoveFromPoint(point, {objectID_, classID_})))
      continue;
    // The point can't be stored now; its relation to nothing would stay for good.
    RETURN_IF_FAILED(DeleteRowsWhere(
        database().GetSystemTable(table::SP2CR),
        sql::And(sql::Equals(SystemTableFieldName(table::SP2CR, RelationField::PartOID), objectID_),
                 sql::Equals(SystemTableFieldName(table::SP2CR, RelationField::PartCID), classID_))));
  }
  return SurveyObjectOf::DeleteRows();
}

HRESULT ForgetComputation(SurveyDataset* dataset, IDPair coordinate) {
  // Works on the stored row without loading the object: the class ID selects the table, the object
  // ID the row. Both fields get -1, since ComputationID takes a negative object ID for no
  // computation.
  return ChangeRowWhere(dataset->workspace(), dataset->internal().GetClassTable(coordinate.second),
                        sql::Equals(ObjectTable(voskSurveySOCoordinate).fields[0].name, coordinate.first),
                        [](IHostRow* row) {
                          RETURN_IF_FAILED(PutInteger(row, voskSurveyCoordinateSFComputationObjID, -1));
                          return PutInteger(row, voskSurveyCoordinateSFComputationClassID, -1);
                        });
}

}  // namespace fieldstore
