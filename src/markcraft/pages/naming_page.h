#pragma once

#include "common/pages/property_page.h"
#include "common/points/numbered_name.h"
#include "idl/markcraft.h"
#include "idl/survey_editor.h"

namespace markcraft {

// How new points are named, and what happens to points that lack a coordinate.
class NamingPage final : public common::EditablePage<NamingPage> {
 public:
  NamingPage();
  HRESULT SetObjects(uint32_t count, IUnknown** objects) override;
  HRESULT Apply() override;

 private:
  void Load() override;
  bool MayLeave() override;
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  std::u16string ReadStart() const;  // without blanks around it, which nobody would see in the points' names
  std::optional<int32_t> ReadIncrement() const;
  void ShowNext();  // always the name that the next point gets
  void Search();    // goes on behind the names that the survey has

  com::Ref<IMarkcraftSurveyEditorExtension2> naming_;
  com::Ref<ISurvey> survey_;
  common::NumberedName last_;
  int32_t increment_ = 1;
  bool filling_ = false;
};

}  // namespace markcraft
