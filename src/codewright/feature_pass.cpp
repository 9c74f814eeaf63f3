/*
 * Draws survey features from the coded points of a container, in two stages. Run walks the
 * sequence first, and the callbacks hand points and codes to features_, which sorts them into
 * features. Only then are the object sets made, and after them the objects. The numbers in that
 * result are indices: a code number selects its record in records_, a set number its set in sets_,
 * so both vectors must be filled in the order in which features_ counts. places_ keeps the
 * geometry of the points met on the way, for the shapes built at the end.
 */
#include "codewright/feature_pass.h"

#include "codewright/sequence_walk.h"
#include "com/module.h"
#include "idl/exchange_merger.h"
#include "idl/fieldstore.h"
#include "idl/host_fields.h"
#include "idl/markwork.h"

namespace codewright {

// Goes by the names of the code sets alone, so a container without known codes is spared the walk.
// A failed query counts as no codes, and Run then returns S_OK.
bool FeaturePass::HasCodes() {
  com::Ref<IEnumDXDataObjectSet> sets;
  if (FAILED(container_->get_ObjectSetsByType(voskSurveyOperationCodeObject, sets.Out()))) return false;
  for (com::Ref<IDXDataObjectSet> set; sets->Next(set.Out()) == S_OK && set;) {
    com::String name;
    if (SUCCEEDED(set->get_Name(name.Out())) && FeatureCodes::Knows(name)) return true;
  }
  return false;
}

HRESULT FeaturePass::Run(common::Progress* progress) {
  if (!HasCodes()) return S_OK;
  RETURN_IF_FAILED(WalkSequence(container_, progress, this));
  // No later code can end an arc that is still open at the end of the sequence, so it is ended
  // here, before the features are read.
  features_.EndArc();
  RETURN_IF_FAILED(AddSets());
  for (const CodedFeature& feature : features_.features()) {
    RETURN_IF_FAILED(progress->GoOn());
    if (feature.IsDrawn()) RETURN_IF_FAILED(AddFeature(feature));
  }
  return S_OK;
}

void FeaturePass::OnCoordinate(IDXDataObject* coordinate) {
  // A parent in role 1 makes this the coordinate of a station. Without one the ID is 0, and a
  // parent of any role will do.
  const CodedPoint station = PointOf(coordinate, 1);
  station.id != 0 ? features_.AddStation(station) : features_.AddCoordinate(PointOf(coordinate, -1));
}

void FeaturePass::OnSight(IDXDataObject* sight) { features_.AddSight(PointOf(sight, 2)); }

void FeaturePass::OnCode(IDXDataObject* code) {
  if (!FeatureCodes::Knows(codes_.CodeOf(code))) return;
  // The number passed here is the index that the push_back below gives the record, so only codes
  // that get this far may be counted.
  features_.AddCode(codes_.CodeOf(code), codes_.Text(code, 1).value_or(u""),
                    static_cast<int>(records_.size()));
  records_.push_back(com::Ref(code));
}

CodedPoint FeaturePass::PointOf(IDXDataObject* object, int32_t role) {
  int32_t count = 0;
  object->get_NumberOfParentObjects(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IDXDataObject> parent;
    com::Ref<IHostGeometry> geometry;
    int32_t own = 0;
    if (FAILED(object->GetParentObjectByIndex(i, parent.Out(), &own)) || (role >= 0 && own != role)) continue;
    const auto data = parent.As<IPointData>();
    if (!data) continue;
    CodedPoint point;
    VARIANT_BOOL empty = VARIANT_TRUE;
    data->get_Geometry(geometry.Out());
    const auto place = geometry.As<IHostPoint>();
    if (!place) return {};
    parent->get_ID(&point.id);
    place->get_IsEmpty(&empty);
    // A point without a position keeps its ID and is only marked as not placed.
    point.placed = !empty && SUCCEEDED(place->QueryCoords(&point.x, &point.y));
    // The geometry met first stays when the same point turns up again.
    places_.try_emplace(point.id, place);
    return point;
  }
  return {};
}

// ---- data objects

HRESULT FeaturePass::AddSets() {
  for (const FeatureSetName& wanted : features_.sets()) {
    com::Ref<IDXDataObjectSet> set, codes;
    com::Ref<IHostFields> fields;
    int32_t count = 0;
    RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyFeatureDataSet, &set));
    RETURN_IF_FAILED(set->put_Name(com::String(wanted.name).get()));
    RETURN_IF_FAILED(set.As<ISurveyFeatureDataSet>()->put_ShapeType(wanted.ofPoints ? hostGeometryPoint
                                                                                    : hostGeometryPolyline));
    // The set of the code lends its fields in their own order; AddFeature later copies the values
    // by index.
    RETURN_IF_FAILED(records_[wanted.code]->get_ObjectSet(codes.Out()));
    RETURN_IF_FAILED(codes.As<ISchema>()->get_Fields(fields.Out()));
    RETURN_IF_FAILED(fields->get_FieldCount(&count));
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IHostField> field;
      RETURN_IF_FAILED(fields->get_Field(i, field.Out()));
      RETURN_IF_FAILED(set->AddField(field, nullptr));
    }
    RETURN_IF_FAILED(container_->AddObjectSet(set));
    sets_.push_back(set);
  }
  return S_OK;
}

HRESULT FeaturePass::AddFeature(const CodedFeature& feature) {
  com::Ref<IDXDataObject> object;
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  const com::Ref<IDXDataObjectSet>& set = sets_[feature.set];
  const auto shape = Shape(feature);
  // Checked before CreateObject, so that a shape that can't be built leaves no object behind.
  if (!shape) return S_OK;
  RETURN_IF_FAILED(set->CreateObject(object.Out()));
  RETURN_IF_FAILED(object.As<ISurveyFeatureData>()->put_Geometry(shape));
  // A negative number means that there is no code record to take values from.
  if (feature.code < 0) return S_OK;
  RETURN_IF_FAILED(set.As<ISchema>()->get_Fields(fields.Out()));
  RETURN_IF_FAILED(fields->get_FieldCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Variant value;
    if (SUCCEEDED(records_[feature.code]->get_Value(i, value.Out()))) object->put_Value(i, value);
  }
  return S_OK;
}

// Hands out the stored point itself, not a copy, so the changes made here stay in places_. The ID
// must have gone through PointOf, since at() throws for any other.
com::Ref<IHostPoint> FeaturePass::Vertex(const CodedPoint& point) const {
  const com::Ref<IHostPoint>& place = places_.at(point.id);
  if (!point.placed) place->PutCoords(0, 0);  // the ID alone tells where it will be
  place.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
  place->put_ID(point.id);
  return place;
}

com::Ref<IHostGeometry> FeaturePass::Shape(const CodedFeature& feature) const {
  if (features_.sets()[feature.set].ofPoints) return Vertex(feature.strokes.front().to);
  com::Ref<IHostPolyline> line;
  if (FAILED(com::CreateObject(CLSID_HostPolyline, &line))) return nullptr;
  com::Ref<IHostSpatialReference> reference;
  if (!places_.empty()) places_.begin()->second->get_SpatialReference(reference.Out());
  line->put_SpatialReference(reference);
  line.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
  for (const Stroke& stroke : feature.strokes) {
    if (FAILED(AddStroke(stroke, line))) return nullptr;
  }
  return line;
}

// Vertices go in as points, arcs and circles as segments. The codes "-10:K P1 8:6 P2 P3 P4 11"
// give vertex 1, an arc through 2 to 3, then vertices 4 and 1.
HRESULT FeaturePass::AddStroke(const Stroke& stroke, IHostPolyline* line) const {
  if (stroke.kind == Stroke::kVertex) {
    return com::Query<IHostPointCollection>(line)->AddPoint(Vertex(stroke.to));
  }
  com::Ref<IHostCircularArcConstruction> arc;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostCircularArc, &arc));
  if (stroke.kind == Stroke::kArc) {
    RETURN_IF_FAILED(
        arc->ConstructThreePoints(Vertex(stroke.from), Vertex(stroke.through), Vertex(stroke.to)));
  } else {
    // The centre is a point of its own, outside places_. With code 8:3, P1 at (1, 0) and P3 at (3,
    // 0) give the centre (1, 0) and radius 2.
    com::Ref<IHostPoint> centre;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &centre));
    RETURN_IF_FAILED(centre->PutCoords(stroke.x, stroke.y));
    RETURN_IF_FAILED(arc->ConstructCircle(centre, stroke.radius, VARIANT_TRUE));
  }
  return com::Query<IHostCurve>(line)->AddSegment(arc.As<IHostSegment>());
}

}  // namespace codewright
