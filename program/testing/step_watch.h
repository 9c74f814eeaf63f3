// Looks at each step as soon as it is done, undone or redone, and between them.
#pragma once

#include "host/editor/edit_watch.h"
#include "program/testing/person.h"
#include "program/testing/step_rules.h"

namespace program {

class StepWatch final : private host::EditObserver {
 public:
  explicit StepWatch(host::MapApplication& application) : application_(application) {}

  // Whatever is stored belongs to a step: else an undo would take back something else, or not all.
  void LookBetweenSteps() const {
    const com::Ref<IHostWorkspace> workspace = Edited();
    if (!workspace) return;
    const StepLog log(workspace);
    if (!log.IsInStep() && !IsAsBefore(log)) Fail("Something has changed between two steps, after " + name_);
  }

 private:
  com::Ref<IHostWorkspace> Edited() const {
    com::Ref<IHostWorkspace> workspace;
    application_.editor().get_EditWorkspace(workspace.Out());
    return workspace;
  }
  struct Done {
    std::size_t edits = 0;
    com::Ref<IHostOperation> step;  // the last one
  };

  // When there were as many steps. Without any there is nothing to save.
  bool IsAsBefore(const StepLog& log) const {
    const auto known = done_.find(log.Steps());
    return known != done_.end() && known->second.edits == log.Edits();
  }
  void OnOperation(IHostWorkspace* workspace, host::EditEvent event) override {
    com::Ref<IHostOperation> step;
    com::String name;
    if (!com::SameObject(workspace, Edited())) return;
    const StepLog log{com::Ref<IHostWorkspace>(workspace)};
    if (log.IsInStep() || IsAsBefore(log)) return;  // or it has changed nothing
    if (event == host::EditEvent::kUndone) Fail("Undo leaves something of " + name_);
    if (event == host::EditEvent::kRedone) Fail("Redo doesn't bring all back.");
    if (event != host::EditEvent::kStopped) return;
    application_.document().operations().get_UndoOperation(step.Out());
    const auto known = done_.find(log.Steps());
    const bool hasGrown = step && known != done_.end() && com::SameObject(known->second.step, step);
    done_.erase(done_.lower_bound(log.Steps()), done_.end());
    done_[log.Steps()] = {log.Edits(), step};
    if (hasGrown) return;  // by what a refused save has put right, beside others' work
    if (step) step->get_MenuString(name.Out());
    name_ = "\"" + os::ToUtf8(name.view()) + "\"";
    const std::string wrong = StepCheck(log).WhatIsWrong(name_);
    if (!wrong.empty()) Fail(name_ + " is a step that changes something else: " + wrong);
  }

  host::MapApplication& application_;
  std::string name_;
  std::map<std::size_t, Done> done_ = {{0, {}}};  // after so many steps
};

}  // namespace program
