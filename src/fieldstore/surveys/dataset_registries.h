// The open objects of a dataset, one for each class, folder and survey, and what it knows of its classes.
//
// Open objects are held uncounted: they hold the dataset and take their entry out when they end. An entry is
// only taken out by the object that it names, never by ID alone.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "com/object.h"
#include "fieldstore/internal.h"
#include "idl/unitbase.h"

namespace fieldstore {

class SurveyDataset;

// What is known of a class without opening it.
struct ClassEntry {
  std::u16string name;
  voskSurveyObjectType type;
  com::Ref<IHostTable> table = {};  // of its objects, opened when needed
};

class DatasetRegistries final : public com::Face<ISurveyLookup> {
 public:
  explicit DatasetRegistries(SurveyDataset& dataset);

  // Classes, their relations and units, as they are stored. A failure leaves what was known.
  HRESULT Load();
  // Open folders and surveys. Those that are no longer stored end.
  HRESULT LoadOpen();
  // Does so when other programs may have changed them, or the database couldn't be read the last time. Fails
  // when it still can't.
  HRESULT FollowOthers();

  // `Table` is table::SurveyClasses, SurveyFolders or Surveys; the object answers ISurveyClass, ISurveyFolder
  // or ISurvey. Null: it isn't open.
  HRESULT FindOpenObject(int32_t Table, int32_t id, com::Ref<IUnknown>* object);
  // The open object of the row's ID, else a new one.
  HRESULT ObjectFromRow(int32_t Table, IHostRow* row, com::Ref<IUnknown>* object);

  // Parent -1: the top; -2, for ID and name: any. Null when there is none.
  HRESULT FolderByIndex(int32_t parent, int32_t index, com::Ref<ISurveyFolder>* folder);
  HRESULT FolderByID(int32_t parent, int32_t id, com::Ref<ISurveyFolder>* folder);
  HRESULT FolderByName(int32_t parent, std::u16string_view name, com::Ref<ISurveyFolder>* folder);
  HRESULT SurveyByIndex(int32_t parent, int32_t index, com::Ref<ISurvey>* survey);
  HRESULT SurveyByID(int32_t parent, int32_t id, com::Ref<ISurvey>* survey);
  HRESULT SurveyByName(int32_t parent, std::u16string_view name, com::Ref<ISurvey>* survey);
  HRESULT FolderCount(int32_t parent, int32_t* count);
  HRESULT SurveyCount(int32_t parent, int32_t* count);
  HRESULT FolderEnumerator(int32_t parent, IEnumSurveyFolder** folders);
  HRESULT SurveyEnumerator(int32_t parent, IEnumSurvey** surveys);
  // Before something is put into a folder; -1 is the top. Others may have deleted it: nobody would see what
  // lies there.
  HRESULT CheckParent(int32_t parent);
  HRESULT CreateFolder(int32_t parent, std::u16string_view name, com::Ref<ISurveyFolder>* folder);
  HRESULT CreateSurveyRecord(int32_t parent, std::u16string_view name,
                             IHostSpatialReference* spatialReference, IHostEnvelope* extent,
                             com::Ref<ISurvey>* survey);

  // For the object's end: it is no longer open. An entry of another object stays.
  void Forget(int32_t Table, int32_t id, IUnknown* object);
  // Everything open, in the order classes, folders, surveys.
  std::vector<com::Ref<IUnknown>> OpenObjects() const;
  void Clear();  // the dataset no longer exists

  // A new class: from now on it is known and open.
  HRESULT AddClass(int32_t id, const ClassEntry& entry, ISurveyClass* surveyClass);
  void DropClass(int32_t id);  // it no longer exists
  const std::map<int32_t, ClassEntry>& classes() const { return classes_; }
  // Keys are the owning and the owned class; null: no role domain.
  const std::map<std::pair<int32_t, int32_t>, com::Ref<IRoleDomain>>& classRelations() const {
    return classRelations_;
  }

  // ISurveyLookup
  HRESULT ForgetSurvey(int32_t SurveyID) override;
  HRESULT LookupSurvey(int32_t ParentFolderID, int32_t SurveyID, ISurvey** Survey) override;

 private:
  friend class DatasetInternal;

  template <class Own, class Item>
  HRESULT ReadOpen(const std::map<int32_t, com::Borrowed<Item>>& open,
                   HRESULT (Own::*read)(SurveyDataset*, IHostRow*));
  HRESULT LoadClasses(std::map<int32_t, ClassEntry>* classes);
  HRESULT LoadClassRelations(std::map<std::pair<int32_t, int32_t>, com::Ref<IRoleDomain>>* relations);
  HRESULT LoadScalarReferences(std::map<int32_t, com::Ref<IUnitbase>>* references);
  template <class Item>
  HRESULT ItemFromRow(IHostRow* row, com::Ref<Item>* item);
  template <class Item>
  HRESULT ItemByIndex(int32_t parent, int32_t index, com::Ref<Item>* item);
  template <class Item>
  HRESULT ItemByID(int32_t parent, int32_t id, com::Ref<Item>* item);
  template <class Item>
  HRESULT ItemByName(int32_t parent, std::u16string_view name, com::Ref<Item>* item);
  template <class Item>
  HRESULT CountItems(int32_t parent, int32_t* count);

  SurveyDataset& dataset_;
  std::map<int32_t, ClassEntry> classes_;
  std::map<std::pair<int32_t, int32_t>, com::Ref<IRoleDomain>> classRelations_;
  std::map<int32_t, com::Ref<IUnitbase>> scalarReferences_;
  std::map<int32_t, com::Borrowed<ISurveyClass>> openClasses_;
  std::map<int32_t, com::Borrowed<ISurveyFolder>> openFolders_;
  std::map<int32_t, com::Borrowed<ISurvey>> openSurveys_;
  int64_t othersMark_ = 0;  // of others' changes, when all was read last
};

// Leaves the reason on the thread.
HRESULT ReportMissingFolder();

}  // namespace fieldstore
