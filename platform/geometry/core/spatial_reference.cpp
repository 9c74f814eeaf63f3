/*
 * Writes a spatial reference as one line of text, reads it back, compares two references and
 * converts points between them. Reading mirrors writing: ToText puts the short fields first and
 * the WKT last, and FromText hands fields to TakeField until what is left no longer looks like
 * one, then parses all of that as the WKT. Project brings heights to metres, converts positions,
 * by way of the base systems when there is a shift, and then puts heights into the target's unit.
 */
#include "geometry/core/spatial_reference.h"

#include <charconv>

namespace geometry {

namespace {

constexpr std::string_view kMagic = "SR1;";

void PutNumber(std::string* text, double value) {
  char buffer[32];
  const auto end = std::to_chars(buffer, buffer + sizeof buffer, value);
  text->append(buffer, end.ptr);
}

void PutNumbers(std::string* text, std::string_view key, std::initializer_list<double> values) {
  *text += key;
  for (const double value : values) {
    // The key brings its own '=', so only later numbers get a blank before them: "zd=" with 0 and
    // 10 becomes "zd=0 10;".
    if (text->back() != '=') *text += ' ';
    PutNumber(text, value);
  }
  *text += ';';
}

// Reads numbers with blanks between them; false unless all are there and finite.
bool TakeNumbers(std::string_view* text, std::initializer_list<double*> values) {
  for (double* value : values) {
    while (!text->empty() && text->front() == ' ') text->remove_prefix(1);
    const auto read = std::from_chars(text->data(), text->data() + text->size(), *value);
    // from_chars also accepts "inf" and "nan", hence the second test.
    if (read.ec != std::errc() || !std::isfinite(*value)) return false;
    text->remove_prefix(read.ptr - text->data());
  }
  return true;
}

bool TakeField(SpatialReference* reference, std::string_view key, std::string_view value) {
  using Range = SpatialReference::Range;
  if (key == "z") {
    if (!TakeNumbers(&value, {&reference->vertical.factor}) || !(reference->vertical.factor > 0))
      return false;
    // Drops the one blank after the factor: "0.3048 foot" has left " foot" here.
    if (!value.empty()) value.remove_prefix(1);
    reference->vertical.name = value;
    return true;
  }
  if (key == "xy") {
    Range x, y;
    if (!TakeNumbers(&value, {&x.min, &x.max, &y.min, &y.max})) return false;
    reference->x = x;
    reference->y = y;
    return true;
  }
  if (key == "zd") {
    Range z;
    if (!TakeNumbers(&value, {&z.min, &z.max})) return false;
    reference->z = z;
    return true;
  }
  if (key == "grid") {
    SpatialReference::Grid grid;
    if (!TakeNumbers(&value, {&grid.x, &grid.y, &grid.units}) || !(grid.units > 0)) return false;
    reference->grid = grid;
    return true;
  }
  return false;
}

}  // namespace

SpatialReference SpatialReference::Of(const CrsDefinition& definition) {
  SpatialReference reference;
  reference.crs = definition.crs;
  if (definition.vertical.factor > 0) {
    reference.vertical = definition.vertical;
  } else if (definition.crs) {
    reference.vertical = definition.crs->geographic ? Unit{"metre", 1} : definition.crs->unit;
  }
  return reference;
}

std::string SpatialReference::ToText() const {
  std::string text(kMagic);
  if (vertical.factor > 0) {
    PutNumbers(&text, "z=", {vertical.factor});
    std::string name = vertical.name;
    // A semicolon in the name would end the field early when it is read back.
    std::erase(name, ';');
    text.insert(text.size() - 1, " " + name);
  }
  if (x && y) PutNumbers(&text, "xy=", {x->min, x->max, y->min, y->max});
  if (z) PutNumbers(&text, "zd=", {z->min, z->max});
  if (grid) PutNumbers(&text, "grid=", {grid->x, grid->y, grid->units});
  return crs ? text + CompactWkt(*crs) : text;
}

std::optional<SpatialReference> SpatialReference::FromText(std::string_view stored) {
  if (!stored.starts_with(kMagic)) return std::nullopt;
  stored.remove_prefix(kMagic.size());
  SpatialReference reference;
  while (!stored.empty()) {
    const std::size_t equals = stored.find('='), end = stored.find(';');
    const std::string_view key = stored.substr(0, equals);
    // A WKT may hold '=' and ';' inside its quoted names, so a bracket before the first '=' also
    // marks the start of the WKT.
    if (equals == stored.npos || end == stored.npos || end < equals || key.find('[') != key.npos) {
      reference.crs = ParseCrs(stored).crs;
      return reference.crs ? std::optional(reference) : std::nullopt;
    }
    if (!TakeField(&reference, key, stored.substr(equals + 1, end - equals - 1))) return std::nullopt;
    stored.remove_prefix(end + 1);
  }
  return reference;
}

SpatialReference::Grid SpatialReference::GridOrDefault() const {
  if (grid) return *grid;
  Grid standard{x ? x->min : 0, y ? y->min : 0, 100000};
  // Ten thousand steps to a metre: a foot of 0.3048 m gets 3048. An angular unit is in radians, so
  // the semi-major axis turns it into a length on the ground, about 111 km for a degree.
  if (crs) standard.units = 1e4 * crs->unit.factor * (crs->geographic ? crs->semiMajor : 1);
  return standard;
}

bool IsSameReference(const SpatialReference& a, const SpatialReference& b) {
  // A missing unit matches any other, so equality doesn't carry over: metres and feet may both
  // equal a reference without a unit, yet not each other.
  if (a.vertical.factor > 0 && b.vertical.factor > 0 &&
      std::abs(a.vertical.factor - b.vertical.factor) > 1e-12 * a.vertical.factor) {
    return false;
  }
  return IsSameSystem(a.crs, b.crs);
}

namespace {

bool ConvertWithShift(const CrsRef& from, const CrsRef& to, const GeoShift& shift, std::span<Vertex> points) {
  // A projected system is shifted in its base system, a geographic one in itself; unit 1 makes the
  // angles radians, as GeoShift expects.
  const CrsRef source = WithUnit(from->base ? from->base : from, 1);
  const CrsRef target = WithUnit(to->base ? to->base : to, 1);
  return source && target && Convert(from, source, points) && shift(points) && Convert(target, to, points);
}

}  // namespace

bool Project(const SpatialReference& from, const SpatialReference& to, const GeoShift& shift,
             std::span<Vertex> points) {
  if (!from.crs || !to.crs) return !shift || shift(points);
  const bool metric = from.vertical.factor > 0 && to.vertical.factor > 0;
  if (metric) {
    // This comes before the conversion because the shift wants metres. From feet to metres, 100
    // becomes 30.48. A failure later on leaves the points partly changed.
    for (Vertex& point : points) point.z *= from.vertical.factor;
  }
  if (!(shift ? ConvertWithShift(from.crs, to.crs, shift, points) : Convert(from.crs, to.crs, points))) {
    return false;
  }
  if (metric) {
    for (Vertex& point : points) point.z /= to.vertical.factor;
  }
  return true;
}

}  // namespace geometry
