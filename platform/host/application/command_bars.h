// Bars and menus as data: what they contain, found by the class of their definition. Windows show them.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "com/object.h"
#include "com/text.h"
#include "host/application/command_pool.h"
#include "host/export.h"
#include "idl/host_commands.h"

namespace host {

class CommandBars;

// An item that runs a command.
class HOST_EXPORT CommandItem final : public com::Object<CommandItem, IHostFrameworkFacet> {
 public:
  CommandItem();
  ~CommandItem();
  // Without a caption it shows the command's.
  HRESULT FinalConstruct(com::Ref<IHostCommand> command, bool group, std::u16string caption = {}) {
    command_ = std::move(command);
    group_ = group;
    caption_ = std::move(caption);
    return S_OK;
  }
  HRESULT get_Command(IHostCommand** Command) override { return command_.CopyTo(Command); }
  HRESULT get_Group(VARIANT_BOOL* Group) override;
  HRESULT get_Caption(BSTR* Caption) override;

 private:
  com::Ref<IHostCommand> command_;
  bool group_ = false;
  std::u16string caption_;
};

// A bar or menu, and as an item the submenu that stands in another one.
class HOST_EXPORT Bar final : public com::Object<Bar, IHostFrameworkFacet, IHostFrameworkFacet2> {
 public:
  Bar();
  ~Bar();
  // Filled from a definition (IHostToolbarDef or IHostMenuDef).
  HRESULT FinalConstruct(com::Ref<CommandBars> bars, const CLSID& clsid, com::Ref<IUnknown> definition);
  // Filled by the host itself, once or each time it opens.
  using Fill = std::function<void(Bar*)>;
  HRESULT FinalConstruct(std::u16string caption, Fill fill = {});
  void Add(com::Ref<IHostFrameworkFacet> item) { items_.push_back(std::move(item)); }
  void Clear() { items_.clear(); }
  // As an item: a separator stands before it.
  com::Ref<Bar> AsItem(bool group) const;

  const CLSID& clsid() const { return clsid_; }
  HostBarKind kind() const { return kind_; }
  std::u16string Caption();
  // Shortcut menus are read anew each time, as their categories change.
  const std::vector<com::Ref<IHostFrameworkFacet>>& Items();

  HRESULT get_Command(IHostCommand** Command) override;
  HRESULT get_Group(VARIANT_BOOL* Group) override;
  HRESULT get_Caption(BSTR* Caption) override { return com::CopyText(this->Caption(), Caption); }
  HRESULT get_Count(int32_t* Count) override;
  HRESULT get_Item(int32_t Index, IHostFrameworkFacet** Item) override;
  HRESULT Dock(int32_t Flags, IHostFrameworkFacet2* Neighbour) override;
  HRESULT IsVisible(VARIANT_BOOL* Visible) override;

 private:
  void Read();

  com::Ref<CommandBars> bars_;  // null: filled by the host. CommandBars::Close ends the circle
  CLSID clsid_;
  com::Ref<IUnknown> definition_;
  HostBarKind kind_ = hostBarMenu;
  std::u16string caption_;
  Fill fill_;
  bool group_ = false;
  bool read_ = false;
  std::vector<com::Ref<IHostFrameworkFacet>> items_;
};

// All bars of an application. `Close` lets go of everything; who still holds a bar then has an empty one.
class HOST_EXPORT CommandBars final : public com::Object<CommandBars, IHostCommandBars> {
 public:
  // Shows or hides toolbars; null without a window.
  struct View {
    virtual ~View() = default;
    virtual void ShowBar(Bar* bar, bool show) = 0;
    virtual bool IsShown(Bar* bar) = 0;
  };

  CommandBars();
  ~CommandBars();
  HRESULT FinalConstruct(CommandPool* pool);
  // The bars and menus of a category, as soon as the extensions run.
  void Load(const CATID& category);
  void AddToolbar(com::Ref<Bar> bar) { toolbars_.insert(toolbars_.begin(), std::move(bar)); }
  void SetView(View* view) { view_ = view; }
  View* view() const { return view_.get(); }
  void Close();

  HRESULT Find(VARIANT Identifier, VARIANT_BOOL Recursive, VARIANT_BOOL Create,
               IHostFrameworkFacet** Item) override;

  // By the class of the definition; also one that is in no category. Null: it defines no bar.
  com::Ref<Bar> Open(const CLSID& clsid);
  // A new item for a class: a command, or a submenu. Null: it can't be created.
  com::Ref<IHostFrameworkFacet> MakeItem(const CommandKey& key, bool group);

  const std::vector<com::Ref<Bar>>& toolbars() const { return toolbars_; }
  // Menus that stand in no bar and aren't shortcut menus.
  std::vector<com::Ref<Bar>> MenusOfTheirOwn();

 private:
  com::Borrowed<CommandPool> pool_;
  com::Borrowed<View> view_;
  std::map<CLSID, com::Ref<Bar>> bars_;
  std::vector<com::Ref<Bar>> toolbars_, menus_;
};

}  // namespace host
