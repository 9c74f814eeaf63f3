// Buttons of the editor's toolbar that need little more than their texts.
#pragma once

#include "idl/host_commands.h"
#include "survey_editor/commands/editor_command.h"

namespace survey_editor {

// Shows and hides the explorer.
class ExplorerCommand final : public EditorCommand<ExplorerCommand> {
 public:
  ExplorerCommand();
  HRESULT get_Checked(VARIANT_BOOL* Checked) override;
  HRESULT OnClick() override;
};

// Whether tools also create features of what they store.
class FeaturesCommand final : public EditorCommand<FeaturesCommand> {
 public:
  FeaturesCommand();
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT get_Checked(VARIANT_BOOL* Checked) override;
  HRESULT OnClick() override;
};

class OptionsCommand final : public EditorCommand<OptionsCommand> {
 public:
  OptionsCommand();
  HRESULT OnClick() override;
};

// New objects of one kind; the sub-type counts the editor's tools.
class NewObjectCommand final : public EditorCommand<NewObjectCommand, IHostMenuItemFacet> {
 public:
  NewObjectCommand();
  HRESULT put_SubType(int32_t SubType) override;
  HRESULT get_SubTypeCount(int32_t* Count) override;
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT get_Caption(BSTR* Caption) override;
  HRESULT get_Message(BSTR* Message) override;
  HRESULT get_Bitmap(uint32_t* Bitmap) override;
  HRESULT OnClick() override;

 private:
  com::Ref<ISurveyEditorTool> Tool() const;
  int32_t index_ = 0;
};

}  // namespace survey_editor
