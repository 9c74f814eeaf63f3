// What the commands on points are called.
#pragma once

#include "common/commands/command.h"
#include "markcraft/resource_ids.h"

namespace markcraft {

// Derives three text IDs from one: a caption of 500 takes 501 as tooltip and 502 as message. The
// resources therefore need these three in a row for each command, and inserting an ID between them
// would show wrong texts.
constexpr common::CommandTexts Texts(const char16_t* name, int caption, int category, int32_t helpContext,
                                     int bitmap) {
  return {.name = name,
          .caption = caption,
          .tooltip = caption + 1,
          .message = caption + 2,
          .category = category,
          .helpFile = IDS_HELP_FILE,
          .helpContext = helpContext,
          .bitmap = bitmap};
}

// Help contexts are written out one by one and don't follow from the order here, so a new command
// needs a number of its own.
inline constexpr common::CommandTexts kDifferencesTexts =
    Texts(u"Benchwise_CoordinateOutOfTolerance", IDS_DIFFERENCES_COMMAND, IDS_NETWORK_COMMANDS, 3000,
          IDB_DIFFERENCES);
inline constexpr common::CommandTexts kVerticesTexts =
    Texts(u"Benchwise_CreatePointsOnVertex", IDS_VERTICES_COMMAND, IDS_FEATURE_COMMANDS, 3001, IDB_VERTICES);
inline constexpr common::CommandTexts kDoublesTexts =
    Texts(u"Benchwise_PointInTolerance", IDS_DOUBLES_COMMAND, IDS_NETWORK_COMMANDS, 3003, IDB_DOUBLES);
inline constexpr common::CommandTexts kMergeTexts =
    Texts(u"Benchwise_MergeDorovaVovere", IDS_MERGE_TOOL, IDS_EDITOR_COMMANDS, 3004, IDB_MERGE);
inline constexpr common::CommandTexts kUpdateTexts =
    Texts(u"Benchwise_UpdateDorovaVovere", IDS_UPDATE_COMMAND, IDS_NETWORK_COMMANDS, 3005, IDB_UPDATE);

}  // namespace markcraft
