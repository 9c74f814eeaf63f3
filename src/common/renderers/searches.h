// What a renderer shows: surveys and conditions of its own, within what is asked for.
#pragma once

#include <string>

#include "com/ref.h"
#include "com/text.h"
#include "idl/fieldstore.h"
#include "idl/host_display.h"

struct IHostLegendGroup;

namespace common {

// The surveys that are in both enumerations; null or empty: all. S_FALSE: they have none in common.
HRESULT SharedSurveys(IEnumSurvey* shown, IEnumSurvey* asked, com::Ref<IEnumSurvey>* surveys);
bool HasSurveys(IEnumSurvey* surveys);

struct ShownObjects {
  bool allSurveys = true;
  com::Ref<IEnumSurvey> surveys;  // unless all are shown
  com::String whereClause;
  bool includeReferenced = false;  // without a filter
};
// What is asked for, of what is shown; `filter` may be null. S_FALSE and null: there can be none.
HRESULT FilterShown(const ShownObjects& shown, ISurveyObjectFilter* filter,
                    com::Ref<ISurveyObjectFilter>* search);
// S_OK and null: there are none to search for.
HRESULT SearchShown(ISurveyClass* surveyClass, const ShownObjects& shown, ISurveyObjectFilter* filter,
                    bool recycling, com::Ref<IEnumSurveyObject>* objects);

// The objects in what has to be drawn now, in the display's reference; `symbols` reach beyond their places.
// `filter` is what was searched with. E_UNEXPECTED: display or class have no reference.
HRESULT SearchDrawn(ISurveyClass* surveyClass, const ShownObjects& shown, IHostDisplay* display,
                    IHostLegendGroup* symbols, com::Ref<ISurveyObjectFilter>* filter,
                    com::Ref<IEnumSurveyObject>* objects);

// Calls `handle` with each object from the first on, until the user stops it; he is asked after those for
// which it answers true.
template <class Handle>
void ForEachUnlessCancelled(IEnumSurveyObject* objects, IHostCancelTracker* tracker, Handle handle) {
  if (!objects || FAILED(objects->Reset())) return;
  VARIANT_BOOL goesOn = VARIANT_TRUE;
  for (com::Ref<ISurveyObject> object; goesOn && objects->Next(object.Out()) == S_OK && object;) {
    if (handle(object.get()) && tracker) tracker->Continue(&goesOn);
  }
}

}  // namespace common
