/*
 * Turns the compiled bytes of a dialog into a DialogTemplate and measures it in pixels.
 * LoadDialogTemplate fetches the bytes from the resources, ReadDialogTemplate walks through them
 * once with a Reader, and the result is laid out before it is handed on. Damage is noted in the
 * Reader and asked for at the end, so the steps between need no checks of their own.
 */
#include "ui/dialogs/dialog_template.h"

#include <cstdio>
#include <cstring>

#include "ui/drawing/text.h"

namespace ui {

namespace {

// Reads on after the end as zeros and remembers it.
class Reader {
 public:
  explicit Reader(std::span<const uint8_t> data) : rest_(data) {}
  bool good() const { return good_; }

  template <class T>
  T Take() {
    T value{};
    if (auto bytes = Bytes(sizeof(T)); bytes.size() == sizeof(T))
      std::memcpy(&value, bytes.data(), sizeof(T));
    return value;
  }
  std::span<const uint8_t> Bytes(std::size_t count) {
    // A read that is too long drops the rest as well, so a smaller one after it can't pick up
    // bytes from the wrong place.
    if (count > rest_.size()) {
      good_ = false;
      rest_ = {};
      return {};
    }
    auto bytes = rest_.first(count);
    rest_ = rest_.subspan(count);
    return bytes;
  }
  std::u16string Text() {
    auto bytes = Bytes(Take<uint16_t>() * std::size_t{2});
    std::u16string text(bytes.size() / 2, u'\0');
    if (!bytes.empty()) std::memcpy(text.data(), bytes.data(), bytes.size());
    return text;
  }
  Rect Place(bool* placed = nullptr) {
    // All four numbers are read even for an item without a place, or the next field would start
    // too early.
    const int x = Take<int16_t>(), y = Take<int16_t>(), width = Take<int16_t>(), height = Take<int16_t>();
    if (placed) *placed = x != INT16_MIN;
    return x == INT16_MIN ? Rect{} : Rect{x, y, x + width, y + height};
  }

 private:
  std::span<const uint8_t> rest_;
  bool good_ = true;
};

}  // namespace

std::optional<DialogTemplate> ReadDialogTemplate(std::span<const uint8_t> data) {
  Reader reader(data);
  // Empty data reads as version 0 and ends here.
  if (reader.Take<uint16_t>() != 1) return std::nullopt;
  DialogTemplate dialog;
  dialog.style = reader.Take<uint32_t>();
  dialog.exStyle = reader.Take<uint32_t>();
  dialog.place = reader.Place();
  dialog.caption = reader.Text();
  dialog.face = reader.Text();
  dialog.points = reader.Take<uint16_t>() / 10.0;
  // Without the stop at damage, a count of 65535 in cut-off data would add thousands of empty
  // items.
  for (int count = reader.Take<uint16_t>(); count > 0 && reader.good(); --count) {
    DialogItem item;
    item.id = reader.Take<int32_t>();
    item.style = reader.Take<uint32_t>();
    item.exStyle = reader.Take<uint32_t>();
    item.place = reader.Place(&item.placed);
    item.className = reader.Text();
    item.text = reader.Text();
    auto properties = reader.Bytes(reader.Take<uint32_t>());
    item.properties.assign(properties.begin(), properties.end());
    dialog.items.push_back(std::move(item));
  }
  return reader.good() ? std::optional(std::move(dialog)) : std::nullopt;
}

std::optional<DialogTemplate> LoadDialogTemplate(int id, const os::Resources& resources) {
  std::optional<DialogTemplate> dialog = ReadDialogTemplate(resources.Entry(os::ResourceKind::Dialog, id));
  if (dialog) {
    LayOutDialog(*dialog);
  } else {
    std::fprintf(stderr, "Dialog %d is missing from the resources or damaged.\n", id);
  }
  return dialog;
}

DialogUnits DialogUnits::Of(const DialogTemplate& dialog) {
  HFONT font = CreatePointFont(dialog.face, dialog.points);
  DialogUnits units{DialogBaseUnits(font)};
  DeleteObject(font);
  return units;
}

Size DialogPixelSize(const DialogTemplate& dialog) {
  const DialogUnits units = DialogUnits::Of(dialog);
  // With a base of 6 by 13, 200 by 100 units make (1200 + 2) / 4 = 300 by (1300 + 4) / 8 = 163
  // pixels.
  return {units.X(dialog.place.Width()), units.Y(dialog.place.Height())};
}

}  // namespace ui
