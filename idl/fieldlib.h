// The main object library: the survey database, its layers, controls
// and reports, units, survey engine and editor.
#pragma once

#include "idl/calcweb.h"
#include "idl/fieldpages.h"
#include "idl/fieldstore.h"
#include "idl/inputkit.h"
#include "idl/layerhost.h"
#include "idl/layerpages.h"
#include "idl/linkwright.h"
#include "idl/reporter.h"
#include "idl/rubberband.h"
#include "idl/survey_editor.h"
#include "idl/survey_engine.h"
#include "idl/survey_renderer.h"
#include "idl/treehost.h"
#include "idl/unitbase.h"
#include "idl/unitpages.h"

inline constexpr GUID LIBID_voskSurveyExtLib = "{B7BD1FF7-F9B2-11D3-BBDF-204C4F4F5020}"_guid;
