// While somebody edits a shared workspace, others may delete or merge away what he uses, and come to use what
// he has deleted. No row is changed on both sides then, so nobody would notice. Before he saves:
//
//   used here, deleted there   the relation goes, and with it a coordinate that has lost its point. What was
//                              computed with the object is out of date
//   deleted here, used there   the object comes back with what belongs to it: nobody can delete what others
//                              use, whoever was quicker
//
// So it is with links of features. One to nothing would keep its vertex from being linked anew.
//
// Only what the session has stored or deleted is looked at, so relations that were broken before don't count.
// A feature that was stored is rid of its old links to nothing, too.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "fieldstore/relations/known_relations.h"
#include "fieldstore/relations/lost_links.h"
#include "idl/host_tables.h"

namespace fieldstore {

class SurveyDataset;

class EditCheck {
 public:
  explicit EditCheck(SurveyDataset& dataset) : dataset_(dataset) {}

  // Both in an edit operation.
  HRESULT Find();
  HRESULT Mend();
  bool fits() const { return relations_.empty() && kept_.empty() && unlisted_.empty() && links_.empty(); }
  // What people should know, once the dataset has read its rows again. Empty: nothing is lost.
  std::u16string Text() const;

 private:
  using Objects = std::map<int32_t, std::vector<int32_t>>;  // IDs by class
  using Uses = std::map<IDPair, std::vector<IDPair>>;       // an object and who uses it

  struct End;

  HRESULT BringBackUnseen(const std::u16string& ofDeletedPoints);
  HRESULT Find(const End& end);
  void Take(const End& end, int32_t relation, IDPair owner, IDPair part, bool deletedHere);
  HRESULT FindUnlisted(int32_t classID);
  HRESULT FindLinks();
  HRESULT DeleteLostLinks();
  HRESULT DeleteLost();
  HRESULT PutUsersOutOfDate();
  HRESULT BringBack(Objects objects);
  HRESULT ForgetLostComputations(int32_t classID, const std::vector<int32_t>& coordinates);
  IDPair Named(const LinkedFeature& feature);
  std::u16string Lines(const Uses& uses) const;
  std::u16string NameOf(IDPair ids) const;
  std::u16string NameOfMissing(IDPair ids) const;

  SurveyDataset& dataset_;
  Uses missing_, kept_;
  std::map<IDPair, std::u16string> names_;  // of missing objects
  Objects relations_;                       // to nothing, by table
  Objects coordinates_;                     // of missing points
  std::vector<std::u16string> unlisted_;    // queries of points
  LostLinks links_;
};

}  // namespace fieldstore
