#pragma once

#include <array>

#include "com/events.h"
#include "common/tool_forms/tool_form.h"
#include "idl/host_geometry.h"
#include "idl/inputkit.h"
#include "markcraft/point_tool/point_session.h"

namespace markcraft {

// Name and position of a point. Each field is stored when it is left.
class GeneralPage final : public common::ToolForm {
 public:
  explicit GeneralPage(PointSession* session);
  ~GeneralPage() override;

  void Start();  // another point has become active
  void Show();   // what the point has; forgets what was typed
  void Clear();
  bool Commit();  // what was typed; false: it was refused
  void UnitsChanged();
  void ApplyReadOnly();

  bool TakesPlace() const;  // of a click on the map
  bool TakePlace(IHostPoint* place);

 private:
  enum Field { kName, kEasting, kNorthing, kHeight };
  // A number with its unit.
  struct Box {
    com::Ref<IUOMControl> control;
    com::Listener events;
    bool typed = false;
    bool unreadable = false;
    std::u16string shown;  // after it was filled
  };

  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;

  void OnNameEvent(int32_t event);
  void OnBoxEvent(Field field, int32_t event);
  void Typed();
  Box& box(Field field) { return boxes_[static_cast<std::size_t>(field - kEasting)]; }

  void FillName();
  void FillBox(Field field, std::optional<double> value);
  bool ReadBox(Field field, std::optional<double>* value);  // false: nothing new
  PointForm ReadForm(com::String* name);
  HRESULT Store(const PointForm& form, const com::String& name, int textId);
  void OnRefused(const PointForm& form, const std::vector<com::Variant>& values);
  void RefuseName(bool isNew);

  PointSession* session_;
  com::Ref<ISurveyObjectIdent> name_;
  com::Listener nameEvents_;
  std::array<Box, 3> boxes_;
  bool nameTyped_ = false;
  bool fresh_ = false;  // something was typed since the last attempt to store
  bool refused_ = false;  // and what was typed still stands
  bool filling_ = false, committing_ = false;
};

}  // namespace markcraft
