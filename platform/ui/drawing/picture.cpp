/*
 * Turns PNG data into a Bitmap and back with libpng's simplified API, and writes a bitmap or a
 * part of it to a file. Decoding and encoding agree on the pixel: red in the lowest byte, then
 * green, blue and alpha. Saving copies the wanted rows under the bitmap's lock, then encodes and
 * writes the copy with the lock released. Failure gives an empty optional, an empty vector or
 * false.
 */
#include "ui/drawing/picture.h"

#include <png.h>

#include <cstdio>
#include <cstring>

#include "ui/drawing/device.h"

namespace ui {

std::optional<Bitmap> DecodePng(std::span<const uint8_t> data) {
  constexpr png_uint_32 kMaxSide = 16384;
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_memory(&image, data.data(), data.size())) return std::nullopt;
  // Checked on the header alone, before `resize` asks for memory: 16384 by 16384 pixels already
  // take 1 GiB.
  if (image.width == 0 || image.height == 0 || image.width > kMaxSide || image.height > kMaxSide) {
    // libpng frees its state itself in the finishing read, which isn't reached from here.
    png_image_free(&image);
    return std::nullopt;
  }
  Bitmap picture;
  // Must come before the next line, which replaces the file's own format by the wanted one.
  picture.hasAlpha = image.format & PNG_FORMAT_FLAG_ALPHA;
  image.format = PNG_FORMAT_RGBA;
  picture.size = {static_cast<int32_t>(image.width), static_cast<int32_t>(image.height)};
  picture.pixels.resize(static_cast<std::size_t>(image.width) * image.height);
  if (!png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr)) return std::nullopt;
  return picture;
}

std::vector<uint8_t> EncodePng(const Bitmap& picture) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = static_cast<png_uint_32>(picture.size.cx);
  image.height = static_cast<png_uint_32>(picture.size.cy);
  std::vector<uint8_t> rgb;
  const void* pixels = picture.pixels.data();
  if (picture.hasAlpha) {
    image.format = PNG_FORMAT_RGBA;
  } else {
    // Three bytes a pixel, without the top one: 0xFF332211 becomes 11 22 33.
    image.format = PNG_FORMAT_RGB;
    rgb.reserve(picture.pixels.size() * 3);
    for (uint32_t pixel : picture.pixels) {
      rgb.push_back(static_cast<uint8_t>(pixel));
      rgb.push_back(static_cast<uint8_t>(pixel >> 8));
      rgb.push_back(static_cast<uint8_t>(pixel >> 16));
    }
    pixels = rgb.data();
  }
  png_alloc_size_t size = 0;
  if (!png_image_write_get_memory_size(image, size, 0, pixels, 0, nullptr)) return {};
  std::vector<uint8_t> data(size);
  if (!png_image_write_to_memory(&image, data.data(), &size, 0, pixels, 0, nullptr)) return {};
  data.resize(size);
  return data;
}

bool SavePng(HBITMAP bitmap, const std::string& path, const Rect& part) {
  auto* object = FindGdi<BitmapObject>(bitmap);
  if (!object) return false;
  Bitmap picture;
  {
    std::lock_guard lock(object->lock);
    const Bitmap& whole = object->picture;
    Rect area = Rect::At({}, whole.size);
    if (!part.Empty()) area = area.Intersect(part);
    if (area.Empty()) return false;
    picture = {area.GetSize(), {}, whole.hasAlpha};
    picture.pixels.reserve(static_cast<std::size_t>(area.Width()) * area.Height());
    for (int32_t y = area.top; y < area.bottom; ++y) {
      picture.pixels.insert(picture.pixels.end(), whole.Row(y) + area.left, whole.Row(y) + area.right);
    }
  }
  std::vector<uint8_t> data = EncodePng(picture);
  std::FILE* file = data.empty() ? nullptr : std::fopen(path.c_str(), "wb");
  if (!file) return false;
  bool written = std::fwrite(data.data(), 1, data.size(), file) == data.size();
  // `fclose` stands first so that the file is closed after a short write too. It also flushes, so
  // a full disk may show only here.
  return std::fclose(file) == 0 && written;
}

}  // namespace ui
