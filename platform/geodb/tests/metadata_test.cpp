/*
 * Fills a metadata document from a table, saves it to a stream and loads it into a second
 * document, whose values are then compared. The synchronizer's two writes stand between Begin and
 * End, and a title set by hand beforehand must outlast them. Since the checks look at the loaded
 * copy, they cover filling and saving at once.
 */
#include "com/stream.h"
#include "geodb/testing/workspace.h"
#include "idl/host_metadata.h"

namespace geodb::testing {
namespace {

TEST(Metadata, IsFilledFromTheDatasetAndKeptInABlob) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<IHostSpatialReference> utm;
  CHECK_OK(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
               ->CreateProjectedCoordinateSystem(32632, utm.Out()));
  const Ref<IHostTable> table = NewTable(workspace, u"Points", hostGeometryPoint, GUID_NULL, u"", utm);
  // EPSG 32632 is UTM zone 32 north, whose central meridian of 9 degrees east has the easting
  // 500000. This one point therefore gives the western bound 9.000000 expected below.
  Add(table, u"a", 0, NewPoint(500000, 5500000));

  const Ref<IHostMetadataDocument> document = New<IHostMetadataDocument>(CLSID_HostMetadataDocument);
  const Ref<IHostMetadataSynchronizer> synchronizer =
      New<IHostMetadataSynchronizer>(CLSID_HostMetadataSynchronizer);
  VARIANT_BOOL due = VARIANT_FALSE;
  CHECK_OK(synchronizer->IsDue(document, hostMetadataAlways, 0, &due));
  EXPECT_TRUE(due);
  CHECK_OK(synchronizer->Begin(document));
  const Ref<IHostMetadataProperties> properties = document.As<IHostMetadataProperties>();
  const auto set = [&](const char16_t* path, const char16_t* text) {
    return properties->SetProperty(String(path).get(), Variant(text), 0, 0, VARIANT_TRUE);
  };
  CHECK_OK(set(u"idinfo/citation/citeinfo/title", u"old"));
  // Replaces the first title instead of adding a second one. The ampersand and angle brackets have
  // to be escaped in XML and must come back as they were.
  CHECK_OK(set(u"idinfo/citation/citeinfo/title", u"Höhen & <Tiefen>"));
  // An XML name can't contain a space, so the path is refused.
  EXPECT_EQ(set(u"no name/x", u"y"), E_INVALIDARG);
  CHECK_OK(synchronizer->WriteSpatialDataset(table.As<IHostSpatialDataset>(), document));
  CHECK_OK(synchronizer->WriteDataset(table.As<IHostDataset>(), document));
  CHECK_OK(synchronizer->End(document));
  CHECK_OK(synchronizer->IsDue(document, hostMetadataAlways, 3, &due));
  EXPECT_FALSE(due);

  const Ref<IStream> stream = New<IStream>(CLSID_HostBlobStream);
  const Ref<IHostMetadataDocument> copy = New<IHostMetadataDocument>(CLSID_HostMetadataDocument);
  CHECK_OK(document.As<IPersistStreamInit>()->Save(stream, true));
  // Saving leaves the stream at its end, where Load would find nothing.
  CHECK_OK(stream->Seek(0, STREAM_SEEK_SET, nullptr));
  CHECK_OK(copy.As<IPersistStreamInit>()->Load(stream));
  const std::pair<const char16_t*, const char16_t*> cases[] = {
      {u"idinfo/citation/citeinfo/title", u"Höhen & <Tiefen>"},
      {u"idinfo/citation/citeinfo/ftname", u"Points"},
      {u"idinfo/spdom/bounding/westbc", u"9.000000"}};
  for (const auto& [path, text] : cases) {
    Variant value;
    CHECK_OK(copy.As<IHostMetadataProperties>()->GetProperty(String(path).get(), value.Out()));
    EXPECT_EQ(value.Text(), text);
  }
  EXPECT_EQ(copy->put_Xml(String(u"<open>").get()), E_INVALIDARG);
}

}  // namespace
}  // namespace geodb::testing
