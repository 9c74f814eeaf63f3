// Pages and dialogs of the survey database.
#pragma once

#include "idl/types.h"

struct IHostField;
struct IHostWorkspace;
struct ISchema;

// A condition on the objects of a class, and what is needed to edit it.
struct ISchemaWhereClauseDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D2663061-1BC2-11D5-BAF5-CAD001000000}"_guid;
  virtual HRESULT get_ObjectName(BSTR* ObjectName) = 0;  // what the objects are called
  virtual HRESULT get_Schema(ISchema** Schema) = 0;
  virtual HRESULT get_Workspace(IHostWorkspace** Workspace) = 0;
  virtual HRESULT get_WhereClause(BSTR* WhereClause) = 0;
  virtual HRESULT put_WhereClause(BSTR WhereClause) = 0;  // refuses one that doesn't run
  virtual HRESULT Verify(BSTR WhereClause, VARIANT_BOOL* OK) = 0;
  // IHostDomain or IHostEnumStrings.
  virtual HRESULT GetUniqueValues(IHostField* Field, IUnknown** DomainOrStrings) = 0;
};
