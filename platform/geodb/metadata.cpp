/*
 * Keeps metadata as an XML tree addressed by paths, fills it from datasets, and writes objects to
 * a stream. MetadataDocument marks itself dirty when its text or a property is set, while Load and
 * InitNew replace the tree and clear the mark. MetadataSynchronizer holds no document: it is
 * handed one and reads and writes it through IHostMetadataProperties. End stamps the date that
 * get_LastRun, and through it IsDue, reads later, so it belongs after the writes of a run.
 * PersistObject needs AttachStream before it can save or load.
 */
#include "geodb/metadata.h"

#include <cmath>
#include <cstdio>

#include "com/date.h"
#include "com/module.h"
#include "com/persist.h"
#include "com/variant.h"
#include "geodb/result.h"
#include "idl/host_geometry.h"
#include "idl/host_tables.h"

namespace geodb {
namespace {

constexpr char16_t kDate[] = u"metainfo/metd";  // of the last synchronisation, yyyymmdd
// The EPSG code of WGS 84 in longitude and latitude.
constexpr int32_t kWgs84 = 4326;

// Empty stands for a document without properties, a failed read and a missing value alike.
com::String TextAt(IHostMetadataDocument* document, const char16_t* path) {
  const auto properties = com::Query<IHostMetadataProperties>(document);
  com::Variant value;
  if (!properties || FAILED(properties->GetProperty(com::String(path).get(), value.Out()))) return {};
  return value.Text();
}

HRESULT Set(IHostMetadataDocument* document, const char16_t* path, std::u16string_view text) {
  const auto properties = com::Query<IHostMetadataProperties>(document);
  // The last argument asks to replace, so a value already at the path is overwritten.
  return properties ? properties->SetProperty(com::String(path).get(), com::Variant(text), 0, 0, VARIANT_TRUE)
                    : E_INVALIDARG;
}

}  // namespace

// ---- MetadataDocument

HRESULT MetadataDocument::get_Xml(BSTR* Xml) {
  return Run([&] { return ToText(tree_.Text()).CopyTo(Xml); });
}

HRESULT MetadataDocument::put_Xml(BSTR Xml) {
  return Run([&]() -> HRESULT {
    // If the declaration's closing mark stands at position 19, the next step removes 21 bytes.
    // Without a closing mark, find gives npos, the minimum falls to the size less 2, and the whole
    // text goes, which leaves Parse an empty string.
    std::string text = ToUtf8(Xml);
    // The text is UTF-8 now, whatever its declaration says.
    if (text.starts_with("<?xml")) text.erase(0, std::min(text.find("?>"), text.size() - 2) + 2);
    // Parsed aside, so a text that Parse refuses leaves the old tree and its dirty mark in place.
    auto tree = XmlTree::Parse(text);
    if (!tree) return E_INVALIDARG;
    tree_ = std::move(*tree);
    dirty_ = true;
    return S_OK;
  });
}

HRESULT MetadataDocument::GetProperty(BSTR Path, VARIANT* Value) {
  return Run([&] {
    const auto text = tree_.Get(ToUtf8(Path));
    return (text ? com::Variant(ToText(*text).view()) : com::Variant()).CopyTo(Value);
  });
}

HRESULT MetadataDocument::SetProperty(BSTR Path, VARIANT Value, int32_t Kind, int32_t Option,
                                      VARIANT_BOOL Replace) {
  return Run([&]() -> HRESULT {
    const std::string path = ToUtf8(Path);
    // Without Replace an existing value stays, and S_FALSE tells the caller so; the document
    // doesn't become dirty.
    if (!Replace && tree_.Get(path)) return S_FALSE;
    dirty_ = true;
    // Setting a property to empty or null is the way to delete it.
    if (Value.vt == VT_EMPTY || Value.vt == VT_NULL) {
      tree_.Remove(path);
      return S_OK;
    }
    com::Variant text(Value);
    // The invariant wording keeps numbers and dates in the document from depending on the user's
    // locale.
    RETURN_IF_FAILED(text.ChangeType(VT_BSTR, 0, com::Wording::kInvariant));
    return tree_.Set(path, ToUtf8(text.Text())) ? S_OK : E_INVALIDARG;
  });
}

HRESULT MetadataDocument::GetClassID(CLSID* clsid) { return Put(CLSID_HostMetadataDocument, clsid); }
HRESULT MetadataDocument::IsDirty() { return dirty_ ? S_OK : S_FALSE; }

HRESULT MetadataDocument::Load(IStream* stream) {
  return Run([&]() -> HRESULT {
    uint32_t size = 0;
    RETURN_IF_FAILED(com::ReadValue(stream, &size));
    // Checked before the string is allocated: a damaged length could otherwise ask for up to 4 GB.
    if (size > com::BytesLeft(stream)) return E_FAIL;
    std::string xml(size, '\0');
    RETURN_IF_FAILED(com::ReadExact(stream, xml.data(), size));
    auto tree = XmlTree::Parse(xml);
    if (!tree) return E_FAIL;
    tree_ = std::move(*tree);
    dirty_ = false;
    return S_OK;
  });
}

HRESULT MetadataDocument::Save(IStream* stream, bool clearDirty) {
  return Run([&]() -> HRESULT {
    const std::string xml = tree_.Text();
    RETURN_IF_FAILED(com::WriteValue(stream, static_cast<uint32_t>(xml.size())));
    RETURN_IF_FAILED(com::WriteExact(stream, xml.data(), xml.size()));
    // Reached only when both writes succeeded, so a failed save leaves the document dirty. A save
    // without clearDirty, as for a copy, leaves it so too.
    dirty_ = dirty_ && !clearDirty;
    return S_OK;
  });
}

HRESULT MetadataDocument::GetSizeMax(uint64_t* size) {
  // The 4 is for the length that Save writes first: 100 bytes of XML need 104.
  return Run([&] { return Put(4 + tree_.Text().size(), size); });
}

HRESULT MetadataDocument::InitNew() {
  return Run([&] {
    tree_ = XmlTree();
    dirty_ = false;
  });
}

// ---- MetadataSynchronizer

HRESULT MetadataSynchronizer::IsDue(IHostMetadataDocument* Document, int32_t Action, int32_t Interval,
                                    VARIANT_BOOL* Due) {
  double last = 0;
  RETURN_IF_FAILED(get_LastRun(Document, &last));
  // An interval of 0 or less turns this test off. The stamp has no time of day, so last is the
  // start of its day: with a last of 45000 and an interval of 1, a Now of 45000.75 gives 0.75 and
  // is recent, while 45001 gives 1 and is not.
  const bool recent = Interval > 0 && com::Now() - last < Interval;
  // hostMetadataNever rules a run out, and hostMetadataNotExisting does so once a date is stored.
  // Any other action depends on the interval alone.
  return PutBool(Action != hostMetadataNever && !(Action == hostMetadataNotExisting && last > 0) && !recent,
                 Due);
}

HRESULT MetadataSynchronizer::Begin(IHostMetadataDocument* Document) {
  return Document ? S_OK : E_INVALIDARG;
}

// Writes eight digits, with zeros in front of short months and days: 5 March 2024 becomes
// 20240305, the form get_LastRun takes apart.
HRESULT MetadataSynchronizer::End(IHostMetadataDocument* Document) {
  const auto now = com::CalendarOf(com::Now());
  char text[32];
  snprintf(text, sizeof text, "%04d%02d%02d", now->year, now->month, now->day);
  return Set(Document, kDate, std::u16string(text, text + 8));
}

// Where the dataset lies in longitude and latitude, and its coordinate system.
HRESULT MetadataSynchronizer::WriteSpatialDataset(IHostSpatialDataset* Dataset,
                                                  IHostMetadataDocument* Document) {
  if (!Dataset || !Document) return E_INVALIDARG;
  com::Ref<IHostEnvelope> extent;
  com::Ref<IHostSpatialReference> reference;
  RETURN_IF_FAILED(Dataset->get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(Dataset->get_Extent(extent.Out()));
  const auto geographic = reference.As<IHostGeographicCoordinateSystem>();
  if (!geographic && !reference.As<IHostProjectedCoordinateSystem>()) return S_OK;  // it lies anywhere
  com::String name;
  RETURN_IF_FAILED(reference->get_Name(name.Out()));
  RETURN_IF_FAILED(
      Set(Document,
          geographic ? u"spref/horizsys/geodetic/horizdn" : u"spref/horizsys/planar/mapproj/mapprojn", name));

  com::Ref<IHostSpatialReferenceFactory> factory;
  com::Ref<IHostSpatialReference> wgs84, its;
  if (extent) extent->get_SpatialReference(its.Out());
  if (extent && !its) extent->put_SpatialReference(reference);  // else its metres pass for degrees
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialReferenceFactory, &factory));
  RETURN_IF_FAILED(factory->CreateGeographicCoordinateSystem(kWgs84, wgs84.Out()));
  double bounds[4];
  // The bounds are optional: without an extent, or with one that can't be projected, the call
  // still succeeds and the name written above stays. The NaN test keeps an extent without
  // coordinates from being written as text.
  if (!extent || FAILED(extent->Project(wgs84)) ||
      FAILED(extent->QueryCoords(&bounds[0], &bounds[1], &bounds[2], &bounds[3])) || std::isnan(bounds[0]))
    return S_OK;
  // In the order QueryCoords fills bounds: least x, least y, greatest x, greatest y.
  constexpr const char16_t* paths[] = {u"idinfo/spdom/bounding/westbc", u"idinfo/spdom/bounding/southbc",
                                       u"idinfo/spdom/bounding/eastbc", u"idinfo/spdom/bounding/northbc"};
  for (int i = 0; i < 4; ++i) {
    char text[32];
    // Six decimals of a degree are about 0.1 m on the ground; -122.4194 becomes -122.419400.
    const int size = snprintf(text, sizeof text, "%.6f", bounds[i]);
    RETURN_IF_FAILED(Set(Document, paths[i], std::u16string(text, text + size)));
  }
  return S_OK;
}

HRESULT MetadataSynchronizer::get_Language(BSTR* Language) { return language_.CopyTo(Language); }
HRESULT MetadataSynchronizer::put_Language(BSTR Language) {
  language_ = com::View(Language);
  return S_OK;
}

HRESULT MetadataSynchronizer::get_LastRun(IHostMetadataDocument* Document, double* Date) {
  if (!Document) return E_INVALIDARG;
  const std::string text = ToUtf8(TextAt(Document, kDate));
  os::DateTime date{};
  int year = 0, month = 0, day = 0;
  // The widths split the digits, so 20240305 gives 2024, 3 and 5. A missing or shorter text yields
  // fewer than three numbers and ends in 0, which IsDue takes as never run; a date that DateOf
  // refuses gives 0 as well.
  if (sscanf(text.c_str(), "%4d%2d%2d", &year, &month, &day) == 3) {
    date.year = year;
    date.month = month;
    date.day = day;
    return Put(com::DateOf(date).value_or(0), Date);
  }
  return Put(0, Date);
}

HRESULT MetadataSynchronizer::Clear(IHostMetadataDocument* Document) {
  // Goes through the persistence interface because that is where a document has InitNew; one
  // without it is refused.
  const auto stored = com::Query<IPersistStreamInit>(Document);
  return stored ? stored->InitNew() : E_INVALIDARG;
}

// The title is the author's, once there is one.
HRESULT MetadataSynchronizer::WriteDataset(IHostDataset* Dataset, IHostMetadataDocument* Document) {
  if (!Dataset || !Document) return E_INVALIDARG;
  com::String name;
  RETURN_IF_FAILED(Dataset->GetName(name.Out()));
  // Written on each run, so it follows a renamed dataset, unlike the title below.
  RETURN_IF_FAILED(Set(Document, u"idinfo/citation/citeinfo/ftname", name));
  if (!TextAt(Document, u"idinfo/citation/citeinfo/title").empty()) return S_OK;
  return Set(Document, u"idinfo/citation/citeinfo/title", name);
}

// ---- PersistObject

HRESULT PersistObject::AttachStream(IStream* Stream) {
  // Replaces the stream attached before and keeps a reference to the new one; a null stream
  // detaches, after which saving and loading give E_UNEXPECTED.
  stream_ = Stream;
  return S_OK;
}
HRESULT PersistObject::SaveObject(IUnknown* Object) {
  return stream_ ? com::WriteObject(stream_, Object) : E_UNEXPECTED;
}
HRESULT PersistObject::LoadObject(const GUID& Iid, int32_t Option, void** Object) {
  return stream_ ? com::ReadObject(stream_, Iid, Object) : E_UNEXPECTED;
}

}  // namespace geodb
