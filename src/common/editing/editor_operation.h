#pragma once

#include <functional>
#include <string_view>

#include "idl/host_editor.h"

namespace common {

// What the links on the map do while features are stored.
enum class LinkReaction {
  kFull,
  kNoNewLinks,  // vertices that come to lie on survey points aren't linked by themselves
  kNone,        // whoever stores them brings the links up to date himself
};

// One step of the host's editor that the user can undo; the map is drawn anew. After a failure nothing of it
// stays, and the thread's error tells why: show it only then, since boxes must not stand in an open
// operation.
HRESULT EditFeatures(IHostEditor* editor, std::u16string_view name, LinkReaction reaction,
                     const std::function<HRESULT()>& edit);

}  // namespace common
