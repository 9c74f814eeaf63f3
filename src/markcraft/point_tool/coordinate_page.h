#pragma once

#include "com/events.h"
#include "idl/gridworks.h"
#include "markcraft/point_tool/coordinate_rows.h"
#include "markcraft/point_tool/point_page.h"

namespace markcraft {

// All coordinates of a point, by project: which is current, which count, where they are.
class CoordinatePage final : public PointPage {
 public:
  explicit CoordinatePage(PointSession* session);
  ~CoordinatePage() override;

  void Start() override;
  void Show() override;
  void Clear() override;
  bool Commit() override;
  void ApplyReadOnly() override { Show(); }
  void UnitsChanged() override;
  bool ShowMenu(ui::Point screen) override;
  void AppendIn(ISurvey* survey);  // a coordinate, to be typed

 private:
  bool OnInitDialog() override;
  bool Waits() override;
  bool MayGiveUp() override;
  bool GiveUp() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void LayOut();
  void OnProjectEvent(int32_t event, const com::Arguments& arguments);

  void ReadCoordinates();
  PointProject* FindProject(ISurvey* survey);
  PointProject& ProjectOf(ISurvey* survey);  // a new one, if need be
  void AddColumns();
  void EmptyGrids();
  void FillProjects();
  void FillCoordinates();
  const PointProject& selected() const { return projects_[selected_]; }
  bool IsWaiting() const;  // the appended coordinate, for its position
  void DropOldHalves();    // of coordinates that can't be typed any more, or have got a position
  com::Ref<ICoordinate> CoordinateAt(int32_t row) const;
  void GoTo(ICoordinate* coordinate, int32_t column);
  com::Ref<ICoordinate> ClickedCoordinate(ui::Point screen);
  // Projects share their points: also one that others have locked takes coordinates of open projects.
  bool IsEditing() const;
  static bool IsLocked(ISurvey* survey);
  bool IsOpen(ISurvey* survey) const { return IsEditing() && !IsLocked(survey); }

  com::Ref<IEnumSurvey> OpenSurveys(bool others);  // but for those that are listed; null: none
  com::Ref<ISurvey> AskForSurvey(IEnumSurvey* surveys);
  void Append();
  void Add(ISurvey* survey, ISurveyCoordinate* source);
  void Delete(ICoordinate* coordinate);
  void OpenComputation(ICoordinate* coordinate);

  com::Ref<IUltraGrid> projectGrid_, coordinateGrid_;
  com::Listener projectEvents_, coordinateEvents_;
  CoordinatePageLink link_;
  std::vector<PointProject> projects_;
  std::vector<std::pair<CoordinateColumn, int32_t>> columns_;
  std::size_t selected_ = 0;
  std::vector<com::Ref<ISurvey>> included_;  // shown although they have no coordinate yet
  com::Ref<ICoordinate> pending_;            // appended, not stored yet
  bool filling_ = false;
};

}  // namespace markcraft
