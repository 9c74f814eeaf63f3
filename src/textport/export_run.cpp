#include "textport/export_run.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "com/date.h"
#include "com/module.h"
#include "common/values/values.h"
#include "idl/exchange_merger.h"
#include "idl/fieldstore.h"
#include "idl/host_display.h"
#include "idl/markwork.h"
#include "os/locale.h"
#include "os/numbers.h"
#include "os/text.h"

namespace textport {
namespace {

// What definitions call the parts of a position, as coordinate sets and as point sets call them.
constexpr struct {
  std::u16string_view name, ofCoordinate, ofPoint;
} kParts[] = {{u"X", u"Easting", u"X"},         {u"Easting", u"Easting", u"X"}, {u"Y", u"Northing", u"Y"},
              {u"Northing", u"Northing", u"Y"}, {u"Z", u"Height", u"Z"},        {u"Height", u"Height", u"Z"},
              {u"Elevation", u"Height", u"Z"}};

std::u16string_view Separator(voskSurveyAsciiExportDelimiterType type) {
  switch (type) {
    case voskSurveyAE_DT_Point:
      return u". ";
    case voskSurveyAE_DT_Semikolon:
      return u", ";
    case voskSurveyAE_DT_Space:
      return u" ";
    case voskSurveyAE_DT_Tabulator:
      return u"\t";
  }
  return {};
}

int32_t FindField(IDXDataObjectSet* set, std::u16string_view name) {
  const auto schema = com::Query<ISchema>(set);
  int32_t index = -1;
  return schema && SUCCEEDED(schema->FindField(com::String(name).get(), &index)) ? index : -1;
}

}  // namespace

// ---- before the file

HRESULT ExportRun::ReadDefinition(IAsciiExportDefinition* definition) {
  com::Ref<IHostFields> exported;
  voskSurveyAsciiExportDelimiterType type = voskSurveyAE_DT_Tabulator;
  VARIANT_BOOL titles = VARIANT_FALSE, frame = VARIANT_FALSE;
  com::String header, footer;
  if (const HRESULT got = definition->get_SortByField(sortBy_.Out()); FAILED(got) || !sortBy_) {
    return log_.Internal(u"Could not obtain sort by field.", FAILED(got) ? got : E_FAIL);
  }
  if (const HRESULT got = definition->get_ExportedFieldColumn(exported.Out()); FAILED(got) || !exported) {
    return log_.Internal(u"Could not obtain exported fields.", FAILED(got) ? got : E_FAIL);
  }
  int32_t count = 0;
  RETURN_IF_FAILED(exported->get_FieldCount(&count));
  if (count == 0) log_.Warning(u"No data fields to export.");
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field;
    com::String name;
    HostFieldType fieldType = hostFieldString;
    if (FAILED(exported->get_Field(i, field.Out())) || !field || FAILED(field->get_Name(name.Out())) ||
        FAILED(field->get_Type(&fieldType))) {
      return log_.Internal(u"Failed to get exported field.", E_FAIL);
    }
    const auto part = std::ranges::find(kParts, name.view(), [](const auto& each) { return each.name; });
    columns_.push_back(
        {name.str(), part == std::end(kParts) ? name.str() : std::u16string(part->ofCoordinate), fieldType});
  }
  RETURN_IF_FAILED(definition->get_DelimiterType(&type));
  separator_ = Separator(type);
  if (separator_.empty()) {
    log_.Error(u"Delimiter type is not supported");
    return E_FAIL;
  }
  RETURN_IF_FAILED(definition->get_ExportColumnHeader(&titles));
  RETURN_IF_FAILED(definition->get_ExportHeaderFooter(&frame));
  titles_ = titles != VARIANT_FALSE;
  if (!frame) return S_OK;
  RETURN_IF_FAILED(definition->get_Header(header.Out()));
  RETURN_IF_FAILED(definition->get_Footer(footer.Out()));
  header_ = header.str();
  footer_ = footer.str();
  return S_OK;
}

HRESULT ExportRun::Prepare(IAsciiExportDefinition* definition, IDataObjectContainer* container,
                           ISurveyExportSettings* settings) {
  container_ = container;
  com::Ref<IHostSpatialReference> target;
  common::CoordinateUnit unit;
  RETURN_IF_FAILED(ReadDefinition(definition));
  if (const HRESULT got = common::GetCoordinateUnit(settings, &unit); FAILED(got)) {
    return log_.Internal(u"Selected coordinate unit is not supported.", got);
  }
  if (const HRESULT got = settings->get_SpatialReference(target.Out()); FAILED(got) || !target) {
    return log_.Internal(u"No target spatial reference is selected.", FAILED(got) ? got : E_FAIL);
  }
  const HRESULT opened = rows_.Open(container, settings);
  return FAILED(opened) ? log_.Internal(u"Selected coordinate unit is not supported.", opened) : S_OK;
}

// ---- the file

HRESULT ExportRun::Write(const os::Path& path, IHostCancelTracker* tracker) {
  RETURN_IF_FAILED(file_.Create(path));
  if (separator_.starts_with(u'.') && os::UserLocale().decimalSign == u".") {
    file_.Warn(u"Numbers have points, and so do the ends of columns. Programs can't tell them apart.");
  }
  RETURN_IF_FAILED(file_.Put(header_));
  if (titles_) {
    for (const Column& column : columns_) RETURN_IF_FAILED(file_.Put(column.title + separator_));
    RETURN_IF_FAILED(file_.Put(u"\r\n"));
  } else if (!header_.empty() && !header_.ends_with(u'\n')) {  // the first point would go on in its last line
    RETURN_IF_FAILED(file_.Put(u"\r\n"));
  }
  com::Ref<IEnumDXDataObjectSet> sets;
  RETURN_IF_FAILED(container_->get_ObjectSetsByType(voskSurveyPointObject, sets.Out()));
  for (com::Ref<IDXDataObjectSet> set; sets->Next(set.Out()) == S_OK && set;) {
    RETURN_IF_FAILED(WritePoints(set, tracker));
  }
  RETURN_IF_FAILED(file_.Put(footer_));
  return file_.Finish();
}

HRESULT ExportRun::SortedPoints(IDXDataObjectSet* set, com::Ref<IEnumDXDataObject>* points) {
  com::Ref<IHostFieldsEdit> keys;
  com::Ref<IHostFields> own;
  int32_t count = 0;
  const auto schema = com::Query<ISchema>(set);
  if (!schema) return E_FAIL;
  RETURN_IF_FAILED(schema->get_Fields(own.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &keys));
  RETURN_IF_FAILED(sortBy_->get_FieldCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> wanted, field;
    com::String name;
    RETURN_IF_FAILED(sortBy_->get_Field(i, wanted.Out()));
    if (!wanted) continue;
    RETURN_IF_FAILED(wanted->get_Name(name.Out()));
    const auto part = std::ranges::find(kParts, name.view(), [](const auto& each) { return each.name; });
    const int32_t index = FindField(set, part == std::end(kParts) ? name.view() : part->ofPoint);
    if (index < 0) {
      log_.Warning(u"The points aren't sorted by \"" + name.str() + u"\", which they haven't got.");
      continue;
    }
    RETURN_IF_FAILED(own->get_Field(index, field.Out()));
    RETURN_IF_FAILED(keys->AddField(field));
  }
  return set->Sort(voskSurveyAscending, keys.As<IHostFields>(), points->Out());
}

HRESULT ExportRun::WritePoints(IDXDataObjectSet* set, IHostCancelTracker* tracker) {
  com::Ref<IEnumDXDataObject> points;
  RETURN_IF_FAILED(SortedPoints(set, &points));
  for (com::Ref<IDXDataObject> point; points && points->Next(point.Out()) == S_OK && point;) {
    VARIANT_BOOL goesOn = VARIANT_FALSE;
    if (FAILED(tracker->Continue(&goesOn)) || !goesOn) return E_ABORT;
    if (!point.As<IKVPoint>()) continue;
    RETURN_IF_FAILED(rows_.ForEach(
        point, [&](const common::CoordinateRow& row) { return AddRow(row, set, point); },
        [&] { file_.Warn(u"Coordinate conversion to the target spatial reference failed."); }));
  }
  return S_OK;
}

// With a point where the user's sign would end the column: that is read everywhere. Places are rounded, but
// an accuracy keeps its first digit: 0 would be read as a metre.
std::u16string ExportRun::Number(double value, bool isPlace) const {
  const os::Locale& locale = os::UserLocale();
  int32_t decimals = rows_.unit().precision;
  double rounded = isPlace ? 0 : std::abs(value) * std::pow(10, decimals);
  for (; rounded > 1e-6 && rounded <= 0.5; rounded *= 10) ++decimals;
  return separator_.starts_with(locale.decimalSign) ? os::FromUtf8(os::FixedNumberText(value, decimals))
                                                    : locale.FormatFixed(value, decimals);
}

// What would end a column or a line within a text would give the values behind it another meaning.
std::u16string ExportRun::WithoutSeparator(std::u16string text) {
  const auto divides = [&](char16_t c) { return c < u' ' || c == separator_.front(); };
  if (std::ranges::none_of(text, divides)) return text;
  std::ranges::replace_if(text, divides, u'_');
  if (!std::exchange(toldOfSeparators_, true)) {
    file_.Warn(u"A text is written as \"" + text +
               u"\", since it has the separator of the columns in it. So are others like it.");
  }
  return text;
}

// `known` false: neither set has the field, which leaves out the separator, too.
std::u16string ExportRun::Cell(const Column& column, const common::CoordinateRow& row,
                               IDXDataObjectSet* points, IDXDataObject* point, bool* known) {
  const int32_t ofCoordinate = FindField(row.set, column.field);
  const int32_t index = ofCoordinate >= 0 ? ofCoordinate : FindField(points, column.field);
  *known = index >= 0;
  com::Variant value;
  if (!*known || FAILED((ofCoordinate >= 0 ? row.coordinate.get() : point)->get_Value(index, value.Out())))
    return {};
  double number = 0;
  switch (column.type) {
    case hostFieldDouble: {
      const std::optional<double>* part = column.field == u"Easting"    ? &row.position.x
                                          : column.field == u"Northing" ? &row.position.y
                                          : column.field == u"Height"   ? &row.position.z
                                          : column.field == u"M0"       ? &row.m0
                                                                        : nullptr;
      if (part && ofCoordinate >= 0) return *part ? Number(**part, part != &row.m0) : u"";
      return SUCCEEDED(common::ToDouble(value, &number)) ? Number(number, false) : u"";
    }
    case hostFieldDate: {
      const auto time = value.vt == VT_R8 ? com::CalendarOf(value.dblVal) : std::nullopt;
      return time ? os::UserLocale().FormatDateTime(*time) : u"";
    }
    case hostFieldString:
      return SUCCEEDED(value.ChangeType(VT_BSTR)) ? std::u16string(value.Text()) : u"";
    default:
      return {};
  }
}

HRESULT ExportRun::AddRow(const common::CoordinateRow& row, IDXDataObjectSet* points, IDXDataObject* point) {
  std::u16string text;
  for (std::size_t i = 0; i < columns_.size(); ++i) {
    const bool last = i + 1 == columns_.size();
    bool known = false;
    const std::u16string cell = Cell(columns_[i], row, points, point, &known);
    // A time at the end of a line shifts nothing.
    const bool harmless = columns_[i].type == hostFieldDouble || (columns_[i].type == hostFieldDate && last);
    text += harmless ? cell : WithoutSeparator(cell);
    if (known) {
      if (!last) text += separator_;
    } else if (std::ranges::find(missing_, columns_[i].field) == missing_.end()) {
      log_.Warning(u"Field is not found in table: " + columns_[i].title);
      missing_.push_back(columns_[i].field);
    }
  }
  return file_.Put(text + u"\r\n");
}

}  // namespace textport
