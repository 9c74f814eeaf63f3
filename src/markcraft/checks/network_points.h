#pragma once

#include "common/commands/command.h"
#include "idl/calcweb.h"
#include "markcraft/commands/editor_parts.h"

namespace markcraft {

// Which points of the network's survey a command works on, as its dialogs list them.
enum class PointChoice { kSelected = 0, kInProject = 1, kInDataset = 2, kVisible = 3 };

// What the commands on the points of the computation network share.
struct NetworkPoints {
  EditorParts parts;
  com::Ref<IComputationNetworkAnalyst> network;

  HRESULT Find(IUnknown* hook);
  com::Ref<ISurvey> Survey() const;  // null: the network has none
  bool AreEditable() const;          // their workspace is being edited
  com::Ref<ISurveyClass> Class() const;
  // S_FALSE: there are none, which the user was told. Searches look up selected points in `ids`, which has to
  // live as long.
  HRESULT GetFilter(PointChoice choice, com::Ref<ISurveyObjectFilter>* filter, com::Ref<IIDSet>* ids) const;
  // Tells why something has failed; afterwards there is nothing left to tell.
  void ReportFailure(int textId, int captionId) const;
  // A search has found nothing, which is no failure, or has failed.
  HRESULT ReportNothing(HRESULT result, int textId, int captionId) const;
  // In the survey explorer. `name` is that of the result set.
  HRESULT ShowObject(std::u16string_view name, std::u16string_view kind, ISurveyObject* object) const;
};

}  // namespace markcraft
