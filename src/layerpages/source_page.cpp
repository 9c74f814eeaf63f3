/*
 * Shows where a layer's data come from and lets the user put another dataset in their place. Load
 * takes the dataset from the layer and Show fills the page with its extent and a description; a
 * newly chosen dataset goes through the same Show. Until Apply the choice is just a name in
 * chosen_, and the layer is untouched. Load drops that name, so a choice lasts no longer than the
 * next filling of the page.
 */
#include "layerpages/source_page.h"

#include "com/variant.h"
#include "common/commands/survey_extensions.h"
#include "common/coordinate_systems/description.h"
#include "common/layers/dataset_choice.h"
#include "common/layers/lost_source.h"
#include "common/map/map_document.h"
#include "common/message_box.h"
#include "common/values/spatial_units.h"
#include "idl/host_workspace.h"
#include "os/locale.h"

namespace layerpages {

namespace {

constexpr common::ReferenceLabels kReferenceLabels = {.name = IDS_NAME,
                                                      .alias = IDS_ALIAS,
                                                      .abbreviation = IDS_ABBREVIATION,
                                                      .remarks = IDS_REMARKS,
                                                      .angularUnit = IDS_ANGULAR_UNIT,
                                                      .primeMeridian = IDS_PRIME_MERIDIAN,
                                                      .datum = IDS_DATUM,
                                                      .spheroid = IDS_SPHEROID,
                                                      .semimajorAxis = IDS_SEMIMAJOR_AXIS,
                                                      .semiminorAxis = IDS_SEMIMINOR_AXIS,
                                                      .inverseFlattening = IDS_INVERSE_FLATTENING,
                                                      .projection = IDS_PROJECTION,
                                                      .parameters = IDS_PARAMETERS,
                                                      .linearUnit = IDS_LINEAR_UNIT,
                                                      .geographicSystem = IDS_GEOGRAPHIC_SYSTEM};

// Where the data were that a layer has lost.
std::u16string DescribeLoss(IUnknown* layer) {
  // An empty answer means that no lost source is known, and the description then stays empty.
  const common::DataSource lost = common::LostSourceOf(layer);
  if (lost.empty()) return {};
  return os::Text(IDS_DATABASE) + lost.workspace.text() + u"\r\n" + os::Text(IDS_DATASET) + lost.dataset;
}

}  // namespace

std::u16string DescribeSource(ISurveyDataset* dataset) {
  std::u16string text;
  com::Ref<IHostWorkspace> workspace;
  com::Ref<IHostPropertySet> connection;
  com::String name;
  // Leaves out the whole line when there is no value, so a label doesn't stand alone.
  const auto add = [&](int label, std::u16string_view value) {
    if (!value.empty()) text.append(os::Text(label)).append(value).append(u"\r\n");
  };
  if (SUCCEEDED(dataset->GetWorkspace(workspace.Out())) && workspace) {
    // The preset counts when the workspace doesn't tell its type: the data are then called local.
    HostWorkspaceType type = hostLocalWorkspace;
    workspace->get_Type(&type);
    text.append(os::Text(type == hostServerWorkspace ? IDS_SERVER_DATA : IDS_LOCAL_DATA)).append(u"\r\n");
    workspace->get_ConnectionProperties(connection.Out());
    // The order here is the order of the lines. A property that is missing or isn't a string is
    // passed over, so a local workspace without a server or user simply gets fewer lines.
    for (const auto& [property, label] : {std::pair(u"SERVER", IDS_SERVER),
                                          {u"USER", IDS_USER},
                                          {u"INSTANCE", IDS_INSTANCE},
                                          {u"DATABASE", IDS_DATABASE}}) {
      com::Variant value;
      if (connection && SUCCEEDED(connection->GetProperty(com::String(property).get(), value.Out())) &&
          value.vt == VT_BSTR) {
        add(label, value.Text());
      }
    }
    // Workspaces without versions don't answer to this interface and get neither of the two lines.
    if (const auto version = workspace.As<IHostVersion>()) {
      com::String versionName, description;
      version->get_VersionName(versionName.Out());
      version->get_Description(description.Out());
      add(IDS_VERSION, versionName);
      add(IDS_VERSION_DESCRIPTION, description);
    }
  }
  dataset->GetName(name.Out());
  add(IDS_DATASET, name);
  text.append(u"\r\n").append(os::Text(IDS_COORDINATE_SYSTEM)).append(u"\r\n");
  const std::u16string system =
      common::DescribeReference(common::ReferenceOf(dataset), kReferenceLabels, true);
  return text.append(system.empty() ? os::Text(IDS_UNDEFINED) : system);
}

SourcePage::SourcePage()
    : LayerPage(100, {.dialog = IDD_SOURCE,
                      .title = IDS_SOURCE,
                      .helpFile = IDS_HELP_FILE,
                      .description = IDS_SOURCE_DESCRIPTION}) {}

// Forgetting the choice comes first: what the page shows from here on is the layer's own dataset
// again. If the layer has none to give, Show gets null.
void SourcePage::Load() {
  com::Ref<ISurveyDataset> dataset;
  chosen_.Reset();
  if (const auto layer = shown()) layer->get_SurveyDataset(dataset.Out());
  Show(dataset);
}

// Takes null, too: the four extent fields are then emptied and the description tells what the
// layer has lost.
void SourcePage::Show(ISurveyDataset* dataset) {
  com::Ref<IHostEnvelope> extent;
  double box[4] = {};
  if (const auto place = com::Query<IHostSpatialDataset>(dataset)) place->get_Extent(extent.Out());
  if (extent) extent->QueryCoords(&box[0], &box[1], &box[2], &box[3]);
  // The ids stand in the order in which QueryCoords fills the box: least x, least y, greatest x,
  // greatest y. Changing one order without the other would put numbers beside the wrong labels.
  // Without an extent the fields stay blank rather than showing zeros, which could pass for real
  // coordinates.
  int i = 0;
  for (const int id : {IDC_LEFT, IDC_BOTTOM, IDC_RIGHT, IDC_TOP})
    ui::SetDlgItemText(hwnd(), id, extent ? os::UserLocale().FormatFixed(box[i++], 6) : std::u16string());
  ui::SetDlgItemText(hwnd(), IDC_DESCRIPTION, dataset ? DescribeSource(dataset) : DescribeLoss(shown()));
}

void SourcePage::OnCommand(int id, int code) {
  // Apply can give a new source to an IHostDataLayer alone, so for other layers the button does
  // nothing.
  if (id != IDC_SET_SOURCE || code != ui::BN_CLICKED || !shown().As<IHostDataLayer>()) return;
  com::Ref<IHostCatalogObject> object;
  com::Ref<IHostDataset> dataset;
  com::Ref<IHostName> name;
  com::Ref<ISurveyDataset> own;
  shown()->get_SurveyDataset(own.Out());
  // Anything but S_OK, even another success code, leaves the page and an earlier choice as they
  // were.
  if (common::ChooseSurveyDataset(hwnd(), os::Text(IDS_CHOOSE_SOURCE), own, &object) != S_OK) return;
  if (FAILED(object->get_InternalObjectName(name.Out())) || !name) return;
  if (const auto entry = object.As<IHostCatalogDataset>()) entry->get_Dataset(dataset.Out());
  // The name is what Apply needs; the dataset itself serves just to show the choice.
  chosen_ = name;
  Show(dataset.As<ISurveyDataset>());
  SetDirty(true);
}

// Without a choice, or for a layer that can't take one, there is nothing to write and the page
// just counts as unchanged.
HRESULT SourcePage::Apply() {
  const auto layer = shown().As<IHostDataLayer>();
  const com::Ref<IHostName> chosen = chosen_;  // the page is filled anew meanwhile
  if (layer && chosen) {
    const HRESULT result =
        common::PutSource(layer, chosen, common::MapDocumentOf(common::RunningMapEditor()));
    // Returning before SetDirty(false) keeps the page marked as changed after a refusal.
    if (FAILED(result)) {
      common::ShowResourceMessageBox(os::ModuleResources(), IDS_SOURCE_REFUSED, IDS_ERROR, false, 0);
      return result;
    }
  }
  SetDirty(false);
  return S_OK;
}

}  // namespace layerpages
