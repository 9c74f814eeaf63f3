/*
 * Runs the property page for a renderer's label classes. CopyLabels clones them into two lists,
 * one for each method, and the commands then change the clones; Apply sends the chosen method's
 * list back. The selected row of the class list is what ties the methods together: Current() turns
 * it into a label class, and the edits start from there. OnInitDialog has to copy first, then list
 * the fields and then the classes, since showing a class picks its field from the filled list.
 * Edits mark the page dirty, and a successful Apply clears that.
 */
#include "layerpages/labels/labels_page.h"

#include <algorithm>

#include "com/module.h"
#include "common/renderers/symbol_button.h"
#include "idl/host_clone.h"
#include "idl/layerhost.h"
#include "idl/layerpages.h"
#include "layerpages/labels/label_dialogs.h"
#include "layerpages/resource_ids.h"
#include "layerpages/scale_range_dialog.h"
#include "map/windows/symbol_swatch.h"
#include "os/text.h"
#include "ui/controls/controls.h"
#include "ui/drawing/look.h"

namespace layerpages {

using com::Ref;
using com::String;

namespace {

// A failed clone comes back as null: CopyLabels drops such entries, and Add gives up on one.
Ref<IHostLabelClass> CopyOf(IHostLabelClass* labels) {
  Ref<IHostClone> copy;
  if (const auto source = com::Query<IHostClone>(labels)) source->Clone(copy.Out());
  return copy.As<IHostLabelClass>();
}

std::u16string NameOf(IHostLabelClass* labels) {
  String name;
  labels->get_Name(name.Out());
  return name.str();
}

// Empty when the expression begins with something else.
std::u16string LeadingField(std::u16string_view expression) {
  // For "[NAME] & 1" the bracket closes at 5, so the 4 characters from 1 on are taken: NAME. A
  // bracket that isn't closed gives an empty name too.
  const std::size_t end = expression.starts_with(u'[') ? expression.find(u']') : expression.npos;
  return end == expression.npos ? u"" : std::u16string(expression.substr(1, end - 1));
}

// Shows one property page over some objects. True: confirmed.
bool EditWith(const CLSID& page, std::initializer_list<IUnknown*> objects, ui::HWND owner, int caption,
              voskSurveyDlgStartupPosition position) {
  Ref<IPropertyDlg> sheet;
  VARIANT_BOOL ok = VARIANT_FALSE;
  if (FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet))) return false;
  // The page edits these very objects, so callers pass the page's own copies or read the result
  // back from the object afterwards.
  for (IUnknown* object : objects) sheet->AddObject(object);
  if (FAILED(sheet->AppendPage(page, VARIANT_FALSE))) return false;
  sheet->DoModal(voskSurveyPropertyDlgSinglePage, static_cast<int32_t>(owner),
                 String(os::Text(caption)).get(), position, 0, 0, &ok);
  return ok != VARIANT_FALSE;
}

}  // namespace

LabelsPage::LabelsPage()
    : PropertyPage({.dialog = IDD_LABELS,
                    .title = IDS_LABELS,
                    .helpFile = IDS_HELP_FILE,
                    .description = IDS_LABELS_DESCRIPTION}) {}

// ---- from the renderer into the page

bool LabelsPage::OnInitDialog() {
  renderer_ = FirstObject<ISurveyTextRendererProperties>();
  class_ = FirstObject<ISurveyClass>();
  condition_ = FirstObject<ISchemaWhereClauseDef>();
  if (!renderer_ || !class_) return true;
  ui::Choices methods(Item(IDC_METHOD));
  for (const int text : {IDS_ALIKE, IDS_BY_CLASS}) methods.Add(os::Text(text));
  // Comes before CopyLabels, which marks the page dirty again if it has to make a label class.
  SetDirty(false);
  CopyLabels();
  methods.Select(method_);
  ListFields();
  ListClasses(0);
  return true;
}

// Fills both lists and chooses the method that fits what the renderer has. A renderer without
// label classes gets one made here, so that the page has something to show.
void LabelsPage::CopyLabels() {
  Ref<IHostAnnotationPropsCollection> own;
  std::vector<Labels> labels;
  int32_t count = 0;
  if (SUCCEEDED(renderer_->get_TextProperties(own.Out())) && own) own->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    Labels each;
    if (SUCCEEDED(own->QueryItem(i, each.Out(), nullptr, nullptr)) && each) labels.push_back(CopyOf(each));
  }
  // Entries that couldn't be cloned are dropped here, since the code below uses the first label
  // class without a test.
  std::erase(labels, nullptr);
  if (labels.empty()) {  // the renderer shall get what is shown
    Labels made;
    if (FAILED(com::CreateObject(CLSID_LabelEngineSurveyLayerProps, &made))) return;
    made->put_Name(String(os::Text(IDS_DEFAULT_CLASS)).get());
    labels.push_back(made);
    SetDirty(true);
  }
  String clause;
  VARIANT_BOOL on = VARIANT_FALSE;
  labels[0]->get_WhereClause(clause.Out());
  labels[0]->get_LabelObjects(&on);
  // "All alike" can only stand for a single class that has no condition and is switched on. One
  // class with a condition, for example, is already shown by classes, or its condition would be
  // lost from sight.
  if (labels.size() > 1 || !clause.empty() || !on) method_ = kByClass;
  // A copy of its own, so that edits under one method don't reach the first class of the other.
  // Switching back and forth thus keeps the edits of both.
  const Labels all = CopyOf(labels[0]);
  all->put_Name(String(os::Text(IDS_DEFAULT_CLASS)).get());
  all->put_WhereClause(nullptr);
  all->put_LabelObjects(VARIANT_TRUE);  // nothing on the page switches it on
  classes_[kAlike] = {all};
  classes_[kByClass] = std::move(labels);
}

// Fills the class list for the current method and shows the selected class. The list is filled
// even while it is hidden, because Current() reads its selected row under both methods.
void LabelsPage::ListClasses(int selected) {
  const bool many = method_ == kByClass;
  ui::Choices list(Item(IDC_CLASSES));
  for (const int id : {IDC_CLASSES, IDC_CLASS_GROUP, IDC_LABEL_OBJECTS, IDC_RENAME_CLASS, IDC_SQL_QUERY,
                       IDC_DELETE_CLASS, IDC_ADD_CLASS})
    ui::ShowWindow(Item(id), many ? ui::SW_SHOW : ui::SW_HIDE);
  ui::ShowWindow(Item(IDC_ALL_ALIKE), many ? ui::SW_HIDE : ui::SW_SHOW);
  list.Clear();
  for (const Labels& each : Classes()) list.Add(NameOf(each));
  // Callers may ask for a row outside the list: after the first class is deleted, Delete asks for
  // -1 and gets row 0.
  list.Select(std::clamp(selected, 0, list.Count() - 1));
  ShowClass();
}

void LabelsPage::ListFields() {
  ui::Choices list(Item(IDC_LABEL_FIELD));
  Ref<IHostFields> fields;
  int32_t count = 0;
  if (const auto schema = class_.As<ISchema>()) schema->get_Fields(fields.Out());
  if (fields) fields->get_FieldCount(&count);
  // Shapes and blobs have no text to show and are left out, as are fields that can't be read.
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostField> field;
    String name, alias;
    HostFieldType type = hostFieldBlob;
    if (FAILED(fields->get_Field(i, field.Out())) || FAILED(field->get_Type(&type)) ||
        type == hostFieldGeometry || type == hostFieldBlob || FAILED(field->get_Name(name.Out())))
      continue;
    field->get_AliasName(alias.Out());
    // The row carries the index into fields_, not the field's number in the schema, as skipped
    // fields leave no gap there. The user sees the alias, while expressions need the name.
    list.Add(alias.empty() ? name : alias, static_cast<ui::LPARAM>(fields_.size()));
    fields_.push_back(name.str());
  }
}

// Null when no row is selected; callers test for that before they use it.
LabelsPage::Labels LabelsPage::Current() const {
  const int row = ui::Choices(Item(IDC_CLASSES)).Selected();
  return row >= 0 && row < static_cast<int>(Classes().size()) ? Classes()[row] : Labels();
}

void LabelsPage::ShowClass() {
  const auto labels = CurrentAs<IHostLabelLayerProperties>();
  String expression;
  VARIANT_BOOL on = VARIANT_FALSE;
  if (!labels) return;
  labels->get_Expression(expression.Out());
  Current()->get_LabelObjects(&on);
  ui::Check(Item(IDC_LABEL_OBJECTS), on != VARIANT_FALSE);
  ui::Choices list(Item(IDC_LABEL_FIELD));
  // A class without an expression gets the first row, and PutField below then writes that field
  // into it. With an expression, no row is selected unless its leading field is found in the list.
  list.Select(expression.empty() ? 0 : -1);
  const std::u16string first = LeadingField(expression);
  for (std::size_t i = 0; i < fields_.size(); ++i) {
    // Case doesn't count, so [name] finds the field NAME.
    if (os::CompareNoCase(fields_[i], first) == 0) list.SelectData(static_cast<ui::LPARAM>(i));
  }
  // Changes nothing if the class already has an expression, so looking at a class doesn't
  // overwrite one.
  PutField(true);
  ui::InvalidateRect(Item(IDC_LABEL_PREVIEW));
}

// ---- what the user does

void LabelsPage::PutField(bool onlyIfEmpty) {
  const auto labels = CurrentAs<IHostLabelLayerProperties>();
  // A negative value for "no row" becomes a huge index through the cast, and the range test below
  // then rejects it.
  const auto field = static_cast<std::size_t>(ui::Choices(Item(IDC_LABEL_FIELD)).SelectedData());
  String expression;
  if (!labels || field >= fields_.size()) return;
  labels->get_Expression(expression.Out());
  if (onlyIfEmpty && !expression.empty()) return;
  // Replaces the whole expression: a text made of several fields gives way to the one field
  // chosen.
  labels->put_Expression(String(u"[" + fields_[field] + u"]").get());
  labels->put_IsSimpleExpression(VARIANT_TRUE);
}

// The name passed in is the prompt's first text and stays as it is unless true is returned. A name
// already in the class list is refused, which in Rename includes the unchanged one.
bool LabelsPage::AskName(int caption, std::u16string* name) const {
  Ref<IHostTextPageObject> prompt;
  VARIANT_BOOL ok = VARIANT_FALSE;
  String typed;
  if (FAILED(com::CreateObject(CLSID_HostTextPageObject, &prompt)) ||
      FAILED(prompt->DoModal(String(os::Text(caption)).get(), String(os::Text(IDS_CLASS_NAME)).get(),
                             String(*name).get(), static_cast<int32_t>(hwnd()), &ok)) ||
      !ok || FAILED(prompt->get_Text(typed.Out())) || typed.empty() ||
      ui::Choices(Item(IDC_CLASSES)).Find(typed) >= 0) {
    return false;
  }
  *name = typed.str();
  return true;
}

// The new class starts as a copy of the selected one, with its symbol, expression and condition,
// and goes to the end of the list. The copy is made before the name is asked for, so a failure
// costs the user no typing.
void LabelsPage::Add() {
  std::u16string name;
  const Labels added = CopyOf(Current());
  if (!added || !AskName(IDS_NEW_CLASS, &name)) return;
  added->put_Name(String(name).get());
  Classes().push_back(added);
  ListClasses(static_cast<int>(Classes().size()) - 1);
  SetDirty(true);
}

void LabelsPage::Delete() {
  const int row = ui::Choices(Item(IDC_CLASSES)).Selected();
  // At least one class has to remain, as Current() and the commands need one to work on.
  if (Classes().size() < 2) {
    ui::MessageBox(hwnd(), os::Text(IDS_LAST_CLASS), os::Text(IDS_MESSAGE), ui::MB_ICONWARNING);
    return;
  }
  Classes().erase(Classes().begin() + row);
  ListClasses(row - 1);
  SetDirty(true);
}

void LabelsPage::Rename() {
  const Labels labels = Current();
  std::u16string name = labels ? NameOf(labels) : std::u16string();
  if (!labels || !AskName(IDS_RENAME_CLASS, &name)) return;
  labels->put_Name(String(name).get());
  // The selected row is read before ListClasses clears the list, so the renamed class stays
  // selected.
  ListClasses(ui::Choices(Item(IDC_CLASSES)).Selected());
  SetDirty(true);
}

// The query page works on condition_, not on a label class. The class's clause is therefore put
// there first and fetched again once the user has confirmed.
void LabelsPage::EditCondition() {
  const Labels labels = Current();
  String clause;
  if (!labels || !condition_) return;
  labels->get_WhereClause(clause.Out());
  condition_->put_WhereClause(clause.get());
  if (!EditWith(CLSID_SchemaWhereClausePP, {condition_.get()}, hwnd(), IDS_QUERY_BUILDER,
                voskSurveyDlgStartupCascaded))
    return;
  condition_->get_WhereClause(clause.Out());
  labels->put_WhereClause(clause.get());
  SetDirty(true);
}

void LabelsPage::EditExpression() {
  const auto labels = CurrentAs<IHostLabelLayerProperties>();
  if (!labels || !EditWith(CLSID_ExpressionPP, {labels.get(), class_.get()}, hwnd(),
                           IDS_EXPRESSION_PROPERTIES, voskSurveyDlgStartupCenterOwner))
    return;
  // The expression may begin with another field now, so the field list and the preview have to
  // follow.
  ShowClass();
  SetDirty(true);
}

// Serves two buttons that differ only in the selector they open. The label class keeps its symbol
// unless the user confirms a new one.
void LabelsPage::ChooseSymbol(const CLSID& selector) {
  const auto labels = CurrentAs<IHostLabelLayerProperties>();
  Ref<IHostTextSymbol> text;
  if (!labels || FAILED(labels->get_Symbol(text.Out())) || !text) return;
  auto symbol = text.As<IHostSymbol>();
  if (!common::AskForSymbol(Item(IDC_LABEL_SYMBOL), &symbol, selector)) return;
  labels->putref_Symbol(symbol.As<IHostTextSymbol>());
  ui::InvalidateRect(Item(IDC_LABEL_PREVIEW));
  SetDirty(true);
}

// The kind of geometry decides on the dialog: points and multipoints get offsets and an angle,
// lines a placement along the line. With other shapes, or if the type can't be read, result stays
// IDCANCEL and nothing happens.
void LabelsPage::EditPlacement() {
  Ref<IHostGeometryDef> shape;
  int32_t type = hostGeometryNull;
  class_->get_GeometryDef(shape.Out());
  if (shape) shape->get_GeometryType(&type);
  int32_t result = ui::IDCANCEL;
  if (type == hostGeometryPoint || type == hostGeometryMultipoint) {
    Ref<IPointTextPosition> position;
    const auto labels = CurrentAs<ISurveyObjectText>();
    if (labels && SUCCEEDED(labels->get_PointTextPosition(position.Out())))
      result = PointPlacementDialog(position).DoModal(hwnd());
  } else if (type == hostGeometryPolyline) {
    Ref<IHostLabelPlacement> placement;
    const auto labels = CurrentAs<IHostLabelLayerProperties>();
    if (labels && SUCCEEDED(labels->get_Placement(placement.Out())) && placement)
      result = LinePlacementDialog(placement).DoModal(hwnd());
  }
  if (result == ui::IDOK) SetDirty(true);
}

void LabelsPage::EditScales() {
  const Labels labels = Current();
  ScaleRange range;
  if (!labels) return;
  labels->get_MinimumScale(&range.minimum);
  labels->get_MaximumScale(&range.maximum);
  ScaleRangeDialog dialog(ScaleRangeDialog::kLabels, range);
  // The range was only read into a local copy, so cancelling leaves the label class untouched.
  if (dialog.DoModal(hwnd()) != ui::IDOK) return;
  labels->put_MinimumScale(dialog.range().minimum);
  labels->put_MaximumScale(dialog.range().maximum);
  SetDirty(true);
}

void LabelsPage::OnCommand(int id, int code) {
  if (code == ui::CBN_SELCHANGE) {
    if (id == IDC_CLASSES) ShowClass();
    if (id == IDC_LABEL_FIELD) PutField(false);
    if (id == IDC_METHOD) {
      method_ = ui::Choices(Item(IDC_METHOD)).Selected() == kByClass ? kByClass : kAlike;
      ListClasses(0);
    }
    // Choosing a class only changes what is shown; a new method or field changes what Apply sends.
    if (id != IDC_CLASSES) SetDirty(true);
  }
  // From here on there is a selected class, which Delete relies on when it erases the row without
  // testing it.
  if (code != ui::BN_CLICKED || !Current()) return;
  switch (id) {
    case IDC_ADD_CLASS:
      return Add();
    case IDC_DELETE_CLASS:
      return Delete();
    case IDC_RENAME_CLASS:
      return Rename();
    case IDC_SQL_QUERY:
      return EditCondition();
    case IDC_LABEL_EXPRESSION:
      return EditExpression();
    case IDC_LABEL_SYMBOL:
      return ChooseSymbol(CLSID_HostSymbolSelector);
    case IDC_LABEL_STYLES:
      return ChooseSymbol(CLSID_HostLabelStyleSelector);
    case IDC_PLACEMENT:
      return EditPlacement();
    case IDC_LABEL_SCALES:
      return EditScales();
    case IDC_LABEL_OBJECTS:
      Current()->put_LabelObjects(ui::IsChecked(Item(IDC_LABEL_OBJECTS)) ? VARIANT_TRUE : VARIANT_FALSE);
      return SetDirty(true);
  }
}

// A sample in the labels' font.
ui::LRESULT LabelsPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message != ui::WM_DRAWITEM) return PropertyPage::OnMessage(message, wParam, lParam);
  const auto& item = *reinterpret_cast<const ui::DrawItem*>(lParam);
  ui::FillRect(item.dc, item.rect, ui::GetSysColorBrush(ui::COLOR_BTNFACE));
  Ref<IHostTextSymbol> symbol;
  if (const auto labels = CurrentAs<IHostLabelLayerProperties>()) labels->get_Symbol(symbol.Out());
  const auto own = symbol.As<IHostClone>();
  Ref<IHostClone> copy;
  // The sample text is put into a clone, or the class's own symbol would carry it to the renderer.
  // Without a symbol only the background is drawn.
  if (!own || FAILED(own->Clone(copy.Out()))) return 1;
  const auto sample = copy.As<IHostTextSymbol>();
  sample->put_Text(String(os::Text(IDS_SAMPLE_TEXT)).get());
  map::DrawSwatch(item.dc, item.rect, sample.As<IHostSymbol>());
  return 1;
}

// ---- from the page into the renderer

HRESULT LabelsPage::Apply() {
  // Without a renderer, a class or a window there is nothing to send, which counts as success.
  if (!renderer_ || !class_ || !hwnd()) return S_OK;
  Ref<IHostAnnotationPropsCollection> labels;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostAnnotationPropsCollection, &labels));
  // Only the current method's list is sent. The renderer gets fresh clones, so that edits after
  // this call don't reach it before the next one.
  for (const Labels& each : Classes()) RETURN_IF_FAILED(labels->Add(CopyOf(each)));
  RETURN_IF_FAILED(renderer_->putref_TextProperties(labels));
  SetDirty(false);
  return S_OK;
}

}  // namespace layerpages
