// The extension's part in relations of feature classes to survey datasets: SDB_FCConn and what it remembers
// of it.
#include "common/editing/edit_bracket.h"
#include "common/errors.h"
#include "common/objects/database_failure.h"
#include "common/objects/others_mark.h"
#include "common/sql.h"
#include "fieldstore/dataset/survey_dataset_extension.h"
#include "fieldstore/list_enumerator.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/tables/closed_datasets.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "idl/host_geometry.h"

namespace fieldstore {

namespace {

// Goes through the features with an update cursor and writes back just those whose shape has
// vertex IDs switched on. The first failure ends the loop, with earlier features already changed,
// so a caller that needs all or nothing must put an edit around it.
HRESULT DropVertexIDs(IHostFeatureClass* features) {
  com::Ref<IHostFeatureCursor> cursor;
  RETURN_IF_FAILED(features->Update(nullptr, VARIANT_FALSE, cursor.Out()));
  for (com::Ref<IHostFeature> feature; cursor->NextFeature(feature.Out()) == S_OK && feature;) {
    com::Ref<IHostGeometry> shape;
    VARIANT_BOOL on = VARIANT_FALSE;
    RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
    const com::Ref<IHostVertexIdSwitch> ids = shape.As<IHostVertexIdSwitch>();
    // A feature without a shape, or with one that can't carry IDs, has nothing to drop and is
    // passed over.
    if (!ids || FAILED(ids->VertexIdsOn(&on)) || !on) continue;
    RETURN_IF_FAILED(ids->DropVertexIds());
    // The IDs were dropped in a copy of the shape; without these two calls the stored feature
    // would keep them.
    RETURN_IF_FAILED(feature->putref_Shape(shape));
    RETURN_IF_FAILED(cursor->UpdateFeature(feature));
  }
  return cursor->Flush();
}

}  // namespace

// The table is not kept: it would keep the workspace, which keeps this object.
HRESULT SurveyDatasetExtension::LoadRelations() {
  if (!workspace_) return E_UNEXPECTED;
  // Taken before the rows are read: if the mark moves during the reading, the next call finds a
  // different one and reads again.
  const int64_t mark = common::OthersMark(workspace_);
  if (relations_ && mark == relationsMark_) return S_OK;
  std::map<int32_t, int32_t> relations;
  com::Ref<IHostTable> hostTable;
  RETURN_IF_FAILED(OpenWorkspaceSystemTable(workspace_, table::FCConn, &hostTable));
  if (hostTable) {
    RETURN_IF_FAILED(ForEachRowWhere(hostTable, {}, [&](IHostRow* row) {
      int32_t dataset = 0, featureClass = 0;
      // The map goes from feature class to dataset, and emplace keeps the first row of a class:
      // rows (dataset 3, class 12) and (dataset 5, class 12) leave 12 with 3. A row with an
      // unreadable number is left out.
      if (SUCCEEDED(ReadInteger(row, FCConnField::SDID, &dataset)) &&
          SUCCEEDED(ReadInteger(row, FCConnField::FCID, &featureClass)))
        relations.emplace(featureClass, dataset);
      return S_OK;
    }));
  }
  // Replaced only after all rows were read, so a failure leaves the former relations and their
  // mark. Without a table the map is empty but set, which callers may dereference.
  relations_ = std::move(relations);
  relationsMark_ = mark;
  return S_OK;
}

// Makes sure that the class belongs to this workspace, because class IDs of another one could
// match by chance. After success relations_ is loaded, so the callers use it without a test.
HRESULT SurveyDatasetExtension::CheckClass(IHostFeatureClass* featureClass, int32_t* classID) {
  if (!workspace_) return E_UNEXPECTED;
  const com::Ref<IHostDataset> dataset = com::Query<IHostDataset>(featureClass);
  if (!dataset) return E_INVALIDARG;
  com::Ref<IHostWorkspace> workspace;
  RETURN_IF_FAILED(dataset->GetWorkspace(workspace.Out()));
  if (!com::SameObject(workspace, workspace_)) return E_INVALIDARG;
  RETURN_IF_FAILED(featureClass->get_ObjectClassID(classID));
  return com::Guard([&] { return LoadRelations(); });
}

// Deletes the rows in the table only; the entry in relations_ is left to the caller.
HRESULT SurveyDatasetExtension::DeleteRelation(int32_t classID) {
  com::Ref<IHostTable> hostTable;
  RETURN_IF_FAILED(OpenWorkspaceSystemTable(workspace_, table::FCConn, &hostTable));
  return DeleteRowsWhere(hostTable, sql::Equals(u"FCID", classID));
}

// Features lose their links: in another dataset the same numbers mean other points. The rows go with the
// dataset, or stay with it, so they are read again afterwards.
HRESULT SurveyDatasetExtension::RemoveDatasetRelations(int32_t DatasetID) {
  // Forces RelatedFeatureClasses to read the table, even if the mark hasn't moved.
  relations_.reset();
  com::Ref<IHostEnumFeatureClass> classes;
  HRESULT result = RelatedFeatureClasses(DatasetID, classes.Out());
  for (com::Ref<IHostFeatureClass> features;
       SUCCEEDED(result) && classes->Next(features.Out()) == S_OK && features;) {
    result = DropVertexIDs(features);
  }
  relations_.reset();
  return result;
}

HRESULT SurveyDatasetExtension::RelatedFeatureClasses(int32_t DatasetID, IHostEnumFeatureClass** Classes) {
  if (!Classes) return E_POINTER;
  *Classes = nullptr;
  return com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(LoadRelations());
    // Ordered by class ID, so each class is listed once and in ascending order.
    std::map<int32_t, com::Ref<IHostFeatureClass>> found;
    com::Ref<IHostEnumDatasetName> names;
    RETURN_IF_FAILED(workspace_->get_DatasetNames(hostDatasetFeatureClass, names.Out()));
    for (com::Ref<IHostDatasetName> name; names->Next(name.Out()) == S_OK && name;) {
      int32_t id = 0;
      const com::Ref<IHostObjectClassName> className = name.As<IHostObjectClassName>();
      const HRESULT read = className ? className->get_ObjectClassID(&id) : E_NOINTERFACE;
      // Leaving it out would give a list that looks complete, and RemoveDatasetRelations would
      // miss the vertex IDs of that class.
      if (common::MayBeReadLater(read)) return read;  // it may be one of them
      if (FAILED(read)) continue;
      const auto relation = relations_->find(id);
      // Tested before the name is opened, so that unrelated feature classes of the workspace
      // aren't opened.
      if (relation == relations_->end() || relation->second != DatasetID) continue;
      com::Ref<IUnknown> opened;
      RETURN_IF_FAILED(name.As<IHostName>()->Open(opened.Out()));
      if (const com::Ref<IHostFeatureClass> features = opened.As<IHostFeatureClass>()) found[id] = features;
    }
    std::vector<com::Ref<IHostFeatureClass>> list;
    for (const auto& [id, features] : found) list.push_back(features);
    com::Ref<ListEnumerator<IHostEnumFeatureClass, IHostFeatureClass>> enumerator;
    RETURN_IF_FAILED(com::Create(&enumerator, std::move(list)));
    return enumerator.CopyTo(Classes);
  });
}

HRESULT SurveyDatasetExtension::RelateFeatureClass(int32_t DatasetID, IHostFeatureClass* Class) {
  int32_t classID = 0;
  RETURN_IF_FAILED(CheckClass(Class, &classID));
  // A class has at most one dataset. Relating it a second time to the same dataset is refused too.
  if (relations_->contains(classID)) return E_SDB_CLASSALREADYLINKED;
  com::Ref<IHostTable> hostTable;
  RETURN_IF_FAILED(OpenWorkspaceSystemTable(workspace_, table::FCConn, &hostTable));
  if (!hostTable) return E_UNEXPECTED;
  com::Ref<IHostRowBuffer> buffer;
  RETURN_IF_FAILED(hostTable->CreateRowBuffer(buffer.Out()));
  RETURN_IF_FAILED(PutInteger(buffer, FCConnField::SDID, DatasetID));
  RETURN_IF_FAILED(PutInteger(buffer, FCConnField::FCID, classID));
  RETURN_IF_FAILED(InsertRowInEdit(workspace_, hostTable, buffer, nullptr));
  return com::Guard([&] { relations_->emplace(classID, DatasetID); });
}

// The links of its vertices go with the relation, or neither does.
HRESULT SurveyDatasetExtension::UnrelateFeatureClass(IHostFeatureClass* Class) {
  int32_t classID = 0;
  RETURN_IF_FAILED(CheckClass(Class, &classID));
  // A class without a relation counts as done, and no edit is begun.
  if (!relations_->contains(classID)) return S_OK;
  const com::Ref<IHostWorkspaceEdit> edit = com::Query<IHostWorkspaceEdit>(workspace_);
  common::EditBracket bracket;
  RETURN_IF_FAILED(common::BeginWorkspaceEdit(edit, &bracket));
  HRESULT result = DropVertexIDs(Class);
  if (FAILED(result)) {
    common::ReportErrorWithProgID(result, CLSID_SurveyDatasetExtension, ISurveyDatasetExtension::iid,
                                  IDS_CLASS_NOT_UNRELATED);
  } else {
    result = DeleteRelation(classID);
  }
  // Gets the result of both steps, so that the edit is ended according to whether they succeeded.
  result = common::EndWorkspaceEdit(edit, bracket, result);
  // The edit events of the workspace can reset relations_ through ReadAgain, hence the second
  // test.
  if (SUCCEEDED(result) && relations_) relations_->erase(classID);
  return result;
}

HRESULT SurveyDatasetExtension::IsFeatureClassRelated(int32_t DatasetID, IHostFeatureClass* Class,
                                                      VARIANT_BOOL* IsRelated) {
  if (!IsRelated) return E_POINTER;
  *IsRelated = VARIANT_FALSE;
  int32_t classID = 0;
  RETURN_IF_FAILED(CheckClass(Class, &classID));
  const auto relation = relations_->find(classID);
  // A class that is related to another dataset gets VARIANT_FALSE, like one without any relation.
  if (relation != relations_->end() && relation->second == DatasetID) *IsRelated = VARIANT_TRUE;
  return S_OK;
}

HRESULT SurveyDatasetExtension::DatasetDeleted(IHostDataset* Dataset) {
  if (!workspace_) return E_UNEXPECTED;
  const com::Ref<IHostFeatureClass> features = com::Query<IHostFeatureClass>(Dataset);
  // Other kinds of datasets have no rows in FCConn.
  if (!features) return S_OK;
  int32_t classID = 0;
  RETURN_IF_FAILED(com::Guard([&] { return LoadRelations(); }));
  RETURN_IF_FAILED(features->get_ObjectClassID(&classID));
  if (!relations_->contains(classID)) return S_OK;
  RETURN_IF_FAILED(DeleteRelation(classID));
  relations_->erase(classID);
  return S_OK;
}

}  // namespace fieldstore
