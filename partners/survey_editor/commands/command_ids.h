// The editor's own commands, which only its toolbar names.
#pragma once

#include "idl/types.h"

namespace survey_editor {

inline constexpr CLSID CLSID_ExplorerCommand = "{21579F5D-7B4A-49D6-86F2-E926FD74FF5B}"_guid;
inline constexpr CLSID CLSID_TargetSurveyBox = "{DACEE9C5-6D91-4480-B468-720B614959BD}"_guid;
inline constexpr CLSID CLSID_NewObjectMenu = "{9EA4476A-8203-4B9C-8914-DBB165C7695E}"_guid;
// NewObjectMenu gives this id, as text, to each of its entries. What tells the entries apart is
// the subtype, the index of the tool in the editor's list.
inline constexpr CLSID CLSID_NewObjectCommand = "{3478F9C4-1D93-49B3-A110-C74B09333179}"_guid;
inline constexpr CLSID CLSID_MapToolCommand = "{5D7C2098-FAD6-4801-9B8F-F0D50F941963}"_guid;
inline constexpr CLSID CLSID_FeaturesCommand = "{6AC2E6DF-B345-4ADD-9A4C-46AC981AB72F}"_guid;

}  // namespace survey_editor
