/*
 * Builds a text of labelled lines from a spatial reference. DescribeReference writes the general
 * properties first, then those of a geographic or projected system, and the projected branch ends
 * by describing its underlying geographic system through the same method, one level deeper. The
 * lines gather in a single string in the order of the calls, each ending in a line break, and Text
 * cuts off the last one. A property that can't be read costs its own line and those that depend on
 * it, but not the whole description.
 */
#include "common/coordinate_systems/description.h"

#include "com/ref.h"
#include "com/text.h"
#include "os/locale.h"
#include "os/resources.h"

namespace common {

namespace {

// Digits after the decimal separator: 0.0174532925 is written as 0.017453 where the separator is a
// point.
constexpr int kDecimals = 6;

// Keeps only a reference to the labels, so they must outlive it.
class Description {
 public:
  explicit Description(const ReferenceLabels& labels) : labels_(labels) {}

  void AddReference(IHostSpatialReference* reference) {
    AddText(0, labels_.name, reference, &IHostSpatialReference::get_Name);
    AddText(0, labels_.alias, reference, &IHostSpatialReference::get_Alias);
    AddText(0, labels_.abbreviation, reference, &IHostSpatialReference::get_Abbreviation);
    AddText(0, labels_.remarks, reference, &IHostSpatialReference::get_Remarks);
  }

  // Goes down from the datum to its spheroid to the axes, each a level deeper. Unit and prime
  // meridian come first because the early returns below would otherwise drop them along with a
  // missing datum.
  void AddGeographic(int indent, IHostGeographicCoordinateSystem* system) {
    com::Ref<IHostUnit> unit;
    com::Ref<IHostPrimeMeridian> meridian;
    com::Ref<IHostDatum> datum;
    com::Ref<IHostSpheroid> spheroid;
    com::String name;
    double value = 0;
    if (SUCCEEDED(system->get_CoordinateUnit(unit.Out())) && unit) AddUnit(indent, labels_.angularUnit, unit);
    // The line needs both name and longitude, as in "Greenwich (0.000000)", and is left out if
    // either can't be read.
    if (SUCCEEDED(system->get_PrimeMeridian(meridian.Out())) && meridian &&
        SUCCEEDED(meridian->get_Name(name.Out())) && SUCCEEDED(meridian->get_Longitude(&value))) {
      Add(indent, labels_.primeMeridian, name.str() + u" (" + Number(value) + u")");
    }
    if (FAILED(system->get_Datum(datum.Out())) || !datum) return;
    AddText(indent, labels_.datum, datum.get(), &IHostDatum::get_Name);
    if (FAILED(datum->get_Spheroid(spheroid.Out())) || !spheroid) return;
    AddText(indent + 1, labels_.spheroid, spheroid.get(), &IHostSpheroid::get_Name);
    double semimajor = 0, semiminor = 0, flattening = 0;
    // The three figures are read before the first is written, so they appear together or not at
    // all.
    if (FAILED(spheroid->get_SemiMajorAxis(&semimajor)) || FAILED(spheroid->get_SemiMinorAxis(&semiminor)) ||
        FAILED(spheroid->get_Flattening(&flattening))) {
      return;
    }
    Add(indent + 2, labels_.semimajorAxis, Number(semimajor));
    Add(indent + 2, labels_.semiminorAxis, Number(semiminor));
    // A sphere has flattening 0, which would mean a division by zero, so 0 is shown. A flattening
    // of 0.004 gives 250.000000.
    Add(indent + 2, labels_.inverseFlattening, Number(flattening == 0 ? 0 : 1 / flattening));
  }

  void AddProjected(IHostProjectedCoordinateSystem* system) {
    com::Ref<IHostUnit> unit;
    com::Ref<IHostGeographicCoordinateSystem> geographic;
    AddText(0, labels_.projection, system, &IHostProjectedCoordinateSystem::get_ProjectionName);
    AddHeading(labels_.parameters);
    com::String name;
    double value = 0;
    // The number of parameters isn't asked for: the list ends at the first index that gives
    // something other than S_OK, or no name. S_FALSE ends it too, which SUCCEEDED would let
    // through.
    for (int32_t i = 0; system->GetParameter(i, name.Out(), &value) == S_OK && !name.empty(); ++i) {
      // Written without Add, because the name comes from the system and not from the texts. The
      // two spaces match indent 1.
      text_.append(u"  ").append(name.view()).append(u": ").append(Number(value)).append(u"\r\n");
    }
    if (SUCCEEDED(system->get_CoordinateUnit(unit.Out())) && unit) AddUnit(0, labels_.linearUnit, unit);
    if (FAILED(system->get_GeographicCoordinateSystem(geographic.Out())) || !geographic) return;
    AddHeading(labels_.geographicSystem);
    if (const auto reference = geographic.As<IHostSpatialReference>()) {
      AddText(1, labels_.name, reference.get(), &IHostSpatialReference::get_Name);
    }
    AddGeographic(1, geographic);
  }

  std::u16string Text() const {
    // Each line ends in two characters, \r\n, so cutting two leaves the last line whole. With an
    // empty string size() - 2 would wrap around.
    return text_.empty() ? text_ : text_.substr(0, text_.size() - 2);  // no empty line at the end
  }

 private:
  static std::u16string Number(double value) { return os::UserLocale().FormatFixed(value, kDecimals); }

  // Lines without a value are left out.
  void Add(int indent, int label, std::u16string_view value) {
    if (value.empty()) return;
    text_.append(static_cast<std::size_t>(2 * indent), u' ');
    text_.append(os::Text(label)).append(u": ").append(value).append(u"\r\n");
  }
  // Stands even if no line follows, unlike those of Add.
  void AddHeading(int label) { text_.append(os::Text(label)).append(u":\r\n"); }
  // T is deduced from both the object and the getter, so callers holding a com::Ref must pass
  // get().
  template <class T>
  void AddText(int indent, int label, T* object, HRESULT (T::*get)(BSTR*)) {
    com::String value;
    if (SUCCEEDED((object->*get)(value.Out()))) Add(indent, label, value);
  }
  void AddUnit(int indent, int label, IHostUnit* unit) {
    com::String name;
    double factor = 0;
    if (FAILED(unit->get_Name(name.Out())) || FAILED(unit->get_Factor(&factor))) return;
    Add(indent, label, name.str() + u" (" + Number(factor) + u")");
  }

  const ReferenceLabels& labels_;
  std::u16string text_;
};

}  // namespace

std::u16string DescribeReference(IHostSpatialReference* reference, const ReferenceLabels& labels,
                                 bool details) {
  if (!reference) return {};
  if (!details) {
    com::String name;
    reference->get_Name(name.Out());
    return os::Text(labels.name) + u": " + name.str();
  }
  Description description(labels);
  description.AddReference(reference);
  // A reference that is neither kind keeps just the lines of AddReference.
  if (const auto geographic = com::Query<IHostGeographicCoordinateSystem>(reference)) {
    description.AddGeographic(0, geographic);
  } else if (const auto projected = com::Query<IHostProjectedCoordinateSystem>(reference)) {
    description.AddProjected(projected);
  }
  return description.Text();
}

}  // namespace common
