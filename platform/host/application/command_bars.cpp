#include "host/application/command_bars.h"

#include <set>

#include "com/answer.h"
#include "com/categories.h"
#include "com/module.h"
#include "com/variant.h"
#include "host/application/extension_list.h"

namespace host {

namespace {

// Filled in by a definition.
class ItemDef final : public com::Object<ItemDef, IHostItemDef> {
 public:
  HRESULT put_ID(BSTR ClassID) override { return com::CLSIDFromText(com::View(ClassID), &key.clsid); }
  HRESULT put_Group(VARIANT_BOOL Group) override {
    group = Group != 0;
    return S_OK;
  }
  HRESULT put_SubType(int32_t SubType) override {
    key.subType = SubType;
    return S_OK;
  }

  CommandKey key;
  bool group = false;
};

}  // namespace

// ---- items

CommandItem::CommandItem() = default;
CommandItem::~CommandItem() = default;
Bar::Bar() = default;
Bar::~Bar() = default;

HRESULT CommandItem::get_Group(VARIANT_BOOL* Group) { return com::Answer(group_, Group); }
HRESULT CommandItem::get_Caption(BSTR* Caption) {
  return caption_.empty() ? command_->get_Caption(Caption) : com::CopyText(caption_, Caption);
}

HRESULT Bar::FinalConstruct(com::Ref<CommandBars> bars, const CLSID& clsid, com::Ref<IUnknown> definition) {
  bars_ = std::move(bars);
  clsid_ = clsid;
  definition_ = std::move(definition);
  kind_ = definition_.As<IHostToolbarDef>()     ? hostBarToolbar
          : definition_.As<IHostShortcutMenu>() ? hostBarShortcutMenu
                                                : hostBarMenu;
  return S_OK;
}

HRESULT Bar::FinalConstruct(std::u16string caption, Fill fill) {
  caption_ = std::move(caption);
  fill_ = std::move(fill);
  read_ = true;
  return S_OK;
}

com::Ref<Bar> Bar::AsItem(bool group) const {
  const com::Ref<Bar> item = bars_ ? com::Make<Bar>(bars_, clsid_, definition_) : com::Make<Bar>(caption_);
  if (!bars_) item->items_ = items_;
  item->group_ = group;
  return item;
}

std::u16string Bar::Caption() {
  com::String caption;
  if (const auto menu = definition_.As<IHostMenuDef>()) {
    menu->get_Caption(caption.Out());
  } else if (const auto toolbar = definition_.As<IHostToolbarDef>()) {
    toolbar->get_Caption(caption.Out());
  } else {
    return caption_;
  }
  return caption.str();
}

template <class Definition>
static std::vector<com::Ref<ItemDef>> ItemsOf(Definition* definition) {
  std::vector<com::Ref<ItemDef>> items;
  int32_t count = 0;
  if (FAILED(definition->get_ItemCount(&count))) return items;
  for (int32_t i = 0; i < count; ++i) {
    const auto item = com::Make<ItemDef>();
    if (SUCCEEDED(definition->GetItemInfo(i, item))) items.push_back(item);
  }
  return items;
}

void Bar::Read() {
  items_.clear();
  read_ = true;
  if (!definition_) return;  // closed
  const auto menu = definition_.As<IHostMenuDef>();
  const auto toolbar = definition_.As<IHostToolbarDef>();
  for (const com::Ref<ItemDef>& def : menu ? ItemsOf(menu.get()) : ItemsOf(toolbar.get())) {
    if (def->key.clsid == clsid_) continue;  // a menu inside itself would never end
    if (auto item = bars_->MakeItem(def->key, def->group)) items_.push_back(std::move(item));
  }
}

const std::vector<com::Ref<IHostFrameworkFacet>>& Bar::Items() {
  if (fill_) {
    items_.clear();
    fill_(this);
  }
  if (!read_ || (bars_ && kind_ == hostBarShortcutMenu)) Read();
  return items_;
}

HRESULT Bar::get_Command(IHostCommand** Command) {
  if (!Command) return E_POINTER;
  *Command = nullptr;
  return S_OK;
}

HRESULT Bar::get_Group(VARIANT_BOOL* Group) { return com::Answer(group_, Group); }

HRESULT Bar::get_Count(int32_t* Count) {
  if (!Count) return E_POINTER;
  return com::Guard([&] { *Count = static_cast<int32_t>(Items().size()); });
}

// Of what the latest count found.
HRESULT Bar::get_Item(int32_t Index, IHostFrameworkFacet** Item) {
  if (!Item) return E_POINTER;
  *Item = nullptr;
  if (!read_) Read();
  if (Index < 0 || static_cast<std::size_t>(Index) >= items_.size()) return E_INVALIDARG;
  return items_[Index].CopyTo(Item);
}

HRESULT Bar::Dock(int32_t Flags, IHostFrameworkFacet2* Neighbour) {
  if (CommandBars::View* view = bars_ ? bars_->view() : nullptr) view->ShowBar(this, Flags != hostDockHide);
  return S_OK;
}

HRESULT Bar::IsVisible(VARIANT_BOOL* Visible) {
  CommandBars::View* view = bars_ ? bars_->view() : nullptr;
  return com::Answer(view && view->IsShown(this), Visible);
}

// ---- all bars

CommandBars::CommandBars() = default;
CommandBars::~CommandBars() = default;

HRESULT CommandBars::FinalConstruct(CommandPool* pool) {
  pool_ = pool;
  return S_OK;
}

void CommandBars::Load(const CATID& category) {
  for (const CLSID& clsid : com::ClassesOf(category)) {
    const com::Ref<Bar> bar = Open(clsid);
    if (!bar) continue;
    if (bar->kind() == hostBarToolbar) toolbars_.push_back(bar);
    if (bar->kind() == hostBarMenu) menus_.push_back(bar);
  }
}

com::Ref<Bar> CommandBars::Open(const CLSID& clsid) {
  if (const auto known = bars_.find(clsid); known != bars_.end()) return known->second;
  if (!pool_) return nullptr;
  const com::Ref<IUnknown> definition = pool_->Object({clsid});
  if (!definition.As<IHostMenuDef>() && !definition.As<IHostToolbarDef>()) return nullptr;
  return bars_[clsid] = com::Make<Bar>(com::Ref(this), clsid, definition);
}

com::Ref<IHostFrameworkFacet> CommandBars::MakeItem(const CommandKey& key, bool group) {
  if (!pool_) return nullptr;
  const com::Ref<IUnknown> object = pool_->Object(key);
  if (const auto command = object.As<IHostCommand>()) return com::Make<CommandItem>(command, group);
  const com::Ref<Bar> menu = object.As<IHostMenuDef>() ? Open(key.clsid) : nullptr;
  return menu ? menu->AsItem(group) : nullptr;
}

std::vector<com::Ref<Bar>> CommandBars::MenusOfTheirOwn() {
  std::set<CLSID> inside;
  for (const auto& [clsid, bar] : std::map(bars_)) {
    for (const com::Ref<IHostFrameworkFacet>& item : bar->Items()) {
      if (auto* menu = dynamic_cast<Bar*>(item.get())) inside.insert(menu->clsid());
    }
  }
  std::vector<com::Ref<Bar>> own;
  for (const com::Ref<Bar>& menu : menus_) {
    if (!inside.contains(menu->clsid())) own.push_back(menu);
  }
  return own;
}

HRESULT CommandBars::Find(VARIANT Identifier, VARIANT_BOOL Recursive, VARIANT_BOOL Create,
                          IHostFrameworkFacet** Item) {
  if (!Item) return E_POINTER;
  *Item = nullptr;
  CLSID clsid;
  RETURN_IF_FAILED(ClassOf(Identifier, &clsid));
  return com::Guard([&]() -> HRESULT {
    if (const com::Ref<Bar> bar = Open(clsid)) return bar.CopyTo(Item);
    return MakeItem({clsid}, false).CopyTo(Item);
  });
}

void CommandBars::Close() {
  toolbars_.clear();
  menus_.clear();
  bars_.clear();
  pool_ = nullptr;
  view_ = nullptr;
}

}  // namespace host
