#pragma once

#include "com/module.h"
#include "common/identifiers.h"
#include "idl/fieldstore.h"
#include "idl/host_application.h"
#include "idl/host_map.h"
#include "idl/survey_editor.h"
#include "ui/types.h"

namespace markcraft {

// The map editor as the commands on points see it.
struct EditorParts {
  com::Ref<IHostApplication> application;
  com::Ref<IHostEditor> host;  // of features; may be null
  com::Ref<ISurveyEditor> surveys;

  // `hook` is what a command gets when the host creates it.
  HRESULT Find(IUnknown* hook);

  // An extension of the survey editor; null: there is none.
  template <class I>
  com::Ref<I> Extension(const CLSID& clsid) const {
    const auto manager = surveys.As<ISurveyEditorExtensionManager>();
    com::Ref<IHostIdentifier> id;
    com::Ref<IHostExtension> found;
    if (manager && SUCCEEDED(common::CreateUID(clsid, &id))) manager->FindExtension(id, found.Out());
    return found.As<I>();
  }

  com::Ref<ISurvey> Target() const;  // null: none
  bool IsEditing() const;            // also while the user works elsewhere
  bool IsTargetEditable() const;     // and locked by this user
  com::Ref<IHostWorkspace> EditWorkspace() const;

  com::Ref<IHostMapView> View() const;
  com::Ref<IHostMap> Map() const;
  // Whose unit limits have: the map's reference, or the target survey's where the map is in degrees.
  com::Ref<IHostSpatialReference> LengthReference() const;
  // What distances around a place are measured in: the target survey's reference, for maps for the web
  // stretch them. Where the survey has no lengths of its own, it is the place's UTM zone, 0.1% off at most.
  com::Ref<IHostSpatialReference> MeasuringReference(IHostPoint* place, bool* isZone = nullptr) const;
  ui::HWND Window() const;
};

}  // namespace markcraft
