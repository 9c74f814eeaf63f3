#include "sysbits/storage.h"

#include <algorithm>
#include <cstring>

#include "com/answer.h"
#include "com/object.h"
#include "os/text.h"
#include "sysbits/storage_file.h"

using sysbits::Tell;

namespace sysbits {

// A storage or stream that somebody has.
class OpenElement {
 public:
  OpenElement(std::shared_ptr<StorageFile> file, uint32_t number, bool writable)
      : file_(std::move(file)), number_(number), writable_(writable) {
    if (StorageFile::Element* data = file_->Get(number_)) data->open = true;
  }
  OpenElement(const OpenElement&) = delete;
  OpenElement& operator=(const OpenElement&) = delete;
  ~OpenElement() {
    if (StorageFile::Element* data = file_->Get(number_)) data->open = false;
  }

  const std::shared_ptr<StorageFile>& file() const { return file_; }
  uint32_t number() const { return number_; }  // 0: the file's own storage

  os::Status CheckWritable() const {
    if (!writable_) return os::Failed("Can't write into", "a storage opened to read", EACCES);
    return number_ == 0 || file_->Get(number_) ? os::Status()
                                               : os::Failed("Can't write", "what is deleted", ENOENT);
  }

 private:
  std::shared_ptr<StorageFile> file_;
  uint32_t number_;
  bool writable_;
};

namespace {

HRESULT ResultOf(const os::Status& status) { return HRESULT_FROM_WIN32(status.code()); }

class Stream final : public com::Object<Stream, IStream> {
 public:
  HRESULT FinalConstruct(Vz32Storage element) {
    element_ = std::move(element);
    return S_OK;
  }

  HRESULT Read(void* data, uint32_t size, uint32_t* read) override {
    if (read) *read = 0;
    if (!data && size) return E_POINTER;
    const std::string_view content = Content();
    const std::string_view found = content.substr(std::min<uint64_t>(position_, content.size()), size);
    if (!found.empty()) std::memcpy(data, found.data(), found.size());
    position_ += found.size();
    if (read) *read = static_cast<uint32_t>(found.size());
    return S_OK;
  }
  HRESULT Write(const void* data, uint32_t size, uint32_t* written) override {
    if (written) *written = 0;
    if (!data && size) return E_POINTER;
    return com::Guard([&]() -> HRESULT {
      RETURN_IF_FAILED(ResultOf(element_->CheckWritable()));
      RETURN_IF_FAILED(ResultOf(
          element_->file()->Write(element_->number(), position_, {static_cast<const char*>(data), size})));
      position_ += size;
      if (written) *written = size;
      return S_OK;
    });
  }
  HRESULT Seek(int64_t move, uint32_t origin, uint64_t* position) override {
    if (origin > STREAM_SEEK_END) return E_INVALIDARG;
    const uint64_t from[] = {0, position_, Content().size()};
    const int64_t to = static_cast<int64_t>(from[origin]) + std::clamp(move, -kFarthest, kFarthest);
    if (to < 0 || to > kFarthest) return E_INVALIDARG;
    position_ = static_cast<uint64_t>(to);
    if (position) *position = position_;
    return S_OK;
  }
  HRESULT SetSize(uint64_t size) override {
    return com::Guard([&]() -> HRESULT {
      RETURN_IF_FAILED(ResultOf(element_->CheckWritable()));
      return ResultOf(element_->file()->Resize(element_->number(), size));
    });
  }
  HRESULT GetSize(uint64_t* size) override { return com::Answer(Content().size(), size); }

 private:
  static constexpr int64_t kFarthest = INT64_MAX / 4;

  std::string_view Content() const {
    const StorageFile::Element* data = element_->file()->Get(element_->number());
    return data ? std::string_view(data->content) : std::string_view();
  }

  Vz32Storage element_;
  uint64_t position_ = 0;
};

Vz32Element Describe(const StorageFile::Element& data) {
  return {data.name, data.stream ? Vz32Element::Stream : Vz32Element::Storage, data.content.size()};
}

Vz32Storage OpenIn(bool forOutput, const Vz32Storage& parent, std::u16string_view name, bool stream,
                   Vz32Element* element, Vz32Error* error) {
  Tell({}, error);
  if (!parent || name.empty()) return nullptr;
  const uint32_t number = parent->file()->Find(parent->number(), name);
  const StorageFile::Element* data = parent->file()->Get(number);
  const std::string shown = os::ToUtf8(name);
  if (!data || data->stream != stream) {
    Tell(os::Failed("Can't open", shown, ENOENT), error);
  } else if (data->open) {
    Tell({ERROR_SHARING_VIOLATION, u"'" + std::u16string(name) + u"' is open already."}, error);
  } else if (!forOutput || Tell(parent->CheckWritable(), error)) {
    if (element) *element = Describe(*data);
    return std::make_shared<OpenElement>(parent->file(), number, forOutput);
  }
  return nullptr;
}

Vz32Storage CreateIn(const Vz32Storage& parent, std::u16string_view name, bool stream, Vz32Element* element,
                     Vz32Error* error) {
  Tell({}, error);
  if (!parent || name.empty() || !Tell(parent->CheckWritable(), error)) return nullptr;
  StorageFile& file = *parent->file();
  uint32_t number = file.Find(parent->number(), name);
  if (number != 0 && !Tell(file.Remove(number), error)) return nullptr;
  if (!Tell(file.Add(parent->number(), name, stream, &number), error)) return nullptr;
  if (element) *element = Describe(*file.Get(number));
  return std::make_shared<OpenElement>(parent->file(), number, true);
}

bool TellResult(HRESULT result, Vz32Error* error) {
  if (SUCCEEDED(result)) return Tell({}, error);
  return Tell({static_cast<uint32_t>(result) & 0xFFFF, u"The stream can't be read or written."}, error);
}

}  // namespace
}  // namespace sysbits

using sysbits::StorageFile;

Vz32Storage Vz32OleOpenStgFile(bool forOutput, const os::Path& path, Vz32Error* error) {
  auto file = std::make_shared<StorageFile>();
  if (!Tell(file->Open(path, forOutput), error)) return nullptr;
  return std::make_shared<sysbits::OpenElement>(std::move(file), 0, forOutput);
}

Vz32Storage Vz32OleCreateStgFile(const os::Path& path, Vz32Error* error) {
  auto file = std::make_shared<StorageFile>();
  if (!Tell(file->Create(path), error)) return nullptr;
  return std::make_shared<sysbits::OpenElement>(std::move(file), 0, true);
}

Vz32Storage Vz32OleOpenStorage(bool forOutput, const Vz32Storage& parent, std::u16string_view name,
                               Vz32Element* element, Vz32Error* error) {
  return sysbits::OpenIn(forOutput, parent, name, false, element, error);
}

Vz32Storage Vz32OleCreateStorage(const Vz32Storage& parent, std::u16string_view name, Vz32Element* element,
                                 Vz32Error* error) {
  return sysbits::CreateIn(parent, name, false, element, error);
}

com::Ref<IStream> Vz32OleOpenStream(bool forOutput, const Vz32Storage& parent, std::u16string_view name,
                                    Vz32Element* element, Vz32Error* error) {
  Vz32Storage opened = sysbits::OpenIn(forOutput, parent, name, true, element, error);
  return opened ? com::Ref<IStream>(com::Make<sysbits::Stream>(std::move(opened))) : nullptr;
}

com::Ref<IStream> Vz32OleCreateStream(const Vz32Storage& parent, std::u16string_view name,
                                      Vz32Element* element, Vz32Error* error) {
  Vz32Storage opened = sysbits::CreateIn(parent, name, true, element, error);
  return opened ? com::Ref<IStream>(com::Make<sysbits::Stream>(std::move(opened))) : nullptr;
}

bool Vz32OleWriteStream(IStream* stream, const void* bytes, uint32_t count, Vz32Error* error) {
  return sysbits::TellResult(stream ? stream->Write(bytes, count, nullptr) : E_INVALIDARG, error);
}

bool Vz32OleReadStream(IStream* stream, void* bytes, uint32_t count, Vz32Error* error) {
  return sysbits::TellResult(stream ? stream->Read(bytes, count, nullptr) : E_INVALIDARG, error);
}

bool Vz32OleDeleteElement(const Vz32Storage& parent, std::u16string_view name, Vz32Error* error) {
  Tell({}, error);
  if (!parent || !Tell(parent->CheckWritable(), error)) return false;
  const uint32_t number = parent->file()->Find(parent->number(), name);
  if (number == 0) return Tell(os::Failed("Can't delete", os::ToUtf8(name), ENOENT), error);
  return Tell(parent->file()->Remove(number), error);
}

bool Vz32OleFindElement(const Vz32Storage& parent, std::u16string_view name, Vz32Element::Type type,
                        Vz32Element* element, Vz32Error* error) {
  CVz32OleEnumElements elements;
  if (!elements.EnumElements(parent, error)) return false;
  for (int i = 0; i < elements.Size(); ++i) {
    const Vz32Element& found = elements.GetAt(i);
    if (found.name != name || (type != Vz32Element::Any && type != found.type)) continue;
    if (element) *element = found;
    return true;
  }
  return false;
}

bool CVz32OleEnumElements::EnumElements(const Vz32Storage& storage, Vz32Error* error) {
  Tell({}, error);
  FreeElements();
  if (!storage) return false;
  if (storage->number() != 0 && !storage->file()->Get(storage->number())) {
    return Tell(os::Failed("Can't list", "what is deleted", ENOENT), error);
  }
  for (const auto& [number, data] : storage->file()->elements()) {
    if (data.parent == storage->number()) elements_.push_back(sysbits::Describe(data));
  }
  return true;
}

std::u16string Vz32OleCLSIDAsString(const CLSID& clsid) { return com::GuidText(clsid); }
