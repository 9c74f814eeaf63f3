// Who types point after point, without a look at the screen, comes round by Tab to where a new point was
// begun, and goes on with the next one. Whoever clicks, turns a page, or presses Enter, Shift+Tab or an
// access key looks at the point that is there, and means it.
#pragma once

namespace markcraft {

class TypingRound {
 public:
  void Begin() { *this = {}; }  // a new point, or anew
  void Tab(int to) {
    if (to == first_) isRound_ = true;
  }
  void Look() { isRound_ = false; }
  void Enter() { isRound_ = isNext_ = false; }  // also what it ends
  void Type(int field, bool isNew) {            // or fill in from the map
    if (first_ == kNowhere && isNew) first_ = field;
    isNext_ = isRound_;  // a text keeps its meaning when a click ends it
  }
  void Refuse() { isRound_ = true; }  // the next point: its other fields follow

  bool isNext() const { return isNext_; }  // what was typed last is the next point's

 private:
  static constexpr int kNowhere = -1;
  int first_ = kNowhere;  // the field that a new point was begun with
  bool isRound_ = false, isNext_ = false;
};

}  // namespace markcraft
