// The classes of packages, ready to be created, with the relations that are possible between them.
#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"

namespace common {

using ClassDefinitions = std::vector<com::Ref<ISurveyClassDef>>;

// In the order of the packages. A relation belongs to the class whose objects own it.
HRESULT BuildClassDefinitions(const std::vector<com::Ref<ISurveyModel>>& models, ClassDefinitions* classes);

enum class Presence { kNone, kWhole, kPart };
// How much of a package a dataset has, by the classes that `classes` says belong to it.
Presence PresenceInDataset(const ClassDefinitions& classes, ISurveyModel* model, ISurveyDataset* dataset);

bool BelongsTo(ISurveyClassDef* definition, ISurveyModel* model);

}  // namespace common
