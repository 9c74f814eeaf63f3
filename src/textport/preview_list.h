#pragma once

#include "com/events.h"
#include "com/object.h"
#include "idl/textport.h"
#include "textport/core/preview.h"
#include "ui/controls/list_view.h"

namespace textport {

// Clicks into the preview, told to the page that shows it by WM_NOTIFY. `x` counts from the left edge of the
// first column, scrolled away or not.
enum PreviewEvent : int32_t {
  kPreviewClicked = 0x7E01,         // into a column
  kPreviewDividerClicked = 0x7E02,  // twice, on the divider behind `column`
  kPreviewMenu = 0x7E03,            // the right button, at `screen`
  kPreviewDoubleClicked = 0x7E04,   // into a column, after a click
};
struct PreviewNotice {
  ui::NotifyHeader header;
  int32_t x = 0;
  int32_t column = -1;
  ui::Point screen;
};

// The window of the preview. Rows can't be selected and dividers not be dragged.
class PreviewList final : public ui::ListView {
 public:
  // All of it anew; how far it is scrolled stays.
  void Show(const Preview& preview, const std::vector<std::u16string>& titles, bool numbered);
  int CharacterWidth() const { return TextWidth(u"xxxxxxxxxx") / 10; }

 private:
  bool SetState(int row, uint32_t state, uint32_t mask) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  ui::LRESULT HeaderNotice(const ui::HeaderNotice& notice);
  void Paint(ui::Canvas& canvas, const ui::Rect& part) override;
  void Tell(PreviewEvent event, ui::Point client, int32_t column);
};

// What the three pages of a wizard share: one file, shown as the definition has it at every moment.
class WizardListView final
    : public com::Object<WizardListView, IWizardListView, IAsciiImportWizardDefinitionEvents,
                         IAsciiImportWizardDelimiterDefinitionEvents> {
 public:
  void FinalRelease();

  HRESULT put_WizardDefinition(IAsciiImportWizardDefinition* Definition) override;
  HRESULT get_WizardDefinition(IAsciiImportWizardDefinition** Definition) override {
    return definition_.CopyTo(Definition);
  }
  HRESULT put_FileName(BSTR FileName) override;
  HRESULT get_FileName(BSTR* FileName) override { return fileName_.CopyTo(FileName); }
  HRESULT get_hWnd(int32_t* hWnd) override;
  HRESULT get_LinesInFile(int32_t* LinesInFile) override;
  HRESULT Create(int32_t hWnd) override;
  HRESULT DisplayRowNumbers(VARIANT_BOOL Show) override;
  HRESULT DisplayColumnLabels(VARIANT_BOOL Show) override;
  HRESULT PositionToColumn(int32_t X, int32_t* ColumnIndex) override;
  HRESULT PositionToCharacter(int32_t X, int32_t* CharIndex) override;
  HRESULT UpdatePositionArray() override;
  HRESULT Repaint() override { return Refresh(); }

  HRESULT DelimiterTypeChanged(voskSurveyAIWDelimiterTypes) override {
    return S_OK;
  }  // the columns change, too
  HRESULT IgnoreAtTopChanged(int32_t) override { return Refresh(); }
  HRESULT IgnoreAtBottomChanged(int32_t) override { return Refresh(); }
  HRESULT StartAtKeywordChanged(BSTR) override { return Refresh(); }
  HRESULT TreatConsecutiveDelimitersAsOneChanged(VARIANT_BOOL) override { return Refresh(); }
  HRESULT AttributeSeparatorChanged(BSTR) override { return S_OK; }
  HRESULT DelimitedByTabChanged(VARIANT_BOOL) override { return Refresh(); }
  HRESULT DelimitedBySemicolonChanged(VARIANT_BOOL) override { return Refresh(); }
  HRESULT DelimitedByCommaChanged(VARIANT_BOOL) override { return Refresh(); }
  HRESULT DelimitedBySpaceChanged(VARIANT_BOOL) override { return Refresh(); }
  HRESULT DelimitedByCharactersChanged(BSTR) override { return Refresh(); }
  HRESULT PositionArrayChanged() override { return Refresh(); }

 private:
  void Disconnect();
  HRESULT Refresh();
  HRESULT CoverLines();
  // The column under a place, their number behind the last one, and the pixels from its left edge.
  std::size_t ColumnAt(int32_t x, int32_t* inside) const;

  com::Ref<IAsciiImportWizardDefinition> definition_;
  uint32_t definitionCookie_ = 0, delimiterCookie_ = 0;
  com::String fileName_;
  bool loaded_ = false;
  Preview preview_;
  PreviewList list_;
  ui::HFONT font_ = 0;
  bool numbered_ = false, labelled_ = false;
  bool refreshing_ = false;
};

}  // namespace textport
