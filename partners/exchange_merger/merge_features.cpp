#include "exchange_merger/merge_features.h"

#include <algorithm>
#include <map>

#include "com/errors.h"
#include "com/module.h"
#include "common/editing/edit_bracket.h"
#include "common/editing/feature_vertices.h"
#include "common/errors.h"
#include "common/field_files/feature_classes.h"
#include "common/free_name.h"
#include "common/objects/survey_dataset_extension.h"
#include "common/values/spatial_units.h"
#include "common/values/values.h"
#include "exchange_merger/stored_features.h"
#include "idl/host_rows.h"
#include "os/numbers.h"
#include "os/text.h"

namespace exchange {
namespace {

HRESULT AddField(std::u16string_view name, HostFieldType type, int32_t length, IHostGeometryDef* shape,
                 IHostFieldsEdit* fields) {
  com::Ref<IHostFieldEdit> field;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostField, &field));
  RETURN_IF_FAILED(field->put_Name(com::String(name).get()));
  RETURN_IF_FAILED(field->put_Type(type));
  RETURN_IF_FAILED(field->put_IsNullable(VARIANT_TRUE));
  if (type == hostFieldString) RETURN_IF_FAILED(field->put_Length(length > 0 ? length : 255));
  if (shape) RETURN_IF_FAILED(field->putref_GeometryDef(shape));
  return fields->AddField(field.As<IHostField>());
}

// A point without a position leaves it empty. The vertex still tells the point; its feature is refused later.
HRESULT PutPlace(IKVPoint* point, IHostPoint* place) {
  com::Variant x, y, z;
  double easting = 0, northing = 0, height = 0;
  point->get_Easting(x.Out());
  point->get_Northing(y.Out());
  point->get_Height(z.Out());
  if (FAILED(common::ToDouble(x, &easting)) || FAILED(common::ToDouble(y, &northing))) return S_OK;
  RETURN_IF_FAILED(place->PutCoords(easting, northing));
  if (FAILED(common::ToDouble(z, &height))) return S_OK;
  RETURN_IF_FAILED(com::Query<IHostHeightAware>(place)->put_HeightAware(VARIANT_TRUE));
  return place->put_Z(height);
}

// Arcs that have lost the point between their ends don't know where it was.
HRESULT BendArcs(IHostGeometry* from, IHostGeometry* shape, std::span<const common::VertexID> lost) {
  const auto given = com::Query<IHostPointCollection>(from), own = com::Query<IHostPointCollection>(shape);
  com::Ref<IHostPoint> through;
  int32_t count = 0;
  if (!given || !own) return S_OK;
  RETURN_IF_FAILED(own->get_PointCount(&count));
  for (const common::VertexID& each : lost) {
    if (each.number < count) continue;
    RETURN_IF_FAILED(given->get_Point(each.number, through.Out()));
    RETURN_IF_FAILED(own->UpdatePoint(each.number, through));
  }
  return S_OK;
}

// To a feature whose vertices lie where those of the new shape do. S_FALSE: it lacks none.
HRESULT GiveBackPoints(IHostGeometry* from, IHostFeature* feature) {
  com::Ref<IHostGeometry> shape;
  std::vector<common::FeatureVertex> given, own;
  std::vector<common::VertexID> lost;
  RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
  RETURN_IF_FAILED(common::ReadLinkable(from, &given));
  RETURN_IF_FAILED(common::ReadLinkable(shape, &own));
  for (std::size_t i = 0; i < std::min(given.size(), own.size()); ++i) {
    if (own[i].id <= 0 && given[i].id > 0) lost.push_back({own[i].number, given[i].id});
  }
  if (lost.empty()) return S_FALSE;
  RETURN_IF_FAILED(BendArcs(from, shape, lost));
  RETURN_IF_FAILED(common::PutVertexIDs(shape, lost));
  return common::StoreShape(feature, shape);
}

std::vector<int32_t> PointsOf(IHostGeometry* shape) {
  std::vector<common::FeatureVertex> vertices;
  std::vector<int32_t> points;
  if (shape) common::ReadLinkable(shape, &vertices);
  for (const common::FeatureVertex& each : vertices) {
    if (each.id > 0) points.push_back(each.id);
  }
  return points;
}

// The kerb has more corners, or one of them another number. Neighbours that share a side differ in more, or
// run along it the other way.
bool AreVersions(const std::vector<int32_t>& a, std::vector<int32_t> b) {
  const std::set<int32_t> its(a.begin(), a.end()), others(b.begin(), b.end());
  if (std::ranges::includes(its, others) || std::ranges::includes(others, its)) return true;
  const auto [right, wrong] = std::ranges::mismatch(a, b);
  std::ranges::replace(b, int32_t{*wrong}, *right);
  return its.size() > 2 && a == b;
}

// Whether features say something there but the code, which names their class.
bool HasAttributes(IDXDataObjectSet* set, int32_t field) {
  int32_t count = 0;
  com::String code;
  set->get_Name(code.Out());
  set->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IDXDataObject> feature;
    com::Variant value;
    if (FAILED(set->get_Object(i, feature.Out())) || FAILED(feature->get_Value(field, value.Out()))) continue;
    const bool isText = value.vt == VT_BSTR;
    if (isText ? !value.Text().empty() && value.Text() != code.view() : !common::IsMissing(value))
      return true;
  }
  return false;
}

}  // namespace

// ---- before the codes

HRESULT FeatureMerge::PlaceDataPoints() {
  const auto reference = common::ReferenceOf(run_.survey);
  com::Ref<IHostSpatialReference> file;
  com::Ref<IHostGeoTransformation> transformation;
  run_.settings->get_SpatialReference(file.Out());
  run_.settings->get_GeoTransformation(transformation.Out());
  // A circle that is drawn among longitudes and latitudes is none on the ground.
  const bool inPlaneOfFile =
      reference.As<IHostGeographicCoordinateSystem>() && file.As<IHostProjectedCoordinateSystem>();
  return ForEachObject<IKVPointDataSet>(
      run_.container, voskSurveyPointObject, [&](IDXDataObjectSet*, IDXDataObject* object) -> HRESULT {
        com::Ref<IHostGeometry> there;
        com::Ref<IHostPoint> place;
        const auto data = com::Query<IPointData>(object);
        if (!data || FAILED(data->get_Geometry(there.Out())) || there) return S_OK;
        RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &place));
        RETURN_IF_FAILED(place->put_SpatialReference(reference));
        if (const auto point = points_.PointOf(object).As<IKVPoint>())
          RETURN_IF_FAILED(PutPlace(point, place));
        if (inPlaneOfFile)
          place.As<IHostGeometryFacetZ>()->ProjectWith(file, hostTransformReverse, transformation);
        RETURN_IF_FAILED(place.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE));
        RETURN_IF_FAILED(data->put_Geometry(place));
        return run_.GoOn();
      });
}

// ---- shapes

// S_FALSE: its survey point has no position. Vertices of arcs between two points have no ID.
HRESULT FeatureMerge::LinkVertex(IHostPoint* vertex, com::Ref<ISurveyPoint>* point) const {
  int32_t id = 0, uniqueId = -1;
  RETURN_IF_FAILED(vertex->get_ID(&id));
  if (id <= 0) return S_OK;
  *point = points_.PointOfVertex(id);
  VARIANT_BOOL empty = VARIANT_FALSE;
  const auto place = point->As<IKVPoint>();
  if (!place || !HasPlace(place)) return S_FALSE;
  if (SUCCEEDED(vertex->get_IsEmpty(&empty)) && empty) {
    RETURN_IF_FAILED(vertex->put_SpatialReference(common::ReferenceOf(run_.survey)));
    RETURN_IF_FAILED(PutPlace(place, vertex));
  }
  RETURN_IF_FAILED((*point)->get_UniqueID(&uniqueId));
  return vertex->put_ID(uniqueId);
}

bool FeatureMerge::LinkShape(IHostGeometry* geometry, Feature* feature, Unmade* unmade) const {
  com::Ref<IHostClone> copy;
  const auto original = com::Query<IHostClone>(geometry);
  if (!original || FAILED(original->Clone(copy.Out()))) return false;
  feature->shape = copy.As<IHostGeometry>();
  com::Ref<ISurveyPoint> point;
  HRESULT linked = S_OK;
  if (const auto vertices = copy.As<IHostPointCollection>()) {
    int32_t count = 0;
    vertices->get_PointCount(&count);
    if (count < 2) {
      ++unmade->tooShort;
      return false;
    }
    com::Ref<IHostPoint> vertex;
    for (int32_t i = 0; linked == S_OK && SUCCEEDED(vertices->get_Point(i, vertex.Out())); ++i) {
      linked = LinkVertex(vertex, &point);
      if (linked == S_OK) linked = vertices->UpdatePoint(i, vertex);
    }
  } else if (const auto place = copy.As<IHostPoint>()) {
    linked = LinkVertex(place, &point);
  }
  com::String name;
  if (const auto named = point.As<IKVPoint>()) named->get_Name(name.Out());
  feature->point = name.str();
  if (linked != S_OK) unmade->unplaced.push_back(feature->point);
  return linked == S_OK;
}

// ---- feature classes

// Once for all sets: the dataset opens every class that it hands out.
HRESULT FeatureMerge::ReadClasses() {
  com::Ref<IHostEnumFeatureClass> related;
  const auto links = run_.dataset.As<IFeatureClassConnectivity>();
  if (!links) return E_UNEXPECTED;
  RETURN_IF_FAILED(links->get_RelatedClasses(related.Out()));
  classes_.emplace();
  for (com::Ref<IHostFeatureClass> next; related && related->Next(next.Out()) == S_OK && next;)
    classes_->push_back(Describe(next));
  return S_OK;
}

FeatureMerge::Class FeatureMerge::Describe(const com::Ref<IHostFeatureClass>& features) {
  Class its{.features = features, .name = {}, .alias = {}};
  com::String name, alias;
  if (const auto dataset = features.As<IHostDataset>()) dataset->GetName(name.Out());
  features->get_AliasName(alias.Out());
  features->get_ShapeType(&its.type);
  its.name = name.view().substr(name.view().rfind(u'.') + 1);  // perhaps after its owner
  its.alias = alias.str();
  return its;
}

// Files that were exported have names of classes for codes.
bool FeatureMerge::Class::Takes(std::u16string_view code, HostGeometryType shape) const {
  if (type != shape) return false;
  if (common::IsCodeOfClass(alias, name, shape)) return os::EqualNoCase(alias, code);
  return os::EqualNoCase(name, code) || os::EqualNoCase(name, common::TableName(code)) ||
         os::EqualNoCase(name, common::FeatureClassName(code, shape));
}

// People rename classes that imports have made. The alias still says what they were called.
bool FeatureMerge::Class::WasMadeFor(std::u16string_view code, HostGeometryType shape) const {
  const std::u16string_view first = std::u16string_view(alias).substr(alias.rfind(u'.') + 1);
  return type == shape &&
         (os::EqualNoCase(alias, code) || os::EqualNoCase(first, common::FeatureClassName(code, shape)));
}

// An undo takes the features of a new class and its relation, but not the table.
bool FeatureMerge::IsLeftover(IHostFeatureClass* there, IHostFields* fields) const {
  com::Ref<IHostWorkspace> workspace;
  com::Ref<ISurveyDataset> related;
  int32_t features = 0, count = 0;
  run_.survey->GetWorkspace(workspace.Out());
  const auto database = common::FindSurveyDatasetExtension(workspace);
  if (!database || FAILED(database->FindRelatedSurveyDataset(there, related.Out())) || related ||
      FAILED(there->FeatureCount(nullptr, &features)) || features > 0)
    return false;
  fields->get_FieldCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field;
    com::String name;
    int32_t place = -1;
    fields->get_Field(i, field.Out());
    field->get_Name(name.Out());
    if (FAILED(there->FindField(name.get(), &place)) || place < 0) return false;
  }
  return true;
}

HRESULT FeatureMerge::CreateClass(IDXDataObjectSet* set, std::u16string_view name, HostGeometryType type,
                                  com::Ref<IHostFeatureClass>* made) {
  com::Ref<IHostWorkspace> workspace;
  com::Ref<IHostFields> own;
  com::Ref<IHostFieldsEdit> fields;
  com::Ref<IHostGeometryDefEdit> definition;
  com::Ref<IHostObjectClass> created;
  int32_t count = 0;
  RETURN_IF_FAILED(run_.survey->GetWorkspace(workspace.Out()));
  const auto tables = workspace.As<IHostFeatureWorkspace>();
  const auto schema = com::Query<ISchema>(set);
  if (!tables || !schema) return E_UNEXPECTED;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostGeometryDef, &definition));
  RETURN_IF_FAILED(definition->put_GeometryType(type));
  RETURN_IF_FAILED(definition->putref_SpatialReference(common::ReferenceOf(run_.survey)));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &fields));
  RETURN_IF_FAILED(AddField(u"ID", hostFieldOID, 0, nullptr, fields));
  RETURN_IF_FAILED(AddField(u"Shape", hostFieldGeometry, 0, definition.As<IHostGeometryDef>(), fields));
  RETURN_IF_FAILED(schema->get_Fields(own.Out()));
  RETURN_IF_FAILED(own->get_FieldCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field;
    com::String fieldName;
    HostFieldType fieldType = hostFieldString;
    int32_t length = 0, taken = -1;
    RETURN_IF_FAILED(own->get_Field(i, field.Out()));
    RETURN_IF_FAILED(field->get_Name(fieldName.Out()));
    RETURN_IF_FAILED(field->get_Type(&fieldType));
    field->get_Length(&length);
    const com::String column(common::TableName(fieldName));
    RETURN_IF_FAILED(fields.As<IHostFields>()->FindField(column.get(), &taken));
    if (taken < 0) RETURN_IF_FAILED(AddField(column, fieldType, length, nullptr, fields));
  }
  const std::u16string base = common::FeatureClassName(name, type);
  const com::String table(common::FreeName(
      1, [&](int number) { return number == 1 ? base : base + u'_' + os::Digits(number); },
      [&](const std::u16string& proposed) {
        com::Ref<IHostTable> there;
        const com::ExpectedFailure expected;
        if (FAILED(tables->OpenTable(com::String(proposed).get(), there.Out())) || !there) return false;
        const auto features = there.As<IHostFeatureClass>();
        if (features && Describe(features).Takes(name, type) &&
            IsLeftover(features, fields.As<IHostFields>()))
          *made = features;
        return !*made;
      }));
  const bool isNew = !*made;
  if (isNew) {
    RETURN_IF_FAILED(tables->CreateFeatureClass(table.get(), fields.As<IHostFields>(), nullptr, nullptr, 1,
                                                com::String(u"Shape").get(), nullptr, created.Out()));
    *made = created.As<IHostFeatureClass>();
    if (!*made) return E_UNEXPECTED;
    created_.push_back(*made);
  }
  // "SFPNT_TREE" tells its code, "SFPNT_T_1" might be "T-1", too.
  if (table != base || !base.ends_with(name) || name.find(u'_') != name.npos)
    RETURN_IF_FAILED(made->As<IHostClassSchemaEdit>()->PutAliasName(com::String(name).get()));
  classes_->push_back(Describe(*made));
  run_.log.Information(u"The features of \"" + std::u16string(name) + u"\" are in the new feature class \"" +
                       table.str() + u"\".");
  RETURN_IF_FAILED(run_.dataset.As<IFeatureClassConnectivity>()->Add(*made));
  if (!isNew) return S_OK;

  // In a shared workspace it has versions where the survey's own tables have them.
  VARIANT_BOOL versioned = VARIANT_FALSE;
  const auto survey = run_.dataset.As<IHostVersionRegistration>();
  const auto registration = made->As<IHostVersionRegistration>();
  const bool needed = survey && SUCCEEDED(survey->get_IsRegisteredAsVersioned(&versioned)) && versioned;
  return needed && registration ? registration->RegisterAsVersioned(VARIANT_TRUE) : S_OK;
}

void FeatureMerge::DropNewClasses() {
  for (const com::Ref<IHostFeatureClass>& each : created_) {
    if (const auto related = run_.dataset.As<IFeatureClassConnectivity>()) related->Remove(each);
    if (const auto dataset = each.As<IHostDataset>()) dataset->Delete();
  }
  created_.clear();
}

// ---- storing

HRESULT FeatureMerge::Store() {
  com::Ref<IEnumDXDataObjectSet> sets;
  RETURN_IF_FAILED(run_.container->get_ObjectSetsByType(voskSurveyFeatureObject, sets.Out()));
  for (com::Ref<IDXDataObjectSet> set; sets->Next(set.Out()) == S_OK && set;) {
    if (set.As<ISurveyFeatureDataSet>()) RETURN_IF_FAILED(StoreSet(set));
  }
  if (!added_.empty()) TellReplaced();
  return S_OK;
}

// What a corrected file leaves: the tree is a lamp now, the kerb has other corners. Another day's file has
// other measurements, or at least other features. What people draw in classes of their own is in no file.
void FeatureMerge::TellReplaced() {
  const MergeCounts& counts = run_.counts;
  const bool wasThere = counts.existingMeasurements + counts.existingFeatures > 0;
  std::multimap<int32_t, const Added*> byPoint;
  std::vector<std::u16string> replaced;
  if (counts.measurements > 0 && counts.existingMeasurements == 0) return;
  for (const Added& each : added_) {
    for (const int32_t point : each.points) byPoint.emplace(point, &each);
  }
  for (const Class& each : *classes_) {
    com::Ref<IHostFeatureCursor> found;
    const auto isIn = [&](const Added& its) { return its.features.get() == each.features.get(); };
    if (!common::IsMadeForCode(each.name) && !common::IsMadeForCode(each.alias) &&
        std::ranges::none_of(added_, isIn))
      continue;
    each.features->Search(nullptr, VARIANT_TRUE, found.Out());
    for (com::Ref<IHostFeature> feature; found && found->NextFeature(feature.Out()) == S_OK && feature;) {
      com::Ref<IHostGeometry> shape;
      int32_t id = -1;
      feature->get_OID(&id);
      if (given_.contains({each.features.get(), id})) continue;
      feature->get_Shape(shape.Out());
      const std::vector<int32_t> points = PointsOf(shape);
      if (each.type != hostGeometryPoint && std::set(points.begin(), points.end()).size() < 2)
        continue;  // drawn from a point
      const auto replaces = [&](const auto& pair) {
        const Added& its = *pair.second;
        return isIn(its) ? AreVersions(its.points, points)
                         : wasThere && its.type == each.type && its.points == points;
      };
      const auto shared = std::ranges::find_if(points, [&](int32_t point) {
        const auto [begin, end] = byPoint.equal_range(point);
        return std::any_of(begin, end, replaces);
      });
      com::Ref<ISurveyPoint> point;
      if (shared == points.end() ||
          FAILED(run_.dataset.As<ISurveyPointContainer>()->get_Point(*shared, point.Out())))
        continue;
      replaced.push_back(StoredName(point.As<IKVPoint>()) + u" (" + each.name + u")");
    }
  }
  if (!replaced.empty()) {
    run_.Warn(u"The survey has older features on the points of new ones: " +
              ListNames(replaced, replaced.size()) + u". Delete them if the file was corrected.");
  }
}

HRESULT FeatureMerge::ReadColumns(IDXDataObjectSet* set, IHostFeatureClass* target,
                                  std::vector<Column>* columns) const {
  com::Ref<IHostFields> own, stored;
  std::vector<std::u16string> missing;
  int32_t count = 0;
  const auto schema = com::Query<ISchema>(set);
  if (!schema) return E_UNEXPECTED;
  RETURN_IF_FAILED(schema->get_Fields(own.Out()));
  RETURN_IF_FAILED(own->get_FieldCount(&count));
  RETURN_IF_FAILED(target->get_Fields(stored.Out()));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field, place;
    HostFieldType type = hostFieldString;
    Column column = {.from = i};
    com::String name;
    RETURN_IF_FAILED(own->get_Field(i, field.Out()));
    RETURN_IF_FAILED(field->get_Name(name.Out()));
    RETURN_IF_FAILED(field->get_Type(&type));
    column.name = common::TableName(name);
    RETURN_IF_FAILED(stored->FindField(com::String(column.name).get(), &column.to));
    if (column.to < 0) {
      if (type != hostFieldDate && HasAttributes(set, i)) missing.push_back(column.name);
      continue;
    }
    RETURN_IF_FAILED(stored->get_Field(column.to, place.Out()));
    RETURN_IF_FAILED(place->get_Type(&column.type));
    RETURN_IF_FAILED(place->get_Length(&column.length));
    if (column.type != hostFieldOID && column.type != hostFieldGeometry)
      columns->push_back(std::move(column));
  }
  if (missing.empty()) return S_OK;
  com::String name;
  if (const auto dataset = com::Query<IHostDataset>(target)) dataset->GetName(name.Out());
  run_.Warn(u"The feature class \"" + name.str() +
            u"\" has no fields for attributes of the file, which are left out: " + ListNames(missing) + u".");
  return S_OK;
}

HRESULT FeatureMerge::PutValues(const Feature& source, const std::vector<Column>& columns,
                                IHostFeature* feature) {
  for (const Column& column : columns) {
    com::Variant value;
    RETURN_IF_FAILED(source.object->get_Value(column.from, value.Out()));
    if (common::IsMissing(value)) continue;
    const com::ExpectedFailure expected;
    if (SUCCEEDED(feature->put_Value(column.to, value))) continue;
    value.ChangeType(VT_BSTR);
    const std::u16string text(value.Text());
    const std::u16string fitting = text.substr(0, static_cast<std::size_t>(std::max(column.length, 0)));
    const bool cut = column.type == hostFieldString && fitting.size() < text.size() &&
                     SUCCEEDED(feature->put_Value(column.to, com::Variant(fitting)));
    run_.Warn(u"\"" + text + (cut ? u"\" is cut to \"" + fitting : u"\" is left out") + u"\": \"" +
              column.name + u"\" takes no " + (cut ? u"more." : u"such value."));
  }
  return S_OK;
}

// Costs this one only: the other points and features of the file are as good as before.
void FeatureMerge::Refuse(const Feature& feature, std::u16string_view set, HRESULT reason) {
  const std::u16string place = feature.point.empty() ? u"" : u" on point \"" + feature.point + u"\"";
  const std::u16string named = u"The feature of \"" + std::u16string(set) + u"\"" + place + u" ";
  com::Ref<IErrorInfo> told;
  com::GetErrorInfo(&told);  // the log has it
  if (reason == HOST_E_COORDINATES_OUT_OF_BOUNDS) {
    run_.Refuse(named + u"lies outside the bounds of its class.");
  } else {
    const std::u16string why = common::DescribeErrorInfo(told);
    run_.Refuse(named + u"couldn't be stored. " + (why.empty() ? common::WithResult(u"", reason) : why));
  }
}

// Those that have no place in the class lose their shape.
HRESULT FeatureMerge::Project(IHostSpatialReference* reference, std::u16string_view set,
                              std::vector<Feature>* features) {
  com::Ref<IHostGeoTransformation> transformation;
  run_.settings->get_GeoTransformation(transformation.Out());
  const auto own = common::ReferenceOf(run_.survey);
  for (Feature& each : *features) {
    com::Ref<IHostSpatialReference> from;
    RETURN_IF_FAILED(each.shape->get_SpatialReference(from.Out()));
    // Converters leave shapes in the file's reference; those made here are in the survey's.
    const bool ofFile = from && !com::SameObject(from, own);
    const HRESULT projected = each.shape.As<IHostGeometryFacetZ>()->ProjectWith(
        reference, hostTransformForward, ofFile ? transformation.get() : nullptr);
    if (SUCCEEDED(projected)) continue;
    Refuse(each, set, projected);
    each.shape.Reset();
  }
  return S_OK;
}

// Those that can be made.
HRESULT FeatureMerge::ReadFeatures(IDXDataObjectSet* set, std::u16string_view name,
                                   std::vector<Feature>* features) {
  int32_t count = 0;
  Unmade unmade;
  RETURN_IF_FAILED(set->get_Count(&count));
  for (int32_t i = 0; i < count; ++i) {
    Feature feature;
    com::Ref<IHostGeometry> geometry;
    RETURN_IF_FAILED(run_.GoOn());
    RETURN_IF_FAILED(set->get_Object(i, feature.object.Out()));
    const auto data = feature.object.As<ISurveyFeatureData>();
    if (!data || FAILED(data->get_Geometry(geometry.Out())) || !geometry) continue;
    if (LinkShape(geometry, &feature, &unmade)) features->push_back(std::move(feature));
  }
  const std::u16string notMade = u"Features of \"" + std::u16string(name) + u"\" aren't made, since ";
  if (unmade.tooShort > 0) {
    run_.Warn(notMade + u"they need two points with coordinates in the file: " + os::Digits(unmade.tooShort) +
              u".");
  }
  if (!unmade.unplaced.empty()) {
    run_.Warn(notMade + u"their points have no position yet: " + os::Digits(unmade.unplaced.size()) + u" (" +
              ListNames(unmade.unplaced) + u"). Import the file again when these are computed.");
  }
  return S_OK;
}

// A new one where none takes them.
HRESULT FeatureMerge::FindClass(IDXDataObjectSet* set, std::u16string_view name, HostGeometryType type,
                                com::Ref<IHostFeatureClass>* target) {
  if (!classes_) RETURN_IF_FAILED(ReadClasses());
  auto known = std::ranges::find_if(*classes_, [&](const Class& each) { return each.Takes(name, type); });
  if (known == classes_->end()) {
    known = std::ranges::find_if(*classes_, [&](const Class& each) { return each.WasMadeFor(name, type); });
    if (known == classes_->end()) return CreateClass(set, name, type, target);
    run_.log.Information(u"The features of \"" + std::u16string(name) + u"\" are in the feature class \"" +
                         known->name + u"\", as it is called now.");
  }
  *target = known->features;
  return S_OK;
}

HRESULT FeatureMerge::StoreSet(IDXDataObjectSet* set) {
  using Match = StoredFeatures::Match;
  com::String name;
  HostGeometryType type = hostGeometryPolyline;
  std::vector<Feature> features;
  com::Ref<IHostFeatureClass> target;
  std::vector<Column> columns;
  RETURN_IF_FAILED(set->get_Name(name.Out()));
  RETURN_IF_FAILED(com::Query<ISurveyFeatureDataSet>(set)->get_ShapeType(&type));
  RETURN_IF_FAILED(ReadFeatures(set, name, &features));
  if (features.empty()) return S_OK;
  RETURN_IF_FAILED(FindClass(set, name, type, &target));
  RETURN_IF_FAILED(ReadColumns(set, target, &columns));
  RETURN_IF_FAILED(Project(common::ReferenceOf(target), name, &features));
  std::erase_if(features, [](const Feature& each) { return !each.shape; });

  std::vector<com::Ref<IHostGeometry>> shapes;
  std::vector<int32_t> compared;  // some formats repeat the code
  int32_t date = -1;
  StoredFeatures before;
  for (const Feature& each : features) shapes.push_back(each.shape);
  for (const Column& column : columns) {
    if (column.type == hostFieldDate) {
      date = column.to;
    } else if (HasAttributes(set, column.from)) {
      compared.push_back(column.to);
    }
  }
  RETURN_IF_FAILED(before.Read(target, shapes, std::move(compared), date));

  std::map<Match, std::vector<std::u16string>> points;  // of what was stored
  const auto links = run_.dataset.As<IFeatureSurveyLinkCache>();
  const auto store = [&](const Feature& each) -> HRESULT {
    com::Ref<IHostFeature> feature;
    int32_t id = -1;
    RETURN_IF_FAILED(run_.GoOn());
    RETURN_IF_FAILED(target->CreateFeature(feature.Out()));
    RETURN_IF_FAILED(PutValues(each, columns, feature));
    HRESULT stored = feature->putref_Shape(each.shape);
    const Match match = SUCCEEDED(stored) ? before.Find(feature, &id) : Match::kNone;
    const bool isNew = match == Match::kNone;
    run_.counts.existingFeatures += !isNew;
    if (!isNew) given_.emplace(target.get(), id);
    if (match == Match::kSame) return S_OK;
    if (!isNew) stored = target->GetFeature(id, feature.Out());
    if (SUCCEEDED(stored) && match == Match::kOtherValues) stored = PutValues(each, columns, feature);
    if (SUCCEEDED(stored))
      stored = match == Match::kLostPoints ? GiveBackPoints(each.shape, feature) : feature->Store();
    if (FAILED(stored)) {
      Refuse(each, name, stored);
      return S_OK;
    }
    run_.counts.features += isNew;
    if (isNew) {
      before.Add(feature);
      feature->get_OID(&id);
      given_.emplace(target.get(), id);
      added_.push_back({target, type, PointsOf(each.shape)});
    }
    if (stored == S_OK) points[match].push_back(each.point);
    if (links) links->UpdateLinkCache(feature, nullptr);  // an open map hears only of what its editor does
    return S_OK;
  };
  com::Ref<IHostWorkspace> workspace;
  RETURN_IF_FAILED(run_.survey->GetWorkspace(workspace.Out()));
  RETURN_IF_FAILED(
      common::StoreTogether(workspace, features.size(), [&](std::size_t i) { return store(features[i]); }));

  const std::u16string those = u"Features of \"" + name.str() + u"\" ";
  if (const auto& corrected = points[Match::kOtherValues]; !corrected.empty()) {
    run_.Warn(those + u"had other values: " + ListNames(corrected, corrected.size()) +
              u". They have those of the file now.");
  }
  if (const auto& regained = points[Match::kLostPoints]; !regained.empty()) {
    run_.log.Information(those + u"lacked points of the file: " + ListNames(regained) +
                         u". They are linked to them now.");
  }
  return S_OK;
}

}  // namespace exchange
