#pragma once

#include "common/later.h"
#include "common/tool_forms/unit_box.h"
#include "linecraft/traverse/traverse_session.h"

namespace linecraft {

// What a traverse is called, how its angles are given, and how well it has to close. The angle format is
// chosen before there are legs.
class TraverseGeneralPage final : public TraversePage {
 public:
  explicit TraverseGeneralPage(TraverseSession* session);
  ~TraverseGeneralPage() override;

  void ApplyReadOnly() override;
  bool PressAccessKey(char16_t key) override;

 private:
  enum Field { kName, kComment, kFormat, kClosure, kError };

  void Read() override;
  void Clear() override;
  bool Store() override;
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  bool OfferOther(std::u16string_view name, ISurveyObject* other);

  std::u16string name_, comment_, error_;  // as they are stored
  common::UnitBox closure_;
  common::Later later_;
};

}  // namespace linecraft
