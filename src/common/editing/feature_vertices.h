// The vertices of features and their links: a vertex carries the unique ID of the survey point that it is
// linked to, 0 for none. The vertex that closes a ring is its first one again and isn't counted on its own.
//
// Shapes are never projected as a whole, since that turns arcs into many vertices; positions are.
#pragma once

#include <limits>
#include <span>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/host_layers.h"
#include "idl/host_tables.h"

namespace common {

struct FeatureVertex {
  int32_t number = 0;  // in the stored shape, over all parts
  int32_t id = 0;
  double x = 0, y = 0;
  double z = std::numeric_limits<double>::quiet_NaN();  // without a height
};

// In the shape's own reference. A shape that can't carry IDs has none.
HRESULT ReadVertices(IHostGeometry* shape, std::vector<FeatureVertex>* vertices);
// All that can be linked: behind the vertices come the points that arcs were drawn through.
HRESULT ReadLinkable(IHostGeometry* shape, std::vector<FeatureVertex>* places);
// Without one of the references the positions stay.
HRESULT ProjectVertices(IHostSpatialReference* from, IHostSpatialReference* to,
                        std::vector<FeatureVertex>* vertices);
// The first among equals; null: none lies within the radius.
const FeatureVertex* NearestVertex(std::span<const FeatureVertex> vertices, double x, double y,
                                   double radius);

// Whose extent lies within the radius, in the place's unit.
HRESULT FindFeatures(IHostRenderedFeatureLayer* layer, IHostPoint* place, double radius,
                     std::vector<com::Ref<IHostFeature>>* found);

struct FoundVertex {
  com::Ref<IHostFeature> feature;
  FeatureVertex vertex;  // in the reference of the place
};
// Of each feature the vertex next to the place, if it lies within the radius, in the place's unit.
HRESULT FindVertices(IHostFeatureClass* features, IHostPoint* place, double radius,
                     std::vector<FoundVertex>* found);
HRESULT FindVertices(IHostRenderedFeatureLayer* layer, IHostPoint* place, double radius,
                     std::vector<FoundVertex>* found);

struct VertexID {
  int32_t number, id;
};
HRESULT PutVertexIDs(IHostGeometry* shape, std::span<const VertexID> ids);
HRESULT LinkEnds(IHostPolyline* line, ISurveyPoint* from, ISurveyPoint* to);
// A feature that can't be stored keeps its shape: others may hold it, and would store the new one later.
HRESULT StoreShape(IHostFeature* feature, IHostGeometry* shape);
// Into a fresh copy of the shape, which is stored once.
HRESULT StoreVertexIDs(IHostFeature* feature, std::span<const VertexID> ids);
// Those that are linked to one of the points now; others may have changed the feature. In an edit session and
// operation of their own where none is open.
HRESULT UnlinkVertices(IHostWorkspace* workspace, IHostFeature* feature, std::span<const int32_t> points);

}  // namespace common
