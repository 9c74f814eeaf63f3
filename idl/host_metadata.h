// Metadata documents of datasets, and objects kept in streams.
#pragma once

#include "idl/types.h"

struct IHostDataset;
struct IHostSpatialDataset;
struct IStream;

// Also answers IPersistStreamInit and IHostMetadataProperties.
struct IHostMetadataDocument : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{586E0C44-0C30-417E-AABA-5B9E84990F6E}"_guid;
  virtual HRESULT get_Xml(BSTR* Xml) = 0;
  virtual HRESULT put_Xml(BSTR Xml) = 0;
};
using IHostDatabaseHelperObject = IHostMetadataDocument;

// Texts by paths such as "idinfo/citation/citeinfo/title".
struct IHostMetadataProperties : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6D144E91-88B1-4E6F-87E2-B2294A260C6A}"_guid;
  virtual HRESULT GetProperty(BSTR Path, VARIANT* Value) = 0;  // VT_EMPTY when absent
  // `Kind` and `Option` are kept at 0; an existing text is replaced when `Replace` is true.
  virtual HRESULT SetProperty(BSTR Path, VARIANT Value, int32_t Kind, int32_t Option,
                              VARIANT_BOOL Replace) = 0;
};
using IHostMetadataFacet = IHostMetadataProperties;

struct IHostMetadata : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5DE04A82-24E4-11D3-A641-0008C7D3AE50}"_guid;
  virtual HRESULT get_Metadata(IHostMetadataDocument** Document) = 0;
  virtual HRESULT put_Metadata(IHostMetadataDocument* Document) = 0;  // null clears
  virtual HRESULT Synchronize(int32_t Action, int32_t Interval) = 0;
};

enum HostMetadataAction : int32_t {
  hostMetadataAlways = 0,
  hostMetadataNotExisting = 1,  // only what has no document yet
  hostMetadataOverwrite = 2,
  hostMetadataNever = 3,
};

// Fills a document from its dataset: IsDue, Begin, properties, the writers wanted, End.
struct IHostMetadataSynchronizer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{435007C0-7451-45C6-8B6C-526650DFA62D}"_guid;
  virtual HRESULT IsDue(IHostMetadataDocument* Document, int32_t Action, int32_t Interval,
                        VARIANT_BOOL* Due) = 0;  // `Interval` in days
  virtual HRESULT End(IHostMetadataDocument* Document) = 0;
  virtual HRESULT Begin(IHostMetadataDocument* Document) = 0;
  virtual HRESULT WriteSpatialDataset(IHostSpatialDataset* Dataset, IHostMetadataDocument* Document) = 0;
  virtual HRESULT get_Language(BSTR* Language) = 0;
  virtual HRESULT put_Language(BSTR Language) = 0;
  virtual HRESULT get_LastRun(IHostMetadataDocument* Document, double* Date) = 0;
  virtual HRESULT Clear(IHostMetadataDocument* Document) = 0;
  virtual HRESULT WriteDataset(IHostDataset* Dataset, IHostMetadataDocument* Document) = 0;
};
using IHostMetadataPropertySet = IHostMetadataSynchronizer;

// Objects in streams, each with its class in front. A stream may answer this itself.
struct IHostPersistFacet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3A208E6C-BEEA-4FFA-955E-BDA76FB30D1F}"_guid;
  virtual HRESULT AttachStream(IStream* Stream) = 0;
  virtual HRESULT SaveObject(IUnknown* Object) = 0;
  virtual HRESULT LoadObject(const GUID& Iid, int32_t Option, void** Object) = 0;  // `Option`: 0
};

inline constexpr CLSID CLSID_HostMetadataDocument = "{4716D647-2DD6-46A3-BC00-BE3FC0F684B7}"_guid;
inline constexpr CLSID CLSID_HostMetadataSynchronizer = "{00677103-F849-4D8E-97BC-8058AB5C8912}"_guid;
inline constexpr CLSID CLSID_HostPersistObject = "{043731D0-A7CF-11D1-8BD1-080009EE4E41}"_guid;
inline constexpr CLSID CLSID_HostBlobStream =
    "{BC929960-E736-11D0-9A93-080009EC734B}"_guid;  // a growing IStream
