#pragma once

#include "xml/core/document.h"

namespace xml {

enum class Blanks { kKeep, kDrop };  // text between elements that holds nothing else

// None when the file can't be read or is no XML; `why` then gets the parser's first complaint. Nothing but
// the file itself is read, whatever it refers to.
XML_EXPORT std::optional<Document> Read(const os::Path& file, Blanks blanks = Blanks::kKeep,
                                        std::u16string* why = nullptr);

}  // namespace xml
