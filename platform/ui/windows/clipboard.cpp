/*
 * Keeps one content for the whole process, as raw bytes under each format number, guarded by a
 * single mutex. The public readers first let the callback of another clipboard bring in newer
 * text, then copy the bytes out, so callers never hold a reference into the shared map. Setting
 * text replaces the whole content and raises the version, while adding data leaves the other
 * formats in place.
 */
#include "ui/windows/clipboard.h"

#include <cstring>
#include <map>
#include <mutex>

#include "os/text.h"

namespace ui {

namespace {

struct Clipboard {
  std::mutex mutex;
  std::map<UINT, std::vector<uint8_t>> content;
  std::vector<std::u16string> names;
  uint32_t version = 0;
  std::function<void()> refresh;
};

// Made on first use and never deleted, so it can still be used while the process shuts down.
Clipboard& TheClipboard() {
  static auto* clipboard = new Clipboard;
  return *clipboard;
}

void Refresh() {
  // Copied out and called after the lock is released: the callback may store text here, which
  // takes the same non-recursive mutex.
  std::function<void()> refresh;
  {
    std::lock_guard lock(TheClipboard().mutex);
    refresh = TheClipboard().refresh;
  }
  if (refresh) refresh();
}

std::vector<uint8_t> OwnData(UINT format) {
  Clipboard& clipboard = TheClipboard();
  std::lock_guard lock(clipboard.mutex);
  auto found = clipboard.content.find(format);
  return found == clipboard.content.end() ? std::vector<uint8_t>() : found->second;
}

std::u16string TextOf(const std::vector<uint8_t>& data) {
  // An odd last byte is dropped: 5 bytes give 2 characters.
  std::u16string text(data.size() / sizeof(char16_t), u'\0');
  if (!text.empty()) std::memcpy(text.data(), data.data(), text.size() * sizeof(char16_t));
  return text;
}

}  // namespace

void SetClipboardSource(std::function<void()> refresh) {
  Clipboard& clipboard = TheClipboard();
  std::lock_guard lock(clipboard.mutex);
  clipboard.refresh = std::move(refresh);
}

std::u16string OwnClipboardText() { return TextOf(OwnData(CF_UNICODETEXT)); }

UINT RegisterClipboardFormat(std::u16string_view name) {
  constexpr UINT kFirst = 0xC000;
  if (name.empty()) return 0;
  Clipboard& clipboard = TheClipboard();
  std::lock_guard lock(clipboard.mutex);
  std::size_t at = 0;
  while (at < clipboard.names.size() && !os::EqualNoCase(clipboard.names[at], name)) ++at;
  if (at == clipboard.names.size()) clipboard.names.emplace_back(name);
  // The number is the place in the list, so the third name gets 0xC002. Names must never be
  // removed or reordered, or numbers already given out would change meaning.
  return kFirst + static_cast<UINT>(at);
}

void AddClipboardData(UINT format, std::vector<uint8_t> data) {
  Refresh();  // a newer text found later would take the place of the data
  Clipboard& clipboard = TheClipboard();
  std::lock_guard lock(clipboard.mutex);
  clipboard.content[format] = std::move(data);
}

bool HasClipboardData(UINT format) {
  Refresh();
  Clipboard& clipboard = TheClipboard();
  std::lock_guard lock(clipboard.mutex);
  return clipboard.content.count(format) > 0;
}

std::vector<uint8_t> GetClipboardData(UINT format) {
  Refresh();
  return OwnData(format);
}

void SetClipboardText(std::u16string_view text) {
  std::vector<uint8_t> data(text.size() * sizeof(char16_t));
  if (!text.empty()) std::memcpy(data.data(), text.data(), data.size());
  Clipboard& clipboard = TheClipboard();
  std::lock_guard lock(clipboard.mutex);
  // The assignment also drops data in other formats, which belonged to the former text.
  clipboard.content = {{CF_UNICODETEXT, std::move(data)}};
  ++clipboard.version;
}

std::u16string GetClipboardText() { return TextOf(GetClipboardData(CF_UNICODETEXT)); }

uint32_t ClipboardVersion() {
  Clipboard& clipboard = TheClipboard();
  std::lock_guard lock(clipboard.mutex);
  return clipboard.version;
}

}  // namespace ui
