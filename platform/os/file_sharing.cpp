// Linux knows no share modes. Who has a file open leaves marks on it, shared locks on single bytes far behind
// any content:
//
//   0 reads | 2 writes | 4 keeps readers out | 6 keeps writers out
//
// Locks side by side would be merged, hence the gaps. File systems without locks still serve, unguarded.
#include "os/file_sharing.h"

#include <fcntl.h>
#include <unistd.h>

#include <random>

namespace os {
namespace {

constexpr off_t kMarks = off_t{1} << 62;

struct flock Mark(short type, int number) {
  struct flock mark {};
  mark.l_type = type;
  mark.l_whence = SEEK_SET;
  mark.l_start = kMarks + 2 * number;
  mark.l_len = 1;
  return mark;
}

void Set(int file, unsigned marks, short type) {
  for (int i = 0; i < 4; ++i) {
    struct flock mark = Mark(type, i);
    if (marks >> i & 1) ::fcntl(file, F_OFD_SETLK, &mark);
  }
}

bool OthersHave(int file, unsigned marks) {
  for (int i = 0; i < 4; ++i) {
    const struct flock wanted = Mark(F_WRLCK, i);
    struct flock found = wanted;
    if ((marks >> i & 1) && ::fcntl(file, F_OFD_GETLK, &found) == 0 && found.l_type != F_UNLCK &&
        found.l_start == wanted.l_start) {
      return true;
    }
  }
  return false;
}

}  // namespace

bool AnnounceUse(int file, bool writes, Share others) {
  const unsigned uses = writes ? 3 : 1, refuses = ~static_cast<unsigned>(others) & 3;
  const unsigned marks = uses | refuses << 2, opposed = refuses | uses << 2;
  while (!OthersHave(file, opposed)) {
    Set(file, marks, F_RDLCK);
    if (!OthersHave(file, opposed)) return true;
    // Two came at once. Both give way, and the first to return has it.
    Set(file, marks, F_UNLCK);
    ::usleep(std::random_device()() % 1000);
  }
  return false;
}

void CloseFile(int file) {
  struct flock content {};
  content.l_type = F_WRLCK;
  content.l_whence = SEEK_SET;
  content.l_len = kMarks;
  if (::fcntl(file, F_OFD_GETLK, &content) == 0 && content.l_type != F_UNLCK) {
    Set(file, 15, F_UNLCK);
  } else {
    ::close(file);
  }
}

}  // namespace os
