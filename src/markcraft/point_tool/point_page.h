// A page of the point tool.
#pragma once

#include "common/tool_forms/tool_form.h"
#include "idl/host_geometry.h"
#include "markcraft/point_tool/point_session.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"

namespace markcraft {

class PointPage : public common::ToolForm {
 public:
  PointPage(PointSession* session, int id, std::vector<Field> fields)
      : ToolForm(id, std::move(fields), os::ModuleResources().String(IDS_HELP_FILE)), session_(session) {}

  virtual void Start() { Show(); }  // another point has become active
  virtual void Show() = 0;          // what the point has; forgets what was typed
  virtual void Clear() = 0;
  virtual bool Commit() = 0;  // what was typed; false: it was refused
  virtual void ApplyReadOnly() = 0;
  virtual void UnitsChanged() = 0;

  virtual bool TakesPlace() const { return false; }  // of a click on the map
  virtual bool TakePlace(IHostPoint*) { return false; }
  virtual bool ShowMenu(ui::Point) { return false; }  // on the screen; false: there is none here

 protected:
  // Enter stores what was typed, Escape takes it back.
  void OnCommand(int id, int) override {
    if (id == ui::IDOK) Commit();
    if (id == ui::IDCANCEL) session_->owner->ReadPoint();
  }
  void Typed() {
    fresh_ = true;
    session_->owner->StateChanged(voskSurveyObjectDataOutOfDate);
  }

  PointSession* session_;
  bool fresh_ = false;  // something was typed since the last attempt to store
};

inline std::u16string TextOf(int id) { return std::u16string(os::ModuleResources().String(id)); }

// Keeps a flag up while it lives.
class Raised {
 public:
  explicit Raised(bool* flag) : flag_(flag), before_(std::exchange(*flag, true)) {}
  ~Raised() { *flag_ = before_; }
  Raised(const Raised&) = delete;
  Raised& operator=(const Raised&) = delete;

 private:
  bool* flag_;
  bool before_;
};

}  // namespace markcraft
