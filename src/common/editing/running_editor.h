#pragma once

#include <string>
#include <string_view>

#include "com/ref.h"

struct IHostOperationStack;
struct ISurveyEditor;

namespace common {

// The survey editor of the running map editor; null: there is none. It knows the user's units.
com::Ref<IUnknown> RunningSurveyEditor();
std::u16string LengthText(double metres);  // in the user's unit; without the editor in metres

// What can be undone and redone in the editor's map. Null: there is none.
com::Ref<IHostOperationStack> StepsOf(ISurveyEditor* editor);

// In the status bar of the editor's application. Nothing happens where there is none.
void ShowStatus(ISurveyEditor* editor, std::u16string_view message);

// A message there that goes when it no longer holds. As long as it has none, what others tell stays.
class StatusNote {
 public:
  void Show(ISurveyEditor* editor, std::u16string_view message);  // empty: it no longer holds
  bool isShown() const { return isShown_; }

 private:
  bool isShown_ = false;
};

}  // namespace common
