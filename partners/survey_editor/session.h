// Which survey is edited: follows the host editor's session and what the focus map shows.
//
// Surveys that can be changed are those that valid survey layers of the focus map show, in the order of the
// layers, in the edited workspace and not locked for us. In a shared workspace the session takes the edit
// lock of each survey that this user has locked; one that refuses is being edited by another application.
#pragma once

#include <utility>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/host_editor.h"
#include "idl/host_map.h"
#include "idl/survey_editor.h"

namespace survey_editor {

class Session {
 public:
  // Both answer whether the target survey has changed.
  bool Start(IHostWorkspace* workspace, IHostMap* map);
  bool Stop();
  void Forget() { last_.Reset(); }  // it keeps its dataset open
  bool IsOpen() const { return static_cast<bool>(workspace_); }

  // After changes of the map. The target stays while it can be changed. The next one is that of the last
  // session, else that of the computation network, else the map's first.
  bool Follow(IHostMap* map);
  std::vector<com::Ref<ISurvey>> WritableSurveys(IHostMap* map);

  ISurvey* target() const { return target_; }
  ISurvey* recent() const { return target_ ? target_ : last_; }  // still there after the session
  // Since somebody asked last: projects whose locks came into this user's hands during the session.
  bool TookProjects() { return std::exchange(tookProjects_, false); }
  // False: the survey can't be changed.
  bool SetTarget(ISurvey* survey, IHostMap* map);
  voskSurveyEditState state() const;

 private:
  bool IsWritable(ISurvey* survey);
  bool HoldLock(ISurvey* survey);

  com::Ref<IHostWorkspace> workspace_;  // null: no session
  bool shared_ = false;
  std::vector<com::Ref<ISurvey>> held_;  // whose edit locks are ours
  com::Ref<ISurvey> target_, last_;      // last_: that of the session before
  bool targetShown_ = false, tookProjects_ = false;
};

}  // namespace survey_editor
