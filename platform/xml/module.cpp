/*
 * Describes the library to COM, with the one class that clients create by CLSID.
 */
#include "com/module.h"

#include "xml/objects_internal.h"

const com::Library com::thisLibrary = {
    .libid = "{B7D20C43-8E19-4F5A-A6C2-1D93E0F7465B}"_guid,
    .name = u"Host XML",
    .classes = {com::Class<xml::XmlDocument>(CLSID_HostXmlDocument, u"HostXml.Document.1")},
};
