// What the identification control drops: the fields of its line, and below them the objects that fit.
//
//   +-----------+--------------+   Typing in the upper part looks for other objects. The line stays
//   | Survey    | P12          |   as it is until one is taken, by a double click or by Enter.
//   | Name      | 7            |
//   +-----------+--------------+
//   | P12       7              |
//   | P12       71             |
//   +--------------------------+
#pragma once

#include "com/events.h"
#include "common/later.h"
#include "idl/gridworks.h"
#include "inputkit/ident/fitting_objects.h"
#include "ui/dialogs/dialog.h"

struct IFontDisp;

namespace inputkit {

class BrowseWindow final : public ui::Dialog {
 public:
  // Tells the owner that the window is done or the user has gone elsewhere: it closes the window.
  static constexpr ui::UINT kLeft = ui::WM_USER + 104;

  struct Request {
    ui::HWND owner = 0;
    com::Ref<IFontDisp> font;
    ui::Rect place;  // on the screen, of the control's size and below it
    int32_t visibleItems = 10;
    int32_t mostItems = -1;  // -1: all
    IdentFields fields;
  };

  // `take` gets the object and closes the window.
  explicit BrowseWindow(std::function<void(ISurveyObject* object)> take);
  ~BrowseWindow() override { Destroy(); }
  bool Show(Request request);  // false: there are no classes

 private:
  bool OnInitDialog() override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void Fill();
  void List();
  void LayOut();
  void OnProperty(int32_t event, const com::Arguments& arguments);
  void OnRows(const com::Arguments& arguments);
  bool PressKey(const ui::Msg& msg);
  bool IsAtLastProperty() const;
  bool Take(int32_t row);  // false: there is none

  std::function<void(ISurveyObject*)> take_;
  Request request_;
  com::Ref<IPropertyEdit> properties_;
  com::Ref<IUltraGrid> grid_;
  com::Listener propertyEvents_, gridEvents_;
  std::vector<int> shown_;  // the properties' fields, as in IdentLine
  FittingObjects objects_;
  ui::Hook keys_;
  std::unique_ptr<ui::Window> doubleClick_;
  common::Later later_;
};

}  // namespace inputkit
