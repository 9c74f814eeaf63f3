// XML documents as they travel between components. Whoever needs more than this links platform/xml.
#pragma once

#include "idl/types.h"

// A node lives as long as anybody holds it, its document or another node of that document.
struct IXmlNode : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3C1F6B0E-7A52-4D0B-9E61-2B8D4A95C7F3}"_guid;
  virtual HRESULT AppendChild(IXmlNode* Child) = 0;  // a node of the same document
};

struct IXmlDocument : IXmlNode {
  using Base = IXmlNode;
  static constexpr GUID iid = "{A94D2E57-0C3B-4F86-B1D8-6E5F97C20A14}"_guid;
  virtual HRESULT CreateElement(BSTR Name, IXmlNode** Element) = 0;  // stands nowhere yet
};

inline constexpr CLSID CLSID_HostXmlDocument = "{F5078F33-C551-11D3-89B9-0000F81FE221}"_guid;
