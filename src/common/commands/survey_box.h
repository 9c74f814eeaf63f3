// A drop-down list in a bar, in which the user chooses a survey: "dataset - survey". Which ones there are is
// worked out when he opens it.
#pragma once

#include <string>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/host_commands.h"
#include "ui/controls/tool_tip.h"
#include "ui/windows/window.h"

namespace common {

class SurveyBox final : private ui::Window {
 public:
  struct Owner {
    virtual std::vector<com::Ref<ISurvey>> Surveys() = 0;
    virtual bool Choose(ISurvey* survey) = 0;
    virtual std::u16string WhyEmpty() const { return {}; }  // told when the mouse rests on it

   protected:
    ~Owner() = default;
  };
  // `label` stands before the list; it may be empty.
  explicit SurveyBox(Owner* owner, std::u16string_view label = {}) : owner_(owner), label_(label) {}
  ~SurveyBox() override { Destroy(); }

  // As the host asks a tool control.
  HRESULT GetWindow(int32_t* window);
  HRESULT TakeFocus(IHostCompletion* completion);

  void Show(ISurvey* survey, bool enable);  // may be null

 private:
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void Fill();
  void Choose();
  void Empty();  // but for the shown survey, so that arrow keys choose nothing in the closed list
  void ReturnFocus();

  Owner* owner_;
  std::u16string label_;
  int labelWidth_ = 0;
  ui::HWND list_ = 0;
  ui::ToolTip tip_;                         // the whole name, which may be wider than the box
  std::vector<com::Ref<ISurvey>> surveys_;  // by row, while the list is open
  com::Ref<ISurvey> shown_;
  com::Ref<IHostCompletion> completion_;
};

}  // namespace common
