/*
 * Holds what the catalog commands share: finding the object to act on and asking the derived class
 * whether it fits. OnCreate has to come first, since it stores the application that the rest
 * reads. Enabling and clicking use the same search, and a click passes the object it found on to
 * Run.
 */
#pragma once

#include "com/answer.h"
#include "com/module.h"
#include "common/commands/command.h"
#include "idl/treehost.h"
#include "treehost/resource_ids.h"

namespace treehost {

// A command for one object of the catalog: the selected one, or the open one while nothing is selected.
template <class Self>
class CatalogCommand : public common::Command<Self> {
 public:
  explicit CatalogCommand(const common::CommandTexts& texts) : common::Command<Self>(texts) {}

  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override { return com::Answer(Target() != nullptr, Enabled); }
  HRESULT OnCreate(IUnknown* Hook) override {
    application_ = com::Query<IHostCatalogApplication>(Hook);
    return S_OK;
  }
  // Looks the target up afresh, as the selection may have changed since the command was enabled.
  // Without a fitting target a click does nothing and succeeds.
  HRESULT OnClick() override {
    const com::Ref<IHostCatalogObject> target = Target();
    return target ? com::Guard([&] { return Run(target); }) : S_OK;
  }

 protected:
  virtual bool WorksOn(const com::Ref<IHostCatalogObject>& object) = 0;
  virtual HRESULT Run(const com::Ref<IHostCatalogObject>& object) = 0;

  const com::Ref<IHostCatalogApplication>& application() const { return application_; }
  // Zero when no view is active.
  ui::HWND Window() const {
    com::Ref<IHostCatalogView> view;
    int32_t window = 0;
    application_->get_ActiveView(view.Out());
    if (view) view->get_Window(&window);
    return window;
  }
  com::Ref<IHostCatalogSelectionSet> Selection() const {
    com::Ref<IHostCatalogSelectionSet> selection;
    if (application_) application_->get_Selection(selection.Out());
    return selection;
  }
  void Show(IHostCatalogObject* object) const {
    if (const auto selection = Selection()) selection->Select(object, 0);
  }

 private:
  com::Ref<IHostCatalogObject> Target() {
    com::Ref<IHostCatalogObject> object;
    VARIANT_BOOL valid = VARIANT_FALSE;
    if (application_) application_->get_SelectedObject(object.Out());
    // WorksOn is asked before validity, so an override may be given an object that is no longer
    // valid.
    if (!object || !WorksOn(object) || FAILED(object->get_IsValid(&valid)) || !valid) return nullptr;
    return object;
  }

  com::Ref<IHostCatalogApplication> application_;
};

}  // namespace treehost
