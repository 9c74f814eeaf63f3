#include "com/module.h"

#include "inputkit/domains/survey_list_domain.h"
#include "inputkit/domains/value_domains.h"
#include "inputkit/ident/survey_object_ident.h"
#include "inputkit/properties/property_edit.h"
#include "inputkit/surveys/survey_tree.h"
#include "inputkit/units/uom_control.h"

using namespace inputkit;

const com::Library com::thisLibrary = {
    .libid = LIBID_Inputkit,
    .name = u"Vosk Benchwise Inputkit",
    .classes =
        {
            com::Class<SurveyObjectIdent>(CLSID_SurveyObjectIdent, u"voskQuarto.Kelvar.SurveyObjectIdent.1")
                .Control(223),
            com::Class<PropertyEdit>(CLSID_PropertyEdit, u"voskQuarto.Kelvar.PropertyEdit.1").Control(254),
            com::Class<SurveyTree>(CLSID_SurveyTree, u"voskQuarto.Kelvar.SurveyTree.1").Control(255),
            com::Class<SimpleValueDomain>(CLSID_SimpleValueDomain, u"voskQuarto.Kelvar.SimpleValueDomain.1"),
            com::Class<SimpleListValueDomain>(CLSID_SimpleListValueDomain,
                                              u"voskQuarto.Kelvar.SimpleListValueDomain.1"),
            com::Class<SurveyListDomain>(CLSID_SurveyListValueDomain,
                                         u"voskQuarto.Kelvar.SurveyListValueDomain.1"),
            com::Class<UOMControl>(CLSID_UOMControl, u"voskQuarto.Kelvar.UOMControl.1").Control(144),
        },
};
