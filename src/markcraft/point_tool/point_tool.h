// The survey editor's tool for points: its form beside the map, and clicks on the map.
#pragma once

#include <algorithm>
#include <array>

#include "common/tool_forms/editor_tool.h"
#include "markcraft/point_tool/coordinate_page.h"
#include "markcraft/point_tool/general_page.h"
#include "markcraft/point_tool/quality_page.h"

namespace markcraft {

// Owner is a private base: the pages reach the tool through session_.owner, which FinalConstruct
// sets, and not through the class itself. The tool keeps no point of its own but works on
// session_.point.
class PointTool final : public common::EditorTool<PointTool, PointSession, ISurveyExplorerActiveListRow>,
                        private PointSession::Owner {
 public:
  HRESULT FinalConstruct();

  HRESULT Init() override;
  HRESULT Refresh() override;
  HRESULT CanHandle(ISurveyObject* Object, VARIANT_BOOL* CanHandle) override;
  HRESULT OnMouseDown(int32_t Button, int32_t Modifiers, int32_t X, int32_t Y) override;
  HRESULT GetInitialSize(int32_t* Width, int32_t* Height) override;
  HRESULT TranslateMnemonic(int32_t KeyCode, int32_t Modifiers, VARIANT_BOOL* Handled) override;
  HRESULT OnListContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) override;
  HRESULT get_EditingState(voskSurveyObjectEditingState* EditingState) override;
  HRESULT get_DataState(voskSurveyObjectDataState* DataState) override;
  HRESULT UpdateData(voskSurveyObjectDataState* NewDataState) override;
  HRESULT OnAbort() override;

  void AppendCoordinate(ISurvey* survey);  // for the user to type

 private:
  com::Ref<ISurveyObject> Shown() const override { return session_.point.object(); }
  void Forget() override;
  void ReadOnlyChanged() override;
  void UnitsChanged() override;
  std::vector<com::Ref<ISurveyObject>> Results() const override;
  com::Ref<ISurveyClass> ClassIn(ISurveyDataset* dataset) const override;
  HRESULT Make(ISurveyClass* its, ISurvey* target, com::Ref<ISurveyObject>* made) override;
  bool TakesPlace() const override { return session_.point && IsShownAlone() && page().TakesPlace(); }

  // The result can be dropped, because Refresh has already emptied the pages if the reading
  // failed.
  void ReadPoint() override { Refresh(); }
  void StateChanged(voskSurveyObjectDataState state) override;
  void EvaluateState() override;
  void PointCreated() override;
  void ShowSuccessor(ISurveyObject* point) override;

  // A negative current() counts as 0, so general_ answers when no page is selected.
  PointPage& page() const { return *pages_[std::max(form_.current(), 0)]; }
  bool IsShownAlone() const;  // not in a list of many
  voskSurveyObjectDataState EvaluateData() const;

  // The pages keep the address of session_, which belongs to a base class and so is built before
  // them and destroyed after them.
  GeneralPage general_{&session_};
  QualityPage quality_{&session_};
  CoordinatePage coordinates_{&session_};
  // In the order in which FinalConstruct adds the pages to form_, since page() uses the form's
  // number as an index here.
  std::array<PointPage*, 3> pages_{&general_, &quality_, &coordinates_};
  // The state last reported or evaluated. It can differ from EvaluateData: a page reports
  // OutOfDate as soon as something is typed.
  voskSurveyObjectDataState dataState_ = voskSurveyObjectDataValid;
};

}  // namespace markcraft
