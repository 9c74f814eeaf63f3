// The survey whose computations are computed in order: chosen by the user, by the map, and kept in the map
// document.
#pragma once

#include "com/ref.h"
#include "com/stream.h"
#include "common/layers/survey_layers.h"
#include "idl/fieldstore.h"
#include "idl/host_map.h"
#include "idl/host_names.h"

namespace calcweb {

class Network {
 public:
  struct Stored {
    int32_t id = -1;              // -1: none
    com::Ref<IHostName> dataset;  // its name: nothing is opened for it
    bool operator==(const Stored& other) const;
  };

  ISurvey* survey() const { return survey_; }
  ISurveyDataset* dataset() const { return dataset_; }
  bool IsSet() const { return static_cast<bool>(survey_); }

  // E_INVALIDARG: it is locked, and there is no network now.
  HRESULT Set(ISurvey* survey);
  // A survey that the map shows and that can be edited: the one there is, the one of the document, else the
  // first. False: nothing has changed.
  bool FollowMap(IHostMap* map);
  void Forget();
  Stored Current() const;  // what the document shall keep

  // i32 survey, -1: none | name of its dataset as an object, unless there is none
  HRESULT Save(IStream* stream) const;
  HRESULT Load(IStream* stream);
  uint64_t SizeMax() const;

 private:
  HRESULT Take(ISurvey* survey);
  com::Ref<ISurvey> FindStored(const std::vector<common::SurveyLayer>& layers) const;

  com::Ref<ISurvey> survey_;
  com::Ref<ISurveyDataset> dataset_;
  Stored stored_;  // what the document names or the user chose; it may be locked or out of reach now
};

}  // namespace calcweb
