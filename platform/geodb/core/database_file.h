// The file of a workspace and what lies beside it, before SQLite opens them. Where in a file SQLite tells its
// state: byte 18 is a 1 at rest and a 2 while there is a log, and is on the disk before the log begins.
#pragma once

#include <cstdint>
#include <string>

namespace geodb {

enum class FileKind { kLocal = 1, kShared = 2 };

inline constexpr int32_t kApplication = 0x426E6368;  // "Bnch", at byte 68 of the file

std::string Uri(const std::string& path);  // only an URI can say "immutable"

FileKind CheckHeader(const std::string& path);  // throws for what is missing or no workspace
void CheckEnd(const std::string& path);  // throws for what is incomplete, as a copy that was broken off
bool IsReadOnly(const std::string& path);

// Computers that share the file share no memory, which a log needs.
bool IsOnNetworkDrive(const std::string& path);
// Nor do those find the log that open the file by another name.
bool HasOtherNames(const std::string& path);

// A save that a crash or a lost drive has broken off leaves a journal with the pages as they were. SQLite
// puts them back into whatever file has the name, also into a backup that has taken the place of the broken
// one: such a journal is renamed to "<workspace>-journal.old".
void CheckJournal(const std::string& path);

// SQLite takes any log with the right name for the file's own. One that another file left there, whose place
// this one has taken, is renamed to "<workspace>-wal.old", also while a program has that file open, and when
// it is the log of a crash and the file a backup from before. A file that a program has open with a log under
// another name, which it had until then, is refused. Whether there is a log.
bool CheckLog(const std::string& path);

}  // namespace geodb
