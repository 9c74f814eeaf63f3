// Geometries of the host: points, lines, areas, their constructions, queries and transformations.
//
// Angles are radians, counter-clockwise from +x. A missing height is NaN, a missing vertex identifier 0.
// Objects are shared: projecting, transforming and putting coordinates change them in place; `Clone` gives an
// independent one. Data from which nothing can be built is a failure, never a NaN.
#pragma once

#include "idl/host_clone.h"
#include "idl/host_spatial_reference.h"

enum HostGeometryType : int32_t {
  hostGeometryNull = 0,
  hostGeometryPoint = 1,
  hostGeometryMultipoint = 2,
  hostGeometryPolyline = 3,
  hostGeometryPolygon = 4,
  hostGeometryEnvelope = 5,
  hostGeometryPath = 6,
  hostGeometryRing = 11,
  hostGeometryLine = 13,
  hostGeometryCircularArc = 14,
  hostGeometryEllipticArc = 16,
};

enum HostHitPart : int32_t { hostHitVertex = 1, hostHitBoundary = 4 };

enum HostSpatialRelation : int32_t {
  hostRelationUndefined = 0,
  hostRelationIntersects = 1,
  hostRelationEnvelopeIntersects = 2,
  hostRelationWithin = 8,
};

// How far a curve reaches: extended beyond its to end along the tangent, or beyond both ends.
enum HostSegmentExtension : int32_t {
  hostNoExtension = 0,
  hostExtendBoth3 = 3,
  hostExtendBoth5 = 5,
  hostExtendTo = 8,
  hostExtendBoth = 12,
};

enum HostTransformDirection : int32_t { hostTransformForward = 0, hostTransformReverse = 1 };

struct HostPointRecord {
  double x, y;
};
struct HostPointZRecord {
  double x, y, z;
};

// Answered when a geometry lies outside the domain of the reference it shall be stored in.
inline constexpr HRESULT HOST_E_COORDINATES_OUT_OF_BOUNDS = MakeResult(0x80040238);

struct IHostEnvelope;
struct IHostPoint;

// ---- faces of every geometry

struct IHostGeometry : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F339AB68-7BB2-4DAF-9258-F487199C8D30}"_guid;
  virtual HRESULT get_GeometryType(HostGeometryType* Type) = 0;
  virtual HRESULT get_Dimension(int32_t* Dimension) = 0;                        // 0 points, 1 lines, 2 areas
  virtual HRESULT get_SpatialReference(IHostSpatialReference** Reference) = 0;  // shared, may be null
  virtual HRESULT put_SpatialReference(IHostSpatialReference* Reference) = 0;   // leaves the coordinates
  virtual HRESULT get_IsEmpty(VARIANT_BOOL* IsEmpty) = 0;
  virtual HRESULT SetEmpty() = 0;
  virtual HRESULT QueryEnvelope(IHostEnvelope* Envelope) = 0;  // into an existing one
  virtual HRESULT get_Envelope(IHostEnvelope** Envelope) = 0;  // a copy
  // To a null or unknown reference nothing changes; from one, only the reference
  // does. A failure leaves the geometry as it was.
  virtual HRESULT Project(IHostSpatialReference* Reference) = 0;
};

struct IHostHeightAware : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CF0BA5BC-9513-4F14-B414-8AD0CB652B55}"_guid;
  virtual HRESULT get_HeightAware(VARIANT_BOOL* Aware) = 0;
  virtual HRESULT put_HeightAware(VARIANT_BOOL Aware) = 0;
};

// Vertices can carry identifiers, stored with the shape; they are readable while the switch is on.
struct IHostVertexIdSwitch : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{739A1669-E870-11D2-9F30-00C04F6BDF0D}"_guid;
  virtual HRESULT VertexIdsOn(VARIANT_BOOL* On) = 0;
  virtual HRESULT SetVertexIdsOn(VARIANT_BOOL On) = 0;
  virtual HRESULT get_VertexIdsComplete(VARIANT_BOOL* Complete) = 0;  // no vertex is without one
  virtual HRESULT DropVertexIds() = 0;
};
using IHostFeatureFacet = IHostVertexIdSwitch;

struct IHostHitTest : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0EB12C6E-18F6-11D1-8337-0000F8775BE9}"_guid;
  // S_OK: hit, S_FALSE: nothing within the radius. Places for results that aren't wanted are null.
  virtual HRESULT HitTest(IHostPoint* QueryPoint, double Radius, HostHitPart Part, IHostPoint* HitPoint,
                          double* Distance, int32_t* PartIndex, int32_t* VertexIndex, VARIANT_BOOL* RightSide,
                          VARIANT_BOOL* Hit) = 0;
};
using IHostGeometryCopy = IHostHitTest;

struct IHostGeometryProximity : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{55F11432-B423-4709-BADA-03C646983C3B}"_guid;
  virtual HRESULT ReturnDistance(IHostGeometry* Other, double* Distance) = 0;
  virtual HRESULT QueryNearestPoint(IHostPoint* Point, IHostPoint* Nearest) = 0;
};

struct IHostGeometryRelation : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{49021997-31B0-42CA-91AC-7C4DDC6481C8}"_guid;
  virtual HRESULT Contains(IHostGeometry* Other, VARIANT_BOOL* Result) = 0;
  virtual HRESULT Within(IHostGeometry* Other, VARIANT_BOOL* Result) = 0;
  virtual HRESULT Disjoint(IHostGeometry* Other, VARIANT_BOOL* Result) = 0;
  virtual HRESULT Overlaps(IHostGeometry* Other, VARIANT_BOOL* Result) = 0;
};

struct IHostGeometryTopology : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{475A9F54-7E25-4810-B928-071050ACAD88}"_guid;
  // The part of this geometry inside an envelope or polygon; may be empty. `Dimension` is this one's.
  virtual HRESULT Intersect(IHostGeometry* Other, int32_t Dimension, IHostGeometry** Result) = 0;
};

// ---- transformations; other servers implement them as well

struct IHostTransformation : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4F4EEB1E-C7A1-4774-AD6E-D568F9F85DA2}"_guid;
  virtual HRESULT TransformPoints(HostTransformDirection Direction, int32_t Count,
                                  const HostPointRecord* From,
                                  HostPointRecord* To) = 0;  // `To` may be `From`
};

struct IHostTransform2D : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3BE78AD0-886E-11D1-BC78-0000F875BCCE}"_guid;
  virtual HRESULT Transform(HostTransformDirection Direction, IHostTransformation* Transformation) = 0;
};
using IHostMeasurementFacet = IHostTransform2D;

struct IHostControlPointTransformation : IHostTransformation {
  using Base = IHostTransformation;
  static constexpr GUID iid = "{CD315758-16AE-4438-99B3-F5FFA6BCF3F3}"_guid;
  virtual HRESULT DefineAffine(int32_t Count, const HostPointRecord* From, const HostPointRecord* To) = 0;
  virtual HRESULT DefineHelmert(int32_t Count, const HostPointRecord* From, const HostPointRecord* To) = 0;
};

// A shift between two datums. Between known systems the points are longitudes (x) and latitudes (y) in
// radians, east of each system's own prime meridian, and ellipsoidal heights in metres; with an unknown one
// they are its coordinates as they stand.
struct IHostGeoTransformation : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5798E3F4-F828-4191-BF9F-08E4539255F6}"_guid;
  virtual HRESULT TransformPoints(HostTransformDirection Direction, IHostSpatialReference* FromSystem,
                                  IHostSpatialReference* ToSystem, int32_t Count,
                                  const HostPointZRecord* From, HostPointZRecord* To) = 0;
};

struct IHostGeometryFacetZ : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3E6C19F8-82D7-44C7-B1BB-D8ADB7F53808}"_guid;
  // `Transformation` may be null: then as IHostGeometry::Project.
  virtual HRESULT ProjectWith(IHostSpatialReference* Reference, HostTransformDirection Direction,
                              IHostGeoTransformation* Transformation) = 0;
};

// Translations in metres.
struct IHostGeocentricTranslation : IHostGeoTransformation {
  using Base = IHostGeoTransformation;
  static constexpr GUID iid = "{063954B0-C1FB-11D2-BD07-0000F875BCCE}"_guid;
  virtual HRESULT PutParameters(double Dx, double Dy, double Dz) = 0;
  virtual HRESULT GetParameters(double* Dx, double* Dy, double* Dz) = 0;
};
struct IHostMolodenskyTransformation : IHostGeoTransformation {
  using Base = IHostGeoTransformation;
  static constexpr GUID iid = "{0CDF92B3-C2A0-11D2-BD08-0000F875BCCE}"_guid;
  virtual HRESULT PutParameters(double Dx, double Dy, double Dz) = 0;
  virtual HRESULT GetParameters(double* Dx, double* Dy, double* Dz) = 0;
};
// Translations in metres, rotations in radians, scale difference in parts per million.
struct IHostPositionVectorTransformation : IHostGeoTransformation {
  using Base = IHostGeoTransformation;
  static constexpr GUID iid = "{063954B1-C1FB-11D2-BD07-0000F875BCCE}"_guid;
  virtual HRESULT PutParameters(double Dx, double Dy, double Dz, double Rx, double Ry, double Rz,
                                double ScaleDifference) = 0;
  virtual HRESULT GetParameters(double* Dx, double* Dy, double* Dz, double* Rx, double* Ry, double* Rz,
                                double* ScaleDifference) = 0;
};
struct IHostCoordinateFrameTransformation : IHostGeoTransformation {
  using Base = IHostGeoTransformation;
  static constexpr GUID iid = "{0CDF92B2-C2A0-11D2-BD08-0000F875BCCE}"_guid;
  virtual HRESULT PutParameters(double Dx, double Dy, double Dz, double Rx, double Ry, double Rz,
                                double ScaleDifference) = 0;
  virtual HRESULT GetParameters(double* Dx, double* Dy, double* Dz, double* Rx, double* Ry, double* Rz,
                                double* ScaleDifference) = 0;
};
struct IHostGridTransformation : IHostGeoTransformation {
  using Base = IHostGeoTransformation;
  static constexpr GUID iid = "{B807845E-DA8A-11D3-9F60-00C04F6BDD7F}"_guid;
  virtual HRESULT PutParameters() = 0;
};
// Both systems differ in their prime meridian only.
struct IHostLongitudeRotation : IHostGeoTransformation {
  using Base = IHostGeoTransformation;
  static constexpr GUID iid = "{64C7C780-DA8B-11D3-9F60-00C04F6BDD7F}"_guid;
};

// ---- points

struct IHostPoint : IHostGeometry {
  using Base = IHostGeometry;
  static constexpr GUID iid = "{C5A50AC0-9117-4230-9B7F-8A59645DF326}"_guid;
  virtual HRESULT PutCoords(double X, double Y) = 0;
  virtual HRESULT QueryCoords(double* X, double* Y) = 0;
  virtual HRESULT get_X(double* X) = 0;
  virtual HRESULT put_X(double X) = 0;
  virtual HRESULT get_Y(double* Y) = 0;
  virtual HRESULT put_Y(double Y) = 0;
  virtual HRESULT get_Z(double* Z) = 0;
  virtual HRESULT put_Z(double Z) = 0;
  virtual HRESULT get_ID(int32_t* ID) = 0;
  virtual HRESULT put_ID(int32_t ID) = 0;
  virtual HRESULT Compare(IHostPoint* Other,
                          int32_t* Result) = 0;  // 0: same coordinates; else -1, 1 by x, y, z
};

struct IHostPolyline;

// Positions on a curve are lengths from its start, or ratios of its length.
struct IHostPointConstruction : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FEEB7091-DF61-4523-B0EA-13B7D5BC753C}"_guid;
  virtual HRESULT ConstructAngleDistance(IHostPoint* From, double Angle, double Distance) = 0;
  virtual HRESULT ConstructAlong(IHostGeometry* Curve, HostSegmentExtension Extension, double Distance,
                                 VARIANT_BOOL AsRatio) = 0;
  // As along, then sideways; a positive offset lies to the right.
  virtual HRESULT ConstructOffset(IHostGeometry* Curve, HostSegmentExtension Extension, double Distance,
                                  VARIANT_BOOL AsRatio, double Offset) = 0;
};

struct IHostVertexEnumerator : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{36B05FF6-3990-4E54-B7AA-5BD1E82BECFA}"_guid;
  // Fills `Point`; S_FALSE after the last vertex.
  virtual HRESULT Next(IHostPoint* Point, int32_t* Part, int32_t* Vertex) = 0;
  virtual HRESULT Reset() = 0;
  virtual HRESULT SetPosition(int32_t Part, int32_t Vertex) = 0;
  virtual HRESULT SetID(int32_t ID) = 0;  // of the vertex at the position, in the geometry itself
  virtual HRESULT SetCoords(double X, double Y) = 0;
};

// The vertices of a multipoint, path, polyline or polygon, over all parts; a ring ends with its first one.
// Behind them, and not in their count, come the points that arcs were drawn through.
struct IHostPointCollection : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{18BD9BA1-CE4A-4990-992D-1287FAE32FCE}"_guid;
  virtual HRESULT get_PointCount(int32_t* Count) = 0;
  virtual HRESULT get_Point(int32_t Index, IHostPoint** Point) = 0;  // a copy; see UpdatePoint
  virtual HRESULT AddPoint(IHostPoint* Point) = 0;
  virtual HRESULT InsertPoint(int32_t Index, IHostPoint* Point) = 0;
  virtual HRESULT UpdatePoint(int32_t Index, IHostPoint* Point) = 0;
  virtual HRESULT RemovePoints(int32_t Index, int32_t Count) = 0;
  virtual HRESULT get_VertexEnumerator(IHostVertexEnumerator** Enumerator) = 0;
};

// The parts of a polyline or polygon (paths, rings), held and not copied, or the points of a multipoint.
struct IHostGeometryCollection : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{43DB5143-C578-4D29-9FF7-B3D71F8F960B}"_guid;
  virtual HRESULT get_GeometryCount(int32_t* Count) = 0;
  virtual HRESULT get_Geometry(int32_t Index, IHostGeometry** Geometry) = 0;
  virtual HRESULT AddGeometry(IHostGeometry* Geometry) = 0;
  virtual HRESULT RemoveGeometries(int32_t Index, int32_t Count) = 0;
  virtual HRESULT GeometriesChanged() = 0;
};

// ---- segments

struct IHostSegment : IHostGeometry {
  using Base = IHostGeometry;
  static constexpr GUID iid = "{232295E4-A4BF-428F-9A1B-C8F8B16A9E61}"_guid;
  virtual HRESULT get_FromPoint(IHostPoint** Point) = 0;  // copies
  virtual HRESULT put_FromPoint(IHostPoint* Point) = 0;
  virtual HRESULT get_ToPoint(IHostPoint** Point) = 0;
  virtual HRESULT put_ToPoint(IHostPoint* Point) = 0;
  virtual HRESULT get_Length(double* Length) = 0;
  virtual HRESULT ReverseOrientation() = 0;
};

struct IHostSegmentEndpoints : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{058DEF33-2848-11D4-9F82-00C04F6BC8E8}"_guid;
  virtual HRESULT SetEndpoints(IHostPoint* From, IHostPoint* To) = 0;  // an arc keeps its central angle
};

struct IHostLineSegment : IHostSegment {
  using Base = IHostSegment;
  static constexpr GUID iid = "{B2980091-4C29-4EC6-A8BF-65085A867AB0}"_guid;
  virtual HRESULT PutCoords(IHostPoint* From, IHostPoint* To) = 0;
  virtual HRESULT get_Angle(double* Angle) = 0;
};

// A central angle is positive counter-clockwise.
struct IHostCircularArc : IHostSegment {
  using Base = IHostSegment;
  static constexpr GUID iid = "{189A7A9F-14CC-43B2-A42B-80F64C5B6CD4}"_guid;
  virtual HRESULT PutCoordsByAngle(IHostPoint* Centre, double StartAngle, double CentralAngle,
                                   double Radius) = 0;
  virtual HRESULT PutCoords(IHostPoint* Centre, IHostPoint* From, IHostPoint* To,
                            VARIANT_BOOL CounterClockwise) = 0;
  virtual HRESULT get_CenterPoint(IHostPoint** Centre) = 0;
  virtual HRESULT get_Radius(double* Radius) = 0;
  virtual HRESULT put_Radius(double Radius) = 0;  // about the centre
  virtual HRESULT get_StartAngle(double* Angle) = 0;
  virtual HRESULT get_CentralAngle(double* Angle) = 0;
  virtual HRESULT get_IsCounterClockwise(VARIANT_BOOL* CounterClockwise) = 0;
};

// Arcs from two of chord, arc length, radius and central angle start at `From`;
// `ChordAngle` is the direction to their other end.
struct IHostCircularArcConstruction : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{816EF7B6-FF56-49A7-A4FF-89403092E66F}"_guid;
  virtual HRESULT ConstructChordArc(IHostPoint* From, double ChordAngle, VARIANT_BOOL CounterClockwise,
                                    double Chord, double Arc) = 0;
  virtual HRESULT ConstructAngleArc(IHostPoint* From, double ChordAngle, VARIANT_BOOL CounterClockwise,
                                    double CentralAngle, double Arc) = 0;
  virtual HRESULT ConstructRadiusArc(IHostPoint* From, double ChordAngle, VARIANT_BOOL CounterClockwise,
                                     double Radius, double Arc) = 0;
  virtual HRESULT ConstructRadiusChord(IHostPoint* From, double ChordAngle, VARIANT_BOOL CounterClockwise,
                                       double Radius, double Chord, VARIANT_BOOL Minor) = 0;
  virtual HRESULT ConstructAngleChord(IHostPoint* From, double ChordAngle, VARIANT_BOOL CounterClockwise,
                                      double CentralAngle, double Chord) = 0;
  virtual HRESULT ConstructRadiusAngle(IHostPoint* From, double ChordAngle, VARIANT_BOOL CounterClockwise,
                                       double Radius, double CentralAngle) = 0;
  // Tangent to both lines, extended as needed, in the angle where `Hint` lies; from the first to the second.
  virtual HRESULT ConstructFillet(IHostSegment* First, IHostSegment* Second, double Radius,
                                  IHostPoint* Hint) = 0;
  virtual HRESULT ConstructThreePoints(IHostPoint* From, IHostPoint* Through, IHostPoint* To) = 0;
  virtual HRESULT ConstructCircle(IHostPoint* Centre, double Radius, VARIANT_BOOL CounterClockwise) = 0;
};

struct IHostEllipticArc : IHostSegment {
  using Base = IHostSegment;
  static constexpr GUID iid = "{D41F3561-0A82-4FA2-9D69-D6CEF60E91E4}"_guid;
  virtual HRESULT PutCoordsByAngle(IHostPoint* Centre, double StartAngle, double CentralAngle,
                                   double Rotation, double SemiMajor, double MinorMajorRatio) = 0;
};
using IHostPointToolFacet = IHostEllipticArc;

// ---- lines and areas

struct IHostPolyline : IHostGeometry {
  using Base = IHostGeometry;
  static constexpr GUID iid = "{C8C555F2-8849-42DD-8772-5CC68961384F}"_guid;
  virtual HRESULT get_FromPoint(IHostPoint** Point) = 0;  // copies
  virtual HRESULT put_FromPoint(IHostPoint* Point) = 0;
  virtual HRESULT get_ToPoint(IHostPoint** Point) = 0;
  virtual HRESULT put_ToPoint(IHostPoint* Point) = 0;
  virtual HRESULT get_Length(double* Length) = 0;
  // The nearest position on the line: where it lies, how far along, how far away and on which side.
  virtual HRESULT QueryPointAndDistance(HostSegmentExtension Extension, IHostPoint* Point,
                                        VARIANT_BOOL AsRatio, IHostPoint* Nearest, double* DistanceAlong,
                                        double* DistanceFrom, VARIANT_BOOL* RightSide) = 0;
  virtual HRESULT GetSubCurve(double From, double To, VARIANT_BOOL AsRatio, IHostPolyline** Curve) = 0;
  virtual HRESULT ReverseOrientation() = 0;
  virtual HRESULT Simplify() = 0;  // drops segments without length
};

struct IHostSegmentEnumerator : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3D7F44C5-BDA7-4F1A-A903-9778F8397535}"_guid;
  // The very segments, in order; S_FALSE and null after the last.
  virtual HRESULT Next(IHostSegment** Segment, int32_t* Part, int32_t* Index) = 0;
  virtual HRESULT Reset() = 0;
};

// The segments of a polyline, polygon, path or ring, counted over all parts. Segments are held, not copied:
// what is done to one later shows in the line.
struct IHostCurve : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6B557E89-6EF3-4832-8FA7-D7BA1B2C42C7}"_guid;
  virtual HRESULT AddSegment(IHostSegment* Segment) = 0;
  virtual HRESULT InsertSegment(int32_t Index, IHostSegment* Segment) = 0;
  virtual HRESULT get_SegmentCount(int32_t* Count) = 0;
  virtual HRESULT get_Segment(int32_t Index, IHostSegment** Segment) = 0;
  // Other segments in place of `Count` from `Index` on; `Segments` may be null with `NewCount` 0.
  virtual HRESULT ReplaceSegments(int32_t Index, int32_t Count, int32_t NewCount,
                                  IHostSegment** Segments) = 0;
  virtual HRESULT SegmentsChanged() = 0;
  virtual HRESULT Segments(IHostSegmentEnumerator** Enumerator) = 0;
};

// A polygon of one or more rings.
struct IHostRing : IHostGeometry {
  using Base = IHostGeometry;
  static constexpr GUID iid = "{33BCAFBB-DBE8-4B2A-998B-CD1B655DA84E}"_guid;
  virtual HRESULT get_Area(double* Area) = 0;  // positive when the outer ring runs clockwise
  virtual HRESULT get_Length(double* Length) = 0;
  virtual HRESULT Simplify() = 0;  // closes rings, drops segments without length
  // The border of an envelope in another reference: cut into steps of at most `Step`, then projected.
  virtual HRESULT SetFromEnvelope(IHostEnvelope* Envelope, IHostSpatialReference* Reference, double Step) = 0;
};
using IHostRingFacet = IHostRing;
using IHostRingFacet2 = IHostRing;

struct IHostMultipoint : IHostGeometry {
  using Base = IHostGeometry;
  static constexpr GUID iid = "{029E834A-D666-445C-B61D-C04B372A909F}"_guid;
  // Replaces the points by the intersections. Two circles: the one left of the way from the first centre to
  // the second comes first; else they come in order along the first segment. The three optional places are
  // the positions on both segments (lengths) and whether the segments only touch; they may be null.
  virtual HRESULT ConstructIntersection(IHostSegment* First, HostSegmentExtension FirstExtension,
                                        IHostSegment* Second, HostSegmentExtension SecondExtension,
                                        VARIANT* FirstPositions, VARIANT* SecondPositions,
                                        VARIANT* Tangent) = 0;
};
using IHostMultipointFacet = IHostMultipoint;

// Bounds may be put one by one, through states where a minimum exceeds its maximum.
struct IHostEnvelope : IHostGeometry {
  using Base = IHostGeometry;
  static constexpr GUID iid = "{2D04A6FA-9810-4ABC-8A34-D8B2A2C15026}"_guid;
  virtual HRESULT PutCoords(double XMin, double YMin, double XMax, double YMax) = 0;
  virtual HRESULT QueryCoords(double* XMin, double* YMin, double* XMax, double* YMax) = 0;
  virtual HRESULT get_XMin(double* XMin) = 0;
  virtual HRESULT put_XMin(double XMin) = 0;
  virtual HRESULT get_YMin(double* YMin) = 0;
  virtual HRESULT put_YMin(double YMin) = 0;
  virtual HRESULT get_XMax(double* XMax) = 0;
  virtual HRESULT put_XMax(double XMax) = 0;
  virtual HRESULT get_YMax(double* YMax) = 0;
  virtual HRESULT put_YMax(double YMax) = 0;
  virtual HRESULT get_ZMin(double* ZMin) = 0;
  virtual HRESULT put_ZMin(double ZMin) = 0;
  virtual HRESULT get_ZMax(double* ZMax) = 0;
  virtual HRESULT put_ZMax(double ZMax) = 0;
  virtual HRESULT get_Width(double* Width) = 0;
  virtual HRESULT get_Height(double* Height) = 0;
  virtual HRESULT Union(IHostEnvelope* Other) = 0;  // an empty one changes nothing
  virtual HRESULT Intersect(IHostEnvelope* Other) = 0;
  virtual HRESULT Expand(double Dx, double Dy, VARIANT_BOOL AsRatio) = 0;  // on each side, or by factors
  virtual HRESULT CenterAt(IHostPoint* Point) = 0;
};

// Answered by whatever has a place on the map: classes, layers, surveys.
struct IHostSpatialDataset : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{AB0CCBD6-89B3-4B9B-A07D-DFA6089BCDA8}"_guid;
  virtual HRESULT get_SpatialReference(IHostSpatialReference** Reference) = 0;
  virtual HRESULT get_Extent(IHostEnvelope** Extent) = 0;
};

inline constexpr CLSID CLSID_HostPoint = "{5FDCB7D5-D554-42B3-9364-64537B261B9F}"_guid;
inline constexpr CLSID CLSID_HostMultipoint = "{EE60A3FE-B360-4CF6-B9AD-BBD212931E57}"_guid;
inline constexpr CLSID CLSID_HostPolyline = "{EF1E6FE5-7A42-4256-A1F4-DB22ADE757A1}"_guid;
inline constexpr CLSID CLSID_HostPolygon = "{30707211-52D5-11D0-A8F2-00608C85EDE5}"_guid;  // a single path
inline constexpr CLSID CLSID_HostRing = "{14D6F8EE-FA6D-4D6F-800D-E463F2B87252}"_guid;     // a polygon
inline constexpr CLSID CLSID_HostSingleRing =
    "{99D03BCA-B886-4C4D-B52A-778514280FA4}"_guid;  // one ring of a polygon
inline constexpr CLSID CLSID_HostLineSegment = "{232E15DA-FEEC-4B19-9083-196281B306F6}"_guid;
inline constexpr CLSID CLSID_HostCircularArc = "{DF3FB39C-29AC-4C71-8F28-2ACD23B1DD2A}"_guid;
inline constexpr CLSID CLSID_HostPointToolObject =
    "{8CBE9B9E-35EF-494A-9919-4FC3E010D648}"_guid;  // an elliptic arc
inline constexpr CLSID CLSID_HostEnvelope = "{D4E7881D-18D9-48D8-AE65-43A7068F472A}"_guid;
inline constexpr CLSID CLSID_HostControlPointTransformation = "{6FA1A8D6-D264-11D2-9F29-00C04F6BDD7F}"_guid;
inline constexpr CLSID CLSID_HostGeocentricTranslation = "{0F024430-C1F8-11D2-BD07-0000F875BCCE}"_guid;
inline constexpr CLSID CLSID_HostMolodenskyTransformation = "{0CDF92B0-C2A0-11D2-BD08-0000F875BCCE}"_guid;
inline constexpr CLSID CLSID_HostAbridgedMolodenskyTransformation =
    "{DD2F68D0-C6B0-11D2-BD09-0000F875BCCE}"_guid;
inline constexpr CLSID CLSID_HostPositionVectorTransformation = "{0CDF92B1-C2A0-11D2-BD08-0000F875BCCE}"_guid;
inline constexpr CLSID CLSID_HostCoordinateFrameTransformation =
    "{0F024431-C1F8-11D2-BD07-0000F875BCCE}"_guid;
inline constexpr CLSID CLSID_HostNadconTransformation = "{D661941C-DA8A-11D3-9F60-00C04F6BDD7F}"_guid;
inline constexpr CLSID CLSID_HostHarnTransformation = "{DF146878-DA8A-11D3-9F60-00C04F6BDD7F}"_guid;
inline constexpr CLSID CLSID_HostLongitudeRotation = "{6F3C0002-DA7F-11D3-9F60-00C04F6BDD7F}"_guid;
