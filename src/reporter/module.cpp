/*
 * Describes the reporter library to the COM module code: its library id, its name and the four
 * classes it offers, each tied to a CLSID and a ProgID that ends in its version.
 */
#include "com/module.h"

#include "reporter/report_info_base.h"
#include "reporter/report_page.h"
#include "reporter/xml_builder.h"
#include "reporter/xml_converter.h"

const com::Library com::thisLibrary = {
    .libid = LIBID_Reporter,
    .name = u"Vosk Benchwise Reporter",
    .classes =
        {
            com::Class<reporter::ReportPage>(CLSID_ReportPage, u"voskQuarto.Reporter.ReportPage.1"),
            com::Class<reporter::XmlConverter>(CLSID_XmlConverter, u"voskQuarto.Reporter.XmlConverter.1"),
            com::Class<reporter::XmlBuilder>(CLSID_XmlBuilder, u"voskQuarto.Reporter.XmlBuilder.1"),
            com::Class<reporter::ReportInfoBase>(CLSID_ReportInfoBase,
                                                 u"voskQuarto.Reporter.ReportInfoBase.1"),
        },
};
