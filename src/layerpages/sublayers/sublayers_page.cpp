/*
 * Edits the sublayers of one layer through a list that stands between the user and the layer. Load
 * copies the sublayers into rows and subLayers_, the buttons change those two together, and Apply
 * empties the layer and fills it again from them. Names, order and check marks live in the list
 * until then; the property sheet of a sublayer is the exception. Row numbers index subLayers_, so
 * both must change in step. filling_ marks changes made by the code, whose notifications would
 * otherwise pass for the user's.
 */
#include "layerpages/sublayers/sublayers_page.h"

#include <algorithm>

#include "com/module.h"
#include "common/pages/applicable_pages.h"
#include "layerpages/sublayers/add_sublayer_dialog.h"
#include "layerpages/sublayers/renderer_pages.h"
#include "ui/drawing/resource_picture.h"

namespace layerpages {

using com::Ref;
using com::String;

SubLayersPage::SubLayersPage()
    : LayerPage(50, {.dialog = IDD_SUBLAYERS,
                     .title = IDS_SUBLAYERS,
                     .helpFile = IDS_HELP_FILE,
                     .description = IDS_SUBLAYERS_DESCRIPTION}),
      up_(ui::LoadBitmap(IDB_UP)),
      down_(ui::LoadBitmap(IDB_DOWN)) {}

SubLayersPage::~SubLayersPage() {
  ui::DeleteObject(up_);
  ui::DeleteObject(down_);
}

// Other kinds of objects among the selection don't count. With two layers the list stays empty and
// disabled, and Apply writes nothing.
bool SubLayersPage::EditsOneLayer() const {
  return std::count_if(objects().begin(), objects().end(), [](const auto& object) {
           // The lambda is generic, so the type of object is dependent and As needs the word
           // "template" to be parsed.
           return static_cast<bool>(object.template As<ISurveyLayer>());
         }) == 1;
}

// ---- from the layer into the list

bool SubLayersPage::OnInitDialog() {
  List()->SetExtendedStyle(ui::LVS_EX_CHECKBOXES | ui::LVS_EX_FULLROWSELECT);
  List()->InsertColumn(0, {}, ui::GetClientRect(List()->hwnd()).Width());
  // BM_SETIMAGE doesn't hand the bitmaps over to the buttons; the page deletes them in its
  // destructor.
  ui::SendMessage(Item(IDC_UP), ui::BM_SETIMAGE, 0, static_cast<ui::LPARAM>(up_));
  ui::SendMessage(Item(IDC_DOWN), ui::BM_SETIMAGE, 0, static_cast<ui::LPARAM>(down_));
  // The base class comes last, so that whatever it starts finds the list with its column.
  return LayerPage::OnInitDialog();
}

void SubLayersPage::Load() {
  const auto layer = shown();
  int32_t count = 0;
  // Rows go before their entries, so no row is left pointing past the end of subLayers_.
  List()->DeleteAllRows();
  subLayers_.clear();
  if (EditsOneLayer()) layer->get_SubLayerCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    Ref<ISurveySubLayer> sub;
    VARIANT_BOOL isShown = VARIANT_FALSE;
    if (SUCCEEDED(layer->GetSubLayer(i, sub.Out(), &isShown)) && sub) Append(sub, isShown != VARIANT_FALSE);
  }
  List()->Select(subLayers_.empty() ? -1 : 0);
  // Needed for an empty list: no row changes there, so no notification would clear the details.
  ShowDetails();
}

void SubLayersPage::Append(ISurveySubLayer* layer, bool isShown) {
  String name;
  Ref<ISurveyRenderer> renderer;
  if (const auto own = com::Query<IHostLayer>(layer)) own->get_Name(name.Out());
  layer->get_Renderer(renderer.Out());
  // The entry precedes its row, for the same reason.
  subLayers_.push_back({layer, FindRendererPage(renderer)});
  // Inserting and checking a row change its state, and OnNotice would mark a page dirty that has
  // merely been loaded.
  filling_ = true;
  List()->Check(List()->InsertRow(-1, name), isShown);
  filling_ = false;
}

// Brings the fields, preview and buttons in line with the selected row. The name comes from the
// list, as the sublayer may still have the old one.
void SubLayersPage::ShowDetails() {
  const int row = List()->NextSelected();
  const bool chosen = row >= 0, valid = IsValid() && EditsOneLayer();
  String type;
  Ref<ISurveyRenderer> renderer;
  if (chosen) subLayers_[row].layer->get_Renderer(renderer.Out());
  if (renderer) renderer->get_Name(type.Out());
  // Setting the text of an edit field sends EN_CHANGE, which would call Rename and mark the page
  // as changed.
  filling_ = true;
  ui::SetDlgItemText(hwnd(), IDC_SUBLAYER_NAME, chosen ? List()->Text(row, 0) : std::u16string());
  ui::SetDlgItemText(hwnd(), IDC_SUBLAYER_TYPE, type.view());
  filling_ = false;
  ui::InvalidateRect(Item(IDC_PREVIEW));
  Enable(valid, {IDC_SUBLAYERS, IDC_ADD});
  Enable(valid && chosen, {IDC_UP, IDC_DOWN, IDC_REMOVE, IDC_SUBLAYER_NAME, IDC_PROPERTIES});
}

// ---- what the user does

void SubLayersPage::OnCommand(int id, int code) {
  if (id == IDC_SUBLAYER_NAME && code == ui::EN_CHANGE && !filling_) Rename();
  if (code != ui::BN_CLICKED) return;
  switch (id) {
    case IDC_ADD:
      return Add();
    case IDC_REMOVE:
      return Remove();
    case IDC_UP:
      return Move(-1);
    case IDC_DOWN:
      return Move(1);
    case IDC_PROPERTIES:
      return EditProperties();
  }
}

bool SubLayersPage::OnNotice(const ui::ListViewNotice& notice) {
  // The text is null when the user gave up editing the label.
  if (notice.header.code == ui::LVN_ENDLABELEDIT && notice.text) {
    List()->SetText(notice.row, 0, *notice.text);
    ShowDetails();
    SetDirty(true);
    return true;
  }
  if (notice.header.code != ui::LVN_ITEMCHANGED || filling_) return false;
  // Keeps the bits that differ. Checking a selected row goes from 0x1002 to 0x2002, which gives
  // 0x3000: inside LVIS_STATEIMAGEMASK (0xF000), so the page is dirty, but without LVIS_SELECTED
  // (2), so the details stay.
  const uint32_t changed = notice.newState ^ notice.oldState;
  if (changed & ui::LVIS_SELECTED) ShowDetails();
  if (changed & ui::LVIS_STATEIMAGEMASK) SetDirty(true);
  return false;
}

ui::LRESULT SubLayersPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_NOTIFY && List()) {
    const auto& notice = *reinterpret_cast<const ui::ListViewNotice*>(lParam);
    // Notifications from other windows, such as the property sheet, go on to the base class.
    if (notice.header.hwndFrom == List()->hwnd()) return OnNotice(notice);
  }
  if (message == ui::WM_DRAWITEM) {
    const int row = List()->NextSelected();
    DrawPreview(*reinterpret_cast<const ui::DrawItem*>(lParam),
                row < 0 ? nullptr : subLayers_[row].page.get());
    return 1;
  }
  return LayerPage::OnMessage(message, wParam, lParam);
}

void SubLayersPage::Rename() {
  const int row = List()->NextSelected();
  if (row < 0) return;
  List()->SetText(row, 0, ui::GetDlgItemText(hwnd(), IDC_SUBLAYER_NAME));
  SetDirty(true);
}

void SubLayersPage::Move(int by) {
  const int from = List()->NextSelected(), to = from + by;
  // Up from row 0 gives -1 and is ignored, as is down from the last row. With no selection, moving
  // down would give 0, so "from" needs its own test.
  if (from < 0 || to < 0 || to >= List()->RowCount()) return;
  const std::u16string name = List()->Text(from, 0);
  const bool isShown = List()->IsChecked(from);
  // The rows stay and their contents change places: entry, name and check mark. Name and mark of
  // "from" are saved above because they are overwritten first.
  std::swap(subLayers_[from], subLayers_[to]);
  List()->SetText(from, 0, List()->Text(to, 0));
  List()->Check(from, List()->IsChecked(to));
  List()->SetText(to, 0, name);
  List()->Check(to, isShown);
  // The selection follows the sublayer, so another click moves it further.
  List()->Select(to);
  ShowDetails();
  SetDirty(true);
}

void SubLayersPage::Remove() {
  const int row = List()->NextSelected();
  if (row < 0) return;
  subLayers_.erase(subLayers_.begin() + row);
  // The entry is already gone while the row still exists. A notification in between would make
  // ShowDetails read the wrong entry, or one past the end.
  filling_ = true;
  List()->DeleteRow(row);
  filling_ = false;
  // The next row moves up into the selection. Removing row 2 of 3 selects min(2, 1) = 1; removing
  // the sole row gives -1, no selection.
  List()->Select(std::min(row, List()->RowCount() - 1));
  ShowDetails();
  SetDirty(true);
}

void SubLayersPage::Add() {
  const auto layer = shown();
  Ref<ISurveyDataset> dataset;
  Ref<ISurveyRenderer> renderer;
  Ref<ISurveySubLayer> added;
  String name;
  layer->get_SurveyDataset(dataset.Out());
  AddSubLayerDialog dialog(dataset);
  if (dialog.DoModal(hwnd()) != IDC_ADD_CHOSEN) return;
  // A failure up to here leaves the list as it was.
  if (FAILED(com::CreateObject(dialog.chosen(), &renderer)) ||
      FAILED(com::CreateObject(CLSID_SurveySubLayer, &added)) || FAILED(added->Init(renderer))) {
    return;
  }
  renderer->Init(dataset, VARIANT_TRUE, nullptr);
  renderer->get_Name(name.Out());
  // Append reads the name back from the sublayer, so it has to be set before.
  if (const auto own = added.As<IHostLayer>()) own->put_Name(name.get());
  Append(added, true);
  SetDirty(true);
}

// The sheet writes into the sublayer at once.
void SubLayersPage::EditProperties() {
  const int row = List()->NextSelected();
  Ref<IPropertyDlg> sheet;
  VARIANT_BOOL ok = VARIANT_FALSE;
  if (row < 0 || FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet))) return;
  // A reference of its own keeps the sublayer alive while the sheet is open.
  const Ref<ISurveySubLayer> layer = subLayers_[row].layer;
  // A success code other than S_OK also means that no sheet is opened.
  if (FAILED(sheet->AddObject(layer)) || common::AppendPagesFor(layer, CATID_HostLayerPages, sheet) != S_OK)
    return;
  const String title(os::Text(IDS_SUBLAYER_PROPERTIES));
  sheet->DoModal(voskSurveyPropertyDlgTabbed, static_cast<int32_t>(hwnd()), title.get(),
                 voskSurveyDlgStartupCenterScreen, 0, 0, &ok);
  if (ok) SetDirty(true);
}

// ---- from the list into the layer

HRESULT SubLayersPage::Apply() {
  const auto layer = shown();
  // A page without a window has no list. Going on would clear the layer's sublayers with nothing
  // to put back.
  if (!layer || !EditsOneLayer() || !hwnd()) return S_OK;
  // The references in subLayers_ keep the sublayers alive between being cleared and added again.
  // If clearing fails, the page stays dirty.
  RETURN_IF_FAILED(layer->ClearSubLayers());
  for (int row = 0; row < List()->RowCount(); ++row) {
    const Ref<ISurveySubLayer> sub = subLayers_[row].layer;
    if (const auto own = sub.As<IHostLayer>()) own->put_Name(String(List()->Text(row, 0)).get());
    layer->AddSubLayer(sub, List()->IsChecked(row) ? VARIANT_TRUE : VARIANT_FALSE);
  }
  layer->DrawingPropsChanged();
  SetDirty(false);
  return S_OK;
}

}  // namespace layerpages
