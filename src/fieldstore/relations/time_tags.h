// Time tags tell whether a computation is older than what it was made from. A correction has its tag as soon
// as it is stored in an edit session, but colleagues compute with the old values until it is saved: their
// results would count as the younger ones. So corrected measurements, which computations of other surveys may
// use, get new tags with the save. So do the computations that know the corrections.
#pragma once

#include "com/result.h"

namespace fieldstore {

class SurveyDataset;

// Only when others have taken tags since the session began. Rows change then that objects hold in memory.
HRESULT RenewTimeTags(SurveyDataset& dataset, bool* renewed);

}  // namespace fieldstore
