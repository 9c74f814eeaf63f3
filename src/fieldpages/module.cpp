#include "com/module.h"

#include "fieldpages/catalog_filter.h"
#include "fieldpages/conditions/where_clause_page.h"
#include "idl/fieldpages.h"

const com::Library com::thisLibrary = {
    .libid = "{A28D50B1-4485-11D4-BA17-8C0219000000}"_guid,
    .name = u"Vosk Benchwise Fieldpages",
    .classes =
        {
            com::Class<fieldpages::WhereClausePage>(CLSID_SchemaWhereClausePP,
                                                    u"Fieldpages.SchemaWhereClausePP.1"),
            com::Class<fieldpages::SurveyDatasetFilter>(CLSID_GxFilterSurveyDatasets,
                                                        u"voskQuarto.Kelvar.GxFilterSurveyDatasets.1"),
        },
};
