/*
 * Reads coordinate systems through PROJ and converts points between them. Definitions arrive as
 * WKT or EPSG codes, pass through Read and Describe and become plain Crs values, which are cached
 * for all threads by their text. PROJ's own objects never leave their thread: where one is needed
 * again, Open rebuilds it from the stored WKT. Convert and IsSameSystem both rely on WayBetween,
 * which works out once per thread and pair of systems whether a factor is enough or a PROJ
 * pipeline is needed.
 */
#include "geometry/core/crs.h"

#include <proj.h>
#include <proj_experimental.h>

#include <atomic>
#include <map>
#include <mutex>
#include <unordered_map>

namespace geometry {

namespace {

// One deleter for all PROJ types used here; the overload picks the matching destroy function.
struct Closer {
  void operator()(PJ* object) const { proj_destroy(object); }
  void operator()(PJ_OBJ_LIST* list) const { proj_list_destroy(list); }
  void operator()(PJ_OPERATION_FACTORY_CONTEXT* context) const {
    proj_operation_factory_context_destroy(context);
  }
  void operator()(PJ_CONTEXT* context) const { proj_context_destroy(context); }
};
template <class T>
using Owned = std::unique_ptr<T, Closer>;

// How to get from one system to another: by a factor alone, or through PROJ.
struct Way {
  // The factor counts only where there is no pipeline. With `valid` false there is no way at all,
  // which is remembered like any other result.
  double factor = 1;
  Owned<PJ> pipeline;
  bool valid = true;
};

// PROJ's contexts and the objects made in them belong to one thread.
struct ThreadState {
  ThreadState() : context(proj_context_create()) {
    proj_log_level(context.get(), PJ_LOG_NONE);
    // Without network access, PROJ uses only the grids that are installed.
    proj_context_set_enable_network(context.get(), 0);
  }
  // Must stay the first member: members are destroyed in reverse order, and the objects below need
  // their context until they are gone.
  Owned<PJ_CONTEXT> context;
  std::map<std::pair<uint64_t, uint64_t>, Way> ways;
  std::map<std::string, Owned<PJ>> gridShifts;
};
ThreadState& Thread() {
  thread_local ThreadState state;
  return state;
}
PJ_CONTEXT* Context() { return Thread().context.get(); }

// Options for PROJ's WKT export, ended by a null. Definitions on one line can be compared as text.
constexpr const char* kOneLine[] = {"MULTILINE=NO", nullptr};
constexpr std::size_t kCacheSize = 256;  // definitions, and ways of one thread; few programs come near

// What has been read lately, by its text; reading costs about a millisecond.
class Definitions {
 public:
  // Returns a copy, since another thread may empty the cache as soon as the lock is released. A
  // definition without a crs means that nothing was found.
  CrsDefinition Find(const std::string& key) {
    std::lock_guard lock(mutex_);
    const auto found = known_.find(key);
    return found == known_.end() ? CrsDefinition() : found->second;
  }
  void Add(const std::string& key, const CrsDefinition& definition) {
    std::lock_guard lock(mutex_);
    // A full cache is emptied as a whole, which needs no record of use; what is still wanted is
    // simply read again.
    if (known_.size() >= kCacheSize) known_.clear();
    known_[key] = definition;
  }

 private:
  std::mutex mutex_;
  std::unordered_map<std::string, CrsDefinition> known_;
};
Definitions& Known() {
  static Definitions definitions;
  return definitions;
}

// PROJ returns null for a text that it doesn't have, and a std::string must not be made from that.
std::string Text(const char* text) { return text ? text : ""; }

// Takes the unit of the first axis for the whole system. The factor stays 0 if there is no
// coordinate system to ask, and Describe refuses such a unit.
Unit UnitOf(const PJ* crs) {
  const Owned<PJ> system(proj_crs_get_coordinate_system(Context(), crs));
  const char* name = nullptr;
  Unit unit{"", 0};
  if (system) {
    proj_cs_get_axis_info(Context(), system.get(), 0, nullptr, nullptr, nullptr, &unit.factor, &name, nullptr,
                          nullptr);
  }
  unit.name = Text(name);
  return unit;
}

// Makes the PROJ object in the calling thread's context; it is null if the text can't be read.
Owned<PJ> Open(const Crs& crs) {
  return Owned<PJ>(proj_create_from_wkt(Context(), crs.wkt.c_str(), nullptr, nullptr, nullptr));
}

void ReadDatum(const PJ* object, Crs* crs) {
  PJ_CONTEXT* context = Context();
  // The forced variant also gives an answer for systems that refer to an ensemble of datums
  // instead of a single one.
  if (const Owned<PJ> datum{proj_crs_get_datum_forced(context, object)}) {
    crs->datum = Text(proj_get_name(datum.get()));
  }
  if (const Owned<PJ> spheroid{proj_get_ellipsoid(context, object)}) {
    crs->spheroid = Text(proj_get_name(spheroid.get()));
    proj_ellipsoid_get_parameters(context, spheroid.get(), &crs->semiMajor, &crs->semiMinor, nullptr,
                                  nullptr);
  }
  if (const Owned<PJ> meridian{proj_get_prime_meridian(context, object)}) {
    crs->meridian = Text(proj_get_name(meridian.get()));
    double factor = 0;
    proj_prime_meridian_get_parameters(context, meridian.get(), &crs->meridianLongitude, &factor, nullptr);
    // The longitude comes in the meridian's own unit and the factor leads to radians; the result
    // is in degrees. Paris at 2.5969213 grads becomes 2.33722917.
    crs->meridianLongitude *= factor * 180 / kPi;
  }
}

// Copies the name of the method and its parameters in PROJ's order. Values are stored as PROJ
// gives them, without their units.
void ReadProjection(const PJ* object, Crs* crs) {
  PJ_CONTEXT* context = Context();
  const Owned<PJ> operation(proj_crs_get_coordoperation(context, object));
  if (!operation) return;
  const char* method = nullptr;
  proj_coordoperation_get_method_info(context, operation.get(), &method, nullptr, nullptr);
  crs->projection = Text(method);
  const int count = proj_coordoperation_get_param_count(context, operation.get());
  for (int i = 0; i < count; ++i) {
    const char* name = nullptr;
    double value = 0;
    proj_coordoperation_get_param(context, operation.get(), i, &name, nullptr, nullptr, &value, nullptr,
                                  nullptr, nullptr, nullptr, nullptr, nullptr);
    crs->parameters.push_back({Text(name), value});
  }
}

// Turns a PROJ object into a Crs, or returns null unless it is a two-dimensional geographic or a
// projected system, with or without a shift bound to it. Projected systems call this once more for
// their base, which is geographic and so ends the recursion.
CrsRef Describe(const PJ* object) {
  static std::atomic<uint64_t> lastSerial{0};
  PJ_CONTEXT* context = Context();
  Owned<PJ> inner;  // below a shift to WGS 84 that the definition carries itself
  const PJ* plain = object;
  if (proj_get_type(object) == PJ_TYPE_BOUND_CRS) {
    inner.reset(proj_get_source_crs(context, object));
    plain = inner.get();
  }
  const PJ_TYPE type = plain ? proj_get_type(plain) : PJ_TYPE_UNKNOWN;
  if (type != PJ_TYPE_GEOGRAPHIC_2D_CRS && type != PJ_TYPE_PROJECTED_CRS) return nullptr;

  auto crs = std::make_shared<Crs>();
  // Written from the whole object, so that a bound shift survives in the text, while name, code,
  // unit and datum are those of the system below it.
  crs->wkt = Text(proj_as_wkt(context, object, PJ_WKT2_2019, kOneLine));
  crs->geographic = type == PJ_TYPE_GEOGRAPHIC_2D_CRS;
  crs->name = Text(proj_get_name(plain));
  crs->remarks = Text(proj_get_remarks(plain));
  // Only EPSG's own codes are taken; numbers of other authorities could be mistaken for them.
  if (Text(proj_get_id_auth_name(plain, 0)) == "EPSG") {
    crs->code = std::atoi(Text(proj_get_id_code(plain, 0)).c_str());
  }
  crs->unit = UnitOf(plain);
  if (crs->wkt.empty() || !(crs->unit.factor > 0)) return nullptr;
  ReadDatum(plain, crs.get());
  if (!crs->geographic) {
    ReadProjection(plain, crs.get());
    const Owned<PJ> base(proj_crs_get_geodetic_crs(context, plain));
    crs->base = base ? Describe(base.get()) : nullptr;
    if (!crs->base) return nullptr;
  }
  // Serials are unique while the program runs, which lets them stand for the system in cache keys.
  // The counter is atomic because any thread may describe a system.
  crs->serial = ++lastSerial;
  return crs;
}

// Reduces what was read to a horizontal system in two dimensions. A compound system has its
// horizontal part at index 0 and its vertical part at index 1, of which only the unit is kept.
CrsDefinition Read(Owned<PJ> object) {
  PJ_CONTEXT* context = Context();
  CrsDefinition definition{nullptr, {"", 0}};
  if (object && proj_get_type(object.get()) == PJ_TYPE_COMPOUND_CRS) {
    if (const Owned<PJ> vertical{proj_crs_get_sub_crs(context, object.get(), 1)}) {
      // Has to come before the reset below, which frees the compound object.
      definition.vertical = UnitOf(vertical.get());
    }
    object.reset(proj_crs_get_sub_crs(context, object.get(), 0));
  }
  if (object && proj_get_type(object.get()) == PJ_TYPE_GEOGRAPHIC_3D_CRS) {
    object.reset(proj_crs_demote_to_2D(context, nullptr, object.get()));
  }
  if (object) definition.crs = Describe(object.get());
  return definition;
}

// Gives a copy of the system with another unit. A bound system can't be changed directly: its
// source is changed and then bound again to the same hub by the same shift.
Owned<PJ> InUnit(const PJ* object, bool geographic, const Unit& unit) {
  PJ_CONTEXT* context = Context();
  if (proj_get_type(object) == PJ_TYPE_BOUND_CRS) {
    const Owned<PJ> source(proj_get_source_crs(context, object)), hub(proj_get_target_crs(context, object));
    const Owned<PJ> shift(proj_crs_get_coordoperation(context, object));
    const Owned<PJ> changed = InUnit(source.get(), geographic, unit);
    return Owned<PJ>(proj_crs_create_bound_crs(context, changed.get(), hub.get(), shift.get()));
  }
  return Owned<PJ>((geographic ? proj_crs_alter_cs_angular_unit : proj_crs_alter_cs_linear_unit)(
      context, object, unit.name.c_str(), unit.factor, nullptr, nullptr));
}

// Whether the same coordinates, taken as east and north, mean the same places.
bool Equivalent(const PJ* a, const PJ* b) {
  // A missing object equals nothing, so callers may pass on whatever failed to open.
  if (!a || !b) return false;
  // Normalizing puts east before north in both, so a mere difference in axis order doesn't count.
  const Owned<PJ> first(proj_normalize_for_visualization(Context(), a));
  const Owned<PJ> second(proj_normalize_for_visualization(Context(), b));
  return first && second &&
         proj_is_equivalent_to_with_ctx(Context(), first.get(), second.get(), PJ_COMP_EQUIVALENT);
}

// The reference points into this thread's map and lasts until a later call empties it, so use it
// before asking for another way.
const Way& WayBetween(const Crs& from, const Crs& to) {
  auto& ways = Thread().ways;
  const auto key = std::pair(from.serial, to.serial);
  if (const auto found = ways.find(key); found != ways.end()) return found->second;
  if (ways.size() >= kCacheSize) ways.clear();
  Way way;
  const Owned<PJ> source = Open(from), target = Open(to);
  // Gives the source the target's unit. If it then equals the target, only the unit differed and a
  // factor is enough: from feet to metres it is 0.3048 / 1, and 100 becomes 30.48. Between a
  // geographic and a projected system this stays null.
  const Owned<PJ> sameUnit = source && from.geographic == to.geographic
                                 ? InUnit(source.get(), from.geographic, to.unit)
                                 : Owned<PJ>();
  if (Equivalent(sameUnit.get(), target.get())) {
    way.factor = from.unit.factor / to.unit.factor;
  } else {
    const Owned<PJ> pipeline(
        proj_create_crs_to_crs_from_pj(Context(), source.get(), target.get(), nullptr, nullptr));
    // The normalized pipeline takes and returns x as east and y as north, whatever order the
    // definitions prescribe.
    way.pipeline.reset(pipeline ? proj_normalize_for_visualization(Context(), pipeline.get()) : nullptr);
    way.valid = way.pipeline != nullptr;
  }
  return ways.emplace(key, std::move(way)).first->second;
}

// Transforms x and y in place by stepping through the vertices; heights aren't handed over and
// stay as they are. On false the points have already been overwritten, so a caller that needs the
// old ones must keep a copy.
bool Run(PJ* pipeline, PJ_DIRECTION direction, std::span<Vertex> points) {
  if (points.empty()) return true;
  proj_errno_reset(pipeline);
  proj_trans_generic(pipeline, direction, &points[0].x, sizeof(Vertex), points.size(), &points[0].y,
                     sizeof(Vertex), points.size(), nullptr, 0, 0, nullptr, 0, 0);
  for (const Vertex& point : points) {
    // PROJ marks a point that it can't transform with an infinite value.
    if (!std::isfinite(point.x) || !std::isfinite(point.y)) return false;
  }
  return true;
}

// Known shifts between the datums whose areas hold all or a part of that of the systems.
int CountShifts(const PJ* from, const PJ* to, PROJ_SPATIAL_CRITERION criterion) {
  PJ_CONTEXT* context = Context();
  const Owned<PJ_OPERATION_FACTORY_CONTEXT> search(proj_create_operation_factory_context(context, nullptr));
  proj_operation_factory_context_set_grid_availability_use(
      context, search.get(), PROJ_GRID_AVAILABILITY_DISCARD_OPERATION_IF_MISSING_GRID);
  proj_operation_factory_context_set_spatial_criterion(context, search.get(), criterion);
  const Owned<PJ_OBJ_LIST> ways(proj_create_operations(context, from, to, search.get()));
  const int count = ways ? proj_list_get_count(ways.get()) : 0;
  int known = 0;
  for (int i = 0; i < count; ++i) {
    const Owned<PJ> way(proj_list_get(context, ways.get(), i));
    // A ballpark transformation passes over the difference between the datums, so it isn't a known
    // shift.
    if (way && !proj_coordoperation_has_ballpark_transformation(context, way.get())) ++known;
  }
  return known;
}

}  // namespace

std::string NameOfUnit(bool angular, double factor) {
  struct Named {
    bool angular;
    double factor;
    const char* name;
  };
  static constexpr Named kNames[] = {
      {false, 1, "metre"},
      {false, 0.3048, "foot"},
      {false, 1200.0 / 3937, "US survey foot"},
      {false, 1000, "kilometre"},
      {false, 0.01, "centimetre"},
      {false, 0.001, "millimetre"},
      {false, 0.9144, "yard"},
      {true, 1, "radian"},
      {true, kPi / 180, "degree"},
      {true, kPi / 200, "grad"},
      {true, kPi / 10800, "arc-minute"},
      {true, kPi / 648000, "arc-second"},
  };
  for (const Named& named : kNames) {
    // The kind has to match as well, since metre and radian both have factor 1. The tolerance is
    // narrow enough to keep the foot (0.3048) apart from the US survey foot (0.3048006).
    if (named.angular == angular && std::abs(factor - named.factor) <= 1e-12 * factor) return named.name;
  }
  return "unnamed";
}

// The text itself is the key, so two spellings of one system become two entries. Failures aren't
// cached and are read anew each time.
CrsDefinition ParseCrs(std::string_view text) {
  const std::string key(text);
  CrsDefinition definition = Known().Find(key);
  if (definition.crs) return definition;
  definition = Read(Owned<PJ>(proj_create_from_wkt(Context(), key.c_str(), nullptr, nullptr, nullptr)));
  if (definition.crs) Known().Add(key, definition);
  return definition;
}

// The older WKT1 can't express everything. The compact text is therefore read back and used only
// if it still means the same system; otherwise the full definition is returned.
std::string CompactWkt(const Crs& crs) {
  const Owned<PJ> object = Open(crs);
  const std::string compact = Text(proj_as_wkt(Context(), object.get(), PJ_WKT1_GDAL, kOneLine));
  const Owned<PJ> read(proj_create_from_wkt(Context(), compact.c_str(), nullptr, nullptr, nullptr));
  return Equivalent(object.get(), read.get()) ? compact : crs.wkt;
}

CrsRef CrsOfCode(int epsg) {
  // The prefix keeps codes apart from the WKT texts in the same cache.
  const std::string code = std::to_string(epsg), key = "EPSG:" + code;
  if (const CrsDefinition known = Known().Find(key); known.crs) return known.crs;
  const CrsDefinition definition = Read(
      Owned<PJ>(proj_create_from_database(Context(), "EPSG", code.c_str(), PJ_CATEGORY_CRS, false, nullptr)));
  if (definition.crs) Known().Add(key, definition);
  return definition.crs;
}

CrsRef WithUnit(const CrsRef& crs, double factor) {
  if (!crs || !(factor > 0) || !std::isfinite(factor)) return nullptr;
  if (factor == crs->unit.factor) return crs;
  // The key holds the factor's bits because std::to_string keeps six decimals: 0.0000048 and
  // 0.0000050 would both become 0.000005.
  const std::string key = std::to_string(crs->serial) + "*" + std::to_string(std::bit_cast<uint64_t>(factor));
  if (const CrsDefinition known = Known().Find(key); known.crs) return known.crs;
  const Owned<PJ> object = Open(*crs);
  if (!object) return nullptr;
  const Owned<PJ> changed =
      InUnit(object.get(), crs->geographic, {NameOfUnit(crs->geographic, factor), factor});
  const CrsRef result = changed ? Describe(changed.get()) : nullptr;
  if (result) Known().Add(key, {result, {"", 0}});
  return result;
}

// Goes from cheap tests to costly ones; only systems with equal units and different texts reach
// PROJ. They are the same if the way between them needs no pipeline. Two null references count as
// equal.
bool IsSameSystem(const CrsRef& a, const CrsRef& b) {
  if (a == b) return true;
  if (!a || !b || a->geographic != b->geographic) return false;
  if (std::abs(a->unit.factor - b->unit.factor) > 1e-12 * a->unit.factor) return false;
  if (a->wkt == b->wkt) return true;
  const Way& way = WayBetween(*a, *b);
  return way.valid && !way.pipeline;
}

bool HasKnownShift(const CrsRef& from, const CrsRef& to) {
  if (!from || !to) return false;
  // Shifts act between datums, so projected systems are represented by their geographic bases.
  const Owned<PJ> source = Open(from->base ? *from->base : *from), target = Open(to->base ? *to->base : *to);
  if (Equivalent(source.get(), target.get())) return true;
  if (CountShifts(source.get(), target.get(), PROJ_SPATIAL_CRITERION_STRICT_CONTAINMENT) > 0) return true;
  // Datums of a continent have a shift for each part of it. Where several meet, the one there may differ from
  // the one back, so only systems that lie in one alone count.
  const Owned<PJ> here = Open(*from), there = Open(*to);
  // Strict containment counts shifts that cover the systems wholly, partial intersection also
  // those that merely overlap. One of the first kind plus another that only overlaps gives 1 and
  // 2, and the answer is no.
  return CountShifts(here.get(), there.get(), PROJ_SPATIAL_CRITERION_STRICT_CONTAINMENT) == 1 &&
         CountShifts(here.get(), there.get(), PROJ_SPATIAL_CRITERION_PARTIAL_INTERSECTION) == 1;
}

// Changes the points in place. Both systems must be given unless they are the same reference. If
// there is no way between them, the points stay untouched.
bool Convert(const CrsRef& from, const CrsRef& to, std::span<Vertex> points) {
  if (from == to || from->wkt == to->wkt) return true;
  const Way& way = WayBetween(*from, *to);
  if (!way.valid) return false;
  if (way.pipeline) return Run(way.pipeline.get(), PJ_FWD, points);
  if (way.factor != 1) {
    for (Vertex& point : points) {
      point.x *= way.factor;
      point.y *= way.factor;
    }
  }
  return true;
}

bool ShiftByGrids(const std::string& grids, bool forward, std::span<Vertex> points) {
  // A list without any installed grid would shift by nothing.
  std::string installed;
  for (std::size_t start = 0; start < grids.size();) {
    // After the last name `find` returns npos, which the minimum turns into the end of the text.
    const std::size_t end = std::min(grids.find(',', start), grids.size());
    const std::string name = grids.substr(start, end - start);
    if (Text(proj_grid_info(name.c_str()).format) != "missing")
      installed += (installed.empty() ? "" : ",") + name;
    start = end + 1;
  }
  if (installed.empty()) return false;
  // One transformation is kept per thread for each list of installed grids. If PROJ can't make it,
  // the entry stays null and the next call tries again.
  auto& shift = Thread().gridShifts[installed];
  if (!shift) shift.reset(proj_create(Context(), ("+proj=hgridshift +grids=" + installed).c_str()));
  return shift && Run(shift.get(), forward ? PJ_FWD : PJ_INV, points);
}

}  // namespace geometry
