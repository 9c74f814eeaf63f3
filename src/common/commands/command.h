// Commands of the host applications: a command says by a table what it is, and itself only what it does.
//
//   constexpr common::CommandTexts kTexts = {.name = u"Benchwise_NewSurvey", .caption = IDS_NEW_SURVEY, ...};
//
//   class NewSurveyCommand final : public common::Command<NewSurveyCommand> {
//    public:
//     NewSurveyCommand() : Command(kTexts) {}
//     HRESULT OnCreate(IUnknown* Hook) override { ... }
//     HRESULT OnClick() override { ... }
//   };
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "com/text.h"
#include "idl/host_commands.h"
#include "ui/drawing/resource_picture.h"

namespace common {

// Numbers of the calling deliverable's texts and pictures.
struct CommandTexts {
  const char16_t* name;
  int caption;
  int tooltip;
  int message;
  int category;
  int helpFile;
  int32_t helpContext;
  int bitmap = 0;
};

// `More` are the other interfaces that the command answers.
template <class Self, class... More>
class Command : public com::Object<Self, IHostCommand, More...> {
 public:
  explicit Command(const CommandTexts& texts, const os::Resources& resources = os::ModuleResources())
      : texts_(&texts), resources_(resources) {}
  ~Command() { ui::DeleteObject(bitmap_); }

  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override { return com::Answer(VARIANT_TRUE, Enabled); }
  HRESULT get_Checked(VARIANT_BOOL* Checked) override {
    if (!Checked) return E_INVALIDARG;
    *Checked = VARIANT_FALSE;
    return S_OK;
  }
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(texts_->name, Name); }
  HRESULT get_Caption(BSTR* Caption) override { return HandOut(texts_->caption, Caption); }
  HRESULT get_Tooltip(BSTR* Tooltip) override { return HandOut(texts_->tooltip, Tooltip); }
  HRESULT get_Message(BSTR* Message) override { return HandOut(texts_->message, Message); }
  HRESULT get_HelpFile(BSTR* HelpFile) override { return HandOut(texts_->helpFile, HelpFile); }
  HRESULT get_HelpContextID(int32_t* HelpContextID) override {
    return com::Answer(texts_->helpContext, HelpContextID);
  }
  HRESULT get_Bitmap(uint32_t* Bitmap) override {
    if (!Bitmap) return E_POINTER;
    if (texts_->bitmap && !bitmap_) bitmap_ = ui::LoadBitmap(texts_->bitmap, resources_);
    *Bitmap = bitmap_;
    return S_OK;
  }
  HRESULT get_Category(BSTR* Category) override { return HandOut(texts_->category, Category); }
  HRESULT OnCreate(IUnknown*) override { return S_OK; }
  HRESULT OnClick() override { return S_OK; }

 protected:
  // For a class that stands for several commands.
  void SetTexts(const CommandTexts& texts) {
    texts_ = &texts;
    ui::DeleteObject(std::exchange(bitmap_, 0));
  }

 private:
  HRESULT HandOut(int text, BSTR* out) const { return com::CopyText(resources_.String(text), out); }

  const CommandTexts* texts_;
  const os::Resources& resources_;
  ui::HBITMAP bitmap_ = 0;
};

}  // namespace common
