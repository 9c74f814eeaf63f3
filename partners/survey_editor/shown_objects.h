// The result sets of the explorer, the one that is shown, and the active object in it.
#pragma once

#include "survey_editor/active_object.h"
#include "survey_editor/core/set_stack.h"
#include "survey_editor/result_set.h"

namespace survey_editor {

class ShownObjects {
 public:
  SetStack<ResultSet> sets;
  ActiveObject object;

  ResultSet* set() { return sets.ActiveSet(); }
  bool InDetail() { return set() && set()->mode == voskSurveyRSViewDetail; }

  // The new set becomes the active one, with its first object.
  HRESULT Add(std::u16string_view name, IResultSetDef* definition, voskSurveyResultSetViewMode mode,
              int32_t* id);
  void Open(int index);

  // Objects are counted through all lists of the active set.
  int Size();
  int ActiveIndex();  // -1: none
  bool Activate(int index);
  void Activate(int list, int32_t id);
  com::String ActiveName();  // what an object of this kind is called

  // As definitions of their own; null: there are none. The active object counts once it is stored.
  HRESULT DefineActive(com::Ref<IMultiObjectResultSetDef>* objects) const;
  HRESULT DefineSelected(com::Ref<IMultiObjectResultSetDef>* objects) const;

  void Remember();  // after a store, see ActiveObject
  void Refresh();   // reads the active set anew after changes
  // Whether another object has to become active: the row of this one is gone, or there are some again.
  bool IsOutOfDate();
  void Update();

 private:
  void ActivateFocused();
  int32_t lastId_ = 0;
};

}  // namespace survey_editor
