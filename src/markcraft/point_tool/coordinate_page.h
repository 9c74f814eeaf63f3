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
  void UnitsChanged() override {}
  bool ShowMenu(ui::Point screen) override;

 private:
  struct Project {
    com::Ref<ISurvey> survey;
    ProjectFacts facts;
    std::vector<com::Ref<ICoordinate>> coordinates;
  };

  bool OnInitDialog() override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void LayOut();
  void OnProjectEvent(int32_t event, const com::Arguments& arguments);

  void ReadCoordinates();
  Project* FindProject(ISurvey* survey);
  Project& ProjectOf(ISurvey* survey);  // a new one, if need be
  void AddColumns();
  void FillProjects();
  void FillCoordinates();
  com::Ref<ICoordinate> SelectedCoordinate() const;
  static bool IsLocked(ISurvey* survey);
  bool IsOpen(ISurvey* survey) const { return !session_->readOnly && !IsLocked(survey); }

  com::Ref<IEnumSurvey> OpenSurveys(
      bool others) const;  // `others`: without those that are listed; null: none
  com::Ref<ISurvey> AskForSurvey(IEnumSurvey* surveys);
  void Append();
  void Add(ISurvey* survey, ISurveyCoordinate* source);
  void Delete(ICoordinate* coordinate);
  void OpenComputation(ICoordinate* coordinate);

  com::Ref<IUltraGrid> projectGrid_, coordinateGrid_;
  com::Listener projectEvents_, coordinateEvents_;
  CoordinatePageLink link_;
  std::vector<Project> projects_;
  std::vector<std::pair<CoordinateColumn, int32_t>> columns_;
  std::size_t selected_ = 0;
  com::Ref<ISurvey> included_;     // shown although it has no coordinate yet
  com::Ref<ICoordinate> pending_;  // appended, not stored yet
  bool filling_ = false;
};

}  // namespace markcraft
