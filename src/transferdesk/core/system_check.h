// Which coordinate systems may meet in one import or export.
//
// A position moves between two projections of one geographic system by itself; between two datums somebody
// has to say how, by a transformation. An unknown system fits only where the whole dataset is unknown.
#pragma once

namespace transferdesk {

struct ExchangedSystems {
  bool surveyGeographic = false;  // the survey's system is one on a datum
  bool fileGeographic = false;    // so is the file's
  bool datasetDefined = false;    // so is that of the survey's dataset
  bool same = false;              // survey and file have the same system
  bool sameGeographic = false;    // or at least the same datum below
  bool transformed = false;       // a transformation was chosen
};

constexpr bool MayExchange(const ExchangedSystems& systems) {
  if (systems.same || systems.transformed) return true;
  if (systems.surveyGeographic != systems.datasetDefined) return false;
  if (systems.fileGeographic != systems.datasetDefined) return false;
  return !systems.surveyGeographic || systems.sameGeographic;
}

constexpr bool NeedsTransformation(const ExchangedSystems& systems) {
  return !systems.surveyGeographic || !systems.fileGeographic || !systems.sameGeographic;
}

}  // namespace transferdesk
