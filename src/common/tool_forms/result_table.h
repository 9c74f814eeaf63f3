#pragma once

#include <set>

#include "com/answer.h"
#include "com/variant.h"
#include "common/controls/grid_columns.h"
#include "common/controls/grid_rows.h"
#include "idl/fieldstore.h"
#include "ui/types.h"

namespace common {

// A line of results: texts, and what they are about.
class ResultRow final : public GridRow<ResultRow> {
 public:
  struct Content {
    std::vector<std::u16string> texts;
    com::Ref<ISurveyObject> point = {}, object = {};  // a coordinate or a measurement
    std::set<int32_t> red = {};                       // columns beyond a limit
  };
  HRESULT FinalConstruct(Content content) {
    content_ = std::move(content);
    return S_OK;
  }
  const Content& content() const { return content_; }

  HRESULT get_Text(int32_t column, BSTR* text) override {
    const auto place = static_cast<std::size_t>(column);
    return place < content_.texts.size() ? com::CopyText(content_.texts[place], text) : E_INVALIDARG;
  }
  HRESULT get_TextColor(int32_t column, uint32_t* color) override {
    return com::Answer(content_.red.contains(column) ? 0x0000FFu : kGridNoColor, color);
  }

 private:
  Content content_;
};

class ResultTable {
 public:
  void Connect(IUltraGrid* grid);
  IUltraGrid* grid() const { return grid_; }

  // The first ones hold names, the others numbers. Nothing happens when they are there already.
  void SetColumns(std::vector<std::u16string> titles, int names = 1);
  void Add(ResultRow::Content content);
  void Show() {
    if (grid_) grid_->Refresh();
  }
  void Clear();
  const std::vector<com::Ref<ResultRow>>& rows() const { return rows_; }
  // Without a selection the active row.
  std::vector<int32_t> Selected() const;

 private:
  com::Ref<IUltraGrid> grid_;
  std::vector<std::u16string> titles_;
  std::vector<com::Ref<ResultRow>> rows_;
};

// Before a menu opens there: what was clicked beside the selection becomes the active row. False: there is no
// row.
bool GoToRowAt(IUltraGrid* grid, ui::Point screen);

// Rows that are selected; without any the active one.
std::vector<int32_t> SelectedRowsOf(IUltraGrid* grid, int32_t count);

inline std::u16string TextFrom(const com::Variant& value) {
  return value.vt == VT_BSTR ? std::u16string(value.Text()) : std::u16string();
}

}  // namespace common
