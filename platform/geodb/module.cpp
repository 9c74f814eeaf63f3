/*
 * Lists the classes that can be created from this library, for the COM layer to look up. The one
 * constant table gives the library's id and name and an entry for each class, with its CLSID, its
 * program id and a way to create it. com::Class builds the entry for a type of this library; the
 * blob stream has no such type here, so its entry is written out and points to CreateBlobStream.
 */
#include "com/module.h"
#include "geodb/query_filter.h"

#include "geodb/domain.h"
#include "geodb/fields.h"
#include "geodb/geometry_def.h"
#include "geodb/identifier.h"
#include "geodb/metadata.h"
#include "geodb/names.h"
#include "geodb/object_array.h"
#include "geodb/selection.h"
#include "geodb/workspace_factory.h"

using namespace geodb;

// Serves the blob stream's entry with a new memory stream for each call.
static HRESULT CreateBlobStream(IUnknown* outer, const GUID& iid, void** object) {
  // The stream is created without knowing of an outer object, so it can't become part of one.
  if (outer) return CLASS_E_NOAGGREGATION;
  const com::Ref<IStream> stream = com::NewMemoryStream();
  // QueryInterface gives the caller a reference of its own. The local one ends on return, and with
  // it the stream if the interface was refused.
  return stream ? stream->QueryInterface(iid, object) : E_OUTOFMEMORY;
}

// Row stands here twice, so that the Feature and the Row program ids both create the same type
// under different CLSIDs. The CLSIDs of WorkspaceName, ClassName and MetadataDocument are also
// what their GetClassID reports, so the two places must agree, or a stored object would be read
// back as another class. Clients find classes by these ids: a changed one is lost to those that
// still use the old.
const com::Library com::thisLibrary = {
    .libid = "{5B1E6C0A-3D55-4E0C-8B9A-9C7C7F9E4D10}"_guid,
    .name = u"Host Geodatabase",
    .classes =
        {
            com::Class<Fields>(CLSID_HostFields, u"HostGeodatabase.Fields.1"),
            com::Class<Field>(CLSID_HostField, u"HostGeodatabase.Field.1"),
            com::Class<Indexes>(CLSID_HostIndexes, u"HostGeodatabase.Indexes.1"),
            com::Class<Index>(CLSID_HostIndex, u"HostGeodatabase.Index.1"),
            com::Class<GeometryDef>(CLSID_HostGeometryDef, u"HostGeodatabase.GeometryDef.1"),
            com::Class<CodedValueDomain>(CLSID_HostCodedValueDomain, u"HostGeodatabase.CodedValueDomain.1"),
            com::Class<RangeDomain>(CLSID_HostRangeDomain, u"HostGeodatabase.RangeDomain.1"),
            com::Class<QueryFilter>(CLSID_HostQueryFilter, u"HostGeodatabase.QueryFilter.1"),
            com::Class<SpatialFilter>(CLSID_HostSpatialFilter, u"HostGeodatabase.SpatialFilter.1"),
            com::Class<RowSet>(CLSID_HostRowSet, u"HostGeodatabase.RowSet.1"),
            com::Class<Row>(CLSID_HostAggregatedObject, u"HostGeodatabase.Feature.1"),
            com::Class<Row>(CLSID_HostAggregatedObject2, u"HostGeodatabase.Row.1"),
            com::Class<Identifier>(CLSID_HostIdentifier, u"HostGeodatabase.Identifier.1"),
            com::Class<ObjectArray>(CLSID_HostArray, u"HostGeodatabase.ObjectArray.1"),
            com::Class<PropertySet>(CLSID_HostPropertySet, u"HostGeodatabase.PropertySet.1"),
            com::Class<WorkspaceName>(CLSID_HostWorkspaceName, u"HostGeodatabase.WorkspaceName.1"),
            com::Class<ClassName>(CLSID_HostFeatureClassName, u"HostGeodatabase.ClassName.1"),
            com::Class<MetadataDocument>(CLSID_HostMetadataDocument, u"HostGeodatabase.MetadataDocument.1"),
            com::Class<MetadataSynchronizer>(CLSID_HostMetadataSynchronizer,
                                             u"HostGeodatabase.MetadataSynchronizer.1"),
            com::Class<PersistObject>(CLSID_HostPersistObject, u"HostGeodatabase.PersistObject.1"),
            {.clsid = CLSID_HostBlobStream,
             .progId = u"HostGeodatabase.BlobStream.1",
             .create = &CreateBlobStream},
            com::Class<LocalFactory>(CLSID_HostLocalWorkspaceFactory,
                                     u"HostGeodatabase.LocalWorkspaceFactory.1"),
            com::Class<ServerFactory>(CLSID_HostServerWorkspaceFactory,
                                      u"HostGeodatabase.ServerWorkspaceFactory.1"),
        },
};
