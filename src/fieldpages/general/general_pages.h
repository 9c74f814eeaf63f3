#pragma once

#include "fieldpages/general/name_page.h"

namespace fieldpages {

class DatasetGeneralPage final : public NamePage<DatasetGeneralPage, ISurveyDatasetDefEdit, ISurveyDataset> {
 public:
  DatasetGeneralPage();
  HRESULT Show(uint32_t how) override;  // a dataset without a name isn't left
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  bool HasGoodName();  // otherwise the user hears of it
  void TakeName();
};

class SurveyGeneralPage final : public NamePage<SurveyGeneralPage, ISurveyDefEdit, ISurvey> {
 public:
  SurveyGeneralPage();
  HRESULT Show(uint32_t how) override;  // a survey without a name isn't left
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
};

class FolderGeneralPage final : public NamePage<FolderGeneralPage, ISurveyFolderDefEdit, IHostDataset> {
 public:
  FolderGeneralPage();
};

// A survey class has a name of its own and one for people.
class ClassGeneralPage final : public common::EditablePage<ClassGeneralPage> {
 public:
  ClassGeneralPage();
  HRESULT Apply() override;

 private:
  void Load() override;
  void ApplyReadOnly() override;
  void OnCommand(int id, int code) override;

  std::u16string name_, alias_;  // as stored
};

}  // namespace fieldpages
