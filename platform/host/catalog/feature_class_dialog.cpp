#include "host/catalog/feature_class_dialog.h"

#include <ranges>

#include "com/module.h"
#include "host/application/failure.h"
#include "host/catalog/browse_dialog.h"
#include "host/catalog/workspace_entries.h"
#include "idl/host_fields.h"
#include "idl/host_geometry.h"
#include "idl/host_spatial_reference.h"
#include "os/resources.h"
#include "os/text.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/common_dialogs.h"
#include "ui/dialogs/dialog.h"

namespace host {

namespace {

constexpr struct {
  int button;
  HostGeometryType shapes;
} kKinds[] = {{kFeatureClassPoints, hostGeometryPoint},
              {kFeatureClassLines, hostGeometryPolyline},
              {kFeatureClassAreas, hostGeometryPolygon}};

// That of the points to which features are linked, if there are any: what servers keep comes last.
HRESULT ProposeReference(IHostCatalogObject* workspace, com::Ref<IHostSpatialReference>* reference) {
  constexpr int32_t kWgs84 = 4326;
  for (const com::Ref<IHostCatalogObject>& child : ChildrenOf(workspace) | std::views::reverse) {
    com::Ref<IHostDataset> dataset;
    const auto entry = child.As<IHostCatalogDataset>();
    if (!entry || FAILED(entry->get_Dataset(dataset.Out()))) continue;
    if (const auto place = dataset.As<IHostSpatialDataset>()) place->get_SpatialReference(reference->Out());
    if (*reference) return S_OK;
  }
  com::Ref<IHostSpatialReferenceFactory> factory;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialReferenceFactory, &factory));
  return factory->CreateGeographicCoordinateSystem(kWgs84, reference->Out());
}

HRESULT AddField(IHostFieldsEdit* fields, std::u16string_view name, HostFieldType type,
                 IHostGeometryDef* shapes = nullptr) {
  com::Ref<IHostFieldEdit> field;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostField, &field));
  RETURN_IF_FAILED(field->put_Name(com::String(name).get()));
  RETURN_IF_FAILED(field->put_Type(type));
  if (shapes) RETURN_IF_FAILED(field->putref_GeometryDef(shapes));
  return fields->AddField(field.As<IHostField>());
}

HRESULT AddClass(IHostWorkspace* workspace, std::u16string_view name, HostGeometryType shapes,
                 IHostSpatialReference* reference) {
  const com::String shapeField(u"Shape");
  com::Ref<IHostGeometryDefEdit> definition;
  com::Ref<IHostFieldsEdit> fields;
  com::Ref<IHostObjectClass> created;
  const auto tables = com::Query<IHostFeatureWorkspace>(workspace);
  if (!tables) return E_NOINTERFACE;
  RETURN_IF_FAILED(CheckTableName(workspace, name));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostGeometryDef, &definition));
  RETURN_IF_FAILED(definition->put_GeometryType(shapes));
  RETURN_IF_FAILED(definition->putref_SpatialReference(reference));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &fields));
  RETURN_IF_FAILED(AddField(fields, u"ID", hostFieldOID));
  RETURN_IF_FAILED(AddField(fields, shapeField, hostFieldGeometry, definition.As<IHostGeometryDef>()));
  RETURN_IF_FAILED(tables->CreateFeatureClass(com::String(name).get(), fields.As<IHostFields>(), nullptr,
                                              nullptr, 1, shapeField.get(), nullptr, created.Out()));
  // In a shared workspace nothing could be drawn in it otherwise.
  const auto versions = created.As<IHostVersionRegistration>();
  return versions ? versions->RegisterAsVersioned(VARIANT_TRUE) : S_OK;
}

class FeatureClassDialog final : public ui::Dialog {
 public:
  FeatureClassDialog(com::Ref<IHostWorkspace> workspace, com::Ref<IHostSpatialReference> reference)
      : Dialog(kFeatureClassDialog), workspace_(std::move(workspace)), reference_(std::move(reference)) {}

 private:
  bool OnInitDialog() override {
    ui::Check(Item(kFeatureClassAreas));
    ShowReference();
    return true;
  }
  void OnCommand(int id, int code) override {
    if (id == kFeatureClassSelect && code == ui::BN_CLICKED) {
      const HRESULT result = ChooseCoordinateSystem(hwnd(), os::Text(kTextCoordinateSystem), &reference_);
      return FAILED(result) ? Tell(result) : ShowReference();
    }
    if (id == ui::IDOK) {
      const ui::WaitCursor wait;
      HostGeometryType shapes = hostGeometryNull;
      for (const auto& kind : kKinds) {
        if (ui::IsChecked(Item(kind.button))) shapes = kind.shapes;
      }
      const std::u16string name = ui::GetDlgItemText(hwnd(), kFeatureClassName);
      if (const HRESULT result = AddClass(workspace_, os::Trim(name), shapes, reference_); FAILED(result)) {
        Tell(result);
        return ui::FocusControl(Item(kFeatureClassName));
      }
    }
    Dialog::OnCommand(id, code);
  }
  void Tell(HRESULT result) {
    ui::MessageBox(hwnd(), FailureText(result), ui::GetWindowText(hwnd()), ui::MB_OK | ui::MB_ICONWARNING);
  }
  void ShowReference() {
    com::String name;
    reference_->get_Name(name.Out());
    ui::SetDlgItemText(hwnd(), kFeatureClassReference, name);
  }

  com::Ref<IHostWorkspace> workspace_;
  com::Ref<IHostSpatialReference> reference_;
};

// Whoever can't write there is told so before typing a name.
HRESULT CheckEditable(IHostWorkspace* workspace) {
  const auto edits = com::Query<IHostWorkspaceEdit>(workspace);
  VARIANT_BOOL edited = VARIANT_FALSE;
  if (!edits) return E_NOINTERFACE;
  RETURN_IF_FAILED(edits->IsBeingEdited(&edited));
  if (edited) return S_OK;
  RETURN_IF_FAILED(edits->StartEditing(VARIANT_FALSE));
  return edits->StopEditing(VARIANT_FALSE);
}

}  // namespace

HRESULT NewFeatureClass(ui::HWND owner, IHostCatalogObject* workspace) {
  com::Ref<IHostWorkspace> opened;
  com::Ref<IHostSpatialReference> reference;
  const auto entry = com::Query<IHostCatalogWorkspace>(workspace);
  if (!entry) return E_NOINTERFACE;
  RETURN_IF_FAILED(entry->get_Workspace(opened.Out()));
  RETURN_IF_FAILED(CheckEditable(opened));
  RETURN_IF_FAILED(ProposeReference(workspace, &reference));
  return FeatureClassDialog(opened, reference).DoModal(owner) == ui::IDOK ? workspace->Refresh() : S_FALSE;
}

}  // namespace host
